// Choosing one of the icons in a file.
#pragma once

#include <vector>

#include "suite/skinframe/skinframe.h"

class CChangeIconDlg : public CEDialog {
 public:
  CChangeIconDlg(const CString& file, int index, CWnd* owner);
  ~CChangeIconDlg() override { FreeIcons(); }
  const CString& GetFile() const { return m_strFile; }
  int GetIndex() const { return m_nIndex; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;  // Enter shows the icons of the file that was typed
  void OnDrawItem(int id, LPDRAWITEMSTRUCT item) override;
  void OnMeasureItem(int id, LPMEASUREITEMSTRUCT item) override;
  void OnLeaveFile();
  void OnBrowse();
  void OnChosen();
  DECLARE_MESSAGE_MAP()

 private:
  void Fill(BOOL useOwnIcons);
  void FreeIcons();
  CListBox& GetList();

  CString m_strFile;
  int m_nIndex;
  std::vector<HICON> m_icons;
};
