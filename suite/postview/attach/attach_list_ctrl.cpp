/*
 * Shows attachments as rows of a list control, where each row's item data points to its record.
 * Records of files that are added here belong to m_owned; those from AddAttachments stay the
 * caller's and must outlive their rows. Additions go through AddRow and removals through
 * DeleteRow, which together keep the running total that decides about the size warning. Opening
 * and saving take the chosen records as a vector and share one remembered folder. The parent is
 * told of what the person adds or removes, but not of AddFile or RemoveAll called by the program.
 */
#include "suite/postview/attach/attach_list_ctrl.h"

#include <algorithm>

#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/postview/attach/save_attachments_dialog.h"
#include "suite/postview/dialogs/documents_folder.h"
#include "suite/postview/message/header_rows.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/widgets/app_message_box.h"
#include "suite/postview/widgets/picture_ids.h"

BEGIN_MESSAGE_MAP(CAttachListCtrl, CListCtrl)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_CONTEXTMENU()
ON_WM_DROPFILES()
ON_NOTIFY_REFLECT(NM_DBLCLK, &CAttachListCtrl::OnDoubleClick)
ON_NOTIFY_REFLECT(LVN_KEYDOWN, &CAttachListCtrl::OnKey)
ON_COMMAND(ID_ATTACHMENT_OPEN, &CAttachListCtrl::OnOpen)
ON_COMMAND(ID_ATTACHMENT_SAVE_AS, &CAttachListCtrl::OnSaveAs)
ON_COMMAND(ID_ATTACHMENT_ADD, &CAttachListCtrl::AddFiles)
ON_COMMAND(ID_ATTACHMENT_REMOVE, &CAttachListCtrl::OnRemove)
END_MESSAGE_MAP()

bool canBeAttached(const CString& path) {
  // Share mode 0 asks for the file alone, so this fails while another program has it open. A
  // folder fails too, because CreateFile opens one only with a special flag. The handle is closed
  // at once, so the answer holds for this moment only.
  const HANDLE file =
      CreateFile(path, GENERIC_READ, 0, nullptr, OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, HANDLE{});
  if (file == INVALID_HANDLE_VALUE) return false;
  CloseHandle(file);
  return true;
}

CAttachListCtrl::CAttachListCtrl()
    : m_strAddFolder(GetMyDocumentsFolder()), m_strSaveFolder(m_strAddFolder) {}
CAttachListCtrl::~CAttachListCtrl() = default;

BOOL CAttachListCtrl::PreCreateWindow(CREATESTRUCT& description) {
  // LVS_SHAREIMAGELISTS keeps the control from destroying the image list at its end; m_images
  // frees it itself.
  description.style |= LVS_LIST | LVS_SHOWSELALWAYS | LVS_SHAREIMAGELISTS;
  return CListCtrl::PreCreateWindow(description);
}

int CAttachListCtrl::OnCreate(LPCREATESTRUCT description) {
  if (CListCtrl::OnCreate(description) == -1) return -1;
  // The bitmap is cut into pictures 16 pixels wide, and its pure green becomes transparent.
  m_images.Create(static_cast<int>(GetAttachmentIconsBitmapID()), 16, 0, RGB(0, 255, 0));
  SetImageList(&m_images, LVSIL_SMALL);
  return 0;
}

void CAttachListCtrl::OnDestroy() {
  // Must run while the window still exists, since DeleteRow asks the control for each record.
  RemoveAll();
  CListCtrl::OnDestroy();
}

void CAttachListCtrl::SetReadOnly(BOOL readOnly) {
  m_bReadOnly = readOnly;
  if (m_hWnd) DragAcceptFiles(!readOnly);
}

// ---- Rows --------------------------------------------------------------------------------------

void CAttachListCtrl::AddFile(const CString& path) {
  // A copy: the person may change or delete the file before the message is sent.
  AddRow(m_owned.emplace_back(new CNewAttachmentInfo(path, TRUE)).get());
  FitColumns();
  // The flag is set only if the first two tests let exchange run. With 480 KB listed, a file of 30
  // KB makes 510 and warns; the next file doesn't. DeleteRow clears the flag when the total falls
  // below 500, so that crossing the limit again warns again.
  if (m_bReadOnly || m_dwTotalKB < largeSize || std::exchange(m_bWarnedOfSize, TRUE)) return;
  warnOfSize(this, CString(MAKEINTRESOURCE(IDS_LARGE_ATTACHMENTS)));
}

void CAttachListCtrl::AddRow(CAttachmentInfo* attachment) {
  // DeleteRow subtracts the same rounded size. The unsigned total therefore comes back to exactly
  // 0, provided a record's size doesn't change while it is listed.
  m_dwTotalKB += getSizeInKB(*attachment);
  InsertItem(LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM, GetItemCount(), getAttachmentLabel(*attachment),
             0, 0, 0, reinterpret_cast<LPARAM>(attachment));
}

