/*
 * Talks to the registration server in lines made of a keyword, an equals sign and data.
 * SendCommand and GetServerCommand each handle one line, with its character set and cipher, and
 * the other methods build on them. HandShake has to come first: the server names a session, the
 * client identifies itself, and m_cipher is set last, if at all. Then WriteAndGetOk serves
 * commands answered by a single reply, and ReadReplies serves answers of many lines. Errors and
 * questions from the server end up in m_message, while the returned number says whether to go on.
 */
#include "suite/velt/server_session.h"

#include <openssl/evp.h>

#include "platform/kernel/kernel.h"
#include "platform/kernel/windows1252.h"
#include "suite/basekit/suite_version.h"
#include "suite/basekit/trace.h"
#include "suite/interfaces/progress.h"
#include "suite/interfaces/registration_client.h"
#include "suite/provider/provider.h"
#include "suite/velt/resource.h"

namespace {

constexpr std::pair<const char*, ReplyCode> keywords[] = {
    {"OK", replyOk},       {"TIME", replyTime},
    {"SID", replySid},     {"ERROR", replyError},
    {"FIELD", replyField}, {"DATA", replyData},
    {"USA#", replyUsa},    {"MESSAGE", replyMessage},
    {"YESNO", replyYesNo}, {"OKCANCEL", replyOkCancel},
};

// What the server's error codes mean. Without a string the server's own text stands as it is.
struct Refusal {
  int code;
  UINT string;
  DWORD flags;
};
constexpr Refusal refusals[] = {
    {4, IDS_ACCOUNT_NOT_FOUND, progressAccountUnknown},
    {5, IDS_ACCOUNT_NOT_FOUND, progressAccountUnknown},
    {6, IDS_CARD_WRONG, progressCreditCard},
    {7, IDS_CARD_WRONG, progressCreditCard},
    {8, IDS_USERNAME_TAKEN, progressUserName},
    {11, IDS_CITY_STATE_ZIP, progressCityStateZip},
    {12, IDS_REFERRAL_INVALID, progressReferral},
    {13, IDS_PHONE_INVALID, progressPhoneNumber},
    {15, IDS_BANK_DETAILS_WRONG, progressBankAccount},
};
// The -1 is not matched against anything; this entry is taken when the search through refusals
// finds nothing.
constexpr Refusal otherRefusal{-1, IDS_COMMUNICATION_ERROR, progressFailure};

// Not in the table, because its meaning depends on the action and on whether the server sent a
// text.
constexpr int cardRefused = 3;

// A line end in a value would begin a new command.
CString oneLine(const CString& text) {
  // The length 3 makes the zero byte one of the characters searched for. "Main St\r\nREAD" is cut
  // to "Main St"; a text without any of them stays whole.
  return CString(text.view().substr(0, text.view().find_first_of(std::string_view("\r\n\0", 3))));
}

// The server's texts, which it keeps in Windows-1252.
CString toServer(const CString& text) { return CString(platform::toWindows1252(text.view())); }
CString fromServer(const CString& text) { return CString(platform::fromWindows1252(text.view())); }

// Fields and lists begin with their name. Under a wrong key, or damaged, they begin with anything,
// and a list would lose lines that nobody recognises.
bool hasName(const CString& data) {
  // Only the part before the first equals sign is tested, so "CITY=Zürich" passes although its
  // value isn't ASCII. Data without an equals sign is tested as a whole.
  CString value;
  const CString name = cutAt(data, '=', value);
  return std::ranges::all_of(name.view(), [](char each) { return each >= ' ' && each <= '~'; });
}

const char* systemName() {
  OSVERSIONINFO version{};
  // GetVersionEx requires the size to be filled in before the call.
  version.dwOSVersionInfoSize = sizeof version;
  GetVersionEx(&version);
  switch (version.dwPlatformId) {
    case VER_PLATFORM_WIN32s:
      return "Win3.x";
    case VER_PLATFORM_WIN32_WINDOWS:
      // Windows 95 is version 4.0; 4.10 and 4.90 both go out as "Win98".
      return version.dwMinorVersion == 0 ? "Win95" : "Win98";
    case VER_PLATFORM_WIN32_NT:
      return "WinNT";
    default:
      return "Ver UOS";
  }
}

}  // namespace

