// Commands to the registration server and its replies.
#pragma once

#include <functional>
#include <memory>

#include "suite/cipherkit/cipherkit.h"
#include "suite/velt/line_connection.h"

enum ReplyCode {
  replyNone = 0,  // the server has closed the connection
  replyWithoutData = 1,
  replyOk = 10,
  replyTime,
  replySid,
  replyError,
  replyField,
  replyData,
  replyUsa,
  replyMessage,
  replyYesNo,
  replyOkCancel,
};

// For whom the server is asked; it decides what a refusal means and how it is worded.
struct ServerClient {
  LONG action = 0;  // tagModeType
  CString company;
  CString supportPhone;
};

// What the server wants the user to know, or why it refused.
struct ServerMessage {
  CString text;
  DWORD flags = 0;  // ProgressCommand
  int errorCode = -1;
  UINT firstErrorId = 0;  // the first string of this library that was used

  bool IsAccessDenied() const { return errorCode == 14 || errorCode == 40; }
  // Only for an empty text.
  void Explain(UINT id, const ServerClient& client);
  void SetError(UINT id, const CString& newText);
};

// The conversation of one transaction, enciphered from the handshake on if that is wanted. Results
// are 0 or those of IVelt::GetResult; the message tells more.
class CServerSession {
 public:
  CServerSession(CLineConnection& lines, const ServerClient& client)
      : m_lines(lines), m_client(client) {}

  LONG HandShake(const CString& registrationNumber, bool encrypted);

  [[nodiscard]] LONG SendCommand(const CString& keyword, const CString& value = {});
  LONG GetServerCommand(int& code, CString& data);
  [[nodiscard]] LONG SendAndGetCommand(const CString& keyword, const CString& value, int& code,
                                       CString& data);
  [[nodiscard]] LONG WriteAndGetOk(const CString& keyword, const CString& value = {});
  // Up to the closing OK. `use` gets each reply before and ends the reading by a result. An answer
  // of more than `longest` bytes is a fault.
  static constexpr std::size_t longestAccount = 256 << 10, longestList = 16 << 20;
  LONG ReadReplies(std::size_t longest,
                   const std::function<LONG(int code, const CString& data)>& use);
  // What to make of a reply that wasn't asked for.
  LONG HandleServerReply(int code, const CString& data);
  // Says goodbye; `result` is what the transaction has come to. Leaves the message as it is.
  void Close(LONG result);

  ServerMessage m_message;

 private:
  LONG Identify();
  LONG Encipher();
  LONG HandleServerError(const CString& data);

  CLineConnection& m_lines;
  const ServerClient m_client;
  std::unique_ptr<Ccipherkit> m_cipher;
  bool m_authorizing = false;
};

// By what a client makes itself known to the server that named the session.
CString clientIdentity(const char* scheme, platform::HostAddress address, const CString& session);
// The part before the first separator; `rest` gets what is behind it.
CString cutAt(const CString& text, char separator, CString& rest);
// A string of this library.
CString veltString(UINT id);
