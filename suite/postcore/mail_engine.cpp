/*
 * Opens and closes a profile and looks after what belongs to its mailbox: the store, the folders,
 * the address lists, the rules and the temporary folders. OpenProfile builds the parts up in a
 * fixed order and begins fetching mail last; CloseProfile stops the transfers first and then takes
 * the rest down. A mark in the profile's settings tells the next start whether the last one ended
 * in order, and decides how much is counted and tidied up. Work that a transfer would disturb runs
 * between DisableCommunication and EnableCommunication.
 */
#include "suite/postcore/mail_engine.h"

#include "platform/windows/framework/framework.h"
#include "suite/basekit/basekit.h"
#include "suite/postcore/persons/person_questions.h"
#include "suite/postcore/resource.h"
#include "suite/postcore/store/store_lock.h"
#include "suite/provider/provider.h"

namespace {

// Compared with the client named in the profile: when that is another program, the checks for mail
// aren't started here.
constexpr char ownClient[] = "Quorvanta MailBox";

// True also for a file that can't be read for other reasons, so it is left alone rather than
// replaced.
bool isInUse(const CString& path) {
  CFile file;
  return FileExists(path) && !file.Open(path, CFile::modeRead | CFile::shareDenyNone);
}

// Under which a damaged file is kept, so that nothing of it is lost.
CString nameForDamaged(const CString& path) {
  const CString base = path.Left(path.ReverseFind('.'));
  // For "rules.dat" this is "rules.bad", then "rules2.bad", "rules3.bad" and so on, until a name
  // is free.
  CString name = base + ".bad";
  for (int number = 2; FileExists(name); ++number)
    name.Format("%s%d.bad", base.GetString(), number);
  return name;
}

// An address of the provider's, which it may set otherwise.
CString providerAddress(const char* name, const char* usual) {
  CRegistry registry;
  CString address;
  if (registry.Connect(CRegistry::keyLocalMachine) &&
      registry.OpenKey("SOFTWARE\\Quorvanta Network\\5.0\\postcore", CRegistry::permissionRead)) {
    registry.GetValue(name, address);
  }
  // Empty when the key can't be opened, for instance; then the usual address holds.
  return address.IsEmpty() ? CString(usual) : address;
}

CString welcomeLetter() {
  const HINSTANCE module = AfxFindResourceHandle(MAKEINTRESOURCE(IDR_WELCOME_LETTER), "TEXT");
  const HRSRC resource = FindResource(module, MAKEINTRESOURCE(IDR_WELCOME_LETTER), "TEXT");
  const auto* const text = static_cast<const char*>(LockResource(LoadResource(module, resource)));
  // A resource has no closing zero, so its size has to go along. A missing one makes an empty
  // letter.
  return text ? CString(text, static_cast<int>(SizeofResource(module, resource))) : CString();
}

// The caller owns the rule. It starts switched off, so no mail is moved or deleted before the
// person wants it.
CFilterRule* junkRule(UINT name, EFilterType test, EFilterAction action, DWORD folder) {
  auto* const rule = new CFilterRule;
  rule->SetMayBeEdited(FALSE);
  rule->SetMayBeDeleted(FALSE);
  rule->SetRuleName(CString(MAKEINTRESOURCE(name)));
  rule->SetState(ruleOff);
  rule->AddCondition({test, EFilterField{}, EFilterComparison{}, CString()});
  rule->SetAction({action, folder, CString()});
  return rule;
}

}  // namespace

CMailEngine::~CMailEngine() {
  CloseProfile();
  // CloseProfile closes just the store; the session is kept for the next profile and ends here.
  if (m_pSession) MailStore_CloseSession(m_pSession);
}

int CMailEngine::Uninitialize() {
  DeleteTempFolders();
  return 1;
}

CString CMailEngine::GetMailboxDirectory() const {
  CString path = GetProfile().GetRootFolder();
  QvaPathAppend(path, "mailbox");
  return path;
}

CString CMailEngine::GetPathOf(const char* file) const {
  CString path = GetMailboxDirectory();
  QvaPathAppend(path, file);
  return path;
}

// --- Opening and closing a profile ---

