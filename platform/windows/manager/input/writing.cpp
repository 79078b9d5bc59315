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

struct Writing {
  std::atomic<std::int64_t> last;  // key, in milliseconds of the host; 0: he did something else
  std::atomic<bool> ended;         // by Enter, which may have been a command of a page or a program
};

// All programs of the desktop see it.
Writing& writing() {
  static Writing alone{};
  static Writing* const shared =
      static_cast<Writing*>(mapShared(sessionFile("run/writing"), sizeof(Writing)));
  return shared ? *shared : alone;
}

std::atomic<DWORD> lastKey{0};  // in this program, by its clock

std::int64_t sinceLastKey() {
  using namespace std::chrono;
  const std::int64_t last = writing().last;
  const auto now = duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
  return last ? now - last : std::numeric_limits<std::int64_t>::max();
}

}  // namespace

void noteWriting(int virtualKey) {
  using namespace std::chrono;
  lastKey = GetTickCount();
  writing().ended = virtualKey == VK_RETURN;
  writing().last = duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

void noteOtherDeed() { writing().last = 0; }

bool noteCommand() {
  const DWORD deed = ThreadQueue::current()->deed;
  if (!deed) return false;
  // He may have gone on writing since.
  if (static_cast<LONG>(deed - lastKey) >= 0) noteOtherDeed();
  return true;
}

bool isWriting() { return sinceLastKey() < pause; }
bool hasWrittenLately() { return sinceLastKey() < absence; }
bool interruptsWriting() {
  return isWriting() && !writing().ended && !ThreadQueue::current()->deed;
}

}  // namespace platform
