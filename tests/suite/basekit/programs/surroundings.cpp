// Writes down how it was started: surroundings.exe FILE [CODE [MILLISECONDS]]
#include <cstdlib>

#include "platform/kernel/kernel.h"

int main(int argc, char** argv) {
  char path[1024] = "";
  GetEnvironmentVariable("PATH", path, sizeof path);
  WritePrivateProfileString("Start", "Path", path, argv[1]);
  WritePrivateProfileString("Start", "Command", GetCommandLine(), argv[1]);
  if (argc > 3) Sleep(static_cast<DWORD>(std::atoi(argv[3])));
  return argc > 2 ? std::atoi(argv[2]) : 0;
}
