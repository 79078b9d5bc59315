// A menu that looks like a tool bar. Its buttons open the popups of the frame's main menu, which
// exists as data only; while an MDI child is maximised the bar holds its buttons too.
#pragma once

#include <memory>

#include "platform/windows/toolkit/buttons.h"
#include "platform/windows/toolkit/control_bar.h"

class SECWorkbook;

// The picture sizes that the tool bars of a frame share.
class SECToolBarManager {
 public:
  CSize GetImageSize() const { return m_bLarge ? m_szLarge : m_szSmall; }
  BOOL m_bLarge = FALSE;
  CSize m_szLarge{24, 24};
  CSize m_szSmall{16, 15};
};

class SECCustomToolBar : public SECControlBar {
  DECLARE_DYNCREATE(SECCustomToolBar)
 public:
  explicit SECCustomToolBar(SECToolBarManager* manager = nullptr);
  ~SECCustomToolBar() override;

  using SECControlBar::Create;
  BOOL Create(CWnd* parent, DWORD style, UINT id, LPCSTR title = nullptr);
  // Makes the buttons anew. The texts in the map must live as long as the map is used.
  virtual BOOL SetButtonMap(const SECButtonMapEntry* map);
  int GetBtnCount() const { return static_cast<int>(m_buttons.size()); }
  SECStdBtn* GetBtn(int index) const { return m_buttons[static_cast<std::size_t>(index)].get(); }
  int GetBtnIndex(CPoint point) const;  // -1: none
  // The bar owns the button; -1: at the end.
  void AddBtn(std::unique_ptr<SECStdBtn> button, int index = -1);
  std::unique_ptr<SECStdBtn> TakeBtn(const SECStdBtn* button);

  // Places the buttons; the size that the bar needs.
  virtual CSize CalcLayout(int length, DWORD mode);
  virtual void RecalcLayout(BOOL resize);
  CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
  CSize CalcDynamicLayout(int length, DWORD mode) override;

  // Metrics of the buttons
  virtual int GetImageWidth() const { return m_pManager->GetImageSize().cx; }
  virtual int GetImageHeight() const { return m_pManager->GetImageSize().cy; }
  virtual int GetButtonWidth() const { return GetImageWidth() + 7; }
  virtual int GetButtonHeight() const { return GetImageHeight() + 7; }
  virtual int GetRowHeight() const { return GetButtonHeight(); }

 protected:
  void DoPaint(CDC* context) override;
  BOOL IsDragArea(CPoint client) const override;
  void OnLButtonDown(UINT keys, CPoint point) override;
  void OnLButtonDblClk(UINT keys, CPoint point) override;
  void OnLButtonUp(UINT keys, CPoint point) override;
  void OnMouseMove(UINT keys, CPoint point) override;
  void OnMouseLeave() override;
  void OnCaptureChanged(CWnd* window) override;
  DECLARE_MESSAGE_MAP()

  void SetHot(int index);  // -1: none

  std::vector<std::unique_ptr<SECStdBtn>> m_buttons;
  SECToolBarManager* m_pManager;

 private:
  SECToolBarManager ownManager_;
  SECStdBtn* pressed_ = nullptr;
};

class SECMenuBar : public SECCustomToolBar {
  DECLARE_DYNCREATE(SECMenuBar)
 public:
  using SECCustomToolBar::SECCustomToolBar;

  HMENU GetMainMenu() const;  // the frame's
  // Opens popups until a command was chosen or the menu is left; arrows lead from one to the next.
  void OpenMenu(int button, bool byKeyboard = false);
  // 0: no letter was pressed, and the person chooses a button first.
  BOOL OpenMenuByKey(char key);
  // What the open menu shows as chosen; arrow keys leave it only from its own level.
  void NoteSelection(UINT flags, HMENU menu);
  BOOL IsMenuOpen() const { return m_nCurrentItem >= 0; }

  int m_nCurrentItem = -1;  // the button whose popup is open
  std::vector<SECButtonMapEntry> m_map;
  CStringArray texts_;  // of the map's entries
  std::map<UINT, DWORD> m_menuBits;

 private:
  static LRESULT CALLBACK FollowMenu(int code, WPARAM wParam, LPARAM lParam);
  bool Leaves(const MSG& message);
  void Popup(int button);
  int FindButton(char letter) const;  // 0: the first; -1: there is none
  int NextButton(int button, int step) const;
  // Keys lead from the first button to the others. -1: the person has left the bar.
  int ChooseButton();
  bool Chooses(const MSG& message, int& chosen);
  bool ChoosesByKey(int key, int& chosen) const;

  int m_nNextItem = -1;
  HMENU open_;
  HMENU m_selectedMenu;
  bool selectedPopup_ = false;
};

class SECMDIMenuBar : public SECMenuBar {
  DECLARE_DYNCREATE(SECMDIMenuBar)
 public:
  using SECMenuBar::SECMenuBar;

  virtual void AddCaptionBtns();  // a child became maximised
  virtual void RemoveCaptionBtns();
  void UpdateCaptionBtns();  // adds or removes them as the children are
  CWnd* GetMaximizedChild() const;
  BOOL SetButtonMap(const SECButtonMapEntry* map) override;
  CSize CalcLayout(int length, DWORD mode) override;
  void OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) override;

 protected:
  void OnSize(UINT type, int width, int height) override;
  // Puts both into the bar. They are made of these classes at first and kept from then on.
  void ShowCaptionBtns(CRuntimeClass* group, CRuntimeClass* systemMenu);
  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  DECLARE_MESSAGE_MAP()

  SECStdBtn* m_pCaptionBtns = nullptr;
  SECStdBtn* m_pSysMenuBtn = nullptr;
  BOOL m_bCaptionBtns = FALSE;

 private:
  std::unique_ptr<SECStdBtn> spareCaption_;  // while they are not in the bar
  std::unique_ptr<SECStdBtn> spareSysMenu_;
};
