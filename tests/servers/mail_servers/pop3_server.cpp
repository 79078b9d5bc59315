/*
 * Runs Dovecot as a POP3 server on maildir folders that the test fills and counts directly on
 * disk. The constructor writes the settings before it starts the server; deliver() and mailsOf()
 * then work on the same folders as Dovecot, without speaking to it.
 */
#include "tests/servers/mail_servers/pop3_server.h"

#include <filesystem>
#include <iterator>

// The static databases accept whatever account name is given, with one password, and derive its
// folder from the name. moreSettings comes last, so that it can override what stands before it.
// The empty chroot lines let Dovecot run without root.
Pop3Server::Pop3Server(const std::string& moreSettings) {
  const std::string folder = server_.folder(), user = ServerProcess::user();
  std::filesystem::create_directories(folder + "/mail");
  server_.giveToUser(folder);
  server_.giveToUser(folder + "/mail");
  server_.write("dovecot.conf",
                "base_dir = " + folder + "/base\n" + "state_dir = " + folder + "/state\n" +
                    "log_path = /dev/stderr\n"
                    "protocols = pop3\n"
                    "listen = 127.0.0.1\n"
                    "ssl = no\n"
                    "disable_plaintext_auth = no\n"
                    "default_internal_user = " +
                    user + "\n" + "default_login_user = " + user + "\n" +
                    "default_internal_group = $ENV:GROUP\n"
                    "mail_location = maildir:" +
                    folder + "/mail/%u\n" +
                    "passdb {\n driver = static\n args = password=secret\n}\n"
                    "userdb {\n driver = static\n args = home=" +
                    folder + "/mail/%u\n}\n" +
                    "auth_failure_delay = 0\n"
                    "mail_max_userip_connections = 0\n"
                    "service anvil {\n chroot =\n"
                    " unix_listener anvil-auth-penalty {\n  mode = 0\n }\n}\n"
                    "service stats {\n chroot =\n}\n"
                    "service pop3-login {\n chroot =\n inet_listener pop3 {\n  port = " +
                    std::to_string(server_.port()) + "\n }\n}\n" + moreSettings);
  // The settings read GROUP from the environment, so it is exported first. As root, setpriv
  // changes to the server's user; otherwise the array is empty and Dovecot starts directly.
  server_.start("export GROUP=$(id -gn " + user + ")\n" +
                "as=()\n"
                "if [ $(id -u) = 0 ]; then as=(setpriv --reuid " +
                user + " --regid $GROUP --clear-groups); fi\n" + "\"${as[@]}\" dovecot -F -c " +
                folder + "/dovecot.conf\n");
}

std::string Pop3Server::newMailsOf(const std::string& account) const {
  return server_.folder() + "/mail/" + account + "/new";
}

void Pop3Server::deliver(const std::string& account, const std::string& mail) {
  const std::string mailbox = server_.folder() + "/mail/" + account;
  // The mailbox itself comes first: were "/cur" first, it would create the mailbox on the way, the
  // later call would return false, and the mailbox would never be given to the user.
  for (const char* part : {"", "/cur", "/new", "/tmp"}) {
    if (std::filesystem::create_directories(mailbox + part)) server_.giveToUser(mailbox + part);
  }
  // Counting from 1000001 keeps the names equally long, so that sorting by name gives the order of
  // delivery.
  const std::string name = "mail/" + account + "/new/" + std::to_string(1'000'000 + ++delivered_);
  server_.write(name, mail);
  server_.giveToUser(server_.folder() + "/" + name);
}

int Pop3Server::mailsOf(const std::string& account) const {
  int count = 0;
  // Dovecot moves mails from new to cur once it has seen them, so both count. A folder that
  // doesn't exist yet gives an end iterator and adds 0.
  for (const char* part : {"/cur", "/new"}) {
    const std::string folder = server_.folder() + "/mail/" + account + part;
    std::error_code ignored;
    const std::filesystem::directory_iterator mails(folder, ignored);
    count += static_cast<int>(std::distance(begin(mails), end(mails)));
  }
  return count;
}
