// What the shell and the settings call by name. All calls come on the shell's main thread.
#include "suite/browser/component.h"

#include "suite/basekit/basekit.h"
#include "suite/browser/component_registration.h"
#include "suite/connclient/connclient.h"
#include "suite/mfcplus/mfcplus.h"
#include "suite/sitedrop/resource.h"
#include "suite/sitedrop/transfer/transfer_thread.h"
#include "suite/sitedrop/window/web_space_document.h"
#include "suite/sitedrop/window/web_space_frame.h"
#include "suite/siteprefs/component_ids.h"
#include "suite/siteprefs/ftp.h"
#include "suite/skinframe/shared_strings.h"

namespace {

CFtp& settings() {
  static CFtp* const loaded = [] {
    auto* const fresh = new CFtp;  // as long as the program
    if (fresh->Load(CProfileReg::GetDefaultProfileName()) == 1)
      static_cast<void>(fresh->Save(CProfileReg::GetDefaultProfileName()));  // the usual ones hold
    return fresh;
  }();
  return *loaded;
}

// Whichever way the window is asked for.
class CWebSpaceTemplate : public CBaseMultiDocTemplate {
 public:
  using CBaseMultiDocTemplate::CBaseMultiDocTemplate;
  BOOL CanOpenDocument() override { return !settings().GetRestrictFTP(); }
};

CBaseMultiDocTemplate* kind() { return CBaseMultiDocTemplate::GetDocTemplate(IDR_WEBSPACE); }

bool ask(BOOL (CBaseMultiDocTemplate::*question)()) {
  CBaseMultiDocTemplate* const own = kind();
  return confirmEndOfTransfers() && (!own || (own->*question)());
}

void tell(void (CBaseMultiDocTemplate::*news)()) {
  if (CBaseMultiDocTemplate* const own = kind()) (own->*news)();
}

HINSTANCE module() { return platform::thisModule(); }

}  // namespace

extern "C" {

BOOL RegisterDocComponent() {
  return shell::registerDocComponent(webSpaceComponent, "SITEDROP", 20);
}
BOOL UnRegisterDocComponent() { return shell::unregisterDocComponent(webSpaceComponent); }

BOOL LoadDocTemplate() {
  AFX_MANAGE_STATE(AfxGetStaticModuleState());
  auto* const own = new CWebSpaceTemplate(IDR_WEBSPACE, RUNTIME_CLASS(CFTPBaseDoc),
                                          RUNTIME_CLASS(CChildFrame), RUNTIME_CLASS(CLocalDrives));
  own->SetInstanceHandle(module());
  own->SetMDISpecificMenuResourceID(IDM_WEBSPACE);
  own->SetDocumentTemplateName("WEBSPACE");
  AfxGetApp()->AddDocTemplate(own);  // which owns it
  return TRUE;
}

BOOL GetMainToolBarInfo(HBITMAP* largeHot, HBITMAP* largeNormal, HBITMAP* largeDisabled,
                        HBITMAP* smallHot, HBITMAP* smallNormal, HBITMAP* smallDisabled,
                        shell::ToolBarButton* buttons, int capacity, int* count, int* largeWidth,
                        int* largeHeight, int* smallWidth, int* smallHeight) {
  *count = 0;
  const std::pair<HBITMAP*, int> strips[] = {
      {largeHot, IDB_SHELL_HOT},           {largeNormal, IDB_SHELL},
      {largeDisabled, IDB_SHELL_DISABLED}, {smallHot, IDB_SHELL_SMALL_HOT},
      {smallNormal, IDB_SHELL_SMALL},      {smallDisabled, IDB_SHELL_SMALL_DISABLED}};
  for (const auto& [bitmap, id] : strips) *bitmap = {};
  if (capacity <= 0) return FALSE;
  bool loaded = true;
  for (const auto& [bitmap, id] : strips) {
    *bitmap = ::LoadBitmap(module(), MAKEINTRESOURCE(id));
    loaded &= static_cast<bool>(*bitmap);
  }
  if (!loaded) {
    for (const auto& [bitmap, id] : strips)
      if (*bitmap) DeleteObject(std::exchange(*bitmap, {}));
    return FALSE;
  }
  buttons[0] = {0, IDR_WEBSPACE, IDS_WEBSPACE_BUTTON, 0, TRUE};
  *count = 1;
  *largeWidth = *smallWidth = 34;
  *largeHeight = 24;
  *smallHeight = 16;
  return TRUE;
}

BOOL ModifyStaticMenu(HMENU mainMenu) {
  CEMenu finder;
  finder.Attach(mainMenu);
  CMenu* const tools = finder.FindSubMenu(CString(MAKEINTRESOURCE(IDS_MENU_TOOLS)));
  finder.Detach();
  if (tools) tools->AppendMenu(MF_STRING, IDR_WEBSPACE, CString(MAKEINTRESOURCE(IDS_WEBSPACE)));
  return TRUE;
}

BOOL ProcessCommandID(UINT) { return FALSE; }  // the window's own command is its template's number

BOOL UpdateCommandUIComponent(CCmdUI* item, UINT command) {
  if (command != IDR_WEBSPACE) return FALSE;
  item->Enable(CConnectionHelper::IsConnectedToNetwork(FALSE) && !GetOfflineMode() &&
               !settings().GetRestrictFTP());
  return TRUE;
}

BOOL CanExitApplication() { return ask(&CBaseMultiDocTemplate::CanExitApplication); }
BOOL CanDisconnectFromNetwork() { return ask(&CBaseMultiDocTemplate::CanDisconnectFromNetwork); }
BOOL CanChangeProfile() { return ask(&CBaseMultiDocTemplate::CanChangeProfile); }

BOOL StopCurrentNetActivity() {
  if (CBaseMultiDocTemplate* const own = kind()) own->StopCurrentNetActivity();
  return TRUE;
}

void LoadNewProfile(const char* profile) {
  if (settings().Load(profile) == 1)
    static_cast<void>(settings().Save(profile));  // the usual ones hold
  if (CBaseMultiDocTemplate* const own = kind()) own->LoadNewProfile(profile);
}

void ConnectionEstablished() {
  CConnectionHelper::m_nConnectedState = 1;
  tell(&CBaseMultiDocTemplate::ConnectionEstablished);
}

void ConnectionVerified() {
  CConnectionHelper::m_nConnectedState = 1;
  tell(&CBaseMultiDocTemplate::ConnectionVerified);
}

// What was on its way is offered again when the next window opens.
void ConnectionTerminated() {
  CConnectionHelper::m_nConnectedState = 0;
  CTransferThread::BreakOff();
  tell(&CBaseMultiDocTemplate::ConnectionTerminated);
}

BOOL ShutdownDocComponent() {
  CTransferThread::StopAll();
  return TRUE;
}

LONG NotifyCfgChange(const char* profile) {
  CFtp fresh;
  fresh.Load(profile);
  CBaseMultiDocTemplate* const own = kind();
  if (fresh.GetRestrictFTP() && own && own->GetNumberOfDocumentsOpen() > 0) {
    EMessageBox(nullptr, CString(MAKEINTRESOURCE(IDS_RESTRICTED)), "Quorvanta",
                MB_OK | MB_ICONINFORMATION);
    own->CloseAllDocuments(FALSE);
  }
  settings() = fresh;
  return 0;
}

}  // extern "C"
