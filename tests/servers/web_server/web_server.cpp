/*
 * Runs an unpacked nginx for one test on two free loopback ports, one plain and one with TLS. The
 * constructor fills in a settings template, starts the server and waits until it listens. After
 * that the test works through files: write() puts pages where nginx finds them, and requests()
 * reads back the access log to tell what was asked. The folder and the process end with the
 * object.
 */
#include "tests/servers/web_server/web_server.h"

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>
#include <thread>

#include "platform/kernel/processes/host_environment.h"
#include "tests/support/host_server.h"

namespace {

// The constructor replaces PLACE, SERVER/ and the two port words. With no daemon and no master,
// nginx stays the single process that was started, so killing that one is enough. The fields of
// the log format must keep the order in which requests() reads them. As an example of the
// redirect, /moved/a.html?x=1 leads to /a.html?x=1.
constexpr char settings[] = R"(
daemon off; master_process off; pid PLACE/pid; error_log PLACE/errors;
load_module "SERVER/usr/lib/nginx/modules/ngx_http_echo_module.so";
events { worker_connections 200; }
http {
  types { text/html html htm; text/css css; image/gif gif; image/png png; text/plain txt;
          application/javascript js; application/pdf pdf; }
  default_type application/octet-stream;
  log_format asked '$request_method\t$request_uri\t$status\t$http_user_agent\t$http_qvabr50\t$http_cookie\t$http_referer\t$http_update_login\t$remote_user\t';
  access_log PLACE/asked asked;
  client_body_temp_path PLACE/temporary; proxy_temp_path PLACE/temporary;
  fastcgi_temp_path PLACE/temporary; uwsgi_temp_path PLACE/temporary;
  scgi_temp_path PLACE/temporary;
  server {
    listen 127.0.0.1:PLAIN_PORT;
    listen 127.0.0.1:SECURE_PORT ssl;
    ssl_certificate "SERVER/server.pem"; ssl_certificate_key "SERVER/server.key";
    root PLACE/files;
    location / { }
    location ~ ^/moved/(.*)$ { return 302 /$1$is_args$args; }
    location /hang { default_type text/html; echo_sleep 60; echo late; }
    location /form { default_type text/html; echo_read_request_body; echo "<p id=sent>$request_body</p>"; }
    location /secret/ { auth_basic "Küche"; auth_basic_user_file PLACE/users; }
    location /download/ { add_header Content-Disposition attachment; }
    location /slow/ { add_header Content-Disposition attachment; limit_rate 50k; }
    location ~ ^/cookie/(.*)$ { default_type text/html; add_header Set-Cookie "$1; path=/"; echo set; }
  }
}
)";

// The search goes on behind the inserted text, so a replacement that contains the searched word
// isn't replaced again.
void replaceAll(std::string& text, const std::string& what, const std::string& with) {
  for (std::size_t at = 0; (at = text.find(what, at)) != std::string::npos; at += with.size())
    text.replace(at, what.size(), with);
}

[[noreturn]] void giveUp(const std::string& reason) {
  std::cerr << "The web server of this test doesn't run: " << reason << std::endl;
  std::exit(1);
}

// With -e the script ends at the first command that fails, and its text becomes the message.
void run(const std::string& script) {
  int status = 1;
  const pid_t process = startProgram({"bash", "-ec", script});
  if (waitpid(process, &status, 0) != process || status != 0) giveUp(script);
}

}  // namespace

