/*
 * Defines drives with chosen kinds, sizes and host folders, then checks what the Windows calls
 * make of them. A drive is set up with defineDrive(), and a second call for the same letter
 * changes its properties while its files stay. The tests cover the list of drives, the hiding of
 * the desktop's own files, space that runs out, write protection and moves between drives. Errors
 * are compared by code, since programs decide by them what to tell the user.
 */
#include "platform/kernel/letters.h"
#include "platform/kernel/processes/session.h"
#include "tests/platform/kernel/file_helpers.h"

namespace {

using platform::Drive;

ULONGLONG freeBytes(const char* folder) {
  ULARGE_INTEGER left{};
  EXPECT_TRUE(GetDiskFreeSpaceEx(folder, nullptr, nullptr, &left));
  return left.QuadPart;
}

TEST(Drives, KindsAndNames) {
  platform::defineDrive({.letter = 'D', .type = DRIVE_CDROM, .label = "QVA50"});
  platform::defineDrive({.letter = 'A', .type = DRIVE_REMOVABLE, .ready = false});
  // A letter without a drive has to be told apart from a drive without a disk, such as A: here.
  platform::removeDrive('H');
  EXPECT_EQ(GetDriveType("C:\\"), DRIVE_FIXED);
  EXPECT_EQ(GetDriveType("d:\\"), DRIVE_CDROM);
  EXPECT_EQ(GetDriveType("H:\\"), DRIVE_NO_ROOT_DIR);
  // Bit 0 stands for A:, so 1101 in binary means A:, C: and D:. A drive that isn't ready counts.
  EXPECT_EQ(GetLogicalDrives(), 0b1101u);

  // The first call tells the room needed, 3 * 4 + 1 = 13 with the null at the end. The second
  // returns the length without that null, 12.
  const DWORD size = GetLogicalDriveStrings(0, nullptr);
  std::string roots(size, 'x');
  EXPECT_EQ(GetLogicalDriveStrings(size, roots.data()), size - 1);
  // The length is given because the text contains nulls and would otherwise end after the first
  // root.
  EXPECT_EQ(roots, std::string("A:\\\0C:\\\0D:\\\0\0", 13));

  char label[16];
  EXPECT_TRUE(GetVolumeInformation("D:\\", label, 16, nullptr, nullptr, nullptr, nullptr, 0));
  EXPECT_STREQ(label, "QVA50");
  EXPECT_EQ(errorOfOpening("A:\\x", GENERIC_READ, 0), ERROR_NOT_READY);
}

// The home folder holds them, and is a drive. Whoever only reads the registry's file there makes
// this program lose its locks on it.
TEST(Drives, DontShowTheFilesOfTheDesktop) {
  const std::filesystem::path desktop = platform::desktopsFolder();
  const std::string name = desktop.filename();
  const std::filesystem::path link = desktop.string() + "-link";
  // A link beside the desktop's folder that leads to a file inside it: refusing has to go by where
  // a path ends, not by how it is spelled.
  std::filesystem::create_symlink(platform::sessionFile("settings.ini"), link);
  platform::defineDrive({.letter = 'X', .hostFolder = desktop.parent_path()});
  // The whole host as a drive, which leads to the same folder by a longer path.
  platform::defineDrive({.letter = 'Y', .hostFolder = "/"});
  std::string folder = "Y:" + desktop.parent_path().string();
  std::ranges::replace(folder, '/', '\\');
  for (const std::string& path :
       {"X:\\" + name + "\\settings.ini", "x:\\" + platform::upperCase(name) + "\\SETTINGS.INI",
        "X:\\" + name + "\\new", "X:\\" + link.filename().string(),
        folder + "\\" + name + "\\settings.ini"}) {
    EXPECT_EQ(errorOfOpening(path, GENERIC_READ, shareAll), ERROR_ACCESS_DENIED) << path;
  }
  WIN32_FIND_DATA found;
  // The pattern fits both the folder and the link, and the search must show neither.
  EXPECT_EQ(FindFirstFile(("X:\\" + name + "*").c_str(), &found), INVALID_HANDLE_VALUE);
  // Moving the folder above would take the desktop's files along.
  EXPECT_EQ(errorOf(MoveFile(folder.c_str(), "Y:\\moved")), ERROR_ACCESS_DENIED);
  EXPECT_TRUE(writeText("C:\\letter.txt", "Dear Ann")) << "drive C: lies there, too";
  std::filesystem::remove(link);
}

TEST(Drives, FullDiskRefusesAndDeletingHelps) {
  platform::defineDrive({.letter = 'E', .totalBytes = 10000, .freeBytes = 1000});
  EXPECT_EQ(freeBytes("E:\\"), 1000u);
  // Leaves 1000 - 600 = 400 bytes, so the 401 bytes tried next are one too many.
  EXPECT_TRUE(writeText("E:\\a", std::string(600, 'a')));
  EXPECT_EQ(freeBytes("E:\\"), 400u);
  EXPECT_FALSE(writeText("E:\\b", std::string(401, 'b')));

  const HANDLE file = openFile("E:\\b", GENERIC_WRITE, 0, OPEN_ALWAYS);
  // Starts at 7, so that the 0 below must come from the call.
  DWORD written = 7;
  // A write that doesn't fit is refused as a whole, without writing the 400 bytes that would.
  EXPECT_FALSE(WriteFile(file, std::string(401, 'b').data(), 401, &written, nullptr));
  EXPECT_EQ(GetLastError(), ERROR_DISK_FULL);
  EXPECT_EQ(written, 0u);
  CloseHandle(file);
  EXPECT_EQ(errorOf(CopyFile("E:\\a", "E:\\c", FALSE)), ERROR_DISK_FULL);
  EXPECT_FALSE(exists("E:\\c")) << "half a copy stayed";

  // Another program of the desktop sees the same disk.
  OtherProgram other([] { DeleteFile("E:\\a"); });
  ASSERT_TRUE(other.works());
  EXPECT_EQ(freeBytes("E:\\"), 1000u);
  // Deleting gave the 600 bytes back, and a file may fill the disk to its last byte.
  EXPECT_TRUE(writeText("E:\\b", std::string(1000, 'b')));
  DWORD sectors, sector, left, all;
  EXPECT_TRUE(GetDiskFreeSpace("E:\\", &sectors, &sector, &left, &all));
  EXPECT_EQ(left, 0u);
}

TEST(Drives, WriteProtectedDiskStaysAsItIs) {
  // Writable at first, to get a file onto it before it becomes a protected disk.
  platform::defineDrive({.letter = 'D'});
  writeText("D:\\setup.cfg", "one");
  platform::defineDrive({.letter = 'D', .type = DRIVE_CDROM, .writeProtected = true});
  EXPECT_EQ(errorOfOpening("D:\\setup.cfg", GENERIC_WRITE, 0), ERROR_WRITE_PROTECT);
  EXPECT_EQ(errorOfOpening("D:\\new", GENERIC_WRITE, 0, CREATE_NEW), ERROR_WRITE_PROTECT);
  EXPECT_EQ(errorOf(DeleteFile("D:\\setup.cfg")), ERROR_WRITE_PROTECT);
  // Moving would have to delete the source, so it fails where the copy below succeeds.
  EXPECT_EQ(errorOf(MoveFile("D:\\setup.cfg", "C:\\Temp\\x")), ERROR_WRITE_PROTECT);
  EXPECT_TRUE(CopyFile("D:\\setup.cfg", "C:\\Temp\\x", FALSE));
  EXPECT_EQ(readText("D:\\setup.cfg"), "one");
}

TEST(Drives, MovingToAnotherDriveCopies) {
  platform::defineDrive({.letter = 'D'});
  writeText("C:\\Temp\\a", "text");
  EXPECT_TRUE(MoveFile("C:\\Temp\\a", "D:\\a"));
  EXPECT_FALSE(exists("C:\\Temp\\a"));
  EXPECT_EQ(readText("D:\\a"), "text");
  // MoveFile may copy to another drive by itself, while MoveFileEx does so only with
  // MOVEFILE_COPY_ALLOWED.
  EXPECT_EQ(errorOf(MoveFileEx("D:\\a", "C:\\Temp\\a", 0)), ERROR_NOT_SAME_DEVICE);
}

}  // namespace
