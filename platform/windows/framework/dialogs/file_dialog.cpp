/*
 * Shows the dialogs for opening and saving files, as the class CFileDialog and as the plain
 * function GetOpenFileName, both working on one OPENFILENAME record. DoModal reads the record into
 * a filter, a start folder and a layout, and then runs the loop. While it is open, ShowFolder
 * fills the list for folder_, and the handlers either move to another folder or change the name
 * field. OnOK takes the names through NamesTyped, Accept, Confirm and Deliver, which writes the
 * record and chosen_. The getters read chosen_ afterwards, so they depend on Deliver having run.
 */
#include "platform/kernel/characters.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/folder_tools.h"
#include "platform/kernel/files/paths.h"
#include "platform/shell/file_info.h"
#include "platform/shell/folders.h"
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/dialogs/common_dialogs.h"
#include "platform/windows/framework/dialogs/dialog_layout.h"
#include "platform/windows/framework/dialogs/kept_choices.h"
#include "platform/windows/framework/dialogs/places.h"
#include "platform/windows/framework/dialogs/places_box.h"
#include "platform/windows/framework/dialogs/sizable_dialog.h"

using platform::controlAt, platform::isFolder;

IMPLEMENT_DYNAMIC(CCommonDialog, CDialog)
IMPLEMENT_DYNAMIC(CFileDialog, CCommonDialog)

BEGIN_MESSAGE_MAP(CFileDialog, CCommonDialog)
ON_NOTIFY(LVN_ITEMCHANGED, lst1, &CFileDialog::OnListChanged)
ON_NOTIFY(NM_DBLCLK, lst1, &CFileDialog::OnListDoubleClick)
ON_EN_CHANGE(edt1, &CFileDialog::OnNameTyped)
ON_CBN_SELCHANGE(cmb1, &CFileDialog::OnTypeChosen)
ON_CBN_SELCHANGE(cmb2, &CFileDialog::OnDriveChosen)
ON_BN_CLICKED(psh15, &CFileDialog::OnUp)
ON_BN_CLICKED(psh14, &CFileDialog::OnNewFolder)
END_MESSAGE_MAP()

