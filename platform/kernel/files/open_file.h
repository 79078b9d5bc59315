// An open file behind a HANDLE, with its access rights and its share mode.
#pragma once

#include "platform/kernel/files/file_use.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/processes/objects.h"

namespace platform {

class OpenFile : public KernelObject {
 public:
  struct Options {
    DWORD access = 0;  // GENERIC_READ, GENERIC_WRITE
    DWORD shareMode = 0;
    DWORD disposition = 3;
    DWORD flagsAndAttributes = 0;
  };
  // Null: sets the last error. On success the last error tells whether a file that might have been
  // made was there already.
  static std::shared_ptr<OpenFile> open(LPCSTR name, const Options& options);
  // A hidden one beside a file that it will replace.
  static std::shared_ptr<OpenFile> openDraftFor(const Place& target);
  ~OpenFile() override;

  // These return an error code, 0 for success.
  DWORD read(void* buffer, DWORD size, DWORD& done);
  DWORD write(const void* buffer, DWORD size, DWORD& done);
  // Takes the bytes from another file of the host, which need not bring them through this program.
  // ERROR_HANDLE_EOF: there are fewer.
  DWORD copyFrom(int source, std::int64_t offset, DWORD size, DWORD& done);
  DWORD setEnd();

  int descriptor() const { return file_.number(); }
  const std::string& host() const { return host_; }
  const Drive* drive() const { return drive_; }
  bool mayWrite() const { return access_ & GENERIC_WRITE; }

 private:
  OpenFile(UsedFile file, const Place& place, const Options& options);
  static std::shared_ptr<OpenFile> openDevice(const Options& options);
  static std::shared_ptr<OpenFile> openOnce(LPCSTR name, const Options& options,
                                            bool& changedMeanwhile);
  DWORD begin(const Options& options, bool existed);
  DWORD resize(std::int64_t size);
  template <class Put>
  DWORD put(DWORD size, DWORD& done, Put some);

  UsedFile file_;
  std::shared_ptr<const DriveTable> table_;
  const Drive* drive_;
  std::string host_;
  DWORD access_;
  bool deleteOnClose_;
};

}  // namespace platform
