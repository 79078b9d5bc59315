// The way of a received message into its folder, and of people into the address book.
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/messages/message_mgr.h"
#include "suite/postcore/persons/person_questions.h"
#include "suite/postcore/store/known_mails.h"
#include "suite/postcore/store/store_folder.h"

namespace {

// The name under which a person enters the address book.
CString nameFor(const TAddress& address) {
  // Without a usable name, 'info@host' gives 'info', the Left(4) before the sign; an address with
  // no '@' is taken whole.
  const CString name = CPersonList::MakeValidName(address.m_strDisplayName);
  const int at = address.m_strAddress.Find('@');
  return !name.IsEmpty() ? name : at < 0 ? address.m_strAddress : address.m_strAddress.Left(at);
}

}  // namespace

// --- The address book ---

// Who said no would be asked again with each letter.
bool CMessageMgr::IsToBeAskedAbout(const CString& address) {
  const CStoreLock lock;
  // In lower case, so that two spellings of an address count as one. insert says true only the
  // first time, and the address is noted before anybody has answered.
  return m_askedAbout.insert(CString(address).MakeLower()).second;
}

void CMessageMgr::OfferToAddressBook(const TAddress& person, int moreFollow,
                                     UserResponseType& answer) {
  CPersonList& addressBook = m_pEngine->GetAddressBook();
  CString name = nameFor(person), address = person.m_strAddress;
  // A part of an address is another one.
  if (answer == answerCancel || address.IsEmpty() ||
      address.GetLength() > CPerson::GetMaxAddressLength() ||
      m_pEngine->GetProfile().IsOwnAddress(address)) {
    return;
  }
  // Without a name it says nothing new of somebody who is there.
  if (person.m_strDisplayName.IsEmpty()
          ? addressBook.AddressIsInList(address)
          : addressBook.PersonIsInList(CPersonList::MakeValidName(name), address)) {
    return;
  }
  // `answer` goes from one person to the next: yes to all spares the later questions, cancel ends
  // them above. With nobody to ask, the caller's own value decides.
  if (answer != answerYesToAll && m_pConfirmAddPerson) {
    // Comes after the look into the address book, so that only people who would be new are noted
    // as asked about.
    if (!IsToBeAskedAbout(address)) return;
    answer = m_pConfirmAddPerson(name, address, moreFollow);
  }
  unsigned int ignored = 0;
  if ((answer == answerYes || answer == answerYesToAll) &&
      !addressBook.AddPersonIfUnique(name, address, ignored)) {
    warnWhenLowOnDiskSpace();  // which may be why
  }
}

void CMessageMgr::AddRecipientAddressesToAddressBook(const CMailAddressList& addresses,
                                                     int moreFollow, UserResponseType& answer) {
  // GetNext moves `position` on before the question is put, so for three addresses and nothing to
  // follow, `moreFollow` is 1, 1 and 0.
  for (POSITION position = addresses.GetHeadPosition(); position;) {
    const TAddress& entry = *addresses.GetNext(position);
    // Nobody wants to answer once for each of thirty people.
    OfferToAddressBook(entry, moreFollow || position, answer);
  }
}

// --- Received mail ---

int CMessageMgr::AddMessageToFolder(const char* file, DWORD folder, DWORD& newID) {
  if (warnWhenLowOnDiskSpace()) return 0;
  const CStoreFolder open(m_pSession, folder);
  if (!open.IsOpen() || MailStore_AddMessage(m_pSession, file, &newID, messageUnread) != 0)
    return 0;
  // Only after the store has taken the message, or the tree would count one that isn't there.
  m_pEngine->GetMailFolderTree().IncrementMessageCount(folder, TRUE);
  return 1;
}

