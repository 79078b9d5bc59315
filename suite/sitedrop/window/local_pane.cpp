/*
 * Shows a folder of this computer as a list with a drive box and a column of arrow buttons. The
 * list holds the current folder and the drive box follows it: ShowFolder fills the list first,
 * while OnFolderChanged is for when the list has already moved. Both a chosen drive and a changed
 * folder are kept through keepSiteFolder, which the next start reads back with getSiteFolder.
 * Transfers and dropped files are passed on to the parent frame.
 */
#include "suite/sitedrop/window/local_pane.h"

#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/files/folders.h"
#include "suite/browser/component.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/items/shell_file_op.h"
#include "suite/sitedrop/site_names.h"
#include "suite/sitedrop/window/pane_layout.h"
#include "suite/sitedrop/window/site_folder.h"

// MFC makes the view through its run-time class, which takes the constructor without arguments. In
// the map even the single upload button is written as a range, since only a range handler is given
// the id, and OnTransfer needs it.
IMPLEMENT_DYNCREATE(CLocalDrives, CBaseFormView)

BEGIN_MESSAGE_MAP(CLocalDrives, CBaseFormView)
ON_WM_SIZE()
ON_CBN_SELENDOK(IDC_DRIVES, &CLocalDrives::OnDriveChosen)
ON_COMMAND_RANGE(IDC_UPLOAD, IDC_UPLOAD, &CLocalDrives::OnTransfer)
ON_COMMAND_RANGE(IDC_DOWNLOAD, IDC_SYNCHRONIZE, &CLocalDrives::OnTransfer)
ON_MESSAGE(WM_FOLDER_CHANGED, &CLocalDrives::OnFolderChanged)
ON_MESSAGE(WM_FILES_DROPPED, &CLocalDrives::OnFilesDropped)
ON_COMMAND(ID_NEW_FOLDER, &CLocalDrives::OnNewFolder)
ON_COMMAND(ID_DELETE, &CLocalDrives::OnDelete)
ON_COMMAND(ID_REFRESH, &CLocalDrives::OnRefresh)
ON_COMMAND(ID_PROPERTIES, &CLocalDrives::OnProperties)
ON_COMMAND(ID_FIND, &CLocalDrives::OnFind)
ON_COMMAND(shell::commandRefresh, &CLocalDrives::OnRefresh)  // by the shell's keys
ON_COMMAND(ID_EDIT_FIND, &CLocalDrives::OnFind)
ON_COMMAND(ID_VIEWS, &CLocalDrives::OnViews)
ON_COMMAND(ID_EDIT_SELECT_ALL, &CLocalDrives::OnSelectAll)
ON_COMMAND_RANGE(ID_VIEW_ICONS, ID_VIEW_DETAILS, &CLocalDrives::OnViewStyle)
ON_MESSAGE(WM_IDLEUPDATECMDUI, &CLocalDrives::OnIdleUpdate)
ON_UPDATE_COMMAND_UI(ID_DELETE, &CLocalDrives::OnUpdateSelected)
ON_UPDATE_COMMAND_UI(ID_PROPERTIES, &CLocalDrives::OnUpdateSelected)
END_MESSAGE_MAP()

namespace {

// Ties each button's own id to the command of the frame that it stands for; OnTransfer and
// OnIdleUpdate translate by this table.
const struct {
  int button;
  UINT command;
  UINT image;
  const char* tip;
} arrows[] = {{IDC_DOWNLOAD, ID_DOWNLOAD, IDI_DOWNLOAD, "Download"},
              {IDC_UPLOAD, ID_UPLOAD, IDI_UPLOAD, "Upload"},
              {IDC_SYNCHRONIZE, ID_SYNCHRONIZE, IDI_SYNCHRONIZE, "Synchronize"}};

SHFILEINFO describe(const CString& path) {
  SHFILEINFO info{};
  SHGetFileInfo(path, 0, &info, sizeof info,
                SHGFI_SYSICONINDEX | SHGFI_SMALLICON | SHGFI_DISPLAYNAME);
  return info;
}

}  // namespace

CLocalDrives::CLocalDrives() : CBaseFormView(IDD_LOCAL_PANE) {}

void CLocalDrives::OnInitialUpdate() {
  CBaseFormView::OnInitialUpdate();
  SetScrollSizes(MM_TEXT, CSize(1, 1));  // its controls fit themselves to any size
  // SetFont doesn't take the font over, so it has to live as long as the control: hence a member.
  m_fontTitle.CreateFont(20, 0, 0, 0, FW_BOLD, FALSE, FALSE, 0, 0, 0, 0, 0, 0, "Arial");
  GetDlgItem(IDC_PANE_TITLE)->SetFont(&m_fontTitle);
  m_tips.Create(this);
  for (const auto& arrow : arrows) {
    CWnd* const button = GetDlgItem(arrow.button);
    button->SendMessage(BM_SETIMAGE, IMAGE_ICON, AfxGetApp()->LoadIcon(arrow.image).number());
    m_tips.AddTool(button, arrow.tip);
  }
  m_list.SubclassDlgItem(IDC_FILES, this);
  m_list.Initialize(FALSE);
  m_drives.SubclassDlgItem(IDC_DRIVES, this);
  // Must come before ShowFolder, which looks for the matching root among those gathered here.
  FillDrives();
  ShowFolder(getSiteFolder());
  // OnSize does nothing until the list has its window, so the first layout is made up for here.
  LayOut();
}

