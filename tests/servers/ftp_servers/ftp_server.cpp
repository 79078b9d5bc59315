/*
 * Builds the configuration and start script for a vsftpd, ProFTPD or Pure-FTPd daemon and hands it
 * to a ServerProcess, which runs it in a mount namespace of its own. Both constructors first
 * unpack the packages and make the account's home, then pick the script by kind; the second edits
 * the script's text before the start. The script is kept, so a restart after a kill repeats the
 * same commands on the files that stayed. Tests put in and look at files directly on the host,
 * past the FTP protocol.
 */
#include "tests/servers/ftp_servers/ftp_server.h"

#include <unistd.h>

#include <filesystem>

#include "platform/kernel/files/host_file.h"

namespace {

// The start of a passwd line; vsftpdScript adds the home folder and the shell that complete it.
constexpr char account[] = "ann:x:65534:65534::";
// Of "secret".
constexpr char passwordHash[] =
    "$6$quorvanta$BPQfCZawddAgTxe1On9FcMn2w6EO/EASmLkrRmUUU/"
    "jZDFCoZGrcGgAcXSBQdPTpIDxHu9iY3hg4DIZBOdI5h1";

// See slow_line.
bool isBehindSlowLine() { return getenv("IN_SLOW_NETWORK") != nullptr; }

// vsftpd checks logins through PAM against the system's accounts, so the script copies passwd,
// shadow and pam.d, adds the account to the copies and mounts them over /etc. The mounts stay
// inside the server's namespace, and the host's files don't change.
std::string vsftpdScript(const std::string& folder, WORD port, bool isPassive) {
  const std::string options =
      "listen=YES\nlisten_address=127.0.0.1\nlisten_port=" + std::to_string(port) +
      "\nbackground=NO\nlocal_enable=YES\nwrite_enable=YES\n"
      "anonymous_enable=NO\nchroot_local_user=YES\n"
      "allow_writeable_chroot=YES\nlocal_umask=022\nseccomp_sandbox=NO\n"
      "pam_service_name=login-of-test\nsecure_chroot_dir=" +
      folder + "/empty\n" + (isPassive ? "" : "pasv_enable=NO\n");
  // The copies must be made before the mounts hide the originals. The quoted 'END' keeps the shell
  // from expanding anything in the options, and login-of-test must match pam_service_name above.
  return "cat >" + folder + "/vsftpd.conf <<'END'\n" + options + "END\nmkdir " + folder +
         "/empty\n"
         "cp /etc/passwd /etc/shadow " +
         folder + "\necho '" + account + folder + "/home:/bin/sh' >>" + folder +
         "/passwd\necho 'ann:" + passwordHash + ":20000:0:99999:7:::' >>" + folder +
         "/shadow\nmount --bind " + folder + "/passwd /etc/passwd\nmount --bind " + folder +
         "/shadow /etc/shadow\nmkdir " + folder + "/pam\ncp -r /etc/pam.d/. " + folder +
         "/pam\nprintf 'auth required pam_unix.so\\naccount required pam_unix.so\\n' >" + folder +
         "/pam/login-of-test\nmount --bind " + folder + "/pam /etc/pam.d\nvsftpd " + folder +
         "/vsftpd.conf\n";
}

// Accounts come from a file of ProFTPD's own, so nothing in /etc is replaced. A speed of 0 leaves
// TransferRate out altogether, which means no limit.
std::string proftpdScript(const std::string& folder, WORD port, int speed, FtpServer::Kind kind) {
  const std::string options =
      std::string("ServerName Test\nServerType standalone\nDefaultServer on\nDefaultAddress ") +
      (isBehindSlowLine() ? "10.9.0.1" : "127.0.0.1\nSocketBindTight on") + "\nPort " +
      std::to_string(port) +
      "\nUser nobody\nGroup nogroup\nUseIPv6 off\nUseReverseDNS off\nRequireValidShell off\n"
      "AuthOrder mod_auth_file.c\nAuthUserFile " +
      folder + "/users\nDefaultRoot ~\nPidFile " + folder + "/pid\nScoreboardFile " + folder +
      "/scoreboard\nSystemLog " + folder + "/system.log\nAllowOverwrite " +
      (kind == FtpServer::keepingProftpd ? "off" : "on") +
      "\nAllowStoreRestart on\nAllowRetrieveRestart on\n"
      "MaxInstances 50\nTimesGMT on\nTransferLog none\nWtmpLog off\n" +
      (speed ? "TransferRate RETR,STOR " + std::to_string(speed) + "\n" : "") +
      (kind == FtpServer::datelessProftpd ? "<Limit MFMT>\nDenyAll\n</Limit>\n" : "");
  // The chmod matters: mod_auth_file refuses a user file that everyone can read.
  return "cat >" + folder + "/proftpd.conf <<'END'\n" + options + "END\necho 'ann:" + passwordHash +
         ":65534:65534::" + folder + "/home:/bin/sh' >" + folder + "/users\nchmod 600 " + folder +
         "/users\nproftpd -n -c " + folder + "/proftpd.conf\n";
}

// Pure-FTPd reads accounts from a compiled database, so pure-pw must turn the text file into
// users.pdb before the daemon starts.
std::string pureftpdScript(const std::string& folder, WORD port) {
  return std::string("echo 'ann:") + passwordHash + ":65534:65534::" + folder +
         "/home/./::::::::::::' >" + folder + "/users\npure-pw mkdb " + folder + "/users.pdb -f " +
         folder + "/users\npure-ftpd -S 127.0.0.1," + std::to_string(port) +
         " -l puredb:" + folder + "/users.pdb -A -E -H -U 022:022 -g " + folder + "/pid\n";
}

// The default takes in the three ProFTPD kinds. The speed reaches only them.
std::string scriptOf(FtpServer::Kind kind, const std::string& folder, WORD port, int speed) {
  switch (kind) {
    case FtpServer::vsftpd:
    case FtpServer::activeVsftpd:
      return vsftpdScript(folder, port, kind == FtpServer::vsftpd);
    case FtpServer::pureftpd:
      return pureftpdScript(folder, port);
    default:
      return proftpdScript(folder, port, speed, kind);
  }
}

}  // namespace

