// Dialing and hanging up. The desktop has the lines: this side hands it the script of a played one,
// or what is to be done with a real one, and passes each step on to whoever dialed.
#include "platform/desktop/channel.h"
#include "platform/desktop/wire.h"
#include "platform/kernel/processes/threads.h"
#include "platform/protection/protection.h"
#include "platform/telephony/devices.h"
#include "platform/telephony/host_network.h"
#include "platform/telephony/line/order.h"
#include "platform/telephony/line_client.h"
#include "platform/telephony/line_file.h"
#include "platform/telephony/own_lines.h"
#include "platform/telephony/phonebook.h"
#include "platform/telephony/tapi.h"

namespace platform {
namespace {

constexpr DWORD shownFrameSize = 576;
constexpr char playedServer[] = "10.64.0.1";

CallResult askDesktop(const WireWriter& request) {
  return Channel::instance().call(desktopProgram, Service::telephony, request.bytes());
}

// A desktop that dies over the question has done nothing: the next one is asked.
CallResult askAnyDesktop(const WireWriter& request) {
  CallResult result = askDesktop(request);
  return result.error == CallError::programDied ? askDesktop(request) : std::move(result);
}

// The result points into `text`, which must outlive it and stay unchanged as long as it is used.
const char* addressText(RASIPADDR address, std::string& text) {
  text = std::to_string(address.a) + '.' + std::to_string(address.b) + '.' +
         std::to_string(address.c) + '.' + std::to_string(address.d);
  return text.c_str();
}

// The entry's own number as the current location dials it.
std::string numberOf(const RASENTRY& entry) {
  const std::string local = fieldText(entry.szLocalPhoneNumber);
  if (!(entry.dwfOptions & RASEO_UseCountryAndAreaCodes) || entry.dwCountryCode == 0) return local;
  const std::string areaCode = fieldText(entry.szAreaCode);
  // Country 49, area 30 and number 1234 give "+49 (30) 1234"; without an area code it is "+49
  // 1234".
  const std::string canonical = '+' + std::to_string(entry.dwCountryCode) +
                                (areaCode.empty() ? " " : " (" + areaCode + ") ") + local;
  // TAPI writes its record at the start of the buffer and the strings behind it, so the buffer
  // needs the record's alignment, and the total size tells TAPI how much room there is.
  alignas(LINETRANSLATEOUTPUT) std::array<char, 1024> buffer{};
  auto* const output = reinterpret_cast<LINETRANSLATEOUTPUT*>(buffer.data());
  output->dwTotalSize = buffer.size();
  HLINEAPP application = 0;
  // Translation is a refinement only: when TAPI can't start or can't translate, the local number
  // is dialed as it stands.
  if (lineInitialize(&application, HINSTANCE(), nullptr, nullptr, nullptr) != 0) return local;
  const LONG result = lineTranslateAddress(application, 0, TAPI_CURRENT_VERSION, canonical.c_str(),
                                           0, LINETRANSLATEOPTION_CANCELCALLWAITING, output);
  lineShutdown(application);
  // The offset counts from the start of the record, which is also the start of the buffer. Zero
  // means that no dialable string was given.
  return result == 0 && output->dwDialableStringOffset != 0
             ? buffer.data() + output->dwDialableStringOffset
             : local;
}

struct Step {
  DWORD state;
  DWORD error;
  DWORD extendedError;
  // Dialing ends with an error or with the connection standing. Both loops that ask for steps stop
  // here, so a later loss of the line isn't reported by them.
  bool isLast() const { return error != 0 || state == RASCS_Connected; }
};

// Nothing when the connection was hung up.
std::optional<Step> nextStep(DWORD connection) {
  // Asked only once, unlike the list of connections: if the desktop dies here, the caller gets a
  // step that says so.
  const CallResult result = askDesktop(WireWriter().put(LineRequest::nextStep).put(connection));
  if (result.error == CallError::refused) return std::nullopt;
  WireReader reader(result.data);
  Step step{};
  step.state = reader.get<DWORD>();
  step.error = reader.get<DWORD>();
  step.extendedError = reader.get<DWORD>();
  // Checked before the values are used, since an answer that is missing or cut short leaves them
  // without meaning. The step made up here carries an error and is therefore the last, so the
  // loops can't go on asking a desktop that fails.
  if (!result || !reader.ok()) return Step{RASCS_Disconnected, ERROR_PORT_DISCONNECTED, 0};
  // Only a step without an error counts: RASCS_Connected together with an error doesn't mark the
  // line as standing.
  if (step.state == RASCS_Connected && !step.error) OwnLines::instance().stands(connection);
  return step;
}

struct Watch {
  DWORD connection;
  RASDIALFUNC1 notifier;
};

// Runs on a thread of its own and owns the Watch it is given. It passes each step to the notifier,
// including the last one. When the connection was hung up, it ends without another call to the
// notifier.
DWORD watchDialing(LPVOID parameter) {
  const std::unique_ptr<Watch> watch(static_cast<Watch*>(parameter));
  while (const auto step = nextStep(watch->connection)) {
    watch->notifier(HRASCONN(watch->connection), WM_RASDIALEVENT,
                    static_cast<RASCONNSTATE>(step->state), step->error, step->extendedError);
    if (step->isLast()) break;
  }
  return 0;
}

// The counterpart of watchDialing for callers without a notifier: it blocks the calling thread and
// swallows the steps in between. The result is 0 once connected, the error of a failed step, or
// ERROR_USER_DISCONNECTION when the line was hung up meanwhile, say by another thread.
DWORD waitForConnection(DWORD connection) {
  while (const auto step = nextStep(connection))
    if (step->isLast()) return step->error;
  return ERROR_USER_DISCONNECTION;
}

std::optional<LineConnection> findConnection(HRASCONN connection) {
  // The list is a fresh one that belongs to this loop, so the match can be moved out of it. Every
  // lookup asks the desktop again and shows the state of that moment.
  for (LineConnection& each : lineConnections())
    if (each.number == connection.number()) return std::move(each);
  return std::nullopt;
}

// A speed of 0 means that none is known. The device type, compared without regard to case, then
// gives a usual one: 52000 for a modem, 64000 for ISDN and 1500000 for the rest.
DWORD bitsPerSecond(const LineConnection& connection) {
  if (connection.speed != 0) return connection.speed;
  const char* const type = connection.deviceType.c_str();
  if (_stricmp(type, RASDT_Modem) == 0) return 52000;
  return _stricmp(type, RASDT_Isdn) == 0 ? 64000 : 1500000;
}

// Empty for one that the other side chooses.
std::string ownAddress(RASIPADDR address) {
  std::string text;
  return std::string("0.0.0.0") == addressText(address, text) ? "" : text;
}

// Those of a provider that only plays don't answer.
std::array<std::string, 2> nameServersOf(const RASENTRY& entry) {
  if (!(entry.dwfOptions & RASEO_SpecificNameServers) || !findsHostModems()) return {};
  return {ownAddress(entry.ipaddrDns), ownAddress(entry.ipaddrDnsAlt)};
}

// --- The two kinds of lines ---

void playLine(WireWriter& request, const std::string& call, const std::string& number) {
  // The script's text is followed by its outcomes. Each outcome starts with its number of steps,
  // which tells where the next one begins; an outcome of two steps is a 2 and then twice four
  // values.
  const LineScript script = lineScriptFor(number);
  request.put(LineRequest::dial).append(call).put(script.text);
  for (const auto& outcome : script.outcomes) {
    request.put(static_cast<std::uint32_t>(outcome.size()));
    for (const LineStep& step : outcome) {
      request.put(step.delay).put(step.state).put(step.error).put(step.extendedError);
    }
  }
}

// Packs the order for a real line. The password arrives here as protectSecret returned it to
// RasDial, not as the caller typed it. An empty address or name server in the order means that the
// entry fixes none.
void callOut(WireWriter& request, const std::string& call, const RASENTRY& entry,
             const Device& device, const std::string& number, const std::string& user,
             const std::string& password) {
  const bool isDsl = device.kind == DeviceKind::pppoe;
  // A DSL line's entry names no options of the modem's.
  const auto wants = [&](DWORD option) { return isDsl || (entry.dwfOptions & option); };
  const LineOrder order{.isDsl = isDsl,
                        .port = device.port,
                        .modem = modemSettings(device.name),
                        .number = number,
                        .user = user,
                        .password = password,
                        .address = ownAddress(entry.ipaddr),
                        .nameServers = nameServersOf(entry),
                        .isWayToInternet = (entry.dwfOptions & RASEO_RemoteDefaultGateway) != 0,
                        .compressesHeaders = wants(RASEO_IpHeaderCompression),
                        .compressesData = wants(RASEO_SwCompression)};
  request.put(LineRequest::call).append(call).put(order.pack());
}

}  // namespace

std::vector<LineConnection> lineConnections() {
  const CallResult result = askAnyDesktop(WireWriter().put(LineRequest::list));
  std::vector<LineConnection> connections;
  WireReader reader(result.data);
  // Records follow each other without a count, so reading goes on to the end of the data. The
  // fields have no names either: number, three texts, six numbers and three texts must be read in
  // just this order. A failed call gives an empty list, the same as no connections.
  while (result && reader.ok() && !reader.atEnd()) {
    LineConnection& connection = connections.emplace_back();
    connection.number = reader.get<DWORD>();
    connection.entry = reader.getText();
    connection.deviceType = reader.getText();
    connection.device = reader.getText();
    for (DWORD* const number :
         {&connection.state, &connection.error, &connection.milliseconds, &connection.bytesSent,
          &connection.bytesReceived, &connection.speed}) {
      *number = reader.get<DWORD>();
    }
    for (std::string* const text :
         {&connection.interface, &connection.address, &connection.server}) {
      *text = reader.getText();
    }
  }
  return connections;
}

std::vector<std::string> lineInterfaces() {
  const CallResult result = askAnyDesktop(WireWriter().put(LineRequest::interfaces));
  std::vector<std::string> interfaces;
  WireReader reader(result.data);
  while (result && reader.ok() && !reader.atEnd()) interfaces.emplace_back(reader.getText());
  return interfaces;
}

std::string addressOf(const LineConnection& connection) {
  if (!connection.isPlayed()) return connection.address;
  RASENTRY entry;
  const std::string fixed = findEntry(connection.entry, entry) == 0 ? ownAddress(entry.ipaddr) : "";
  if (!fixed.empty()) return fixed;
  const HostNetwork host = hostNetwork();
  return host.address.empty() ? "10.64.0.2" : host.address;
}

std::string serverOf(const LineConnection& connection) {
  return connection.isPlayed() ? playedServer : connection.server;
}

}  // namespace platform

