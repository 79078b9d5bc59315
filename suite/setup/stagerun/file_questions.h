// What the copying asks: where a missing file is, and whether to replace a newer one.
#pragma once

#include "suite/skinframe/skinframe.h"

// Lets the user choose the folder of a file that isn't where it should be. IDOK or IDCANCEL.
class CLocateFileDlg : public CEDialog {
 public:
  CLocateFileDlg(CWnd* parent, const CString& text, const char* folder, const char* file,
                 const char* title);
  const CString& GetFolder() const { return m_strFolder; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnCancel() override;
  afx_msg void OnBrowse();
  DECLARE_MESSAGE_MAP()

 private:
  CString m_strText;
  CString m_strFolder;
  CString m_strFile;
  CString m_strTitle;
};

// Yes (6), Yes To All (8), No (7) or No To All (5).
class CReplaceFileDlg : public CEDialog {
 public:
  CReplaceFileDlg(CWnd* parent, const char* source, const char* target);

 protected:
  BOOL OnInitDialog() override;
  void OnCancel() override { EndDialog(IDNO); }
  afx_msg void OnButton(UINT id) { EndDialog(static_cast<int>(id)); }
  DECLARE_MESSAGE_MAP()

 private:
  void ShowFile(UINT nameId, UINT dateId, CString path);

  CString m_strSource;
  CString m_strTarget;
};
