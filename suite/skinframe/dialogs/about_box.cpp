#include "suite/skinframe/dialogs/about_box.h"

#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"
#include "suite/provider/provider.h"
#include "suite/skinframe/dialogs/credits_dialog.h"
#include "suite/skinframe/resource.h"

BEGIN_MESSAGE_MAP(COHAboutBox, CEDialog)
ON_WM_LBUTTONDBLCLK()
ON_BN_CLICKED(IDC_ABOUT_DETAILS, &COHAboutBox::OnDetails)
ON_BN_CLICKED(IDC_ABOUT_CREDITS, &COHAboutBox::OnCredits)
END_MESSAGE_MAP()

namespace {

constexpr char legalText[] = PROVIDER_COMPANY
    ". All rights reserved. This program comes with your subscription and may be used under its "
    "terms.";

CString formatted(UINT id, const CString& first, const CString& second = "") {
  CString format, text;
  format.LoadString(id);
  text.Format(format, first, second);
  return text;
}

CString setupScriptPath() {
  CString path;
  GetModulePath(path);
  QvaPathAppend(path, "SETUP.CFG");
  return path;
}

}  // namespace

COHAboutBox::COHAboutBox(HICON icon, const char* application, CWnd* parent)
    : CEDialog(IDD_ABOUT, parent),
      m_hIcon(icon),
      m_strLegal(legalText),
      m_strApplication(application) {
  const int blank = m_strApplication.ReverseFind(' ');
  const CString name = m_strApplication.Left(std::max(0, blank));
  const CString version = m_strApplication.Mid(blank + 1);
  m_strTitle = formatted(IDS_ABOUT_TITLE, name);
  m_strVersion = formatted(IDS_ABOUT_VERSION, name, version);
}

void COHAboutBox::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Control(exchange, IDC_ABOUT_ICON, m_wndIcon);
  DDX_Text(exchange, IDC_ABOUT_VERSION, m_strVersion);
  DDX_Text(exchange, IDC_ABOUT_LEGAL, m_strLegal);
  DDX_Text(exchange, IDC_ABOUT_MODULE, m_strModule);
}

BOOL COHAboutBox::OnInitDialog() {
  CEDialog::OnInitDialog();
  if (!m_hIcon && AfxGetMainWnd()) m_hIcon = HICON(::GetClassLong(*AfxGetMainWnd(), GCL_HICON));
  if (!m_hIcon) m_hIcon = AfxGetApp()->LoadIcon(IDI_PRODUCT);
  m_wndIcon.SetIcon(m_hIcon);
  m_lstModules.SubclassDlgItem(IDC_ABOUT_MODULES, this);

  GetWindowRect(m_rcExpanded);
  m_rcCollapsed = m_rcExpanded;
  CRect list;
  m_lstModules.GetWindowRect(list);
  m_rcCollapsed.bottom = list.top;
  ResizeTo(m_rcCollapsed);

  char program[MAX_PATH] = "";
  GetModuleFileName(nullptr, program, sizeof program);
  m_strModule = program;
  PathCutPath(m_strModule);
  m_strModule.MakeLower();
  if (!m_strModule.IsEmpty())
    m_strModule.SetAt(0,
                      static_cast<char>(std::toupper(static_cast<unsigned char>(m_strModule[0]))));
  UpdateData(FALSE);

  InitListView();
  AddDLLs();
  FindCreditsMovie();
  return TRUE;
}

