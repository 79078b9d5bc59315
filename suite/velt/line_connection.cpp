/*
 * Keeps one TCP connection to the registration server and cuts its byte stream into lines. Setting
 * up the connection counts as done only when the first bytes have arrived; they stay in
 * m_received, so the first call for a line finds them there. Lines are taken from that buffer, and
 * only when it holds no complete one does WaitForData read more. A stop from another thread comes
 * back from any of these waits as veltCancelled.
 */
#include "suite/velt/line_connection.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/interfaces/registration_client.h"
#include "suite/provider/provider.h"

namespace {

constexpr char lineEnds[] = "\r\n";
// Bounds what one call of ReceivePacket may read without finding a line. The test comes before
// each further read, so the last read may go past it.
constexpr std::size_t longestLine = 1 << 20;
constexpr int attempts = 11;

LONG resultOf(int socketError) {
  return socketError == WSAECANCELLED ? veltCancelled : socketError;
}

}  // namespace

// Host and port are replaced independently: a registry entry with a host but no port gets the
// provider's port.
ServerPlace ServerPlace::Find(bool encrypted) {
  ServerPlace place;
  place.host = basekit::readText(HKEY_LOCAL_MACHINE, basekit::dialerKey, "AltRegServer");
  place.port = static_cast<WORD>(basekit::readNumber(basekit::dialerKey, "AltPortNumber"));
  if (place.host.IsEmpty()) place.host = provider::registrationHost;
  if (place.port == 0) place.port = provider::registrationPort;
  place.fallbackAddress =
      encrypted ? provider::encryptedRegistrationAddress : provider::registrationAddress;
  return place;
}

// A host that is already an address needs no lookup. A failed lookup isn't an error, as the
// fallback address takes over; only a cancelled one ends the attempt.
LONG CLineConnection::FindAddress(const ServerPlace& place, platform::HostAddress& address) {
  address = platform::addressOf(place.host.GetString());
  if (address != 0) return 0;
  const int result = m_connection.lookUp(place.host.GetString(), m_patience.lookUp, address);
  if (result == 0 || result == WSAECANCELLED) return resultOf(result);
  _TRACE("*** Could not get IP address!\n");
  _TRACE("Using the address %s\n", place.fallbackAddress);
  address = platform::addressOf(place.fallbackAddress.GetString());
  return 0;
}

LONG CLineConnection::Connect(platform::HostAddress address, WORD port) {
  if (const int error = m_connection.connect(address, port, m_patience.connect)) {
    _TRACE("*** The connect() returned error = %d\n", error);
    return resultOf(error);
  }
  if (const LONG result = WaitForData()) return result;
  // A wait that succeeds without bringing a byte means that the server hung up at once. Reporting
  // it as a reset connection makes the caller's loop try again.
  if (!m_received.empty()) return 0;
  _TRACE("EstablishSocketConnection: no data pending, retrying...\n");
  return WSAECONNRESET;
}

LONG CLineConnection::EstablishSocketConnection(const ServerPlace& place) {
  platform::HostAddress address = 0;
  LONG result = FindAddress(place, address);
  if (result != 0) return result;
  for (int attempt = 0; attempt < attempts; ++attempt) {
    result = Connect(address, place.port);
    if (result == 0) return 0;
    // Each attempt needs a fresh connection to the same address. A cancelled one isn't repeated,
    // because Stop holds for good; otherwise the error of the last attempt is returned.
    Close();
    if (result == veltCancelled) break;
  }
  return result;
}

LONG CLineConnection::SendPacket(const CString& line) {
  if (!IsOpen() || line.IsEmpty()) {
    _TRACE("*** SendPacket: not initialized or bad parameter\n");
    return veltCancelled;
  }
  // Sending may take as long as all silent rounds together, by default 2,000 * 202 = 404,000 ms.
  const DWORD longest = m_patience.silence * static_cast<DWORD>(m_patience.silentRounds);
  const int error = m_connection.write((line + '\r').view(), longest);
  if (error != 0) _TRACE("*** SendPacket: send() returned error = %d\n", error);
  return resultOf(error);
}

LONG CLineConnection::WaitForData() {
  for (int round = 0; round < m_patience.silentRounds; ++round) {
    const int result = m_connection.read(m_received, m_patience.silence);
    if (result == WSAECANCELLED)
      _TRACE("*** PacketAvailable: Terminate signal received while waiting for a packet\n");
    // Only a timeout leads to another round; data, a closed connection, a cancellation and other
    // errors end the wait at once.
    if (result != WSAETIMEDOUT) return resultOf(result);
    _TRACE("PacketAvailable: Waiting for a packet (%d)...\n", round);
  }
  _TRACE("*** PacketAvailable: timed out\n");
  return WSAETIMEDOUT;
}

// With "\r\nOK\r\nEND" in the buffer, the first call skips to 2, finds the end at 4, returns "OK"
// and leaves the position at 5. The next skips to 6, finds no end, erases those 6 bytes and keeps
// "END" for the data to come. If only line ends are left, the position becomes the buffer's size
// and everything is erased.
bool CLineConnection::TakeLine(CString& line) {
  m_position = std::min(m_received.find_first_not_of(lineEnds, m_position), m_received.size());
  const std::size_t end = m_received.find_first_of(lineEnds, m_position);
  if (end == std::string::npos) {
    m_received.erase(0, std::exchange(m_position, 0));
    return false;
  }
  line = CString(std::string_view(m_received).substr(m_position, end - m_position));
  m_position = end + 1;
  return true;
}

LONG CLineConnection::ReceivePacket(CString& line) {
  line.Empty();
  std::size_t read = 0;  // empty lines count too
  while (!TakeLine(line)) {
    if (read > longestLine) {
      _TRACE("*** ReceivePacket: the line has no end.\n");
      return veltUnexpectedReply;
    }
    // Taken after TakeLine has erased the used bytes, so the difference is exactly what arrives
    // now.
    const std::size_t before = m_received.size();
    const LONG result = WaitForData();
    if (result == WSAETIMEDOUT)
      _TRACE("*** ReceivePacket: Server timed out.\n");
    else if (result == veltCancelled)
      _TRACE("*** ReceivePacket: User canceled.\n");
    else if (result != 0)
      _TRACE("*** ReceivePacket: packet is not available. Error: %d.\n", result);
    if (result != 0) return result;
    if (m_received.size() == before) {
      _TRACE("*** ReceivePacket: packet is not available.\n");
      return 0;
    }
    read += m_received.size() - before;
  }
  return 0;
}
