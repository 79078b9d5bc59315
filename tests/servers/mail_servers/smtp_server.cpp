/*
 * Starts OpenSMTPD in a ServerProcess with settings that put accepted mail into a maildir, and
 * reads the mails back from that folder. The constructor writes the settings and starts the
 * server; mails() then only watches the disk, as a mail may arrive there after the client is done.
 */
#include "tests/servers/mail_servers/smtp_server.h"

#include <unistd.h>

#include <filesystem>
#include <thread>

#include "platform/kernel/files/host_file.h"

bool SmtpServer::canRun() { return geteuid() == 0; }

SmtpServer::SmtpServer() {
  const std::string folder = server_.folder(), user = ServerProcess::user();
  std::filesystem::create_directories(folder + "/mail");
  server_.giveToUser(folder + "/mail");
  // Both addresses lead to the same user, so their mails share one maildir.
  server_.write("smtpd.conf", "listen on 127.0.0.1 port " + std::to_string(server_.port()) + "\n" +
                                  "table people { \"ann@example.org\" = " + user +
                                  ", \"bob@example.org\" = " + user + " }\n" +
                                  "action \"keep\" maildir \"" + folder +
                                  "/mail\" virtual <people> user " + user + "\n" +
                                  "match from any for domain \"example.org\" action \"keep\"\n");
  // Adds opensmtpd as 64001 and opensmtpq as 64002. The empty tmpfs mounts must come before mkdir,
  // which otherwise would make the folders on the host, where the mounts then hide them.
  server_.start("cp /etc/passwd /etc/group " + folder + "\n" +
                "number=64000\n"
                "for name in opensmtpd opensmtpq; do\n"
                "  number=$((number + 1))\n"
                "  echo \"$name:x:$number:$number::/:/usr/sbin/nologin\" >>" +
                folder + "/passwd\n" + "  echo \"$name:x:$number:\" >>" + folder + "/group\n" +
                "done\n"
                "for file in passwd group; do mount --bind " +
                folder + "/$file /etc/$file; done\n" +
                "for place in /var/spool /var/lib /run; do mount -t tmpfs none $place; done\n"
                "mkdir -p -m 711 /var/spool/smtpd /var/lib/opensmtpd/empty\n"
                "smtpd -d -f " +
                folder + "/smtpd.conf\n");
}

// Looks up to 1000 times, 10 ms apart, so for 10 seconds or a little more. Each look starts
// afresh, lest a mail be listed twice. With 0 expected it returns empty without looking. The order
// of the mails isn't defined.
std::vector<std::string> SmtpServer::mails(std::size_t expected) const {
  std::vector<std::string> mails;
  for (int tries = 0; tries < 1000 && mails.size() < expected; ++tries) {
    mails.clear();
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    std::error_code ignored;
    for (const auto& mail :
         std::filesystem::directory_iterator(server_.folder() + "/mail/new", ignored)) {
      mails.push_back(platform::readHostFile(mail.path()).value_or(""));
    }
  }
  return mails;
}
