// Windows and dialogs of several threads at once.
#include <QEventLoop>

#include "platform/kernel/kernel.h"
#include "platform/windows/manager/host/screen.h"
#include "tests/platform/windows/test_window.h"

using namespace platform::test;

namespace {

// A thread as the suite makes them: with its own queue.
class Worker {
 public:
  // The thread may run before CreateThread has returned, so job_ must be ready by then and run
  // must not touch thread_.
  explicit Worker(std::function<void()> job) : job_(std::move(job)) {
    thread_ = CreateThread(nullptr, 0, run, this, 0, nullptr);
  }
  // Jobs refer to locals of the test. A Worker declared after them is destroyed first and waits
  // here, so they outlive its thread.
  ~Worker() { join(); }
  void join() {
    // After the first join the handle is null, so the destructor may call this again.
    if (!thread_) return;
    // A thread with windows goes on serving messages while it waits.
    while (MsgWaitForMultipleObjects(1, &thread_, FALSE, INFINITE, QS_ALLINPUT) != WAIT_OBJECT_0)
      pump();
    CloseHandle(thread_);
    thread_ = nullptr;
  }

 private:
  static DWORD run(LPVOID self) {
    static_cast<Worker*>(self)->job_();
    return 0;
  }
  std::function<void()> job_;
  HANDLE thread_;
};

}  // namespace

// As a page asks its window whether it may go on, while others want to be painted.
TEST(ScreenJobs, OneThatWaitsHoldsUpNoOther) {
  // The first job stays in its inner loop until the third one quits it. If a waiting job held up
  // the others, the third would never run and the test would time out.
  QEventLoop* waiting = nullptr;
  std::atomic<bool> hasEnded = false;
  std::string order;
  platform::postToScreenAlone([&] {
    order += "asks ";
    QEventLoop loop;
    waiting = &loop;
    loop.exec();
    order += "goes on";
    // This is set last. The test reads order, a plain string, only after it has seen the flag,
    // when no job writes to it any more.
    hasEnded = true;
  });
  platform::postToScreenAlone([&] { order += "paints "; });
  platform::postToScreenAlone([&] { waiting->quit(); });
  ASSERT_TRUE(pumpUntil([&] { return hasEnded.load(); }));
  EXPECT_EQ("asks paints goes on", order);
}

// The one that opened first can be answered first, and last.
TEST(Threads, TwoModalBoxesEndInAnyOrder) {
  std::atomic<int> first{0}, second{0};
  // MessageBox blocks its caller until the box is answered, so each box gets a thread of its own.
  Worker one([&] { first = MessageBox(nullptr, "Overwrite index.htm?", "Transfer 1", MB_YESNO); });
  ASSERT_TRUE(waitForDialog("Transfer 1"));
  Worker two([&] { second = MessageBox(nullptr, "Overwrite logo.gif?", "Transfer 2", MB_YESNO); });
  ASSERT_TRUE(waitForDialog("Transfer 2"));
  // The box is picked by a part of its text. The one that opened first ends while the other is
  // still open.
  answer("index.htm", IDYES);
  one.join();
  EXPECT_EQ(IDYES, first);
  // Still 0 means that the second MessageBox has not returned, so the answer went to the right box
  // alone.
  EXPECT_EQ(0, second);
  answer("logo.gif", IDNO);
  two.join();
  EXPECT_EQ(IDNO, second);
}

// SendMessage runs the handler in the thread that owns the window, and that thread is waiting in
// join. It works because join serves messages; a plain wait for the thread would leave both
// waiting for each other.
TEST(Threads, WorkerIsAnsweredByAWindowWhoseThreadWaitsForIt) {
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {0, 0, 200, 200}, nullptr,
                    [](UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
                      if (message != WM_APP) return std::nullopt;
                      *reinterpret_cast<std::string*>(lParam) = "secret";
                      // The doubled wParam shows that the number went over and the result came
                      // back: 21 makes 42.
                      return static_cast<LRESULT>(wParam) * 2;
                    });
  std::string password;
  LRESULT answer = 0;
  Worker worker(
      [&] { answer = SendMessage(window, WM_APP, 21, reinterpret_cast<LPARAM>(&password)); });
  worker.join();
  EXPECT_EQ(42, answer);
  EXPECT_EQ("secret", password);
}

// The side pane: its thread paints and works a window inside the other thread's frame.
TEST(Threads, ChildOfAnotherThreadsWindowPaintsAndGetsItsClicks) {
  // WS_CLIPCHILDREN keeps the frame from painting over the pane that belongs to the other thread.
  TestWindow frame(WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, {100, 100, 400, 300});
  pump();
  std::atomic<bool> clicked{false};
  std::atomic<HWND> pane{HWND()};
  // A window belongs to the thread that creates it, so the child is made, pumped and destroyed
  // within the job.
  Worker worker([&] {
    TestWindow child(WS_CHILD | WS_VISIBLE, {0, 0, 100, 200}, frame,
                     [&](UINT message, WPARAM context, LPARAM) -> std::optional<LRESULT> {
                       // The click is only noted; the next line passes it on to DefWindowProc.
                       if (message == WM_LBUTTONDOWN) clicked = true;
                       if (message != WM_ERASEBKGND) return std::nullopt;
                       const RECT all{0, 0, 100, 200};
                       // For WM_ERASEBKGND the wParam is the device context to paint on, and the
                       // answer 1 says that the background is done.
                       FillRect(HDC(context), &all, GetSysColorBrush(COLOR_HIGHLIGHT));
                       return 1;
                     });
    InvalidateRect(child, nullptr, TRUE);
    pump();
    // The pane is made known after the pump, so that its colour is there when the test takes the
    // picture.
    pane = child.handle;
    EXPECT_TRUE(pumpUntil([&] { return clicked.load(); }));
  });
  ASSERT_TRUE(pumpUntil([&] { return pane.load() != nullptr; }));
  const QImage picture = screenshot(frame);
  const COLORREF blue = GetSysColor(COLOR_HIGHLIGHT);
  EXPECT_EQ(QColor(GetRValue(blue), GetGValue(blue), GetBValue(blue)), picture.pixelColor(50, 100));
  // The frame's corner is at (100, 100) and it has no border, so this screen point is (50, 100) in
  // the frame, inside the pane of 100 by 200.
  click(POINT{150, 200});
  worker.join();
  EXPECT_TRUE(clicked);
  EXPECT_EQ(0, frame.count(WM_LBUTTONDOWN));
}
