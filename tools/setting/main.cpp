// Sets one number in the registry of this user's desktop:
//   setting 'SOFTWARE\Quorvanta Network\5.0' ShowUI 1
// The key lies below HKEY_LOCAL_MACHINE and is made when missing.
#include <charconv>
#include <cstdio>
#include <string_view>

#include "platform/kernel/processes/processes.h"
#include "platform/registry/registry.h"

int main(int argc, char** argv) {
  platform::enterProgram();
  DWORD value = 0;
  const std::string_view number = argc == 4 ? argv[3] : "";
  const auto read = std::from_chars(number.data(), number.data() + number.size(), value);
  if (number.empty() || read.ec != std::errc() || read.ptr != number.data() + number.size()) {
    std::fprintf(stderr, "usage: setting KEY NAME NUMBER\n");
    return 2;
  }
  HKEY key;
  LONG result = RegCreateKeyEx(HKEY_LOCAL_MACHINE, argv[1], 0, nullptr, REG_OPTION_NON_VOLATILE,
                               KEY_SET_VALUE, nullptr, &key, nullptr);
  if (result == ERROR_SUCCESS) {
    result = RegSetValueEx(key, argv[2], 0, REG_DWORD, reinterpret_cast<const BYTE*>(&value),
                           sizeof value);
    RegCloseKey(key);
  }
  if (result != ERROR_SUCCESS) {
    std::fprintf(stderr, "setting: the value could not be written (error %d)\n", result);
    return 1;
  }
  return 0;
}
