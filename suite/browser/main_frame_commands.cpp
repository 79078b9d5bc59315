// The commands of the shell's menu and tool bar, its own and the components'.
#include "platform/shell/help.h"
#include "platform/shell/opening.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/browser/app.h"
#include "suite/browser/main_frame.h"
#include "suite/browser/resource.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/profilestore/profilestore.h"
#include "suite/provider/provider.h"
#include "suite/skinframe/dialogs/about_box.h"
#include "suite/skinframe/frames/base_doc_template.h"
#include "suite/skinframe/frames/base_document.h"
#include "suite/webprefs/component_ids.h"

// An ID in the components' range can stand for a kind of document, which the shell opens itself.
// Other IDs go on to the components.
void CMainFrame::OnComponentCommand(UINT id) {
  if (CBaseMultiDocTemplate* const kind = CBaseMultiDocTemplate::GetDocTemplate(id))
    shellApp().OpenTemplate(*kind);
  else
    Components().OfferToEach(COMPONENT_FUNCTION(ProcessCommandID), id);
}

// The support item takes its state from here too, although its command is the shell's own.
void CMainFrame::OnUpdateComponentCommand(CCmdUI* item) {
  Components().OfferToEach(COMPONENT_FUNCTION(UpdateCommandUIComponent), item, item->m_nID);
}

void CMainFrame::OnConfigure() {
  {
    // Only loaded when it is needed: the shell starts faster without it.
    const BoundLibrary library(LoadOHLibraryEx("dialprefs.dll"));
    // Both functions must be found before either is called, as the settings can't be shown without
    // the start. If one is missing, nothing happens and the settings stay as they were.
    decltype(InitdialprefsDLL)* start = nullptr;
    decltype(ProfileSettings)* show = nullptr;
    if (!library.find("InitdialprefsDLL", start) || !library.find("ProfileSettings", show)) return;
    start();
    show(m_hWnd, CProfileReg::GetDefaultProfileName(), TRUE);
  }
  // The dialog may have changed what the frame keeps from the profile.
  ReadProfileSettings();
  // With other settings a component may have something for the side bar after all, so its menu
  // item is enabled again and OnSideBar can try.
  m_bSideBarEmpty = FALSE;
  SendMessage(WM_MDICHILD_SHOWWINDOW_CHANGE);  // there may be another theme
  if (m_wndSideBar.GetTabControl()->GetTabCount() == 0) ShowControlBar(&m_wndSideBar, FALSE, FALSE);
}

void CMainFrame::OnUpdateConfigure(CCmdUI* item) { item->Enable(!m_bConfigureLocked); }

void CMainFrame::OnChat() {
  CString program = m_strChatProgram;
  // Without quotes CreateProcess would split the path at its spaces and first try "C:\Program" for
  // a program below "C:\Program Files". A path that has quotes already is left alone.
  if (program[0] != '"') program = '"' + program + '"';
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  if (!CreateProcess(nullptr, program, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                     &process))
    return;
  // The program runs on without these handles; kept open, they would hold its process object after
  // its end.
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
}

void CMainFrame::OnSupport() {
  CString page = CProfile(CProfile::GetDefault()).GetSTR(CProfile::PSC);
  if (page.IsEmpty()) page = provider::supportSite;
  const CDocumentComponents& components = Components();
  // The page opens in the shell's own browser only if that is the default one. If it isn't, or if
  // the window can't be made, Windows opens the page.
  const BOOL opened =
      components.CallOne(browserComponent, COMPONENT_FUNCTION(IsQuorvantaDefaultBrowser)) &&
      components.CallOne(browserComponent, COMPONENT_FUNCTION(CreateNewBrowser),
                         static_cast<IDispatch**>(nullptr), LPCSTR(page), 0);
  if (!opened) ShellExecute(m_hWnd, "open", page, nullptr, nullptr, SW_SHOWNORMAL);
}

void CMainFrame::OnAbout() {
  COHAboutBox(AfxGetApp()->LoadIcon(IDR_SHELL), "Quorvanta 5.0", this).DoModal();
}

// Until a window stays: its document wants to be kept.
void CMainFrame::OnCloseAll() {
  while (CMDIChildWnd* const child = MDIGetActive()) {
    // The handle is noted beforehand, since the child object may be gone once the message returns.
    const HWND window = *child;
    child->SendMessage(WM_CLOSE);
    if (::IsWindow(window)) return;
  }
}

void CMainFrame::OnUpdateDisabled(CCmdUI* item) { item->Enable(FALSE); }

void CMainFrame::OnHelpContents() {
  constexpr DWORD pause = 2000;
  const DWORD now = GetTickCount();
  // Help takes a moment to appear, so a second command within two seconds is dropped if its window
  // is there. The unsigned difference stays right when the tick count wraps; a time of 0 means
  // that help wasn't asked for yet.
  if (m_dwHelpTime && now - m_dwHelpTime < pause && FindWindow(nullptr, "Windows Help")) return;
  m_dwHelpTime = now;
  CMDIChildWnd* const child = MDIGetActive();
  // The active document's own help file comes first, then the application's. A child without a
  // document, or with one of another class, leads to the latter.
  auto* const document = dynamic_cast<CBaseDocument*>(child ? child->GetActiveDocument() : nullptr);
  CString file = document ? document->GetHelpFile() : CString();
  if (file.IsEmpty()) file = AfxGetApp()->m_pszHelpFilePath;
  if (FileExists(file)) ::WinHelp(m_hWnd, file, HELP_CONTENTS, 0);
}
