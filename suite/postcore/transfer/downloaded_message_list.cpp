/*
 * Keeps the list of messages already fetched from an account, by their unique IDs, so that they
 * don't come again. The list lives in a ".uidl" file, while Add can note single messages in a
 * registry journal, which spares writing the whole file each time. Load reads the file, lets the
 * journal's entries override it and saves the two as one; Save deletes the journal once the file
 * is written. Load has to come before the lookups, since the constructors only work out names.
 */
#include "suite/postcore/transfer/downloaded_message_list.h"

#include <algorithm>
#include <cstring>

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/postcore/messages/message_mgr.h"
#include "suite/postprefs/mail.h"

namespace {

constexpr char receivedValue[] = "Recevied Time";  // as it has always been spelled
constexpr char storedValue[] = "Last Stored";

// In the name of a key or a file a server's text may not lead elsewhere.
CString encoded(const CString& text, const char* characters) {
  CString encoded;
  for (int i = 0; i < text.GetLength(); ++i) {
    CString code(text[i]);
    // The percent sign is coded as well, or decoded() would take one from the text for a code.
    // With the backslash listed, "a\b%" becomes "a%5Cb%25".
    if (text[i] == '%' || std::strchr(characters, text[i]))
      code.Format("%%%02X", static_cast<unsigned char>(text[i]));
    encoded += code;
  }
  return encoded;
}

CString decoded(const CString& text) {
  CString decoded;
  for (int i = 0; i < text.GetLength(); ++i) {
    const BOOL isCode = text[i] == '%' && i + 2 < text.GetLength();
    decoded += isCode ? static_cast<char>(std::strtol(text.Mid(i + 1, 2), nullptr, 16)) : text[i];
    if (isCode) i += 2;
  }
  return decoded;
}

CString pathFor(const CString& account) {
  CMail settings;
  settings.Load(CProfileReg::GetDefaultProfileName());
  CString path = settings.GetRootFolder();
  QvaPathAppend(path, "mailbox");
  constexpr int longestName = 240;
  QvaPathAppend(path, encoded(account, "\\/:*?\"<>|").Left(longestName) + ".uidl");
  return path;
}

// Servers give their IDs without knowing of each other, so their lists must not mix.
CString nameFor(const TMailAccount& account) {
  const CString& address = account.m_strEmailAddress;
  CString own;
  own.Format("%s %s@%s:%ld", address.GetString(), account.m_strAccount.GetString(),
             account.m_strServer.GetString(), account.m_nPort);
  CMail settings;
  settings.Load(CProfileReg::GetDefaultProfileName());
  // Counts the profile's main account and its further servers that use this address: 1 + 1 = 2
  // calls for the longer name. That name also stays in use once its file exists, so the list is
  // still found when the other account is gone.
  int accounts = settings.GetSTR(CProfile::EmailAddress).CompareNoCase(address) == 0;
  for (int i = 0; i < settings.GetServers().GetSize(); ++i)
    accounts += settings.GetServers()[i].GetEmailAddress().CompareNoCase(address) == 0;
  return accounts > 1 || FileExists(pathFor(own)) ? own : address;
}

CString contentOf(const CString& path) {
  // A missing file is an empty list and no failure; one that can't be read throws, which Load and
  // Save handle.
  if (!FileExists(path)) return CString();
  return readFileContent(path);
}

}  // namespace

BOOL CDownloadedMessageList::ForgetAll(const CString& mailbox) {
  CFileFind lists;
  BOOL isDone = TRUE;
  for (BOOL isMore = lists.FindFile(mailbox + "\\*.uidl"); isMore;) {
    // FindNextFile has to run before GetFilePath, and it tells whether more files follow, so the
    // last file is still handled after it returns FALSE.
    isMore = lists.FindNextFile();
    // Save leaves the lists read-only, and DeleteFile refuses such files.
    SetFileAttributes(lists.GetFilePath(), FILE_ATTRIBUTE_NORMAL);
    isDone = DeleteFile(lists.GetFilePath()) && isDone;
  }
  return isDone;
}

CDownloadedMessageList::CDownloadedMessageList(const char* account)
    : m_strAccount(account), m_strPath(pathFor(account)) {}

CDownloadedMessageList::CDownloadedMessageList(const TMailAccount& account)
    : CDownloadedMessageList(nameFor(account)) {
  if (m_strAccount != account.m_strEmailAddress) m_strCommonAccount = account.m_strEmailAddress;
}

CString CDownloadedMessageList::GetJournalKey() const {
  return CMessageMgr::GetpostcoreKeyForCurrentProfile() + "\\" + encoded(m_strAccount, "\\") +
         "Downloaded Messages";
}

BOOL CDownloadedMessageList::Load(DWORD lastStored) {
  // An account that has no file under its own name yet starts from the list under the plain
  // address. `common` is made without a common account itself, so this goes only one level deep.
  if (!m_strCommonAccount.IsEmpty() && !FileExists(m_strPath)) {
    CDownloadedMessageList common(m_strCommonAccount);
    if (!common.Load(lastStored)) return FALSE;
    m_messages = std::move(common.m_messages);
    if (!SaveAll()) return FALSE;
  }
  try {
    ReadRecords(contentOf(m_strPath));
  } catch (CFileException* failure) {
    failure->Delete();
    return FALSE;  // all mail would come again
  }
  // ReadJournal also counts the entries it passes over, so that saving clears those away too.
  if (ReadJournal(lastStored) > 0) static_cast<void>(SaveAll());  // else the journal goes on
  return TRUE;
}

