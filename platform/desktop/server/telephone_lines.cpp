#include "platform/desktop/server/telephone_lines.h"

#include <random>

#include "platform/desktop/server/desktop.h"
#include "platform/desktop/wire.h"

namespace platform {
namespace {

constexpr std::size_t keptCalls = 1000;
constexpr std::uint32_t mostSteps = 1000;
constexpr std::uint32_t remoteDisconnection = 629;
constexpr std::uint32_t numberRange = 0xFFFF;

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

std::uint32_t TelephoneLines::dial(ProgramNumber caller, WireReader& request) {
  Connection connection{
      .owner = caller, .call = readCall(request), .ahead = {}, .untold = {}, .waiting = {}};
  const Call& call = connection.call;
  const std::string script(request.getText());
  const auto outcomes = readOutcomes(request);
  const bool inUse = std::ranges::any_of(connections_, [&](const auto& other) {
    return !other.second.gone && other.second.call.device == call.device;
  });
  if (!request.ok() || outcomes.empty() || inUse) return 0;

  const std::size_t earlier = callsOfScript_[script]++;
  const auto& steps = outcomes[std::min(earlier, outcomes.size() - 1)];
  connection.ahead.assign(steps.begin(), steps.end());
  calls_.push_back(call);
  if (calls_.size() > keptCalls) calls_.pop_front();
  const std::uint32_t number = ++lastNumber_;
  connections_.emplace(number, std::move(connection));
  planStep(number);
  return number;
}

void TelephoneLines::bringBack(ProgramNumber caller, WireReader& request) {
  const auto number = request.get<std::uint32_t>();
  Connection connection{
      .owner = caller, .call = readCall(request), .ahead = {}, .untold = {}, .waiting = {}};
  connection.state = lineConnected;
  connection.connectedAt = Clock::now() - std::chrono::milliseconds(request.get<std::uint32_t>());
  connection.trafficBefore = hostTraffic();
  if (request.ok()) connections_.emplace(number, std::move(connection));
}

void TelephoneLines::planStep(std::uint32_t number) {
  const Connection& connection = connections_.at(number);
  if (connection.ahead.empty()) return;
  desktop_.later(std::chrono::milliseconds(connection.ahead.front().delay),
                 [this, number] { takeStep(number); });
}

void TelephoneLines::takeStep(std::uint32_t number) {
  const auto found = connections_.find(number);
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
  return place->second.untold.empty() ? connections_.erase(place) : std::next(place);
}

void TelephoneLines::tell(Connection& connection) {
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
  const HostTraffic traffic = hostTraffic();
  for (const auto& [number, connection] : connections_) {
    if (connection.gone) continue;
    answer.put(number)
        .put(connection.call.entry)
        .put(connection.call.deviceType)
        .put(connection.call.device)
        .put(connection.state)
        .put(connection.error);
    if (connection.state != lineConnected) {
      answer.put(std::uint32_t(0)).put(std::uint32_t(0)).put(std::uint32_t(0));
      continue;
    }
    const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() -
                                                                            connection.connectedAt);
    answer.put(static_cast<std::uint32_t>(time.count()))
        .put(traffic.sent - connection.trafficBefore.sent)
        .put(traffic.received - connection.trafficBefore.received);
  }
  return answer.take();
}

std::string TelephoneLines::listCalls() const {
  WireWriter answer;
  for (const Call& call : calls_) {
    answer.put(call.entry).put(call.device).put(call.number).put(call.user).put(call.password);
  }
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
    case LineRequest::nextStep: {
      const auto found = connections_.find(request.get<std::uint32_t>());
      if (found == connections_.end() || found->second.owner != caller) break;
      Connection& connection = found->second;
      if (connection.untold.empty() && connection.ended()) break;
      connection.waiting = std::move(reply);
      tell(connection);
      if (connection.gone && connection.untold.empty()) connections_.erase(found);
      break;
    }
    case LineRequest::hangUp: {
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
    case LineRequest::bringBack:
      bringBack(caller, request);
      reply({});
      break;
    case LineRequest::drop:
      dropAll();
      reply({});
      break;
    default:
      break;
  }
}

void TelephoneLines::programGone(ProgramNumber program) {
  std::erase_if(connections_, [program](const auto& each) { return each.second.owner == program; });
}

}  // namespace platform
