// SHBrowseForFolder: a tree of the usual places and the folders in them.
#include "platform/kernel/characters.h"
#include "platform/kernel/files/files.h"
#include "platform/windows/framework/dialogs/common_dialogs.h"
#include "platform/windows/framework/dialogs/dialog_layout.h"
#include "platform/windows/framework/dialogs/places.h"

using platform::controlAt;

namespace {

constexpr int titleId = 0x3742, statusId = 0x3743, treeId = 0x3741;

CString inFolder(const CString& folder, LPCSTR name) {
  return folder.Right(1) == "\\" ? folder + name : folder + "\\" + name;
}

// A root such as "C:\" has no name behind its backslash, so it stays whole; "C:\Docs" gives
// "Docs".
CString nameOf(const CString& folder) {
  return folder.GetLength() > 3 ? folder.Mid(folder.ReverseFind('\\') + 1) : folder;
}

// Sorted without regard to case. A folder that can't be read gives an empty list, just like one
// without folders.
std::vector<CString> foldersIn(const CString& folder) {
  std::vector<CString> names;
  WIN32_FIND_DATA found;
  const HANDLE search = FindFirstFile(inFolder(folder, "*.*"), &found);
  if (search == INVALID_HANDLE_VALUE) return names;
  do {
    const CString name(found.cFileName);
    if ((found.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY) &&
        !(found.dwFileAttributes & FILE_ATTRIBUTE_HIDDEN) && name != "." && name != "..")
      names.push_back(name);
  } while (FindNextFile(search, &found));
  FindClose(search);
  std::ranges::sort(names,
                    [](const CString& a, const CString& b) { return a.CompareNoCase(b) < 0; });
  return names;
}

// Each tree item has its path in paths_, and the folders below it are read by fill when it is
// expanded or select passes through it. The caller's callback hears of events through tell and can
// answer with the BFFM_ messages, which the message map leads to the handlers here.
class CFolderDialog : public CCommonDialog {
 public:
  explicit CFolderDialog(const BROWSEINFO& info)
      : CCommonDialog(info.hwndOwner ? FromHandle(info.hwndOwner) : nullptr), info_(info) {
    // Without a status text its label is disabled and the tree starts at 28 instead of 41, taking
    // over that row.
    const bool status = info.ulFlags & BIF_STATUSTEXT;
    layout_ = platform::dialogOf(
        {212, 188}, "Browse for Folder",
        {controlAt({7, 7, 205, 25}, "Static", titleId, info.lpszTitle ? info.lpszTitle : "",
                   SS_LEFT | SS_NOPREFIX),
         controlAt({7, 28, 205, 38}, "Static", statusId, "",
                   SS_LEFT | SS_NOPREFIX | (status ? 0 : WS_DISABLED)),
         controlAt({7, status ? 41 : 28, 205, 163}, WC_TREEVIEW, treeId, "",
                   TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS |
                       TVS_DISABLEDRAGDROP | WS_BORDER | WS_TABSTOP),
         controlAt({102, 168, 152, 182}, "Button", IDOK, "OK", BS_DEFPUSHBUTTON | WS_TABSTOP),
         controlAt({155, 168, 205, 182}, "Button", IDCANCEL, "Cancel",
                   BS_PUSHBUTTON | WS_TABSTOP)});
    // The dialog is given the address of layout_, so the template is a member and lasts as long as
    // the dialog.
    InitModalIndirect(&layout_);
  }
  const CString& folder() const { return folder_; }

 protected:
  BOOL OnInitDialog() override {
    CDialog::OnInitDialog();
    tree_.SubclassDlgItem(treeId, this);
    // With a root from the caller, that one folder is the top of the tree and is opened at once;
    // otherwise the usual places stand side by side.
    const CString root = rootPath();
    if (root.IsEmpty()) {
      places_ = platform::usualPlaces();
      for (const platform::UsualPlace& place : places_) add(place.folder, place.name, TVI_ROOT);
    } else {
      tree_.Expand(add(root, nameOf(root), TVI_ROOT), TVE_EXPAND);
    }
    tree_.SelectItem(tree_.GetRootItem());
    // Sent last, when the tree is filled and has a selection, so a callback that answers with
    // BFFM_SETSELECTION replaces that first choice.
    tell(BFFM_INITIALIZED, 0);
    return TRUE;
  }

  void OnOK() override {
    folder_ = pathOf(tree_.GetSelectedItem());
    // A place without a path can't be returned as a folder. OnSelected disables the button for it,
    // but the callback may enable it again, so it is tested here too.
    if (folder_.IsEmpty() && (info_.ulFlags & BIF_RETURNONLYFSDIRS)) return;
    EndDialog(IDOK);
  }

  void OnExpanding(NMHDR* header, LRESULT*) {
    const auto* const change = reinterpret_cast<const NMTREEVIEW*>(header);
    // The notice comes for collapsing as well, which needs no reading.
    if (change->action & TVE_EXPAND) fill(change->itemNew.hItem);
  }

  void OnSelected(NMHDR*, LRESULT*) {
    const CString path = pathOf(tree_.GetSelectedItem());
    GetDlgItem(IDOK)->EnableWindow(!path.IsEmpty() || !(info_.ulFlags & BIF_RETURNONLYFSDIRS));
    // The list is freed when this method returns, so the callback must copy it if it wants to keep
    // it.
    const std::unique_ptr<ITEMIDLIST, void (*)(LPITEMIDLIST)> place(
        path.IsEmpty() ? nullptr : platform::itemListOf(std::string(path.view())),
        [](LPITEMIDLIST list) { CoTaskMemFree(list); });
    tell(BFFM_SELCHANGED, reinterpret_cast<LPARAM>(place.get()));
  }

