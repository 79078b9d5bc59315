/*
 * Keeps small named texts under one registry key of the current user and reads them back.
 */
#include "platform/windows/framework/dialogs/kept_choices.h"

#include "platform/registry/registry.h"
#include "platform/shell/registry_text.h"

namespace platform {

static constexpr char place[] = "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\ComDlg32";

std::string keptChoice(const std::string& name) {
  return shell::registryText(HKEY_CURRENT_USER, place, name);
}

void keepChoice(const std::string& name, const std::string& value) {
  HKEY key;
  // If the key can be neither opened nor created, the value is dropped and the caller is not told.
  if (RegCreateKey(HKEY_CURRENT_USER, place, &key) != ERROR_SUCCESS) return;
  // The size of a REG_SZ includes its final zero.
  RegSetValueEx(key, name.c_str(), 0, REG_SZ, reinterpret_cast<const BYTE*>(value.c_str()),
                static_cast<DWORD>(value.size() + 1));
  RegCloseKey(key);
}

}  // namespace platform
