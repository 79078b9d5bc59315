/*
 * Keeps its tables in step with what programs report and answers their questions from them. A
 * program first gets a block of handles, or keeps one from the last desktop; add() then accepts a
 * window when its handle lies in a block of that program. Calls are answered through the reply,
 * while notices change the tables without one. programGone() clears a program's windows, blocks
 * and threads; message numbers stay, since they belong to no program.
 */
#include "platform/desktop/server/window_table.h"

#include <random>

#include "platform/desktop/server/desktop.h"

namespace platform {
namespace {

constexpr std::uint32_t firstBlock = 0x20;  // smaller handles have meanings of their own
// Keeps handles in the positive range of 32 bits: 0x7FFFFFFF / 4096 is 524287, so the last block
// is 524286 and ends at handle 0x7FFFEFFF.
constexpr std::uint32_t blockCount = 0x7FFFFFFF / windowHandleBlock;
constexpr std::uint32_t firstNumber = 0xC000;
constexpr std::uint32_t numberCount = 0x3FFF;

std::string lowered(std::string_view text) {
  std::string lower(text);
  for (char& character : lower)
    if (character >= 'A' && character <= 'Z') character += 'a' - 'A';
  return lower;
}

}  // namespace

// A desktop that starts anew must not give out what programs of the last one still use.
WindowTable::WindowTable(Desktop& desktop)
    : desktop_(desktop), lastBlock_(std::random_device()() % blockCount) {}

WindowTable::Entries::iterator WindowTable::find(ProgramNumber program, std::uint32_t handle) {
  return std::find_if(windows_.begin(), windows_.end(), [=](const Entry& entry) {
    return entry.handle == handle && entry.program == program;
  });
}

std::uint32_t WindowTable::takeBlock(ProgramNumber program) {
  // Goes round the block numbers: from 524286 it returns to 32, whose first handle is 0x20000, and
  // a random start of 5 is raised to 32 as well. Blocks still in use are skipped.
  do lastBlock_ = lastBlock_ + 1 >= blockCount ? firstBlock : std::max(lastBlock_ + 1, firstBlock);
  while (blocks_.contains(lastBlock_));
  blocks_[lastBlock_] = program;
  return lastBlock_ * windowHandleBlock;
}

// The number follows from the name, so that it is the same again after the desktop was lost.
std::uint32_t WindowTable::numberOf(std::string_view name) {
  const auto [place, isNew] = names_.try_emplace(lowered(name));
  if (!isNew) return place->second;
  // The hash picks a place among the 16383 numbers from 0xC000 to 0xFFFE; a name whose place is
  // occupied moves on to the next free one. The caller must have checked that a number is left, or
  // the search would not end.
  std::uint32_t hash = 2166136261u;
  for (const char character : place->first)
    hash = (hash ^ static_cast<std::uint8_t>(character)) * 16777619u;
  while (!numbers_.insert(firstNumber + hash % numberCount).second) ++hash;
  return place->second = firstNumber + hash % numberCount;
}

std::string WindowTable::listAll() const {
  WireWriter answer;
  for (const Entry& entry : windows_)
    answer.put(entry.handle).put(entry.program).put(entry.className).put(entry.text);
  return answer.take();
}

void WindowTable::call(ProgramNumber caller, std::string_view request, Reply reply) {
  WireReader reader(request);
  const auto owner = [](const auto& owners, std::uint32_t key) {
    const auto found = owners.find(key);
    return found == owners.end() ? ProgramNumber(0) : found->second;
  };
  WireWriter answer;
  switch (reader.get<WindowRequest>()) {
    case WindowRequest::handleBlock:
      answer.put(takeBlock(caller));
      break;
    case WindowRequest::keepBlock:
      // A block that somebody else got meanwhile stays with its new owner.
      blocks_.try_emplace(reader.get<std::uint32_t>() / windowHandleBlock, caller);
      break;
    case WindowRequest::ownerOfHandle:
      answer.put(owner(blocks_, reader.get<std::uint32_t>() / windowHandleBlock));
      break;
    case WindowRequest::ownerOfThread:
      answer.put(owner(threads_, reader.get<std::uint32_t>()));
      break;
    case WindowRequest::messageNumber: {
      const auto name = reader.getText();
      // Checked before numberOf() stores the name, so a broken request leaves no entry.
      if (!reader.ok() || names_.size() >= numberCount) return;
      answer.put(numberOf(name));
      break;
    }
    case WindowRequest::list:
      // What other programs told before this question was asked may still wait in their sockets.
      // The next round hears all of them, and its timers come last.
      desktop_.post([this, reply] { desktop_.later({}, [this, reply] { reply(listAll()); }); });
      return;
    case WindowRequest::addThread:
      threads_[reader.get<std::uint32_t>()] = caller;
      break;
    default:
      return;
  }
  if (reader.ok()) reply(answer.bytes());
}

void WindowTable::add(ProgramNumber program, std::uint32_t handle, WireReader& reader) {
  const auto className = reader.getText();
  const auto text = reader.getText();
  const auto block = blocks_.find(handle / windowHandleBlock);
  if (!reader.ok() || block == blocks_.end() || block->second != program) return;
  windows_.push_front({handle, program, std::string(className), std::string(text)});
}

void WindowTable::notice(ProgramNumber caller, std::string_view message) {
  WireReader reader(message);
  const auto request = reader.get<WindowRequest>();
  const auto number = reader.get<std::uint32_t>();
  if (!reader.ok()) return;
  // Thread numbers are no handles, so this is settled before a window is looked for.
  if (request == WindowRequest::removeThread) {
    const auto thread = threads_.find(number);
    if (thread != threads_.end() && thread->second == caller) threads_.erase(thread);
    return;
  }
  const auto window = find(caller, number);
  // Changes to an unknown window are dropped. A second add for a known one ends in the default
  // case and alters nothing.
  if (window == windows_.end()) {
    if (request == WindowRequest::add) add(caller, number, reader);
    return;
  }
  switch (request) {
    case WindowRequest::changeText:
      window->text = reader.getText();
      break;
    case WindowRequest::remove:
      windows_.erase(window);
      break;
    case WindowRequest::moveAfter: {
      const auto above = find(caller, reader.get<std::uint32_t>());
      if (above == window) break;
      // Moves the entry itself, without copying. With A, B, C from the top, C after A gives A, C,
      // B; a handle that isn't found puts the window first.
      windows_.splice(above == windows_.end() ? windows_.begin() : std::next(above), windows_,
                      window);
      break;
    }
    default:
      break;
  }
}

void WindowTable::programGone(ProgramNumber program) {
  const auto isOwn = [program](const auto& entry) { return entry.second == program; };
  windows_.remove_if([program](const Entry& entry) { return entry.program == program; });
  std::erase_if(blocks_, isOwn);
  std::erase_if(threads_, isOwn);
}

namespace {

const ServiceEntry entry(Service::windows, [](Desktop& desktop) -> std::unique_ptr<DesktopService> {
  return std::make_unique<WindowTable>(desktop);
});

}  // namespace

}  // namespace platform
