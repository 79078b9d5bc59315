// The small window that tells what an installation is doing.
#pragma once

#include "suite/skinframe/skinframe.h"

// What a run of a script comes to when this window can't be made.
inline constexpr int noStatusWindow = 1;

// Made when it first has something to tell. Belongs to one installation.
class CStatusDlg : public CEDialog {
 public:
  explicit CStatusDlg(CWnd* parent);
  ~CStatusDlg() override;

  BOOL Create();  // not shown yet
  // With a title of the script the caption names it.
  void SetStatus(UINT textId, const char* title = nullptr);
  void Hide();
};
