// Taking paths apart and putting them together.
#pragma once

#include "platform/classlib/classlib.h"

// Paths as plain text: only the backslash separates, and nothing is normalised. Buffers hold
// MAX_PATH characters; what is longer is cut. Operations that take a buffer return it.
class EXPORTED CPathParser {
 public:
  // The folder may be the buffer itself. An empty one gives a backslash and the name.
  static char* MakePath(char* out, const char* folder, const char* name);
  static void MakePath(CString& out, const char* folder, const char* name);
  // A file in the running program's folder.
  static void MakeModulePath(CString& out, const char* name);

  // Before the last backslash; empty without one.
  static char* GetDirectory(const char* path, char* out);
  // Behind the last backslash.
  static char* GetFile(const char* path, char* out);
  // "gz" for "a.tar.gz"; empty without an extension.
  static char* GetExt(const char* path, char* out);
  static void GetExt(const char* path, CString& out);
  static char* StripExt(char* path);
  // Leaves what GetDirectory gives.
  static char* StripFile(char* path);
};
