/*
 * Carries the shell's notices, such as new settings, a changed connection or a closing window, to
 * the view and frame of a browser window. Both are looked up anew at each call and may be missing,
 * in which case a notice is dropped. The path must be set while the document opens, because the
 * view reads it in its first update to choose a page. The template joins document, frame and view,
 * and hands new settings to its open documents.
 */
#include "suite/webpane/view/browser_document.h"

#include "suite/basekit/text.h"
#include "suite/webpane/browser_component.h"
#include "suite/webpane/frame/browser_frame.h"
#include "suite/webpane/frame/favorites_popup.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/view/browser_view.h"

// ---- Document ----------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CBrowserDocument, CBaseDocument)

CBrowserDocument::CBrowserDocument() { m_strHelpFile = "Browser.hlp"; }

CBrowserView* CBrowserDocument::GetBrowserView() {
  return dynamic_cast<CBrowserView*>(GetView(RUNTIME_CLASS(CBrowserView)));
}

bool CBrowserDocument::Navigate(const char* address) {
  CBrowserView* const view = GetBrowserView();
  // True tells that there was a view to ask, not that the page was reached.
  if (view) view->Navigate2(address);
  return view != nullptr;
}

// Stores the text as it is. MFC's own version would make a full file path of it, which would spoil
// a web address.
void CBrowserDocument::SetPathName(LPCSTR path, BOOL) { m_strPathName = path; }

BOOL CBrowserDocument::OnNewDocument() {
  if (!CBaseDocument::OnNewDocument()) return FALSE;
  BeginTitle();
  return TRUE;
}

BOOL CBrowserDocument::OnOpenDocument(LPCSTR path) {
  if (!CBaseDocument::OnOpenDocument(path)) return FALSE;
  SetPathName(path);
  BeginTitle();
  return TRUE;
}

// Written straight into the field, since SetTitle does nothing here.
void CBrowserDocument::BeginTitle() { m_strTitle.LoadString(IDS_WEB_WINDOW); }

void CBrowserDocument::UpdateTitle(const CString& pageTitle) {
  constexpr int longest = 128;
  // The limit holds for the page's part alone; the document name and " - " come on top of it.
  m_strTitle = m_strDocumentName + " - " + cutToSize(pageTitle, longest);
  CFrameWnd* const frame = GetActiveFrame();
  if (!frame) return;
  frame->SetWindowText(m_strTitle);
  // The caption of the main window shows the title of a maximised child.
  if (CWnd* const main = AfxGetMainWnd(); main && frame->IsZoomed()) main->SendMessage(WM_NCPAINT);
}

// What the person has typed into a page is gone with its window.
BOOL CBrowserDocument::SaveModified() {
  CBrowserView* const view = GetBrowserView();
  // The page is asked first; when it refuses, the base class isn't asked any more.
  return (!view || view->MayUnload()) && CBaseDocument::SaveModified();
}

void CBrowserDocument::OnCloseDocument() {
  // Has to come first: closing destroys the window with its view, and as a rule the document too.
  if (CBrowserView* const view = GetBrowserView()) view->StopNavigation();
  CBaseDocument::OnCloseDocument();
}

void CBrowserDocument::ApplySettings(const CBrowser& settings) {
  if (CBrowserView* const view = GetBrowserView()) view->ApplySettings(settings);
  if (auto* const frame = dynamic_cast<CBrowserChildWnd*>(GetActiveFrame()))
    frame->ApplySettings(settings);
}

void CBrowserDocument::LoadNewProfile(const char* profile) {
  if (auto* const frame = dynamic_cast<CBrowserChildWnd*>(GetActiveFrame()))
    frame->LoadNewProfile(profile);
}

void CBrowserDocument::ConnectionEstablished() {
  if (CBrowserView* const view = GetBrowserView()) view->ConnectionEstablished();
}

BOOL CBrowserDocument::StopCurrentNetActivity() {
  if (CBrowserView* const view = GetBrowserView()) view->StopNetActivity();
  // Also true without a view, since then there is nothing to stop.
  return TRUE;
}

void CBrowserDocument::PaletteChanged(UINT, HWND, HPALETTE) {
  if (CBrowserView* const view = GetBrowserView()) view->RepaintBrowser();
}

void CBrowserDocument::SettingChange(UINT flags, const char*) {
  CBrowserView* const view = GetBrowserView();
  // A new work area changes what the view reports about the client; other system settings don't
  // matter here.
  if (view && flags == SPI_SETWORKAREA) view->RefreshClientInfo();
}

// ---- Template ----------------------------------------------------------------------------------

IMPLEMENT_DYNAMIC(CBrowserDocTemplate, CBaseMultiDocTemplate)

CBrowserDocTemplate::CBrowserDocTemplate()
    : CBaseMultiDocTemplate(IDR_BROWSER, RUNTIME_CLASS(CBrowserDocument),
                            RUNTIME_CLASS(CBrowserChildWnd), RUNTIME_CLASS(CBrowserView)) {
  SetInstanceHandle(platform::thisModule());
  SetMDISpecificMenuResourceID(IDR_GO_MENU);
  SetDocumentTemplateName("BROWSER");
  SetOpenMultipleInstance(TRUE);
}

CBrowserDocTemplate* CBrowserDocTemplate::Get() {
  return dynamic_cast<CBrowserDocTemplate*>(CBaseMultiDocTemplate::GetDocTemplate(IDR_BROWSER));
}

// Read at each call, so that a changed profile counts for the next window.
BOOL CBrowserDocTemplate::CanOpenDocument() { return !BrowserSettings().GetRestrictBrowse(); }

void CBrowserDocTemplate::LoadNewProfile(const char* profile) {
  CBaseMultiDocTemplate::LoadNewProfile(profile);
  CFavoritesPopup::RebuildNextTime();
}

void CBrowserDocTemplate::ApplySettings(const CBrowser& settings) {
  // GetNextDoc moves the position on before the cast is tested, so a document of another class is
  // passed over and the loop still ends.
  for (POSITION position = GetFirstDocPosition(); position;)
    if (auto* const document = dynamic_cast<CBrowserDocument*>(GetNextDoc(position)))
      document->ApplySettings(settings);
}
