#include "suite/skinframe/dialogs/message_box_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/skinframe/dialogs/dialog_frame.h"
#include "suite/skinframe/dialogs/work_area.h"
#include "suite/skinframe/library.h"
#include "suite/skinframe/resource.h"

BEGIN_MESSAGE_MAP(CEMessageBox, CEDialog)
ON_COMMAND(IDHELP, &CEMessageBox::OnTopic)
END_MESSAGE_MAP()

namespace {

constexpr int margin = 10;
constexpr int longestText = 10000;  // more than a screen holds; a server may send much more

struct ButtonSet {
  UINT type;
  UINT labels;
  std::array<int, 3> results;
};
constexpr ButtonSet buttonSets[] = {
    {MB_OK, IDS_BUTTONS_OK, {IDOK}},
    {MB_OKCANCEL, IDS_BUTTONS_OKCANCEL, {IDOK, IDCANCEL}},
    {MB_ABORTRETRYIGNORE, IDS_BUTTONS_ABORTRETRYIGNORE, {IDABORT, IDRETRY, IDIGNORE}},
    {MB_YESNOCANCEL, IDS_BUTTONS_YESNOCANCEL, {IDYES, IDNO, IDCANCEL}},
    {MB_YESNO, IDS_BUTTONS_YESNO, {IDYES, IDNO}},
    {MB_RETRYCANCEL, IDS_BUTTONS_RETRYCANCEL, {IDRETRY, IDCANCEL}},
};

struct StandardIcon {
  UINT type;
  LPCSTR icon;
};
const StandardIcon standardIcons[] = {{MB_ICONHAND, IDI_HAND},
                                      {MB_ICONQUESTION, IDI_QUESTION},
                                      {MB_ICONEXCLAMATION, IDI_EXCLAMATION},
                                      {MB_ICONASTERISK, IDI_ASTERISK}};

HICON chosenIcon(const EMSGBOXEXPARAMS& parameters) {
  if (parameters.lpszIcon) {
    return IS_INTRESOURCE(parameters.lpszIcon)
               ? LoadIcon(parameters.hInstance, parameters.lpszIcon)
               : HICON(reinterpret_cast<LONG_PTR>(parameters.lpszIcon));
  }
  constexpr UINT iconBits = 0xF0;
  const auto usual =
      std::ranges::find(standardIcons, parameters.uType & iconBits, &StandardIcon::type);
  return usual == std::end(standardIcons) ? HICON() : LoadIcon(nullptr, usual->icon);
}

// The texts of controls, measured in their font.
class Ruler {
 public:
  explicit Ruler(CWnd& control)
      : m_dc(&control), m_previous(m_dc.SelectObject(control.GetFont())) {}
  ~Ruler() { m_dc.SelectObject(m_previous); }
  Ruler(const Ruler&) = delete;
  Ruler& operator=(const Ruler&) = delete;

  CSize Measure(const CString& text, int width, UINT format) {
    CRect area(0, 0, width, 0);
    m_dc.DrawText(text, &area, format | DT_CALCRECT);
    return area.Size();
  }
  int AverageWidth() const {
    TEXTMETRIC metrics{};
    m_dc.GetTextMetrics(&metrics);
    return metrics.tmAveCharWidth;
  }

 private:
  CClientDC m_dc;
  CFont* m_previous;
};

}  // namespace

CEMessageBox::CEMessageBox(const EMSGBOXEXPARAMS& parameters)
    : CEDialog(IDD_MESSAGE_BOX, CWnd::FromHandle(parameters.hwndOwner)),
      m_bChecked(parameters.bChecked != FALSE),
      m_strText(parameters.lpszText),
      m_strCaption(parameters.lpszCaption ? parameters.lpszCaption : AfxGetAppName()),
      m_strCheck(parameters.lpszCheck),
      m_dwTopic(parameters.dwHelpID),
      m_nType(parameters.uType),
      m_hIcon(chosenIcon(parameters)) {
  m_strText = cutToSize(m_strText, longestText);
  m_strHelpFile = parameters.lpszHelpFile;
  SetButtons(parameters.uType, parameters.lpszButtons);
}

int CEMessageBox::ControlOf(int button) { return IDC_MESSAGE_BUTTON + button; }

void CEMessageBox::SetButtons(UINT type, const char* labels) {
  constexpr UINT setBits = 0xF;
  CString texts;
  int count = 0;
  const auto set = std::ranges::find(buttonSets, type & setBits, &ButtonSet::type);
  if (set != std::end(buttonSets)) {
    texts = skinframe::libraryString(set->labels);
    for (const int result : set->results)
      if (result) m_results[count++] = result;
  }
  if (type & MB_HELP) {
    texts += skinframe::libraryString(IDS_BUTTON_HELP);
    m_results[count] = IDHELP;
  }
  if (labels && *labels) texts = labels;
  StringToStringArray(texts, m_labels, ',');
  m_nButtons = std::min(static_cast<int>(m_labels.GetSize()), maxButtons);
}

