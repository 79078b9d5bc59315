/*
 * Speaks to a modem in "AT" commands over a SerialPort: wakes it, sets it up, dials and hangs up.
 * A command goes out with a carriage return, and nextLine cuts the answers line by line out of
 * arrived_, the buffer the methods share. When no line comes, ended_ tells a stop or a lost port
 * from mere silence. What arrives behind the line that ends a call's dialing stays in arrived_,
 * where takeRest fetches it.
 */
#include "platform/telephony/modem/modem.h"

#include <sys/ioctl.h>

#include "platform/telephony/ras.h"

namespace platform {
namespace {

using std::chrono::milliseconds;
using std::chrono::seconds;

constexpr std::size_t longestLine = 256;
constexpr std::size_t longestName = 60;
constexpr auto shortPatience = milliseconds(1500);
constexpr auto wakePatience = milliseconds(2500);  // some come out of a sleep
constexpr auto commandPatience = seconds(5);
constexpr auto quiet = milliseconds(150);
constexpr int attemptsToWake = 3;
// From the last digit until the modems have found a common speed.
constexpr auto callPatience = seconds(75);
constexpr auto pausePatience = seconds(3);
constexpr auto digitPatience = seconds(1);  // by pulses
// A little more than the second of silence that modems usually demand around "+++".
constexpr auto escapeSilence = milliseconds(1100);

struct Word {
  const char* text;
  DWORD error;
};
// dial looks for these anywhere in a line, and 0 means that the call stands. A line "CARRIER
// 33600" matches none of them, so dial reads on after it.
constexpr Word callResults[] = {{"CONNECT", 0},
                                {"BUSY", ERROR_LINE_BUSY},
                                {"NO ANSWER", ERROR_NO_ANSWER},
                                {"NO CARRIER", ERROR_NO_CARRIER},
                                {"NO DIALTONE", ERROR_NO_DIALTONE},
                                {"NO DIAL TONE", ERROR_NO_DIALTONE},
                                {"VOICE", ERROR_VOICE_ANSWER},
                                {"BLACKLISTED", ERROR_FROM_DEVICE},
                                {"DELAYED", ERROR_FROM_DEVICE},
                                {"ERROR", ERROR_FROM_DEVICE}};

// The number ends at the first character that isn't a digit: "CONNECT 33600/ARQ" behind "CONNECT"
// gives 33600. 0 stands both for a missing word and for a word without a number.
DWORD numberBehind(const std::string& line, const char* word) {
  const auto place = line.find(word);
  return place == line.npos
             ? 0
             : static_cast<DWORD>(std::strtoul(line.c_str() + place + strlen(word), nullptr, 10));
}

// Tones unless the text begins with "P".
std::string dialCommand(const std::string& number) {
  const bool usesPulses = !number.empty() && (number[0] == 'P' || number[0] == 'p');
  std::string command = usesPulses ? "ATDP" : "ATDT";
  // "T9,14045551212" becomes "ATDT9,14045551212": the leading letter has chosen the command and
  // isn't in the list. A carriage return or semicolon is dropped too, so the text can't end the
  // command early. The second condition is needed because strchr finds a zero byte as well.
  for (const char character : number)
    if (std::strchr("0123456789ABCDabcd*#,!Ww@$", character) && character) command += character;
  return command;
}

std::chrono::seconds patienceFor(const std::string& command) {
  // "ATDT9,14045551212" has 17 characters and one pause, which makes 75 + 3 + 17 = 95 seconds. The
  // command's letters and the pauses count as digits too, so the estimate errs on the long side.
  const auto pauses = std::ranges::count_if(command, [](char c) { return std::strchr(",Ww@", c); });
  return callPatience + pauses * pausePatience + static_cast<long>(command.size()) * digitPatience;
}

// Of several lines the one that a person would know the modem by.
bool isName(const std::string& line) {
  const auto letters = std::ranges::count_if(
      line, [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); });
  // Three letters rule out bare numbers, such as a speed or a checksum, that a modem may give in
  // reply.
  return letters >= 3 && line.size() <= longestName &&
         std::ranges::all_of(line, [](char c) { return c >= ' ' && c <= '~'; });
}

}  // namespace

