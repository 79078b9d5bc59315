/*
 * Keeps a file of which processes hold which named mutexes, so that the list outlasts a desktop
 * that dies. A successor reads it into missing_, and each holder that is added again moves to
 * present_. Those still missing count until their process has ended.
 */
#include "platform/desktop/server/mutex_holders.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "platform/desktop/rendezvous.h"
#include "platform/desktop/wire.h"

namespace platform {
namespace {

// Also false for one that nobody has waited for since it ended.
bool isAlive(pid_t process) {
  // A process handle becomes readable when its process ends, so a poll that finds nothing means it
  // still runs.
  const Descriptor handle(static_cast<int>(::syscall(SYS_pidfd_open, process, 0)));
  pollfd end{handle.number(), POLLIN, 0};
  return handle && ::poll(&end, 1, 0) == 0;
}

}  // namespace

MutexHolders::MutexHolders(bool isSuccessor)
    : file_(::openat(openRunFolder().number(), "mutexes", O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW,
                     0600)) {
  // After an orderly end the old list is not read, and the save overwrites its count with 0.
  if (isSuccessor) missing_ = read(file_);
  save();
}

std::set<MutexHolders::Holder> MutexHolders::read(const Descriptor& file) {
  std::string bytes(
      static_cast<std::size_t>(std::max<off_t>(::lseek(file.number(), 0, SEEK_END), 0)), '\0');
  if (::pread(file.number(), bytes.data(), bytes.size(), 0) != static_cast<ssize_t>(bytes.size()))
    return {};
  std::set<Holder> holders;
  WireReader content(bytes);
  // The count comes from the file, so the loop also stops when the content runs out, and an entry
  // cut short is dropped.
  for (auto count = content.get<std::uint32_t>(); count > 0 && content.ok(); --count) {
    const auto process = content.get<pid_t>();
    const std::string name(content.getText());
    if (content.ok()) holders.emplace(process, name);
  }
  return holders;
}

// In one go, and what an older list has behind its end counts for nothing: a desktop may die at any
// moment.
void MutexHolders::save() const {
  WireWriter content;
  // The count in front makes leftovers harmless: if one holder replaces three, reading stops after
  // one, though old bytes may follow.
  content.put(static_cast<std::uint32_t>(missing_.size() + present_.size()));
  for (const auto* const holders : {&missing_, &present_})
    for (const auto& [process, name] : *holders) content.put(process).put(name);
  const std::string_view bytes = content.bytes();
  [[maybe_unused]] const auto written = ::pwrite(file_.number(), bytes.data(), bytes.size(), 0);
}

void MutexHolders::add(pid_t process, const std::string& name) {
  // Without this the holder would stand in both sets and still count as missing.
  missing_.erase({process, name});
  present_.emplace(process, name);
  save();
}

void MutexHolders::remove(pid_t process, const std::string& name) {
  present_.erase({process, name});
  save();
}

bool MutexHolders::isSomebodyMissing() {
  // The file isn't rewritten here; those dropped leave it with the next save.
  std::erase_if(missing_, [](const Holder& each) { return !isAlive(each.first); });
  return !missing_.empty();
}

}  // namespace platform
