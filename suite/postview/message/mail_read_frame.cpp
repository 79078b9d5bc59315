#include "suite/postview/message/mail_read_frame.h"

#include "suite/mfcplus/text_menu.h"
#include "suite/postview/address/offer_to_address_book.h"
#include "suite/postview/dialogs/repeated_question.h"
#include "suite/postview/filters/filter_editor_dialog.h"
#include "suite/postview/message/mail_read_doc.h"
#include "suite/postview/message/mail_read_view.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/message/message_source_dialog.h"
#include "suite/postview/message/save_message.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/module/mail_message_frame_mgr.h"
#include "suite/postview/print/print_queue.h"
#include "suite/postview/widgets/app_message_box.h"
#include "suite/postview/widgets/main_menu.h"
#include "suite/postview/widgets/picture_ids.h"

IMPLEMENT_DYNCREATE(CMailReadFrame, CMailMessageFrame)

BEGIN_MESSAGE_MAP(CMailReadFrame, CMailMessageFrame)
ON_WM_DESTROY()
ON_MESSAGE(WM_HEADER_LAYOUT, &CMailReadFrame::OnHeaderLayout)
ON_COMMAND(ID_MESSAGE_REPLY, &CMailReadFrame::OnReply)
ON_UPDATE_COMMAND_UI(ID_MESSAGE_REPLY, &CMailReadFrame::OnUpdateAlways)
ON_COMMAND(ID_MESSAGE_REPLY_ALL, &CMailReadFrame::OnReplyAll)
ON_UPDATE_COMMAND_UI(ID_MESSAGE_REPLY_ALL, &CMailReadFrame::OnUpdateAlways)
ON_COMMAND(ID_MESSAGE_FORWARD, &CMailReadFrame::OnForward)
ON_COMMAND(ID_MESSAGE_DELETE, &CMailReadFrame::OnDelete)
ON_COMMAND(ID_MESSAGE_JUNK, &CMailReadFrame::OnJunk)
ON_UPDATE_COMMAND_UI(ID_MESSAGE_JUNK, &CMailReadFrame::OnUpdateJunk)
ON_COMMAND(ID_MAIL_UNJUNK, &CMailReadFrame::OnUnjunk)
ON_UPDATE_COMMAND_UI(ID_MAIL_UNJUNK, &CMailReadFrame::OnUpdateUnjunk)
ON_COMMAND(ID_ADD_SENDERS, &CMailReadFrame::OnAddSender)
ON_UPDATE_COMMAND_UI(ID_ADD_SENDERS, &CMailReadFrame::OnUpdateAlways)
ON_COMMAND(ID_MESSAGE_EDIT_FILTERS, &CMailReadFrame::OnEditFilters)
ON_COMMAND(ID_MESSAGE_VIEW_SOURCE, &CMailReadFrame::OnViewSource)
ON_COMMAND(ID_FILE_SAVE_AS, &CMailReadFrame::OnSaveAs)
ON_UPDATE_COMMAND_UI(ID_FILE_SAVE_AS, &CMailReadFrame::OnUpdateAlways)
ON_COMMAND(ID_FILE_PRINT, &CMailReadFrame::OnPrint)
ON_UPDATE_COMMAND_UI(ID_FILE_PRINT, &CMailReadFrame::OnUpdateAlways)
ON_COMMAND(ID_SAVE_ATTACHMENTS, &CMailReadFrame::OnSaveAttachments)
ON_UPDATE_COMMAND_UI(ID_SAVE_ATTACHMENTS, &CMailReadFrame::OnUpdateSaveAttachments)
ON_COMMAND(ID_EDIT_CUT, &CMailReadFrame::OnCut)
ON_UPDATE_COMMAND_UI(ID_EDIT_CUT, &CMailReadFrame::OnUpdateCut)
ON_COMMAND(ID_EDIT_COPY, &CMailReadFrame::OnCopy)
ON_UPDATE_COMMAND_UI(ID_EDIT_COPY, &CMailReadFrame::OnUpdateCopy)
ON_COMMAND(ID_EDIT_PASTE, &CMailReadFrame::OnPaste)
ON_UPDATE_COMMAND_UI(ID_EDIT_PASTE, &CMailReadFrame::OnUpdatePaste)
ON_COMMAND(ID_EDIT_SELECT_ALL, &CMailReadFrame::OnSelectAll)
ON_UPDATE_COMMAND_UI(ID_EDIT_SELECT_ALL, &CMailReadFrame::OnUpdateSelectAll)
ON_COMMAND(ID_EDIT_FIND, &CMailReadFrame::OnFind)
ON_UPDATE_COMMAND_UI(ID_EDIT_FIND, &CMailReadFrame::OnUpdateAlways)
END_MESSAGE_MAP()

// ---- The window --------------------------------------------------------------------------------

