/*
 * Keeps a notice in one file of the session. Whoever takes it holds a lock on the file as long as
 * the WaitingNotice lives, so that no second program shows it meanwhile.
 */
#include "platform/kernel/processes/notice.h"

#include <fcntl.h>
#include <sys/file.h>

#include "platform/kernel/processes/session.h"

namespace platform {
namespace {

std::string noticeFile() { return sessionFile("notice"); }

}  // namespace

void leaveNotice(const std::string& text) { replaceHostFile(noticeFile(), text, 0600); }

std::optional<WaitingNotice> WaitingNotice::take() {
  Descriptor file(::open(noticeFile().c_str(), O_RDONLY | O_CLOEXEC));
  // Doesn't wait: a notice in other hands counts as none.
  if (!file || ::flock(file.number(), LOCK_EX | LOCK_NB) != 0) return std::nullopt;
  std::string text = readHostFile(noticeFile()).value_or("");
  if (text.empty()) return std::nullopt;
  return WaitingNotice(std::move(file), std::move(text));
}

void WaitingNotice::settle() const { ::unlink(noticeFile().c_str()); }

}  // namespace platform
