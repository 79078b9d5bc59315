#include "platform/telephony/lines.h"

#include <span>

#include "platform/desktop/channel.h"
#include "platform/desktop/wire.h"
#include "platform/kernel/profile.h"
#include "platform/kernel/system.h"
#include "platform/protection/protection.h"
#include "platform/telephony/line_file.h"
#include "platform/telephony/ras.h"

namespace platform {
namespace {

constexpr LineStep dialing[] = {
    {100, RASCS_OpenPort, 0, 0}, {50, RASCS_PortOpened, 0, 0}, {50, RASCS_ConnectDevice, 0, 0}};
constexpr LineStep answered[] = {{2500, RASCS_DeviceConnected, 0, 0},
                                 {50, RASCS_AllDevicesConnected, 0, 0},
                                 {50, RASCS_Authenticate, 0, 0}};
constexpr LineStep accepted[] = {
    {600, RASCS_AuthProject, 0, 0}, {100, RASCS_Authenticated, 0, 0}, {100, RASCS_Connected, 0, 0}};

// How far a call comes, and the error that ends it.
struct Outcome {
  const char* name;
  bool isAnswered;
  LineStep end;
};
constexpr Outcome failures[] = {
    {"busy", false, {2500, RASCS_ConnectDevice, ERROR_LINE_BUSY, 0}},
    {"no answer", false, {20000, RASCS_ConnectDevice, ERROR_NO_ANSWER, 0}},
    {"no carrier", false, {15000, RASCS_ConnectDevice, ERROR_NO_CARRIER, 0}},
    {"no dial tone", false, {500, RASCS_ConnectDevice, ERROR_NO_DIALTONE, 0}},
    {"voice answer", false, {8000, RASCS_ConnectDevice, ERROR_VOICE_ANSWER, 0}},
    {"login refused", true, {800, RASCS_Authenticate, ERROR_AUTHENTICATION_FAILURE, 0}},
    {"no response", true, {20000, RASCS_Authenticate, ERROR_PPP_TIMEOUT, 0}},
};

std::string trimmed(const std::string& text) {
  const auto first = text.find_first_not_of(" \t\r");
  if (first == std::string::npos) return {};
  return text.substr(first, text.find_last_not_of(" \t\r") - first + 1);
}

std::string digitsOf(const std::string& text) {
  std::string digits;
  for (const char character : text)
    if (character >= '0' && character <= '9') digits += character;
  return digits;
}

void add(std::vector<LineStep>& steps, std::span<const LineStep> more) {
  steps.insert(steps.end(), more.begin(), more.end());
}

// "2:500 3:1500 5:200:691"
std::vector<LineStep> ownSteps(const std::string& text) {
  std::vector<LineStep> steps;
  std::size_t position = 0;
  while ((position = text.find_first_not_of(' ', position)) != std::string::npos) {
    const std::size_t end = std::min(text.find(' ', position), text.size());
    std::array<unsigned, 4> fields{};
    const std::string step = text.substr(position, end - position);
    std::sscanf(step.c_str(), "%u:%u:%u:%u", &fields[0], &fields[1], &fields[2], &fields[3]);
    steps.push_back({fields[1], fields[0], fields[2], fields[3]});
    position = end;
  }
  return steps;
}

std::vector<LineStep> stepsOf(const std::string& outcome) {
  if (!outcome.empty() && outcome[0] >= '0' && outcome[0] <= '9') return ownSteps(outcome);
  std::vector<LineStep> steps;
  add(steps, dialing);
  for (const Outcome& failure : failures) {
    if (_stricmp(outcome.c_str(), failure.name) != 0) continue;
    if (failure.isAnswered) add(steps, answered);
    steps.push_back(failure.end);
    return steps;
  }
  add(steps, answered);
  add(steps, accepted);
  unsigned seconds = 0;
  if (std::sscanf(outcome.c_str(), "drops %u", &seconds) == 1) {
    steps.push_back({seconds * 1000, RASCS_Disconnected, 0, 0});
  }
  return steps;
}

}  // namespace

std::vector<std::pair<std::string, std::string>> lineFileSection(const char* section) {
  std::vector<std::pair<std::string, std::string>> entries;
  std::string block(0x8000, '\0');
  block.resize(
      GetPrivateProfileSection(section, block.data(), static_cast<DWORD>(block.size()), lineFile));
  for (std::size_t start = 0; start < block.size();) {
    const std::size_t end = std::min(block.find('\0', start), block.size());
    const std::string line = trimmed(block.substr(start, end - start));
    const auto equals = line.find('=');
    if (!line.empty() && line[0] != ';' && equals != std::string::npos) {
      entries.emplace_back(trimmed(line.substr(0, equals)), trimmed(line.substr(equals + 1)));
    }
    start = end + 1;
  }
  return entries;
}

std::vector<std::string> commaParts(const std::string& text) {
  std::vector<std::string> parts;
  for (std::size_t start = 0; start <= text.size();) {
    const std::size_t end = std::min(text.find(',', start), text.size());
    parts.push_back(trimmed(text.substr(start, end - start)));
    start = end + 1;
  }
  return parts;
}

LineScript lineScriptFor(const std::string& dialedNumber) {
  const std::string dialed = digitsOf(dialedNumber);
  std::string number;
  std::string outcomes = "connected";
  for (const auto& [name, value] : lineFileSection("Numbers")) {
    const std::string digits = digitsOf(name);
    const bool isForAll = name == "*" && number.empty();
    if (isForAll ||
        (!digits.empty() && dialed.ends_with(digits) && digits.size() > number.size())) {
      number = digits;
      outcomes = value;
    }
  }
  const UINT pace = GetPrivateProfileInt("Options", "Pace", 100, lineFile);
  LineScript script{number + '=' + outcomes, {}};
  for (const std::string& outcome : commaParts(outcomes)) {
    for (LineStep& step : script.outcomes.emplace_back(stepsOf(outcome))) {
      // How long a connection stands isn't a matter of patience.
      if (step.state != RASCS_Disconnected) {
        step.delay = static_cast<std::uint32_t>(std::uint64_t(step.delay) * pace / 100);
      }
    }
  }
  return script;
}

void setLine(const std::string& number, const std::string& outcomes) {
  const std::string key = number == "*" ? number : digitsOf(number);
  WritePrivateProfileString("Numbers", key.c_str(), outcomes.c_str(), lineFile);
}

void setLinePace(int percent) {
  WritePrivateProfileString("Options", "Pace", std::to_string(percent).c_str(), lineFile);
}

std::vector<DialedCall> dialedCalls() {
  const CallResult result = Channel::instance().call(desktopProgram, Service::telephony,
                                                     WireWriter().put(LineRequest::calls).bytes());
  std::vector<DialedCall> calls;
  WireReader reader(result.data);
  while (result && reader.ok() && !reader.atEnd()) {
    DialedCall& call = calls.emplace_back();
    for (std::string* text : {&call.entry, &call.deviceName, &call.number, &call.user}) {
      *text = reader.getText();
    }
    call.password = revealSecret(std::string(reader.getText())).value_or("");
  }
  return calls;
}

void dropLines() {
  Channel::instance().call(desktopProgram, Service::telephony,
                           WireWriter().put(LineRequest::drop).bytes());
}

}  // namespace platform
