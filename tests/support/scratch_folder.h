// A new folder among the temporary files, which goes with this object.
#pragma once

#include <stdlib.h>

#include <filesystem>
#include <string>

class ScratchFolder {
 public:
  explicit ScratchFolder(const std::string& purpose) : path_(make(purpose)) {}
  ~ScratchFolder() { remove(path_); }
  ScratchFolder(const ScratchFolder&) = delete;
  ScratchFolder& operator=(const ScratchFolder&) = delete;

  const std::string& path() const { return path_; }
  operator const std::string&() const { return path_; }

  // For what can't be bound to a scope. Throws when the folder can't be made.
  static std::string make(const std::string& purpose) {
    std::string path =
        (std::filesystem::temp_directory_path() / ("quorvanta-" + purpose + "-XXXXXX")).string();
    if (!mkdtemp(path.data()))
      throw std::filesystem::filesystem_error("no folder for a test", path,
                                              {errno, std::generic_category()});
    return path;
  }
  static void remove(const std::string& path) {
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
  }

 private:
  const std::string path_;
};