bool CMessageMgr::ApplyBlockedSenderList(DWORD folder, DWORD message) {
  CMessageInfo* found = nullptr;
  if (!GetMessageInfo(folder, message, found)) return false;
  const std::unique_ptr<CMessageInfo> info(found);
  if (!info->m_pFrom ||
      !m_pEngine->GetBlockedSenderList().AddressIsInList(info->m_pFrom->m_strAddress)) {
    return false;
  }
  DWORD newID = 0;
  // False when the move fails: the message is then treated like any other and goes through the
  // filters.
  return MoveMessage(folder, message, m_pEngine->GetMailFolderTree().GetSpamFolderID(), newID);
}

void CMessageMgr::NoteRuleFailure(const CString& subject) {
  const CStoreLock lock;
  m_ruleFailures.push_back(subject);
}

std::vector<CString> CMessageMgr::TakeRuleFailures() {
  const CStoreLock lock;
  // Emptied in the same step under the lock, so each failure is handed out once.
  return std::exchange(m_ruleFailures, {});
}

void CMessageMgr::ApplyFilters(DWORD folder, DWORD message, DWORD& newFolder) {
  // Set first, so the caller has a valid folder even when no rules are applied.
  newFolder = folder;
  if (m_rules.LoadIfChanged(m_pEngine->GetFilterFilePath()))
    m_rules.ApplyRules(folder, message, *m_pEngine, newFolder);
}

bool CMessageMgr::IsLatestInInbox(const char* file, DWORD& message) {
  const CStoreFolder inbox(m_pSession, m_pEngine->GetMailFolderTree().GetInboxFolderID());
  if (!inbox.IsOpen() || MailStore_GetLastMessage(m_pSession, &message) != 0) return false;
  const CEnvelope envelope = readEnvelope(m_pSession, message);
  CFile mail;
  char stored[MAX_PATH] = "";
  // The sizes are compared first: 4000 bytes against 4001 end it without extracting anything.
  // shareDenyNone lets others open the file while it is open here.
  if (!envelope || !mail.Open(file, CFile::modeRead | CFile::shareDenyNone) ||
      mail.GetLength() != envelope->size ||
      MailStore_ExtractMessage(m_pSession, message, stored) != 0) {
    return false;
  }
  const bool isSame = isSameMail(file, stored);
  DeleteFile(stored);
  return isSame;
}

int CMessageMgr::MessageReceived(const char* file, int moreFollow, UserResponseType& answer,
                                 CString& messageID, SYSTEMTIME& received, BOOL mayBeStored) {
  const CMailFolderTree& folders = m_pEngine->GetMailFolderTree();
  const DWORD inbox = folders.GetInboxFolderID();
  DWORD message = 0;
  // A message that an earlier transfer may have stored already is looked for first, so it isn't
  // added twice. If found, it goes through the rest like a new one.
  const int isAdded =
      (mayBeStored && IsLatestInInbox(file, message)) || AddMessageToFolder(file, inbox, message);
  if (isAdded) {
    CMessageInfo* found = nullptr;
    GetMessageInfo(inbox, message, found);
    const std::unique_ptr<CMessageInfo> info(found);
    if (info) info->m_odtAdded.GetAsSystemTime(received);
    // Read from the file, which is deleted below whether the message was stored or not.
    messageID = GetIdentity(file);
    if (!ApplyBlockedSenderList(inbox, message)) {
      DWORD newFolder = inbox;
      ApplyFilters(inbox, message, newFolder);
      const BOOL isWanted = newFolder != noFolder && newFolder != folders.GetTrashFolderID() &&
                            newFolder != folders.GetSpamFolderID();
      // `info` was read before the filters ran, so the sender is known even if the message has
      // moved since.
      if (isWanted && info && info->m_pFrom && m_pEngine->GetProfile().GetAutoAddToAddressBook())
        OfferToAddressBook(*info->m_pFrom, moreFollow, answer);
      if (newFolder == inbox) Tell(inbox, message, WM_MAIL_INSERT_MESSAGE);
    }
  }
  DeleteFile(file);
  return isAdded;
}
