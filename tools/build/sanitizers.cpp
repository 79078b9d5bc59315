// What the run-time checkers of `./check --address` and `./check --thread` must know, each with its
// reason. Linked into every program of such a build, as the tests start others.
#define SETTING extern "C" __attribute__((visibility("default"), used)) const char*

SETTING __asan_default_options();
SETTING __lsan_default_suppressions();
SETTING __ubsan_default_options();
SETTING __tsan_default_suppressions();
SETTING __tsan_default_options();

// The web engine frees objects by their base classes.
const char* __asan_default_options() { return "new_delete_type_mismatch=0"; }

// They keep tables until the process ends, some of them out of sight.
const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libdbus-1\nleak:libQt6WebEngine\nleak:libnss3\nleak:libnspr4\n";
}

const char* __ubsan_default_options() { return "print_stacktrace=1"; }

// Qt and what it stands on aren't built for the checker: it can't see their locks, so what they do
// to memory doesn't count. Our own code does, also where they call it. The web engine doesn't wait
// for its own threads when a program ends.
const char* __tsan_default_suppressions() { return "thread:libQt6WebEngine\n"; }

// A test's second programs are forked, and start threads of their own.
const char* __tsan_default_options() { return "ignore_noninstrumented_modules=1:die_after_fork=0"; }
