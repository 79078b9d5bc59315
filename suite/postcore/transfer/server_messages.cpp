/*
 * Matches messages known here with those on a POP3 server, to delete them there or to show their
 * headers. Message numbers hold for one session only, so each deletion fetches the unique IDs
 * anew, looks up the current numbers and lets the base class compare identities before anything is
 * marked. Results count as final only after Disconnect has succeeded, since the server deletes at
 * that point. The registry holds the identities still to be removed, and they leave it only after
 * the list of downloaded messages has been saved.
 */
#include "suite/postcore/transfer/server_messages.h"

#include <algorithm>
#include <memory>

#include "platform/mailstore/parser.h"
#include "suite/basekit/basekit.h"
#include "suite/postcore/messages/message_mgr.h"
#include "suite/postcore/resource.h"
#include "suite/postcore/store/mail_notifications.h"
#include "suite/postcore/transfer/mail_communicator.h"
#include "suite/postprefs/mail.h"

namespace {

CString inSmallLetters(const CString& text) {
  CString lower = text;
  lower.MakeLower();
  return lower;
}

// Only zones west of Greenwich count, and only their whole hours.
CTime serverDate(const PARSE822_MESSAGE& message) {
  // A year of 0 means that the message has no usable date.
  if (!message.date.wYear) return CTime(0);
  const CTime date(message.date);
  // The zone is written as hours times 100 plus minutes: 10:00 at -500 becomes 15:00, at -330 it
  // becomes 13:00, and at +200 it stays 10:00.
  return message.zone < 0 ? date + CTimeSpan(0, -message.zone / 100, 0, 0) : date;
}

}  // namespace

CServerNumbers::CServerNumbers(int client) {
  POP3_UIDL* list = nullptr;
  m_bComplete = POP3_GetUIDLList(client, &list) == 0;
  // If two IDs differ only in case, the first keeps its number, as try_emplace doesn't replace an
  // entry.
  for (const POP3_UIDL* entry = list; entry; entry = entry->next)
    m_numbers.try_emplace(inSmallLetters(entry->uniqueId), entry->number);
  POP3_FreeUIDLList(list);
}

int CServerNumbers::Find(const CString& uniqueID) const {
  const auto found = m_numbers.find(inSmallLetters(uniqueID));
  // Zero can stand for a missing message because POP3 numbers messages from 1.
  return found == m_numbers.end() ? 0 : found->second;
}

// --- Deleting what was deleted here ---

static bool openRemoveList(CRegistry& registry) {
  return registry.Connect(CRegistry::keyLocalMachine) &&
         registry.OpenKey(CMessageMgr::GetRemoveFromServerKey());
}

DWORD CMailDeleter::GetMessagesToRemoveCount() {
  CRegistry registry;
  return openRemoveList(registry) ? registry.GetNumberOfValues() : 0;
}

std::vector<CString> CMailDeleter::GetMessagesToRemove() {
  std::vector<CString> identities;
  CRegistry registry;
  if (!openRemoveList(registry)) return identities;
  CString identity;
  CRegistry::KeyValueTypes type;
  DWORD size = 0;
  // The names of the values are the identities; their data isn't asked for.
  for (DWORD i = 0; registry.EnumerateValues(i, identity, type, nullptr, size); ++i)
    identities.push_back(identity);
  return identities;
}

BOOL CMailDeleter::Forget(const std::vector<CString>& identities) {
  CRegistry registry;
  BOOL isDone = openRemoveList(registry);
  // Stops at the first value that can't be deleted. Those before it are gone from the list by
  // then, those after it stay.
  for (const CString& identity : identities) isDone = isDone && registry.DeleteValue(identity);
  return isDone;
}

BOOL CMailDeleter::IsWanted(const CMail& settings) {
  return settings.GetLeaveOnServer() && settings.GetRemoveFromServerWhenDeleted();
}

void CMailDeleter::OnStep(Step step, const TMailAccount& account) {
  // Only the first step is reported, so the notification goes out once for each Connect.
  if (step == Step::Create) {
    m_pCommunicator->SendCommunicationStateChangedNotification(communicationRemoving, 0, 0,
                                                               account.m_strServer, "");
  }
}

// The server deletes when it is left. Until then all stays listed, to be tried again.
BOOL CMailDeleter::Run(CMailCommunicator& communicator, const TMailAccount& account) {
  // Must be set before Connect, which calls OnStep.
  m_pCommunicator = &communicator;
  DWORD lastStored = 0;
  CDownloadedMessageList downloaded(account);
  if (!communicator.GetLastStoredMessage(lastStored) || !downloaded.Load(lastStored)) return FALSE;
  std::vector<TDownloadedMessage> wanted, removed;
  for (const CString& messageID : GetMessagesToRemove())
    if (const auto* const message = downloaded.FindByMessageId(messageID))
      wanted.push_back(*message);
  if (wanted.empty()) return TRUE;  // a server that is out of reach holds up only its own
  if (communicator.HasFailed(account)) return FALSE;
  const BOOL isDone = Connect(account) && RemoveMessages(wanted, removed);
  // Runs after a failed Connect too, to give up the client. If the farewell fails, both lists stay
  // as they are, because the server may have deleted nothing.
  if (Disconnect() != 0) return FALSE;
  if (removed.empty()) return isDone;
  std::vector<CString> identities;
  for (const TDownloadedMessage& message : removed) {
    identities.push_back(message.m_strMessageID);
    downloaded.Remove(message.m_strUniqueID);
  }
  // The order matters: if saving fails, the identities stay in the registry for another attempt.
  // What was removed is forgotten even when other messages are left, and isDone then still makes
  // the result FALSE.
  return downloaded.SaveAll() && Forget(identities) && isDone;
}

