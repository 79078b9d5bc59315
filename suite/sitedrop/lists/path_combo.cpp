/*
 * Fills a combo box with all roots and, below the current one, an indented entry for each folder
 * on the way to the current folder. m_entries runs parallel to the items of the box, so the
 * selected index leads to a path and a root; ShowFolder rebuilds both together.
 */
#include "suite/sitedrop/lists/path_combo.h"

void CPathCombo::Initialize(HIMAGELIST icons, int folderIcon, char separator) {
  SendMessage(CBEM_SETIMAGELIST, 0, static_cast<LPARAM>(icons.number()));
  m_nFolderIcon = folderIcon;
  m_separator = separator;
}

void CPathCombo::SetRoots(std::vector<Root> roots) {
  m_roots = std::move(roots);
  ShowFolder(0, m_roots.empty() ? CString() : m_roots[0].path);
}

void CPathCombo::Add(const CString& text, const CString& path, int icon, int indent, int root) {
  COMBOBOXEXITEM item{};
  item.mask = CBEIF_TEXT | CBEIF_IMAGE | CBEIF_SELECTEDIMAGE | CBEIF_INDENT;
  // The new item's index is the size before the push below, which keeps both lists in step.
  item.iItem = static_cast<INT_PTR>(m_entries.size());
  item.pszText = const_cast<LPSTR>(text.GetString());
  item.iImage = item.iSelectedImage = icon;
  item.iIndent = indent;
  InsertItem(&item);
  m_entries.push_back({path, root});
}

void CPathCombo::ShowFolder(int root, const CString& folder) {
  ResetContent();
  m_entries.clear();
  int selected = -1;
  for (int i = 0; i < GetRootCount(); ++i) {
    const Root& each = m_roots[static_cast<std::size_t>(i)];
    Add(each.text, each.path, each.icon, 0, i);
    if (i != root) continue;
    selected = static_cast<int>(m_entries.size()) - 1;
    CString lowerFolder = folder, lowerRoot = each.path;
    lowerFolder.MakeLower();
    lowerRoot.MakeLower();
    // A folder outside the root leaves the root itself selected; case doesn't count.
    if (lowerFolder.Find(lowerRoot) != 0) continue;
    int indent = 1;
    for (int at = each.path.GetLength(), end = 0; (end = folder.Find(m_separator, at)) >= 0;
         at = end + 1) {
      Add(folder.Mid(at, end - at), folder.Left(end + 1), m_nFolderIcon, indent++, i);
      selected = static_cast<int>(m_entries.size()) - 1;
    }
  }
  SetCurSel(selected);
}

const CPathCombo::Entry* CPathCombo::GetSelected() const {
  const int selected = GetCurSel();
  return selected >= 0 && selected < static_cast<int>(m_entries.size())
             ? &m_entries[static_cast<std::size_t>(selected)]
             : nullptr;
}

int CPathCombo::GetSelectedRoot() const {
  const Entry* const entry = GetSelected();
  return entry ? entry->root : -1;
}

CString CPathCombo::GetSelectedPath() const {
  const Entry* const entry = GetSelected();
  return entry ? entry->path : CString();
}
