// A desktop for the length of a measurement. Made first of all in main.
#pragma once

#include <stdlib.h>

#include <filesystem>
#include <string>

class OwnDesktop {
 public:
  OwnDesktop() {
    if (mkdtemp(folder_.data())) setenv("QUORVANTA_DESKTOP", folder_.c_str(), 1);
  }
  ~OwnDesktop() {
    std::error_code ignored;
    std::filesystem::remove_all(folder_, ignored);
  }
  OwnDesktop(const OwnDesktop&) = delete;
  OwnDesktop& operator=(const OwnDesktop&) = delete;

 private:
  std::string folder_ = "/tmp/quorvanta-bench-XXXXXX";
};
