#include "suite/dockbar/dialogs/link_page.h"

#include "suite/basekit/basekit.h"
#include "suite/dockbar/dialogs/bookmark_sheet.h"
#include "suite/dockbar/dialogs/change_icon.h"
#include "suite/dockbar/resource.h"

namespace {

struct Labels {
  const char* name;
  const char* command;  // null: there is no such field
  const char* button;
};
constexpr Labels labels[] = {
    {"Folder &Name:", nullptr, nullptr},
    {"&Name:", "&File name:", "&Browse..."},
    {"&Name:", "Internet &Location (URL):", "I&mport..."},
    {"&Name:", "&E-Mail address:", nullptr},
};

}  // namespace

BEGIN_MESSAGE_MAP(CLinkPage, CLinkSheetPage)
ON_BN_CLICKED(IDC_BROWSE, &CLinkPage::OnBrowse)
ON_BN_CLICKED(IDC_CHANGE_ICON, &CLinkPage::OnChangeIcon)
ON_EN_KILLFOCUS(IDC_COMMAND, &CLinkPage::OnLeaveCommand)
END_MESSAGE_MAP()

CLinkPage::CLinkPage(int kind, const CABarLink* edited)
    : CLinkSheetPage(IDD_LINK_PAGE), m_nKind(kind), m_pEdited(edited) {}

BOOL CLinkPage::OnInitDialog() {
  CLinkSheetPage::OnInitDialog();
  m_wndIcon.SubclassDlgItem(IDC_LINK_ICON, this);
  SetLabels();
  if (m_pEdited) {
    SetDlgItemText(IDC_NAME, m_pEdited->GetName());
    SetDlgItemText(IDC_COMMAND, m_pEdited->GetCommand());
    m_strIconFile = m_pEdited->GetIconFile();
    m_nIconIndex = m_pEdited->GetIconIndex();
  } else {
    const auto link = CABarLink::Make(m_nKind);
    link->SetDefaultIcon();
    m_strIconFile = link->GetIconFile();
    m_nIconIndex = link->GetIconIndex();
  }
  ShowIcon();
  FillFolders();
  GetDlgItem(IDC_NAME)->SetFocus();
  return FALSE;
}

void CLinkPage::SetLabels() {
  const Labels& kind = labels[m_nKind];
  SetDlgItemText(IDC_NAME_LABEL, kind.name);
  if (kind.command) SetDlgItemText(IDC_COMMAND_LABEL, kind.command);
  if (kind.button) SetDlgItemText(IDC_BROWSE, kind.button);
  const auto show = [&](std::initializer_list<int> ids, BOOL visible) {
    for (const int id : ids) GetDlgItem(id)->ShowWindow(visible ? SW_SHOW : SW_HIDE);
  };
  show({IDC_COMMAND, IDC_COMMAND_LABEL}, kind.command != nullptr);
  show({IDC_BROWSE}, kind.button && !m_pEdited);
  show({IDC_FOLDERS, IDC_FOLDERS_LABEL}, m_nKind != CABarLink::kindFolder);
  if (kind.button && !m_pEdited) return;
  CRect name;
  GetDlgItem(IDC_NAME)->GetWindowRect(&name);
  GetDlgItem(IDC_COMMAND)
      ->SetWindowPos(nullptr, 0, 0, name.Width(), name.Height(), SWP_NOMOVE | SWP_NOZORDER);
}

void CLinkPage::FillFolders() {
  CLinkSheet& sheet = GetSheet();
  for (const CString& name : sheet.m_folderNames)
    SendDlgItemMessage(IDC_FOLDERS, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(name.GetString()));
  SendDlgItemMessage(IDC_FOLDERS, CB_SETCURSEL, static_cast<WPARAM>(sheet.m_nFolder));
  GetDlgItem(IDC_FOLDERS)->EnableWindow(sheet.m_bCanChooseFolder);
}

CString CLinkPage::TextOf(int id) const {
  CString text;
  GetDlgItemText(id, text);
  text.TrimLeft();
  text.TrimRight();
  return text;
}

// --- Icon ---

void CLinkPage::ShowIcon() {
  HICON icon;
  ExtractIconEx(m_strIconFile, m_nIconIndex, &icon, nullptr, 1);
  if (!icon && m_pEdited) icon = CopyIcon(m_pEdited->GetIcon(TRUE));  // a document has no own one
  if (!icon) return;
  if (const HICON before = m_wndIcon.SetIcon(icon)) DestroyIcon(before);
}