// --- Commands and answers ---

std::optional<std::string> Modem::nextLine(Clock::time_point end) {
  for (;;) {
    // Lines that have already arrived are handed out before the clock or the port is looked at,
    // even when the time is up.
    const auto lineEnd = arrived_.find_first_of("\r\n");
    if (lineEnd != arrived_.npos) {
      const std::string line = arrived_.substr(0, lineEnd);
      arrived_.erase(0, lineEnd + 1);
      // Of "\r\n" the first character ends the line and the second leaves an empty one, which is
      // skipped here.
      if (line.empty() || line.starts_with("AT")) continue;  // an echo
      return line;
    }
    if (arrived_.size() > longestLine) arrived_.clear();  // noise
    // Rounded up, so that a remainder of 0.4 ms still waits 1 ms instead of counting as none.
    const auto rest = std::chrono::ceil<milliseconds>(end - Clock::now());
    if (rest.count() <= 0) return std::nullopt;
    ended_ = port_.read(arrived_, rest);
    if (ended_ == SerialPort::Arrival::stopped || ended_ == SerialPort::Arrival::gone) {
      return std::nullopt;
    }
  }
}

Modem::Answer Modem::ask(const std::string& command, milliseconds patience) {
  if (!port_.write(command + '\r')) return Answer::gone;
  const auto end = Clock::now() + patience;
  while (const auto line = nextLine(end)) {
    // Lines that are neither word are passed over until the time is up. Looking for "ERROR"
    // anywhere also catches longer forms such as "+CME ERROR: 3".
    if (line->ends_with("OK")) return Answer::ok;
    if (line->find("ERROR") != line->npos) return Answer::refused;
  }
  if (ended_ == SerialPort::Arrival::stopped) return Answer::stopped;
  return ended_ == SerialPort::Arrival::gone ? Answer::gone : Answer::nothing;
}

// What never falls silent is no modem, and mustn't hold anybody up.
void Modem::skipLateAnswers() {
  const auto end = Clock::now() + shortPatience;
  // A silence of 150 ms counts as the end. Emptying the buffer on the way keeps it from growing.
  while (Clock::now() < end && port_.read(arrived_, quiet) == SerialPort::Arrival::bytes)
    arrived_.clear();
  arrived_.clear();
}

Modem::Answer Modem::wake() {
  Answer answer = Answer::nothing;
  // Silence alone is worth another try; a stop, a lost port or any answer ends the loop.
  for (int i = 0; i < attemptsToWake && answer == Answer::nothing; ++i) {
    if (i == attemptsToWake - 1) hangUp();  // of a program that died it may still hold a call
    answer = ask("AT", wakePatience);
  }
  if (answer == Answer::refused) answer = Answer::ok;  // one that answers is there
  // Several "AT" may have been sent by now. An "OK" that comes late would else be taken for the
  // answer to the next command.
  if (answer == Answer::ok) skipLateAnswers();
  return answer;
}

std::optional<std::string> Modem::name() {
  if (ask("AT", shortPatience) != Answer::ok) return std::nullopt;
  for (const char* const question : {"AT+GMM", "ATI3", "ATI4"}) {
    port_.write(std::string(question) + '\r');
    const auto end = Clock::now() + shortPatience;
    std::string name;
    // Reads on to the closing word even when a name is found, so that the remaining lines don't
    // pass for answers to the next question.
    while (const auto line = nextLine(end)) {
      if (line->ends_with("OK") || line->find("ERROR") != line->npos) break;
      const auto text = line->find_first_not_of(line->starts_with("+GMM:") ? "+GM: " : " ");
      if (name.empty() && text != line->npos && isName(line->substr(text)))
        name = line->substr(text);
    }
    if (!name.empty()) return name;
  }
  // It answered "AT" but gave no usable name. That differs from null, and searchModems still
  // counts it as a modem.
  return "";
}

