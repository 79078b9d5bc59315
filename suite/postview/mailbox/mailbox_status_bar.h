// The mailbox window's status bar: counts of messages, what a transfer does, and a button that
// cancels it or shows its results.
#pragma once

#include "suite/skinframe/skinframe.h"

class CMailboxStatusBar : public CCustomStatusBar {
 public:
  bool Create(CWnd* frame);

  void ShowCounts(const CString& text) { ShowText(0, text); }
  void ShowTransfer(const CString& text) { ShowLinkOrTransfer(m_strLink, text); }
  // Before the transfer, as long as the mouse is there.
  void ShowLink(const CString& address) { ShowLinkOrTransfer(address, CString(m_strTransfer)); }
  // At most one of them.
  void ShowButtons(BOOL cancel, BOOL results);

 protected:
  void OnSize(UINT type, int width, int height) override;
  // The counts are no place for what a menu item does.
  LRESULT OnSetText(WPARAM, LPARAM) { return TRUE; }
  DECLARE_MESSAGE_MAP()

 private:
  void ShowText(int pane, const CString& text);
  void ShowLinkOrTransfer(const CString& link, const CString& transfer);
  void PlaceButtons();

  CFont m_font;
  CString m_strLink;
  CString m_strTransfer;
  CButton m_cancel;
  CButton m_results;
};
