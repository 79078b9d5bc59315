/*
 * Keeps the paths of recent files, newest first and no more than size_ of them, and carries them
 * to and from the profile and into the menu. Profile entries and menu texts count from 1, the list
 * itself from 0.
 */
#include "platform/windows/framework/documents/recent_files.h"

#include "platform/windows/framework/app.h"

CString CRecentFileList::operator[](int index) const {
  return index >= 0 && index < static_cast<int>(files_.size())
             ? files_[static_cast<std::size_t>(index)]
             : CString();
}

void CRecentFileList::Add(LPCSTR path) {
  // Taking the path out first, whatever its case, moves a known file to the front instead of
  // listing it twice: A, B, C with "c" added gives c, A, B.
  std::erase_if(files_, [&](const CString& file) { return file.CompareNoCase(path) == 0; });
  files_.insert(files_.begin(), path);
  if (files_.size() > size_) files_.resize(size_);
}

void CRecentFileList::Remove(int index) {
  if (index >= 0 && index < static_cast<int>(files_.size())) files_.erase(files_.begin() + index);
}

void CRecentFileList::UpdateMenu(CCmdUI* item) {
  CMenu* const menu = item->m_pMenu;
  if (!menu) return;
  if (files_.empty()) return item->Enable(FALSE);
  // Runs to size_ and not to the present count, since the menu may still show more files from last
  // time.
  for (std::size_t i = 0; i < size_; ++i)
    menu->DeleteMenu(item->m_nID + static_cast<UINT>(i), MF_BYCOMMAND);
  for (std::size_t i = 0; i < files_.size(); ++i) {
    CString text = files_[i];
    // A single ampersand would mark the next letter as a shortcut, so "R&D" has to become "R&&D".
    text.Replace("&", "&&");
    CString line;
    line.Format("&%d %s", static_cast<int>(i) + 1, text);
    menu->InsertMenu(item->m_nIndex++, MF_STRING | MF_BYPOSITION,
                     item->m_nID + static_cast<UINT>(i), line);
  }
  --item->m_nIndex;  // the menu's own loop goes on behind the last
  item->m_nIndexMax = menu->GetMenuItemCount();
  item->m_bEnableChanged = TRUE;
}

void CRecentFileList::ReadList() {
  files_.clear();
  for (int i = 1; i <= GetSize(); ++i) {
    CString entry;
    entry.Format(entry_, i);
    const CString file = AfxGetApp()->GetProfileString(section_, entry);
    // Empty entries are skipped and gaps close up: entries 1 and 3 land at 0 and 1.
    if (!file.IsEmpty()) files_.push_back(file);
  }
}

void CRecentFileList::WriteList() {
  CWinApp* const app = AfxGetApp();
  // A null entry deletes the whole section, so a list that got shorter leaves no old files behind.
  app->WriteProfileString(section_, nullptr, nullptr);
  for (int i = 1; i <= static_cast<int>(files_.size()); ++i) {
    CString entry;
    entry.Format(entry_, i);
    app->WriteProfileString(section_, entry, (*this)[i - 1]);
  }
}
