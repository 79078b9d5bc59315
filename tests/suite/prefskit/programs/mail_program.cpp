// Stands for a mail program or a browser: writes down what it was started with.
#include "platform/kernel/kernel.h"

int main(int argc, char** argv) {
  std::string arguments;
  for (int i = 1; i < argc; ++i) arguments += "<" + std::string(argv[i]) + ">";
  WritePrivateProfileString("Start", "Arguments", arguments.c_str(), "C:\\started.ini");
  return 0;
}
