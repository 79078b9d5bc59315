// Linked into each program with windows: the host calls main, the program is written for WinMain.
#include "platform/kernel/processes/processes.h"

int WINAPI WinMain(HINSTANCE instance, HINSTANCE previous, LPSTR commandLine, int showCommand);

int main() { return platform::runProgram(WinMain); }
