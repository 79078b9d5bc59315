/*
 * Shows web pages in a frame's client area by filling a view with one WebBrowser control. Create
 * makes the view's window, then the control in it, and keeps the control's interface in
 * m_pBrowserApp until OnDestroy; navigation and the getters go through that pointer. Events come
 * back through the sink map: those that carry variants are first unpacked into plain strings,
 * numbers and bytes, the others go straight to the virtual handlers that derived classes override.
 */
#include "platform/html/html_view.h"

#include "platform/html/browser_properties.h"

IMPLEMENT_DYNCREATE(CHtmlView, CFormView)

BEGIN_MESSAGE_MAP(CHtmlView, CFormView)
ON_WM_SIZE()
ON_WM_DESTROY()
ON_WM_SETFOCUS()
ON_WM_PAINT()
END_MESSAGE_MAP()

BEGIN_EVENTSINK_MAP(CHtmlView, CFormView)
ON_EVENT(CHtmlView, AFX_IDW_PANE_FIRST, DISPID_STATUSTEXTCHANGE, &CHtmlView::OnStatusTextChange)
ON_EVENT(CHtmlView, AFX_IDW_PANE_FIRST, DISPID_PROGRESSCHANGE, &CHtmlView::OnProgressChange)
ON_EVENT(CHtmlView, AFX_IDW_PANE_FIRST, DISPID_COMMANDSTATECHANGE, &CHtmlView::OnCommandStateChange)
ON_EVENT(CHtmlView, AFX_IDW_PANE_FIRST, DISPID_DOWNLOADBEGIN, &CHtmlView::OnDownloadBegin)
ON_EVENT(CHtmlView, AFX_IDW_PANE_FIRST, DISPID_DOWNLOADCOMPLETE, &CHtmlView::OnDownloadComplete)
ON_EVENT(CHtmlView, AFX_IDW_PANE_FIRST, DISPID_TITLECHANGE, &CHtmlView::OnTitleChange)
ON_EVENT(CHtmlView, AFX_IDW_PANE_FIRST, DISPID_BEFORENAVIGATE2, &CHtmlView::BeforeNavigate2)
ON_EVENT(CHtmlView, AFX_IDW_PANE_FIRST, DISPID_NEWWINDOW2, &CHtmlView::OnNewWindow2)
ON_EVENT(CHtmlView, AFX_IDW_PANE_FIRST, DISPID_NAVIGATECOMPLETE2, &CHtmlView::NavigateComplete2)
ON_EVENT(CHtmlView, AFX_IDW_PANE_FIRST, DISPID_DOCUMENTCOMPLETE, &CHtmlView::DocumentComplete)
END_EVENTSINK_MAP()

namespace {

// Converts into a local variant, so the event's own argument stays as it was. Null or a value that
// has no text form gives an empty string.
CString textOf(const VARIANT* value) {
  CComVariant text;
  if (!value || FAILED(text.ChangeType(VT_BSTR, value))) return CString();
  return CString(platform::bstrText(text.bstrVal));
}

DWORD numberOf(const VARIANT* value) {
  CComVariant number;
  return value && SUCCEEDED(number.ChangeType(VT_I4, value)) ? static_cast<DWORD>(number.lVal) : 0;
}

// The array gets its full size first, because std::copy writes only into elements that exist.
void copyBytes(const VARIANT* value, CByteArray& bytes) {
  const SAFEARRAY* const array = value && (value->vt & VT_ARRAY) ? value->parray : nullptr;
  const std::string_view given = platform::arrayBytes(array);
  bytes.SetSize(static_cast<int>(given.size()));
  std::copy(given.begin(), given.end(), bytes.GetData());
}

// Null becomes an empty variant, which the control takes as not given; "" would still be passed on
// as a text.
CComVariant optional(LPCSTR text) { return text ? CComVariant(text) : CComVariant(); }

}  // namespace

using platform::html::textOf;
using platform::html::valueOf;

// The view is its control and nothing else, so no dialog template stands behind it.
CHtmlView::CHtmlView() : CFormView(static_cast<LPCSTR>(nullptr)) {}

void CHtmlView::OnSetFocus(CWnd* before) {
  if (m_wndBrowser.m_hWnd)
    m_wndBrowser.SetFocus();
  else
    CFormView::OnSetFocus(before);
}

BOOL CHtmlView::Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent,
                       UINT id, CCreateContext* context) {
  m_pCreateContext = context;  // for OnCreate, where the view joins its document
  // CWnd's Create, not that of CFormView, which would want a dialog template.
  const BOOL created = CWnd::Create(className, text, style, rect, parent, id, context);
  // Cleared before the result is looked at, so a failure doesn't leave a pointer to the caller's
  // context either.
  m_pCreateContext = nullptr;
  if (!created) return FALSE;
  CRect area;
  GetClientRect(area);
  // The child's id must be the one in the event sink map, or no event reaches the view.
  if (!m_wndBrowser.CreateControl(CLSID_WebBrowser, text, WS_VISIBLE | WS_CHILD, area, this,
                                  AFX_IDW_PANE_FIRST)) {
    DestroyWindow();
    return FALSE;
  }
  m_pBrowserApp = CComQIPtr<IWebBrowser2>(m_wndBrowser.GetControlUnknown());
  return TRUE;
}