// The strip is one or two rows high; a list of columns as wide as the longest name holds most.
void CAttachListCtrl::FitColumns() { SetColumnWidth(0, LVSCW_AUTOSIZE); }

void CAttachListCtrl::AddAttachments(const CAttachmentList& attachments) {
  // These rows count towards the total but raise no warning here. The columns are fitted once,
  // after the last row.
  for (POSITION position = attachments.GetHeadPosition(); position;)
    AddRow(attachments.GetNext(position));
  FitColumns();
}

void warnOfSize(CWnd* owner, const CString& text) {
  CMail& settings = GetMailProfile();
  settings.Load();
  if (settings.GetDontWarnAttachments()) return;
  const int answer = AppMessageBox(owner, text, MB_OK | MB_ICONINFORMATION,
                                   CString(MAKEINTRESOURCE(IDS_DONT_SHOW_AGAIN)));
  // The answer holds the button and, as a separate bit, the tick in the check box, hence the mask.
  // Without the tick the settings stay as they are.
  if (!(answer & messageBoxChecked)) return;
  settings.SetDontWarnAttachments(TRUE);
  settings.SaveAnswer();
}

CAttachmentInfo* CAttachListCtrl::AttachmentAt(int row) const {
  return reinterpret_cast<CAttachmentInfo*>(GetItemData(row));
}

CChosenAttachments CAttachListCtrl::GetChosen(BOOL all) const {
  CChosenAttachments chosen;
  // GetNextItem searches after the given row, so -1 starts at the first one, and its own -1 at the
  // end stops the loop. The records come out in the order of the rows.
  for (int row = -1; (row = GetNextItem(row, all ? LVNI_ALL : LVNI_SELECTED)) >= 0;)
    chosen.push_back(AttachmentAt(row));
  return chosen;
}

void CAttachListCtrl::GetAttachments(CAttachmentList& attachments) const {
  for (CAttachmentInfo* const attachment : GetChosen(TRUE)) attachments.AddTail(attachment);
}

void CAttachListCtrl::DeleteRow(int row) {
  const CAttachmentInfo* const attachment = AttachmentAt(row);
  m_dwTotalKB -= getSizeInKB(*attachment);
  if (m_dwTotalKB < largeSize) m_bWarnedOfSize = FALSE;
  DeleteItem(row);
  // Frees the record if it was added as a file; one of the caller's isn't found here and lives on.
  // This comes after DeleteItem so that no row points to a freed record.
  std::erase_if(m_owned, [=](const auto& each) { return each.get() == attachment; });
}

void CAttachListCtrl::RemoveAll() {
  if (m_hWnd)
    while (GetItemCount() > 0) DeleteRow(GetItemCount() - 1);
  // Without a window the loop above is skipped, and the owned records are freed here.
  m_owned.clear();
}

// The index -1 means every row.
void CAttachListCtrl::SelectAll() { SetItemState(-1, LVIS_SELECTED, LVIS_SELECTED); }

// SendMessage returns only when the parent has handled the message, and callers change the list
// first, so the parent already finds the new state.
void CAttachListCtrl::Tell(UINT message) { GetParent()->SendMessage(message, 0, 0); }

void CAttachListCtrl::OnRemove() {
  if (m_bReadOnly) return;
  // Each pass searches from the start again, because deleting a row moves those after it up by
  // one.
  for (int row; (row = GetNextItem(-1, LVNI_SELECTED)) >= 0;) {
    DeleteRow(row);
    Tell(WM_ATTACHMENT_REMOVED);
  }
}

// ---- Files of the person's own -----------------------------------------------------------------

