// Paths and drives. Functions that edit a path change it in place and return its text.
#pragma once

#include "platform/classlib/classlib.h"

// Joins `part` to `path` with one backslash. An empty path stays empty; an empty part leaves a
// backslash at the end.
EXPORTED const char* QvaPathAppend(CString& path, const char* part);
// Every "/" becomes a backslash.
EXPORTED void PathNormalize(CString& path);

// The temporary folder; empty when there is none.
EXPORTED const char* GetWindowsTempDir(CString& dir);
// Creates all missing folders of a path on a drive. Each one made is noted in the install log.
EXPORTED BOOL CreateDirectoryPath(const char* path, const char* installLog = nullptr);
