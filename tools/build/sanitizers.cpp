// What the run-time checkers of `./check --address` and `./check --thread` must know, each with its
// reason. Linked into every program of such a build, as the tests start others.
#include <dlfcn.h>
#include <link.h>
#include <pthread.h>

#include <cstring>

#define SETTING extern "C" __attribute__((visibility("default"), used)) const char*

SETTING __asan_default_options();
SETTING __lsan_default_suppressions();
SETTING __ubsan_default_options();
SETTING __tsan_default_suppressions();
SETTING __tsan_default_options();

// The web engine frees objects by their base classes.
const char* __asan_default_options() { return "new_delete_type_mismatch=0"; }

// They keep tables until the process ends, some of them out of sight. The session's library forgets
// its question to the host when that one goes without an answer; the C library, where LOCPATH said
// that it finds its languages.
const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libdbus-1\nleak:libQt6WebEngine\nleak:libnss3\nleak:libnspr4\n"
         "leak:SmcInteractRequest\nleak:__argz_add_sep\n";
}

#ifdef __SANITIZE_ADDRESS__
#define INSTEAD extern "C" __attribute__((visibility("default"), used)) int

template <class Call>
static Call* original(const char* name) {
  return reinterpret_cast<Call*>(dlsym(RTLD_NEXT, name));
}

// The web engine lets go of the graphics driver before the program ends, and the driver leaves a
// table behind. It stays loaded, as its memory can't be told from ours without it.
INSTEAD dlclose(void* library) noexcept {
  const link_map* loaded = nullptr;
  if (dlinfo(library, RTLD_DI_LINKMAP, &loaded) == 0 && std::strstr(loaded->l_name, "/dri/"))
    return 0;
  static const auto close = original<int(void*)>("dlclose");
  return close(library);
}

// As the program ends, Qt deletes the key by which a thread that it has just waited for may still
// have to free its record.
INSTEAD pthread_key_delete(pthread_key_t key) noexcept {
  Dl_info caller;
  if (dladdr(__builtin_return_address(0), &caller) && std::strstr(caller.dli_fname, "libQt6Core"))
    return 0;
  static const auto remove = original<int(pthread_key_t)>("pthread_key_delete");
  return remove(key);
}
#endif

const char* __ubsan_default_options() { return "print_stacktrace=1"; }

// Qt and what it stands on aren't built for the checker: it can't see their locks, so what they do
// to memory doesn't count. Our own code does, also where they call it. The web engine doesn't wait
// for its own threads when a program ends.
const char* __tsan_default_suppressions() { return "thread:libQt6WebEngine\n"; }

// A test's second programs are forked, and start threads of their own.
const char* __tsan_default_options() { return "ignore_noninstrumented_modules=1:die_after_fork=0"; }
