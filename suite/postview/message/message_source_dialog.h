#pragma once

#include "suite/postview/message/text_body_display.h"
#include "suite/skinframe/skinframe.h"

// A whole message as it came, with its headers.
class CViewMessageSourceDlg : public CEDialog {
 public:
  CViewMessageSourceDlg(const CString& file, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnSize(UINT kind, int width, int height) override;
  void OnCopy() { m_source.Copy(); }
  void OnSelectAll() { m_source.SelectAll(); }
  DECLARE_MESSAGE_MAP()

 private:
  const CString m_strFile;
  CRichEditBodyDisplay m_source;
  CRect m_margins;  // between the source and the dialog's edges
  BOOL m_bPlaced = FALSE;
};