EOpenProfileResult CMailEngine::OpenProfile(CString profile) {
  // The old profile is closed even when the new one then can't be opened, so after a failure none
  // is open.
  CloseProfile();
  if (profile.IsEmpty()) return m_eOpenResult = profileWithoutName;
  LoadSettings(profile);
  if (!m_pSession) m_pSession = MailStore_OpenSession();
  if (!m_pSession) return m_eOpenResult = profileWithoutSession;
  BOOL isNew = FALSE;
  m_eOpenResult = OpenStore(isNew);
  if (m_eOpenResult != profileOpened) return m_eOpenResult;

  RecreateDeletedFolders();
  m_folderTree.Initialize(m_pSession, this);
  if (m_folderTree.GetInvisibleTempFolderID() == noFolder) m_folderTree.CreateInvisibleTempFolder();
  m_messageMgr.Initialize(m_pSession, this);
  m_communicator.Initialize(m_pSession, this);
  // Has to be set before WasClosedInOrder and NoteInOrder, which look up the mark under this name.
  m_strProfile = profile;
  m_bProfileOpen = TRUE;
  // Whoever was killed may not have come to counting what he did.
  const BOOL wasKilled = !WasClosedInOrder();
  // A new store is counted too, as it may have taken up folder files that were still there.
  if (isNew || MailStore_IsRestored(m_pSession) || wasKilled) CountAllMessages();
  if (wasKilled) DeleteHiddenMessages();
  // From here on the profile counts as killed until CloseProfile says otherwise. The old mark had
  // to be read before.
  NoteInOrder(FALSE);
  if (isNew) CreateDefaultInboxMessage();
  RepairMailStore();
  OpenAddressLists();
  CreateMissingFiles();
  // Comes last, as a transfer needs the repaired Outbox, the lists and the rules file.
  StartChecks();
  return m_eOpenResult;
}

void CMailEngine::CloseProfile() {
  // OpenProfile and the destructor call this in any case, also when nothing is open.
  if (!m_bProfileOpen) return;
  // First of all: a transfer uses everything else.
  m_communicator.Uninitialize();
  static_cast<void>(m_messageMgr.StoreReleases());  // or they are drafts at the next start
  m_folderTree.Uninitialize();
  m_messageMgr.Uninitialize();
  m_addressBook.Close();
  m_blockedSenders.Close();
  MailStore_CloseStore(m_pSession);
  // Noted after the store is closed, so an end before that counts as a kill, and before the name
  // is emptied, which the mark needs.
  NoteInOrder(TRUE);
  m_bProfileOpen = FALSE;
  m_strProfile.Empty();
  // All but the newest settings go, since m_pMail still points to those. There is at least one, as
  // a profile isn't open without LoadSettings.
  m_settings.erase(m_settings.begin(), m_settings.end() - 1);
}

bool CMailEngine::WasClosedInOrder() const {
  // A missing mark reads as FALSE, so a profile that was never opened doesn't count as killed.
  return !CProfileReg(m_strProfile).GetProfileInt("postcore", "Mailbox Open", FALSE);
}

void CMailEngine::NoteInOrder(BOOL inOrder) const {
  CProfileReg(m_strProfile).WriteProfileInt("postcore", "Mailbox Open", !inOrder);
}

// Their windows delete them, which nobody came to close.
void CMailEngine::DeleteHiddenMessages() {
  const DWORD hidden = m_folderTree.GetInvisibleTempFolderID();
  CMessageIDs left;
  m_folderTree.GetMessageIDs(hidden, left);
  static_cast<void>(m_messageMgr.DeleteMultipleMessages(hidden, left, nullptr));
}

// Adds settings instead of replacing the old ones, which live on until CloseProfile, so a
// reference somebody still holds stays valid after ReloadProfile.
void CMailEngine::LoadSettings(const CString& profile) {
  m_settings.push_back(std::make_unique<CMail>());
  if (!profile.IsEmpty()) m_settings.back()->Load(profile);
  m_pMail = m_settings.back().get();
}

void CMailEngine::ReloadProfile() {
  if (!m_bProfileOpen) return;
  LoadSettings(m_strProfile);
  if (GetProfile().GetClient() != ownClient) return;
  // Unlike StartChecks this fetches nothing at once; it just sets the timer anew or stops it.
  if (GetProfile().GetCheck() && !GetProfile().GetRestrictEmail()) {
    // The settings hold minutes and the check takes seconds: 10 become 600.
    m_communicator.StartPeriodicMailCheck(GetProfile().GetCheckMinutes() * 60);
  } else {
    m_communicator.StopPeriodicMailCheck();
  }
}

void CMailEngine::StartChecks() {
  if (GetProfile().GetClient() != ownClient || GetProfile().GetRestrictEmail()) return;
  // One pass at the start, even when the periodic check is switched off.
  m_communicator.ReceiveNow(TRUE, FALSE);
  if (GetProfile().GetCheck())
    m_communicator.StartPeriodicMailCheck(GetProfile().GetCheckMinutes() * 60);
}

