// A desktop and a home folder of its own for a test process. A second program of the same test
// joins the first one's through QUORVANTA_TEST_DESKTOP.
#pragma once

#include <stdlib.h>

#include <cstdio>
#include <filesystem>
#include <string>

class TestDesktop {
 public:
  // False, with a message, when no folder can be made.
  static bool enter() {
    const char* joined = getenv("QUORVANTA_TEST_DESKTOP");
    folder() = joined ? joined : "/tmp/quorvanta-test-XXXXXX";
    if (!joined && !mkdtemp(folder().data())) {
      std::perror("no folder for the test's desktop");
      return false;
    }
    owned() = !joined;
    const std::string home = folder() + "/home";
    std::error_code ignored;
    std::filesystem::create_directory(home, ignored);
    setenv("HOME", home.c_str(), 1);
    setenv("QUORVANTA_DESKTOP", folder().c_str(), 1);
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    setenv("QUORVANTA_HOST_NETWORK", "0", 0);
    setenv("QUORVANTA_SOUND", "silent", 0);
    setenv("QUORVANTA_NEXT_START", "0", 0);
    return true;
  }
  static void remove() {
    std::error_code ignored;
    if (owned()) std::filesystem::remove_all(folder(), ignored);
  }

 private:
  static std::string& folder() {
    static std::string& path = *new std::string;
    return path;
  }
  static bool& owned() {
    static bool own = false;
    return own;
  }
};
