// The suite's shell in small: it loads the browser and calls it in the shell's order.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/windows/manager/test.h"
#include "suite/basekit/basekit.h"
#include "suite/browser/component.h"
#include "suite/profilestore/profilestore.h"
#include "suite/skinframe/skinframe.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/webpane.h"
#include "suite/webprefs/browser.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/support/pictures.h"

class ShellFrame : public CBaseMDIFrameWnd {
  DECLARE_DYNCREATE(ShellFrame)
 public:
  void RebuildMenuBar() override { menuBar.SetDynamicMenuInfo(500, *GetMainMenu()); }

  CDynamicMDIMenuBar menuBar;
  CTabbedControlBar sideBar;
  std::vector<HWND> connectRequests;

 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  LRESULT OnConnectRequest(WPARAM window, LPARAM);
  LRESULT OnNewBrowserWindow(WPARAM stream, LPARAM address);
  DECLARE_MESSAGE_MAP()
};

// One browser window as a person sees it.
class BrowserWindow {
 public:
  explicit BrowserWindow(CBaseMDIChildWnd* frame) : frame_(frame) {}
  CBaseMDIChildWnd& frame() const { return *frame_; }
  explicit operator bool() const { return frame_ != nullptr; }

  std::string title() const;
  std::string address() const;
  std::string status() const;
  bool isLocked() const;
  int progress() const;
  bool isEnabled(UINT tool) const;
  bool isPressed(UINT tool) const;
  CWnd* page() const;  // the control
  CToolBar& tools() const;
  HWND addressField() const;
  std::vector<std::string> addressList() const;

 private:
  CComboBoxEx& addressBox() const;

  CBaseMDIChildWnd* frame_;
};

class BrowserShell : public CWinApp {
 public:
  static constexpr char folder[] = "C:\\Quorvanta";  // of the installation
  static constexpr char profileName[] = "ada@quorvanta.test";

  // Writes the settings of the profile, before anything is loaded.
  explicit BrowserShell(const std::string& homePage = {}, const char* theme = "SK001.DLL");
  ~BrowserShell() override;

  void start(bool connected = true, int width = 780, int height = 560);
  ShellFrame& frame() { return *dynamic_cast<ShellFrame*>(m_pMainWnd); }
  BrowserWindow active();  // the window in front
  int windowCount();

  // Opens a window and waits until its page is there.
  BrowserWindow open(const std::string& address);
  // Types into the address field of the window in front, as a person does.
  void typeAddress(const std::string& text);
  void idle();
  testing::AssertionResult idleUntil(const std::function<bool()>& condition);
  void command(UINT id) { frame().SendMessage(WM_COMMAND, id); }

  template <class Function>
  Function* entry(const char* name) const {
    return reinterpret_cast<Function*>(GetProcAddress(component_, name));
  }

 private:
  HMODULE component_;
  bool started_ = false;
};

std::vector<std::string> menuTexts(HMENU menu);
// "View": the popup of the shell's menu.
HMENU popupOf(ShellFrame& frame, const std::string& name);
