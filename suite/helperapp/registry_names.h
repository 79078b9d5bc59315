// Where the helper and the system's programs are registered, below HKEY_LOCAL_MACHINE.
#pragma once

#include "suite/basekit/registry/stored_value.h"

inline constexpr char helperKey[] = "SOFTWARE\\Qvahelper\\Qvahelper\\5.00.000";

inline CString machineText(LPCSTR key, LPCSTR name = "") {
  return basekit::readText(HKEY_LOCAL_MACHINE, key, name, CRegistry::permissionRead);
}
// The helper's own folder.
inline CString GetHelperPath() { return machineText(helperKey, "Path"); }

// Puts a quote at each end that has none. An empty text stays empty.
inline CString QuoteCommandPath(CString text) {
  if (text.IsEmpty()) return text;
  if (text[0] != '"') text = '"' + text;
  if (text.GetLength() < 2 || text[text.GetLength() - 1] != '"') text += '"';
  return text;
}
// Environment variables in the command count. Nothing waits for the program.
bool StartProcess(const CString& command);
