// A dial-up profile: one account of the subscriber with its names, servers and passwords.
#pragma once

#include <map>

#include "platform/classlib/classlib.h"
#include "suite/profilestore/mailbox_list.h"

// What functions of a profile answer, also those of its settings for mail, browser and web space,
// when something couldn't be read or stored. 0: done.
inline constexpr LONG profileFailed = 1;

// The values of one account. They live in the registry, below the Profiles key; Load and Save carry
// them. Personal data and passwords (ProfileStringEncodeEnum) are enciphered with a key of this
// computer wherever they are kept. A value that a profile lacks reads as the one that stands under
// the same name for all profiles (GetGlobalSTR), then as its default.
class EXPORTED CProfile : public CObject {
  DECLARE_SERIAL(CProfile)

 public:
  enum ProfileDWordEnum : WORD {
    CountryID = 0,
    RegType,
    InServerPort,
    OutServerPort,
    NewsPort,
    AccountCnt,
  };
  enum ProfileBoolEnum : WORD {
    SavePW = 100,
    PlaySound,
    SendLog,
    RestrictCfg,
    Mailbox,
    Dirty,
    StartupTips,
    FirsttimeTips,
    PromptBeforeUsingActiveDevice,
    ShowTooltips,
    PromptToTurnOnOffAutoDial,
  };
  enum ProfileStringEncodeEnum : WORD {
    No1 = 200,
    PW1,
    PW2,
    PW3,
    PW4,
    PW5,
    PW6,
    PW7,
    PW8,
    PW9,
    FName,
    MName,
    LName,
    Address,
    City,
    State,
    Zip,
    DayNo,
    EveNo,
    ABANo,
    BNo,
    BType,
  };
  enum ProfileStringEnum : WORD {
    AccessID = 300,
    PrimEmailID,
    SubEmailID,
    Company,
    ReferralName,
    Alt800No,
    AccType,
    SerNo,
    ConnPrefix,
    DevType,
    DevName,
    Domain,
    ComputerID,
    InServer,
    OutServer,
    FtpUserName,
    FtpServer,
    FtpDir,
    NewsUserName,
    NewsServer,
    UpdatesUserName,
    UpdatesServiceUrl,
    Help,
    Search,
    Homepage,
    Webspace,
    EmailAddress,
    Theme,
    CCExp,
    CCType,
    IPAddress,
    NetMask,
    Gateway,
    DNS,
    PaymentMethod,
    TryUsername,
    AccountNumber,
    CisConfirmNo,
    LM,
    NamePrefix,
    Connectoid,
    Outrider,
    NewPrimEmailID,
    AccessDomain,
    RegNo1,
    RegNo2,
    RegNo3,
    RegNo4,
    RegNo5,
    RegNo6,
    RegNo7,
    RegNo8,
    RegNo9,
    RegNo10,
    PSC,
  };
  enum ProfileGlobalStringEncodeEnum : WORD { Field1 = 400, Field2 };
  enum ProfileGlobalStringEnum : WORD { Version = 500 };

  // Loads the profile when a name is given.
  explicit CProfile(const char* name = nullptr);
  CProfile(const CProfile&) = default;
  CProfile& operator=(const CProfile&) = default;
  ~CProfile() override;

  // Whether all values read equal. Name, update marks and mailboxes don't count.
  int operator==(const CProfile& other) const;
  int operator!=(const CProfile& other) const { return !(*this == other); }

  void Serialize(CArchive& archive) override;
  // Hands the whole profile from one program to another, through the standard archive: 0 writes, 1
  // reads. FALSE leaves the profile as it was; an archive that can't be understood is removed.
  virtual int SerializeEx(unsigned mode);
  virtual void Trace();

