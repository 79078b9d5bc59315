// The mail settings of a dial-up profile.
#pragma once

#include <memory>

#include "suite/postprefs/mail_server.h"
#include "suite/profilestore/profile.h"

// The face, size and style in which plain text is shown.
struct TextFont {
  CString name = "Courier New";
  DWORD size = 100;  // in tenths of a point
  DWORD style = 0;   // 1 bold, 2 italic, 4 underline, 8 strikeout
  bool operator==(const TextFont&) const = default;
};

// A host and port to which the profile's own account connects.
struct MailHost {
  CString name;
  DWORD port;
  bool operator==(const MailHost&) const = default;
};

// What is the same for every new profile.
struct MailChoices {
  CString client;
  CString otherClientPath;
  DWORD playSound = 1;  // 0 none, 1 the built-in sound, 2 the sound file
  CString soundFile;
  BOOL check = TRUE;
  DWORD checkMinutes = 20;
  BOOL checkDefaultClient = TRUE;
  BOOL emptyTrash = FALSE;
  BOOL leaveOnServer = FALSE;
  BOOL removeFromServerWhenDeleted = FALSE;
  BOOL removeReadMail = FALSE;
  DWORD removeReadMailDays = 0;
  BOOL autoAddToAddressBook = FALSE;
  BOOL autoAddToAddressBookOnSend = TRUE;
  BOOL limitAttachmentSize = FALSE;
  DWORD limitAttachmentSizeKB = 500;
  BOOL markAsRead = TRUE;
  DWORD markAsReadSeconds = 7;
  BOOL spellCheck = TRUE;
  BOOL dontWarnAttachments = FALSE;
  BOOL dontConfirmDelivery = FALSE;
  BOOL dontWarnFilterDeletion = FALSE;
  BOOL dontWarnAddressDeletion = FALSE;
  BOOL dontWarnBlockedSenderDeletion = FALSE;
  BOOL dontWarnSpellCheck = FALSE;
  BOOL dontWarnJunk = FALSE;
  BOOL dontConfirmAddingPerson = FALSE;
  DWORD messageFormat = 0;  // 0 HTML, 1 plain text
  BOOL restrict = FALSE;
  TextFont readFont;
  TextFont writeFont;
};

// How one profile reads and writes mail: which client it uses, when mail is fetched and what
// becomes of it, what is asked before, the accounts beside the profile's own. The values of the
// profile itself come with it. The same class makes the chosen client the one of the system and
// starts it.
class EXPORTED CMail : public CProfile {
  DECLARE_SERIAL(CMail)

 public:
  using Servers = CArray<CMailServer, const CMailServer&>;

  CMail();
  CMail(const CMail&) = default;
  // All but what belongs to the dial-up profile.
  CMail& operator=(const CMail& other);

  void Serialize(CArchive& archive) override;

  // Without a profile: the loaded one. 0 on success, else 1. Load also gives 1 for a profile
  // without mail settings, after it has taken what follows from the dial-up profile. Save leaves
  // what other programs have changed meanwhile, unless it was changed here too.
  LONG Load(const char* profile = nullptr);
  [[nodiscard]] LONG Save(const char* profile = nullptr);
  // For answers such as "don't ask again": what can't be kept is asked again.
  void SaveAnswer() { static_cast<void>(Save()); }
  [[nodiscard]] LONG SaveMailClient(
      const char* profile = nullptr);  // only the choice of the client
  [[nodiscard]] LONG Delete(const char* profile = nullptr);
  void SetRegistryKey(const char* root);  // null: where the suite keeps its profiles

  void ConstructDefaults();
  void RestoreDefaults();
  // From the loaded dial-up profile.
  void SetDefaultMail();
  void SetDefaultSendName();
  void SetDefaultSignature();
  LONG SetDefaultValues(const char* profile);  // 1 when the profile has no first name

  // --- The client ---
  CString GetClient() const { return m_choices.client; }
  void SetClient(const char* client) { m_choices.client = client; }
  // As earlier versions stored it: 0 the suite's own, 1 the system's, 2 another.
  void SetClient(int client);
  static CString GetDefClient();          // the name of the one that opens mail now
  static CString GetDefaultMailClient();  // and its command
  static CString GetUsualClient();        // of who has chosen none
  BOOL IsQuorvantaClientUsed() const;
  LONG ApplySettings();  // 1 without a name
  void MakeDefaultClient();
  // Nothing, a mailbox switch such as "/o:mailbox", or a "mailto:" address.
  BOOL LaunchDefaultMail(const char* argument);

