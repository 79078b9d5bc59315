// What the checkers of `./check --thread` must know, each with its reason. Included by the main
// program of a test.
#pragma once

#ifdef __SANITIZE_THREAD__
extern "C" const char* __tsan_default_suppressions() {
  // Qt's libraries aren't built for the checker: it can't see their locks.
  return "race:libQt6Core\nrace:libQt6Gui\nrace:libQt6Widgets\n"
         "called_from_lib:libQt6Core.so\n";
}

extern "C" const char* __tsan_default_options() {
  // A test's second programs are forked, and start threads of their own.
  return "die_after_fork=0";
}
#endif