  // Without a name: the profile's own. `parent` is a path below the Profiles key. 0 on success. One
  // that couldn't be loaded is empty.
  LONG Load(const char* name = nullptr, const char* parent = nullptr);
  // Where it was loaded from, only what was changed since is written: what other programs have
  // saved there meanwhile stays.
  [[nodiscard]] LONG Save(const char* name = nullptr, const char* parent = nullptr);
  // With its dial-up entry. 0 when the profile is gone.
  [[nodiscard]] LONG Delete(const char* name = nullptr);
  // FALSE without a primary account or password; else it fills in what follows from them.
  int Validate();

  CString GetName() const { return m_strName; }
  // An empty name stands for "<PrimEmailID>@<Domain>". One that can't be used leaves the profile
  // without a name, and Save(name) fails.
  void SetName(const char* name);
  // Accounts and mailboxes are folders too, and their names may come from the registration server.
  static bool IsUsableName(const CString& name);

  CString GetSTR(ProfileStringEnum id) const;
  CString GetSTR(ProfileStringEncodeEnum id, BOOL decrypt) const;
  BOOL GetBOOL(ProfileBoolEnum id) const;
  DWORD GetDWORD(ProfileDWordEnum id) const;
  // A null text changes nothing.
  void SetSTR(ProfileStringEnum id, const char* text);
  void SetSTR(ProfileStringEncodeEnum id, const char* text, BOOL encrypt);
  void SetBOOL(ProfileBoolEnum id, BOOL value);
  void SetDWORD(ProfileDWordEnum id, DWORD value);

  // --- All profiles ---
  static CString GetDefault();
  static LONG SetDefault(const char* name);
  LONG SetDefault() { return SetDefault(m_strName); }
  // Without a key: those of the suite.
  static LONG GetProfiles(CStringArray& names, const char* key = nullptr);
  static void SetRegistryKey(const char* path);

  static CString GetGlobalSTR(ProfileStringEnum id);
  static CString GetGlobalSTR(ProfileGlobalStringEnum id);
  static CString GetGlobalSTR(ProfileGlobalStringEncodeEnum id, BOOL decrypt);
  static void SetGlobalSTR(ProfileStringEnum id, const char* text);
  static void SetGlobalSTR(ProfileGlobalStringEnum id, const char* text);
  static void SetGlobalSTR(ProfileGlobalStringEncodeEnum id, const char* text, BOOL encrypt);

  static CString GetStdArchiveName();
  static void DeleteStdArchive();

  // --- The computer's own key ---
  static void LoadEncryptionKey();
  // What was enciphered before can't be read any more.
  static void ResetEncryptionKey();
  // For secrets that a component keeps itself.
  static CString Encipher(const CString& plain);
  static CString Decipher(const CString& cipherText);

  static CString m_sRegistryKey;  // of all profiles, below HKEY_LOCAL_MACHINE
  static CString m_sEncryptionKey;

  CMailboxList m_mailboxes;
  // What a change of the account must tell the registration server.
  LONG m_lLoginChanged = 0;  // user name or password
  LONG m_lPaymentChanged = 0;
  LONG m_lMemberChanged = 0;

 private:
  void Write(CArchive& archive) const;
  // The version that the archive begins with. The profile changes only when everything was read.
  DWORD Read(CArchive& archive, int depth = 0);
  [[nodiscard]] bool WriteStdArchive() const;
  bool ReadStdArchive();
  // Keys lie below HKEY_LOCAL_MACHINE.
  [[nodiscard]] bool Store(const CString& key);
  [[nodiscard]] bool StoreMailboxes(const CString& key, bool areKnown);
  bool IsChanged() const;
  void NoteStored(const CString& key);

  // What this object and the registry last had in common.
  struct Stored {
    CString key;
    std::map<WORD, CString> texts;
    std::map<WORD, DWORD> numbers;
    std::vector<CString> mailboxes;
  } m_stored;

  CString m_strName;
  std::map<WORD, CString> m_texts;  // those of ProfileStringEncodeEnum are enciphered
  std::map<WORD, DWORD> m_numbers;
};

// A new GUID in braces.
EXPORTED void GetFormattedGuid(CString& text);
