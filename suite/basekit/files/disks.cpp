#include "suite/basekit/files/disks.h"

#include "platform/kernel/kernel.h"
#include "platform/shell/texts.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/bound_library.h"

namespace {

CString rootOf(unsigned char drive) { return CString(static_cast<char>(drive)) + ":\\"; }

bool isOfType(unsigned char drive, UINT type) { return GetDriveType(rootOf(drive)) == type; }

// No error box for a drive without a disk.
class QuietErrors {
 public:
  QuietErrors() : m_previous(SetErrorMode(SEM_FAILCRITICALERRORS)) {}
  ~QuietErrors() { SetErrorMode(m_previous); }
  QuietErrors(const QuietErrors&) = delete;
  QuietErrors& operator=(const QuietErrors&) = delete;

 private:
  UINT m_previous;
};

bool spaceInBytes(unsigned char drive, ULONGLONG& total, ULONGLONG& free) {
  const QuietErrors quiet;
  const CString root = rootOf(drive);
  const BoundLibrary kernel("KERNEL32.DLL");
  decltype(GetDiskFreeSpaceEx)* getSpace;
  if (kernel.find("GetDiskFreeSpaceExA", getSpace)) {
    ULARGE_INTEGER freeToCaller, size, left;
    if (!getSpace(root, &freeToCaller, &size, &left)) return false;
    total = size.QuadPart;
    free = left.QuadPart;
    return true;
  }
  DWORD sectorsPerCluster, bytesPerSector, freeClusters, clusters;
  if (!GetDiskFreeSpace(root, &sectorsPerCluster, &bytesPerSector, &freeClusters, &clusters)) {
    return false;
  }
  const ULONGLONG clusterSize = ULONGLONG{sectorsPerCluster} * bytesPerSector;
  total = clusterSize * clusters;
  free = clusterSize * freeClusters;
  return true;
}

CString sizeText(ULONGLONG bytes) {
  CString text;
  if (bytes < 0xFFFFFFFF) {
    char buffer[16] = "";
    StrFormatByteSizeA(static_cast<DWORD>(bytes), buffer, sizeof buffer);
    return buffer;
  }
  constexpr ULONGLONG gigabyte = ULONGLONG{1} << 30;
  text.Format("%d.%d GB", static_cast<int>(bytes / gigabyte),
              static_cast<int>(bytes % gigabyte * 10 / gigabyte));
  return text;
}

UINT kindOf(UINT driveType) {
  static constexpr struct {
    UINT type;
    UINT kind;
  } kinds[] = {{DRIVE_FIXED, driveKindFixed},
               {DRIVE_REMOVABLE, driveKindRemovable},
               {DRIVE_REMOTE, driveKindNetwork},
               {DRIVE_CDROM, driveKindCdRom},
               {DRIVE_RAMDISK, driveKindRamDisk}};
  for (const auto& [type, kind] : kinds) {
    if (type == driveType) return kind;
  }
  return 0;
}

}  // namespace

BOOL DiskIsFixed(unsigned char drive) { return isOfType(drive, DRIVE_FIXED); }
BOOL DiskIsNetwork(unsigned char drive) { return isOfType(drive, DRIVE_REMOTE); }
BOOL DiskIsCDROM(unsigned char drive) { return isOfType(drive, DRIVE_CDROM); }
BOOL DiskIsRemovable(unsigned char drive) { return isOfType(drive, DRIVE_REMOVABLE); }

BOOL DiskExists(unsigned char drive) {
  DWORD longestName, flags;
  return GetVolumeInformation(rootOf(drive), nullptr, 0, nullptr, &longestName, &flags, nullptr, 0);
}

LONG GetDiskSpace(unsigned char drive, LONGLONG* total, LONGLONG* free) {
  ULONGLONG size, left;
  if (!spaceInBytes(drive, size, left)) return 0;
  if (total) *total = static_cast<LONGLONG>(size / 1024);
  if (free) *free = static_cast<LONGLONG>(left / 1024);
  return 0;
}

LONG GetDiskSpace(unsigned char drive, CString& total, CString& free) {
  ULONGLONG size, left;
  if (!spaceInBytes(drive, size, left)) return 0;
  total = sizeText(size);
  free = sizeText(left);
  return 0;
}

void FormatDiskSpaceString(CString& text, LONGLONG bytes) {
  WCHAR buffer[64] = u"";
  StrFormatByteSizeW(bytes, buffer, 64);
  text = buffer;
}

void GetListOfDrives(CString& letters, UINT kinds) {
  char roots[MAX_PATH] = "";
  if (GetLogicalDriveStrings(sizeof roots, roots) >= sizeof roots) return;
  for (const char* root = roots; *root; root += std::strlen(root) + 1) {
    if (kinds == driveKindAll || kinds & kindOf(GetDriveType(root))) letters += *root;
  }
  letters.MakeUpper();
}

BOOL GetQ5CDPath(CString& root) {
  CString letters;
  GetListOfDrives(letters, driveKindCdRom);
  for (int i = 0; i < letters.GetLength(); ++i) {
    for (const LPCSTR folder : {"Windows", "Win98"}) {
      const CString candidate = rootOf(static_cast<unsigned char>(letters[i])) + folder;
      if (!FileExists(candidate + "\\Access\\IAPPS.CFG")) continue;
      root = candidate;
      return TRUE;
    }
  }
  return FALSE;
}
