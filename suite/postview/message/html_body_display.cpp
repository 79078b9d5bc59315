/*
 * Shows a message's body in the web browser control and decides which navigations may happen
 * inside it. ShowPage notes what is to be shown and then navigates; OnBeforeNavigate2 lets through
 * that page and what its frames show first, and cancels the rest. A clicked link waits in
 * m_strLink and is opened from a posted message, after the event has returned. OnNavigateComplete2
 * attaches the handler for menu and keys and notes the top frame, whose OnDocumentComplete ends
 * the busy state.
 */
#include "suite/postview/message/html_body_display.h"

#include <algorithm>

#include "platform/internet/addresses.h"
#include "platform/internet/host_names.h"
#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/mfcplus/doc_host_ui_handler.h"
#include "suite/pathkit/url.h"
#include "suite/postview/message/header_rows.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/message/open_link.h"

// Gives the body the mail client's own menu and takes away the keys that lead back in a browser.
class CHTMLBodyDisplayDocHostUIHandler : public CDocHostUIHandler {
 public:
  CHTMLBodyDisplayDocHostUIHandler(CHTMLBodyDisplay* display, CWnd* owner)
      : CDocHostUIHandler(display), m_pDisplay(display), m_pOwner(owner) {}

  // The control may hold a reference to this handler for longer than the display lives; later
  // calls then find null instead of a dead pointer.
  void Forget() { m_pDisplay = nullptr; }

  HRESULT ShowContextMenu(DWORD, POINT* at, IUnknown*, IDispatch* element) override {
    if (!m_pDisplay) return S_OK;
    const CComQIPtr<IHTMLImgElement> picture(element);
    CMenu menu;
    menu.CreatePopupMenu();
    const auto add = [&](UINT command, UINT textID, BOOL enabled) {
      menu.AppendMenu(MF_STRING | (enabled ? 0u : MF_GRAYED), command,
                      CString(MAKEINTRESOURCE(textID)));
    };
    add(ID_BODY_COPY, IDS_BODY_COPY, m_pDisplay->CanCopy());
    add(ID_BODY_SELECT_ALL, IDS_BODY_SELECT_ALL, m_pDisplay->CanSelectAll());
    menu.AppendMenu(MF_SEPARATOR);
    add(IDM_SAVEPICTURE, IDS_SAVE_PICTURE, picture != nullptr);
    // TPM_RETURNCMD gives back the chosen command, or 0 when the menu is dismissed. Messages go on
    // being handled while the menu is open, so the display may be gone afterwards and m_pDisplay
    // is tested again.
    const auto command = static_cast<UINT>(::TrackPopupMenu(menu, TPM_RIGHTBUTTON | TPM_RETURNCMD,
                                                            at->x, at->y, 0, *m_pOwner, nullptr));
    if (command == IDM_SAVEPICTURE) {
      SavePicture();
    } else if (command && m_pDisplay) {
      m_pOwner->SendMessage(WM_COMMAND, command);
    }
    return S_OK;
  }
  // Tab leads from link to link, Shift+Tab out of the page.
  HRESULT TranslateAccelerator(MSG* message, const GUID*, DWORD) override {
    // GetKeyState is negative while the key is held. S_OK below swallows the key; S_FALSE leaves
    // it to the control.
    const BOOL isLeaving =
        message->message == WM_KEYDOWN && message->wParam == VK_TAB && GetKeyState(VK_SHIFT) < 0;
    if (isLeaving) m_pOwner->PostMessage(WM_FOCUS_HEADER, TRUE);
    // Alt+Left, the browser's way back, arrives as a system key.
    const BOOL isBack = message->message == WM_SYSKEYDOWN && message->wParam == VK_LEFT;
    return isLeaving || isBack ? S_OK : S_FALSE;
  }

 private:
  void SavePicture() {
    if (!m_pDisplay) return;
    CComPtr<IDispatch> page;
    page.Attach(m_pDisplay->GetDocument());
    const CComQIPtr<IOleWindow> place(page);
    HWND window;
    if (place && SUCCEEDED(place->GetWindow(&window)))
      SendMessage(window, WM_COMMAND, IDM_SAVEPICTURE, 0);
  }

  CHTMLBodyDisplay* m_pDisplay;  // null once it is gone
  CWnd* const m_pOwner;
};

namespace {
constexpr UINT WM_OPEN_LINK = WM_APP + 1;  // to itself
}

BEGIN_MESSAGE_MAP(CHTMLBodyDisplay, CWebBrowser2)
ON_MESSAGE(WM_OPEN_LINK, &CHTMLBodyDisplay::OnOpenLink)
END_MESSAGE_MAP()

