// Writes how it was started to the file that its first argument names: the raw command line, the
// current folder, its own path, the variable FLAVOUR, then its arguments. The last one is its exit
// code.
#include <fstream>
#include <iostream>

#include "platform/kernel/kernel.h"

int main(int argc, char** argv) {
  if (argc < 2) return 3;
  char folder[MAX_PATH], path[MAX_PATH], flavour[100] = "";
  GetCurrentDirectory(MAX_PATH, folder);
  GetModuleFileName(nullptr, path, MAX_PATH);
  GetEnvironmentVariable("FLAVOUR", flavour, sizeof flavour);
  std::ofstream out(platform::hostPath(argv[1]));
  out << GetCommandLine() << '\n' << folder << '\n' << path << '\n' << flavour << '\n';
  for (int index = 1; index < argc; ++index) out << argv[index] << '\n';
  return std::atoi(argv[argc - 1]);
}
