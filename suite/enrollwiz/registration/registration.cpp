#include "suite/enrollwiz/registration/registration.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/connclient/connclient.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/enrollwiz/application.h"
#include "suite/enrollwiz/registration/dial_error_dialog.h"
#include "suite/enrollwiz/registration/lost_answer.h"
#include "suite/enrollwiz/registration/server_message_dialog.h"
#include "suite/enrollwiz/resource.h"
#include "suite/enrollwiz/wizard/wizard_dialog.h"
#include "suite/interfaces/enrollwiz.h"

namespace {

constexpr int deviceMissing = 1167;
constexpr int attemptAborted = 1235;

// Once a call has failed, a connection that is up isn't trusted any more.
bool wasRetried = false;

CWnd* ownerOf(CRegWizardDlg& wizard) {
  CWnd* const caller = wizard.GetCaller();
  return caller && caller->GetSafeHwnd() ? caller : nullptr;
}

bool isListDownload(LONG type) {
  return type == MT_GET_PREFERRED_PHONE_LIST || type == MT_GET_ALL_LISTS;
}

class Registration {
 public:
  Registration(CRegWizardDlg& wizard, LONG type)
      : m_wizard(wizard),
        m_nType(type),
        m_dialog(GetConnectionType(true), type, 0, ownerOf(wizard)) {}

  LONG Run() {
    while (true) {
      theApp.m_lTransaction = m_nType;
      if (!isListDownload(m_nType)) m_lostAnswer.NoteCall();
      if (m_dialog.DoModal() == IDOK) break;
      const CLostAnswer::Finding answer = FindLostAnswer();
      if (answer == CLostAnswer::done) break;
      if (answer == CLostAnswer::tryAgain) continue;
      if (!TryAgain()) {
        m_wizard.m_nCancelMode &= ~CRegWizardDlg::cancelAsks;
        return ERROR_CANCELLED;
      }
    }
    return 0;
  }
  // Until then the next call looks for the account that this one made.
  void NoteKept() { m_lostAnswer.NoteSuccess(); }

 private:
  CLostAnswer::Finding FindLostAnswer() {
    const int error = m_dialog.GetError();
    const bool isRefusal = error == connectionServerMessage || error == connectionTooManyTries ||
                           error == connectionRefused;
    if (isListDownload(m_nType) || !isRefusal) return CLostAnswer::none;
    m_lostAnswer.NoteRefusal();
    return error == connectionServerMessage
               ? m_lostAnswer.Find(m_nType, m_dialog.GetLastCommand(), m_dialog.GetType(),
                                   ownerOf(m_wizard))
               : CLostAnswer::none;
  }

  // Of the current location's device.
  DWORD GetConnectionType(bool mayUseConnection) const {
    CDevice device;
    m_wizard.m_location.GetDevice(device);
    DWORD type = PD_REGSERVER | PD_MOVIE;
    if (device.Type() == CDevice::typeNetworkAdapter && !device.IsPPPOE()) type |= PD_LAN;
    const bool hangsUpFirst = wasRetried || (theApp.GetConfiguration().GetRegistrationBias() & 1);
    if (mayUseConnection && !hangsUpFirst) type |= PD_USE_EXISTING_CONNECTION;
    return type;
  }

  bool Ask(const CString& question, UINT type = 0) const {
    return tellUser(ownerOf(m_wizard), question, MB_YESNO | MB_ICONQUESTION | type) == IDYES;
  }
  // Whether the user goes on after all.
  bool GoesOn() const {
    return !Ask(CString(MAKEINTRESOURCE(IDS_CANCEL_REGISTRATION)), MB_DEFBUTTON2);
  }

  bool TryAgain() {
    CString text, helpFile;
    DWORD helpId = 0;
    m_dialog.GetErrorInfo(text, helpId, helpFile);
    switch (m_dialog.GetError()) {
      case connectionRefused:
        tellUser(ownerOf(m_wizard), text.IsEmpty() ? GetUsualText() : text,
                 MB_OK | MB_ICONINFORMATION);
        return false;
      case connectionServerMessage:
        return CorrectData(text) || GoesOn();
      case connectionSucceeded:  // the dialog couldn't be shown
      case connectionFailed:
      case connectionNotStarted:
      case deviceMissing:
        return AnswerFailure(text, helpId, helpFile);
      case connectionTooManyTries: {
        constexpr DWORD shownFor = 10000;
        ETimedMessageBox(ownerOf(m_wizard) ? ownerOf(m_wizard)->m_hWnd : HWND(),
                         CString(MAKEINTRESOURCE(IDS_TOO_MANY_ATTEMPTS)), theApp.m_strTitle,
                         shownFor, MB_ICONINFORMATION);
        return false;
      }
      case connectionCancelled:
        return GoesOn();
      case attemptAborted:
        return false;
      case connectionInUse:
        return UseConnection();
      default:
        return true;
    }
  }

