/*
 * Sends a request to another program, or to an object of this one, and keeps the calling thread
 * responsive until the answer comes. callServing shares an Awaited with the callback that will
 * finish it; finishing stores the result, sets `done` and wakes the waiting thread. Meanwhile
 * serveAndPaintUntil alternates short rounds of serving with painting. The time allowed is kept
 * per thread and changed by CallPatience for as long as that object lives.
 */
#include "platform/com/serving_call.h"

#include "platform/com/com.h"
#include "platform/com/exports.h"
#include "platform/kernel/processes/threads.h"
#include "platform/messages/messages.h"

namespace platform {
namespace {

constexpr DWORD paintInterval = 50;
// A window that doesn't validate itself is asked to paint again and again; without a limit,
// paint() would not return.
constexpr int mostPaints = 50;

thread_local DWORD patience = INFINITE;

// Windows stay whole behind a long call; input waits until it is over.
void paint() {
  MSG message;
  for (int i = 0; i < mostPaints; ++i) {
    if (!PeekMessage(&message, nullptr, WM_PAINT, WM_PAINT, PM_REMOVE)) return;
    // It has been taken off the queue despite the filter, so it is posted again for the thread's
    // own message loop to see.
    if (message.message == WM_QUIT) {
      PostQuitMessage(static_cast<int>(message.wParam));
      return;
    }
    DispatchMessage(&message);
  }
}

struct Awaited {
  std::atomic<bool> done = false;
  CallResult result;

  void finish(CallResult outcome, DWORD thread) {
    // The first outcome counts. After an answer, the late refusal from ~Refusal ends here.
    if (done) return;
    result = std::move(outcome);
    // Set after the result, because the waiting thread reads the result as soon as it sees `done`.
    done = true;
    wakeThread(thread);
  }
};

// Within this program: an answer that is dropped is a refusal, as between programs.
void callOwnObject(std::string_view request, const std::shared_ptr<Awaited>& awaited,
                   DWORD thread) {
  struct Refusal {
    std::shared_ptr<Awaited> awaited;
    DWORD thread;
    ~Refusal() { awaited->finish({CallError::refused, {}}, thread); }
  };
  // Shared by all copies of the callback, so the refusal comes only when the last copy is gone.
  const std::shared_ptr<Refusal> refusal(new Refusal{awaited, thread});
  Exports::instance().handle(thisProgram, request, [refusal](std::string data) {
    refusal->awaited->finish({CallError::none, std::move(data)}, refusal->thread);
  });
}

}  // namespace

// These nest: each puts back the value it found, so they must end in reverse order and on the
// thread that made them.
CallPatience::CallPatience(DWORD milliseconds) : before_(std::exchange(patience, milliseconds)) {}
CallPatience::~CallPatience() { patience = before_; }

bool serveAndPaintUntil(const std::function<bool()>& done, DWORD milliseconds) {
  const auto began = std::chrono::steady_clock::now();
  for (;;) {
    const auto passed = std::chrono::duration_cast<std::chrono::milliseconds>(
                            std::chrono::steady_clock::now() - began)
                            .count();
    // Asks once more, so that an answer arriving at the last moment still counts.
    if (milliseconds != INFINITE && passed >= milliseconds) return done();
    const DWORD rest =
        milliseconds == INFINITE ? INFINITE : milliseconds - static_cast<DWORD>(passed);
    // With 120 milliseconds and quick painting, the rounds last about 50, 50 and 20.
    if (serveUntil(done, std::min(rest, paintInterval))) return true;
    paint();
  }
}

CallResult callServing(ProgramNumber program, Service service, std::string_view request) {
  if (!mayWaitForOthers()) return {CallError::refused, {}};
  // Held by the callback too, since an answer may still arrive after this call has timed out and
  // returned.
  const auto awaited = std::make_shared<Awaited>();
  const DWORD thread = GetCurrentThreadId();
  // The thread must have a queue before it can be woken.
  serveUntil([] { return true; });
  if (program == thisProgram) {
    callOwnObject(request, awaited, thread);
  } else {
    Channel::instance().callAsync(program, service, request, [awaited, thread](CallResult result) {
      awaited->finish(std::move(result), thread);
    });
  }
  const bool answered = serveAndPaintUntil([&awaited] { return awaited->done.load(); }, patience);
  return answered ? std::move(awaited->result) : CallResult{CallError::timedOut, {}};
}

}  // namespace platform