// Of several records with the same unique ID the last one counts. One that was cut off is none.
void CDownloadedMessageList::ReadRecords(const CString& content) {
  // A record is the unique ID, a null, the message ID, a null and the 16 bytes of a SYSTEMTIME:
  // for "17" and "m1" that is 3 + 3 + 16 = 22 bytes.
  std::string_view rest = content.view();
  const auto text = [&] {
    const std::size_t end = std::min(rest.find('\0'), rest.size());
    const CString result(rest.substr(0, end));
    rest.remove_prefix(std::min(end + 1, rest.size()));
    return result;
  };
  while (!rest.empty()) {
    const CString uniqueID = text(), messageID = text();
    SYSTEMTIME received{};
    if (rest.size() < sizeof received) return;
    std::memcpy(&received, rest.data(), sizeof received);
    rest.remove_prefix(sizeof received);
    Add(uniqueID, messageID, received, Journal::Leave);
  }
}

int CDownloadedMessageList::ReadJournal(DWORD lastStored) {
  CRegistry registry;
  if (!registry.Connect(CRegistry::keyLocalMachine) || !registry.OpenKey(GetJournalKey())) return 0;
  const std::vector<CString> names = basekit::subkeysOf(registry);
  for (const CString& name : names) {
    CString messageID;
    CTime received;
    DWORD storedAs = 0;
    if (!registry.OpenKey(GetJournalKey() + "\\" + name)) continue;
    registry.GetValue("MessageID", messageID);
    registry.GetValue(receivedValue, received);
    registry.GetValue(storedValue, storedAs);
    // An entry noted with a higher number than the caller's is ignored: one with 12 isn't taken by
    // Load(10), so Find doesn't know that message.
    if (storedAs > lastStored) continue;
    SYSTEMTIME time{};
    received.GetAsSystemTime(time);
    Add(decoded(name), messageID, time, Journal::Leave);
  }
  return static_cast<int>(names.size());
}

bool CDownloadedMessageList::Save(BOOL rewrite) {
  try {
    // Without `rewrite` the records go behind the old ones, which works because ReadRecords lets
    // the last one of an ID count.
    CString content = rewrite ? CString() : contentOf(m_strPath);
    for (const auto& [uniqueID, message] : m_messages) {
      const char* const received = reinterpret_cast<const char*>(&message.m_received);
      content += message.m_strUniqueID + '\0' + message.m_strMessageID + '\0' +
                 CString(received, sizeof message.m_received);
    }
    SetFileAttributes(m_strPath, FILE_ATTRIBUTE_NORMAL);
    RewriteFile(m_strPath, content);
  } catch (CFileException* failure) {
    failure->Delete();
    return false;
  }
  SetFileAttributes(m_strPath, FILE_ATTRIBUTE_READONLY);
  // Comes only after the file is written. Entries left by a failed save are simply added again by
  // the next Load.
  ForgetJournal();
  return true;
}

void CDownloadedMessageList::ForgetJournal() const {
  CRegistry registry;
  if (registry.Connect(CRegistry::keyLocalMachine)) registry.DeleteKey(GetJournalKey());
}

void CDownloadedMessageList::Add(const char* uniqueID, const char* messageID,
                                 const SYSTEMTIME& received, Journal journal, DWORD lastStored) {
  m_messages[uniqueID] = {uniqueID, messageID, received};
  // Records that come from the file or the journal are stored already and needn't be noted again.
  if (journal == Journal::Leave) return;
  CRegistry registry;
  if (registry.Connect(CRegistry::keyLocalMachine) &&
      registry.CreateKey(GetJournalKey() + "\\" + encoded(uniqueID, "\\"))) {
    registry.SetValue("MessageID", messageID);
    registry.SetValue(receivedValue, CTime(received));
    registry.SetValue(storedValue, lastStored);
  }
}

BOOL CDownloadedMessageList::Remove(const char* uniqueID) {
  // Only the list in memory changes. A Save without `rewrite` keeps the old record in the file,
  // and the next Load would bring it back.
  m_messages.erase(uniqueID);
  return TRUE;
}

void CDownloadedMessageList::KeepOnly(const std::set<CString>& uniqueIDs) {
  if (std::erase_if(m_messages,
                    [&](const auto& entry) { return !uniqueIDs.contains(entry.first); }))
    static_cast<void>(SaveAll());  // too long a list does no harm
}

const TDownloadedMessage* CDownloadedMessageList::Find(const char* uniqueID) const {
  const auto found = m_messages.find(uniqueID);
  return found == m_messages.end() ? nullptr : &found->second;
}

const TDownloadedMessage* CDownloadedMessageList::FindByMessageId(const char* messageID) const {
  // An empty ID finds nothing; otherwise it would match the first message that came without one.
  for (const auto& [uniqueID, message] : m_messages)
    if (*messageID && message.m_strMessageID == messageID) return &message;
  return nullptr;
}
