// Files, folders, drives and paths. Every path is a Windows path ("C:\Temp\x.txt", relative, or
// relative to a drive's current folder); names match in any letter case. Read-only files and
// share modes hold for everybody, between programs and between two handles of one program.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/kernel/processes/objects.h"
#include "platform/kernel/types.h"

namespace platform {

// --- Between Windows paths and the host ---

// The host's file for a Windows path, for libraries that open files themselves. The file need
// not exist, its folder must. Empty: there is no such place; GetLastError() says why.
std::string hostPath(const std::string& path);
// The Windows path of a host file or folder (absolute, UTF-8). Empty: it lies on no drive.
std::string windowsPath(const std::string& hostPath);
// The same for a program or module, which always has one: the folder of a program outside all
// drives is shown below "C:\Program Files", for every program of the desktop.
std::string modulePath(const std::string& hostPath);

// --- Files in use ---

// As long as somebody holds the result, the file counts as a running program or a loaded module:
// it can be read and renamed, but not written or deleted. Ends with the process, however it dies.
std::shared_ptr<void> holdFileInUse(const std::string& path);

// --- Drives, as tests and the session set them up ---

struct Drive {
  char letter = 'D';
  UINT type = 3;                // DRIVE_*
  std::string hostFolder = {};  // empty: a folder of the desktop's own
  // Both 0: as large as the host's disk. Otherwise writing beyond the free space fails with
  // ERROR_DISK_FULL, and what is deleted becomes free again.
  ULONGLONG totalBytes = 0;
  ULONGLONG freeBytes = 0;
  std::string label = {};
  DWORD serialNumber = 0;
  std::string fileSystem = "NTFS";
  bool ready = true;  // false: no disk in the drive
  bool writeProtected = false;
};
// Adds or changes a drive for all programs of the desktop.
bool defineDrive(const Drive& drive);
bool removeDrive(char letter);
std::vector<Drive> drives();
// The path of a file of the host. One that lies on none of the drives gets a drive for its disk.
std::string reachHostFile(const std::string& hostPath);

// --- The usual folders ---

// Names as in the registry's "Shell Folders" ("Desktop", "Favorites", "Personal", "Startup",
// "Common Startup" …) and their paths. The folders exist.
struct ShellFolder {
  std::string name;
  std::string path;
  bool common;  // belongs to all users: HKEY_LOCAL_MACHINE
};
std::vector<ShellFolder> shellFolders();

// --- What was left for the next start ---

// Does the queued renames and deletions in their order: those of MoveFileEx, and on 95, 98 and ME
// those of wininit.ini. Returns how many could not be done; those that it didn't come to wait for
// another start.
int runPendingRenames();

}  // namespace platform

inline constexpr DWORD GENERIC_READ = 0x80000000;
inline constexpr DWORD GENERIC_WRITE = 0x40000000;
inline constexpr DWORD GENERIC_ALL = 0x10000000;
inline constexpr DWORD FILE_SHARE_READ = 1;
inline constexpr DWORD FILE_SHARE_WRITE = 2;
inline constexpr DWORD FILE_SHARE_DELETE = 4;
inline constexpr DWORD CREATE_NEW = 1;
inline constexpr DWORD CREATE_ALWAYS = 2;
inline constexpr DWORD OPEN_EXISTING = 3;
inline constexpr DWORD OPEN_ALWAYS = 4;
inline constexpr DWORD TRUNCATE_EXISTING = 5;

