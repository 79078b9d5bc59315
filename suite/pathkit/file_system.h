// Whole folder trees, and which names files can have.
#pragma once

#include "platform/classlib/classlib.h"

class EXPORTED CFileSystem {
 public:
  // Asked before each entry is copied; 0 leaves it out.
  using CopyProc = BOOL (*)(const char* source, const char* target);

  // Deletes all that is in a folder, and the folder itself if `removeFolder`. Read-only files
  // stay; links are removed, never followed. 0 when something is still there; so for a path that
  // isn't a full one or is a whole drive, where nothing is touched. Counts what went.
  static BOOL DelTree(const char* folder, DWORD& files, DWORD& folders, DWORD& bytes,
                      BOOL removeFolder);
  // The same for a folder that the suite itself has filled: read-only files go, too. TRUE when
  // nothing is left, also of one that wasn't there.
  static BOOL DeleteOwnTree(const char* folder);
  // Copies all that is in a folder. Files that the target has already stay as they are there;
  // links are left out. 1 when all could be read and copied. Counts what was made.
  static BOOL CopyDirectory(const char* source, const char* target, DWORD& files, DWORD& folders,
                            CopyProc onFolder, CopyProc onFile);

  static BOOL IsValidFileName(const char* name);
  // In place; nothing is left of a name that can't be one. Returns the buffer.
  static char* RemoveInvalidFileNameCharacters(char* name);
};