void CLocalDrives::FillDrives() {
  SHFILEINFO info{};
  // With SHGFI_USEFILEATTRIBUTES the file needn't exist. The call returns the system's image list,
  // and the icon numbers from describe are places in it.
  const HIMAGELIST images(static_cast<DWORD>(
      SHGetFileInfo(".txt", FILE_ATTRIBUTE_NORMAL, &info, sizeof info,
                    SHGFI_USEFILEATTRIBUTES | SHGFI_SYSICONINDEX | SHGFI_SMALLICON)));
  m_drives.Initialize(images, describe(basekit::windowsFolder()).iIcon, '\\');
  const auto add = [&](const CString& path) {
    const SHFILEINFO about = describe(path);
    m_roots.push_back({about.szDisplayName, withSlash(path, '\\'), about.iIcon});
  };
  add(GetDesktopPath());
  // Asked with 0, the function returns the length it needs. The buffer starts zeroed, so after a
  // failure the loop below finds no drives.
  std::vector<char> drives(GetLogicalDriveStrings(0, nullptr) + 1);
  GetLogicalDriveStrings(static_cast<DWORD>(drives.size()), drives.data());
  // The names follow one another, each with its own zero, and an empty one ends them: "C:\",
  // "D:\", "".
  for (const char* drive = drives.data(); *drive; drive += std::strlen(drive) + 1) add(drive);
  m_drives.SetRoots(m_roots);
}

void CLocalDrives::ShowFolder(const CString& folder) {
  m_list.Fill(folder);
  ShowInCombo();
}

// The longest root that the folder lies below.
void CLocalDrives::ShowInCombo() {
  CString folder = m_list.GetFolder();
  folder.MakeLower();
  int best = -1, length = 0;
  for (int i = 0; i < static_cast<int>(m_roots.size()); ++i) {
    CString root = m_roots[static_cast<std::size_t>(i)].path;
    root.MakeLower();
    if (folder.Find(root) == 0 && root.GetLength() > length) best = i, length = root.GetLength();
  }
  m_drives.ShowFolder(best, m_list.GetFolder());
}

void CLocalDrives::OnDriveChosen() {
  const CString path = m_drives.GetSelectedPath();
  if (path.IsEmpty()) return;
  ShowFolder(path);
  // Keeps the folder that the list reports after filling, not the path that was asked for.
  keepSiteFolder(m_list.GetFolder());
}

LRESULT CLocalDrives::OnFolderChanged(WPARAM, LPARAM) {
  ShowInCombo();
  keepSiteFolder(m_list.GetFolder());
  return 0;
}

LRESULT CLocalDrives::OnFilesDropped(WPARAM, LPARAM files) {
  return GetParentFrame()->SendMessage(WM_FILES_DROPPED, FALSE, files);
}

void CLocalDrives::OnTransfer(UINT id) {
  for (const auto& arrow : arrows)
    if (static_cast<UINT>(arrow.button) == id)
      GetParentFrame()->SendMessage(WM_COMMAND, arrow.command);
}

LRESULT CLocalDrives::OnIdleUpdate(WPARAM, LPARAM) {
  for (const auto& arrow : arrows) {
    CCmdUI item;
    item.m_nID = arrow.command;
    // The command is the frame's but the control is this view's button, so the frame's update
    // handlers decide whether the button is enabled.
    item.m_pOther = GetDlgItem(arrow.button);
    // With FALSE, a button whose command has no handler is left as it is instead of being
    // disabled.
    item.DoUpdate(GetParentFrame(), FALSE);
  }
  return 0;
}

void CLocalDrives::OnViewStyle(UINT command) { m_list.SetViewStyle(styleOfViewCommand(command)); }

void CLocalDrives::OnFind() {
  // The window handle is tested and not m_pFind, because the dialog frees itself and that pointer
  // then still holds the old address.
  if (::IsWindow(m_findWindow)) return;
  m_pFind = new CLocalFindDlg(m_list.GetFolder(), GetParentFrame());  // frees itself
  if (m_pFind->Create()) {
    m_findWindow = m_pFind->m_hWnd;
  } else {
    // Without a window the dialog doesn't get to free itself, so it is deleted here.
    delete std::exchange(m_pFind, nullptr);
  }
}

bool CLocalDrives::StopFind() {
  // False tells that no search is open; true, that one was and has been asked to close.
  if (!::IsWindow(m_findWindow)) return false;
  m_pFind->RequestClose();
  return true;
}

void CLocalDrives::OnSize(UINT type, int width, int height) {
  CBaseFormView::OnSize(type, width, height);
  // Sizes arrive already while the view is being created, before OnInitialUpdate has attached the
  // list.
  if (m_list.m_hWnd) LayOut();
}

// The arrows stand in a column at the right edge.
void CLocalDrives::LayOut() {
  CRect client, button;
  GetClientRect(&client);
  GetDlgItem(IDC_DOWNLOAD)->GetWindowRect(&button);
  // With buttons 24 wide and a margin of 4, the column takes 32 pixels, which the stretched
  // controls below leave free.
  const int column = button.Width() + 2 * paneMargin;
  for (const auto& arrow : arrows) {
    CWnd* const control = GetDlgItem(arrow.button);
    control->GetWindowRect(&button);
    // GetWindowRect gives screen coordinates, but MoveWindow wants those of the parent. Only the
    // left edge changes; top and size stay as in the dialog template.
    ScreenToClient(&button);
    control->MoveWindow(client.right - paneMargin - button.Width(), button.top, button.Width(),
                        button.Height());
  }
  stretchControl(*this, IDC_PANE_TITLE, column);
  stretchControl(*this, IDC_DRIVES, column);
  stretchControl(*this, IDC_FILES, column, paneMargin);
}