DWORD Modem::prepare(const ModemSettings& settings) {
  const auto errorOf = [](Answer answer) -> DWORD {
    if (answer == Answer::stopped) return ERROR_USER_DISCONNECTION;
    return answer == Answer::gone ? ERROR_HARDWARE_FAILURE : ERROR_DEVICE_NOT_READY;
  };
  if (const Answer answer = wake(); answer != Answer::ok) return errorOf(answer);
  // 0 gives "M0", 2 gives "M1L2", and whatever is above 3 gives "M1L3".
  const std::string volume =
      settings.volume == 0 ? "M0" : "M1L" + std::to_string(std::min<DWORD>(settings.volume, 3));
  // What a modem doesn't know it refuses, and can do without.
  for (const std::string& command :
       {std::string("Z"), std::string("Q0V1E0"), std::string("S0=0&C1&D2"), volume,
        std::string(settings.waitsForDialTone ? "X4" : "X3")}) {
    // "Z" has to be first, as it brings back the stored profile and would undo the others. "Q0V1"
    // turns on answers in words, on which ask and dial depend.
    const Answer answer = ask("AT" + command, commandPatience);
    if (answer != Answer::ok && answer != Answer::refused) return errorOf(answer);
  }
  if (settings.commands.empty()) return 0;
  // Both ways of writing work: "&K3" is sent as "AT&K3", while "at&k3" goes out as it is.
  const bool isWhole = _stricmp(settings.commands.substr(0, 2).c_str(), "AT") == 0;
  const Answer answer = ask((isWhole ? "" : "AT") + settings.commands, commandPatience);
  // Unlike the commands above, a refused one of the person's own ends the preparation.
  if (answer == Answer::refused) return ERROR_FROM_DEVICE;
  return answer == Answer::ok ? 0 : errorOf(answer);
}

// --- The call ---

DWORD Modem::dial(const std::string& number) {
  const std::string command = dialCommand(number);
  if (command.find_first_of("0123456789") == command.npos) return ERROR_BAD_PHONE_NUMBER;
  speed_ = 0;
  if (!port_.write(command + '\r')) return ERROR_HARDWARE_FAILURE;
  const auto end = Clock::now() + patienceFor(command);
  while (const auto line = nextLine(end)) {
    // "NO CARRIER" doesn't match, as no blank follows the word there.
    if (const DWORD carrier = numberBehind(*line, "CARRIER ")) speed_ = carrier;
    for (const Word& word : callResults) {
      if (line->find(word.text) == line->npos) continue;
      // A speed from an earlier "CARRIER" line is kept, since the number behind "CONNECT" may be
      // that of the serial side.
      if (word.error == 0 && speed_ == 0) speed_ = numberBehind(*line, "CONNECT");
      return word.error;
    }
  }
  if (ended_ == SerialPort::Arrival::gone) return ERROR_HARDWARE_FAILURE;
  port_.write("\r");  // any character ends a call that is being made
  return ended_ == SerialPort::Arrival::stopped ? ERROR_USER_DISCONNECTION : ERROR_NO_ANSWER;
}

void Modem::hangUp() {
  port_.dropReady();
  const auto signals = port_.signals();
  // Without a carrier the call is over. A port that can't tell its signals is left at that too.
  if (!signals || !(*signals & TIOCM_CD)) return;
  // It doesn't heed the signal: between two silences three characters call for its attention.
  std::this_thread::sleep_for(escapeSilence);
  // Without the silence before and after, the modem would take the characters for data of the
  // call. Then it listens for commands again, and "ATH0" can end the call.
  port_.write("+++");
  std::this_thread::sleep_for(escapeSilence);
  port_.write("ATH0\r");
  skipLateAnswers();
}

}  // namespace platform
