// The thread of the Outrider pane, and its page.
#pragma once

#include "suite/webpane/view/hosted_pane.h"

// From the page to its place in the side bar
inline constexpr UINT messagePaneReady = WM_USER + 1;   // wParam: its window
inline constexpr UINT messageRaisePopup = WM_USER + 2;  // the window that the page opened before

struct OutriderMessages {
  static UINT connectRequest;    // posted; wParam: the window that asks
  static UINT browserToURL;      // sent; wParam: the address
  static UINT reinitializeView;  // posted to the page
  static UINT stopBrowsingView;  // posted to the page
  static void Register();
};

// Its links open in browser windows of the shell's own thread.
class CInnerChannelsView : public CRedirectedHtmlView {
  DECLARE_DYNCREATE(CInnerChannelsView)
 public:
  CInnerChannelsView();
  BOOL PreTranslateMessage(MSG* message) override;

 protected:
  Place PlaceFor(IDispatch* frame, CString& address) override;
  void OpenOutside(const CString& address, Place place) override;
  void OnStaysInPane() override;
  void OnNewWindow2(IDispatch** control, BOOL* cancel) override;
  void PostNcDestroy() override {}  // its thread owns it
  LRESULT OnReinitializeView(WPARAM, LPARAM);
  LRESULT OnStopBrowsingView(WPARAM, LPARAM);
  void OnHelp();
  DECLARE_MESSAGE_MAP()

 private:
  HACCEL m_hAccelerators;
};

// Ends with WM_QUIT and deletes itself.
class CChannelsThread : public CWinThread {
 public:
  explicit CChannelsThread(HWND container) : m_container(container) {}

 protected:
  BOOL InitInstance() override;
  int ExitInstance() override;

 private:
  CInnerChannelsView m_pane;
  HWND m_container;
};
