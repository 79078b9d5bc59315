// A window in which a page is written.
#pragma once

#include "platform/html/html.h"

class CEditorFrame : public CFrameWnd {
 public:
  CEditorFrame();

 protected:
  BOOL OnCreateClient(LPCREATESTRUCT, CCreateContext*) override;
  void RecalcLayout(BOOL notify = TRUE) override;
  // Typing belongs to the control, so the frame hands on the focus whenever it gets it, for
  // example when its window is activated.
  afx_msg void OnSetFocus(CWnd*) override { m_wndEditor.SetFocus(); }
  afx_msg void OnEditCommand(UINT command);
  afx_msg void OnUpdateEditCommand(CCmdUI* item);
  DECLARE_MESSAGE_MAP()

 private:
  CWnd m_wndEditor;
  CComPtr<IDHTMLEdit> m_pEditor;
};