// "FIELD=NAME=x" gives "FIELD" and leaves "NAME=x" in rest, so nested data is taken apart by
// repeated calls. Without a separator the whole text is returned and rest is emptied, which makes
// "OK" and "OK=" look the same.
CString cutAt(const CString& text, char separator, CString& rest) {
  const std::string_view whole = text.view();
  const std::size_t place = whole.find(separator);
  const CString first(whole.substr(0, place));
  rest = place == std::string_view::npos ? CString() : CString(whole.substr(place + 1));
  return first;
}

CString veltString(UINT id) {
  std::string text;
  platform::loadResourceString(platform::thisModule(), id, text);
  return CString(std::move(text));
}

// --- Messages ---

void ServerMessage::SetError(UINT id, const CString& newText) {
  text = newText;
  // A later error may replace the text, but the id of the first one stays until the message is
  // reset.
  if (firstErrorId == 0) firstErrorId = id;
}

void ServerMessage::Explain(UINT id, const ServerClient& client) {
  // A text from the server, or an earlier explanation, wins. Callers can therefore offer a general
  // explanation last without losing a more exact one.
  if (!text.IsEmpty()) return;
  CString explanation;
  explanation.Format(veltString(id), client.company, client.supportPhone);
  SetError(id, explanation);
}

LONG CServerSession::HandleServerError(const CString& data) {
  // For "6=Card expired" the code is 6 and the text "Card expired". For a bare "6" the text is
  // empty, and the table supplies both the wording and the flag.
  m_message.errorCode = atoi(cutAt(data, '=', m_message.text));
  m_message.flags = progressMessage;
  const int code = m_message.errorCode;
  _TRACE("RegServer error = %d, %s\n", code, m_message.text);

  if (m_message.IsAccessDenied()) {
    // Without progressMessage the controller thread shows nothing; the refusal reaches the user's
    // program through the final result instead.
    m_message.flags = 0;
  } else if (code == cardRefused && m_client.action != MT_CREATE_ACCOUNT) {
    m_message.flags |= progressFailure;
  } else if (code == cardRefused) {
    if (m_message.text.IsEmpty()) m_message.flags |= progressCreditCard;
    m_message.Explain(IDS_CARD_REFUSED, m_client);
  } else {
    const auto* const known = std::ranges::find(refusals, code, &Refusal::code);
    const Refusal& refusal = known == std::end(refusals) ? otherRefusal : *known;
    // Codes 4 and 5 in answer to AUTHORIZE while a mailbox is being created get a flag of their
    // own, so they can be told from an unknown account elsewhere.
    const bool ofMailbox = refusal.flags == progressAccountUnknown && m_authorizing &&
                           m_client.action == MT_CREATE_MAILBOX;
    m_message.flags |= ofMailbox ? progressMailboxAccount : refusal.flags;
    m_message.Explain(refusal.string, m_client);
  }
  return veltServerError;
}

LONG CServerSession::HandleServerReply(int code, const CString& data) {
  switch (code) {
    case replyTime:
      return 0;
    case replyMessage:
    case replyYesNo:
    case replyOkCancel:
      // The result stays 0 for messages and questions. The flags tell the controller thread what
      // to show and whether an answer must go back before the step is repeated.
      m_message.text = data;
      m_message.flags = progressMessage;
      if (code == replyYesNo) m_message.flags |= progressYesNo;
      if (code == replyOkCancel) m_message.flags |= progressOkCancel;
      return 0;
    case replyError:
      return HandleServerError(data);
    default:
      // A field may hold a password.
      _TRACE("*** Unexpected command received (%d) %s\n", code, code == replyField ? "" : data);
      // Emptied first, since Explain leaves an existing text alone.
      m_message.text.Empty();
      m_message.Explain(IDS_UNEXPECTED_ERROR, m_client);
      m_message.flags |= progressFailure;
      return veltUnexpectedReply;
  }
}