namespace {

// One per thread, as dialogs may run on several at once. DoModal resets it to 0, so a plain Cancel
// leaves 0 and an error can be told from it.
thread_local DWORD dialogError = 0;

// The labels beside the fields. Both layoutFor and makeSizable refer to the name and type labels,
// so their ids must agree; placeLabel stays in its corner when the window grows.
constexpr int placeLabel = 0x443, nameLabel = 0x442, typeLabel = 0x441;

// The list takes the extra height, and what lies below it moves down by as much. In the top row
// the place box widens while the two buttons move right, so they don't overlap.
void makeSizable(HWND dialog) {
  constexpr SIZE usual{640, 440};
  platform::makeSizable(dialog, "File Window Size", usual,
                        {{.id = cmb2, .widens = true},
                         {.id = psh15, .movesRight = true},
                         {.id = psh14, .movesRight = true},
                         {.id = lst1, .widens = true, .heightens = true},
                         {.id = nameLabel, .movesDown = true},
                         {.id = edt1, .movesDown = true, .widens = true},
                         {.id = typeLabel, .movesDown = true},
                         {.id = cmb1, .movesDown = true, .widens = true},
                         {.id = chx1, .movesDown = true},
                         {.id = IDOK, .movesRight = true, .movesDown = true},
                         {.id = IDCANCEL, .movesRight = true, .movesDown = true}});
}

// Builds the template anew for each run, since the flags decide its height, its selection style
// and whether there is a read-only box. For the two combo boxes the height includes the list that
// drops down, so their rectangles may reach over the controls below.
platform::DialogTemplate layoutFor(const OPENFILENAME& file, bool open) {
  const bool several = file.Flags & OFN_ALLOWMULTISELECT;
  std::vector<platform::DialogItem> items{
      controlAt({7, 9, 55, 18}, "Static", placeLabel, open ? "Look &in:" : "Save &in:", SS_LEFT),
      controlAt({58, 7, 196, 120}, WC_COMBOBOXEX, cmb2, "",
                CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP),
      controlAt({200, 7, 222, 20}, "Button", psh15, "&Up", BS_PUSHBUTTON | WS_TABSTOP),
      controlAt({225, 7, 273, 20}, "Button", psh14, "New &Folder", BS_PUSHBUTTON | WS_TABSTOP),
      controlAt({7, 25, 273, 112}, WC_LISTVIEW, lst1, "",
                LVS_LIST | LVS_SHOWSELALWAYS | LVS_SHAREIMAGELISTS | WS_BORDER | WS_TABSTOP |
                    (several ? 0 : LVS_SINGLESEL)),
      controlAt({7, 119, 55, 128}, "Static", nameLabel, "File &name:", SS_LEFT),
      controlAt({58, 117, 216, 129}, "Edit", edt1, "", ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP),
      controlAt({7, 136, 55, 145}, "Static", typeLabel,
                open ? "Files of &type:" : "Save as &type:", SS_LEFT),
      controlAt({58, 134, 216, 220}, "ComboBox", cmb1, "",
                CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP),
      controlAt({223, 116, 273, 130}, "Button", IDOK, open ? "&Open" : "&Save",
                BS_DEFPUSHBUTTON | WS_TABSTOP),
      controlAt({223, 133, 273, 147}, "Button", IDCANCEL, "Cancel", BS_PUSHBUTTON | WS_TABSTOP),
  };
  // This box takes the row from 151 to 161, which is why the dialog is 168 units high with it and
  // 154 without.
  if (!(file.Flags & OFN_HIDEREADONLY))
    items.push_back(controlAt({58, 151, 212, 161}, "Button", chx1, "Open as &read-only",
                              BS_AUTOCHECKBOX | WS_TABSTOP));
  const char* const title = file.lpstrTitle ? file.lpstrTitle : open ? "Open" : "Save As";
  auto layout =
      platform::dialogOf({280, file.Flags & OFN_HIDEREADONLY ? 154 : 168}, title, std::move(items));
  // A window that can be sized needs the thick frame in place of the fixed dialog frame that
  // dialogOf gives.
  layout.style = (layout.style & ~DS_MODALFRAME) | WS_THICKFRAME;
  return layout;
}

// True for folders too. When it is false, the thread's last error says why, and faultOf reads
// that.
bool exists(const CString& path) { return GetFileAttributes(path) != INVALID_FILE_ATTRIBUTES; }

// Turns what was typed into a path. With the folder "C:\Docs", "a.txt" becomes "C:\Docs\a.txt" and
// "\a.txt" becomes "C:\a.txt", while "D:\a.txt" and names that begin with two backslashes stay as
// they are.
CString inFolder(const CString& folder, const CString& name) {
  const bool whole = name.Find(":\\") == 1 || name.Left(2) == "\\\\";
  if (whole) return name;
  // As the host calls it.
  const CString own(name[0] == '/' ? platform::reachHostFile(name.GetString()) : std::string());
  if (!own.IsEmpty()) return own;
  if (name.Left(1) == "\\") return folder.Left(2) + name;
  // A root such as "C:\" already ends with a backslash and must not get a second one.
  return folder.Right(1) == "\\" ? folder + name : folder + "\\" + name;
}

// The full path without "." and "..".
CString normal(const CString& path) {
  char full[MAX_PATH * 4] = {};
  // When the call returns 0, the path is used as it was given.
  return GetFullPathName(path, sizeof full, full, nullptr) ? CString(full) : path;
}

// The folder of a file in a root keeps its backslash: "C:\a.txt" gives "C:\", because "C:" alone
// would mean the current folder of that drive. "C:\Docs\a.txt" gives "C:\Docs".
CString folderOf(const CString& path) {
  const int slash = path.ReverseFind('\\');
  return slash == 2 ? path.Left(3) : path.Left(slash);
}
CString nameOf(const CString& path) { return path.Mid(path.ReverseFind('\\') + 1); }

// Why no file can be called so; empty where one can. A name that is there is one.
CString faultOf(const CString& path) {
  const CString name = nameOf(path);
  const bool isDevice = platform::isDeviceName(name.view());
  // Nothing that could change the last error may come between this call of exists and the
  // GetLastError below, so the device test is made first.
  if (exists(path) && !isDevice) return {};
  // A device name ends in the default case, whatever exists found. ERROR_FILE_NOT_FOUND is the
  // good answer here: the folder is there and the name is still free. With an empty name it counts
  // as a wrong path.
  switch (isDevice ? DWORD{ERROR_INVALID_NAME} : GetLastError()) {
    case ERROR_FILE_NOT_FOUND:
      if (!name.IsEmpty()) return {};
      [[fallthrough]];
    case ERROR_PATH_NOT_FOUND:
      return "\nPath does not exist.\nPlease verify the correct path was given.";
    case ERROR_FILENAME_EXCED_RANGE:
      return "\nThis file name is too long.";
    case ERROR_ACCESS_DENIED:
    case ERROR_NOT_READY:
      return "\nNo file can be saved there.";
    default:
      return "\nThis file name is not valid.";
  }
}

// The backslash is left out because folders may be typed before a name. The slash is in it, and
// mayBeName takes off a leading folder before it looks.
constexpr char neverInNames[] = "<>:\"/|?*";

// What a program proposes may come from a subject or a title.
CString possibleName(CString name) {
  // The string_view ends before the closing zero, so the zero itself isn't replaced. "Re: a/b"
  // becomes "Re_ a_b".
  for (const char letter : std::string_view(neverInNames)) name.Replace(letter, '_');
  return name;
}

// Folders may stand before it, also with the slashes of other systems.
bool mayBeName(const CString& typed, const CString& folder) {
  // The colon of a drive is allowed, so the first two letters of "C:a.txt" are left out of the
  // check.
  CString path = typed.Mid(typed.Find(':') == 1 ? 2 : 0);
  const int slash = path.ReverseFind('/');
  // A slash is accepted where a folder really stands before it: "sub/a.txt" passes if "sub" is a
  // folder in the current one. Otherwise the slash stays in path and the search below refuses it.
  // The folder is cut from typed, not from path, to keep its drive.
  if (slash >= 0 && isFolder(normal(inFolder(folder, typed.Left(typed.ReverseFind('/'))))))
    path = path.Mid(slash + 1);
  return path.FindOneOf(neverInNames) < 0;
}

// What stands behind the last dot of a title or a subject is no extension.
template <class Types>
bool hasExtension(const CString& name, const Types& types) {
  // First the extension is compared with those of the filter, in any case of letters. Failing
  // that, if some type takes all files, a short one of letters and digits with at least one letter
  // counts. So with "*.*" the name "page.html" has an extension, but "v1.2" and "Dear Mr. Smith"
  // have none.
  const int dot = name.ReverseFind('.');
  if (dot < 0) return false;
  const CString extension = name.Mid(dot + 1);
  bool takesAll = false;
  for (const auto& type : types) {
    for (const CString& pattern : type.patterns) {
      takesAll |= pattern == "*.*" || pattern == "*";
      if (pattern.Mid(pattern.ReverseFind('.') + 1).CompareNoCase(extension) == 0) return true;
    }
  }
  // The parameters are unsigned because isalnum and isalpha are undefined for negative values,
  // which a plain char above 127 can have.
  const auto isPlain = [](unsigned char letter) { return std::isalnum(letter); };
  const auto isLetter = [](unsigned char letter) { return std::isalpha(letter); };
  constexpr int longest = 5;
  return takesAll && extension.GetLength() <= longest &&
         std::ranges::all_of(extension.view(), isPlain) &&
         std::ranges::any_of(extension.view(), isLetter);
}

// The desktop's small picture for such a file or folder, and the list that it is in.
int pictureOf(const CString& name, bool folder, HIMAGELIST* pictures = nullptr) {
  // SHGFI_USEFILEATTRIBUTES makes the shell go by the name and the given attribute alone, so the
  // file needn't exist. That is why OnInitDialog can ask with a made-up folder name just to get
  // the list.
  SHFILEINFO info{};
  const DWORD_PTR list =
      SHGetFileInfo(name, folder ? FILE_ATTRIBUTE_DIRECTORY : FILE_ATTRIBUTE_NORMAL, &info,
                    sizeof info, SHGFI_USEFILEATTRIBUTES | SHGFI_SYSICONINDEX | SHGFI_SMALLICON);
  if (pictures) *pictures = HIMAGELIST(list);
  return info.iIcon;
}

}  // namespace

