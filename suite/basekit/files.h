// Files: whether they exist, and how to replace one safely.
#pragma once

#include "platform/classlib/classlib.h"

// FALSE for a folder.
EXPORTED BOOL FileExists(const char* path);

// Replaces a text file by these lines in one go: after a crash or on a full disk the old file is
// still there. Throws a CFileException.
EXPORTED void RewriteTextFile(const char* path, const CStringArray& lines);
