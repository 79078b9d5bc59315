#include "suite/skinframe/dialogs/folder_browser.h"

#include "suite/basekit/basekit.h"
#include "suite/skinframe/resource.h"

namespace {

constexpr char usualFolder[] = "C:\\Program Files";

// Begins where the caller says and shows the path of what is chosen.
int CALLBACK followDialog(HWND dialog, UINT event, LPARAM place, LPARAM data) {
  if (event == BFFM_INITIALIZED) {
    const auto* const start = reinterpret_cast<const char*>(data);
    const char* const shown = PathExists(start) ? start : usualFolder;
    SendMessage(dialog, BFFM_SETSELECTION, TRUE, reinterpret_cast<LPARAM>(shown));
  } else if (event == BFFM_SELCHANGED) {
    char path[MAX_PATH] = "";
    if (SHGetPathFromIDList(reinterpret_cast<LPITEMIDLIST>(place), path))
      SendMessage(dialog, BFFM_SETSTATUSTEXT, 0, reinterpret_cast<LPARAM>(path));
  }
  return 0;
}

}  // namespace

int FolderBrowser(CWnd* parent, CString& folder, const char* text) {
  constexpr int chosen = 0, notChosen = 1;
  CComPtr<IMalloc> allocator;
  if (FAILED(SHGetMalloc(&allocator))) return notChosen;
  CString prompt;
  prompt.LoadString(IDS_SELECT_FOLDER);
  if (text && PathExists(text)) prompt = text;
  BROWSEINFO wish{};
  if (parent) wish.hwndOwner = parent->m_hWnd;
  wish.lpszTitle = prompt;
  wish.ulFlags = BIF_RETURNONLYFSDIRS | BIF_DONTGOBELOWDOMAIN | BIF_STATUSTEXT;
  wish.lpfn = followDialog;
  wish.lParam = reinterpret_cast<LPARAM>(LPCSTR(folder));
  const LPITEMIDLIST item = SHBrowseForFolder(&wish);
  if (!item) return notChosen;
  char path[MAX_PATH] = "";
  SHGetPathFromIDList(item, path);
  allocator->Free(item);
  if (!*path) return notChosen;
  folder = path;
  return chosen;
}