BOOL CMailReadFrame::OnCreateClient(LPCREATESTRUCT description, CCreateContext* context) {
  const auto* const document = static_cast<CMailReadDoc*>(context->m_pCurrentDoc);
  const CMessageInfo* const message = document->GetMessageInfo();
  THeaderLayout layout;
  layout.m_bCc = message && !message->m_lstCc.IsEmpty();
  layout.m_bBcc = message && !message->m_lstBcc.IsEmpty();
  m_pHeader->Configure(layout);
  m_dwFolderID = document->GetFolderID();
  m_dwMessageID = document->GetMessageID();
  const CWaitCursor wait;
  m_use.Open(m_dwFolderID, m_dwMessageID);
  if (!CMailMessageFrame::OnCreateClient(description, context)) return FALSE;
  m_attachments.SetReadOnly(TRUE);
  m_pHeader->SetMessageInfo(message);
  CAttachmentList attachments;
  GetMessageMgr().GetAttachmentsInMessage(m_dwFolderID, m_dwMessageID, attachments);
  m_attachments.AddAttachments(attachments);
  ShowAttachments(m_attachments.GetCount() > 0);
  return TRUE;
}

BOOL CMailReadFrame::CreateToolBar(LPCREATESTRUCT) {
  const BOOL made = CreateTools(
      {{ID_MESSAGE_REPLY, IDS_TOOL_REPLY},
       {ID_MESSAGE_REPLY_ALL, IDS_TOOL_REPLY_ALL},
       {ID_MESSAGE_FORWARD, IDS_TOOL_FORWARD},
       {ID_FILE_SAVE_AS, IDS_TOOL_SAVE},
       {ID_MESSAGE_DELETE, IDS_TOOL_DELETE},
       {ID_MESSAGE_JUNK, IDS_TOOL_JUNK},
       {ID_MAIL_UNJUNK, IDS_TOOL_UNJUNK},
       {ID_FILE_PRINT, IDS_TOOL_PRINT},
       {ID_ADD_SENDERS, IDS_TOOL_ADD_SENDER},
       {ID_MESSAGE_EDIT_FILTERS, IDS_TOOL_FILTER}},
      {GetReadButtonsBitmapID(), GetReadButtonsHotBitmapID(), GetReadButtonsDisabledBitmapID()},
      {GetReadSmallButtonsBitmapID(), GetReadSmallButtonsHotBitmapID(),
       GetReadSmallButtonsDisabledBitmapID()});
  const BOOL isJunk = m_dwFolderID == GetMailFolderTree().GetSpamFolderID();
  ShowTool(isJunk ? ID_MESSAGE_JUNK : ID_MAIL_UNJUNK, FALSE);
  return made;
}

// "Save Attachments" stands in the program's menu while the window is active.
BOOL CMailReadFrame::ModifyMDISpecificMenu(BOOL activate) {
  CMenu* const file = findMainPopup(*this, IDS_MENU_FILE);
  if (!file) return TRUE;
  if (activate && !m_bSaveItemInserted) {
    CEMenu items;
    items.Attach(file->m_hMenu);
    const int place = items.FindMenuItemPos(ID_FILE_SAVE_AS);
    items.Detach();
    m_bSaveItemInserted =
        place >= 0 &&
        file->InsertMenu(static_cast<UINT>(place) + 1, MF_BYPOSITION | MF_STRING,
                         ID_SAVE_ATTACHMENTS, CString(MAKEINTRESOURCE(IDS_SAVE_ATTACHMENTS)));
  } else if (!activate && m_bSaveItemInserted) {
    file->DeleteMenu(ID_SAVE_ATTACHMENTS, MF_BYCOMMAND);
    m_bSaveItemInserted = FALSE;
  }
  return TRUE;
}

BOOL CMailReadFrame::PreTranslateMessage(MSG* message) {
  if (!m_hKeys) m_hKeys = LoadAccelerators(getMailModule(), MAKEINTRESOURCE(IDR_READ_MENU));
  if (message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST && m_hKeys &&
      TranslateAccelerator(m_hWnd, m_hKeys, message))
    return TRUE;
  return CMailMessageFrame::PreTranslateMessage(message);
}

// What belongs to the message goes before it is closed.
void CMailReadFrame::OnDestroy() {
  m_attachments.RemoveAll();
  GetMailFrameMgr().RemoveFrame(this);
  m_use.Close();
  CMailMessageFrame::OnDestroy();
}

LRESULT CMailReadFrame::OnHeaderLayout(WPARAM, LPARAM height) {
  if (m_nHeaderHeight == height) return 0;
  m_nHeaderHeight = static_cast<int>(height);
  LayOut();
  return 0;
}

void CMailReadFrame::FocusBody() {
  if (CMailReadView* const view = GetReadView()) view->GetDisplay().SetFocus();
}