// ---- The record and what it says ---------------------------------------------------------------

CFileDialog::CFileDialog(BOOL open, LPCSTR defaultExtension, LPCSTR fileName, DWORD flags,
                         LPCSTR filter, CWnd* parent)
    : CCommonDialog(parent), m_bOpenFileDialog(open) {
  // The record points into members of this object: fileName_, fileTitle_ and filter_. The default
  // extension stays the caller's string, which must last until Deliver has compared it.
  platform::copyToBuffer(CString(fileName).view(), fileName_, sizeof fileName_);
  m_ofn.lpstrFile = fileName_;
  m_ofn.nMaxFile = sizeof fileName_;
  m_ofn.lpstrFileTitle = fileTitle_;
  m_ofn.nMaxFileTitle = sizeof fileTitle_;
  m_ofn.lpstrDefExt = defaultExtension;
  m_ofn.Flags = flags | OFN_EXPLORER;
  if (!filter) return;
  filter_ = filter;
  // The record wants names and patterns separated by zeros, with an empty string at the end.
  // "Text|*.txt" becomes "Text", zero, "*.txt", zero, and the string's own zero closes the list.
  filter_.Replace('|', '\0');
  filter_ += '\0';
  m_ofn.lpstrFilter = filter_;
}

// Splits the list into types, each a name and its patterns: "Web" with "*.htm; *.html" gives two
// trimmed patterns. It runs in DoModal, not in the constructor, because a caller may have replaced
// the record in between, as askForFile does.
void CFileDialog::ReadFilter() {
  types_.clear();
  for (LPCSTR next = m_ofn.lpstrFilter; next && *next;) {
    FileType type;
    type.name = next;
    next += type.name.GetLength() + 1;
    const CString patterns(next);
    // A name without patterns at the end of the list leaves next on the closing zero. Stepping
    // over that would read past the list, so 1 is added only where a pattern was found.
    next += patterns.GetLength() + (*next ? 1 : 0);
    CString pattern;
    for (int part = 0; AfxExtractSubString(pattern, patterns, part, ';'); ++part) {
      pattern.Trim();
      if (!pattern.IsEmpty()) type.patterns.push_back(pattern);
    }
    types_.push_back(type);
  }
}

