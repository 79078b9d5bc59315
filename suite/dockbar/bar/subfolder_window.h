// The row of buttons that opens below a folder's button.
#pragma once

#include "suite/dockbar/bar/button_holder.h"

// Made hidden with the bar; shows one folder at a time, whose button blinks meanwhile.
class CABarWndSubfolder : public CWndBtnHolder {
 public:
  using CWndBtnHolder::CWndBtnHolder;
  bool Create();
  // Shows the folder's links, or hides them when they show already.
  void Toggle(CABarLinkFolder& folder);
  void Hide();
  CRect GetButtonRect(int position) const override;
  void Resize() override;

 protected:
  void OnKillFocus(CWnd* next) override;
  void OnTimer(UINT_PTR id) override;
  DECLARE_MESSAGE_MAP()

 private:
  CABarButton* GetFolderButton() const;
  void MarkFolder(int mark) const;

  int m_nColumns = 1;  // more than fit on the screen go into further rows
};
