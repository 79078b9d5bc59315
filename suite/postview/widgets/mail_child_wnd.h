// What the mailbox and the windows of messages have in common: a tool bar whose look the person
// chooses in its menu.
#pragma once

#include <vector>

#include "suite/skinframe/skinframe.h"

struct TMailTool {
  UINT m_command;
  UINT m_label;
};

// Numbers of strips with a picture for each tool.
struct TToolPictures {
  UINT m_normal;
  UINT m_hot;
  UINT m_disabled;
};

class CMailChildWnd : public CBaseMDIChildWnd {
  DECLARE_DYNAMIC(CMailChildWnd)
 protected:
  CMailChildWnd() { m_strHelpFile = "MAILBOX.HLP"; }

  // For CreateToolBar of derived frames.
  BOOL CreateMailToolBar(const std::vector<TMailTool>& tools, const TToolPictures& large,
                         const TToolPictures& small);
  void ShowTool(UINT command, BOOL show);

  // In the program's menu; lent until the thread is idle. Null: this is the program's main window,
  // or its menu has no popup with such a text.
  CMenu* FindMainPopup(UINT textID) const;

  void OnContextMenu(CWnd* window, CPoint point) override;
  void OnTextLabels();
  void OnSmallToolBar() { SetSmallToolBar(TRUE); }
  void OnLargeToolBar() { SetSmallToolBar(FALSE); }
  void OnUpdateTextLabels(CCmdUI* item) { item->SetCheck(m_bTextLabels); }
  void OnUpdateSmallToolBar(CCmdUI* item) { item->SetCheck(m_bSmallToolBar); }
  void OnUpdateLargeToolBar(CCmdUI* item) { item->SetCheck(!m_bSmallToolBar); }
  DECLARE_MESSAGE_MAP()

 private:
  void SetSmallToolBar(BOOL small);
  void LoadToolPictures();
  void SizeTools();

  TToolPictures m_largePictures{};
  TToolPictures m_smallPictures{};
};