inline constexpr DWORD FILE_ATTRIBUTE_READONLY = 0x1;
inline constexpr DWORD FILE_ATTRIBUTE_HIDDEN = 0x2;
inline constexpr DWORD FILE_ATTRIBUTE_SYSTEM = 0x4;
inline constexpr DWORD FILE_ATTRIBUTE_DIRECTORY = 0x10;
inline constexpr DWORD FILE_ATTRIBUTE_ARCHIVE = 0x20;
inline constexpr DWORD FILE_ATTRIBUTE_NORMAL = 0x80;
inline constexpr DWORD INVALID_FILE_ATTRIBUTES = 0xFFFFFFFF;
inline constexpr DWORD FILE_FLAG_WRITE_THROUGH = 0x80000000;
inline constexpr DWORD FILE_FLAG_NO_BUFFERING = 0x20000000;
inline constexpr DWORD FILE_FLAG_RANDOM_ACCESS = 0x10000000;
inline constexpr DWORD FILE_FLAG_SEQUENTIAL_SCAN = 0x08000000;
inline constexpr DWORD FILE_FLAG_DELETE_ON_CLOSE = 0x04000000;
inline constexpr DWORD FILE_FLAG_BACKUP_SEMANTICS = 0x02000000;

inline constexpr DWORD FILE_BEGIN = 0;
inline constexpr DWORD FILE_CURRENT = 1;
inline constexpr DWORD FILE_END = 2;
inline constexpr DWORD INVALID_SET_FILE_POINTER = 0xFFFFFFFF;
inline constexpr DWORD INVALID_FILE_SIZE = 0xFFFFFFFF;

inline constexpr DWORD MOVEFILE_REPLACE_EXISTING = 1;
inline constexpr DWORD MOVEFILE_COPY_ALLOWED = 2;
inline constexpr DWORD MOVEFILE_DELAY_UNTIL_REBOOT = 4;
inline constexpr DWORD COPY_FILE_FAIL_IF_EXISTS = 1;
inline constexpr DWORD PROGRESS_CONTINUE = 0;
inline constexpr DWORD PROGRESS_CANCEL = 1;
inline constexpr DWORD PROGRESS_STOP = 2;
inline constexpr DWORD PROGRESS_QUIET = 3;
inline constexpr DWORD CALLBACK_CHUNK_FINISHED = 0;
inline constexpr DWORD CALLBACK_STREAM_SWITCH = 1;

inline constexpr UINT DRIVE_NO_ROOT_DIR = 1;
inline constexpr UINT DRIVE_REMOVABLE = 2;
inline constexpr UINT DRIVE_FIXED = 3;
inline constexpr UINT DRIVE_REMOTE = 4;
inline constexpr UINT DRIVE_CDROM = 5;
inline constexpr UINT DRIVE_RAMDISK = 6;

inline constexpr UINT SEM_FAILCRITICALERRORS = 1;

inline constexpr DWORD FILE_NOTIFY_CHANGE_FILE_NAME = 0x1;
inline constexpr DWORD FILE_NOTIFY_CHANGE_DIR_NAME = 0x2;
inline constexpr DWORD FILE_NOTIFY_CHANGE_ATTRIBUTES = 0x4;
inline constexpr DWORD FILE_NOTIFY_CHANGE_SIZE = 0x8;
inline constexpr DWORD FILE_NOTIFY_CHANGE_LAST_WRITE = 0x10;

union LARGE_INTEGER {
  struct {
    DWORD LowPart;
    LONG HighPart;
  } u;
  LONGLONG QuadPart;
};
union ULARGE_INTEGER {
  struct {
    DWORD LowPart;
    DWORD HighPart;
  } u;
  ULONGLONG QuadPart;
};
using PLARGE_INTEGER = LARGE_INTEGER*;
using PULARGE_INTEGER = ULARGE_INTEGER*;

struct WIN32_FIND_DATA {
  DWORD dwFileAttributes;
  FILETIME ftCreationTime;
  FILETIME ftLastAccessTime;
  FILETIME ftLastWriteTime;
  DWORD nFileSizeHigh;
  DWORD nFileSizeLow;
  DWORD dwReserved0;
  DWORD dwReserved1;
  CHAR cFileName[MAX_PATH];
  CHAR cAlternateFileName[14];
};
using LPWIN32_FIND_DATA = WIN32_FIND_DATA*;
static_assert(sizeof(WIN32_FIND_DATA) == 320);

