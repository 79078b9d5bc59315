// Ends with a code that says what WinMain got; "wait" keeps it running.
#include "platform/kernel/kernel.h"

int WINAPI WinMain(HINSTANCE instance, HINSTANCE, LPSTR commandLine, int showCommand) {
  const std::string arguments = commandLine;
  if (arguments == "wait") Sleep(INFINITE);
  if (instance != GetModuleHandle(nullptr)) return 1;
  return arguments == "/F  \"My Profile\"" ? 0x12340000 + showCommand : 2;
}
