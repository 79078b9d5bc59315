// Files: whether they exist, when they were made, which version they are, who shares them, and
// how to copy or replace one safely.
#pragma once

#include "platform/classlib/classlib.h"

// FALSE for a folder.
EXPORTED BOOL FileExists(const char* path);
// Whether the calling process has the file loaded as a module.
EXPORTED BOOL FileInUseByWindows(const char* path);

enum FileTimeSelector : UINT { fileTimeModified = 0, fileTimeCreated = 1, fileTimeAccessed = 4 };
// 0, or E_FAIL when the file can't tell.
EXPORTED LONG FileGetTime(CFile& file, CTime& time, UINT selector);
EXPORTED LONG FileSetTime(CFile& file, CTime& time, UINT selector);
// -1: the first is older; 1: it is newer; 0: less than 59 seconds lie between them.
EXPORTED int FileCompareTime(const char* first, const char* second, UINT selector);

// "5.0.0.1"; FALSE, and the text unchanged, for a file without a version.
EXPORTED BOOL FileGetVersion(const char* path, CString& text);
// 0 also when one of them has no version.
EXPORTED int FileCompareVersion(const char* first, const char* second);

// How many installed products use a file, after the change.
EXPORTED DWORD FileIncrementSharedCount(const char* file);
EXPORTED DWORD FileDecrementSharedCount(const char* file);

// What a copy asks on its way, with the bytes done and in all. Anything else than these two
// answers lets it go on.
using FileCopyProgress = DWORD(CALLBACK*)(DWORD done, DWORD size, void* context);
inline constexpr DWORD fileCopyCancel = 1;
inline constexpr DWORD fileCopyQuiet = 2;  // go on and don't ask again

// Copies a file and expands a compressed one; a read-only target is replaced. 0 on success, a
// system error, or a negative code of the expansion. A cancelled copy (1223) leaves what it wrote;
// the source is never touched.
[[nodiscard]] EXPORTED LONG FileCopyEx(const char* source, const char* target,
                                       FileCopyProgress progress, void* context, int prompt);
[[nodiscard]] EXPORTED LONG FileCopy(const char* source, const char* target);

// Moves `source` into the place of `target`, read-only or not. On failure both are as they were.
[[nodiscard]] EXPORTED BOOL replaceFileWith(const char* target, const char* source);
// Replaces a file's content in one go: after a crash or on a full disk the old file is still there.
// Throws a CFileException, as readFileContent does.
EXPORTED void RewriteFile(const char* path, const CString& content);
EXPORTED void rewriteTextFile(const char* path, const CStringArray& lines);
EXPORTED CString readFileContent(const char* path);
