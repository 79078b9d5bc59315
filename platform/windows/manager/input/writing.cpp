#include "platform/windows/manager/input/writing.h"

#include <chrono>

#include "platform/kernel/files/shared_memory.h"
#include "platform/kernel/processes/session.h"
#include "platform/kernel/system.h"
#include "platform/messages/queue.h"
#include "platform/windows/manager/input/input.h"

namespace platform {

namespace {

constexpr std::int64_t pause = 1000, absence = 10'000;  // milliseconds
constexpr std::int64_t toKeyboard = 2500;               // with the hand from the mouse

struct Writing {
  std::atomic<std::int64_t> last;  // key, in milliseconds of the host; 0: he did something else
  std::atomic<bool> ended;         // by Enter, which may have been a command of a page or a program
  std::atomic<std::int64_t> turned;  // to a text, as `last`; no key has come since
};

// All programs of the desktop see it.
Writing& writing() {
  static Writing alone{};
  static Writing* const shared =
      static_cast<Writing*>(mapShared(sessionFile("run/writing"), sizeof(Writing)));
  return shared ? *shared : alone;
}

std::atomic<DWORD> lastKey{0};  // in this program, by its clock

std::int64_t now() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}
std::int64_t since(std::int64_t time) {
  return time ? now() - time : std::numeric_limits<std::int64_t>::max();
}

}  // namespace

void noteWriting(int virtualKey) {
  lastKey = GetTickCount();
  writing().ended = virtualKey == VK_RETURN;
  writing().last = now();
  writing().turned = 0;
}

void noteTurningToText() {
  if (!ThreadQueue::current()->deed) return;
  writing().ended = false;
  writing().turned = now();
}

void noteOtherDeed() { writing().last = writing().turned = 0; }

bool noteCommand() {
  const DWORD deed = ThreadQueue::current()->deed;
  if (!deed) return false;
  // He may have gone on writing since.
  if (static_cast<LONG>(deed - lastKey) >= 0) noteOtherDeed();
  return true;
}

bool isWriting() { return since(writing().last) < pause || since(writing().turned) < toKeyboard; }
bool hasWrittenLately() {
  return since(writing().last) < absence || since(writing().turned) < absence;
}
bool interruptsWriting() {
  return isWriting() && !writing().ended && !ThreadQueue::current()->deed;
}

}  // namespace platform
