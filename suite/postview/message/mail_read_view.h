#pragma once

#include "suite/postcore/messages/temp_file_creator.h"
#include "suite/postview/message/html_body_display.h"

// The body of a message in a window of its own. It is always shown as a page; plain text becomes
// one.
class CMailReadView : public CView, public CTempFileCreator {
  DECLARE_DYNCREATE(CMailReadView)
 public:
  static constexpr UINT displayID = 7008;

  CBodyDisplay& GetDisplay() { return m_display; }
  void ShowBody();  // also anew, after the settings were changed

 protected:
  CMailReadView() : m_display(this) {}

  void OnDraw(CDC*) override {}
  void OnInitialUpdate() override;
  int OnCreate(LPCREATESTRUCT description) override;
  void OnSize(UINT kind, int width, int height) override;
  void OnSetFocus(CWnd* before) override;
  BOOL OnEraseBkgnd(CDC* context) override;
  LRESULT OnFocusHeader(WPARAM backwards, LPARAM lParam);
  void OnCopy() { m_display.Copy(); }
  void OnSelectAll() { m_display.SelectAll(); }
  DECLARE_MESSAGE_MAP()

 private:
  CHTMLBodyDisplay m_display;
};
