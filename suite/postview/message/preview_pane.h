// The pane of the MailBox window that shows the message which is selected in the list. Its frame
// decides when a message is shown or cleared.
#pragma once

#include "suite/postview/message/html_body_display.h"
#include "suite/postview/message/preview_header_bar.h"
#include "suite/postview/message/text_body_display.h"
#include "suite/skinframe/skinframe.h"

class CPreviewPane : public CBaseView {
  DECLARE_DYNCREATE(CPreviewPane)
 public:
  static constexpr UINT htmlDisplayID = 7027;
  static constexpr UINT textDisplayID = 7050;

  void ShowHeader(const CMessageInfo& message) { m_header.ShowHeader(message); }
  void ClearHeader() { m_header.ClearHeader(); }
  void ShowHtmlDisplay() { ShowDisplay(m_html, m_text); }
  void DisplayFile(const CString& path);

  // Of the body that shows; without one nothing can be done.
  void ShowLocked();
  void ShowBlank();
  void SetFocus();
  bool HasFocus();
  // A frame around the pane, which else doesn't show that keys go there.
  void ShowFocusMark(BOOL show);
  bool CanCut() { return m_pDisplay && m_pDisplay->CanCut(); }
  void Cut();
  BOOL CanCopy() { return m_pDisplay && m_pDisplay->CanCopy(); }
  void Copy();
  bool CanPaste() { return m_pDisplay && m_pDisplay->CanPaste(); }
  void Paste();
  bool CanSelectAll() { return m_pDisplay && m_pDisplay->CanSelectAll(); }
  void SelectAll();
  bool CanFind() { return m_pDisplay && m_pDisplay->CanFind(); }
  void Find();
  bool PageDown() { return m_pDisplay && m_pDisplay->PageDown(); }
  bool PageUp() { return m_pDisplay && m_pDisplay->PageUp(); }

  void SaveAllAttachments() { m_header.SaveAllAttachments(); }
  int GetAttachmentCount() const { return m_header.GetAttachmentCount(); }

 protected:
  CPreviewPane();

  int OnCreate(LPCREATESTRUCT description) override;
  void OnSize(UINT kind, int width, int height) override;
  BOOL OnEraseBkgnd(CDC* context) override;
  DECLARE_MESSAGE_MAP()

 private:
  void ShowDisplay(CBodyDisplay& chosen, CBodyDisplay& other);

  CPreviewPaneHeaderBar m_header;
  CHTMLBodyDisplay m_html;
  CRichEditBodyDisplay m_text;
  CBodyDisplay* m_pDisplay = nullptr;  // the one that shows
  BOOL m_bFocusMark = FALSE;
};