// --- Commands and replies ---

LONG CServerSession::SendCommand(const CString& keyword, const CString& value) {
  CString line = oneLine(keyword);
  CString sent = toServer(oneLine(value));
  // The order is fixed: convert to Windows-1252, then encipher; GetServerCommand undoes it in
  // reverse. The keyword itself stays readable, and an empty value is sent without an equals sign.
  if (m_cipher && !sent.IsEmpty()) m_cipher->Encrypt(CString(sent), sent);
  if (!sent.IsEmpty()) line += "=" + sent;
  return m_lines.SendPacket(line);
}

LONG CServerSession::GetServerCommand(int& code, CString& data) {
  code = replyNone;
  data.Empty();
  CString line;
  const LONG result = m_lines.ReceivePacket(line);
  // An empty line with result 0 leaves code at replyNone, so callers must look at the code as well
  // as the result.
  if (result != 0 || line.IsEmpty()) return result;

  const CString keyword = cutAt(line, '=', data);
  const auto* const known = std::ranges::find_if(
      keywords, [&](const auto& entry) { return keyword.CompareNoCase(entry.first) == 0; });
  if (known != std::end(keywords)) code = known->second;
  // Tested before the unknown keyword below: an unknown word without data yields replyWithoutData
  // and result 0, one with data yields veltUnexpectedReply.
  if (code != replyOk && data.IsEmpty()) {
    _TRACE("GetServerCommand: no data received\n");
    code = replyWithoutData;
  }
  if (code == replyNone) {
    _TRACE("*** Unexpected command received (%s)\n", keyword);
    return veltUnexpectedReply;
  }
  // The data of an OK is taken as it comes, even when a cipher is set.
  if (m_cipher && code != replyOk) m_cipher->Decrypt(CString(data), data);
  data = fromServer(data);
  if ((code == replyField || code == replyData || code == replyUsa) && !hasName(data)) {
    _TRACE("*** GetServerCommand: damaged data received\n");
    return veltUnexpectedReply;
  }
  return 0;
}

LONG CServerSession::SendAndGetCommand(const CString& keyword, const CString& value, int& code,
                                       CString& data) {
  const LONG result = SendCommand(keyword, value);
  return result != 0 ? result : GetServerCommand(code, data);
}

LONG CServerSession::WriteAndGetOk(const CString& keyword, const CString& value) {
  _TRACE("Entering WriteAndGetOk...\n");
  int code = replyNone;
  CString data;
  const LONG result = SendAndGetCommand(keyword, value, code, data);
  if (result != 0 || code == replyOk) return result;
  // Set just while the reply is interpreted, because HandleServerError can't see which command was
  // refused.
  m_authorizing = keyword == "AUTHORIZE";
  const LONG meaning = HandleServerReply(code, data);
  m_authorizing = false;
  return meaning;
}

LONG CServerSession::ReadReplies(std::size_t longest,
                                 const std::function<LONG(int, const CString&)>& use) {
  constexpr std::size_t keywordLength = 8;  // more or less
  // Each reply counts its data plus 8 bytes, so even tiny replies use up the limit: "NAME=x"
  // counts 14. The test comes before reading, so the reply that crosses the limit still reaches
  // `use`.
  for (std::size_t read = 0; read <= longest;) {
    int code = replyNone;
    CString data;
    const LONG result = GetServerCommand(code, data);
    if (result != 0 || code == replyOk) return result;
    if (const LONG end = use(code, data)) return end;
    read += keywordLength + data.view().size();
  }
  _TRACE("*** ReadReplies: the answer has no end\n");
  return veltUnexpectedReply;
}