// Programs start in some folder of programs, where no one looks for files.
static std::atomic<bool> hasChosenFolder = false;

// Each program remembers its own folder: letters lie elsewhere than pages.
static std::string nameOfLastFolder() {
  // The key uses the program's file name without its folder.
  char program[MAX_PATH] = "";
  GetModuleFileName({}, program, sizeof program);
  return "Last Folder of " + std::string(nameOf(program).view());
}

// Tries three places in order: the current folder once a dialog has set it in this process, the
// folder kept from an earlier run if it still is one, and the user's documents.
static CString usualFolder() {
  char folder[MAX_PATH] = "";
  if (hasChosenFolder) {
    GetCurrentDirectory(sizeof folder, folder);
    return folder;
  }
  const CString last(platform::keptChoice(nameOfLastFolder()).c_str());
  if (!last.IsEmpty() && isFolder(last)) return last;
  SHGetSpecialFolderPath(HWND(), folder, CSIDL_PERSONAL, TRUE);
  return folder;
}

// The folder comes from the proposed file if that has a backslash, else from lpstrInitialDir, else
// from usualFolder. The base class can return -1 or IDABORT. Callers get IDCANCEL for these, with
// CDERR_DIALOGFAILURE as the error.
INT_PTR CFileDialog::DoModal() {
  dialogError = 0;
  chosen_.clear();
  if (m_ofn.hwndOwner && !m_pParentWnd) m_pParentWnd = FromHandle(m_ofn.hwndOwner);
  ReadFilter();
  defaultExtension_ = m_ofn.lpstrDefExt;
  const CString given(m_ofn.lpstrFile);
  folder_ = given.Find('\\') >= 0 ? folderOf(given) : CString(m_ofn.lpstrInitialDir);
  if (folder_.IsEmpty() || !isFolder(folder_)) folder_ = usualFolder();
  folder_ = normal(folder_);
  // The layout is a member because InitModalIndirect is given its address and the template must
  // last as long as the dialog runs.
  layout_ = layoutFor(m_ofn, m_bOpenFileDialog);
  InitModalIndirect(&layout_);
  const INT_PTR result = CDialog::DoModal();
  if (result != IDOK && result != IDCANCEL) dialogError = CDERR_DIALOGFAILURE;
  return result == IDOK ? IDOK : IDCANCEL;
}

// ---- The dialog --------------------------------------------------------------------------------

BOOL CFileDialog::OnInitDialog() {
  CDialog::OnInitDialog();
  makeSizable(m_hWnd);
  for (const FileType& type : types_)
    SendDlgItemMessage(cmb1, CB_ADDSTRING, 0,
                       reinterpret_cast<LPARAM>(static_cast<LPCSTR>(type.name)));
  // nFilterIndex counts from 1, the combo box from 0; an index of 0 selects the first type. This
  // must come before ShowFolder, which reads the selection to find its patterns.
  SendDlgItemMessage(cmb1, CB_SETCURSEL, m_ofn.nFilterIndex ? m_ofn.nFilterIndex - 1 : 0);
  HIMAGELIST pictures;
  pictureOf("folder", true, &pictures);
  // This is the system's own picture list. LVS_SHAREIMAGELISTS in the layout keeps the list
  // control from destroying it when the window goes.
  List().SendMessage(LVM_SETIMAGELIST, LVSIL_SMALL, pictures.number());
  SendDlgItemMessage(edt1, EM_LIMITTEXT, m_ofn.nMaxFile);
  CheckDlgButton(chx1, (m_ofn.Flags & OFN_READONLY) != 0);
  ShowFolder(folder_);
  const CString proposal = nameOf(CString(m_ofn.lpstrFile));
  SetDlgItemText(edt1, m_bOpenFileDialog ? proposal : possibleName(proposal));
  // Called once the folder and the proposed name are shown, so an override finds the controls
  // filled and can change them.
  OnInitDone();
  GotoDlgCtrl(GetDlgItem(edt1));
  // The line above puts the focus into the name field; TRUE would give it to the first control.
  return FALSE;
}

void CFileDialog::FillDrives() { platform::showPlaces(GetDlgItem(cmb2)->m_hWnd, folder_); }