using namespace platform;

// Checks the parameters, finds the entry and its device, and has the desktop dial. Without a
// notifier it returns only when the line stands or has failed. With one it returns 0 as soon as
// the watching thread runs, and the outcome reaches the caller through the notifier alone.
DWORD RasDial(LPVOID, LPCSTR, LPRASDIALPARAMS parameters, DWORD notifierType, LPVOID notifier,
              LPHRASCONN connection) {
  if (!parameters || !connection || (notifier && notifierType != RASNOTIFIER_RasDialFunc1)) {
    return ERROR_INVALID_PARAMETER;
  }
  if (parameters->dwSize != sizeof *parameters) return ERROR_INVALID_SIZE;
  const std::string name = fieldText(parameters->szEntryName);
  RASENTRY entry;
  if (const DWORD error = findEntry(name, entry)) return error;
  const auto known = devices();
  const auto device = std::ranges::find(known, fieldText(entry.szDeviceName), &Device::name);
  if (device == known.end()) return ERROR_DEVICE_DOES_NOT_EXIST;
  std::string number = fieldText(parameters->szPhoneNumber);
  // A number from the caller goes before the entry's and is dialed as given, without translation
  // by location.
  if (number.empty()) number = numberOf(entry);

  // If protectSecret fails without setting an error, GetLastError would otherwise return whatever
  // was left from earlier, perhaps 0, which callers take for success.
  SetLastError(ERROR_ACCESS_DENIED);
  const auto password = protectSecret(fieldText(parameters->szPassword));
  if (!password) return GetLastError();

  const std::string user = fieldText(parameters->szUserName);
  // The part that both kinds of request share. For a played line OwnLines gets it as well, so what
  // is put here serves two readers and its order matters to both.
  const std::string call = WireWriter()
                               .put(name)
                               .put(fieldText(entry.szDeviceType))
                               .put(device->name)
                               .put(number)
                               .put(user)
                               .put(*password)
                               .take();
  WireWriter request;
  // A device without a port has no hardware behind it, so its line is played from a script.
  if (device->port.empty()) {
    playLine(request, call, number);
  } else {
    callOut(request, call, entry, *device, number, user, *password);
  }
  const CallResult result = askAnyDesktop(request);
  WireReader answer(result.data);
  const auto dialed = answer.get<DWORD>();
  if (!result || !answer.ok()) return ERROR_DEVICE_NOT_READY;
  // 0 stands for a line that couldn't be had and is therefore never the number of a connection.
  if (dialed == 0) return ERROR_PORT_NOT_AVAILABLE;

  // A real line is lost with the desktop.
  if (device->port.empty()) OwnLines::instance().dialed(dialed, call);
  *connection = HRASCONN(dialed);
  // The handle is stored before this wait, so another thread can hang up while this one blocks. It
  // also stays set when the wait ends in an error.
  if (!notifier) return waitForConnection(dialed);
  // The Watch stays owned here until the thread exists. If there is none, it is freed on return,
  // and the line is hung up because nobody would follow its steps.
  auto watch = std::make_unique<Watch>(Watch{dialed, reinterpret_cast<RASDIALFUNC1>(notifier)});
  const HANDLE thread = CreateThread(nullptr, 0, watchDialing, watch.get(), 0, nullptr);
  if (!thread) {
    RasHangUp(*connection);
    return ERROR_NOT_ENOUGH_MEMORY;
  }
  watch.release();  // the thread frees it
  CloseHandle(thread);
  return 0;
}