void CServerSession::Close(LONG result) {
  // A second call, or one without a connection, does nothing.
  if (!m_lines.IsOpen()) return;
  // A server that has fallen silent isn't waited for again.
  const bool answers = result != veltCancelled && result != WSAETIMEDOUT;
  int code = replyNone;
  CString data;
  // CLOSE is attempted in every case; only the wait for its reply is left out.
  if (SendCommand("CLOSE") == 0 && answers) GetServerCommand(code, data);
  m_lines.Close();
  m_cipher.reset();
}

// --- The opening ---

LONG CServerSession::HandShake(const CString& registrationNumber, bool encrypted) {
  _TRACE("Entering CVelt_HandShake...\n");
  LONG result = Identify();
  if (result == 0) {
    result = WriteAndGetOk(
        "VERSION", CString(systemName()) + "=" + suiteVersion + "=Q5-CLIENT=" + registrationNumber);
  }
  if (result != 0) {
    _TRACE("HandShake: failed\n");
    return result;
  }
  // Comes last, so the identification and the VERSION line travel in the clear.
  if (encrypted) result = Encipher();
  if (result == 0) _TRACE("HandShake: successfully completed\n");
  return result;
}

LONG CServerSession::Identify() {
  int code = replyNone;
  CString session;
  if (const LONG result = GetServerCommand(code, session)) return result;
  if (code != replySid) {
    _TRACE("*** Command received (%d) is not RS_COMMAND_SID\n", code);
    return veltUnexpectedReply;
  }
  CString identity =
      clientIdentity(provider::identificationScheme, m_lines.GetLocalAddress(), session);
  // The identity is part of the keyword argument, so it bypasses the conversion and cipher that
  // SendCommand applies to values.
  return WriteAndGetOk("CID=" + identity);
}

CString clientIdentity(const char* scheme, platform::HostAddress address, const CString& session) {
  CString plain;
  // The address is padded to eight hex digits: scheme "QVA5" and address 0x0a000001 give
  // "QVA50a000001=".
  plain.Format("%s%08x=", scheme, address);
  const CString digested = plain + session;
  unsigned char digest[16];
  EVP_Digest(digested.GetString(), static_cast<std::size_t>(digested.GetLength()), digest, nullptr,
             EVP_md5(), nullptr);
  // The digest is raw bytes and may contain zeros, hence the explicit length. The session goes
  // into the digest but isn't sent back itself; the 13 characters above and 16 digest bytes make
  // 29 bytes before Base64.
  plain += CString(reinterpret_cast<const char*>(digest), sizeof digest);
  CString identity;
  EncodeBase64(plain.GetString(), static_cast<unsigned>(plain.GetLength()), identity);
  return identity;
}

LONG CServerSession::Encipher() {
  auto cipher = std::make_unique<Ccipherkit>();
  CString key;
  cipher->GetCryptEnableString(key);
  int code = replyNone;
  CString verification;
  if (const LONG result = SendAndGetCommand("CRYPTMODE=PGP3", key, code, verification)) {
    _TRACE("HandShake: CRYPTMODE=PGP3 failed\n");
    return result;
  }
  if (code != replyOk) {
    _TRACE("HandShake: server returned NOT OK\n");
    const LONG result = HandleServerReply(code, verification);
    // A reply such as TIME or MESSAGE yields 0 here. It must still count as a failure, or the
    // transaction would go on unenciphered although encryption was asked for.
    return result != 0 ? result : veltNoEncryption;
  }
  if (verification.IsEmpty()) return veltNoEncryption;
  cipher->MassageVerificationString(verification);
  if (const LONG result = WriteAndGetOk("CRYPTENABLE", verification)) {
    _TRACE("HandShake: CRYPTENABLE failed\n");
    return result;
  }
  // Kept local until the server has accepted CRYPTENABLE, because SendCommand enciphers as soon as
  // m_cipher is set and both setup commands must go out in the clear.
  m_cipher = std::move(cipher);
  return 0;
}
