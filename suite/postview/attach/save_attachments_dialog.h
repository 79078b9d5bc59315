#pragma once

#include "suite/postview/attach/attachment_files.h"

// Saves several attachments into one folder, which is proposed again the next time.
class CSaveAttachmentsDlg : public CEDialog {
 public:
  // The attachments must live as long as the dialog.
  CSaveAttachmentsDlg(CChosenAttachments attachments, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnBrowse();
  void OnSelectAll();
  DECLARE_MESSAGE_MAP()

 private:
  bool GetFolder(CString& folder);
  void SaveSelected(const CString& folder);

  const CChosenAttachments m_attachments;
};
