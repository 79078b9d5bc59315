/*
 * Routes the commands of a reading window to what it shows. The three ways of answering share one
 * method and differ in the kind passed to it, while saving attachments goes straight to the
 * attachment list. The view gets the open message from its parent frame, so frame and view depend
 * on each other's type.
 */
#pragma once

#include "suite/postview/attach/message_use.h"
#include "suite/postview/module/mail_message_frame.h"
#include "suite/postview/module/mail_message_frame_mgr.h"

class CMailReadDoc;
class CMailReadView;

// The window in which a message is read. It keeps the message open.
class CMailReadFrame : public CMailMessageFrame {
  DECLARE_DYNCREATE(CMailReadFrame)
 public:
  // CMailReadView::ShowBody builds its page from this. The reference points into the frame and is
  // valid no longer than the frame is.
  const CMessageUse& GetMessageUse() const { return m_use; }

 protected:
  CMailReadFrame() = default;

  BOOL PreTranslateMessage(MSG* message) override;
  BOOL OnCreateClient(LPCREATESTRUCT description, CCreateContext* context) override;
  BOOL CreateToolBar(LPCREATESTRUCT description) override;
  BOOL ModifyMDISpecificMenu(BOOL activate) override;
  void OnDestroy() override;

  LRESULT OnHeaderLayout(WPARAM keepView, LPARAM height);
  void FocusBody() override;

  void OnReply() { Answer(answerToSender); }
  void OnReplyAll() { Answer(answerToAll); }
  void OnForward() { Answer(answerForward); }
  void OnDelete();
  void OnJunk();
  void OnUnjunk();
  void OnAddSender();
  void OnEditFilters();
  void OnViewSource();
  void OnSaveAs();
  void OnPrint();
  void OnSaveAttachments() { m_attachments.SaveAll(); }
  void OnCut();
  void OnCopy();
  void OnPaste();
  void OnSelectAll();
  void OnFind();
  // Enable has TRUE as its default, so the item is available whatever has the focus.
  void OnUpdateAlways(CCmdUI* item) { item->Enable(); }
  void OnUpdateJunk(CCmdUI* item);
  void OnUpdateUnjunk(CCmdUI* item);
  // With no attachments the item is greyed.
  void OnUpdateSaveAttachments(CCmdUI* item) { item->Enable(m_attachments.GetCount() > 0); }
  void OnUpdateCut(CCmdUI* item);
  void OnUpdateCopy(CCmdUI* item);
  void OnUpdatePaste(CCmdUI* item);
  void OnUpdateSelectAll(CCmdUI* item);
  DECLARE_MESSAGE_MAP()

 private:
  const CMessageInfo* GetInfo() const;
  CMailReadView* GetReadView() const;
  void Answer(EMailAnswer kind);
  bool BodyHasFocus() const;

  CMessageUse m_use;
  HACCEL m_hKeys;
  BOOL m_bSaveItemInserted = FALSE;  // "Save Attachments" in the program's menu
};
