// The window of one message: a header pane, the message itself and a strip with attachments.
#pragma once

#include "suite/postview/attach/attach_ctrl.h"
#include "suite/postview/message/mail_header.h"
#include "suite/skinframe/frames/tool_bar_child.h"

// The frames for reading and for writing derive from it and tell which message they show. The frame
// manager lists them while they are open.
class CMailMessageFrame : public CToolBarMDIChildWnd {
  DECLARE_DYNAMIC(CMailMessageFrame)
 public:
  static constexpr DWORD none = 0xFFFFFFFF;  // no folder, no message

  DWORD GetFolderID() const { return m_dwFolderID; }
  DWORD GetMessageID() const { return m_dwMessageID; }
  // Whether its window is this one.
  virtual BOOL Shows(DWORD folder, DWORD message) const {
    return m_dwFolderID == folder && m_dwMessageID == message;
  }
  void ShowAttachments(BOOL show);
  void SetDeleteOnClose(BOOL deleteOnClose) { m_bDeleteOnClose = deleteOnClose; }

  virtual BOOL CloseFrame();  // FALSE: the person wants to keep it open
  // To the header or the attachments, if the person was there before the window was left. False:
  // the body has its turn.
  bool ReturnFocus();

 protected:
  CMailMessageFrame() { m_strHelpFile = "MAILBOX.HLP"; }
  ~CMailMessageFrame() override = default;

  // The header's window is made later, in OnCreateClient; until then it can be configured.
  virtual std::unique_ptr<CMailHeader> CreateHeader() { return std::make_unique<CMailHeader>(); }
  virtual void LayoutPanes(const RECT& area);
  void LayOut();  // all panes, in the frame's present size
  // Tab leads from the header to the body, Shift+Tab from there to the attachments and back.
  virtual void FocusBody() = 0;
  LRESULT OnPointedAtLink(WPARAM wParam, LPARAM link);
  LRESULT OnFocusBody(WPARAM backwards, LPARAM lParam);
  LRESULT OnFocusHeader(WPARAM backwards, LPARAM lParam);
  LRESULT OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam);
  int OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) override;

  BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) override;
  BOOL OnCreateClient(LPCREATESTRUCT description, CCreateContext* context) override;
  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  void OnSize(UINT type, int width, int height) override;
  void OnGetMinMaxInfo(MINMAXINFO* limits) override;
  DECLARE_MESSAGE_MAP()

  std::unique_ptr<CMailHeader> m_pHeader;
  CWnd* m_pView = nullptr;  // a child of this frame
  DWORD m_dwFolderID = none;
  DWORD m_dwMessageID = none;
  CAttachCtrl m_attachments;
  int m_nHeaderHeight = 0;

 private:
  BOOL m_bCreated = FALSE;
  BOOL m_bAttachmentsShown = FALSE;
  BOOL m_bDeleteOnClose = FALSE;
  HWND m_hFocus;  // outside the body
};
