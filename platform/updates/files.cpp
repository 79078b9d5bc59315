/*
 * Reads, hashes and changes files at Windows paths, partly through Windows calls and partly
 * through the host's own after hostPath() has translated the path. Reading functions answer a
 * missing file with -1 or an empty string. The functions that make, copy, move, write or remove
 * files throw through failToWrite(), while those that set times ignore failures.
 */
#include "platform/updates/files.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <sys/stat.h>

#include <cstdio>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/updates/trouble.h"

namespace fs = std::filesystem;

namespace updates {
namespace {

// One SHA-256 calculation. text() ends it, so it may be called once, after the last add().
class Hash {
 public:
  Hash() : context_(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
    EVP_DigestInit_ex(context_.get(), EVP_sha256(), nullptr);
  }
  void add(const void* bytes, std::size_t size) { EVP_DigestUpdate(context_.get(), bytes, size); }
  std::string text() {
    unsigned char bytes[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_DigestFinal_ex(context_.get(), bytes, &size);
    std::string digits;
    // The high half comes first: byte 175 gives 10 and 15, so "af". Hashes are compared as strings
    // elsewhere, so the digits must stay in small letters.
    for (unsigned i = 0; i < size; ++i)
      for (const int half : {bytes[i] >> 4, bytes[i] & 15}) digits += "0123456789abcdef"[half];
    return digits;
  }

 private:
  const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context_;
};

}  // namespace

std::int64_t sizeOf(const std::string& path) {
  std::error_code missing;
  const fs::path host = platform::hostPath(path);
  // A folder is no regular file and gives -1 as well.
  if (host.empty() || !fs::is_regular_file(host, missing)) return -1;
  const auto size = fs::file_size(host, missing);
  return missing ? -1 : static_cast<std::int64_t>(size);
}

std::string hashOf(const std::string& path) {
  const platform::Descriptor file(open(platform::hostPath(path).c_str(), O_RDONLY | O_CLOEXEC));
  if (!file) return {};
  Hash hash;
  std::vector<char> buffer(256 * 1024);
  for (;;) {
    const ssize_t got = read(file.number(), buffer.data(), buffer.size());
    if (got == 0) return hash.text();
    if (got > 0) hash.add(buffer.data(), static_cast<std::size_t>(got));
    // A read that a signal interrupted is repeated. Any other error gives an empty hash rather
    // than one of half a file.
    if (got < 0 && errno != EINTR) return {};
  }
}

bool hasContent(const std::string& path, std::int64_t size, const std::string& hash) {
  // The size comes first because it is cheap and spares reading a large file that can't match.
  return sizeOf(path) == size && hashOf(path) == hash;
}

std::string hashOfText(const std::string& text) {
  Hash hash;
  hash.add(text.data(), text.size());
  return hash.text();
}

std::string readText(const std::string& path) {
  return platform::readHostFile(platform::hostPath(path)).value_or(std::string());
}

void failToWrite() {
  // This depends on the last error, so no other call may come between the failure and this one.
  throw Trouble{GetLastError() == ERROR_DISK_FULL ? updateDiskFull : updateFolderNotWritable};
}

void makeFolders(const std::string& path) {
  // For a missing path the result is INVALID_FILE_ATTRIBUTES, which has all bits set, the one for
  // directories too. Hence the second test.
  if (GetFileAttributes(path.c_str()) & FILE_ATTRIBUTE_DIRECTORY &&
      GetFileAttributes(path.c_str()) != INVALID_FILE_ATTRIBUTES)
    return;
  const std::size_t parent = path.rfind('\\');
  // For "C:\Games\New" the last backslash is at 8, so "C:\Games" is made first. There it is at 2,
  // which ends the recursion before the drive itself.
  if (parent != std::string::npos && parent > 2) makeFolders(path.substr(0, parent));
  // Another process may have made the folder since the test above, which is as good.
  if (!CreateDirectory(path.c_str(), nullptr) && GetLastError() != ERROR_ALREADY_EXISTS)
    failToWrite();
}

void copyFile(const std::string& from, const std::string& to) {
  // An old file that is read-only would make CopyFile fail; removeFile() gets rid of it.
  removeFile(to);
  if (!CopyFile(from.c_str(), to.c_str(), FALSE)) failToWrite();
}

void moveFile(const std::string& from, const std::string& to) {
  if (!MoveFileEx(from.c_str(), to.c_str(), MOVEFILE_REPLACE_EXISTING)) failToWrite();
}

void writeText(const std::string& path, const std::string& text) {
  if (platform::replaceHostFile(platform::hostPath(path), text, 0644)) return;
  // The host call leaves its reason in errno, but failToWrite() looks at the last error.
  SetLastError(platform::errorFromErrno(errno));
  failToWrite();
}

void removeFile(const std::string& path) {
  // A failure doesn't matter if there was no file to begin with.
  if (DeleteFile(path.c_str()) || sizeOf(path) < 0) return;
  // DeleteFile refuses read-only files, so the attribute is cleared for a second attempt.
  SetFileAttributes(path.c_str(), FILE_ATTRIBUTE_NORMAL);
  if (!DeleteFile(path.c_str())) failToWrite();
}

void makeNewer(const std::string& path, const std::string& than) {
  constexpr std::chrono::seconds clearly(60);  // as installations compare them
  std::error_code failed;
  const auto other = fs::last_write_time(platform::hostPath(than), failed);
  if (failed) return;
  const fs::path host = platform::hostPath(path);
  const auto time = fs::last_write_time(host, failed);
  // If the other file is from 12:00:00, one from 12:00:30 gets 12:01:00, and one from 12:05:00
  // keeps its time.
  if (!failed && time < other + clearly) fs::last_write_time(host, other + clearly, failed);
}

void setTime(const std::string& path, std::int64_t secondsSince1970) {
  const timespec time{secondsSince1970, 0};
  const timespec times[] = {time, time};
  utimensat(AT_FDCWD, platform::hostPath(path).c_str(), times, 0);
}

std::vector<std::string> filesBelow(const std::string& folder) {
  std::vector<std::string> names;
  const std::string host = platform::hostPath(folder);
  std::error_code failed;
  for (fs::recursive_directory_iterator entry(host, failed), end; !failed && entry != end;
       entry.increment(failed)) {
    // A link to a folder is listed like a file, and the iterator doesn't go into it.
    if (entry->is_directory() && !entry->is_symlink()) continue;
    if (entry->path().filename().string().starts_with(platform::draftPrefix)) continue;
    std::string name = entry->path().lexically_relative(host);
    std::ranges::replace(name, '/', '\\');
    names.push_back(std::move(name));
  }
  return names;
}

void removeEmptyFolders(const std::string& folder) {
  std::error_code ignored;
  std::vector<fs::path> folders;
  for (const auto& entry : fs::recursive_directory_iterator(platform::hostPath(folder), ignored))
    if (entry.is_directory() && !entry.is_symlink()) folders.push_back(entry.path());
  // The deepest first.
  for (auto each = folders.rbegin(); each != folders.rend(); ++each) ::rmdir(each->c_str());
}

}  // namespace updates