// --- The store ---

EOpenProfileResult CMailEngine::OpenStore(BOOL& isNew) {
  const CString folder = GetMailboxDirectory();
  // All mail comes through the Inbox. Without one nothing of what servers have lies here.
  const BOOL hasInbox = FileExists(GetPathOf("001.msf"));
  // Otherwise messages noted as downloaded could be left on the servers though they no longer lie
  // here. If the notes can't be dropped, the store isn't opened at all.
  if (!hasInbox && !CDownloadedMessageList::ForgetAll(folder)) return profileStoreNotOpened;
  // The functions of the store return 0 for success.
  if (MailStore_OpenStore(m_pSession, folder) == 0) {
    TakeUpLostFolders();
    return profileOpened;
  }
  // The list of folders exists but can't be opened: creating a store now would put an empty list
  // in its place.
  if (FileExists(GetPathOf("mailstore.fdf"))) {
    warnWhenLowOnDiskSpace();  // which may be why
    return profileStoreNotOpened;
  }
  // With an Inbox file still there just the list is made anew, and the person gets no second
  // welcome.
  isNew = !hasInbox;
  return CreateDefaultEmptyMailStore() ? profileOpened : profileStoreNotCreated;
}

bool CMailEngine::CreateDefaultEmptyMailStore() {
  const CString folder = GetMailboxDirectory();
  CreateDirectoryPath(folder);
  if (MailStore_CreateStore(m_pSession, folder) != 0) return false;
  bool isDone = MailStore_OpenStore(m_pSession, folder) == 0;
  CFolderNodes folders;
  DWORD number = 0;
  // The order gives the folders their numbers from 1 on. It has to follow the values of
  // EFolderType, because TakeUpFolder and MailSystemFolderDeleted take the one for the other.
  for (const EFolderType type : {folderInbox, folderOutbox, folderTrash, folderSent, folderDrafts,
                                 folderJunk, folderInvisibleTemp}) {
    isDone = isDone && folders.CreateSystemFolder(m_pSession, type, ++number);
  }
  if (isDone) {
    TakeUpLostFolders();
    return true;
  }
  // The next time would take half a store for a whole one. The folders' files are taken up then.
  MailStore_CloseStore(m_pSession);
  DeleteFile(GetPathOf("mailstore.fdf"));
  return false;
}

// When only the list of folders was lost, or its latest entries, the mail is still there; just the
// names of the person's own folders are gone.
void CMailEngine::TakeUpLostFolders() {
  CFileFind files;
  BOOL isMore = files.FindFile(GetPathOf("00*.msf"));
  while (isMore) {
    // The first name can be read after the first FindNextFile, whose result already speaks of the
    // file after it.
    isMore = files.FindNextFile();
    // Base 10 is given because of the leading zeros, which would otherwise mean octal: "0012.msf"
    // is folder 12. A name without a number gives 0 and is passed over.
    if (const DWORD number = std::strtoul(files.GetFileName(), nullptr, 10)) TakeUpFolder(number);
  }
}

// One that is in the list already stays as it is, one without mail was never finished.
void CMailEngine::TakeUpFolder(DWORD number) {
  TFolderUserData userData;
  CString path;
  path.Format(CString(MAKEINTRESOURCE(IDS_RECOVERED_FOLDER)), number);
  path = CFolderNodes::GetPathBelowRoot(path);
  // Up to here the number is also the type, so a system folder gets back its usual path; the
  // others get a name made of their number.
  if (number <= folderJunk) {
    userData.m_eType = static_cast<EFolderType>(number);
    path = CFolderNodes::GetDefaultPath(userData.m_eType);
  }
  DWORD folder = 0, message = 0, flags = 0;
  if (MailStore_CreateFolder(m_pSession, path, reinterpret_cast<const BYTE*>(&userData), &folder,
                             number) != 0) {
    return;
  }
  MailStore_OpenFolder(m_pSession, folder);
  // The folder was entered with counts of zero, so its messages are counted here one by one.
  for (int end = MailStore_MoveFirst(m_pSession, &message); end == 0;
       end = MailStore_MoveNext(m_pSession, &message)) {
    ++userData.m_dwTotal;
    if (MailStore_Seek(m_pSession, message, &flags) == 0)
      userData.m_dwUnread += MessageFlagsToIsUnread(flags) != 0;
  }
  MailStore_CloseFolder(m_pSession);
  userData.Write(m_pSession, folder);
  // A system folder stays even when it is empty.
  if (!userData.m_dwTotal && userData.m_eType == folderUser)
    MailStore_DeleteFolder(m_pSession, folder);
}

