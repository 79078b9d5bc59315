#include "suite/skinframe/dialogs/tip_of_day.h"

#include "suite/basekit/basekit.h"
#include "suite/skinframe/resource.h"

IMPLEMENT_DYNAMIC(CTipOfDay, CEDialog)

BEGIN_MESSAGE_MAP(CTipOfDay, CEDialog)
ON_WM_PAINT()
ON_BN_CLICKED(IDC_TIP_OK, &CTipOfDay::OnOK)
ON_BN_CLICKED(IDC_TIP_NEXT, &CTipOfDay::OnNextTip)
ON_BN_CLICKED(IDC_TIP_PREVIOUS, &CTipOfDay::OnPreviousTips)
ON_COMMAND(IDC_TIP_HELP, &CTipOfDay::OnHelp)
ON_BN_CLICKED(IDC_TIP_SHOW, &CTipOfDay::OnShowButtonChanged)
ON_REGISTERED_MESSAGE(CTipOfDay::m_nExitMsg, &CTipOfDay::OnExitApp)
END_MESSAGE_MAP()

UINT CTipOfDay::m_nExitMsg = 0;

CTipOfDay::CTipOfDay(const char* tipsFile, int currentTip, int showAtStartup, int firstTime,
                     CWnd* parent)
    : CEDialog(IDD_TIP, parent),
      m_bShowAtStartup(showAtStartup),
      m_bFirstTime(firstTime),
      m_nCurrentTip(currentTip),
      m_strFile(tipsFile),
      m_nIcon(IDI_TIP) {
  if (!m_nExitMsg) m_nExitMsg = ::RegisterWindowMessage("OHExitNow");
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = IDD_TIP;
  m_strLeadIn.LoadString(IDS_TIP_LEAD_IN);
}

BOOL CTipOfDay::Create() { return CEDialog::Create(IDD_TIP); }

BOOL CTipOfDay::OnInitDialog() {
  CEDialog::OnInitDialog();
  CheckDlgButton(IDC_TIP_SHOW, static_cast<UINT>(m_bShowAtStartup));
  const CString wanted = m_strFile;
  CountTips();
  if (m_nTipCount < 0)
    m_strTip.Format("WARNING: Could not find: \"%s\"...", wanted);
  else
    LoadTip(m_nCurrentTip);
  CenterWindow();
  if (m_bFirstTime) {
    CString title, show;
    title.LoadString(IDS_TIP_FIRST_TIME);
    show.LoadString(IDS_TIP_SHOW_FIRST_TIME);
    SetWindowText(title);
    SetDlgItemText(IDC_TIP_SHOW, show);
  }
  return TRUE;
}

LRESULT CTipOfDay::OnExitApp(WPARAM, LPARAM) {
  EndDialog(IDCANCEL);
  return 1;
}

void CTipOfDay::OnShowButtonChanged() {
  m_bShowAtStartup = static_cast<BOOL>(IsDlgButtonChecked(IDC_TIP_SHOW));
}

// ---- The file ----------------------------------------------------------------------------------

namespace {

// A longer line counts as several.
constexpr UINT longestLine = 512;

bool readLine(CStdioFile& file, CString& line) {
  char text[longestLine];
  if (!file.ReadString(text, longestLine)) return false;
  line = text;
  line.TrimRight("\r\n");
  return true;
}

}  // namespace

void CTipOfDay::CountTips() {
  constexpr UINT reading = CFile::modeRead | CFile::typeText;
  CStdioFile file;
  if (!file.Open(m_strFile, reading)) {
    CString path;
    GetModulePath(path);
    QvaPathAppend(path, m_strFile);
    if (!file.Open(path, reading)) return;
    m_strFile = path;
  }
  CString line;
  readLine(file, line);
  for (m_nTipCount = 0; readLine(file, line);) ++m_nTipCount;
}

void CTipOfDay::LoadTip(int tip) {
  if (m_nTipCount < 0) return;
  if (tip < 1) tip = m_nTipCount;
  if (tip > m_nTipCount) tip = std::min(1, m_nTipCount);
  m_nCurrentTip = tip;
  m_strTip.Empty();
  CStdioFile file;
  if (!file.Open(m_strFile, CFile::modeRead | CFile::typeText)) return;
  CString line;
  for (int i = 0; i <= tip && readLine(file, line); ++i)
    if (i == tip && i > 0) m_strTip = line;
}

void CTipOfDay::StepTo(int tip) {
  LoadTip(tip);
  InvalidateRect(m_rcTip, FALSE);
}

// ---- The picture -------------------------------------------------------------------------------

CRect CTipOfDay::GetPanelRect() const {
  CRect panel;
  GetDlgItem(IDC_TIP_PANEL)->GetWindowRect(panel);
  ScreenToClient(panel);
  panel.DeflateRect(7, 8);
  panel.OffsetRect(0, 3);
  return panel;
}

namespace {

void drawWrapped(CDC& context, const CString& text, CRect area, CFont* font, int height,
                 int weight) {
  CFont own;
  if (!font) {
    own.CreateFont(height, 0, 0, 0, weight, FALSE, FALSE, FALSE, DEFAULT_CHARSET, 0, 0, 0, 0,
                   "Arial");
    font = &own;
  }
  context.SetBkMode(TRANSPARENT);
  CFont* const before = context.SelectObject(font);
  context.DrawText(text, area, DT_WORDBREAK | DT_NOPREFIX);
  context.SelectObject(before);
}

}  // namespace

void CTipOfDay::DrawTip(CDC& context) {
  drawWrapped(context, m_strTip, m_rcTip, m_pTipFont, 17, FW_NORMAL);
}

void CTipOfDay::OnPaint() {
  // Before the dialog takes the invalid part away.
  CRect invalid;
  GetUpdateRect(invalid);
  CEDialog::OnPaint();
  CClientDC context(this);
  const CRect panel = GetPanelRect();
  const COLORREF paper = RGB(255, 255, 255);
  if (invalid == m_rcTip) {
    context.FillSolidRect(m_rcTip, paper);
  } else {
    context.FillSolidRect(panel, paper);
    context.Draw3dRect(panel, GetSysColor(COLOR_3DSHADOW), GetSysColor(COLOR_3DSHADOW));
    context.DrawIcon(panel.left + 10, panel.top + 10, AfxGetApp()->LoadIcon(m_nIcon));
    const CRect words(panel.left + 50, panel.top + 26, panel.right - 10, panel.bottom - 10);
    drawWrapped(context, m_strLeadIn, words, m_pLeadInFont, 19, FW_BOLD);
  }
  m_rcTip = CRect(panel.left + 10, panel.top + 56, panel.right - 10, panel.bottom - 10);
  DrawTip(context);
}
