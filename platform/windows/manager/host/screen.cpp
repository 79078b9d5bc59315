#include "platform/windows/manager/host/screen.h"

#include <QApplication>
#include <QMessageBox>
#include <QScreen>
#include <QThread>
#include <deque>

#include "platform/kernel/files/files.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/processes/program_start.h"
#include "platform/kernel/processes/threads.h"
#include "platform/windows/manager/dialogs/notices.h"
#include "platform/windows/manager/host/host_activation.h"
#include "platform/windows/manager/host/host_bus.h"
#include "platform/windows/manager/host/host_events.h"
#include "platform/windows/manager/host/host_scale.h"
#include "platform/windows/manager/host/host_session.h"
#include "platform/windows/manager/host/host_work_area.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/host/tray.h"
#include "platform/windows/manager/input/writing.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/manager/window_manager.h"

namespace platform {

namespace {

constexpr int jobsTogether = 4;  // milliseconds

// Jobs of program threads for the screen thread, in order. A moment after the first most of what
// belongs together is there: the screen wakes once for all, and the person sees no halves.
// Closing it lets every waiting caller go on, so the end of the program can't hang on the screen.
class ScreenJobs : public QObject {
 public:
  static ScreenJobs& instance() {
    static ScreenJobs& jobs = *new ScreenJobs;
    return jobs;
  }
  void open() {
    std::lock_guard guard(lock_);
    moveToThread(QThread::currentThread());
    thread_ = std::this_thread::get_id();
    open_ = true;
  }
  void close() {
    std::lock_guard guard(lock_);
    open_ = false;
    jobs_.clear();
    done_.notify_all();
  }
  void post(std::function<void()> job) {
    {
      std::lock_guard guard(lock_);
      if (!open_) return;
      jobs_.push_back(std::move(job));
      if (jobs_.size() > 1) return;
    }
    QCoreApplication::postEvent(this, new QEvent(soon));
  }
  void postAlone(std::function<void()> job) {
    {
      std::lock_guard guard(lock_);
      if (!open_) return;
      alone_.push_back(std::move(job));
      if (alone_.size() > 1) return;
    }
    QCoreApplication::postEvent(this, new QEvent(next));
  }
  void call(const std::function<void()>& job) {
    std::unique_lock guard(lock_);
    if (open_ && std::this_thread::get_id() == thread_) {
      guard.unlock();
      job();
      return;
    }
    if (!open_) return;
    auto finished = std::make_shared<bool>(false);
    jobs_.push_back([this, &job, finished] {
      job();
      std::lock_guard inner(lock_);
      *finished = true;
      done_.notify_all();
    });
    QCoreApplication::postEvent(this, new QEvent(now));
    // A job that has begun uses the caller's variables, so its end is awaited in any case.
    done_.wait(guard, [&] { return *finished || (!open_ && !running_); });
  }

 protected:
  void customEvent(QEvent* event) override {
    if (event->type() == next)
      runNext();
    else if (event->type() == now)
      run();
    else if (!timer_)
      timer_ = startTimer(jobsTogether, Qt::PreciseTimer);
  }
  void timerEvent(QTimerEvent*) override {
    killTimer(std::exchange(timer_, 0));
    run();
  }

 private:
  static constexpr QEvent::Type now = QEvent::User;
  static constexpr auto soon = static_cast<QEvent::Type>(QEvent::User + 1);
  static constexpr auto next = static_cast<QEvent::Type>(QEvent::User + 2);

  // An event loop within the job only sees events that are posted from now on.
  void runNext() {
    std::function<void()> job;
    bool isLast;
    {
      std::lock_guard guard(lock_);
      job = std::move(alone_.front());
      alone_.pop_front();
      isLast = alone_.empty();
    }
    if (!isLast) QCoreApplication::postEvent(this, new QEvent(next));
    job();
  }
  void run() {
    for (;;) {
      std::function<void()> job;
      {
        std::lock_guard guard(lock_);
        running_ = !jobs_.empty();
        if (!running_) {
          done_.notify_all();
          return;
        }
        job = std::move(jobs_.front());
        jobs_.pop_front();
      }
      job();
    }
  }

