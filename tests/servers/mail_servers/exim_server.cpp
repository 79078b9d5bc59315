/*
 * Writes an Exim configuration and starts the daemon in a ServerProcess, with the account that
 * Exim works as added to mounted copies of passwd and group. queue_only keeps accepted mail in the
 * spool folder.
 */
#include "tests/servers/mail_servers/exim_server.h"

EximServer::EximServer() {
  const std::string folder = server_.folder();
  ServerProcess::unpack({"exim4-daemon-light"});
  server_.write("exim.conf",
                "primary_hostname = mail.example.org\n"
                "domainlist local = example.org\n"
                "spool_directory = " +
                    folder + "/spool\n" + "log_file_path = " + folder + "/spool/%slog\n" +
                    "pid_file_path = " + folder + "/pid\n" +
                    "local_interfaces = 127.0.0.1\n"
                    "daemon_smtp_ports = " +
                    std::to_string(server_.port()) +
                    "\n"
                    "message_size_limit = 50K\n"
                    "queue_only = true\n"
                    "keep_environment =\n"
                    "acl_smtp_rcpt = check\n"
                    "begin acl\n"
                    "check:\n"
                    " deny message = relay not permitted\n"
                    "  !domains = +local\n"
                    " deny message = There is no mailbox\\nfor $local_part here\n"
                    "  !local_parts = ann : bob\n"
                    " accept\n");
  // The mounts come before chown, which looks the new account up by name. -bdf keeps Exim in the
  // foreground, so the script lasts as long as the server.
  server_.start("cp /etc/passwd /etc/group " + folder + "\n" +
                "echo 'Debian-exim:x:64010:64010::/:/usr/sbin/nologin' >>" + folder + "/passwd\n" +
                "echo 'Debian-exim:x:64010:' >>" + folder + "/group\n" +
                "for file in passwd group; do mount --bind " + folder +
                "/$file /etc/$file; done\n"
                "mkdir " +
                folder + "/spool\n" + "chown Debian-exim:Debian-exim " + folder + "/spool\n" +
                "exim4 -bdf -C " + folder + "/exim.conf\n");
}