// Every change of folder or type ends here. The patterns come from a wildcard that was typed, else
// from the chosen type, else "*.*". The wildcard stays in force from folder to folder until
// OnTypeChosen clears it.
void CFileDialog::ShowFolder(const CString& folder) {
  folder_ = normal(folder);
  FillDrives();
  CListCtrl& list = List();
  list.DeleteAllItems();

  std::vector<CString> folders, files;
  const int type = static_cast<int>(SendDlgItemMessage(cmb1, CB_GETCURSEL));
  std::vector<CString> patterns = wildcard_;
  if (patterns.empty() && type >= 0 && type < static_cast<int>(types_.size()))
    patterns = types_[static_cast<std::size_t>(type)].patterns;
  if (patterns.empty()) patterns.push_back("*.*");
  // Folders and files are gathered apart, so that folders are listed whatever the file patterns
  // are. Hidden entries, "." and ".." are left out.
  const auto collect = [&](const CString& pattern, bool wantFolders, std::vector<CString>& names) {
    WIN32_FIND_DATA found;
    const HANDLE search = FindFirstFile(inFolder(folder_, pattern), &found);
    if (search == INVALID_HANDLE_VALUE) return;
    do {
      const CString name(found.cFileName);
      const bool folderFound = found.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY;
      if (folderFound != wantFolders || name == "." || name == ".." ||
          (found.dwFileAttributes & FILE_ATTRIBUTE_HIDDEN))
        continue;
      // A file may match several patterns of one type, as with "*.txt;*.*", but is listed once.
      if (std::ranges::find(names, name) == names.end()) names.push_back(name);
    } while (FindNextFile(search, &found));
    FindClose(search);
  };
  collect("*.*", true, folders);
  for (const CString& pattern : patterns) collect(pattern, false, files);
  const auto byName = [](const CString& a, const CString& b) { return a.CompareNoCase(b) < 0; };
  std::ranges::sort(folders, byName);
  std::ranges::sort(files, byName);
  // The last argument becomes the item's data: nonzero for a folder. ChosenFolder and
  // OnListChanged tell folders from files by it.
  const auto add = [&list](const CString& name, bool isFolderName) {
    list.InsertItem(LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM, list.GetItemCount(), name, 0, 0,
                    pictureOf(name, isFolderName), isFolderName);
  };
  for (const CString& name : folders) add(name, true);
  for (const CString& name : files) add(name, false);
  OnFolderChange();
}

void CFileDialog::OnTypeChosen() {
  wildcard_.clear();
  // With nothing selected the answer is -1, which becomes a huge number here and fails the test
  // against the size below.
  const auto type = static_cast<std::size_t>(SendDlgItemMessage(cmb1, CB_GETCURSEL));
  // The default extension follows the type, unless it stands for all files.
  if (m_ofn.lpstrDefExt && type < types_.size() && !types_[type].patterns.empty()) {
    const CString pattern = types_[type].patterns.front();
    const CString extension = pattern.Mid(pattern.ReverseFind('.') + 1);
    // "*.htm" makes "htm" the default extension. For "*.*" the rest is "*", so the extension from
    // before is kept.
    if (pattern.Left(2) == "*." && extension.FindOneOf("*?") < 0) defaultExtension_ = extension;
  }
  ShowFolder(folder_);
  OnTypeChange();
}

void CFileDialog::OnDriveChosen() { ShowFolder(platform::chosenPlace(GetDlgItem(cmb2)->m_hWnd)); }

void CFileDialog::OnUp() {
  // A root such as "C:\" has 3 letters and nothing above it.
  if (folder_.GetLength() > 3) ShowFolder(platform::folderAbove(folder_));
}

void CFileDialog::OnNewFolder() {
  CString path = inFolder(folder_, "New Folder");
  // Names are tried as "New Folder", "New Folder (2)", "New Folder (3)" until one is free.
  for (int number = 2; exists(path); ++number) {
    CString name;
    name.Format("New Folder (%d)", number);
    path = inFolder(folder_, name);
  }
  if (CreateDirectory(path, nullptr)) ShowFolder(folder_);
}

CListCtrl& CFileDialog::List() const { return *static_cast<CListCtrl*>(GetDlgItem(lst1)); }

// The index of the selected item if it is a single folder, else -1. The count is tested first, so
// GetItemData isn't asked about item -1.
int CFileDialog::ChosenFolder() const {
  const CListCtrl& list = List();
  const int item = list.GetNextItem(-1, LVNI_SELECTED);
  return list.GetSelectedCount() == 1 && list.GetItemData(item) ? item : -1;
}