DWORD RasHangUp(HRASCONN connection) {
  // OwnLines is told before the desktop, and its answer is kept because it decides what a dying
  // desktop means: success for a line it knew, ERROR_INVALID_HANDLE for another.
  const bool isOwn = OwnLines::instance().hungUp(connection.number());
  const CallResult result =
      askDesktop(WireWriter().put(LineRequest::hangUp).put(connection.number()));
  if (isOwn && result.error == CallError::programDied) return 0;  // the next one won't hear of it
  return result && WireReader(result.data).get<bool>() ? 0 : ERROR_INVALID_HANDLE;
}

DWORD RasGetConnectStatus(HRASCONN connection, LPRASCONNSTATUS status) {
  if (!status) return ERROR_INVALID_PARAMETER;
  // The caller must fill in dwSize before the call. It is checked before the desktop is asked, and
  // nothing is written to the record on failure.
  if (status->dwSize != sizeof *status) return ERROR_INVALID_SIZE;
  const auto found = findConnection(connection);
  if (!found) return ERROR_INVALID_HANDLE;
  status->rasconnstate = static_cast<RASCONNSTATE>(found->state);
  status->dwError = found->error;
  setField(status->szDeviceType, found->deviceType);
  setField(status->szDeviceName, found->device);
  return 0;
}