struct WIN32_FILE_ATTRIBUTE_DATA {
  DWORD dwFileAttributes;
  FILETIME ftCreationTime;
  FILETIME ftLastAccessTime;
  FILETIME ftLastWriteTime;
  DWORD nFileSizeHigh;
  DWORD nFileSizeLow;
};
enum GET_FILEEX_INFO_LEVELS { GetFileExInfoStandard = 0 };

struct OVERLAPPED;  // reading and writing wait until they are done: pass null
using LPOVERLAPPED = OVERLAPPED*;

// --- Open files ---
HANDLE CreateFile(LPCSTR name, DWORD access, DWORD shareMode, LPSECURITY_ATTRIBUTES security,
                  DWORD disposition, DWORD flagsAndAttributes, HANDLE templateFile);
BOOL ReadFile(HANDLE file, LPVOID buffer, DWORD size, LPDWORD read, LPOVERLAPPED overlapped);
BOOL WriteFile(HANDLE file, LPCVOID buffer, DWORD size, LPDWORD written, LPOVERLAPPED overlapped);
DWORD SetFilePointer(HANDLE file, LONG distance, LONG* distanceHigh, DWORD method);
BOOL SetFilePointerEx(HANDLE file, LARGE_INTEGER distance, PLARGE_INTEGER position, DWORD method);
BOOL SetEndOfFile(HANDLE file);
DWORD GetFileSize(HANDLE file, LPDWORD sizeHigh);
BOOL GetFileSizeEx(HANDLE file, PLARGE_INTEGER size);
BOOL SetFileTime(HANDLE file, const FILETIME* created, const FILETIME* accessed,
                 const FILETIME* written);

// --- Files and folders by name ---
using LPPROGRESS_ROUTINE = DWORD (*)(LARGE_INTEGER totalSize, LARGE_INTEGER transferred,
                                     LARGE_INTEGER streamSize, LARGE_INTEGER streamTransferred,
                                     DWORD stream, DWORD reason, HANDLE source, HANDLE target,
                                     LPVOID data);
BOOL DeleteFile(LPCSTR name);
BOOL MoveFile(LPCSTR from, LPCSTR to);
BOOL MoveFileEx(LPCSTR from, LPCSTR to, DWORD flags);
BOOL CopyFile(LPCSTR from, LPCSTR to, BOOL failIfExists);
BOOL CopyFileEx(LPCSTR from, LPCSTR to, LPPROGRESS_ROUTINE progress, LPVOID data, LPBOOL cancel,
                DWORD flags);
BOOL CreateDirectory(LPCSTR name, LPSECURITY_ATTRIBUTES security);
BOOL RemoveDirectory(LPCSTR name);
DWORD GetFileAttributes(LPCSTR name);
BOOL SetFileAttributes(LPCSTR name, DWORD attributes);
BOOL GetFileAttributesEx(LPCSTR name, GET_FILEEX_INFO_LEVELS level, LPVOID data);

// Sorted by name without regard to case. What is deleted or made meanwhile does no harm.
HANDLE FindFirstFile(LPCSTR pattern, LPWIN32_FIND_DATA data);
BOOL FindNextFile(HANDLE find, LPWIN32_FIND_DATA data);
BOOL FindClose(HANDLE find);

// Waitable. A change between two waits is not lost.
HANDLE FindFirstChangeNotification(LPCSTR folder, BOOL wholeTree, DWORD filter);
BOOL FindNextChangeNotification(HANDLE notification);
BOOL FindCloseChangeNotification(HANDLE notification);

// --- Paths ---
// These return the length without the closing zero, or the needed size when the buffer is small.
DWORD GetTempPath(DWORD size, LPSTR buffer);
DWORD GetFullPathName(LPCSTR name, DWORD size, LPSTR buffer, LPSTR* filePart);
DWORD GetShortPathName(LPCSTR longPath, LPSTR buffer, DWORD size);
DWORD GetCurrentDirectory(DWORD size, LPSTR buffer);
BOOL SetCurrentDirectory(LPCSTR folder);
UINT GetWindowsDirectory(LPSTR buffer, UINT size);
UINT GetSystemDirectory(LPSTR buffer, UINT size);
// `buffer` holds MAX_PATH bytes. With number 0 the file is made, empty and under a new name.
UINT GetTempFileName(LPCSTR folder, LPCSTR prefix, UINT number, LPSTR buffer);