void CFileDialog::OnListChanged(NMHDR* notice, LRESULT*) {
  const auto& change = *reinterpret_cast<const NMLISTVIEW*>(notice);
  // Focus and other states send this notice too; only a change of the selection matters.
  if (!((change.uNewState ^ change.uOldState) & LVIS_SELECTED)) return;
  const CListCtrl& list = List();
  std::vector<CString> names;
  for (int item = -1; (item = list.GetNextItem(item, LVNI_SELECTED)) >= 0;)
    if (!list.GetItemData(item)) names.push_back(list.GetItemText(item, 0));
  // When just folders or nothing are selected, the name field keeps its text.
  if (names.empty()) return;
  CString text;
  // One file is written plainly, several as "a.txt" "b.txt" in quotation marks, which is the form
  // that NamesTyped takes apart.
  for (const CString& name : names) text += names.size() == 1 ? name : "\"" + name + "\" ";
  // Setting the text sends EN_CHANGE at once. Without this flag OnNameTyped would take it for
  // typing and clear the selection that is being named.
  namingSelected_ = true;
  SetDlgItemText(edt1, text.TrimRight());
  namingSelected_ = false;
  OnFileNameChange();
}

void CFileDialog::OnListDoubleClick(NMHDR*, LRESULT*) {
  // A double click on the empty part of the list selects nothing and must not accept the name in
  // the field.
  if (List().GetSelectedCount() > 0) OnOK();
}

// What is typed now counts, no longer what was selected.
void CFileDialog::OnNameTyped() {
  // Index -1 means all items. With the selection gone, OnOK doesn't open a selected folder in
  // place of the typed name.
  if (!namingSelected_) List().SetItemState(-1, 0, LVIS_SELECTED);
}

// ---- Taking the names --------------------------------------------------------------------------

// One name, or with quotation marks several.
std::vector<CString> CFileDialog::NamesTyped() const {
  CString text;
  GetDlgItemText(edt1, text);
  text.Trim();
  std::vector<CString> names;
  // Saving takes one name, so quotation marks around the whole are dropped and the rest stays
  // together.
  if (!m_bOpenFileDialog && text.GetLength() > 1 && text[0] == '"' && text.Right(1) == "\"")
    text = text.Mid(1, text.GetLength() - 2);
  if (text.Find('"') < 0 || !m_bOpenFileDialog) {
    if (!text.IsEmpty()) names.push_back(text);
    return names;
  }
  // In "a.txt" "b.txt" the first pair of marks is at 0 and 6, which gives the 5 letters from 1;
  // the next search starts at 7. A mark that isn't closed reaches to the end, an empty pair gives
  // nothing, and text outside the marks is ignored.
  for (int from = text.Find('"'); from >= 0;) {
    int to = text.Find('"', from + 1);
    if (to < 0) to = text.GetLength();
    if (to > from + 1) names.push_back(text.Mid(from + 1, to - from - 1));
    from = text.Find('"', to + 1);
  }
  if (!(m_ofn.Flags & OFN_ALLOWMULTISELECT) && names.size() > 1) names.resize(1);
  return names;
}

// When opening, any dot in the name counts as an extension, and a file that exists without one is
// taken as it is. When saving, hasExtension decides, so with the default "txt" the name "v1.2" is
// saved as "v1.2.txt".
CString CFileDialog::WithExtension(const CString& path) const {
  if (defaultExtension_.IsEmpty() || nameOf(path).IsEmpty()) return path;
  const bool has =
      m_bOpenFileDialog ? nameOf(path).Find('.') >= 0 : hasExtension(nameOf(path), types_);
  if (has || (m_bOpenFileDialog && exists(path))) return path;
  return path + "." + defaultExtension_;
}

// Tells the user what is wrong, or asks, and returns true if the path may be used. The checks go
// from hard errors to questions, so no one is asked about a file that couldn't be used anyway.
bool CFileDialog::Confirm(const CString& path) {
  CString title, text;
  GetWindowText(title);
  const bool there = exists(path);
  const CString fault = m_bOpenFileDialog ? CString() : faultOf(path);
  if (!fault.IsEmpty()) {
    MessageBox(path + fault, title, MB_OK | MB_ICONEXCLAMATION);
    return false;
  }
  if ((m_ofn.Flags & (OFN_PATHMUSTEXIST | OFN_FILEMUSTEXIST)) && !isFolder(folderOf(path))) {
    text.Format("%s\nPath does not exist.\nPlease verify the correct path was given.", path);
    MessageBox(text, title, MB_OK | MB_ICONEXCLAMATION);
    return false;
  }
  if (m_bOpenFileDialog && !there && (m_ofn.Flags & OFN_FILEMUSTEXIST)) {
    text.Format("%s\nFile not found.\nPlease verify the correct file name was given.", path);
    MessageBox(text, title, MB_OK | MB_ICONEXCLAMATION);
    return false;
  }
  if (!there && (m_ofn.Flags & OFN_CREATEPROMPT)) {
    text.Format("%s\nThis file does not exist.\nCreate the file?", path);
    return MessageBox(text, title, MB_YESNO | MB_ICONEXCLAMATION) == IDYES;
  }
  if (!m_bOpenFileDialog && there && (m_ofn.Flags & OFN_OVERWRITEPROMPT)) {
    text.Format("%s already exists.\nDo you want to replace it?", path);
    // No is the default button, so that pressing Enter doesn't replace a file.
    return MessageBox(text, title, MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2) == IDYES;
  }
  return true;
}