void CHtmlView::OnInitialUpdate() { CFormView::OnInitialUpdate(); }

void CHtmlView::OnDestroy() {
  // The children's windows still exist during WM_DESTROY, so the interface is let go before the
  // control's window is. From here on Navigate2 does nothing.
  m_pBrowserApp.Release();
  CFormView::OnDestroy();
}

void CHtmlView::OnSize(UINT, int width, int height) {
  Default();
  // WM_SIZE can come while CWnd::Create still runs, before there is a control; Create then gives
  // it the client area itself.
  if (m_wndBrowser.m_hWnd) m_wndBrowser.MoveWindow(0, 0, width, height);
}

void CHtmlView::Navigate2(LPCSTR address, DWORD flags, LPCSTR target, LPCSTR headers,
                          const void* postData, DWORD postDataSize) {
  CByteArray bytes;
  if (postData) {
    const auto* const first = static_cast<const BYTE*>(postData);
    // Size 0 means text, counted without its final zero: "a=1" gives 3 bytes. Data that contains
    // zero bytes needs its size.
    const std::size_t size =
        postDataSize ? postDataSize : std::strlen(static_cast<LPCSTR>(postData));
    bytes.SetSize(static_cast<int>(size));
    std::copy_n(first, size, bytes.GetData());
  }
  // The byte array in third place selects the other overload.
  Navigate2(address, flags, bytes, target, headers);
}

void CHtmlView::Navigate2(LPCSTR address, DWORD flags, CByteArray& postData, LPCSTR target,
                          LPCSTR headers) {
  if (!m_pBrowserApp) return;
  CComVariant to(address), how(static_cast<LONG>(flags)), frame = optional(target),
                                                          more = optional(headers), bytes;
  // With no bytes the variant stays empty, so the control sees no post data.
  if (postData.GetSize() > 0) {
    // With this type set, the variant owns the new array and frees it when the function returns.
    bytes.vt = VT_ARRAY | VT_UI1;
    bytes.parray =
        platform::newByteArray(postData.GetData(), static_cast<std::size_t>(postData.GetSize()));
  }
  m_pBrowserApp->Navigate2(&to, &how, &frame, &bytes, &more);
}

LPDISPATCH CHtmlView::GetApplication() const {
  return valueOf(m_pBrowserApp, &IWebBrowser2::get_Application);
}
LPDISPATCH CHtmlView::GetHtmlDocument() const {
  return valueOf(m_pBrowserApp, &IWebBrowser2::get_Document);
}
CString CHtmlView::GetLocationName() const {
  return textOf(m_pBrowserApp, &IWebBrowser2::get_LocationName);
}
CString CHtmlView::GetLocationURL() const {
  return textOf(m_pBrowserApp, &IWebBrowser2::get_LocationURL);
}
// VARIANT_TRUE is -1; the comparison makes it 1, so callers may compare with TRUE.
BOOL CHtmlView::GetBusy() const { return valueOf(m_pBrowserApp, &IWebBrowser2::get_Busy) != 0; }
BOOL CHtmlView::HasUnsentText() const {
  return valueOf(m_pBrowserApp, &IWebBrowser2::get_HasUnsentText) != 0;
}

// ---- Events ------------------------------------------------------------------------------------

void CHtmlView::BeforeNavigate2(LPDISPATCH, VARIANT* address, VARIANT* flags, VARIANT* target,
                                VARIANT* postData, VARIANT* headers, BOOL* cancel) {
  // The handler gets copies, so changing them doesn't change the request; only `cancel` leads back
  // to the control. The strings live just for the call, and a handler that needs them later must
  // copy them.
  CByteArray bytes;
  copyBytes(postData, bytes);
  OnBeforeNavigate2(textOf(address), numberOf(flags), textOf(target), bytes, textOf(headers),
                    cancel);
}
// The frame is dropped here. A class that needs it overrides this method, and then
// OnNavigateComplete2 runs only if the override calls it.
void CHtmlView::NavigateComplete2(LPDISPATCH, VARIANT* address) {
  OnNavigateComplete2(textOf(address));
}
void CHtmlView::DocumentComplete(LPDISPATCH, VARIANT* address) {
  OnDocumentComplete(textOf(address));
}

// Leaves `cancel` as it came, so a class that doesn't override this refuses nothing.
void CHtmlView::OnBeforeNavigate2(LPCSTR, DWORD, LPCSTR, CByteArray&, LPCSTR, BOOL*) {}
void CHtmlView::OnNavigateComplete2(LPCSTR) {}
void CHtmlView::OnDocumentComplete(LPCSTR) {}
void CHtmlView::OnNewWindow2(LPDISPATCH*, BOOL*) {}
void CHtmlView::OnStatusTextChange(LPCSTR text) {
  // As the class library's frames do with the help of a menu item.
  if (CFrameWnd* const frame = GetTopLevelFrame()) frame->SetMessageText(text);
}
void CHtmlView::OnProgressChange(LONG, LONG) {}
void CHtmlView::OnCommandStateChange(LONG, BOOL) {}
void CHtmlView::OnDownloadBegin() {}
void CHtmlView::OnDownloadComplete() {}
void CHtmlView::OnTitleChange(LPCSTR) {}
