// A small shell for tests: the program's frame with its menu bar, a tool bar, a side bar with tabs
// and a component that brings three kinds of documents.
#pragma once

#include <gtest/gtest.h>

#include "platform/windows/manager/test.h"
#include "suite/basekit/basekit.h"
#include "suite/profilestore/profilestore.h"
#include "suite/skinframe/skinframe.h"
#include "tests/suite/skinframe/notebook/notebook.h"
#include "tests/suite/skinframe/numbers.h"
#include "tests/support/pictures.h"

class ShellFrame : public CBaseMDIFrameWnd {
  DECLARE_DYNCREATE(ShellFrame)
 public:
  void RebuildMenuBar() override { menuBar.SetDynamicMenuInfo(IDR_SHELL, *GetMainMenu()); }

  CDynamicMDIMenuBar menuBar;
  CCustomReBar reBar;
  CCustomToolBar toolBar;
  CTabbedControlBar sideBar;
  int closed = 0;
  bool refusesClose = false;

 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  void OnClose() override;
  void OnOpenDocument(UINT kind);
  void OnOptions() {}
  DECLARE_MESSAGE_MAP()
};

class Shell : public CWinApp {
 public:
  Shell();
  ~Shell() override;

  ShellFrame& Open(CSize size = CSize(780, 560));
  CBaseDocument* OpenDocument(UINT kind);
  // What happens between two actions of a person.
  void Idle();
  bool IdleUntil(const std::function<bool()>& condition);  // false after ten seconds
  ShellFrame& Frame() { return *dynamic_cast<ShellFrame*>(m_pMainWnd); }

  template <class Function>
  Function Entry(const char* name) const {
    return reinterpret_cast<Function>(GetProcAddress(m_component, name));
  }
  std::string TakeEvents() const { return Entry<const char* (*)()>("TakeEvents")(); }

 private:
  HMODULE m_component;
};

inline CBaseMDIChildWnd& frameOf(CBaseDocument* document) {
  return *dynamic_cast<CBaseMDIChildWnd*>(document->GetActiveFrame());
}

inline std::vector<std::string> textsOf(HMENU menu) {
  std::vector<std::string> texts;
  for (int i = 0; i < GetMenuItemCount(menu); ++i) {
    char text[100] = "";
    GetMenuString(menu, static_cast<UINT>(i), text, sizeof text, MF_BYPOSITION);
    texts.emplace_back(text);
  }
  return texts;
}
