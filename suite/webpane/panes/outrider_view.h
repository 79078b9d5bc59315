// The Outrider pane.
#pragma once

#include "suite/webpane/view/hosted_pane.h"

class CChannelsThread;

// The place of the pane in the side bar. The page itself lives on a thread of its own, so that one
// that hangs never holds up the shell. Nothing here waits for that thread, but for its end.
class CChannelsView : public CWnd {
  DECLARE_DYNCREATE(CChannelsView)
 public:
  using CWnd::Create;
  BOOL Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
              CCreateContext* context = nullptr) override;

  void ReloadPane();
  void StopBrowsing();
  void ActivateApp();

 protected:
  CChannelsView();
  void PostNcDestroy() override { delete this; }
  void OnSize(UINT type, int width, int height) override;
  void OnDestroy() override;
  void OnSetFocus(CWnd* before) override;
  LRESULT OnConnectRequest(WPARAM window, LPARAM);
  LRESULT OnBrowserToURL(WPARAM address, LPARAM);
  LRESULT OnRaisePopup(WPARAM, LPARAM);
  LRESULT OnPaneReady(WPARAM pane, LPARAM);
  DECLARE_MESSAGE_MAP()

 private:
  CChannelsThread* m_pThread = nullptr;  // ends itself
  HWND m_pane;                           // null until the thread has made it
};
