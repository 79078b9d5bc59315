// Sets one value in the registry of this user's desktop, a number or else a text:
//   setting 'SOFTWARE\Quorvanta Network\5.0' ShowUI 1
// The key lies below HKEY_LOCAL_MACHINE and is made when missing.
#include <charconv>
#include <cstdio>
#include <string>

#include "platform/kernel/processes/processes.h"
#include "platform/registry/registry.h"

int main(int argc, char** argv) {
  platform::enterProgram();
  if (argc != 4) {
    std::fprintf(stderr, "usage: setting KEY NAME VALUE\n");
    return 2;
  }
  const std::string text = argv[3];
  DWORD number = 0;
  const char* const end = text.data() + text.size();
  const auto read = std::from_chars(text.data(), end, number);
  const bool isNumber = !text.empty() && read.ec == std::errc() && read.ptr == end;
  HKEY key;
  LONG result = RegCreateKeyEx(HKEY_LOCAL_MACHINE, argv[1], 0, nullptr, REG_OPTION_NON_VOLATILE,
                               KEY_SET_VALUE, nullptr, &key, nullptr);
  if (result == ERROR_SUCCESS) {
    result = isNumber ? RegSetValueEx(key, argv[2], 0, REG_DWORD,
                                      reinterpret_cast<const BYTE*>(&number), sizeof number)
                      : RegSetValueEx(key, argv[2], 0, REG_SZ,
                                      reinterpret_cast<const BYTE*>(text.c_str()),
                                      static_cast<DWORD>(text.size() + 1));
    RegCloseKey(key);
  }
  if (result != ERROR_SUCCESS) {
    std::fprintf(stderr, "setting: the value could not be written (error %d)\n", result);
    return 1;
  }
  return 0;
}