  bool CorrectData(const CString& message) {
    CServerMessageDlg dialog(m_nType, m_dialog.GetLastCommand(), message, nullptr);
    if (dialog.DoModal() != IDOK) return false;
    m_wizard.ShowCorrections();
    return true;
  }

  bool UseConnection() {
    CDevice device;
    m_wizard.m_location.GetDevice(device);
    CString question;
    AfxFormatString1(question, IDS_DEVICE_IN_USE, device.Name());
    if (!Ask(question)) return false;
    m_dialog.SetType(PD_REGSERVER | PD_MOVIE | PD_USE_EXISTING_CONNECTION);
    return true;
  }

  CString GetUsualText() const {
    const CSetupCfg& configuration = theApp.GetConfiguration();
    CString text;
    text.Format(IDS_COMMUNICATION_ERROR, configuration.GetTheCompany(),
                m_nType == MT_CREATE_ACCOUNT ? configuration.GetSalesPhone()
                                             : configuration.GetTechSupPhone());
    return text;
  }

  bool AnswerFailure(const CString& text, DWORD helpId, const CString& helpFile) {
    const bool isNetwork = m_dialog.GetType() & PD_LAN;
    if (m_dialog.GetError() == deviceMissing && isNetwork) return TakeOtherLocation();
    CDialErrorDlg dialog(text.IsEmpty() ? GetUsualText() : text, helpId, helpFile, !isNetwork,
                         ownerOf(m_wizard));
    return dialog.DoModal() == IDRETRY;
  }

  bool TakeOtherLocation() {
    CStringArray names;
    CLocation::GetLocations(names, TRUE);
    for (int i = 0; i < names.GetSize(); ++i) {
      const CLocation other(names[i]);
      CDevice device;
      other.GetDevice(device);
      if (names[i] == m_wizard.m_location.m_entry.m_strName || !device.RequiresConnectoid())
        continue;
      InitRegServerLocation(FALSE);
      m_wizard.m_location = other;
      m_wizard.m_location.SetDefault();
      InitRegServerLocation(TRUE);
      m_dialog.SetType(PD_REGSERVER | PD_MOVIE);
      return true;
    }
    return MakeLocation();
  }

  bool MakeLocation() {
    CString question;
    AfxFormatString1(question, IDS_CREATE_LOCATION, m_wizard.m_location.m_entry.m_strName);
    if (!Ask(question)) return GoesOn();
    InitRegServerLocation(FALSE);
    m_wizard.m_location = CLocation();
    const auto answer = m_wizard.AskForLocation(false, false);
    m_wizard.m_location.Load("");
    InitRegServerLocation(TRUE);
    m_dialog.SetType(GetConnectionType(false));
    return answer == CRegWizardDlg::LocationAnswer::finished || GoesOn();
  }

  CRegWizardDlg& m_wizard;
  const LONG m_nType;
  CConnectionDlg m_dialog;
  CLostAnswer m_lostAnswer;
};

// Programs of other firms that would take the telephone line.
void prepareComputer() {
  DisableAOL();
  COHEnumConnData connections;
  if (connections.Load(CLSID_ActiveRASConnections) && !connections.IsConnected()) DisableAIM();
}

class SettingsLibrary {
 public:
  SettingsLibrary() : m_library(findSuiteLibrary("dialprefs.DLL")) {
    int (*start)() = nullptr;
    if (m_library.find("InitdialprefsDLL", start)) start();
  }
  void NotePhoneListUpdate() const {
    void (*note)() = nullptr;
    if (m_library.find("SetPhoneListUpdateTime", note)) note();
  }
  void Notify(const CString& profile, bool isNew) const {
    int (*notify)(const char*, int) = nullptr;
    if (m_library.find("NotifyCfgComponents", notify)) notify(profile, isNew);
  }

