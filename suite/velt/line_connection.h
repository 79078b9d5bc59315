// Lines to and from the registration server.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/internet/sockets.h"

struct ServerPlace {
  CString host;
  WORD port = 0;
  CString fallbackAddress;  // in dotted form

  // As the registry names it, else as the provider does.
  static ServerPlace Find(bool encrypted);
};

// How long to wait, in milliseconds.
struct ServerPatience {
  DWORD lookUp = 45'000;
  DWORD connect = 21'000;
  DWORD silence = 2'000;  // one round of waiting for a line
  int silentRounds = 202;
};

// One connection of one transaction. Lines go out with a carriage return; those that come in are
// cut at any run of line ends. Results are 0, veltCancelled or a socket error. All but Stop belong
// to the thread that works for the transaction.
class CLineConnection {
 public:
  explicit CLineConnection(const ServerPatience& patience = {}) : m_patience(patience) {}

  // Until the server has begun to speak.
  LONG EstablishSocketConnection(const ServerPlace& place);
  [[nodiscard]] LONG SendPacket(const CString& line);
  // An empty line: the server has closed the connection.
  LONG ReceivePacket(CString& line);
  void Close() { m_connection.close(); }
  bool IsOpen() const { return m_connection.isOpen(); }
  platform::HostAddress GetLocalAddress() const { return m_connection.localAddress(); }

  // From any thread: ends whatever is at work, for good.
  void Stop() { m_connection.stop(); }

 private:
  LONG FindAddress(const ServerPlace& place, platform::HostAddress& address);
  LONG Connect(platform::HostAddress address, WORD port);
  LONG WaitForData();
  bool TakeLine(CString& line);

  const ServerPatience m_patience;
  platform::TcpConnection m_connection;
  std::string m_received;
  std::size_t m_position = 0;  // of the first byte that wasn't taken yet
};
