#include "platform/telephony/line/ppp_program.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/prctl.h>
#include <sys/wait.h>

extern "C" {  // it doesn't say so itself
#include <sys/pidfd.h>
}

#include "platform/kernel/files/pipe.h"
#include "platform/telephony/ras.h"

namespace platform {
namespace {

constexpr char program[] = "/usr/sbin/pppd";
constexpr int passwordFile = 3;
constexpr int logFile = 4;
constexpr int smallPipe = 4096;  // what waits in it waits in front of a slow line

// What only root may ask for stands in a file of root's, which brings the right to ask for it.
std::string optionsFor(bool isDsl) { return isDsl ? "quorvanta-dsl" : "quorvanta-modem"; }

// By this word the host's script knows what the connection is for.
constexpr char wayToInternet[] = "quorvanta-internet";

void neverBlock(const Descriptor& file) {
  ::fcntl(file.number(), F_SETFL, ::fcntl(file.number(), F_GETFL) | O_NONBLOCK);
}

std::vector<std::string> argumentsFor(const LineOrder& order) {
  std::vector<std::string> arguments{program, "call", optionsFor(order.isDsl)};
  const auto add = [&arguments](std::initializer_list<std::string> more) {
    arguments.insert(arguments.end(), more);
  };
  if (order.isDsl) {
    add({"nic-" + order.port});
  } else {
    add({"notty", "nocrtscts", "local"});
  }
  add({"nodetach", "logfd", std::to_string(logFile), "passwordfd", std::to_string(passwordFile),
       "user", order.user, "noipdefault", "usepeerdns", "lcp-echo-interval", "10",
       "lcp-echo-failure", "3", "lcp-echo-adaptive"});
  if (order.isWayToInternet) add({"ipparam", wayToInternet});
  // To the host's scripts they are what the other side gave.
  for (std::size_t i = 0; i < order.nameServers.size(); ++i)
    if (!order.nameServers[i].empty())
      add({"set", "DNS" + std::to_string(i + 1) + '=' + order.nameServers[i]});
  if (!order.compressesHeaders) add({"novj"});
  if (!order.compressesData) add({"noccp"});
  if (!order.address.empty()) add({order.address + ':'});
  return arguments;
}

struct ExitCode {
  int code;
  DWORD error;
};
constexpr ExitCode exitCodes[] = {
    {2, ERROR_STATE_MACHINES_NOT_STARTED},
    {3, ERROR_RASMAN_CANNOT_INITIALIZE},
    {4, ERROR_NO_IP_RAS_ADAPTER},
    {15, ERROR_NO_CONNECTION},
    {16, ERROR_NO_CONNECTION},
    {17, ERROR_PPP_LOOPBACK_DETECTED},
    {19, ERROR_AUTHENTICATION_FAILURE},
};

}  // namespace

// --- What it says ---

bool PppLog::add(std::string_view bytes) {
  constexpr std::size_t longestLine = 4096;
  bool isNew = false;
  rest_.append(bytes);
  for (std::size_t end; (end = rest_.find('\n')) != rest_.npos; rest_.erase(0, end + 1))
    isNew = read(rest_.substr(0, end)) || isNew;
  if (rest_.size() > longestLine) rest_.clear();
  return isNew;
}

bool PppLog::read(const std::string& line) {
  if (line.starts_with("Remote message")) return false;  // the other side's own words
  struct Text {
    const char* begin;
    std::string PppLog::*value;
  };
  static constexpr Text texts[] = {{"Using interface ", &PppLog::interface},
                                   {"local  IP address ", &PppLog::address},
                                   {"remote IP address ", &PppLog::server}};
  struct Fact {
    const char* part;
    bool PppLog::*value;
  };
  static constexpr Fact facts[] = {{"via interface ", &PppLog::hasLine},
                                   {"Connect: ", &PppLog::isNegotiating},
                                   {"authentication failed", &PppLog::isRefused},
                                   {"authentication succeeded", &PppLog::isAccepted},
                                   {"Timeout waiting for PAD", &PppLog::isWithoutAnswer},
                                   {"timeout sending Config-Requests", &PppLog::isWithoutAnswer}};
  for (const auto& [begin, value] : texts) {
    if (!line.starts_with(begin)) continue;
    this->*value = line.substr(strlen(begin));
    return true;
  }
  for (const auto& [part, value] : facts) {
    if (line.find(part) == line.npos) continue;
    this->*value = true;
    return true;
  }
  return false;
}

// --- The program ---

DWORD PppProgram::check(bool isDsl) {
  if (::access(program, X_OK) != 0)
    return errno == EACCES ? ERROR_RASMAN_CANNOT_INITIALIZE : ERROR_STATE_MACHINES_NOT_STARTED;
  const std::string options = "/etc/ppp/peers/" + optionsFor(isDsl);
  return ::access(options.c_str(), R_OK) == 0 ? 0 : ERROR_STATE_MACHINES_NOT_STARTED;
}

DWORD PppProgram::start(const LineOrder& order, const std::string& password) {
  Pipe in, out, secret, words;
  if (!in || !out || !secret || !words) return ERROR_NOT_ENOUGH_MEMORY;
  for (const Pipe* const way : {&in, &out})
    ::fcntl(way->writeEnd.number(), F_SETPIPE_SZ, smallPipe);
  const auto size = static_cast<ssize_t>(password.size());
  if (::write(secret.writeEnd.number(), password.data(), password.size()) != size)
    return ERROR_NOT_ENOUGH_MEMORY;
  secret.writeEnd = Descriptor();
  const Descriptor files[] = {std::move(in.readEnd), std::move(out.writeEnd),
                              std::move(secret.readEnd), std::move(words.writeEnd)};
  if (!spawn(argumentsFor(order), files)) return ERROR_STATE_MACHINES_NOT_STARTED;
  guard();
  toProgram = std::move(in.writeEnd);
  fromProgram = std::move(out.readEnd);
  says = std::move(words.readEnd);
  for (const Descriptor* const file : {&toProgram, &fromProgram, &says}) neverBlock(*file);
  return 0;
}

bool PppProgram::spawn(const std::vector<std::string>& arguments, const Descriptor (&files)[4]) {
  std::vector<char*> pointers;
  for (const std::string& argument : arguments)
    pointers.push_back(const_cast<char*>(argument.c_str()));
  pointers.push_back(nullptr);
  char language[] = "LC_ALL=C";
  char* const environment[] = {language, nullptr};
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  constexpr int places[] = {STDIN_FILENO, STDOUT_FILENO, passwordFile, logFile};
  for (std::size_t i = 0; i < std::size(places); ++i)
    posix_spawn_file_actions_adddup2(&actions, files[i].number(), places[i]);
  posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  sigset_t all;
  sigfillset(&all);
  posix_spawnattr_setsigdefault(&attributes, &all);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGDEF);
  const int error =
      ::posix_spawn(&process_, program, &actions, &attributes, pointers.data(), environment);
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&actions);
  if (error != 0) process_ = 0;
  return error == 0;
}

