/*
 * Plays a modem at one end of a pseudo terminal, whose other end a program opens as its serial
 * port. A single thread polls the terminal and the line: without a connection it gathers what
 * arrives into commands and answers them, and with one it passes bytes both ways between the port
 * and the provider's process. A lost carrier or a pulled plug is asked for through an atomic wish,
 * which the loop takes up at its next round. The lock covers the words set for numbers and the
 * commands heard.
 */
#include "tests/platform/line/played_modem.h"

#include <fcntl.h>
#include <poll.h>
#include <pty.h>
#include <sched.h>
#include <signal.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <termios.h>

using platform::Descriptor;

PlayedModem::PlayedModem(Manner manner) : manner_(manner) {
  int modem = -1, port = -1;
  char name[64] = "";
  if (openpty(&modem, &port, name, nullptr, nullptr) != 0) return;
  modem_ = Descriptor(modem);
  fcntl(modem, F_SETFD, FD_CLOEXEC);
  termios raw;
  tcgetattr(port, &raw);
  // With a terminal's usual settings the modem's own answers would be echoed back to it as if
  // typed, and carriage returns, which end the commands, would be translated.
  cfmakeraw(&raw);
  tcsetattr(port, TCSANOW, &raw);
  close(port);
  port_ = name;
  thread_ = std::thread([this] { run(); });
}

PlayedModem::~PlayedModem() {
  isOver_ = true;
  // The loop must have ended before the last hanging up, since both change the line.
  thread_.join();
  hangUp();
}

void PlayedModem::sets(const std::string& number, const std::string& word) {
  std::lock_guard guard(lock_);
  words_[number] = word;
}

std::vector<std::string> PlayedModem::heard() {
  std::lock_guard guard(lock_);
  return heard_;
}

void PlayedModem::run() {
  constexpr int look = 10;  // milliseconds
  while (!isOver_) {
    if (wish_ == Wish::unplug) {
      hangUp();
      modem_ = Descriptor();
      return;
    }
    // Taking the wish and clearing it are one step, so a carrier is lost once. Without a
    // connection the wish is dropped.
    if (wish_.exchange(Wish::none) == Wish::loseCarrier && isConnected_) {
      hangUp();
      say("NO CARRIER");
    }
    pollfd files[] = {{modem_.number(), POLLIN, 0}, {line_.number(), POLLIN, 0}};
    poll(files, 2, look);
    char bytes[2048];
    if (manner_ == Manner::endless) write(modem_.number(), "\x01\xff$GPGGA,\r", 10);
    if (files[1].revents) {
      const ssize_t count = read(line_.number(), bytes, sizeof bytes);
      if (count > 0) write(modem_.number(), bytes, static_cast<std::size_t>(count));
      if (count <= 0) {
        hangUp();
        say("NO CARRIER");
      }
    }
    if (files[0].revents & POLLIN) {
      const ssize_t count = read(modem_.number(), bytes, sizeof bytes);
      if (count > 0) hear(std::string(bytes, static_cast<std::size_t>(count)));
    } else if (files[0].revents & POLLHUP) {  // nobody has the port open
      hangUp();
      // The hang-up stays pending until somebody opens the port, so `poll` above returns at once;
      // this pause keeps the loop from spinning.
      poll(nullptr, 0, look);
    }
  }
}

void PlayedModem::hear(const std::string& bytes) {
  if (isConnected_) {
    write(line_.number(), bytes.data(), bytes.size());
    return;
  }
  typed_ += bytes;
  // Bytes come in any portions: "ATZ\rATD5" gives the command "ATZ" and leaves "ATD5" waiting for
  // its end.
  for (std::size_t end; (end = typed_.find('\r')) != typed_.npos;) {
    const std::string command = typed_.substr(0, end);
    typed_.erase(0, end + 1);
    {
      std::lock_guard guard(lock_);
      heard_.push_back(command);
    }
    if (manner_ != Manner::silent && manner_ != Manner::endless) obey(command);
  }
}

void PlayedModem::obey(const std::string& command) {
  if (!command.starts_with("ATD")) {
    if (command == "AT+GMM" || command.starts_with("ATI")) say(name_);
    return say(command.find('?') == command.npos ? "OK" : "ERROR");
  }
  std::string word = "CONNECT 33600";
  {
    std::lock_guard guard(lock_);
    // The last match in the map's text order wins: with "5" and "55" set, a call to 155 gets the
    // word of "55".
    for (const auto& [number, other] : words_)
      if (command.ends_with(number)) word = other;
  }
  if (word.empty()) return;  // it rings and rings
  // Connected before the word is out, so what the caller sends on reading it already goes to the
  // line.
  if (word.starts_with("CONNECT")) connect();
  say(word);
}

void PlayedModem::say(const std::string& word) {
  constexpr int pause = 1200;  // milliseconds
  if (manner_ == Manner::slow) poll(nullptr, 0, pause);
  const std::string noise = manner_ == Manner::noisy ? "\x7f~\xf0{" : "";
  const std::string text = noise + "\r\n" + noise + word + "\r\n" + noise;
  write(modem_.number(), text.data(), text.size());
}

void PlayedModem::connect() {
  if (!provider_.empty()) {
    int ends[2];
    socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends);
    line_ = Descriptor(ends[0]);
    const pid_t process = fork();
    if (process == 0) {
      unshare(CLONE_NEWNET);
      dup2(ends[1], 0);
      dup2(ends[1], 1);
      dup2(open("/dev/null", O_RDWR), 2);
      std::vector<char*> arguments;
      for (std::string& argument : provider_) arguments.push_back(argument.data());
      arguments.push_back(nullptr);
      execvp(arguments[0], arguments.data());
      _exit(127);
    }
    // Kept open here, this end would hide the provider's exit from `read` in the loop.
    close(ends[1]);
    process_ = process;
  }
  isConnected_ = true;
}

void PlayedModem::hangUp() {
  isConnected_ = false;
  line_ = Descriptor();
  const pid_t process = process_.exchange(0);
  // Besides no process this covers a failed fork: `kill` with 0 or -1 would hit a whole group or
  // more.
  if (process <= 0) return;
  kill(process, SIGKILL);
  waitpid(process, nullptr, 0);
}
