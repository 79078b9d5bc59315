// Linked into each console program in front of its own main (the linker's --wrap=main).
#include "platform/kernel/processes/processes.h"

extern "C" int __real_main(int argc, char** argv);

extern "C" int __wrap_main(int argc, char** argv) {
  platform::enterProgram();
  return __real_main(argc, argv);
}