// pppd has rights of its own, so that no signal tells it that this program has been killed; over a
// DSL line it would go on, and nobody could hang up. Another process waits for that.
void PppProgram::guard() {
  constexpr int goodByePatience = 10'000;  // milliseconds
  Pipe life;
  const Descriptor guarded(::pidfd_open(process_, 0));
  if (!life || !guarded || ::fork() != 0) {
    life_ = std::move(life.writeEnd);
    return;
  }
  ::setsid();
  ::prctl(PR_SET_NAME, "quorvanta-guard");
  ::dup2(life.readEnd.number(), 0);
  ::dup2(guarded.number(), 1);
  ::close_range(2, ~0u, 0);
  char nothing;
  while (::read(0, &nothing, 1) < 0 && errno == EINTR) continue;
  pollfd end{1, POLLIN, 0};
  if (::pidfd_send_signal(1, SIGTERM, nullptr, 0) == 0 && ::poll(&end, 1, goodByePatience) == 0)
    ::pidfd_send_signal(1, SIGKILL, nullptr, 0);
  ::_exit(0);
}

PppProgram::~PppProgram() {
  if (process_ == 0) return;
  ::kill(process_, SIGKILL);
  ::waitpid(process_, nullptr, 0);
}

void PppProgram::end() const {
  if (process_ != 0) ::kill(process_, SIGTERM);
}

bool PppProgram::hasEnded() {
  if (process_ != 0 && ::waitpid(process_, &status_, WNOHANG) == process_) process_ = 0;
  return process_ == 0;
}

DWORD PppProgram::error() const {
  if (log.isRefused) return ERROR_AUTHENTICATION_FAILURE;
  if (wasKilled()) return ERROR_NO_CONNECTION;
  const int code = WEXITSTATUS(status_);
  for (const ExitCode& each : exitCodes)
    if (each.code == code && !log.isWithoutAnswer) return each.error;
  return log.isWithoutAnswer ? ERROR_PPP_TIMEOUT : ERROR_PPP_NO_PROTOCOLS_CONFIGURED;
}

}  // namespace platform