  // The first parameter tells what the second is: nonzero for a path as text, zero for an item
  // list. The copy stops one short of the zeroed buffer, so the text stays closed.
  LRESULT OnSetSelection(WPARAM isPath, LPARAM place) {
    char path[MAX_PATH] = {};
    if (isPath)
      CString(reinterpret_cast<LPCSTR>(place)).view().copy(path, sizeof path - 1);
    else
      SHGetPathFromIDList(reinterpret_cast<LPCITEMIDLIST>(place), path);
    select(path);
    return 0;
  }
  LRESULT OnSetStatusText(WPARAM, LPARAM text) {
    SetDlgItemText(statusId, reinterpret_cast<LPCSTR>(text));
    return 0;
  }
  LRESULT OnEnableOk(WPARAM, LPARAM enable) {
    GetDlgItem(IDOK)->EnableWindow(enable != 0);
    return 0;
  }
  DECLARE_MESSAGE_MAP()

 private:
  // Empty when the caller gave no root or the root has no path; OnInitDialog then shows the usual
  // places.
  CString rootPath() const {
    char path[MAX_PATH] = {};
    return info_.pidlRoot && SHGetPathFromIDList(info_.pidlRoot, path) ? CString(path) : CString();
  }

  HTREEITEM add(const CString& path, CString name, HTREEITEM parent) {
    HIMAGELIST pictures;
    TVINSERTSTRUCT insert;
    insert.hParent = parent;
    insert.hInsertAfter = TVI_LAST;
    insert.item.mask = TVIF_TEXT | TVIF_CHILDREN | TVIF_IMAGE | TVIF_SELECTEDIMAGE;
    insert.item.pszText = name.GetBuffer(0);
    // Promises folders below without looking, so that the item gets its button; fill takes this
    // back if there are none.
    insert.item.cChildren = 1;
    insert.item.iImage = insert.item.iSelectedImage = platform::pictureOfFolder(path, pictures);
    if (pictures) tree_.SendMessage(TVM_SETIMAGELIST, TVSIL_NORMAL, pictures.number());
    const HTREEITEM item = tree_.InsertItem(&insert);
    paths_[item] = path;
    return item;
  }

  // The folders below are read when they are first wanted.
  void fill(HTREEITEM item) {
    // An item that has children was read before, and reading it again would list them twice.
    if (!item || tree_.GetChildItem(item) || !paths_.contains(item)) return;
    const std::vector<CString> names = foldersIn(paths_[item]);
    for (const CString& name : names) add(inFolder(paths_[item], name), name, item);
    if (!names.empty()) return;
    // Nothing was found, so the child count is set to 0 and the button goes.
    TVITEM bare{};
    bare.mask = TVIF_CHILDREN | TVIF_HANDLE;
    bare.hItem = item;
    tree_.SetItem(&bare);
  }

  CString pathOf(HTREEITEM item) const {
    const auto path = paths_.find(item);
    return path == paths_.end() ? CString() : path->second;
  }

  // Of the usual places, the one that is nearest to the folder leads there.
  HTREEITEM startFor(const CString& path) const {
    const platform::UsualPlace* const place = platform::placeAbove(places_, path);
    if (!place) return tree_.GetRootItem();
    HTREEITEM start = tree_.GetRootItem();
    while (start && pathOf(start) != place->folder) start = tree_.GetNextSiblingItem(start);
    return start;
  }

  // Goes through the items of one level until one leads to the path, then reads its folders and
  // goes on among them. The deepest match is selected, so a path whose last folder isn't in the
  // tree ends at the nearest one above it.
  void select(const CString& path) {
    HTREEITEM found;
    for (HTREEITEM next = startFor(path); next;) {
      if (!platform::leadsTo(pathOf(next), path)) {
        next = tree_.GetNextSiblingItem(next);
        continue;
      }
      found = next;
      fill(next);
      next = tree_.GetChildItem(next);
    }
    if (!found) return;
    tree_.SelectItem(found);
    tree_.EnsureVisible(found);
  }

  // The callback is optional; lParam is handed back to it as the caller gave it.
  void tell(UINT what, LPARAM place) {
    if (info_.lpfn) info_.lpfn(m_hWnd, what, place, info_.lParam);
  }

  BROWSEINFO info_;
  platform::DialogTemplate layout_;
  CTreeCtrl tree_;
  std::vector<platform::UsualPlace> places_;
  std::map<HTREEITEM, CString> paths_;
  CString folder_;
};

BEGIN_MESSAGE_MAP(CFolderDialog, CCommonDialog)
ON_NOTIFY(TVN_ITEMEXPANDING, treeId, &CFolderDialog::OnExpanding)
ON_NOTIFY(TVN_SELCHANGED, treeId, &CFolderDialog::OnSelected)
ON_MESSAGE(BFFM_SETSELECTION, &CFolderDialog::OnSetSelection)
ON_MESSAGE(BFFM_SETSTATUSTEXT, &CFolderDialog::OnSetStatusText)
ON_MESSAGE(BFFM_ENABLEOK, &CFolderDialog::OnEnableOk)
END_MESSAGE_MAP()

}  // namespace

// Returns null if the dialog was cancelled or couldn't be shown. Otherwise the caller owns the
// item list and frees it with CoTaskMemFree. pszDisplayName gets just the folder's own name and
// must have room for MAX_PATH letters.
LPITEMIDLIST SHBrowseForFolder(BROWSEINFO* info) {
  CFolderDialog dialog(*info);
  if (dialog.DoModal() != IDOK) return nullptr;
  const CString& folder = dialog.folder();
  if (info->pszDisplayName) {
    platform::copyToBuffer(nameOf(folder).view(), info->pszDisplayName, MAX_PATH);
  }
  return platform::itemListOf(std::string(folder.view()));
}
