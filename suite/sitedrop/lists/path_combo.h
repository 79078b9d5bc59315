// Where a list stands: the drives or sites, and the way from one of them to the current folder.
#pragma once

#include <vector>

#include "platform/windows/framework/framework.h"

class CPathCombo : public CComboBoxEx {
 public:
  struct Root {
    CString text;
    CString path;  // with a separator at its end
    int icon = 0;
  };

  void Initialize(HIMAGELIST icons, int folderIcon, char separator);
  void SetRoots(std::vector<Root> roots);
  int GetRootCount() const { return static_cast<int>(m_roots.size()); }
  // Selects the folder, with all folders on the way to it.
  void ShowFolder(int root, const CString& folder);
  int GetSelectedRoot() const;
  CString GetSelectedPath() const;  // empty without a selection

 private:
  struct Entry {
    CString path;
    int root;
  };
  void Add(const CString& text, const CString& path, int icon, int indent, int root);
  const Entry* GetSelected() const;

  std::vector<Root> m_roots;
  std::vector<Entry> m_entries;
  int m_nFolderIcon = 0;
  char m_separator = '\\';
};