// The control has one number in the preview and another one in a window.
BEGIN_EVENTSINK_MAP(CHTMLBodyDisplay, CWebBrowser2)
ON_EVENT(CHTMLBodyDisplay, -1, DISPID_BEFORENAVIGATE2, &CHTMLBodyDisplay::OnBeforeNavigate2)
ON_EVENT(CHTMLBodyDisplay, -1, DISPID_STATUSTEXTCHANGE, &CHTMLBodyDisplay::OnStatusTextChange)
ON_EVENT(CHTMLBodyDisplay, -1, DISPID_NEWWINDOW2, &CHTMLBodyDisplay::OnNewWindow2)
ON_EVENT(CHTMLBodyDisplay, -1, DISPID_NAVIGATECOMPLETE2, &CHTMLBodyDisplay::OnNavigateComplete2)
ON_EVENT(CHTMLBodyDisplay, -1, DISPID_DOCUMENTCOMPLETE, &CHTMLBodyDisplay::OnDocumentComplete)
END_EVENTSINK_MAP()

namespace {

// As it lies on the disk, for comparing.
CString pathOf(const CString& url) {
  // An address too long for this makes the call fail, and the text is then compared as it came.
  constexpr DWORD longest = 3200;
  std::vector<char> decoded(longest);
  DWORD size = longest;
  CString path = url;
  if (InternetCanonicalizeUrl(url, decoded.data(), &size, ICU_DECODE | ICU_NO_ENCODE))
    path = decoded.data();
  const CString scheme("file:///");
  if (path.Left(scheme.GetLength()).CompareNoCase(scheme) == 0) {
    path = path.Mid(scheme.GetLength());
    path = path.SpanExcluding("#?");
  }
  path.Replace('/', '\\');
  return path.MakeLower();
}

bool canRead(const CString& path) {
  const HANDLE file = CreateFile(path, GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE, nullptr,
                                 OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, HANDLE{});
  if (file == INVALID_HANDLE_VALUE) return false;
  CloseHandle(file);
  return true;
}

}  // namespace

CHTMLBodyDisplay::CHTMLBodyDisplay(CWnd* owner)
    : CBodyDisplay(owner), m_pHandler(new CHTMLBodyDisplayDocHostUIHandler(this, owner)) {}

// Base classes are destroyed after this body, CTempFileCreator before CWebBrowser2, so a window
// left to the base would outlive the part that looks after the temporary files.
CHTMLBodyDisplay::~CHTMLBodyDisplay() {
  m_pHandler->Forget();
  // Before the files go that it shows.
  if (m_hWnd) DestroyWindow();
}

// ---- Showing -----------------------------------------------------------------------------------

void CHTMLBodyDisplay::DisplayFile(CString path) {
  canRead(path) ? ShowPage(path) : ShowOwnPage(IDS_UNREADABLE_PAGE);
}

void CHTMLBodyDisplay::ShowLocked() { ShowOwnPage(IDS_LOCKED_PAGE); }
void CHTMLBodyDisplay::ShowBlank() { ShowOwnPage(IDS_BLANK_PAGE); }

// Without a file, as the disk may be full.
void CHTMLBodyDisplay::ShowOwnPage(UINT textID) {
  CString text(MAKEINTRESOURCE(textID));
  // A bare # would start the address's fragment and cut the page off there.
  text.Replace("#", "%23");
  ShowPage("data:text/html;charset=utf-8," + text);
}

void CHTMLBodyDisplay::ShowPage(const CString& path) {
  // All of this precedes Navigate: OnBeforeNavigate2 compares with m_strFile and would cancel a
  // page not yet noted there. The frames and the top document of the earlier page mean nothing for
  // the new one.
  m_bBusy = TRUE;
  m_strFile = path;
  m_pTopDocument.Release();
  m_knownFrames.clear();
  Navigate(path);
}

// ---- Where links lead --------------------------------------------------------------------------

bool CHTMLBodyDisplay::IsOwnFile(const CString& url) const {
  return pathOf(url) == pathOf(m_strFile);
}

void CHTMLBodyDisplay::OnBeforeNavigate2(IDispatch* frame, VARIANT* url, VARIANT* flags, VARIANT*,
                                         VARIANT*, VARIANT*, BOOL* cancel) {
  const CString address(platform::bstrText(url->bstrVal));
  if (IsOwnFile(address)) return;
  const BOOL clicked = flags && flags->vt == VT_I4 && (flags->lVal & navHyperlink);
  CComPtr<IDispatch> whole;
  whole.Attach(GetApplication());
  const BOOL isPart = frame != whole.p;
  // What a frame of the message shows first is part of the message.
  if (isPart && !clicked &&
      std::ranges::none_of(m_knownFrames, [=](const auto& known) { return known.p == frame; })) {
    // The kept reference also stops a freed object's address from turning up again as a new frame.
    // When the same frame navigates a second time without a click, as in a timed refresh, it is
    // found in the list and cancelled.
    m_knownFrames.push_back(frame);
    return;
  }
  *cancel = TRUE;
  if (!clicked) return;
  // The page waits for the answer, and what opens may need pages itself.
  m_strLink = address;
  PostMessage(WM_OPEN_LINK);
}

