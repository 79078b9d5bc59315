/*
 * Runs a server's shell script in mount and process namespaces of its own, with unpacked Debian
 * packages laid over /usr, and waits until the server accepts connections at a port picked
 * beforehand. Callers construct it, write the settings into its folder and then call start();
 * after kill() they may start again on the same port and files. A failure to unpack or start ends
 * the whole test program.
 */
#include "tests/servers/mail_servers/server_process.h"

#include <pwd.h>
#include <signal.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>
#include <utility>
#include <vector>

#include "tests/support/host_server.h"

namespace {

bool isRoot() { return geteuid() == 0; }

[[noreturn]] void giveUp(const std::string& reason) {
  std::fprintf(stderr, "The server of this test doesn't run: %s\n", reason.c_str());
  std::exit(1);
}

}  // namespace

// Other users must be able to enter the folder, as the server may not run as root.
ServerProcess::ServerProcess() : port_(freePort()) {
  std::filesystem::permissions(folder_, std::filesystem::perms(0755));
  // With the libraries that Debian's other packages don't bring.
  unpack({"dovecot-core", "dovecot-pop3d", "libexttextcat-2.0-0", "libexttextcat-data",
          "liblua5.4-0", "libwrap0", "opensmtpd"});
}

// Runs UNPACK with the target folder and the package names as arguments, and waits for it to end.
std::string ServerProcess::unpack(std::vector<std::string> packages) {
  packages.insert(packages.begin(), {UNPACK, SERVER_FOLDER});
  int status = 1;
  const pid_t unpacking = startProgram(std::move(packages));
  if (waitpid(unpacking, &status, 0) != unpacking || status != 0) giveUp("it can't be unpacked");
  return SERVER_FOLDER;
}

// process_ goes back to -1, so a second call, such as the destructor's, does nothing.
void ServerProcess::kill() {
  if (process_ <= 0) return;
  ::kill(process_, SIGKILL);
  waitpid(std::exchange(process_, -1), nullptr, 0);
  // The server itself ends a moment later; until then the next one couldn't have its port.
  while (answers()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

ServerProcess::~ServerProcess() {
  kill();
  ScratchFolder::remove(folder_);
}

// A test without root can't change users, so the server keeps the test's own, and giveToUser() has
// nothing to do.
std::string ServerProcess::user() {
  const passwd* const own = getpwuid(geteuid());
  return isRoot() || !own ? "nobody" : own->pw_name;
}

void ServerProcess::giveToUser(const std::string& path) const {
  const passwd* const owner = getpwnam(user().c_str());
  if (!isRoot() || !owner) return;
  [[maybe_unused]] const int result = ::chown(path.c_str(), owner->pw_uid, owner->pw_gid);
}

void ServerProcess::write(const std::string& name, const std::string& content) const {
  std::ofstream(folder_ + "/" + name, std::ios::binary) << content;
}

bool ServerProcess::answers() const {
  const platform::Descriptor socket(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
  const sockaddr_in address = loopback(port_);
  return ::connect(socket.number(), reinterpret_cast<const sockaddr*>(&address), sizeof address) ==
         0;
}

// The shell stays the first process of the server's own set, which ends with it: a server that
// changes its user would no longer hear of the end of the test.
void ServerProcess::start(const std::string& script) {
  // The leftmost lower layer of an overlay is on top, so the unpacked files win over the host's.
  // Without an upper layer /usr is read-only.
  write("start", "exec >" + folder_ + "/log 2>&1 </dev/null\nset -e\n" +
                     "mount -t overlay overlay -o 'lowerdir=" SERVER_FOLDER "/usr:/usr' /usr\n" +
                     script + "\nexit\n");
  // The end of the test kills unshare, unshare kills the shell, and as the shell is the first
  // process of its namespace, the kernel then kills all others in it.
  std::vector<std::string> command = {"setpriv", "--pdeathsig",       "KILL",
                                      "unshare", "--kill-child=KILL", "-mpf"};
  // Mounting needs capabilities, which a plain user gets only in a user namespace.
  if (!isRoot()) command.insert(command.end(), {"--map-current-user", "--keep-caps"});
  command.insert(command.end(), {"bash", folder_ + "/start"});
  process_ = startProgram(command);
  // Waits for 30 seconds or a little more (3000 times 10 ms), but stops at once when the shell has
  // ended.
  for (int tries = 0; tries < 3000; ++tries) {
    if (answers()) return;
    if (waitpid(process_, nullptr, WNOHANG) == process_) break;
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  std::stringstream log;
  log << std::ifstream(folder_ + "/log").rdbuf();
  giveUp(log.str());
}
