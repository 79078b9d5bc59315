// The WinMain of programs that only have a CWinApp. It lies in an archive, so a program's own
// WinMain takes its place.
#include "platform/kernel/types.h"

int AfxWinMain(HINSTANCE instance, HINSTANCE previous, LPSTR commandLine, int showCommand);

int WINAPI WinMain(HINSTANCE instance, HINSTANCE previous, LPSTR commandLine, int showCommand) {
  return AfxWinMain(instance, previous, commandLine, showCommand);
}
