#include "suite/postview/module/mail_integration.h"

#include "platform/kernel/processes/command_line.h"
#include "platform/shell/opening.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postview/message/header_rows.h"
#include "suite/postview/message/mail_write_frame.h"
#include "suite/postview/module/background_work.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/module/mail_message_frame.h"
#include "suite/postview/module/mail_message_frame_mgr.h"
#include "suite/postview/module/mail_templates.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

// --- What other programs hand over ---

void OpenMailtoArgument(const CString& text) { GetMailFrameMgr().OpenMailto(text); }

static constexpr char emlSwitch[] = "/eml:";

static int findEmlSwitch(CString text) {
  text.MakeLower();
  return text.Find(emlSwitch);
}

bool IsEmlArgument(const CString& text) { return findEmlSwitch(text) >= 0; }

// The message lives in a hidden folder as long as its window.
bool OpenEmlArgument(const CString& text) {
  const int place = findEmlSwitch(text);
  const CString path =
      place < 0 ? CString() : text.Mid(place + static_cast<int>(strlen(emlSwitch)));
  if (path.IsEmpty() || !FileExists(path) || !mayUseMail()) return false;
  const DWORD folder = GetMailFolderTree().GetInvisibleTempFolderID();
  DWORD message = 0;
  CMessageInfo* found = nullptr;
  if (!GetMessageMgr().AddTempMessageToFolder(path, folder, message) ||
      !GetMessageMgr().GetMessageInfo(folder, message, found)) {
    return false;
  }
  const std::unique_ptr<CMessageInfo> info(found);
  CMailMessageFrame* const frame = GetMailFrameMgr().OpenReadFrame(*info);
  if (frame)
    frame->SetDeleteOnClose(TRUE);
  else
    // It lies where nobody sees it
    static_cast<void>(GetMessageMgr().DeleteMessage(folder, message));
  return frame != nullptr;
}

static constexpr char filesSwitch[] = "/attach ";

bool IsFilesArgument(const CString& text) {
  return text.Left(sizeof filesSwitch - 1).CompareNoCase(filesSwitch) == 0;
}

// From the file manager. An address of a page never brings files along.
bool OpenFilesArgument(const CString& text) {
  CMailWriteFrame* const letter = GetMailFrameMgr().NewMessage("", "", "", "", "");
  if (!letter) return false;
  for (const std::string& path :
       platform::splitCommandLine(text.Mid(sizeof filesSwitch - 1).GetString()))
    letter->SendMessage(WM_FILES_DROPPED, 0, reinterpret_cast<LPARAM>(path.c_str()));
  return true;
}

// --- The system's mail program ---

static constexpr char messageClass[] = "Quorvanta Internet Mail Message";

static CString upper(CString text) {
  text.MakeUpper();
  return text;
}

bool IsDefaultMailClient() {
  CApplicationRegistration mailto("mailto");
  const CString own = upper(GetQuorvantaMailClient(FALSE));
  const CString registered = upper(mailto.GetOpenCommand());
  const BOOL opensAddresses = own.IsEmpty() || registered.IsEmpty()
                                  ? mailto.IsApplicationRegistered("Browser")
                                  : registered.Find(own) >= 0;
  CString fileClass;
  CApplicationRegistration(".eml").GetValue("", fileClass);
  return opensAddresses && fileClass.CompareNoCase(messageClass) == 0;
}

extern "C" BOOL SetDefaultMail(const char* program, const char* profile) {
  char own[MAX_PATH] = "";
  GetModuleFileName(nullptr, own, sizeof own);
  char module[MAX_PATH] = "";
  GetModuleFileName(getMailModule(), module, sizeof module);
  const CString opener = program ? program : own;

  CApplicationRegistration mailto("mailto");
  mailto.RegisterApplication(opener + " \"%1\"", "[open(\"%1\")]", "Browser", "system", nullptr);
  mailto.SetDefaultIcon(CString(module) + ",0");
  CApplicationRegistration(".eml").SetValue("", messageClass);
  CApplicationRegistration file(messageClass);
  file.SetValue("", LoadResourceString(IDS_MAIL_MESSAGE_CLASS));
  file.RegisterApplication(opener + " /eml:%1", nullptr, nullptr, nullptr, nullptr);
  file.SetDefaultIcon(CString(module) + ",5");
  const CString client = "SOFTWARE\\Clients\\Mail\\Quorvanta MailBox\\shell\\";
  const CString quotedOpener = opener[0] == '"' ? opener : "\"" + opener + "\"";
  for (const auto& [verb, arguments] :
       {std::pair{"open", "/o:mailbox"}, {"send", "/attach \"%1\""}})
    basekit::noteValue(HKEY_LOCAL_MACHINE, client + verb + "\\command", "",
                       quotedOpener + " " + arguments);
  SHChangeNotify(SHCNE_ASSOCCHANGED, SHCNF_IDLIST, nullptr, nullptr);

  const CString name = profile ? CString(profile) : CProfileReg::GetDefaultProfileName();
  CMail settings;
  settings.Load(name);
  if (settings.GetClient() != "Quorvanta MailBox") settings.SetClient(0);
  // The settings show which one holds
  static_cast<void>(settings.SaveMailClient(CProfileReg::GetDefaultProfileName()));
  return TRUE;
}