// All names or none: the first one refused ends it before Deliver, and the dialog stays open with
// the text as typed.
bool CFileDialog::Accept(const std::vector<CString>& names) {
  const auto isPossible = [this](const CString& name) {
    return m_bOpenFileDialog ? name.FindOneOf("<>|\"") < 0 : mayBeName(name, folder_);
  };
  std::vector<CString> paths;
  for (const CString& name : names) {
    // OFN_NOVALIDATE skips just this check of the letters; Confirm still runs.
    if (!(m_ofn.Flags & OFN_NOVALIDATE) && !isPossible(name)) {
      CString title, text;
      GetWindowText(title);
      text.Format("%s\nThis file name is not valid.", name);
      if (!m_bOpenFileDialog) text += "\nNo name can have one of these: \\ / : * ? \" < > |";
      MessageBox(text, title, MB_OK | MB_ICONEXCLAMATION);
      return false;
    }
    const CString path = WithExtension(normal(inFolder(folder_, name)));
    if (!Confirm(path)) return false;
    paths.push_back(path);
  }
  return Deliver(paths);
}

// Tried in order: a selected folder is opened, a single typed folder is opened, a typed wildcard
// becomes the filter, and what is left is taken as file names.
void CFileDialog::OnOK() {
  if (const int item = ChosenFolder(); item >= 0)
    return ShowFolder(inFolder(folder_, List().GetItemText(item, 0)));
  const std::vector<CString> names = NamesTyped();
  if (names.empty()) return;
  const CString& first = names.front();
  if (names.size() == 1) {
    const CString path = normal(inFolder(folder_, first));
    if (isFolder(path)) {
      SetDlgItemText(edt1, "");
      return ShowFolder(path);
    }
    if (m_bOpenFileDialog && first.FindOneOf("*?") >= 0) {
      // "sub\*.txt" shows the folder "sub" with "*.txt" as its pattern.
      wildcard_ = {nameOf(first)};
      return ShowFolder(first.Find('\\') >= 0 ? folderOf(path) : folder_);
    }
  }
  // Accept has filled the record by then, so OnFileNameOK can look at the chosen path. A nonzero
  // answer from it keeps the dialog open.
  if (Accept(names) && !OnFileNameOK()) EndDialog(IDOK);
}

// Into the caller's record. A buffer that is too small begins with the size that is needed.
bool CFileDialog::Deliver(const std::vector<CString>& paths) {
  const CString folder = folderOf(paths.front());
  CString text = paths.front();
  if (paths.size() > 1) {
    const char separator = m_ofn.Flags & OFN_EXPLORER ? '\0' : ' ';
    // Several files are written as the folder and then the bare names. In the Explorer form "C:\A"
    // with "b.txt" and "c.txt" takes 17 letters including separators, and the closing zero makes
    // 18.
    text = folder;
    for (const CString& path : paths) text += separator + nameOf(path);
    if (!separator) text += '\0';
  }
  const auto size = static_cast<DWORD>(text.GetLength()) + 1;
  // Who gives no buffer asks for the path, which may be longer: some letters have several bytes.
  const bool isOwn = m_ofn.lpstrFile == fileName_;
  // The dialog ends as cancelled, and false keeps OnOK from ending it again with IDOK. DoModal
  // leaves the error set here, since IDCANCEL isn't a failure to it.
  if (size > m_ofn.nMaxFile && !isOwn) {
    dialogError = FNERR_BUFFERTOOSMALL;
    const WORD needed = static_cast<WORD>(size);
    if (m_ofn.lpstrFile && m_ofn.nMaxFile >= sizeof needed)
      std::memcpy(m_ofn.lpstrFile, &needed, sizeof needed);
    EndDialog(IDCANCEL);
    return false;
  }
  // If the path doesn't fit into the object's own buffer, that is emptied, and GetPathName answers
  // from chosen_.
  if (size <= m_ofn.nMaxFile)
    std::memcpy(m_ofn.lpstrFile, static_cast<LPCSTR>(text), size);
  else
    m_ofn.lpstrFile[0] = '\0';

  const CString name = nameOf(paths.front());
  // For "C:\A\b.txt" the name starts at 5 and the extension at 7. With several files the offset is
  // that of the first name after the folder, and the extension is 0. Without a dot it points to
  // the closing zero.
  m_ofn.nFileOffset = static_cast<WORD>(paths.size() > 1 ? folder.GetLength() + 1
                                                         : text.GetLength() - name.GetLength());
  const int dot = name.ReverseFind('.');
  m_ofn.nFileExtension = static_cast<WORD>(paths.size() > 1 ? 0
                                           : dot < 0        ? text.GetLength()
                                                            : m_ofn.nFileOffset + dot + 1);
  if (m_ofn.lpstrFileTitle && m_ofn.nMaxFileTitle > static_cast<DWORD>(name.GetLength()))
    std::memcpy(m_ofn.lpstrFileTitle, static_cast<LPCSTR>(name),
                static_cast<std::size_t>(name.GetLength()) + 1);
  m_ofn.nFilterIndex = static_cast<DWORD>(SendDlgItemMessage(cmb1, CB_GETCURSEL) + 1);
  // Both flags report a result, so what the caller passed in must not remain.
  m_ofn.Flags &= ~(OFN_READONLY | OFN_EXTENSIONDIFFERENT);
  if (IsDlgButtonChecked(chx1)) m_ofn.Flags |= OFN_READONLY;
  if (m_ofn.lpstrDefExt && name.Mid(dot + 1).CompareNoCase(m_ofn.lpstrDefExt) != 0)
    m_ofn.Flags |= OFN_EXTENSIONDIFFERENT;
  folder_ = folder;
  if (!(m_ofn.Flags & OFN_NOCHANGEDIR)) {
    // The current folder serves the next dialog of this process, the kept choice a later run.
    // OFN_NOCHANGEDIR leaves both alone.
    hasChosenFolder = SetCurrentDirectory(folder) != 0;
    platform::keepChoice(nameOfLastFolder(), std::string(folder.view()));
  }
  chosen_ = paths;
  return true;
}

