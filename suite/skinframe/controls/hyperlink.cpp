#include "suite/skinframe/controls/hyperlink.h"

#include "platform/registry/registry.h"
#include "platform/shell/shell.h"
#include "suite/skinframe/dialogs/message_box.h"

BEGIN_MESSAGE_MAP(CHyperLink, CStatic)
ON_WM_CTLCOLOR_REFLECT()
ON_WM_MOUSEMOVE()
ON_WM_SETCURSOR()
ON_WM_PAINT()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_GETDLGCODE()
ON_MESSAGE(BM_CLICK, &CHyperLink::OnClick)
ON_MESSAGE(WM_SETFONT, &CHyperLink::OnSetFont)
ON_CONTROL_REFLECT(STN_CLICKED, &CHyperLink::OnClicked)
END_MESSAGE_MAP()

namespace {

constexpr COLORREF defaultLink = RGB(0, 0, 238);
constexpr COLORREF defaultVisited = RGB(85, 26, 139);
constexpr COLORREF asDefault = 0xFFFFFFFF;
constexpr UINT_PTR tipId = 1;
constexpr int succeeded = 32;  // results above it
constexpr int longestCommand = 520;

struct Fault {
  int code;
  const char* text;
};
constexpr Fault faults[] = {
    {0, "The operating system is out\nof memory or resources."},
    {2, "The specified file was not found."},
    {3, "The specified path was not found."},
    {5, "The operating system denied\naccess to the specified file."},
    {8, "There was not enough memory to complete the operation."},
    {11, "The .EXE file is invalid\n(non-Win32 .EXE or error in .EXE image)."},
    {26, "A sharing violation occurred. "},
    {27, "The filename association is\nincomplete or invalid."},
    {28, "The DDE transaction could not\nbe completed because the request timed out."},
    {29, "The DDE transaction failed."},
    {30,
     "The DDE transaction could not\nbe completed because other DDE transactions\n"
     "were being processed."},
    {31, "There is no application associated\nwith the given filename extension."},
    {32, "The specified dynamic-link library was not found."}};

int codeOf(HINSTANCE result) { return static_cast<int>(result.number()); }

// The address becomes one argument of the program; what could end that argument is refused.
bool makeCommand(const char* browser, const char* url, CString& command) {
  for (const char* letter = url; *letter; ++letter)
    if (*letter == '"' || static_cast<unsigned char>(*letter) < ' ') return false;
  command = browser;
  int end = command.Find("\"%1\"");
  if (end < 0) end = command.Find("%1");
  if (end >= 0) command = command.Left(end);
  command.TrimRight();
  command += CString(" \"") + url + "\"";
  return command.GetLength() < longestCommand;
}

}  // namespace

CHyperLink::CHyperLink() { SetColors(asDefault, asDefault, asDefault); }

// --- Look

void CHyperLink::SetColors(COLORREF link, COLORREF visited, COLORREF hover) {
  m_crLink = link == asDefault ? defaultLink : link;
  m_crVisited = visited == asDefault ? defaultVisited : visited;
  m_crHover = hover == asDefault ? GetSysColor(COLOR_HIGHLIGHT) : hover;
  Redraw();
}

void CHyperLink::SetVisited(BOOL visited) {
  m_bVisited = visited;
  Redraw();
}

void CHyperLink::SetLinkCursor(HCURSOR cursor) {
  m_hLinkCursor = cursor;
  if (!cursor) SetDefaultCursor();
}

void CHyperLink::SetDefaultCursor() {
  if (!m_hLinkCursor) m_hLinkCursor = ::LoadCursor(nullptr, IDC_HAND);
}

void CHyperLink::SetUnderline(BOOL underline) {
  m_bUnderline = underline;
  if (!m_hWnd) return;
  BuildFont();
  Redraw();
}

void CHyperLink::BuildFont() {
  LOGFONT font{};
  if (CFont* const current = GetFont(); current && current->GetSafeHandle())
    current->GetLogFont(&font);
  else
    ::GetObject(::GetStockObject(DEFAULT_GUI_FONT), sizeof font, &font);
  font.lfUnderline = static_cast<BYTE>(m_bUnderline);
  if (m_bBold) font.lfWeight = FW_BOLD;
  CFont before;
  before.Attach(m_font.Detach());
  m_font.CreateFontIndirect(&font);
  SetFont(&m_font);
}

// A change of theme gives all controls its plain font.
LRESULT CHyperLink::OnSetFont(WPARAM font, LPARAM) {
  const LRESULT result = Default();
  if (font != HFONT(m_font).number()) BuildFont();
  return result;
}

void CHyperLink::SetAutoSize(BOOL autoSize) {
  m_bAutoSize = autoSize;
  if (m_hWnd) PositionWindow();
}

void CHyperLink::PositionWindow() {
  if (!m_hWnd || !m_bAutoSize) return;
  CRect rect;
  GetWindowRect(&rect);
  GetParent()->ScreenToClient(&rect);
  CString text;
  GetWindowText(text);
  CSize size;
  {
    CClientDC dc(this);
    CFont* const before = dc.SelectObject(&m_font);
    size = dc.GetTextExtent(text, text.GetLength());
    dc.SelectObject(before);
  }
  const DWORD style = GetStyle();
  if (style & SS_CENTERIMAGE)
    rect.DeflateRect(0, (rect.Height() - size.cy) / 2);
  else
    rect.bottom = rect.top + size.cy;
  if ((style & SS_TYPEMASK) == SS_CENTER)
    rect.DeflateRect((rect.Width() - size.cx) / 2, 0);
  else if ((style & SS_TYPEMASK) == SS_RIGHT)
    rect.left = rect.right - size.cx;
  else
    rect.right = rect.left + size.cx;
  SetWindowPos(nullptr, rect.left, rect.top, rect.Width(), rect.Height(), SWP_NOZORDER);
}