void CMailEngine::CountAllMessages() {
  CList<DWORD, DWORD> folders;
  m_folderTree.GetMailFoldersID(folders);
  while (!folders.IsEmpty()) {
    CList<const CMessageInfo*, const CMessageInfo*> messages;
    // The messages themselves aren't wanted, just the pass through the folder; the entries belong
    // to the caller and are deleted.
    m_messageMgr.EnumerateMessagesInFolder(folders.RemoveHead(), nullptr, messages);
    while (!messages.IsEmpty()) delete messages.RemoveHead();
  }
}

bool CMailEngine::MailSystemFolderDeleted(EFolderType type) const {
  CString name;
  // For the Inbox, type 1, this gives "001". One missing file of the two is enough for the folder
  // to count as deleted.
  name.Format("00%u", static_cast<unsigned>(type));
  return !FileExists(GetPathOf(name + ".msf")) || !FileExists(GetPathOf(name + ".mif"));
}

void CMailEngine::RecreateDeletedFolders() {
  static constexpr std::pair<EFolderType, UINT> questions[] = {
      {folderInbox, IDS_RECREATE_INBOX},   {folderOutbox, IDS_RECREATE_OUTBOX},
      {folderTrash, IDS_RECREATE_TRASH},   {folderSent, IDS_RECREATE_SENT},
      {folderDrafts, IDS_RECREATE_DRAFTS}, {folderJunk, IDS_RECREATE_JUNK}};
  for (const auto& [type, question] : questions) {
    // Whoever declines is asked again at the next start, as the files are still missing.
    if (MailSystemFolderDeleted(type) && askPerson(question)) RestoreMailSystemFolder(type);
  }
}

// Keeps its number, and what is left of its mail.
bool CMailEngine::RestoreMailSystemFolder(EFolderType type) {
  const CStoreLock lock;
  // A new folder is made only if the old one can't be repaired; the type is passed as its number.
  // The lock covers both steps.
  if (MailStore_RepairFolder(m_pSession, type) == 0) return true;
  TFolderUserData userData;
  userData.m_eType = type;
  DWORD folder = 0;
  return MailStore_CreateFolder(m_pSession, CFolderNodes::GetDefaultPath(type),
                                reinterpret_cast<const BYTE*>(&userData), &folder, type) == 0;
}

// What a send pass had begun when the program ended.
void CMailEngine::RepairMailStore() {
  // Nobody may send from the Outbox while its messages are sorted. If the communication can't be
  // stopped, the repair waits for another start.
  if (!m_communicator.DisableCommunication()) return;
  m_messageMgr.MarkAllReadyToSendInOutboxAsDrafts();
  m_messageMgr.FileSentMessagesOfOutbox();
  m_messageMgr.PutHeldMessagesIntoDrafts();
  m_communicator.EnableCommunication();
}

void CMailEngine::CreateDefaultInboxMessage() {
  CString header, letter;
  const CString staff = providerAddress("Staff Address", provider::staffAddress);
  header.Format(CString(MAKEINTRESOURCE(IDS_WELCOME_HEADER)), staff.GetString(), staff.GetString(),
                GetProfile().GetSTR(CProfile::EmailAddress).GetString());
  CTempFileCreator files;
  const CString file = files.CreateTempFile();
  if (file.IsEmpty()) return;
  try {
    RewriteFile(file, header + welcomeLetter());
  } catch (CFileException* failure) {
    // Such an exception is an object on the heap that the catcher has to delete. The person just
    // gets no welcome.
    failure->Delete();
    return;
  }
  DWORD message = 0;
  [[maybe_unused]] const int isWelcomed =  // if not, all works the same
      m_messageMgr.AddMessageToFolder(file, m_folderTree.GetInboxFolderID(), message);
}

// --- The other files of a mailbox ---