  // --- Accounts ---
  Servers& GetServers() { return m_servers; }
  const Servers& GetServers() const { return m_servers; }
  void AddServer(const CMailServer& server) { m_servers.Add(server); }

  BOOL IsOwnAddress(const CString& address) const;  // of any account

  CString GetName() const { return m_strName; }
  void SetName(const char* name) { m_strName = name; }
  CString GetRootFolder() const { return m_strRootFolder; }  // of the profile's files

  CString GetInServer() const { return m_incoming.name; }
  void SetInServer(const char* server) { m_incoming.name = server; }
  DWORD GetInServerPort() const { return m_incoming.port; }
  void SetInServerPort(DWORD port) { m_incoming.port = port; }
  CString GetOutServer() const { return m_outgoing.name; }
  void SetOutServer(const char* server) { m_outgoing.name = server; }
  DWORD GetOutServerPort() const { return m_outgoing.port; }
  void SetOutServerPort(DWORD port) { m_outgoing.port = port; }

  CString GetSendName() const { return m_strSendName; }
  void SetSendName(const char* name) { m_strSendName = name; }
  CString GetSignature() const { return m_strSignature; }
  void SetSignature(const char* text);  // ends its last line

  // --- Choices ---
  CString GetOtherClientPath() const { return m_choices.otherClientPath; }
  void SetOtherClientPath(const char* path) { m_choices.otherClientPath = path; }
  DWORD GetPlaySound() const { return m_choices.playSound; }
  void SetPlaySound(DWORD sound) { m_choices.playSound = sound; }
  CString GetPlaySoundFile() const { return m_choices.soundFile; }
  void SetPlaySoundFile(const char* file) { m_choices.soundFile = file; }
  BOOL GetCheck() const { return m_choices.check; }
  void SetCheck(BOOL check) { m_choices.check = check; }
  DWORD GetCheckMinutes() const { return m_choices.checkMinutes; }
  void SetCheckMinutes(DWORD minutes) { m_choices.checkMinutes = minutes; }
  BOOL GetCheckDefaultMailClient() const { return m_choices.checkDefaultClient; }
  void SetCheckDefaultMailClient(BOOL check) { m_choices.checkDefaultClient = check; }
  BOOL GetEmptyTrash() const { return m_choices.emptyTrash; }
  void SetEmptyTrash(BOOL empty) { m_choices.emptyTrash = empty; }
  BOOL GetLeaveOnServer() const { return m_choices.leaveOnServer; }
  void SetLeaveOnServer(BOOL leave) { m_choices.leaveOnServer = leave; }
  BOOL GetRemoveFromServerWhenDeleted() const { return m_choices.removeFromServerWhenDeleted; }
  void SetRemoveFromServerWhenDeleted(BOOL remove) {
    m_choices.removeFromServerWhenDeleted = remove;
  }
  BOOL GetRemoveReadMail() const { return m_choices.removeReadMail; }
  void SetRemoveReadMail(BOOL remove) { m_choices.removeReadMail = remove; }
  DWORD GetRemoveReadMailDays() const { return m_choices.removeReadMailDays; }
  void SetRemoveReadMailDays(DWORD days) { m_choices.removeReadMailDays = days; }
  BOOL GetAutoAddToAddressBook() const { return m_choices.autoAddToAddressBook; }
  void SetAutoAddToAddressBook(BOOL add) { m_choices.autoAddToAddressBook = add; }
  BOOL GetAutoAddToAddressBookOnSend() const { return m_choices.autoAddToAddressBookOnSend; }
  void SetAutoAddToAddressBookOnSend(BOOL add) { m_choices.autoAddToAddressBookOnSend = add; }
  BOOL GetLimitAttachmentSize() const { return m_choices.limitAttachmentSize; }
  void SetLimitAttachmentSize(BOOL limit) { m_choices.limitAttachmentSize = limit; }
  DWORD GetLimitAttachmentSizeKB() const { return m_choices.limitAttachmentSizeKB; }
  void SetLimitAttachmentSizeKB(DWORD size) { m_choices.limitAttachmentSizeKB = size; }
  BOOL GetMarkAsRead() const { return m_choices.markAsRead; }
  void SetMarkAsRead(BOOL mark) { m_choices.markAsRead = mark; }
  DWORD GetMarkAsReadSeconds() const { return m_choices.markAsReadSeconds; }
  void SetMarkAsReadSeconds(DWORD seconds) { m_choices.markAsReadSeconds = seconds; }
  BOOL GetSpellCheck() const { return m_choices.spellCheck; }
  void SetSpellCheck(BOOL check) { m_choices.spellCheck = check; }
  DWORD GetWriteMessgeFormat() const { return m_choices.messageFormat; }
  void SetWriteMessgeFormat(DWORD format) { m_choices.messageFormat = format; }
  BOOL GetRestrictEmail() const { return m_choices.restrict; }
  void SetRestrictEmail(BOOL restrict) { m_choices.restrict = restrict; }