// --- Drives ---
DWORD GetLogicalDrives();
DWORD GetLogicalDriveStrings(DWORD size, LPSTR buffer);
UINT GetDriveType(LPCSTR root);
BOOL GetVolumeInformation(LPCSTR root, LPSTR label, DWORD labelSize, LPDWORD serialNumber,
                          LPDWORD longestName, LPDWORD flags, LPSTR fileSystem,
                          DWORD fileSystemSize);
BOOL GetDiskFreeSpace(LPCSTR root, LPDWORD sectorsPerCluster, LPDWORD bytesPerSector,
                      LPDWORD freeClusters, LPDWORD clusters);
BOOL GetDiskFreeSpaceEx(LPCSTR folder, PULARGE_INTEGER freeToCaller, PULARGE_INTEGER total,
                        PULARGE_INTEGER totalFree);
UINT SetErrorMode(UINT mode);

// --- Compressed files (SZDD and KWAJ); others are read as they are ---
struct OFSTRUCT {
  BYTE cBytes;
  BYTE fFixedDisk;
  WORD nErrCode;
  WORD Reserved1;
  WORD Reserved2;
  CHAR szPathName[128];
};
using LPOFSTRUCT = OFSTRUCT*;
static_assert(sizeof(OFSTRUCT) == 136);
inline constexpr WORD OF_READ = 0;
inline constexpr WORD OF_WRITE = 1;
inline constexpr WORD OF_SHARE_EXCLUSIVE = 0x10;
inline constexpr WORD OF_SHARE_DENY_WRITE = 0x20;
inline constexpr WORD OF_SHARE_DENY_READ = 0x30;
inline constexpr WORD OF_CREATE = 0x1000;
inline constexpr WORD OF_PROMPT = 0x2000;
inline constexpr LONG LZERROR_BADINHANDLE = -1;
inline constexpr LONG LZERROR_BADOUTHANDLE = -2;
inline constexpr LONG LZERROR_READ = -3;
inline constexpr LONG LZERROR_WRITE = -4;
inline constexpr LONG LZERROR_GLOBALLOC = -5;
inline constexpr LONG LZERROR_BADVALUE = -7;
inline constexpr LONG LZERROR_UNKNOWNALG = -8;
// Negative: an LZERROR_ code.
INT LZOpenFile(LPSTR name, LPOFSTRUCT record, WORD style);
LONG LZSeek(INT file, LONG offset, INT origin);
INT LZRead(INT file, LPSTR buffer, INT size);
void LZClose(INT file);

// --- Version records of programs and modules ---
// Read from a program's resources, or from our own modules' section ".qv.version", which holds
// a complete VS_VERSIONINFO block.
struct VS_FIXEDFILEINFO {
  DWORD dwSignature;  // 0xFEEF04BD
  DWORD dwStrucVersion;
  DWORD dwFileVersionMS;
  DWORD dwFileVersionLS;
  DWORD dwProductVersionMS;
  DWORD dwProductVersionLS;
  DWORD dwFileFlagsMask;
  DWORD dwFileFlags;
  DWORD dwFileOS;
  DWORD dwFileType;
  DWORD dwFileSubtype;
  DWORD dwFileDateMS;
  DWORD dwFileDateLS;
};
static_assert(sizeof(VS_FIXEDFILEINFO) == 52);
DWORD GetFileVersionInfoSize(LPCSTR name, LPDWORD ignored);
BOOL GetFileVersionInfo(LPCSTR name, DWORD ignored, DWORD size, LPVOID block);
// "\", "\VarFileInfo\Translation" or "\StringFileInfo\040904B0\FileVersion" …
BOOL VerQueryValue(LPCVOID block, LPCSTR query, LPVOID* value, UINT* size);

// --- The C library's calls on Windows paths ---
