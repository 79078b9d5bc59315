#include "platform/telephony/line/line_call.h"

#include "platform/protection/protection.h"
#include "platform/telephony/ras.h"

namespace platform {
namespace {

using std::chrono::milliseconds;
using std::chrono::seconds;

constexpr auto look = milliseconds(500);
constexpr auto quickLook = milliseconds(50);
constexpr auto goodByePatience = milliseconds(1500);
constexpr auto lastWordsPatience = seconds(2);
constexpr auto endPatience = seconds(10);  // it waits for the host's scripts
constexpr auto scriptPatience = seconds(30);
constexpr auto answerPatience = seconds(90);  // of one that takes part, but never comes to an end
constexpr auto portPatience = seconds(5);
constexpr auto repairPatience = seconds(3);

}  // namespace

void LineCall::run() {
  if (const DWORD error = reach()) {
    report(report_.state, error);
  } else {
    hold();
  }
  release();
}

// --- Reaching the provider ---

DWORD LineCall::reach() {
  report(RASCS_OpenPort);
  if (const DWORD error = PppProgram::check(order_.isDsl)) return error;
  if (const DWORD error = order_.isDsl ? findCard() : reachByModem()) return error;
  if (order_.isDsl) {
    report(RASCS_PortOpened);
    report(RASCS_ConnectDevice);
  }
  return connect();
}

// The speed is that of the way to the DSL modem, which keeps its own to itself.
DWORD LineCall::findCard() {
  constexpr char noCable[] = "0\n";
  constexpr int megabit = 1'000'000, mostMegabits = 4000;  // of what a record can hold
  const bool isName = !order_.port.empty() && order_.port.find('/') == order_.port.npos;
  const std::string card = "/sys/class/net/" + order_.port;
  if (!isName || ::access(card.c_str(), F_OK) != 0) return ERROR_PORT_NOT_FOUND;
  const auto carrier = readHostFile(card + "/carrier");  // unreadable while the card is off
  if (!carrier) return ERROR_DEVICE_NOT_READY;
  if (*carrier == noCable) return ERROR_NO_CARRIER;
  const int megabits = std::atoi(readHostFile(card + "/speed").value_or("").c_str());
  report_.speed = static_cast<DWORD>(std::clamp(megabits, 0, mostMegabits)) * megabit;
  return 0;
}

// The call before may still be leaving it, when the desktop that made it has died.
DWORD LineCall::openPort() {
  const auto end = Clock::now() + portPatience;
  DWORD error;
  while ((error = port_.open(order_.port, order_.modem.speed)) == ERROR_PORT_NOT_AVAILABLE &&
         Clock::now() < end && !isStopped()) {
    std::this_thread::sleep_for(quickLook);
  }
  return error == ERROR_ACCESS_DENIED ? ERROR_RASMAN_CANNOT_INITIALIZE : error;
}

DWORD LineCall::reachByModem() {
  port_.stopAt(stop_);
  if (const DWORD error = openPort()) return error;
  report(RASCS_PortOpened);
  if (const DWORD error = modem_.prepare(order_.modem)) return error;
  report(RASCS_ConnectDevice);
  if (const DWORD error = modem_.dial(order_.number)) return error;
  report_.speed = modem_.speed() ? modem_.speed() : order_.modem.speed;
  report(RASCS_DeviceConnected);
  report(RASCS_AllDevicesConnected);
  return 0;
}

DWORD LineCall::connect() {
  const auto password = revealSecret(order_.password);
  if (!password) return ERROR_AUTHENTICATION_FAILURE;
  if (const DWORD error = ppp_.start(order_, *password)) return error;
  lastNews_ = Clock::now();
  if (!order_.isDsl) bridge_.emplace(port_, ppp_, modem_.takeRest());
  while (!ppp_.hasEnded()) {
    serve(addressedAt_ ? quickLook : look);
    if (isStopped()) return ERROR_USER_DISCONNECTION;
    if (isLost()) return whyLost();
    if (Clock::now() > lastNews_ + answerPatience) return ERROR_PPP_TIMEOUT;
    reportProgress();
    if (report_.state == RASCS_Connected) return 0;
  }
  return ppp_.error();
}

// Many providers hang up as soon as they have refused somebody; pppd may still be reading that.
DWORD LineCall::whyLost() {
  const auto end = Clock::now() + lastWordsPatience;
  while (!ppp_.log.isRefused && !ppp_.hasEnded() && !isStopped() && Clock::now() < end)
    serve(quickLook);
  return ppp_.log.isRefused ? ERROR_AUTHENTICATION_FAILURE : ERROR_NO_CONNECTION;
}

void LineCall::reportProgress() {
  const PppLog& log = ppp_.log;
  const auto put = [](auto& field, const std::string& text) {
    field[text.copy(field, sizeof field - 1)] = '\0';
  };
  put(report_.interface, log.interface);
  const auto reach = [this](DWORD state, bool isReached) {
    if (isReached && report_.state < state) report(state);
  };
  reach(RASCS_DeviceConnected, log.hasLine);
  reach(RASCS_Authenticate, log.isNegotiating);
  reach(RASCS_Authenticated, log.isAccepted);
  if (log.server.empty()) return;
  if (!addressedAt_) addressedAt_ = Clock::now();
  // Who hears that it stands may use it at once.
  if (order_.isWayToInternet && !leadsToInternet() &&
      Clock::now() < *addressedAt_ + scriptPatience) {
    return;
  }
  put(report_.address, log.address);
  put(report_.server, log.server);
  report(RASCS_Connected);
}

// The host's script makes it the way there, last of all that it does.
bool LineCall::leadsToInternet() const {
  const std::string way = ppp_.log.interface + "\t00000000\t";
  return readHostFile("/proc/net/route").value_or("").find(way) != std::string::npos;
}

void LineCall::report(DWORD state, DWORD error) {
  report_.state = state;
  report_.error = error;
  tell_(report_);
}

// --- The connection and its end ---

bool LineCall::isStopped() const {
  pollfd file{stop_, POLLIN, 0};
  return ::poll(&file, 1, 0) > 0;
}

void LineCall::serve(milliseconds patience) {
  std::array<pollfd, 4> files{
      pollfd{ppp_.says.number(), POLLIN, 0}, {stop_, POLLIN, 0}, {-1, 0, 0}, {-1, 0, 0}};
  if (bridge_) std::ranges::copy(bridge_->waits(), files.begin() + 2);
  if (!ppp_.says) patience = std::min(patience, quickLook);  // it is ending
  ::poll(files.data(), files.size(), static_cast<int>(patience.count()));
  char text[512];
  const ssize_t count = ::read(ppp_.says.number(), text, sizeof text);
  if (count > 0 && ppp_.log.add({text, static_cast<std::size_t>(count)})) lastNews_ = Clock::now();
  if (count == 0) ppp_.says = Descriptor();
  if (bridge_) bridge_->move();
}

void LineCall::hold() {
  while (!ppp_.hasEnded() && !isStopped() && !isLost()) serve(look);
  report(RASCS_Disconnected, isStopped() ? ERROR_USER_DISCONNECTION : ERROR_NO_CONNECTION);
}

// The other side hears of it, if there still is one, and pppd gives back the former way to the
// internet.
void LineCall::release() {
  const auto begin = Clock::now();
  ppp_.end();
  while (!ppp_.hasEnded() && !isLost() && Clock::now() < begin + goodByePatience) serve(quickLook);
  bridge_.reset();
  ppp_.closeLine();
  if (port_.number() >= 0) modem_.hangUp();
  while (!ppp_.hasEnded() && Clock::now() < begin + endPatience) serve(quickLook);
  if (ppp_.wasKilled()) waitForRepair();
}

// Another call would take the name servers that are left for the host's own.
void LineCall::waitForRepair() const {
  const std::string former = "/etc/resolv.conf.pppd-backup." + ppp_.log.interface;
  const auto end = Clock::now() + repairPatience;
  while (::access(former.c_str(), F_OK) == 0 && Clock::now() < end)
    std::this_thread::sleep_for(quickLook);
}

}  // namespace platform