HBRUSH CHyperLink::CtlColor(CDC* dc, UINT) {
  dc->SetTextColor(m_bOverControl ? m_crHover : m_bVisited ? m_crVisited : m_crLink);
  dc->SetBkMode(TRANSPARENT);
  return HBRUSH(::GetStockObject(NULL_BRUSH));
}

// The ground behind the text is the parent's.
void CHyperLink::Redraw() {
  if (!m_hWnd) return;
  CRect rect;
  GetWindowRect(&rect);
  GetParent()->ScreenToClient(&rect);
  GetParent()->RedrawWindow(&rect, nullptr,
                            RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN | RDW_UPDATENOW);
}

// --- Address

void CHyperLink::SetURL(CString url) {
  m_strURL = url;
  if (!m_hWnd) return;
  SetWindowText(url);
  PositionWindow();
  Redraw();
  m_toolTip.UpdateTipText(url, this, tipId);
}

void CHyperLink::PreSubclassWindow() {
  CStatic::PreSubclassWindow();
  ModifyStyle(0, SS_NOTIFY | WS_TABSTOP);
  CString text;
  GetWindowText(text);
  if (m_strURL.IsEmpty()) m_strURL = text;
  if (text.IsEmpty()) SetWindowText(m_strURL);
  BuildFont();
  PositionWindow();
  SetDefaultCursor();
  CRect client;
  GetClientRect(&client);
  m_toolTip.Create(this);
  m_toolTip.AddTool(this, m_strURL, &client, tipId);
}

BOOL CHyperLink::PreTranslateMessage(MSG* message) {
  if (m_toolTip.m_hWnd) m_toolTip.RelayEvent(message);
  if (message->message == WM_KEYDOWN && message->hwnd == m_hWnd &&
      (message->wParam == VK_RETURN || message->wParam == VK_SPACE)) {
    SendMessage(BM_CLICK);
    return TRUE;
  }
  return CStatic::PreTranslateMessage(message);
}

// --- Keyboard

void CHyperLink::OnPaint() {
  CStatic::OnPaint();
  if (GetFocus() != this) return;
  CRect client;
  GetClientRect(&client);
  CClientDC(this).DrawFocusRect(&client);
}

void CHyperLink::OnSetFocus(CWnd* before) {
  CStatic::OnSetFocus(before);
  Redraw();
}

void CHyperLink::OnKillFocus(CWnd* next) {
  CStatic::OnKillFocus(next);
  Redraw();
}

UINT CHyperLink::OnGetDlgCode() { return DLGC_BUTTON; }

LRESULT CHyperLink::OnClick(WPARAM, LPARAM) {
  return GetParent()->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), STN_CLICKED),
                                  m_hWnd.number());
}

// --- Mouse

void CHyperLink::OnMouseMove(UINT flags, CPoint point) {
  CStatic::OnMouseMove(flags, point);
  if (!m_bOverControl) {
    m_bOverControl = TRUE;
    Redraw();
    SetCapture();
    return;
  }
  CRect client;
  GetClientRect(&client);
  if (client.PtInRect(point)) return;
  m_bOverControl = FALSE;
  ReleaseCapture();
  Redraw();
}

BOOL CHyperLink::OnSetCursor(CWnd* window, UINT hitTest, UINT message) {
  if (!m_hLinkCursor) return CStatic::OnSetCursor(window, hitTest, message);
  ::SetCursor(m_hLinkCursor);
  return TRUE;
}

// --- Opening

void CHyperLink::OnClicked() {
  const int result = codeOf(GotoURL(m_strURL, SW_SHOW));
  m_bVisited = result > succeeded;
  if (m_bVisited) {
    SetVisited(TRUE);
  } else {
    ::MessageBeep(MB_ICONEXCLAMATION);
    ReportError(result);
  }
}

HINSTANCE CHyperLink::GotoURL(const char* url, int showCmd) {
  const HINSTANCE opened = ::ShellExecute(nullptr, "open", url, nullptr, nullptr, showCmd);
  char cls[MAX_PATH] = "", browser[MAX_PATH] = "";
  if (codeOf(opened) > succeeded || GetRegKey(HKEY_CLASSES_ROOT, ".htm", cls) != ERROR_SUCCESS)
    return opened;
  const CString key = CString(cls) + "\\shell\\open\\command";
  CString command;
  if (GetRegKey(HKEY_CLASSES_ROOT, key, browser) != ERROR_SUCCESS ||
      !makeCommand(browser, url, command))
    return opened;
  return HINSTANCE(::WinExec(command, static_cast<UINT>(showCmd)));
}

LONG CHyperLink::GetRegKey(HKEY key, const char* subKey, char* value) {
  LONG size = MAX_PATH;
  return ::RegQueryValue(key, subKey, value, &size);
}

void CHyperLink::ReportError(int code) {
  CString reason;
  reason.Format("Unknown Error (%d) occurred.", code);
  for (const Fault& fault : faults)
    if (fault.code == code) reason = fault.text;
  EMessageBox(GetParent(), "Unable to open hyperlink:\n\n" + reason, nullptr,
              MB_ICONEXCLAMATION | MB_OK);
}
