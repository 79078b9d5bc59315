// From the start to a window that takes input: the shell with web, mail and web space, beside an
// empty window with a web view.
#include <spawn.h>
#include <sys/wait.h>

#include <QApplication>
#include <QTimer>
#include <QWebEngineView>

#include "platform/kernel/processes/processes.h"
#include "suite/browser/commands.h"
#include "suite/browser/component.h"
#include "tests/bench/speed.h"
#include "tests/suite/dialhub/support.h"
#include "tests/support/desktop.h"

using namespace dialtest;

namespace {

constexpr int rounds = 9;

using Clock = std::chrono::steady_clock;
double secondsSince(Clock::time_point start) {
  return std::chrono::duration<double>(Clock::now() - start).count();
}

// The child's side of startEmptyWindow(): main() comes here as soon as there is an argument.
int showEmptyWindow(int argc, char** argv) {
  const QApplication application(argc, argv);
  QWebEngineView view;
  view.resize(800, 600);
  view.show();
  // The timer fires once the event loop runs, after the window is shown. _Exit runs no
  // destructors, so taking the web view down isn't part of the measured time.
  QTimer::singleShot(0, [] { std::_Exit(0); });  // input would come now
  return QApplication::exec();
}

// Runs this same program again with one argument and waits for its end, so the time covers the
// start of a process too, as it does for the shell.
double startEmptyWindow() {
  return speed::secondsOf([] {
    char program[] = "/proc/self/exe", argument[] = "window";
    char* arguments[] = {program, argument, nullptr};
    pid_t child = -1;
    if (posix_spawn(&child, program, nullptr, nullptr, arguments, environ) == 0)
      waitpid(child, nullptr, 0);
  });
}

HWND shellWindow() { return FindWindow("QuorvantaBrowserMainframe", nullptr); }

// Gives the seconds until the main window takes input, or -1 if that takes more than 30 seconds.
// The shell has ended on return, so the next call can't find an old window.
double startShell() {
  const auto begin = Clock::now();
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION shell{};
  CreateProcess(nullptr, "\"C:\\Program Files\\Quorvanta\\browser.exe\" debug", nullptr, nullptr,
                FALSE, 0, nullptr, nullptr, &startup, &shell);
  double time = 0;
  const bool isThere = waitFor(
      [&] {
        // At the first start, for browser and mail.
        if (const HWND question = FindWindow("#32770", "Quorvanta 5.0"))
          PostMessage(question, WM_COMMAND, IDOK, 0);
        const HWND window = shellWindow();
        DWORD_PTR answer = 0;
        // A visible window may still be busy. WM_NULL does nothing, but its answer shows that the
        // window's thread handles messages. The order matters: without a window, nothing is sent.
        const bool takesInput = window && IsWindowVisible(window) && IsWindowEnabled(window) &&
                                SendMessageTimeout(window, WM_NULL, 0, 0, 0, 20'000, &answer);
        // Overwritten at each look, so what stays is the time of the look that succeeded.
        time = secondsSince(begin);
        return takesInput;
      },
      30'000);
  if (!isThere) {
    TerminateProcess(shell.hProcess, 1);
    return -1;
  }
  PostMessage(shellWindow(), RegisterWindowMessage(shell::message::exitShell),
              shell::message::exitClose, 0);
  WaitForSingleObject(shell.hProcess, INFINITE);
  return time;
}

int measure() {
  prepareComputer();
  if (Program("insert.exe install").exitCode() != 0) return 1;
  // This start isn't counted: the questions of a first start are answered here, before the rounds.
  if (startShell() < 0) return 1;
  std::vector<double> ours, bare;
  for (int i = 0; i < rounds; ++i) {
    bare.push_back(startEmptyWindow());
    ours.push_back(startShell());
    if (ours.back() < 0) return 1;
  }
  Manager::ask(requestClose);
  speed::report({"the shell's start, until it takes input", speed::median(ours),
                 "an empty window with a web view", speed::median(bare), 1.5});
  return speed::result();
}

}  // namespace

int main(int argc, char** argv) {
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  // Chromium refuses to run as root with its sandbox on. The last 0 keeps a value that the
  // environment already has.
  if (geteuid() == 0) setenv("QTWEBENGINE_DISABLE_SANDBOX", "1", 0);
  if (argc > 1) return showEmptyWindow(argc, argv);
  TestDesktop::enter();
  platform::enterProgram();
  const int result = measure();
  TestDesktop::remove();
  return result;
}
