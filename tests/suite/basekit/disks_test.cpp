/*
 * Checks how drives are listed, how their space is told and how the product's CD is found. Each
 * test sets up the drives it needs with platform::defineDrive before it calls the code under test,
 * and compares letters, kilobytes and short texts.
 */
#include "suite/basekit/files/disks.h"

#include "platform/kernel/files/files.h"
#include "suite/basekit/files/paths.h"
#include "tests/suite/basekit/support.h"

namespace {

constexpr ULONGLONG gigabyte = ULONGLONG{1} << 30;

TEST(Disks, AreListedByTheirKind) {
  platform::defineDrive({.letter = 'E', .type = DRIVE_CDROM});
  platform::defineDrive({.letter = 'N', .type = DRIVE_REMOTE});
  CString letters = "x";
  GetListOfDrives(letters, driveKindCdRom | driveKindNetwork);
  // New letters go behind the text already there, which comes back in upper case, so "x" becomes
  // "XEN".
  EXPECT_STREQ(letters, "XEN");
  letters.Empty();
  GetListOfDrives(letters, driveKindAll);
  EXPECT_GE(letters.Find('C'), 0);
  EXPECT_TRUE(DiskIsCDROM('e'));
  EXPECT_FALSE(DiskIsFixed('E'));
  EXPECT_FALSE(DiskExists('Q'));
}

TEST(Disks, TellTheirSpace) {
  platform::defineDrive(
      {.letter = 'F', .totalBytes = 5 * gigabyte + gigabyte / 2, .freeBytes = 3'000'000'000});
  LONGLONG total = 0, free = 0;
  EXPECT_EQ(GetDiskSpace('F', &total, &free), 0);
  // Sizes are whole kilobytes: 5.5 * 1024 * 1024 is 5767168, and 3'000'000'000 / 1024 is
  // 2929687.5, cut to 2929687.
  EXPECT_EQ(total, 5767168);
  EXPECT_EQ(free, 2929687);
  CString totalText, freeText;
  GetDiskSpace('F', totalText, freeText);
  EXPECT_STREQ(totalText, "5.5 GB");
  EXPECT_STREQ(freeText, "2.79 GB");
  GetDiskSpace('Q', totalText, freeText);
  // A drive that does not exist leaves the caller's texts as they were.
  EXPECT_STREQ(totalText, "5.5 GB");
}

TEST(Disks, FindTheProductsCd) {
  platform::defineDrive({.letter = 'D', .type = DRIVE_CDROM, .ready = false});
  platform::defineDrive({.letter = 'E', .type = DRIVE_CDROM});
  CString root = "as it was";
  EXPECT_FALSE(GetQ5CDPath(root));
  EXPECT_STREQ(root, "as it was");
  CreateDirectoryPath("E:\\Win98\\Access");
  writeFile("E:\\Win98\\Access\\IAPPS.CFG", "");
  EXPECT_TRUE(GetQ5CDPath(root));
  EXPECT_STREQ(root, "E:\\Win98");
}

}  // namespace