bool FtpServer::canRun() { return geteuid() == 0; }

FtpServer::FtpServer(Kind kind, int speed) {
  prepare();
  script_ = scriptOf(kind, server_.folder(), server_.port(), speed);
  server_.start(script_);
}

// Each option to be replaced must stand in the script word for word: when find has no match,
// replace throws std::out_of_range. So this is for the kind vsftpd and the ProFTPD kinds.
FtpServer::FtpServer(Kind kind, const std::string& timeZone) {
  prepare();
  script_ = scriptOf(kind, server_.folder(), server_.port(), 0);
  const auto set = [&](const std::string& option, const std::string& value) {
    script_.replace(script_.find(option), option.size(), value);
  };
  if (kind == vsftpd)
    set("background=NO", "background=NO\nuse_localtime=YES");
  else
    set("TimesGMT on", "TimesGMT off\nFactsAdvertise off");
  // Comes first so that the daemon inherits the zone, also after a restart.
  script_ = "export TZ=" + timeZone + "\n" + script_;
  server_.start(script_);
}

void FtpServer::prepare() {
  ServerProcess::unpack({"vsftpd", "pure-ftpd", "pure-ftpd-common", "libsodium23", "proftpd-core",
                         "libhiredis0.14", "libmemcached11", "libmemcachedutil2", "libhashkit2"});
  std::filesystem::create_directory(home());
  server_.giveToUser(home());
}

std::string FtpServer::address() const {
  return (isBehindSlowLine() ? "10.9.0.2:" : "127.0.0.1:") + std::to_string(server_.port());
}

// Gives the user each new folder too, not just the file: for "a/b.txt" the loop hands over
// home/a/b.txt, then home/a, and stops at home, which prepare() gave away. The name must lie below
// home, as the climb ends only there.
void FtpServer::write(const std::string& name, const std::string& content) const {
  const std::filesystem::path path = home() + "/" + name;
  std::filesystem::create_directories(path.parent_path());
  server_.write("home/" + name, content);
  for (auto each = path; each != home(); each = each.parent_path()) server_.giveToUser(each);
}

// An empty file reads like a missing one; has() tells them apart.
std::string FtpServer::read(const std::string& name) const {
  return platform::readHostFile(home() + "/" + name).value_or("");
}

bool FtpServer::has(const std::string& name) const {
  return std::filesystem::exists(home() + "/" + name);
}