// False: another program has taken one of the ports meanwhile.
static bool isReady(pid_t process, const std::string& folder) {
  constexpr int longest = 3000;
  for (int tries = 0; tries < longest; ++tries) {
    if (std::filesystem::exists(folder + "/pid")) return true;  // written once it listens
    // Also collects the ended process, so that nothing is left of it when the constructor tries
    // again.
    if (waitpid(process, nullptr, WNOHANG) == process) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  return false;
}

WebServer::WebServer() {
  std::filesystem::create_directories(folder_ + "/files");
  std::filesystem::create_directories(folder_ + "/temporary");
  std::ofstream(folder_ + "/users") << "anne:{PLAIN}sesame\n";
  run("'" UNPACK "' '" SERVER_FOLDER "'");
  constexpr int mostStarts = 5;
  // freePort() can only tell that a port is free at that moment; another program may take it
  // before nginx does. Each try therefore picks new ports and fills in a fresh copy of the
  // template.
  for (int starts = 0; starts < mostStarts; ++starts) {
    port_ = freePort();
    securePort_ = freePort();
    std::string text = settings;
    replaceAll(text, "PLACE", folder_);
    replaceAll(text, "SERVER/", SERVER_FOLDER "/");
    replaceAll(text, "PLAIN_PORT", std::to_string(port_));
    replaceAll(text, "SECURE_PORT", std::to_string(securePort_));
    std::ofstream(folder_ + "/settings") << text;
    // setpriv replaces itself with nginx, so process_ is the number of nginx itself, which the
    // kernel kills when the test ends.
    process_ =
        startProgram({"setpriv", "--pdeathsig", "KILL", SERVER_FOLDER "/usr/sbin/nginx", "-p",
                      folder_, "-e", folder_ + "/errors", "-c", folder_ + "/settings"});
    if (isReady(process_, folder_)) return;
  }
  std::stringstream errors;
  errors << std::ifstream(folder_ + "/errors").rdbuf();
  giveUp(errors.str());
}

WebServer::~WebServer() {
  if (process_ > 0) {
    ::kill(process_, SIGKILL);
    // Waits for the end, so that nginx no longer writes to the folder while it is removed.
    waitpid(process_, nullptr, 0);
  }
  ScratchFolder::remove(folder_);
}

// May be called while the server runs, since nginx looks for the file at each request.
void WebServer::write(const std::string& name, const std::string& content) const {
  const std::filesystem::path path = folder_ + "/files/" + name;
  std::filesystem::create_directories(path.parent_path());
  std::ofstream(path, std::ios::binary) << content;
}

void WebServer::joinWeb() const {
  const std::string place = "127.0.0.1:" + std::to_string(port_);
  platform::setHostVariable("QUORVANTA_HOSTS", place + ":" + place);
}

std::string WebServer::address(const std::string& path) const {
  return "http://127.0.0.1:" + std::to_string(port_) + path;
}
std::string WebServer::authorityFile() { return SERVER_FOLDER "/authority.pem"; }
std::string WebServer::secureAddress(const std::string& path) const {
  return "https://localhost:" + std::to_string(securePort_) + path;
}

// Makes a certificate store without a password in the home folder and adds the test's authority.
// "C,," trusts it for TLS servers only, not for mail or signed code. HOME must already be the one
// that the program under test will use.
void WebServer::trustAuthority() const {
  run("store=\"$HOME/.pki/nssdb\"; mkdir -p \"$store\"; tool='" SERVER_FOLDER
      "/usr/bin/certutil'; \"$tool\" -d sql:\"$store\" -N --empty-password; "
      "\"$tool\" -d sql:\"$store\" -A -t C,, -n 'Test Authority' -i '" +
      authorityFile() + "'");
}

// Parses the log anew at each call. nginx writes a line when a request ends, so one that still
// runs is missing, and it logs "-" for an absent value. It escapes tabs within values, so they
// can't shift the fields.
std::vector<WebServer::Request> WebServer::requests() const {
  std::vector<Request> all;
  std::ifstream log(folder_ + "/asked");
  for (std::string line; std::getline(log, line);) {
    std::istringstream fields(line);
    std::string status;
    Request request;
    std::getline(fields, request.method, '\t');
    std::getline(fields, request.path, '\t');
    std::getline(fields, status, '\t');
    std::getline(fields, request.agent, '\t');
    std::getline(fields, request.clientHeader, '\t');
    std::getline(fields, request.cookies, '\t');
    std::getline(fields, request.referer, '\t');
    std::getline(fields, request.login, '\t');
    std::getline(fields, request.user, '\t');
    request.status = std::atoi(status.c_str());
    all.push_back(std::move(request));
  }
  return all;
}

// Compares the whole address as it was sent, with its query: "/a" doesn't match a request for
// "/a?x=1".
bool WebServer::wasAsked(const std::string& path) const {
  return std::ranges::any_of(requests(),
                             [&](const Request& request) { return request.path == path; });
}