void COHAboutBox::ResizeTo(const CRect& size) {
  SetWindowPos(nullptr, 0, 0, size.Width(), size.Height(),
               SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// ---- Modules -----------------------------------------------------------------------------------

int COHAboutBox::InitListView() {
  struct Column {
    UINT title;
    int least;
  };
  int index = 0;
  for (const Column& column : {Column{IDS_MODULE_NAME, 90}, Column{IDS_MODULE_VERSION, 85}}) {
    CString title;
    title.LoadString(column.title);
    const int width = std::max(m_lstModules.GetStringWidth(title), column.least) + 4;
    m_lstModules.InsertColumn(index++, title, LVCFMT_LEFT, width);
  }
  m_lstModules.SetExtendedStyle(LVS_EX_FULLROWSELECT);
  m_lstModules.InsertItem(0, "Loading...");
  return 0;
}

int COHAboutBox::AddDLLs() {
  const HANDLE snapshot = CreateToolhelp32Snapshot(TH32CS_SNAPMODULE, 0);
  MODULEENTRY32 module{};
  module.dwSize = sizeof module;
  BOOL found = snapshot != INVALID_HANDLE_VALUE && Module32First(snapshot, &module);
  if (found) m_lstModules.DeleteAllItems();
  for (; found; found = Module32Next(snapshot, &module)) {
    CString version, name = module.szModule;
    if (!FileGetVersion(module.szExePath, version)) version.Empty();
    name.MakeLower();
    if (name.CompareNoCase(m_strModule) == 0)
      AddModuleString(version);
    else
      AddItem(name, version);
    // The list is seen to grow.
    MSG paint;
    while (PeekMessage(&paint, m_hWnd, WM_PAINT, WM_PAINT, PM_REMOVE)) DispatchMessage(&paint);
  }
  if (snapshot != INVALID_HANDLE_VALUE) CloseHandle(snapshot);
  return 0;
}

int COHAboutBox::AddItem(const char* name, const char* version) {
  const int row = m_lstModules.InsertItem(m_lstModules.GetItemCount(), name);
  if (row < 0) return 1;
  m_lstModules.SetItemText(row, 1, version);
  return 0;
}

void COHAboutBox::AddModuleString(const char* version) {
  if (!*version) return;
  m_strModule.Format("%s (%s)", CString(m_strModule), version);
  CSetupCfg script;
  script.SetFile("SETUP.CFG");  // of the folder that the user works in
  const CString product = script.GetProductID();
  const CString line = m_strVersion;
  if (product.IsEmpty())
    m_strVersion.Format("%s (%s)", line, version);
  else
    m_strVersion.Format("%s (%s %s)", line, version, product);
  UpdateData(FALSE);
}

void COHAboutBox::OnDetails() {
  m_bExpanded = !m_bExpanded;
  CString label;
  label.LoadString(m_bExpanded ? IDS_ABOUT_LESS : IDS_ABOUT_MORE);
  SetDlgItemText(IDC_ABOUT_DETAILS, label);
  m_lstModules.ShowWindow(m_bExpanded ? SW_SHOW : SW_HIDE);
  ResizeTo(m_bExpanded ? m_rcExpanded : m_rcCollapsed);
}

// ---- Credits -----------------------------------------------------------------------------------

void COHAboutBox::FindCreditsMovie() {
  CSetupCfg script;
  script.SetFile(setupScriptPath());
  CMediaEntry about;
  if (script.GetMediaEntry("About", about) == 0 && FileExists(about.GetFile()))
    m_strMovie = about.GetFile();
  GetDlgItem(IDC_ABOUT_CREDITS)->ShowWindow(m_strMovie.IsEmpty() ? SW_HIDE : SW_SHOW);
}

void COHAboutBox::ShowCredits(bool fromTeam) {
  CCreditDlg credits(this);
  credits.SetMovie(m_strMovie);
  credits.SetApplication(m_strApplication);
  if (fromTeam) credits.StartWithTeam();
  credits.DoModal();
  EndDialog(IDOK);
}

void COHAboutBox::OnCredits() { ShowCredits(false); }

void COHAboutBox::OnLButtonDblClk(UINT keys, CPoint point) {
  CRect icon;
  m_wndIcon.GetWindowRect(icon);
  ScreenToClient(icon);
  if (icon.PtInRect(point) && !m_strMovie.IsEmpty())
    ShowCredits(true);
  else
    CEDialog::OnLButtonDblClk(keys, point);
}