bool CheckDefaultMailClient() {
  if (IsDefaultMailClient()) return true;
  CAlwaysShowDlg dialog(IDD_DEFAULT_CLIENT, IDC_ALWAYS_CHECK, TRUE, AfxGetMainWnd());
  const INT_PTR answer = dialog.DoModal();
  if (!dialog.GetAlwaysShow()) {
    GetMailProfile().SetCheckDefaultMailClient(FALSE);
    GetMailProfile().SaveAnswer();
  }
  return answer == IDOK && SetDefaultMail(nullptr, nullptr);
}

// --- Importing ---

namespace {

// While it lives no transfer runs.
class CNoTransfers {
 public:
  explicit CNoTransfers(UINT busyText) : m_bHolds(GetMailCommunicator().DisableCommunication()) {
    if (!m_bHolds) AppMessageBox(AfxGetMainWnd(), busyText, MB_OK | MB_ICONINFORMATION);
  }
  ~CNoTransfers() {
    if (m_bHolds) GetMailCommunicator().EnableCommunication();
  }
  CNoTransfers(const CNoTransfers&) = delete;
  CNoTransfers& operator=(const CNoTransfers&) = delete;
  explicit operator bool() const { return m_bHolds != FALSE; }

 private:
  const BOOL m_bHolds;
};

// Another part of the suite, if it is installed.
template <class Function, class... Arguments>
void callLibrary(const char* library, const char* function, Arguments... arguments) {
  const HINSTANCE module = LoadOHLibraryEx(library);
  if (!module) return;
  if (const auto address = GetProcAddress(module, function))
    reinterpret_cast<Function*>(address)(arguments...);
  FreeLibrary(module);
}

bool withClosedAddressBook(UINT busyText, void (*work)()) {
  const CNoTransfers pause(busyText);
  if (!pause) return false;
  GetAddressBook().Close();
  if (work) work();
  GetAddressBook().Open(GetMailEngine().GetAddressBookPath());
  return true;
}

}  // namespace

bool ImportAddressBook() {
  constexpr int addressBooks = 1;
  return withClosedAddressBook(IDS_BUSY_FOR_ADDRESS_IMPORT, [] {
    callLibrary<BOOL(int, const char*)>("convert.dll", "RunConvert", addressBooks, "bramble");
  });
}

// The converters offer no export yet.
bool ExportAddressBook() { return withClosedAddressBook(IDS_BUSY_FOR_ADDRESS_EXPORT, nullptr); }

bool ImportMail() {
  const CNoTransfers pause(IDS_BUSY_FOR_MAIL_IMPORT);
  if (!pause) return false;
  CBaseMultiDocTemplate* const mailbox = CBaseMultiDocTemplate::GetDocTemplate(UINT{IDR_MAILBOX});
  if (!mailbox) return true;
  const bool wasOpen = mailbox->GetNumberOfDocumentsOpen() > 0;
  if (wasOpen) {
    if (AppMessageBox(AfxGetMainWnd(), IDS_CLOSE_MAILBOX_FOR_IMPORT, MB_YESNO | MB_ICONQUESTION) !=
        IDYES) {
      return false;
    }
    mailbox->CloseAllDocuments(FALSE);
    if (mailbox->GetNumberOfDocumentsOpen() > 0) return false;
  }
  const CString profile = GetMailEngine().GetCurrentProfileName();
  getBackgroundWork().Finish();
  GetMailEngine().CloseProfile();
  const CWnd* const main = AfxGetMainWnd();
  const CString defaultProfile = CProfileReg::GetDefaultProfileName();
  callLibrary<BOOL(HWND, const char*)>("mailintake.dll", "MailImport", main ? main->m_hWnd : HWND(),
                                       defaultProfile.GetString());
  GetMailEngine().OpenProfile(profile);
  if (wasOpen) openMailboxWindow();
  return true;
}