void CMailEngine::OpenAddressLists() {
  // 1: it is new. One that another program has open stays closed.
  const auto open = [](CPersonList& list, const CString& path) -> BOOL {
    if (!FileExists(path)) return CPersonList::CreateNew(path, FALSE) && list.Open(path);
    // A sound list is open after this line; a damaged one goes on to be repaired.
    if (isInUse(path) || (list.Open(path) && !list.IsDamaged())) return 0;
    list.Close();
    // Repaired only once the copy is made. Without a copy the list is opened again as it is.
    if (CopyFile(path, nameForDamaged(path), TRUE)) CPersonList::RepairPersonList(path);
    list.Open(path);
    return 0;
  };
  unsigned int ignored = 0;
  // Only a new address book gets this entry, so a person who deletes it doesn't find it back.
  if (open(m_addressBook, GetAddressBookPath())) {
    [[maybe_unused]] const int hasSupport =  // the person can add it
        m_addressBook.AddPersonIfUnique(
            CString(MAKEINTRESOURCE(IDS_SUPPORT_NAME)),
            providerAddress("Support Address", provider::supportAddress), ignored);
  }
  open(m_blockedSenders, GetPathOf("blocked.dat"));
}

void CMailEngine::CreateMissingFiles() const {
  const CString rulesPath = GetFilterFilePath();
  CFilterRules rules;
  // Loaded just as a test: rules that can be read stay untouched, and a file in use isn't taken
  // for a damaged one.
  if (!rules.Load(rulesPath) && !isInUse(rulesPath)) {
    if (FileExists(rulesPath)) MoveFile(rulesPath, nameForDamaged(rulesPath));
    rules.GetRules().AddTail(junkRule(IDS_STANDARD_JUNK_RULE, filterStandardJunkTest, filterMove,
                                      m_folderTree.GetSpamFolderID()));
    rules.GetRules().AddTail(
        junkRule(IDS_AGGRESSIVE_JUNK_RULE, filterAggressiveJunkTest, filterDelete, 0));
    static_cast<void>(rules.Save(rulesPath, TRUE));  // the next start tries again
  }
  if (FileExists(GetUserDictionaryPath())) return;
  try {
    RewriteFile(GetUserDictionaryPath(), CString(MAKEINTRESOURCE(IDS_NEW_DICTIONARY)));
  } catch (CFileException* failure) {
    failure->Delete();  // the spelling checker does without
  }
}

// On success the caller owns the rules; otherwise the pointer is null.
int CMailEngine::OpenFilterRules(CFilterRules*& rules) const {
  rules = nullptr;
  if (!m_bProfileOpen) return 0;
  auto loaded = std::make_unique<CFilterRules>();
  if (!loaded->Load(GetFilterFilePath())) return 0;
  rules = loaded.release();
  return 1;
}

// The rules stay the caller's, also after saving.
int CMailEngine::SaveFilterRules(CFilterRules* rules) const {
  return m_bProfileOpen && rules && rules->Save(GetFilterFilePath(), TRUE);
}

// --- Compacting ---

void CMailEngine::CompactFolders() {
  if (!m_communicator.DisableCommunication()) return;
  CompactFoldersInSubtree(rootFolderID);
  m_communicator.EnableCommunication();
}

// The person wants all that can be had. The store is free for others between two folders.
void CMailEngine::CompactFoldersInSubtree(DWORD folder) {
  for (POSITION position = m_folderTree.GetFirstChildFolderPosition(folder); position;) {
    const DWORD child = m_folderTree.GetNextChildFolderID(folder, position);
    // Subfolders come first and before the lock is taken; with the lock above this line it would
    // be held for the whole subtree.
    CompactFoldersInSubtree(child);
    const CStoreLock lock;
    MailStore_CompactFolder(m_pSession, child);  // which knows whether there is anything to gain
  }
}

void CMailEngine::CompactList(CPersonList& list, const CString& path) {
  if (!m_communicator.DisableCommunication()) return;
  // Compacting works on the file by its path, so the list lets go of it first and is opened anew
  // afterwards.
  list.Close();
  CPersonList::CompactPersonList(path);
  list.Open(path);
  m_communicator.EnableCommunication();
}

// --- Temporary folders ---

void CMailEngine::AddTempFolderToDelete(const char* folder) {
  const CSingleLock lock(&m_tempFoldersLock, TRUE);
  // Paths that differ in letter case name the same folder in Windows, so it is noted once.
  for (int i = 0; i < m_tempFolders.GetSize(); ++i)
    if (m_tempFolders[i].CompareNoCase(folder) == 0) return;
  m_tempFolders.Add(folder);
}

void CMailEngine::DeleteTempFolders() {
  const CSingleLock lock(&m_tempFoldersLock, TRUE);
  for (int i = 0; i < m_tempFolders.GetSize(); ++i)
    CTempFileCreator::DeleteTempFolder(m_tempFolders[i]);
  // A second Uninitialize then finds nothing left to delete.
  m_tempFolders.RemoveAll();
}