CMailReadView* CMailReadFrame::GetReadView() const { return dynamic_cast<CMailReadView*>(m_pView); }

const CMessageInfo* CMailReadFrame::GetInfo() const {
  const CMailReadView* const view = GetReadView();
  const auto* const document = view ? static_cast<CMailReadDoc*>(view->GetDocument()) : nullptr;
  return document ? document->GetMessageInfo() : nullptr;
}

// ---- Answering ---------------------------------------------------------------------------------

void CMailReadFrame::Answer(EMailAnswer kind) {
  GetMailFrameMgr().OpenAnswer(m_dwFolderID, m_dwMessageID, kind);
}

// ---- Filing ------------------------------------------------------------------------------------

void CMailReadFrame::OnDelete() {
  if (GetMessageMgr().MessageDeletionWillBePermanent(m_dwFolderID) &&
      AppMessageBox(this, IDS_DELETE_FOR_GOOD, MB_YESNO | MB_ICONQUESTION) != IDYES)
    return;
  if (GetMessageMgr().DeleteMessage(m_dwFolderID, m_dwMessageID)) PostMessage(WM_CLOSE);
}

void CMailReadFrame::OnJunk() {
  if (confirmJunk(this, IDS_JUNK_SELECTED) &&
      GetMessageMgr().JunkMessage(m_dwFolderID, m_dwMessageID))
    PostMessage(WM_CLOSE);
}
void CMailReadFrame::OnUnjunk() {
  if (confirmJunk(this, IDS_UNJUNK_SELECTED) &&
      GetMessageMgr().UnjunkMessage(m_dwFolderID, GetMailFolderTree().GetInboxFolderID(),
                                    m_dwMessageID))
    PostMessage(WM_CLOSE);
}
void CMailReadFrame::OnUpdateJunk(CCmdUI* item) {
  const CMessageInfo* const message = GetInfo();
  item->Enable(message && message->m_eType == messageReceived &&
               GetMessageMgr().CanJunkMessagesInFolder(m_dwFolderID));
}
void CMailReadFrame::OnUpdateUnjunk(CCmdUI* item) {
  item->Enable(!GetMessageMgr().CanJunkMessagesInFolder(m_dwFolderID));
}

void CMailReadFrame::OnAddSender() {
  const CMessageInfo* const message = GetInfo();
  if (message && message->m_pFrom) offerToAddressBook({*message->m_pFrom});
}

void CMailReadFrame::OnEditFilters() { editFilters(this); }

// ---- Elsewhere ---------------------------------------------------------------------------------

void CMailReadFrame::OnSaveAs() { saveMessageAs(m_dwFolderID, m_dwMessageID, this); }
void CMailReadFrame::OnPrint() { QueuePrintJob(m_dwFolderID, m_dwMessageID); }
void CMailReadFrame::OnViewSource() {
  CViewMessageSourceDlg(GetMessageMgr().GetCompleteMessageSourceFile(m_dwFolderID, m_dwMessageID),
                        this)
      .DoModal();
}

// ---- Clipboard: of the body or the header, whichever has the focus -----------------------------

bool CMailReadFrame::BodyHasFocus() const {
  CMailReadView* const view = GetReadView();
  return view && view->GetDisplay().HasFocus();
}

void CMailReadFrame::OnUpdateCut(CCmdUI* item) {
  item->Enable(!BodyHasFocus() && m_pHeader->CanCut());
}
void CMailReadFrame::OnCut() {
  if (!BodyHasFocus()) m_pHeader->Cut();
}
void CMailReadFrame::OnUpdateCopy(CCmdUI* item) {
  item->Enable(BodyHasFocus() ? GetReadView()->GetDisplay().CanCopy() : m_pHeader->CanCopy());
}
void CMailReadFrame::OnCopy() {
  BodyHasFocus() ? GetReadView()->GetDisplay().Copy() : m_pHeader->Copy();
}
void CMailReadFrame::OnUpdatePaste(CCmdUI* item) {
  item->Enable(!BodyHasFocus() && m_pHeader->CanPaste());
}
void CMailReadFrame::OnPaste() {
  if (!BodyHasFocus()) m_pHeader->Paste();
}
void CMailReadFrame::OnUpdateSelectAll(CCmdUI* item) {
  item->Enable(BodyHasFocus() || m_attachments.HasFocus() || m_pHeader->CanSelectAll());
}
void CMailReadFrame::OnSelectAll() {
  if (BodyHasFocus()) return GetReadView()->GetDisplay().SelectAll();
  m_attachments.HasFocus() ? m_attachments.SelectAll() : m_pHeader->SelectAll();
}
void CMailReadFrame::OnFind() {
  if (CMailReadView* const view = GetReadView()) view->GetDisplay().Find();
}