bool CMailDeleter::RemoveMessages(const std::vector<TDownloadedMessage>& wanted,
                                  std::vector<TDownloadedMessage>& removed) {
  const CServerNumbers onServer(GetClient());
  // In an incomplete list, a message that is still there could seem to be gone.
  if (!onServer.IsComplete()) return false;
  std::vector<TListedMessage> listed;
  std::vector<TDownloadedMessage> there;
  for (const TDownloadedMessage& message : wanted) {
    const int number = onServer.Find(message.m_strUniqueID);
    if (!number) continue;
    listed.push_back({number, message.m_strMessageID, message.m_strUniqueID});
    // Grows in step with `listed`, so that a place in `deleted` leads back to the downloaded
    // message.
    there.push_back(message);
  }
  std::vector<std::size_t> deleted;
  const bool isAllDone = DeleteThoseStillThere(listed, deleted);
  for (const std::size_t place : deleted) removed.push_back(there[place]);
  return isAllDone;
}

// --- The window of messages on a server ---

CMessageHeader* CMailHeaderReceiver::ReadHeader(int number) {
  char file[MAX_PATH] = "";
  const int result = POP3_GetMessageTop(GetClient(), number, 0, file);
  // A refused message still gets a line in the window, with a substitute subject. Another failure
  // gives nullptr, which ends the listing.
  if (result != 0 && result != POP3_REFUSED) return nullptr;
  auto header = std::make_unique<CMessageHeader>();
  if (result == 0)
    ReadFile(file, *header);
  else
    header->m_strSubject = CString(MAKEINTRESOURCE(IDS_NO_HEADERS));
  header->m_nNumber = number;
  POP3_GetMessageSize(GetClient(), number, &header->m_dwSize);
  char uniqueID[1024];
  DWORD length = sizeof uniqueID;
  // If the server gives no ID, the field stays empty and the header is shown all the same.
  if (POP3_GetUIDL(GetClient(), number, uniqueID, &length) == 0) header->m_strUniqueID = uniqueID;
  return header.release();
}

void CMailHeaderReceiver::ReadFile(const char* file, CMessageHeader& header) {
  MailParser* const parser = Parse822_Create();
  PARSE822_MESSAGE* message = nullptr;
  if (Parse822_ParseMessage(parser, file, &message, true) == 0) {
    header.m_strSubject = message->subject;
    if (message->from) header.m_strSender = message->from->address;
    header.m_serverDate = serverDate(*message);
  }
  Parse822_Destroy(parser);
  // Worked out even when parsing failed, and before the file is deleted, since it is read from
  // there.
  header.m_strIdentity = CMessageMgr::GetIdentity(file);
  DeleteFile(file);
}

BOOL CMailHeaderReceiver::ListHeaders(const TMailAccount& account, HWND window) {
  // The lists that are needed, too, come first: a question in between would hold the headers up.
  POP3_MESSAGE* list = nullptr;
  BOOL isDone = Connect(account) && POP3_GetMessageList(GetClient(), &list) == 0;
  if (isDone) {
    std::vector<int> numbers;
    for (const POP3_MESSAGE* each = list; each; each = each->next) numbers.push_back(each->number);
    POP3_FreeMessageList(list);
    char uniqueID[1024];
    DWORD length = sizeof uniqueID;
    // The answer isn't used here. Asking for one ID now gets that question out of the way before
    // the headers are announced.
    if (!numbers.empty()) POP3_GetUIDL(GetClient(), numbers.front(), uniqueID, &length);
    AnnounceHeaders(numbers);
    for (const int number : numbers) {
      if (WasCancelled()) break;
      CMessageHeader* const header = ReadHeader(number);
      isDone = header != nullptr;
      if (!isDone) break;
      // SendMessage hands the header over to the window. Once the window is closed nobody would
      // take it, so it is deleted here.
      if (IsWindow(window)) {
        SendMessage(window, WM_MAIL_SERVER_HEADER, reinterpret_cast<WPARAM>(header), 0);
      } else {
        delete header;
      }
    }
  }
  // Read before the farewell, so a cancel that comes during it no longer changes the result.
  const BOOL wasCancelled = WasCancelled();
  Disconnect();
  return isDone || wasCancelled;
}

// Their numbers may have changed since they were listed.
BOOL CMailHeaderReceiver::DeleteHeaders(const TMailAccount& account,
                                        const CMessageHeaders& headers) {
  BOOL isDone = Connect(account);
  if (isDone) {
    const CServerNumbers onServer(GetClient());
    std::vector<TListedMessage> listed;
    for (POSITION position = headers.GetHeadPosition(); position;) {
      const CMessageHeader& header = *headers.GetNext(position);
      const int number = onServer.Find(header.m_strUniqueID);
      // One that the server doesn't list is passed over as already gone.
      if (number) listed.push_back({number, header.m_strIdentity, header.m_strUniqueID});
    }
    std::vector<std::size_t> deleted;
    // Messages missing from an incomplete list can't be taken as gone, so the result is FALSE
    // then, though those that were found are still deleted.
    isDone = DeleteThoseStillThere(listed, deleted) && onServer.IsComplete();
  }
  const BOOL wasCancelled = WasCancelled();
  return Disconnect() == 0 && isDone && !wasCancelled;  // the server deletes when it is left
}
