// Tells what is being compacted. It closes by itself at the end, and not before.
#pragma once

#include "suite/skinframe/skinframe.h"

class CCompactProgressDlg : public CEDialog {
 public:
  explicit CCompactProgressDlg(CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override {}
  void OnCancel() override {}
  LRESULT OnUpdateText(WPARAM textID, LPARAM lParam);
  LRESULT OnDone(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()
};
