// A file as it was before it was compressed for delivery (SZDD or KWAJ); others as they are.
#pragma once

#include "platform/kernel/openfile.h"

namespace platform {

class ExpandedFile : public KernelObject {
 public:
  // Null: `error` is an LZERROR_ code, and the last error says more when the file didn't open.
  static std::shared_ptr<ExpandedFile> open(LPCSTR name, const OpenFile::Options& options,
                                            LONG& error);

  std::int64_t size() const;
  // Bytes read, less at the end; -1 when reading failed.
  std::int64_t readAt(std::int64_t offset, void* buffer, std::size_t bytes) const;
  OpenFile& file() const { return *file_; }

  std::int64_t position = 0;  // of LZSeek and LZRead

 private:
  std::shared_ptr<OpenFile> file_;
  std::optional<std::string> expanded_;
};

}  // namespace platform
