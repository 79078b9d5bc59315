// How long opening a key and reading a value takes, beside a prepared read of the same row from
// the same file. It should be at most three times as long.
#include <sqlite3.h>

#include <cstring>
#include <string>

#include "platform/kernel/processes/session.h"
#include "platform/registry/registry.h"
#include "tests/bench/own_desktop.h"
#include "tests/bench/speed.h"

namespace {

// Times the same lookup in two ways. fill writes a hundred values under one key through the
// registry calls. throughRegistry then opens the key, reads Value50 and closes the key within the
// timed call, while throughDatabase gets that row from SQLite by a statement prepared once. main
// runs fill first, as both ways need its rows.
constexpr const char* path =
    "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles\\alice@example.net";
constexpr int rounds = 20000;

// Of one call; the best of several runs, as other programs only add to it.
template <class Work>
double timeOf(Work work) {
  // Seven runs of 20000 calls; a best run of 0.1 s makes 5 us a call.
  const double all = speed::bestOf(7, [&] {
    for (int i = 0; i < rounds; ++i) work();
  });
  return all / rounds;
}

void fill() {
  HKEY key;
  RegCreateKey(HKEY_LOCAL_MACHINE, path, &key);
  for (int i = 0; i < 100; ++i) {
    const std::string name = "Value" + std::to_string(i);
    // The 17 bytes are the 16 characters and the closing null.
    RegSetValueEx(key, name.c_str(), 0, REG_SZ, reinterpret_cast<const BYTE*>("mail.example.net"),
                  17);
  }
  RegCloseKey(key);
}

double throughRegistry() {
  return timeOf([] {
    HKEY key;
    char text[100];
    // Set anew for each call, as the query overwrites it with the value's length.
    DWORD size = sizeof text;
    if (RegOpenKeyEx(HKEY_LOCAL_MACHINE, path, 0, KEY_READ, &key) != ERROR_SUCCESS ||
        RegQueryValueEx(key, "Value50", nullptr, nullptr, reinterpret_cast<BYTE*>(text), &size) !=
            ERROR_SUCCESS) {
      std::puts("The value can't be read.");
      std::exit(1);
    }
    RegCloseKey(key);
  });
}

double throughDatabase() {
  sqlite3* file = nullptr;
  sqlite3_stmt* read = nullptr;
  sqlite3_open(platform::sessionFile("registry.sqlite").c_str(), &file);
  // Names are looked up in lower case here, and the key's number is found before the clock starts.
  sqlite3_prepare_v2(file, "SELECT key FROM items WHERE folded = 'value50'", -1, &read, nullptr);
  sqlite3_step(read);
  const sqlite3_int64 key = sqlite3_column_int64(read, 0);
  sqlite3_finalize(read);
  sqlite3_prepare_v2(file, "SELECT type, data FROM items WHERE key = ? AND folded = ?", -1, &read,
                     nullptr);
  const double time = timeOf([&] {
    char text[100];
    sqlite3_bind_int64(read, 1, key);
    sqlite3_bind_text(read, 2, "value50", -1, SQLITE_STATIC);
    sqlite3_step(read);
    // Copied before the reset, which ends the life of SQLite's own buffer.
    std::memcpy(text, sqlite3_column_blob(read, 1),
                static_cast<std::size_t>(sqlite3_column_bytes(read, 1)));
    sqlite3_reset(read);
  });
  sqlite3_finalize(read);
  sqlite3_close(file);
  return time;
}

}  // namespace

int main() {
  const OwnDesktop desktop;
  fill();
  const double registry = throughRegistry();
  speed::report({"a registry key opened, a value read", registry, "a prepared SQLite read",
                 throughDatabase(), 3});
  return speed::result();
}
