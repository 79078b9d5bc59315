// The base of the toolbar's windows that show the buttons of one folder.
#pragma once

#include "suite/dockbar/links/link_folder.h"

class CABarButton;
class CABarWndRoot;

// Keeps a button for each link of its folder, in the same order, and does what they are clicked
// for. While the folder is empty, a text says what belongs there. The folder is the bar's.
class CWndBtnHolder : public CWnd {
 public:
  explicit CWndBtnHolder(CABarWndRoot& bar) : m_bar(bar) {}

  virtual void SetFolder(CABarLinkFolder* folder) { m_pFolder = folder; }
  CABarLinkFolder* GetFolder() const { return m_pFolder; }
  CABarWndRoot& GetBar() const { return m_bar; }
  // Also by the number of its button, from 4000 on.
  CABarLink* GetLink(int position) const;
  int GetLinkCount() const { return m_pFolder ? m_pFolder->Count() : 0; }
  int GetButtonCount() const { return static_cast<int>(m_buttons.size()); }
  CABarButton* GetButton(int position) const;
  CABarButton* FindButton(const CABarLink& link) const;

  // At the end for -1. FALSE: the folder is full, and the user knows.
  virtual BOOL AddButton(std::unique_ptr<CABarLink> link, int position = -1);
  virtual void RemoveButton(int position);
  bool MayRemove(int position) const;  // asks
  virtual void MoveButton(int from, int to);
  // The cell of a button; -1: behind the last one.
  virtual CRect GetButtonRect(int position) const;
  virtual CRect GetStaticRect() const;  // of the text in an empty bar
  virtual void Resize();                // for the links that there are now
  virtual void OpenLink(int position);

 protected:
  static constexpr UINT notifyClicked = 2038;

  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  BOOL OnToolTipNotify(UINT id, NMHDR* notice, LRESULT* result);
  void OnWinIniChange(LPCSTR section) override;
  void OnDestroy() override;
  LRESULT OnOpenLink(WPARAM position, LPARAM);
  DECLARE_MESSAGE_MAP()

  void MatchButtons();

  CABarWndRoot& m_bar;
  CABarLinkFolder* m_pFolder = nullptr;

 private:
  void ShowEmptyText();

  std::vector<CABarButton*> m_buttons;  // each is freed with its window
  CStatic m_wndEmptyText;
  CFont m_fontEmptyText;
};