// ---- What was chosen ---------------------------------------------------------------------------

CString CFileDialog::GetPathName() const {
  // While the dialog is open and nothing was delivered, the answer comes from what is typed at the
  // moment. Later it is the first chosen path, or the record's text if nothing was chosen.
  if (m_hWnd && chosen_.empty()) {
    const std::vector<CString> names = NamesTyped();
    return names.empty() ? CString() : WithExtension(normal(inFolder(folder_, names.front())));
  }
  return chosen_.empty() ? CString(m_ofn.lpstrFile) : chosen_.front();
}
CString CFileDialog::GetFileName() const { return nameOf(GetPathName()); }
CString CFileDialog::GetFileTitle() const {
  const CString name = GetFileName();
  const int dot = name.ReverseFind('.');
  // Cuts at the last dot: "a.tar.gz" gives "a.tar".
  return dot < 0 ? name : name.Left(dot);
}
CString CFileDialog::GetFolderPath() const { return folder_; }

// A position is the number of the next file, from 1.
POSITION CFileDialog::GetStartPosition() const {
  return reinterpret_cast<POSITION>(static_cast<std::uintptr_t>(chosen_.empty() ? 0 : 1));
}
// With two files, position 1 gives the first and becomes 2, then 2 gives the second and becomes 0,
// which ends the caller's loop. The position must not be 0 on entry.
CString CFileDialog::GetNextPathName(POSITION& position) const {
  const auto number = reinterpret_cast<std::uintptr_t>(position);
  position = reinterpret_cast<POSITION>(number < chosen_.size() ? number + 1 : 0);
  return chosen_[number - 1];
}

// ---- The functions -----------------------------------------------------------------------------

namespace {

bool askForFile(OPENFILENAME* file, bool open) {
  if (file->lStructSize < sizeof(DWORD) || !file->lpstrFile) {
    dialogError = CDERR_STRUCTSIZE;
    return false;
  }
  CFileDialog dialog(open);
  // The whole record is replaced, buffers included, so Deliver writes straight into the caller's
  // memory and reports a buffer that is too small.
  dialog.m_ofn = *file;
  // The record is copied back after Cancel too.
  const BOOL chosen = dialog.DoModal() == IDOK;
  *file = dialog.m_ofn;
  return chosen;
}

}  // namespace

BOOL GetOpenFileName(OPENFILENAME* file) { return askForFile(file, true); }
DWORD CommDlgExtendedError() { return dialogError; }

// Returns 0 when the name was copied, -1 when the path has none, else the size needed with the
// closing zero. For "C:\a\note.txt" a size of 8 returns 9, and 9 is enough. Unlike the method of
// this name, it keeps the extension.
SHORT GetFileTitle(LPCSTR path, LPSTR title, WORD size) {
  const CString name = nameOf(CString(path));
  if (name.IsEmpty()) return -1;
  if (name.GetLength() >= size) return static_cast<SHORT>(name.GetLength() + 1);
  std::memcpy(title, static_cast<LPCSTR>(name), static_cast<std::size_t>(name.GetLength()) + 1);
  return 0;
}
