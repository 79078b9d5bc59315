// What the run-time checkers of `./check --address` and `./check --thread` must know, each with its
// reason. Linked into every program of such a build, as the tests start others.
#define SETTING extern "C" __attribute__((visibility("default"), used)) const char*

SETTING __lsan_default_suppressions();
SETTING __ubsan_default_options();
SETTING __tsan_default_suppressions();
SETTING __tsan_default_options();

// They keep tables until the process ends, some of them out of sight.
const char* __lsan_default_suppressions() { return "leak:libfontconfig\nleak:libdbus-1\n"; }

const char* __ubsan_default_options() { return "print_stacktrace=1"; }

// Qt's libraries aren't built for the checker: it can't see their locks.
const char* __tsan_default_suppressions() {
  return "race:libQt6Core\nrace:libQt6Gui\nrace:libQt6Widgets\ncalled_from_lib:libQt6Core.so\n";
}

// A test's second programs are forked, and start threads of their own.
const char* __tsan_default_options() { return "die_after_fork=0"; }