void CHTMLBodyDisplay::OnStatusTextChange(LPCSTR link) {
  // Text that isn't a link address becomes an empty string, which the frame still receives. It is
  // sent, not posted, as the string lives only until this method returns.
  const CString shown =
      isLinkAddress(link) ? CString(platform::briefAddress(CString(link).view())) : CString();
  if (CFrameWnd* const frame = m_pOwner->GetParentFrame())
    frame->SendMessage(WM_POINTED_AT_LINK, 0, reinterpret_cast<LPARAM>(shown.GetString()));
}

LRESULT CHTMLBodyDisplay::OnOpenLink(WPARAM, LPARAM) {
  // Emptied before openLink runs, so that a link clicked meanwhile isn't wiped afterwards.
  openLink(std::exchange(m_strLink, CString()), m_pOwner);
  return 0;
}

// The control asks about links for a new window as about others; what remains isn't wanted.
void CHTMLBodyDisplay::OnNewWindow2(IDispatch**, BOOL* cancel) { *cancel = TRUE; }

void CHTMLBodyDisplay::OnNavigateComplete2(IDispatch* frame, VARIANT*) {
  CComPtr<IDispatch> page;
  page.Attach(GetDocument());
  // The handler belongs to a document, so each new page needs it set again.
  if (const CComQIPtr<ICustomDoc> custom(page); custom) custom->SetUIHandler(m_pHandler);
  // The whole page reports before its frames do, so the first sender after ShowPage is the top
  // one.
  if (!m_pTopDocument) m_pTopDocument = frame;
}

void CHTMLBodyDisplay::OnDocumentComplete(IDispatch* frame, VARIANT*) {
  // Frames finish earlier; the page is complete only when its own sender reports.
  if (frame != m_pTopDocument.p) return;
  m_bBusy = FALSE;
  m_pTopDocument.Release();
}

// ---- Focus and clipboard -----------------------------------------------------------------------

void CHTMLBodyDisplay::SetFocus() { CWnd::SetFocus(); }

BOOL CHTMLBodyDisplay::HasFocus() {
  const CWnd* const focus = CWnd::GetFocus();
  return focus && m_hWnd && (focus == this || IsChild(focus));
}

CComQIPtr<IHTMLDocument2> CHTMLBodyDisplay::GetPage() {
  CComPtr<IDispatch> page;
  if (m_hWnd) page.Attach(GetDocument());
  return CComQIPtr<IHTMLDocument2>(page);
}

BOOL CHTMLBodyDisplay::CanCopy() {
  const CComQIPtr<IHTMLDocument2> page = GetPage();
  VARIANT_BOOL enabled = VARIANT_TRUE;
  if (page) page->queryCommandEnabled(CComBSTR("Copy"), &enabled);
  return enabled != VARIANT_FALSE;
}
void CHTMLBodyDisplay::Copy() { ExecWB(OLECMDID_COPY, OLECMDEXECOPT_DODEFAULT); }
void CHTMLBodyDisplay::SelectAll() { ExecWB(OLECMDID_SELECTALL, OLECMDEXECOPT_DODEFAULT); }
void CHTMLBodyDisplay::Find() { ExecWB(OLECMDID_FIND, OLECMDEXECOPT_DODEFAULT); }

bool CHTMLBodyDisplay::Scroll(const char* part) {
  const CComQIPtr<IHTMLDocument2> page = GetPage();
  CComPtr<IHTMLElement> element;
  if (!page || FAILED(page->get_body(&element))) return false;
  const CComQIPtr<IHTMLElement2> body(element);
  LONG before = 0, after = 0;
  if (!body || FAILED(body->get_scrollTop(&before))) return false;
  body->doScroll(CComVariant(part));
  // At the end of the page doScroll changes nothing: 400 before and 400 after gives false, 0 and
  // 400 gives true.
  body->get_scrollTop(&after);
  return after != before;
}

// The Backspace key leads back in a browser.
BOOL CHTMLBodyDisplay::PreTranslateMessage(MSG* message) {
  // TRUE ends the handling here, so the control doesn't see the key, not even in a text field of
  // the page.
  return (message->message == WM_KEYDOWN && message->wParam == VK_BACK) ||
         CWebBrowser2::PreTranslateMessage(message);
}