int CEMessageBox::GetAnswer(INT_PTR result) const {
  const auto button = result - IDC_MESSAGE_BUTTON;
  if (button < 0 || button >= maxButtons) return IDCANCEL;
  return m_results[button] + (m_bChecked && !m_strCheck.IsEmpty() ? messageBoxChecked : 0);
}

void CEMessageBox::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Control(exchange, IDC_MESSAGE_ICON, m_icon);
  DDX_Check(exchange, IDC_MESSAGE_CHECK, m_bChecked);
  DDX_Text(exchange, IDC_MESSAGE_TEXT, m_strText);
}

// ---- Opening -----------------------------------------------------------------------------------

BOOL CEMessageBox::OnInitDialog() {
  // Only a box that can be cancelled can be closed.
  if (m_results[1] != IDCANCEL && m_results[2] != IDCANCEL) ModifyStyle(WS_SYSMENU, 0);
  CEDialog::OnInitDialog();
  if (!VerifyGraphics()) return FALSE;  // the dialog has ended
  ShowButtons();
  m_icon.SetIcon(m_hIcon);
  if (!m_hIcon) m_icon.ShowWindow(SW_HIDE);  // the text takes its place
  if (!m_strCheck.IsEmpty()) {
    SetDlgItemText(IDC_MESSAGE_CHECK, m_strCheck);
    GetDlgItem(IDC_MESSAGE_CHECK)->ShowWindow(SW_SHOW);
  }
  SetWindowText(m_strCaption);
  Arrange();
  if (m_nType & MB_TOPMOST) SetWindowPos(&wndTopMost, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
  if (m_nType & MB_SETFOREGROUND) SetForegroundWindow();
  return FALSE;
}

void CEMessageBox::ShowButtons() {
  for (int i = 0; i < m_nButtons; ++i) {
    SetDlgItemText(ControlOf(i), m_labels[i]);
    GetDlgItem(ControlOf(i))->ShowWindow(SW_SHOW);
  }
  if (m_nButtons == 0) return;
  const int usual = ControlOf(DefaultButton());
  SetDefID(static_cast<UINT>(usual));
  GetDlgItem(usual)->SetFocus();
}

int CEMessageBox::DefaultButton() const {
  const int wished = static_cast<int>(m_nType >> 8 & 0xF);
  return wished < m_nButtons ? wished : 0;
}

CRect CEMessageBox::PlaceOf(int id) {
  CRect place;
  GetDlgItem(id)->GetWindowRect(&place);
  ScreenToClient(&place);
  return place;
}

void CEMessageBox::Arrange() {
  const CEDlgFrame& frame = *GetEDlgFrame();
  const int leftBorder = frame.GetDlgBorder(CEDlgFrame::left).Width(),
            rightBorder = frame.GetDlgBorder(CEDlgFrame::right).Width();
  CSize content = PlaceText();
  WidenButtons();
  const CRect first = PlaceOf(ControlOf(0));
  const int row = m_nButtons * (first.Width() + margin) - margin;
  const CString check = m_strCheck;
  CSize box(0, 0);
  if (!check.IsEmpty()) {
    constexpr int boxAndGap = 20;
    CWnd& control = *GetDlgItem(IDC_MESSAGE_CHECK);
    box = {Ruler(control).Measure(check, 0, DT_SINGLELINE).cx + boxAndGap,
           PlaceOf(IDC_MESSAGE_CHECK).Height()};
  }

  content.cx = std::max({content.cx, leftBorder + margin + row, leftBorder + margin + box.cx,
                         TitleWidth() - margin - rightBorder});
  const int width = content.cx + margin + rightBorder;
  const int middle = (leftBorder + width - rightBorder) / 2;
  int y = content.cy + margin;
  if (box.cx) {
    GetDlgItem(IDC_MESSAGE_CHECK)->MoveWindow(middle - box.cx / 2, y, box.cx, box.cy);
    y += box.cy + margin;
  }
  int x = middle - row / 2;
  for (int i = 0; i < m_nButtons; ++i, x += first.Width() + margin)
    GetDlgItem(ControlOf(i))->MoveWindow(x, y, first.Width(), first.Height());
  if (m_nButtons) y += first.Height() + margin;
  SetWindowPos(nullptr, 0, 0, width, y + frame.GetDlgBorder(CEDlgFrame::bottom).Height(),
               SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// A long text gets wider before the box outgrows the screen, and then loses its end.
CSize CEMessageBox::MeasureText(int width) {
  const CRect screen = workAreaAround(*this);
  const int widest = screen.Width() * 3 / 4, highest = screen.Height() * 3 / 4;
  Ruler ruler(*GetDlgItem(IDC_MESSAGE_TEXT));
  constexpr UINT format = DT_WORDBREAK | DT_EDITCONTROL | DT_NOPREFIX | DT_EXPANDTABS;
  CSize size = ruler.Measure(m_strText, width, format);
  while (size.cy > screen.Height() / 2 && width < widest) {
    width = std::min(width * 5 / 4, widest);
    size = ruler.Measure(m_strText, width, format);
  }
  if (size.cy <= highest) return size;
  const CString whole = m_strText;
  int fits = 0;
  for (int step = 1 << 13; step > 0; step /= 2) {
    if (fits + step >= whole.GetLength()) continue;
    const CString part = whole.Left(fits + step) + "\n...";
    const CSize needed = ruler.Measure(part, width, format);
    if (needed.cy > highest) continue;
    fits += step;
    m_strText = part;
    size = needed;
  }
  SetDlgItemText(IDC_MESSAGE_TEXT, m_strText);
  return size;
}

// What the caption needs to show the title whole.
int CEMessageBox::TitleWidth() {
  const CEDlgFrame& frame = *GetEDlgFrame();
  CClientDC dc(this);
  CFont* const before = dc.SelectObject(frame.GetCaptionFont());
  const int width = dc.GetTextExtent(m_strCaption, m_strCaption.GetLength()).cx;
  dc.SelectObject(before);
  const int closeBox = GetStyle() & WS_SYSMENU ? 2 * frame.GetGlyph(CEDlgFrame::close).Width() : 0;
  const CRect screen = workAreaAround(*this);
  return std::min(2 * frame.GetTextMargins().left + width + closeBox, screen.Width() / 2);
}

// Gives the right and lower end of icon and text.
CSize CEMessageBox::PlaceText() {
  const CRect icon = PlaceOf(IDC_MESSAGE_ICON);
  CRect text = PlaceOf(IDC_MESSAGE_TEXT);
  CWnd& control = *GetDlgItem(IDC_MESSAGE_TEXT);
  const CSize size = MeasureText(text.Width());
  if (!m_hIcon) text.left = icon.left;
  // A line or two stand in the middle beside the icon.
  if (m_hIcon && size.cy < icon.Height()) text.top += (icon.Height() - size.cy) / 2;
  control.MoveWindow(text.left, text.top, size.cx, size.cy);
  return {text.left + size.cx, std::max(text.top + size.cy, m_hIcon ? icon.bottom : 0)};
}

void CEMessageBox::WidenButtons() {
  CRect first = PlaceOf(ControlOf(0));
  Ruler ruler(*GetDlgItem(IDC_MESSAGE_TEXT));
  for (int i = 0; i < m_nButtons; ++i) {
    const int needed = ruler.Measure(m_labels[i], 0, DT_SINGLELINE).cx + 2 * ruler.AverageWidth();
    first.right = std::max<int>(first.right, first.left + needed);
  }
  for (int i = 0; i < m_nButtons; ++i) GetDlgItem(ControlOf(i))->MoveWindow(&first);
}

// ---- Answers -----------------------------------------------------------------------------------

BOOL CEMessageBox::OnCommand(WPARAM wParam, LPARAM lParam) {
  const int button = LOWORD(wParam) - IDC_MESSAGE_BUTTON;
  if (button < 0 || button >= maxButtons) return CEDialog::OnCommand(wParam, lParam);
  if (m_results[button] == IDHELP && m_dwTopic) {
    PostMessage(WM_COMMAND, IDHELP);
  } else {
    UpdateData();
    EndDialog(ControlOf(button));
  }
  return TRUE;
}

void CEMessageBox::OnTopic() {
  if (m_strHelpFile.IsEmpty() || !m_dwTopic) return;
  _STDHELPSTRUCT help{m_hWnd, {}, m_strHelpFile, m_dwTopic};
  StdHelpFromMessageBox(&help);
}

BOOL CEMessageBox::OnHelpInfo(HELPINFO* info) {
  if (!m_dwTopic) return CEDialog::OnHelpInfo(info);
  OnTopic();
  return TRUE;
}

// However it was asked for: only a button can cancel.
void CEMessageBox::OnCancel() { Press(IDCANCEL); }

void CEMessageBox::Press(int result) {
  for (int i = 0; i < m_nButtons; ++i)
    if (m_results[i] == result) PostMessage(WM_COMMAND, static_cast<WPARAM>(ControlOf(i)));
}

BOOL CEMessageBox::PreTranslateMessage(MSG* message) {
  const CWnd* const focus = GetFocus();
  if (message->message == WM_KEYDOWN && message->wParam == VK_RETURN && focus && IsChild(focus)) {
    const int id = focus->GetDlgCtrlID();
    const bool isButton = id >= IDC_MESSAGE_BUTTON && id < IDC_MESSAGE_BUTTON + maxButtons;
    PostMessage(WM_COMMAND, static_cast<WPARAM>(isButton ? id : ControlOf(DefaultButton())));
    return TRUE;
  }
  if (message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE) {
    Press(IDCANCEL);
    return TRUE;
  }
  if (message->message == WM_SYSKEYDOWN && message->wParam == VK_F4) {
    Press(IDCANCEL);
    if (m_nButtons == 1) Press(IDOK);
    return TRUE;
  }
  return CEDialog::PreTranslateMessage(message);
}