 private:
  BoundLibrary m_library;
};

// The server's answer.
void takeAnswer(CProfile& profile, LONG type) {
  profile.SerializeEx(1);
  if (type == MT_CREATE_MAILBOX) {
    profile.SetSTR(CProfile::PrimEmailID, profile.GetSTR(CProfile::SubEmailID));
    profile.SetSTR(CProfile::PW2, profile.GetSTR(CProfile::PW3, TRUE), TRUE);
  }
  if (profile.GetSTR(CProfile::AccessID).IsEmpty())
    profile.SetSTR(CProfile::AccessID, profile.GetSTR(CProfile::PrimEmailID));
  if (profile.GetSTR(CProfile::PW1, TRUE).IsEmpty())
    profile.SetSTR(CProfile::PW1, profile.GetSTR(CProfile::PW2, TRUE), TRUE);
  if (const CString address = profile.GetSTR(CProfile::EmailAddress); !address.IsEmpty())
    profile.SetName(address);
  profile.SetBOOL(CProfile::Dirty, FALSE);
}

// An entry that a connection uses stays as it is.
void renewPhoneBookEntry(CProfile& profile, const CString& location) {
  const CComBSTR name(profile.GetName());
  CComPtr<IConnectoid> entries;
  if (FAILED(CoCreateInstance(CLSID_Connectoid, CLSCTX_ALL, &entries)) || !entries) return;
  if (entries->FindByProfile(name) == S_OK) {
    COHEnumConnData connections;
    if (connections.Load(CLSID_ActiveRASConnections) && connections.IsConnected())
      while (connections.Next())
        if (CString(connections.GetEntryName()).Find(profile.GetName()) >= 0) return;
    entries->Delete();
  }
  if (entries->Create(nullptr, name, CComBSTR(location)) != S_OK) return;
  profile.Load(profile.GetName());
  static_cast<void>(profile.Save());  // it was saved before; only the name of its entry is new
  profile.SerializeEx(0);
  SetDefaultConnectoid(profile.GetSTR(CProfile::Connectoid));
}

LONG makeProfile(CProfile& profile, LONG type) {
  if (!profile.Validate()) return ERROR_CANCELLED;
  if (profile.GetSTR(CProfile::State, TRUE) == noState) profile.SetSTR(CProfile::State, "", TRUE);
  if (theApp.m_bBypassDialing) profile.SetBOOL(CProfile::Dirty, TRUE);
  if (profile.GetName().IsEmpty()) profile.SetName(nullptr);
  if (profile.Save() != 0) return ERROR_CANCELLED;
  profile.SetDefault();
  profile.SerializeEx(0);
  const CLocation location(CLocation::GetDefault());
  CDevice device;
  location.GetDevice(device);
  if (device.RequiresConnectoid()) renewPhoneBookEntry(profile, location.m_entry.m_strName);
  SettingsLibrary().Notify(profile.GetName(), type != MT_UPDATE_ACCOUNT);
  return 0;
}

LONG tellNotSaved(CRegWizardDlg& wizard) {
  tellUser(ownerOf(wizard), IDS_ACCOUNT_NOT_SAVED, MB_OK | MB_ICONEXCLAMATION);
  return ERROR_CANCELLED;
}

}  // namespace

LONG RegistrationProc(CRegWizardDlg& wizard, LONG type) {
  if (wizard.m_bRetry) wasRetried = true;
  CProfile& profile = *theApp.GetProfile();
  if (theApp.m_bBypassDialing || theApp.m_bDemo)
    return type == MT_GET_ALL_LISTS ? 0 : makeProfile(profile, type);
  prepareComputer();
  if (!profile.SerializeEx(0)) return tellNotSaved(wizard);  // the call takes it from there
  InitRegServerLocation(TRUE);
  wizard.MoveOutOfSight();
  wizard.m_location.Load("");
  Registration registration(wizard, type);
  const LONG result = registration.Run();
  if (result == 0)
    basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "LastUsedLocation",
                       CLocation::GetDefault());
  InitRegServerLocation(FALSE);
  if (result != 0) return result;
  if (isListDownload(type)) {
    SettingsLibrary().NotePhoneListUpdate();
    return 0;
  }
  takeAnswer(profile, type);
  if (makeProfile(profile, type) != 0) return tellNotSaved(wizard);
  registration.NoteKept();
  return 0;
}
