// Resources as files, and which of them a screen gets.
#pragma once

#include "platform/classlib/classlib.h"

class EXPORTED CResourceUtil {
 public:
  // Writes a resource's bytes to a file, whole or not at all.
  static BOOL Extract(const char* name, const char* type, const char* file, HINSTANCE module);
};

class EXPORTED CResourceManagerBase {
 public:
  // Whether to take the pictures for few colours. This generation of the suite never does.
  static BOOL IsLowColorResolution() { return FALSE; }
};