DWORD RasEnumConnections(LPRASCONN connections, LPDWORD size, LPDWORD count) {
  std::vector<RASCONN> list;
  // Connections are listed in whatever state they are, also those that aren't connected, unlike in
  // GetAdaptersInfo.
  for (const LineConnection& connection : lineConnections()) {
    RASCONN record{};
    record.dwSize = sizeof record;
    record.hrasconn = HRASCONN(connection.number);
    setField(record.szEntryName, connection.entry);
    setField(record.szDeviceType, connection.deviceType);
    setField(record.szDeviceName, connection.device);
    list.push_back(record);
  }
  return giveList(list, connections, size, count);
}

DWORD RasGetConnectionStatistics(HRASCONN connection, RAS_STATS* statistics) {
  if (!statistics) return ERROR_INVALID_PARAMETER;
  if (statistics->dwSize != sizeof *statistics) return ERROR_INVALID_SIZE;
  const auto found = findConnection(connection);
  if (!found) return ERROR_INVALID_HANDLE;
  *statistics = {};
  statistics->dwSize = sizeof *statistics;
  statistics->dwBps = bitsPerSecond(*found);
  statistics->dwConnectDuration = found->milliseconds;
  // A played line has traffic to show only while it uses the host's network; otherwise its counts
  // stay at the zeros set above.
  if (!found->isPlayed() || usesHostNetwork()) {
    statistics->dwBytesXmited = found->bytesSent;
    statistics->dwBytesRcved = found->bytesReceived;
    // Frames aren't counted but derived from the bytes, rounded down: 5760 bytes show as 10
    // frames, 575 as none.
    statistics->dwFramesXmited = found->bytesSent / shownFrameSize;
    statistics->dwFramesRcved = found->bytesReceived / shownFrameSize;
  }
  return 0;
}

DWORD RasGetProjectionInfo(HRASCONN connection, RASPROJECTION projection, LPVOID result,
                           LPDWORD size) {
  if (!size) return ERROR_INVALID_PARAMETER;
  if (projection != RASP_PppIp) return ERROR_PROTOCOL_NOT_CONFIGURED;
  // The caller's size is replaced by the needed one in any case, also on success. A null result is
  // thus a way to ask for the size, answered with ERROR_BUFFER_TOO_SMALL.
  const DWORD room = std::exchange(*size, static_cast<DWORD>(sizeof(RASPPPIP)));
  if (!result || room < sizeof(RASPPPIP)) return ERROR_BUFFER_TOO_SMALL;
  const auto found = findConnection(connection);
  if (!found) return ERROR_INVALID_HANDLE;
  if (found->state != RASCS_Connected) return ERROR_PROJECTION_NOT_COMPLETE;
  auto* const ip = static_cast<RASPPPIP*>(result);
  // Read only now, since the room for the record has to be known first.
  if (ip->dwSize != sizeof *ip) return ERROR_INVALID_SIZE;
  ip->dwError = 0;
  setField(ip->szIpAddress, addressOf(*found));
  setField(ip->szServerIpAddress, serverOf(*found));
  return 0;
}
