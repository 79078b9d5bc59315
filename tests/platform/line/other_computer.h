// This computer's network and the provider's, for calls in a kernel of their own.
#pragma once

#include <netinet/in.h>

#include <functional>
#include <string>
#include <thread>
#include <vector>

#include "platform/telephony/ras.h"

namespace line_test {

bool waitFor(const std::function<bool()>& condition);

// A card by which the computer is on line anyway, what the package brings, and an account at the
// provider's.
void prepareNetwork(const std::string& user = "ann", const std::string& password = "secret 1");
void setAccount(const std::string& user, const std::string& password);
// The provider's side of a call. `check` is the way in which it asks for the password: "+chap".
std::vector<std::string> providerProgram(const char* check);

// The interface that leads to the internet, and the first name server.
std::string wayToInternet();
std::string nameServer();

// Serves one connection to a port at the provider's end of the line, whose process is given.
class ProviderService {
 public:
  ProviderService(pid_t provider, in_port_t port, std::function<void(int connection)> serve);
  ~ProviderService() { thread_.join(); }

 private:
  std::atomic<bool> listens_ = false;
  std::thread thread_;
};
inline constexpr char providerAddress[] = "10.9.0.1";
// So many bytes from there.
std::size_t fetch(pid_t provider, std::size_t size);

// The other end of a DSL line at the card "dsl", with servers behind it.
class DslExchange {
 public:
  DslExchange();
  ~DslExchange() { goesAway(); }
  DslExchange(const DslExchange&) = delete;
  DslExchange& operator=(const DslExchange&) = delete;
  void goesAway();
  pid_t provider() const { return process_; }

 private:
  pid_t process_ = 0;
};

// An entry "Home" for a device that is the only one.
void useModem(const std::string& port);
void useDslLine(const std::string& card);
DWORD call(HRASCONN& connection, const std::string& password = "secret 1");
bool stands(HRASCONN connection);

}  // namespace line_test
