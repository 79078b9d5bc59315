/*
 * Works with the messages still on a POP3 server: deletes those that were deleted here, and lists
 * or deletes headers for a window. CMailDeleter and CMailHeaderReceiver each connect, do their
 * work through the client's handle and disconnect. POP3 numbers belong to one session, so both
 * deletions first build a CServerNumbers, which turns lasting unique IDs into the numbers of this
 * connection. A deletion takes effect only when the session ends properly, so the result of
 * Disconnect counts too.
 */
#include "suite/postcore/server_messages.h"

#include <algorithm>
#include <memory>

#include "platform/mailstore/parser.h"
#include "suite/basekit/basekit.h"
#include "suite/postcore/downloaded_message_list.h"
#include "suite/postcore/mail_communicator.h"
#include "suite/postcore/mail_notifications.h"
#include "suite/postcore/message_mgr.h"

namespace {

CString Lower(const CString& text) {
  CString lower = text;
  lower.MakeLower();
  return lower;
}

// Only zones west of Greenwich count, and only their whole hours.
CTime ServerDate(const PARSE822_MESSAGE& message) {
  if (!message.date.wYear) return CTime(0);
  const CTime date(message.date);
  // A zone of -500 adds 5 hours: 10:00 becomes 15:00. With -330 the division leaves 3 hours.
  return message.zone < 0 ? date + CTimeSpan(0, -message.zone / 100, 0, 0) : date;
}

}  // namespace

// The list is freed even after a failure, which m_bComplete remembers. Keys are lower case, as
// Find looks them up, and try_emplace keeps the first number when an ID comes twice.
CServerNumbers::CServerNumbers(int client) {
  POP3_UIDL* list = nullptr;
  m_bComplete = POP3_GetUIDLList(client, &list) == 0;
  for (const POP3_UIDL* entry = list; entry; entry = entry->next)
    m_numbers.try_emplace(Lower(entry->uniqueId), entry->number);
  POP3_FreeUIDLList(list);
}

// 0 means that the ID isn't there, since POP3 numbers begin at 1.
int CServerNumbers::Find(const CString& uniqueID) const {
  const auto found = m_numbers.find(Lower(uniqueID));
  return found == m_numbers.end() ? 0 : found->second;
}

// --- Deleting what was deleted here ---

DWORD CMailDeleter::GetMessagesToRemoveCount() {
  CRegistry registry;
  return registry.Connect(CRegistry::keyLocalMachine) &&
                 registry.OpenKey(CMessageMgr::GetRemoveFromServerKey())
             ? registry.GetNumberOfValues()
             : 0;
}

void CMailDeleter::OnStep(Step step, const TMailAccount& account) {
  if (step == Step::Create) {
    m_pCommunicator->SendCommunicationStateChangedNotification(communicationRemoving, 0, 0,
                                                               account.m_strServer, "");
  }
}

BOOL CMailDeleter::Run(CMailCommunicator& communicator, const TMailAccount& account) {
  m_pCommunicator = &communicator;
  // When Connect fails, RemoveMessages isn't tried, yet Disconnect still runs.
  const BOOL isDone = Connect(account) && RemoveMessages(account);
  return Disconnect() == 0 && isDone;
}

BOOL CMailDeleter::RemoveMessages(const TMailAccount& account) {
  CDownloadedMessageList downloaded(account.m_strEmailAddress);
  const CServerNumbers onServer(GetClient());
  CRegistry registry;
  if (!downloaded.Load() || !onServer.IsComplete() ||
      !registry.Connect(CRegistry::keyLocalMachine) ||
      !registry.OpenKey(CMessageMgr::GetRemoveFromServerKey())) {
    return FALSE;
  }
  CStringArray messageIDs;
  CString name;
  CRegistry::KeyValueTypes type;
  DWORD size = 0;
  // The names are gathered first, since deleting values during the enumeration would shift the
  // indexes and skip some.
  for (DWORD i = 0; registry.EnumerateValues(i, name, type, nullptr, size); ++i)
    messageIDs.Add(name);
  const int before = downloaded.GetCount();
  BOOL isAllDone = TRUE;
  for (int i = 0; i < messageIDs.GetSize() && !WasCancelled(); ++i) {
    const TDownloadedMessage* const message = downloaded.FindByMessageId(messageIDs[i]);
    const int number = message ? onServer.Find(message->m_strUniqueID) : 0;
    // A message unknown here or gone from the server keeps its registry value and isn't a failure.
    if (!number) continue;
    if (POP3_DeleteMessage(GetClient(), number) != 0) {
      isAllDone = FALSE;
      continue;
    }
    registry.DeleteValue(messageIDs[i]);
    // The ID is copied because message points into the list that Remove changes.
    downloaded.Remove(CString(message->m_strUniqueID));
  }
  if (downloaded.GetCount() != before) downloaded.SaveAll();
  return isAllDone;
}

// --- The window of messages on a server ---

CMessageHeader* CMailHeaderReceiver::ReadHeader(int number) {
  char file[MAX_PATH] = "";
  // With 0 body lines just the header is fetched, into a temporary file that is deleted below.
  if (POP3_GetMessageTop(GetClient(), number, 0, file) != 0) return nullptr;
  auto header = std::make_unique<CMessageHeader>();
  MailParser* const parser = Parse822_Create();
  PARSE822_MESSAGE* message = nullptr;
  // A header that can't be parsed still yields an entry, with its number but without subject or
  // sender.
  if (Parse822_ParseMessage(parser, file, &message, true) == 0) {
    header->m_strSubject = message->subject;
    header->m_strMessageID = message->messageId;
    if (message->from) header->m_strSender = message->from->address;
    header->m_serverDate = ServerDate(*message);
  }
  Parse822_Destroy(parser);
  DeleteFile(file);
  header->m_nNumber = number;
  POP3_GetMessageSize(GetClient(), number, &header->m_dwSize);
  char uniqueID[1024];
  DWORD length = sizeof uniqueID;
  if (POP3_GetUIDL(GetClient(), number, uniqueID, &length) == 0) header->m_strUniqueID = uniqueID;
  return header.release();
}

void CMailHeaderReceiver::ListHeaders(const TMailAccount& account, HWND window) {
  int count = 0;
  DWORD size = 0;
  if (Connect(account) && POP3_GetStatus(GetClient(), &count, &size) == 0) {
    for (int number = 1; number <= count && !WasCancelled(); ++number) {
      CMessageHeader* const header = ReadHeader(number);
      if (!header) break;
      if (IsWindow(window)) {
        // The window takes over the header; without a window it is freed here.
        SendMessage(window, WM_MAIL_SERVER_HEADER, reinterpret_cast<WPARAM>(header), 0);
      } else {
        delete header;
      }
    }
  }
  Disconnect();
}

// Their numbers may have changed since they were listed.
BOOL CMailHeaderReceiver::DeleteHeaders(const TMailAccount& account,
                                        const CMessageHeaders& headers) {
  BOOL isDone = Connect(account);
  if (isDone) {
    const CServerNumbers onServer(GetClient());
    isDone = onServer.IsComplete();
    for (POSITION position = headers.GetHeadPosition(); position && !WasCancelled();) {
      // An ID no longer on the server gives 0 and counts as done.
      const int number = onServer.Find(headers.GetNext(position)->m_strUniqueID);
      if (number && POP3_DeleteMessage(GetClient(), number) != 0) isDone = FALSE;
    }
  }
  const BOOL wasCancelled = WasCancelled();
  return Disconnect() == 0 && isDone && !wasCancelled;  // the server deletes when it is left
}