void CAttachListCtrl::AddFiles() {
  if (m_bReadOnly) return;
  CFileDialog dialog(TRUE, nullptr, nullptr,
                     OFN_HIDEREADONLY | OFN_ALLOWMULTISELECT | OFN_FILEMUSTEXIST | OFN_EXPLORER,
                     CString(MAKEINTRESOURCE(IDS_ALL_FILES_TO_ADD)), this);
  // Many chosen names need more room than the dialog's own buffer has. This one starts zeroed, so
  // no name is proposed, and it must live until the loop below ends, as GetNextPathName reads from
  // it.
  std::vector<char> names(10'000);
  dialog.m_ofn.lpstrFile = names.data();
  dialog.m_ofn.nMaxFile = static_cast<DWORD>(names.size());
  dialog.m_ofn.lpstrInitialDir = m_strAddFolder;
  if (dialog.DoModal() != IDOK) return;
  for (POSITION position = dialog.GetStartPosition(); position;) {
    const CString path = dialog.GetNextPathName(position);
    // "D:\texts\a.txt" leaves "D:\texts" for the next time, even if the file then can't be
    // attached.
    m_strAddFolder = path.Left(path.ReverseFind('\\'));
    // The first file that can't be attached ends the loop; those added before it stay.
    if (!canBeAttached(path)) {
      AppMessageBox(this, IDS_FILE_IN_USE, MB_OK | MB_ICONEXCLAMATION);
      return;
    }
    AddFile(path);
    Tell(WM_ATTACHMENT_ADDED);
  }
}

void CAttachListCtrl::OnDropFiles(HDROP files) {
  // The index 0xFFFFFFFF asks for the number of files. A read-only list takes none but still has
  // to reach DragFinish.
  const UINT count = m_bReadOnly ? 0 : DragQueryFile(files, 0xFFFFFFFF, nullptr, 0);
  BOOL isAllAdded = TRUE;
  for (UINT i = 0; i < count; ++i) {
    char path[MAX_PATH * 4] = "";
    // Unlike in AddFiles, a file that can't be attached is passed over and the rest are still
    // tried; one message at the end stands for all that failed.
    if (!DragQueryFile(files, i, path, sizeof path) || !canBeAttached(path)) {
      isAllAdded = FALSE;
      continue;
    }
    AddFile(path);
    Tell(WM_ATTACHMENT_ADDED);
  }
  // Releases the memory that the system set aside for the drop.
  DragFinish(files);
  if (!isAllAdded) AppMessageBox(this, IDS_FILE_IN_USE, MB_OK | MB_ICONEXCLAMATION);
}

// ---- Opening and saving ------------------------------------------------------------------------

void CAttachListCtrl::OnOpen() { openAttachments(GetChosen(FALSE), m_strSaveFolder, this); }
void CAttachListCtrl::OnSaveAs() { saveAttachmentsAs(GetChosen(FALSE), m_strSaveFolder, this); }
void CAttachListCtrl::SaveAll() {
  if (GetItemCount() > 0) CSaveAttachmentsDlg(GetChosen(TRUE), this).DoModal();
}

void CAttachListCtrl::OnDoubleClick(NMHDR*, LRESULT* result) {
  *result = 0;
  // A double click beside the rows leaves nothing selected and is ignored. Enter comes here too,
  // through OnKey.
  if (GetSelectedCount() > 0) askOpenOrSave(GetChosen(FALSE), m_strSaveFolder, this);
}

void CAttachListCtrl::OnKey(NMHDR* notice, LRESULT* result) {
  const WORD key = reinterpret_cast<NMLVKEYDOWN*>(notice)->wVKey;
  *result = 0;
  if (key == VK_RETURN) OnDoubleClick(notice, result);
  // GetKeyState is negative while the key is down: Shift+Tab asks the frame for the body, Tab
  // alone for the header.
  if (key == VK_TAB)
    GetParentFrame()->SendMessage(GetKeyState(VK_SHIFT) < 0 ? WM_FOCUS_BODY : WM_FOCUS_HEADER);
  // The keys above work in a read-only list too; those below change it.
  if (m_bReadOnly) return;
  if (key == VK_DELETE) OnRemove();
  if (key == VK_INSERT) AddFiles();
}

void CAttachListCtrl::OnContextMenu(CWnd*, CPoint point) {
  SetFocus();
  CPoint place = point;
  ScreenToClient(&place);
  // WM_CONTEXTMENU brings (-1, -1) when the menu was called by the keyboard. There is no place to
  // test then, so the first selected row counts.
  const BOOL byKey = point == CPoint(-1, -1);
  const int row = byKey ? GetNextItem(-1, LVNI_SELECTED) : HitTest(place);
  // A click on an unselected row selects that one alone, while a click within a selection keeps it
  // whole, so that the commands apply to all of it.
  if (row >= 0 && !GetItemState(row, LVIS_SELECTED)) {
    SetItemState(-1, 0, LVIS_SELECTED);
    SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  }
  if (byKey) {
    point = CPoint(0, 0);
    ClientToScreen(&point);
  }
  CMenu menu;
  menu.CreatePopupMenu();
  const auto add = [&](UINT command, UINT textID, BOOL enabled = TRUE) {
    menu.AppendMenu(MF_STRING | (enabled ? 0u : MF_GRAYED), command,
                    CString(MAKEINTRESOURCE(textID)));
  };
  if (row >= 0) {
    add(ID_ATTACHMENT_OPEN, IDS_ATTACHMENT_OPEN);
    add(ID_ATTACHMENT_SAVE_AS, IDS_ATTACHMENT_SAVE_AS, GetSelectedCount() == 1);
  }
  if (!m_bReadOnly) {
    if (row >= 0) menu.AppendMenu(MF_SEPARATOR);
    add(ID_ATTACHMENT_ADD, IDS_ATTACHMENT_ADD);
    if (row >= 0) add(ID_ATTACHMENT_REMOVE, IDS_ATTACHMENT_REMOVE);
  }
  // A click beside the rows of a read-only list leaves the menu empty, and nothing is shown.
  if (menu.GetMenuItemCount() > 0) menu.TrackPopupMenu(TPM_RIGHTBUTTON, point.x, point.y, this);
}
