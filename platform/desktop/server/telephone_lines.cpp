/*
 * Plays dial-up calls from scripts, runs others through a program for a real line, and tells the
 * dialing program each step. Steps come from takeStep on a timer or from takeReport, collect in
 * untold, and tell hands out one for each nextStep that waits. Once a connection stands, the next
 * step or report is its end, and cut takes it away. Callbacks carry just the number and look the
 * connection up anew, since it may have been hung up meanwhile.
 */
#include "platform/desktop/server/telephone_lines.h"

#include <random>

#include "platform/desktop/server/desktop.h"
#include "platform/desktop/wire.h"

namespace platform {
namespace {

constexpr std::size_t keptCalls = 1000;
// Bounds both the outcomes of a script and the steps kept of each, whatever count a request
// claims.
constexpr std::uint32_t mostSteps = 1000;
constexpr std::uint32_t remoteDisconnection = 629;
constexpr std::uint32_t hardwareFailure = 630;
// The start is drawn from 0 to 65534 and raised before use, so 0 is left for a dial that failed.
constexpr std::uint32_t numberRange = 0xFFFF;

// Each outcome is a count followed by that many steps, up to the end of the request: 2, A, B, 1, C
// gives {A, B} and {C}. The inner loop asks request.ok() too, so a large count in a short request
// doesn't go on adding steps.
std::vector<std::vector<LineStep>> readOutcomes(WireReader& request) {
  std::vector<std::vector<LineStep>> outcomes;
  while (request.ok() && !request.atEnd() && outcomes.size() < mostSteps) {
    const auto count = request.get<std::uint32_t>();
    auto& steps = outcomes.emplace_back();
    for (std::uint32_t i = 0; i < count && i < mostSteps && request.ok(); ++i) {
      LineStep& step = steps.emplace_back();
      step.delay = request.get<std::uint32_t>();
      step.state = request.get<std::uint32_t>();
      step.error = request.get<std::uint32_t>();
      step.extendedError = request.get<std::uint32_t>();
    }
  }
  return outcomes;
}

const ServiceEntry entry(Service::telephony,
                         [](Desktop& desktop) -> std::unique_ptr<DesktopService> {
                           return std::make_unique<TelephoneLines>(desktop);
                         });

}  // namespace

// Numbers of the last desktop's connections must not lead to new ones.
TelephoneLines::TelephoneLines(Desktop& desktop)
    : desktop_(desktop), lastNumber_(std::random_device()() % numberRange) {}

TelephoneLines::Call TelephoneLines::readCall(WireReader& request) {
  Call call;
  for (std::string* text :
       {&call.entry, &call.deviceType, &call.device, &call.number, &call.user, &call.password}) {
    *text = request.getText();
  }
  return call;
}

// A dial that failed still occupies its device until it is hung up or its program ends. A
// connection that is gone doesn't, even if it has steps left to tell.
bool TelephoneLines::isInUse(const std::string& device) const {
  return std::ranges::any_of(connections_, [&](const auto& other) {
    return !other.second.gone && other.second.call.device == device;
  });
}

std::uint32_t TelephoneLines::add(Connection connection) {
  calls_.push_back(connection.call);
  if (calls_.size() > keptCalls) calls_.pop_front();
  const std::uint32_t number = ++lastNumber_;
  connections_.emplace(number, std::move(connection));
  return number;
}

std::uint32_t TelephoneLines::dial(ProgramNumber caller, WireReader& request) {
  Connection connection{
      .owner = caller, .call = readCall(request), .ahead = {}, .untold = {}, .waiting = {}};
  const std::string script(request.getText());
  const auto outcomes = readOutcomes(request);
  // A busy device gives 0, which call sends as the answer; a damaged request gives 0 too, but gets
  // no answer. Neither uses up an outcome of the script.
  if (!request.ok() || outcomes.empty() || isInUse(connection.call.device)) return 0;

  // Each dial with the same script plays its next outcome, and the last one repeats: with two
  // outcomes, dials 1, 2 and 3 take the indexes 0, 1 and 1.
  const std::size_t earlier = callsOfScript_[script]++;
  const auto& steps = outcomes[std::min(earlier, outcomes.size() - 1)];
  connection.ahead.assign(steps.begin(), steps.end());
  const std::uint32_t number = add(std::move(connection));
  planStep(number);
  return number;
}

// --- Real lines ---

std::uint32_t TelephoneLines::callOut(ProgramNumber caller, WireReader& request) {
  Connection connection{
      .owner = caller, .call = readCall(request), .ahead = {}, .untold = {}, .waiting = {}};
  connection.order = request.getText();
  if (!request.ok() || isInUse(connection.call.device)) return 0;
  const std::uint32_t number = add(std::move(connection));
  startProgram(number);
  return number;
}

// The last call may still be leaving the line; this one then waits for that.
void TelephoneLines::startProgram(std::uint32_t number) {
  Connection& connection = connections_.at(number);
  const std::string& device = connection.call.device;
  if (heldDevices_.contains(device)) return;
  // ended carries a copy of the device, because the connection may be erased by the time the
  // program ends.
  connection.program = LineProgram::start(
      desktop_, connection.order,
      {.report = [this, number](const LineReport& report) { takeReport(number, report); },
       .ended = [this, number, device] { programEnded(number, device); }});
  if (connection.program) {
    // Held until programEnded, which may come later than the end of the connection. takeReport
    // fills in the interface.
    heldDevices_.emplace(device, "");
  } else {
    takeReport(number, {.state = 0, .error = hardwareFailure});
  }
}

void TelephoneLines::takeReport(std::uint32_t number, const LineReport& report) {
  const auto found = connections_.find(number);
  if (found == connections_.end() || found->second.gone) return;
  Connection& connection = found->second;
  if (connection.state == lineConnected) {  // only its end can follow
    cut(found);
    return;
  }
  connection.state = report.state;
  connection.error = report.error;
  connection.line = report;
  if (const auto held = heldDevices_.find(connection.call.device); held != heldDevices_.end())
    held->second = report.interface;
  if (report.state == lineConnected) {
    connection.connectedAt = Clock::now();
    connection.trafficBefore = hostTraffic(report.interface);
  }
  connection.untold.push_back({0, report.state, report.error, 0});
  tell(connection);
}

void TelephoneLines::programEnded(std::uint32_t number, const std::string& device) {
  // This comes first, so that takeReport finds no entry to write an interface into and
  // startProgram below finds the device free.
  heldDevices_.erase(device);
  const auto ended = connections_.find(number);
  // If an error is set, the failure has been passed on already. With 0, takeReport makes a dial
  // fail with hardwareFailure and cuts a connection that stood.
  if (ended != connections_.end() && ended->second.error == 0) {  // without a word
    takeReport(number, {.state = ended->second.state, .error = hardwareFailure});
  }
  // Looks for a call from callOut that found the device held: it has an order but no program yet.
  const auto next = std::ranges::find_if(connections_, [&](const auto& each) {
    return each.second.call.device == device && !each.second.order.empty() &&
           !each.second.program && !each.second.gone && !each.second.ended();
  });
  if (next != connections_.end()) startProgram(next->first);
}

// --- Steps ---

void TelephoneLines::bringBack(ProgramNumber caller, WireReader& request) {
  const auto number = request.get<std::uint32_t>();
  Connection connection{
      .owner = caller, .call = readCall(request), .ahead = {}, .untold = {}, .waiting = {}};
  connection.state = lineConnected;
  // Set back by the time it had stood, so that listAll counts on: brought back with 90000 ms, it
  // shows 95000 five seconds later.
  connection.connectedAt = Clock::now() - std::chrono::milliseconds(request.get<std::uint32_t>());
  connection.trafficBefore = hostTraffic();
  if (request.ok()) connections_.emplace(number, std::move(connection));
}

void TelephoneLines::planStep(std::uint32_t number) {
  const Connection& connection = connections_.at(number);
  if (connection.ahead.empty()) return;
  // The delay runs before its step, so the step after lineConnected says how long the connection
  // stands: with delays of 500 and 2000 it stands from 500 ms to 2500 ms.
  desktop_.later(std::chrono::milliseconds(connection.ahead.front().delay),
                 [this, number] { takeStep(number); });
}

void TelephoneLines::takeStep(std::uint32_t number) {
  const auto found = connections_.find(number);
  // The timer still comes after a hang-up, or after dropAll has cleared the steps, and then finds
  // nothing to do.
  if (found == connections_.end() || found->second.ahead.empty()) return;
  Connection& connection = found->second;
  const LineStep step = connection.ahead.front();
  connection.ahead.pop_front();
  if (connection.state == lineConnected) {  // only its end can follow
    cut(found);
    return;
  }
  connection.state = step.state;
  connection.error = step.error;
  if (step.state == lineConnected) {
    connection.connectedAt = Clock::now();
    connection.trafficBefore = hostTraffic();
  }
  connection.untold.push_back(step);
  tell(connection);
  if (!step.error) planStep(number);
}

// Whoever dialed still hears that it stood, however short.
TelephoneLines::Connections::iterator TelephoneLines::cut(Connections::iterator place) {
  place->second.gone = true;
  place->second.program.reset();
  // Erased at once only when all is told; otherwise nextStep erases it after the last step.
  // dropAll goes on from the returned place.
  return place->second.untold.empty() ? connections_.erase(place) : std::next(place);
}

void TelephoneLines::tell(Connection& connection) {
  // A step may come before the request for it or after; whichever is second gets the answer sent.
  if (!connection.waiting || connection.untold.empty()) return;
  const LineStep step = connection.untold.front();
  connection.untold.pop_front();
  const Reply reply = *std::exchange(connection.waiting, std::nullopt);
  reply(WireWriter().put(step.state).put(step.error).put(step.extendedError).bytes());
}

// Who still dials is told; a connection that stood is simply gone.
void TelephoneLines::dropAll() {
  for (auto place = connections_.begin(); place != connections_.end();) {
    Connection& connection = place->second;
    if (connection.state == lineConnected) {
      place = cut(place);
      continue;
    }
    ++place;
    if (connection.ended()) continue;
    connection.ahead.clear();
    connection.error = remoteDisconnection;
    connection.untold.push_back({0, connection.state, connection.error, 0});
    tell(connection);
  }
}

std::string TelephoneLines::listAll() const {
  WireWriter answer;
  for (const auto& [number, connection] : connections_) {
    if (connection.gone) continue;
    const bool stands = connection.state == lineConnected;
    const auto time = stands ? std::chrono::duration_cast<std::chrono::milliseconds>(
                                   Clock::now() - connection.connectedAt)
                             : std::chrono::milliseconds(0);
    const LineReport& line = connection.line;
    // Without a standing connection traffic is before itself, and both differences come out as 0.
    const HostTraffic before = connection.trafficBefore,
                      traffic = stands ? hostTraffic(line.interface) : before;
    answer.put(number)
        .put(connection.call.entry)
        .put(connection.call.deviceType)
        .put(connection.call.device)
        .put(connection.state)
        .put(connection.error)
        .put(static_cast<std::uint32_t>(time.count()))
        .put(traffic.sent - before.sent)
        .put(traffic.received - before.received)
        .put(line.speed)
        .put(line.interface)
        .put(line.address)
        .put(line.server);
  }
  return answer.take();
}

// Includes calls that failed or ended, but not those refused for a busy device; oldest first, at
// most keptCalls.
std::string TelephoneLines::listCalls() const {
  WireWriter answer;
  for (const Call& call : calls_) {
    answer.put(call.entry).put(call.device).put(call.number).put(call.user).put(call.password);
  }
  return answer.take();
}

std::string TelephoneLines::listInterfaces() const {
  WireWriter answer;
  for (const auto& [device, interface] : heldDevices_) answer.put(interface);
  return answer.take();
}

void TelephoneLines::call(ProgramNumber caller, std::string_view bytes, Reply reply) {
  WireReader request(bytes);
  switch (request.get<LineRequest>()) {
    case LineRequest::dial: {
      const std::uint32_t number = dial(caller, request);
      if (request.ok()) reply(WireWriter().put(number).bytes());
      break;
    }
    case LineRequest::call: {
      const std::uint32_t number = callOut(caller, request);
      if (request.ok()) reply(WireWriter().put(number).bytes());
      break;
    }
    case LineRequest::nextStep: {
      const auto found = connections_.find(request.get<std::uint32_t>());
      if (found == connections_.end() || found->second.owner != caller) break;
      Connection& connection = found->second;
      // Nothing more will come, so the reply is dropped and the caller refused instead of waiting
      // for good.
      if (connection.untold.empty() && connection.ended()) break;
      connection.waiting = std::move(reply);
      tell(connection);
      if (connection.gone && connection.untold.empty()) connections_.erase(found);
      break;
    }
    case LineRequest::hangUp: {
      // Taking it out ends it together with its program and drops a nextStep that still waits. The
      // answer is false for an unknown number and for a connection already cut.
      const auto connection = connections_.extract(request.get<std::uint32_t>());
      reply(WireWriter().put(connection && !connection.mapped().gone).bytes());
      break;
    }
    case LineRequest::list:
      reply(listAll());
      break;
    case LineRequest::calls:
      reply(listCalls());
      break;
    case LineRequest::interfaces:
      reply(listInterfaces());
      break;
    case LineRequest::drop:
      dropAll();
      reply({});
      break;
    default:
      break;
  }
}

void TelephoneLines::notice(ProgramNumber caller, std::string_view bytes) {
  WireReader notice(bytes);
  if (notice.get<LineRequest>() == LineRequest::bringBack) bringBack(caller, notice);
}

void TelephoneLines::programGone(ProgramNumber program) {
  // calls_ and callsOfScript_ stay, so the next program that dials the same script goes on with
  // its next outcome.
  std::erase_if(connections_, [program](const auto& each) { return each.second.owner == program; });
}

}  // namespace platform
