// What an installation changes in the registry, as the install log tells it.
#pragma once

#include "suite/basekit/registry/registry.h"

namespace basekit {

// Qualifiers of the events.
enum RegistryEvent : DWORD {
  registryEventKeyOfOthersToo = 0x200,  // a key on the way to the one that is wanted
  registryEventFormerValueIsHex = 0x400,
};

// Both are called before the change: what a kill leaves behind unlogged stays.

// Notes the keys that are missing on the way to this one. `path` has the root's name before it.
void logNewKeys(CRegistry& root, const CString& path, const CString& key, const CString& log);
// Notes that a value of the open key gets written: "root\key\name", and with "=" what it holds so
// far. Text stands there as it is; else it is the type and the bytes in hex, "4:05000000".
void logValueChange(CRegistry& key, const CString& name, const CString& log);

}  // namespace basekit

// Undoes an event of a registry key or value.
EXPORTED void takeBackRegistryEvent(DWORD event, const CString& text);
