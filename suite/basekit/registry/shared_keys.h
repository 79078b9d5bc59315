// Registry keys that every user may change, and the component that a GUID stands for.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/registry/registry.h"

// Creates or opens the key and gives everyone full access to it.
EXPORTED BOOL CreateCommonKey(const char* key, HKEY root, int subKeysToo);
using KeySecuritySetter = LONG (*)(HKEY key, SECURITY_INFORMATION information, void* descriptor);
EXPORTED BOOL SetSubKeyPermissions(const char* key, HKEY root, void* descriptor,
                                   KeySecuritySetter setter);
// Deletes a key with all below it.
EXPORTED LONG QVARegDeleteKey(HKEY root, const char* key);
inline LONG QvaRegDeleteKey(HKEY root, const char* key) { return QVARegDeleteKey(root, key); }

// The file of the document component with this GUID; empty when there is none.
EXPORTED CString FindModuleNameForComponentGUID(const GUID& guid);