void CLinkPage::OnLeaveCommand() {
  if (m_nKind == CABarLink::kindFile && !m_bOwnIcon && !TextOf(IDC_COMMAND).IsEmpty())
    TakeIconOfCommand();
}

void CLinkPage::TakeIconOfCommand() {
  CString program = TextOf(IDC_COMMAND), iconFile;
  int index = 0;
  PathSplitCommandLine(program, nullptr, TRUE);
  const HICON icon = FileGetAssociatedIcon(program, iconFile, index, associatedIconLarge);
  if (!icon) return;
  m_strIconFile = iconFile;
  m_nIconIndex = index;
  if (const HICON before = m_wndIcon.SetIcon(icon)) DestroyIcon(before);
}

void CLinkPage::OnChangeIcon() {
  CString file = m_strIconFile;
  if (m_nKind == CABarLink::kindFile && !m_bOwnIcon && !TextOf(IDC_COMMAND).IsEmpty()) {
    file = TextOf(IDC_COMMAND);
    PathSplitCommandLine(file, nullptr, TRUE);
  }
  CChangeIconDlg dialog(file, m_nIconIndex, &GetSheet());
  if (dialog.DoModal() != IDOK) return;
  m_strIconFile = dialog.GetFile();
  m_nIconIndex = dialog.GetIndex();
  m_bOwnIcon = TRUE;
  ShowIcon();
}

// --- Looking for something to link to ---

void CLinkPage::OnBrowse() {
  if (m_nKind == CABarLink::kindFile) {
    BrowseForFile();
  } else {
    ChooseBookmark();
  }
}

void CLinkPage::BrowseForFile() {
  CFileDialog dialog(TRUE, nullptr, nullptr,
                     OFN_FILEMUSTEXIST | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY | OFN_NOCHANGEDIR |
                         OFN_NONETWORKBUTTON,
                     CString(MAKEINTRESOURCE(IDS_FILE_FILTER)), &GetSheet());
  if (dialog.DoModal() != IDOK) return;
  SetDlgItemText(IDC_COMMAND, '"' + dialog.GetPathName() + '"');
  SetDlgItemText(IDC_NAME, dialog.GetFileTitle());
  if (!m_bOwnIcon) TakeIconOfCommand();
}

void CLinkPage::ChooseBookmark() {
  CBookmarkSheet sheet(&GetSheet());
  if (!sheet.HasSources()) {
    MessageBox(CString(MAKEINTRESOURCE(IDS_NO_BOOKMARKS)), toolBarCaption,
               MB_OK | MB_ICONINFORMATION);
    return;
  }
  if (sheet.DoModal() != IDOK) return;
  SetDlgItemText(IDC_COMMAND, sheet.m_link->GetCommand());
  SetDlgItemText(IDC_NAME, sheet.m_link->GetName());
}

// --- The link ---

bool CLinkPage::Refuse(UINT textId, int field) {
  MessageBox(CString(MAKEINTRESOURCE(textId)), toolBarCaption, MB_OK | MB_ICONEXCLAMATION);
  GetDlgItem(field)->SetFocus();
  return false;
}

BOOL CLinkPage::BuildLink() {
  const CString name = TextOf(IDC_NAME);
  CString command = TextOf(IDC_COMMAND);
  if (m_nKind == CABarLink::kindFolder && name.IsEmpty())
    return Refuse(IDS_NO_FOLDER_NAME, IDC_NAME);
  if (m_nKind == CABarLink::kindFile && command.IsEmpty()) return Refuse(IDS_NO_FILE, IDC_COMMAND);
  if (m_nKind == CABarLink::kindUrl) {
    if (command.IsEmpty()) return Refuse(IDS_NO_URL, IDC_COMMAND);
    if (command.Find("://") < 0) command = "http://" + command;
  }
  OnLeaveCommand();  // Enter leaves the field too
  CLinkSheet& sheet = GetSheet();
  sheet.m_link = CABarLink::Make(m_nKind);
  sheet.m_link->Set(name, command, m_strIconFile, m_nIconIndex);
  sheet.m_nFolder = static_cast<int>(SendDlgItemMessage(IDC_FOLDERS, CB_GETCURSEL));
  return TRUE;
}