  std::mutex lock_;
  std::condition_variable done_;
  std::deque<std::function<void()>> jobs_;
  std::deque<std::function<void()>> alone_;
  std::thread::id thread_;
  bool open_ = false;
  bool running_ = false;
  int timer_ = 0;  // only the screen thread uses it
};

RECT areaOf(const QRect& rect) { return toRect(rect); }

void readMonitors() {
  std::vector<Monitor> list;
  const QScreen* primary = QGuiApplication::primaryScreen();
  if (!primary) return;
  list.push_back({areaOf(primary->geometry()), areaOf(workAreaOf(*primary))});
  for (const QScreen* screen : QGuiApplication::screens())
    if (screen != primary)
      list.push_back({areaOf(screen->geometry()), areaOf(workAreaOf(*screen))});
  setMonitors(std::move(list));
}

// Another resolution, or a panel of the host that comes and goes.
void followScreen(QScreen* screen) {
  QObject::connect(screen, &QScreen::geometryChanged, readMonitors);
  QObject::connect(screen, &QScreen::availableGeometryChanged, readMonitors);
  readMonitors();
}

struct ProgramStart {
  const std::function<int()>* program;
  int result = 0;
  std::atomic<bool> ended = false;
};

DWORD programThread(LPVOID parameter) {
  auto* start = static_cast<ProgramStart*>(parameter);
  showNotice();
  start->result = (*start->program)();
  start->ended = true;
  // quit() would ask open windows to close, and ours leave that to their program.
  postToScreen([] { QCoreApplication::exit(); });
  return static_cast<DWORD>(start->result);
}

// In the host's own looks: ours lie in a folder that can't be used.
void tellFault(const std::string& fault) {
  if (isWithoutScreen()) return;
  static char name[] = "quorvanta";
  char* arguments[] = {name, nullptr};
  int count = 1;
  const QApplication application(count, arguments);
  QMessageBox::critical(nullptr, "Quorvanta", QString::fromStdString(fault));
}

const bool runnerSet = [] {
  setFaultTeller(tellFault);
  setProgramRunner([](const std::function<int()>& program) {
    static std::string name = hostClassOf(hostPath(programModule()->path()));
    static char* arguments[] = {name.data(), nullptr};
    // Who opens a program, from the host's menu or by a link, has stopped writing for it.
    if (StartNote::own().isFromHost) noteOtherDeed();
    return runWithScreen(1, arguments, program);
  });
  return true;
}();

}  // namespace

std::string hostClassOf(const std::string& program) {
  return "quorvanta-" + lowerCase(std::filesystem::path(program).stem().string());
}

void postToScreen(std::function<void()> job) { ScreenJobs::instance().post(std::move(job)); }
void callScreen(const std::function<void()>& job) { ScreenJobs::instance().call(job); }
void postToScreenAlone(std::function<void()> job) {
  ScreenJobs::instance().postAlone(std::move(job));
}

// Other kinds of screens don't let a program say where its windows stand.
static std::vector<char*> withScreenKind(int argc, char** argv) {
  static char option[] = "-platform", kind[] = "xcb", none[] = "offscreen";
  std::vector<char*> arguments(argv, argv + argc);
  if (isWithoutScreen()) arguments.insert(arguments.end(), {option, none});
  const QByteArray wanted = qgetenv("QT_QPA_PLATFORM");
  if (!qEnvironmentVariableIsEmpty("DISPLAY") && (wanted.isEmpty() || wanted.startsWith("wayland")))
    arguments.insert(arguments.end(), {option, kind});
  arguments.push_back(nullptr);
  return arguments;
}

int runWithScreen(int argc, char** argv, const std::function<int()>& program) {
  HostScale scale;
  if (!isWithoutScreen() && qgetenv("QT_QPA_PLATFORM") != "offscreen") avoidSilentBus();
  std::vector<char*> arguments = withScreenKind(argc, argv);
  int count = static_cast<int>(arguments.size()) - 1;
  QApplication application(count, arguments.data());
  std::setlocale(LC_ALL, "C.UTF-8");            // the toolkit has taken the user's
  application.setApplicationName("Quorvanta");  // seen where no menu entry names the program
  application.setQuitOnLastWindowClosed(false);
  scale.started();
  smoothText(hasDesktop());
  QObject::connect(&application, &QGuiApplication::screenAdded, followScreen);
  QObject::connect(&application, &QGuiApplication::screenRemoved, readMonitors);
  ScreenJobs::instance().open();
  startWindowManager();
  for (QScreen* const screen : QGuiApplication::screens()) followScreen(screen);
  watchHostEvents();
  watchHostActivation();
  followDragImages();

  const HostSession session;
  ProgramStart start{&program};
  const HANDLE thread = CreateThread(nullptr, 0, programThread, &start, 0, nullptr);
  if (!thread) return -1;
  while (!start.ended) application.exec();
  ScreenJobs::instance().close();
  WaitForSingleObject(thread, INFINITE);
  CloseHandle(thread);
  closeTray();
  dropAllViews();
  return start.result;
}

void beepOnScreen() {
  postToScreen([] { QApplication::beep(); });
}

}  // namespace platform