  BOOL GetDontWarnAttachments() const { return m_choices.dontWarnAttachments; }
  void SetDontWarnAttachments(BOOL dont) { m_choices.dontWarnAttachments = dont; }
  BOOL GetDontConfirmDelivery() const { return m_choices.dontConfirmDelivery; }
  void SetDontConfirmDelivery(BOOL dont) { m_choices.dontConfirmDelivery = dont; }
  BOOL GetDontWarnFilterDeletion() const { return m_choices.dontWarnFilterDeletion; }
  void SetDontWarnFilterDeletion(BOOL dont) { m_choices.dontWarnFilterDeletion = dont; }
  BOOL GetDontWarnABookEntryDeletion() const { return m_choices.dontWarnAddressDeletion; }
  void SetDontWarnABookEntryDeletion(BOOL dont) { m_choices.dontWarnAddressDeletion = dont; }
  BOOL GetDontWarnBSenderEntryDeletion() const { return m_choices.dontWarnBlockedSenderDeletion; }
  void SetDontWarnBSenderEntryDeletion(BOOL dont) {
    m_choices.dontWarnBlockedSenderDeletion = dont;
  }
  BOOL GetDontWarnSpellCheck() const { return m_choices.dontWarnSpellCheck; }
  void SetDontWarnSpellCheck(BOOL dont) { m_choices.dontWarnSpellCheck = dont; }
  BOOL GetDontWarnConfirmJunk() const { return m_choices.dontWarnJunk; }
  void SetDontWarnConfirmJunk(BOOL dont) { m_choices.dontWarnJunk = dont; }
  BOOL GetDontConfirmOnAddingPersonToAddressBook() const {
    return m_choices.dontConfirmAddingPerson;
  }
  void SetDontConfirmOnAddingPersonToAddressBook(BOOL dont) {
    m_choices.dontConfirmAddingPerson = dont;
  }

  // --- Fonts ---
  CString GetReadPlaintextFontName() const { return m_choices.readFont.name; }
  void SetReadPlaintextFontName(const char* name) { m_choices.readFont.name = name; }
  DWORD GetReadPlaintextFontSize() const { return m_choices.readFont.size; }
  void SetReadPlaintextFontSize(DWORD size) { m_choices.readFont.size = size; }
  DWORD GetReadPlaintextFontStyleFlags() const { return m_choices.readFont.style; }
  void SetReadPlaintextFontStyleFlags(DWORD style) { m_choices.readFont.style = style; }
  CString GetWritePlaintextFontName() const { return m_choices.writeFont.name; }
  void SetWritePlaintextFontName(const char* name) { m_choices.writeFont.name = name; }
  DWORD GetWritePlaintextFontSize() const { return m_choices.writeFont.size; }
  void SetWritePlaintextFontSize(DWORD size) { m_choices.writeFont.size = size; }
  DWORD GetWritePlaintextFontStyleFlags() const { return m_choices.writeFont.style; }
  void SetWritePlaintextFontStyleFlags(DWORD style) { m_choices.writeFont.style = style; }

 private:
  CString KeyOf(const CString& profile) const;
  CString GetChoice() const;  // the client, or the path of another firm's
  void LoadServers(CRegistry& registry, const CString& key);
  [[nodiscard]] bool SaveServers(CRegistry& registry, const CString& key) const;
  void NoteStored();
  void TakeOverOthersChanges();

  MailChoices m_choices;
  MailHost m_outgoing{"", 25};
  MailHost m_incoming{"", 110};
  CString m_strSendName;
  CString m_strSignature;
  Servers m_servers;  // beside the profile's own account
  CString m_strName;
  CString m_strRegistryKey;  // of all profiles
  CString m_strRootFolder;
  std::shared_ptr<const CMail> m_pStored;  // what this object and the registry last had in common
};

// The command of the suite's own client; without `full` only its program. Empty when it can't be
// used here.
EXPORTED CString GetQuorvantaMailClient(int full);
