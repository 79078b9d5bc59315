/*
 * Starts a helper process with its order on standard input and turns the reports on its standard
 * output into calls on the services' thread. A detached thread reads them, waits for the process
 * and then posts the end. The returned object holds just the writing end of the order pipe.
 */
#include "platform/desktop/server/line_program.h"

#include <spawn.h>
#include <sys/wait.h>

#include "platform/desktop/server/desktop.h"
#include "platform/kernel/files/pipe.h"
#include "platform/kernel/modules/layer_folder.h"

namespace platform {
namespace {

// The child gets its two pipe ends as standard input and output. 0 means that it couldn't be
// started.
pid_t spawn(const Pipe& order, const Pipe& reports) {
  std::string program = layerFolder() / "quorvanta-line";
  char* const arguments[] = {program.data(), nullptr};
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, order.readEnd.number(), STDIN_FILENO);
  posix_spawn_file_actions_adddup2(&actions, reports.writeEnd.number(), STDOUT_FILENO);
  pid_t process = 0;
  const int error = ::posix_spawn(&process, program.c_str(), &actions, nullptr, arguments, environ);
  posix_spawn_file_actions_destroy(&actions);
  return error == 0 ? process : 0;
}

void listen(Desktop& desktop, const Descriptor& reports, const LineProgram::Listener& listener) {
  LineReport report;
  // A short read, an error or the closed pipe ends the loop, so a partial report isn't passed on.
  while (::read(reports.number(), &report, sizeof report) == sizeof report)
    desktop.post([report, tell = listener.report] { tell(report); });
}

}  // namespace

std::unique_ptr<LineProgram> LineProgram::start(Desktop& desktop, const std::string& order,
                                                Listener listener) {
  Pipe orders, reports;
  const auto size = static_cast<std::uint32_t>(order.size());
  // The length goes first, as the pipe stays open and its end can't mark the order's end: 5 bytes
  // of order make 9.
  const std::string packed = std::string(reinterpret_cast<const char*>(&size), sizeof size) + order;
  // It fits into the pipe, or nobody has made it in good faith.
  if (!orders || !reports || packed.size() > PIPE_BUF ||
      ::write(orders.writeEnd.number(), packed.data(), packed.size()) < 0) {
    return nullptr;
  }
  const pid_t process = spawn(orders, reports);
  if (process == 0) return nullptr;
  std::thread([&desktop, process, file = std::move(reports.readEnd),
               listener = std::move(listener)] {
    listen(desktop, file, listener);
    ::waitpid(process, nullptr, 0);
    // Posted by the thread that posted the reports, and actions run in order, so it comes after
    // them.
    desktop.post(listener.ended);
  }).detach();
  // Returning also closes this process's copy of the reports' writing end; with it open, the
  // reading thread wouldn't see the end of the pipe.
  return std::unique_ptr<LineProgram>(new LineProgram(std::move(orders.writeEnd)));
}

}  // namespace platform
