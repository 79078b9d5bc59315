#include "platform/windows/manager/host/host_session.h"

#include <poll.h>
#include <signal.h>
#include <sys/eventfd.h>
#include <unistd.h>
#include <xcb/xcb.h>

#include <QEventLoop>
#include <QGuiApplication>
#include <QSessionManager>
#include <QSocketNotifier>
#include <QTimer>

#include "platform/kernel/processes/ending_programs.h"
#include "platform/kernel/processes/program_start.h"
#include "platform/messages/messages.h"
#include "platform/messages/session_end.h"
#include "platform/messages/window.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/host/host_activation.h"
#include "platform/windows/manager/host/host_events.h"
#include "platform/windows/manager/host/session_connection.h"
#include "platform/windows/manager/state.h"

namespace platform {

namespace {

std::atomic<QtMessageHandler> messageHandler = nullptr;     // the toolkit's own
thread_local xcb_connection_t* screenConnection = nullptr;  // only the screen thread has it

// The toolkit tells of a broken screen, then ends the program by exit(). See watchHost().
void endWithScreen(QtMsgType type, const QMessageLogContext& place, const QString& text) {
  if (const QtMessageHandler tell = messageHandler) tell(type, place, text);
  if (screenConnection && xcb_connection_has_error(screenConnection)) endProcessNow(1);
}

std::vector<HWND> openWindows() {
  std::vector<HWND> windows;
  for (const WindowPointer& window : topLevelWindows()) windows.push_back(window->handle);
  return windows;
}

// Cancels what was asked after these windows had come, so that nothing is closed for it.
void withdrawQuestions(const std::vector<HWND>& earlier) {
  for (const HWND window : openWindows())
    if (std::ranges::find(earlier, window) == earlier.end())
      postCall(threadOf(window), [window] { EndDialog(window, IDCANCEL); });
}

}  // namespace

HostSession::HostSession() {
  QObject::connect(qGuiApp, &QGuiApplication::commitDataRequest, this, askWindows);
  // Its own entries say what starts with the next session.
  QObject::connect(qGuiApp, &QGuiApplication::saveStateRequest, this, [](QSessionManager& host) {
    host.setRestartHint(QSessionManager::RestartNever);
  });
  qGuiApp->installEventFilter(this);
  watchSignals();
  watchHost();
}

HostSession::~HostSession() {
  if (!hostWatch_.joinable()) return;
  qInstallMessageHandler(messageHandler);
  screenConnection = nullptr;
  ::eventfd_write(bell_, 1);
  hostWatch_.join();
  ::close(bell_);
}

// The windows ask on their own threads, and need the screen for it. Where the host lets nobody ask,
// it doesn't end yet.
void HostSession::askWindows(QSessionManager& host) {
  host.setRestartHint(QSessionManager::RestartNever);
  if (!host.allowsInteraction()) return;
  QEventLoop screen;
  bool agreed = true;
  noteLeaving(true);
  // Some hosts ask, too, and their question may be answered first.
  QTimer withdrawal;
  QObject::connect(&withdrawal, &QTimer::timeout, [&host, earlier = openWindows()] {
    if (!host.allowsInteraction()) withdrawQuestions(earlier);
  });
  constexpr auto pause = std::chrono::milliseconds(200);
  withdrawal.start(pause);
  std::thread asking([&] {
    agreed = askOwnWindows();
    QMetaObject::invokeMethod(&screen, &QEventLoop::quit, Qt::QueuedConnection);
  });
  screen.exec();
  asking.join();
  noteLeaving(false);
  // Hosts take the first answer: a release says that all is well.
  if (agreed)
    host.release();
  else
    host.cancel();
}

// The program's windows still need the screen while they say good-bye.
void HostSession::end() {
  constexpr auto patience = std::chrono::seconds(10);
  if (std::exchange(ending_, true)) return;
  noteOwnEnd();
  std::thread(endOwnProgram).detach();
  QTimer::singleShot(patience, [] { endProcessNow(1); });
}

// The toolkit would ask the windows to close, and they would ask the person.
bool HostSession::eventFilter(QObject* application, QEvent* event) {
  if (application != qGuiApp || event->type() != QEvent::Quit) return false;
  end();
  return true;
}

// Hosts end a session by the first of these where the toolkit isn't told of it; the others come
// from the terminal that the program was started in. A second one ends the program.
void HostSession::watchSignals() {
  static const int bell = ::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
  QObject::connect(new QSocketNotifier(bell, QSocketNotifier::Read, this),
                   &QSocketNotifier::activated, this, [this] {
                     eventfd_t ignored;
                     ::eventfd_read(bell, &ignored);
                     end();
                   });
  prepareOwnEnd();
  struct sigaction action {};
  action.sa_handler = [](int) {
    noteOwnEnd();
    ::eventfd_write(bell, 1);
  };
  action.sa_flags = static_cast<int>(SA_RESETHAND);
  for (const int signal : {SIGTERM, SIGHUP, SIGINT}) {
    struct sigaction before {};
    ::sigaction(signal, nullptr, &before);
    if (before.sa_handler != SIG_IGN) ::sigaction(signal, &action, nullptr);  // as nohup wishes
  }
}

// Without its screen the toolkit would tear the program's objects down under its running threads,
// which may wait for one another for ever. So would the library of a session manager that has gone:
// it takes the session with it, also while the person is still being asked.
void HostSession::watchHost() {
  xcb_connection_t* const connection = hostConnection();
  if (!connection) return;
  screenConnection = connection;
  messageHandler = qInstallMessageHandler(endWithScreen);
  bell_ = ::eventfd(0, EFD_CLOEXEC);
  hostWatch_ = std::thread(
      [this, session = sessionConnection(), screen = xcb_get_file_descriptor(connection)] {
        std::array<pollfd, 3> watched{
            {{bell_, POLLIN, 0}, {screen, POLLRDHUP, 0}, {session, POLLRDHUP, 0}}};
        while (!watched[0].revents && !watched[1].revents) {
          if (::poll(watched.data(), watched.size(), -1) < 0 && errno != EINTR) return;
          if (!watched[2].revents) continue;
          watched[2] = {-1, 0, 0};
          QMetaObject::invokeMethod(this, &HostSession::end, Qt::QueuedConnection);
        }
        if (!watched[0].revents) endProcessNow(1);
      });
}

}  // namespace platform
