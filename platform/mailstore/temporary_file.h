// A new file in the temporary folder, which disappears unless it is kept.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/kernel/files/host_file.h"

namespace platform::mail {

class TemporaryFile {
 public:
  TemporaryFile();  // isOpen() tells whether it worked
  ~TemporaryFile();
  TemporaryFile(const TemporaryFile&) = delete;
  TemporaryFile& operator=(const TemporaryFile&) = delete;

  bool isOpen() const { return static_cast<bool>(file_); }
  int number() const { return file_.number(); }
  bool write(std::string_view bytes);
  // Leaves the file to a caller with room for MAX_PATH bytes.
  void handOver(char* path);
  std::string handOver();

 private:
  std::string path_;  // of Windows
  std::string hostPath_;
  Descriptor file_;
};

bool writeAll(int file, std::string_view bytes);
// Gives the sink all of the open file, from its beginning on.
bool readAll(int file, const std::function<void(std::string_view)>& sink);

}  // namespace platform::mail
