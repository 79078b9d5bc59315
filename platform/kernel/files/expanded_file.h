// A file as it was before it was compressed for delivery (SZDD or KWAJ); others as they are.
#pragma once

#include "platform/kernel/files/open_file.h"

namespace platform {

class ExpandedFile : public KernelObject {
 public:
  // Null: `error` is an LZERROR_ code, and the last error says more when the file didn't open.
  static std::shared_ptr<ExpandedFile> open(LPCSTR name, const OpenFile::Options& options,
                                            LONG& error);

  std::int64_t size() const;
  // Bytes read, less at the end; -1 when reading failed.
  std::int64_t readAt(std::int64_t offset, void* buffer, std::size_t bytes) const;
  // An error code; ERROR_HANDLE_EOF when there are fewer bytes.
  DWORD copyTo(OpenFile& target, std::int64_t offset, DWORD size) const;
  OpenFile& file() const { return *file_; }

  std::int64_t position = 0;  // of LZSeek and LZRead

 private:
  std::shared_ptr<OpenFile> file_;
  std::optional<std::string> expanded_;
};

// Copies the next bytes of a file that LZOpenFile opened to the place where another one is; the
// quickest way for whole files. An error code.
DWORD copyExpanded(INT source, HANDLE target, DWORD size);

}  // namespace platform
