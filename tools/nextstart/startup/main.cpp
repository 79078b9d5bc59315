/*
 * Carries out one start, prints what failed to stderr and returns 0 only if every command started
 * and no rename is left over.
 */
#include <cstdio>

#include "platform/kernel/processes/processes.h"
#include "tools/nextstart/next_start.h"

int main() {
  platform::enterProgram();
  const platform::NextStart report = platform::nextStart();
  for (const std::string& command : report.failed)
    std::fprintf(stderr, "could not start: %s\n", command.c_str());
  if (report.renamesLeft > 0)
    std::fprintf(stderr, "%d files could not be renamed or deleted\n", report.renamesLeft);
  return report.failed.empty() && report.renamesLeft == 0 ? 0 : 1;
}
