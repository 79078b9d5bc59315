#include "suite/postview/module/mail_message_frame_mgr.h"

#include "suite/postcore/text/text_conversion.h"
#include "suite/postview/message/mail_read_doc.h"
#include "suite/postview/message/mail_read_frame.h"
#include "suite/postview/message/mail_write_doc.h"
#include "suite/postview/message/mail_write_frame.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/module/mail_templates.h"
#include "suite/postview/module/mailto_url.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"
#include "suite/skinframe/shared_strings.h"

// --- Making a window ---

static bool wantsToGoOn(UINT warning) {
  return AppMessageBox(AfxGetMainWnd(), warning, MB_YESNO | MB_ICONINFORMATION) == IDYES;
}

// `bind` tells the new document which message it shows, before its window is made.
template <class Document, class Frame, class Bind>
static Frame* createMessageFrame(UINT kindID, Bind bind) {
  CBaseMultiDocTemplate* const kind = CBaseMultiDocTemplate::GetDocTemplate(kindID);
  if (!kind || !kind->CanOpenDocument()) return nullptr;
  if (CBaseMultiDocTemplate::IsLowOnSystemResources() && !wantsToGoOn(IDS_LOW_ON_RESOURCES))
    return nullptr;
  if (CBaseMultiDocTemplate::IsLowOnDiskSpace(10) && !wantsToGoOn(IDS_LOW_ON_DISK_SPACE))
    return nullptr;
  auto* const document = dynamic_cast<Document*>(kind->CreateNewDocument());
  if (!document) return nullptr;
  bind(*document);
  // Else it would go with the view of a window that can't be made.
  const BOOL deletes = std::exchange(document->m_bAutoDelete, FALSE);
  auto* const frame = dynamic_cast<Frame*>(kind->CreateNewFrame(document, nullptr));
  document->m_bAutoDelete = deletes;
  if (!frame) {
    delete document;
    return nullptr;
  }
  kind->InitialUpdateFrame(frame, document, TRUE);
  const auto* const main = dynamic_cast<const CBaseMDIFrameWnd*>(AfxGetMainWnd());
  if (main && main->IsChildrenMaximized())
    ::SendMessage(main->m_hWndMDIClient, WM_MDIMAXIMIZE, frame->m_hWnd.number(), 0);
  return frame;
}

static CMailReadFrame* CreateReadMessageFrame(const CMessageInfo& message) {
  return createMessageFrame<CMailReadDoc, CMailReadFrame>(
      IDR_READ_MAIL, [&message](CMailReadDoc& document) {
        document.SetMessage({message.m_dwFolderID, message.m_dwMessageID});
      });
}

static CMailWriteFrame* CreateWriteMessageFrame(DWORD folder, DWORD message, BOOL temporary,
                                                BOOL focusHeader) {
  return createMessageFrame<CMailWriteDoc, CMailWriteFrame>(
      IDR_WRITE_MAIL, [=](CMailWriteDoc& document) {
        document.SetMessage(folder, message, temporary, focusHeader);
      });
}

// --- The open ones ---

CMailMessageFrame* CMailMessageFrameMgr::FindFrame(DWORD folder, DWORD message) const {
  for (POSITION position = m_lstFrames.GetHeadPosition(); position;) {
    CMailMessageFrame* const frame = m_lstFrames.GetNext(position);
    if (frame->Shows(folder, message)) return frame;
  }
  return nullptr;
}

CMailMessageFrame* CMailMessageFrameMgr::OpenReadFrame(const CMessageInfo& message) {
  CMailMessageFrame* frame = FindFrame(message.m_dwFolderID, message.m_dwMessageID);
  if (frame) {
    frame->ActivateFrame(-1);
    return frame;
  }
  frame = CreateReadMessageFrame(message);
  if (frame) m_lstFrames.AddTail(frame);
  return frame;
}

bool CMailMessageFrameMgr::OpenComposeFrame(DWORD folder, DWORD message, BOOL temporary,
                                            BOOL focusHeader) {
  if (CMailMessageFrame* const open = FindFrame(folder, message)) {
    open->ActivateFrame(-1);
    return true;
  }
  CMailWriteFrame* const frame = CreateWriteMessageFrame(folder, message, temporary, focusHeader);
  if (frame) m_lstFrames.AddTail(frame);
  return frame != nullptr;
}

bool CMailMessageFrameMgr::OpenAnswer(DWORD folder, DWORD message, EMailAnswer kind) {
  if (!mayUseMail()) return false;
  CMessageMgr& messages = GetMessageMgr();
  const DWORD drafts = GetMailFolderTree().GetDraftsFolderID();
  DWORD draft = 0;
  bool isMade = false;
  {
    const CWaitCursor wait;
    isMade = kind == answerForward
                 ? messages.CreateEmptyForwardInFolder(folder, message, drafts, draft)
                 : messages.CreateEmptyReplyInFolder(folder, message, drafts, kind == answerToAll,
                                                     draft);
  }
  if (!isMade) {
    AppMessageBox(AfxGetMainWnd(), IDS_ANSWER_NOT_MADE, MB_OK | MB_ICONEXCLAMATION);
    return false;
  }
  messages.MarkMessage(folder, message, FALSE);
  return OpenComposeFrame(drafts, draft, TRUE, kind == answerForward);
}

static void addAddresses(const CString& text, CMailAddressList& list) {
  CStringList addresses;
  SplitList(text, ";", addresses);
  for (POSITION position = addresses.GetHeadPosition(); position;)
    list.Add({CString(), addresses.GetNext(position)});
}

CMailWriteFrame* CMailMessageFrameMgr::NewMessage(CString to, CString cc, CString subject,
                                                  CString text, CString html) {
  if (!mayUseMail()) return nullptr;  // before there is a draft
  const DWORD drafts = GetMailFolderTree().GetDraftsFolderID();
  DWORD message = 0;
  CMessageInfo header;
  addAddresses(to, header.m_lstTo);
  addAddresses(cc, header.m_lstCc);
  header.m_strSubject = subject;
  if (!GetMessageMgr().CreateDraftMessageInFolder(drafts, header, text, html, message))
    return nullptr;
  CMailWriteFrame* const frame = CreateWriteMessageFrame(drafts, message, TRUE, TRUE);
  if (!frame) return nullptr;
  m_lstFrames.AddTail(frame);
  // What is typed goes where something is missing, not into the address.
  if (!to.IsEmpty())
    subject.IsEmpty() ? frame->PostMessage(WM_FOCUS_HEADER, TRUE)
                      : frame->PostMessage(WM_FOCUS_BODY);
  CWnd* const main = AfxGetMainWnd();
  if (main && (frame->GetStyle() & WS_MAXIMIZE)) main->PostMessage(WM_NCPAINT);
  return frame;
}

static CString joinAddresses(const CStringList& addresses) {
  CString text;
  for (POSITION position = addresses.GetHeadPosition(); position;)
    text += (text.IsEmpty() ? "" : ";") + addresses.GetNext(position);
  return text;
}

bool CMailMessageFrameMgr::OpenMailto(const char* url) {
  TMailtoUrl mail;
  return ParseMailtoUrl(url, mail) &&
         NewMessage(decodeEscapes(joinAddresses(mail.m_lstTo)),
                    decodeEscapes(joinAddresses(mail.m_lstCc)), decodeEscapes(mail.m_strSubject),
                    decodeLines(mail.m_strBody), "") != nullptr;
}

void CMailMessageFrameMgr::RemoveFrame(CMailMessageFrame* frame) {
  while (const POSITION position = m_lstFrames.Find(frame)) m_lstFrames.RemoveAt(position);
}

void CMailMessageFrameMgr::KeepLetters() {
  for (POSITION position = m_lstFrames.GetHeadPosition(); position;)
    if (auto* const letter = dynamic_cast<CMailWriteFrame*>(m_lstFrames.GetNext(position)))
      letter->KeepLetter();
}

void CMailMessageFrameMgr::EnterProfile() {
  for (POSITION position = m_lstFrames.GetHeadPosition(); position;)
    if (auto* const letter = dynamic_cast<CMailWriteFrame*>(m_lstFrames.GetNext(position)))
      letter->EnterProfile();
}

// Each leaves the list while it closes.
std::vector<CMailMessageFrame*> CMailMessageFrameMgr::GetFrames() const {
  std::vector<CMailMessageFrame*> frames;
  for (POSITION position = m_lstFrames.GetHeadPosition(); position;)
    frames.push_back(m_lstFrames.GetNext(position));
  return frames;
}

bool CMailMessageFrameMgr::CanCloseAllFrames() {
  for (CMailMessageFrame* const frame : GetFrames())
    if (m_lstFrames.Find(frame) && !frame->CloseFrame()) return false;
  return true;
}

bool CMailMessageFrameMgr::CloseLettersAsDrafts() {
  bool isDone = true;
  for (CMailMessageFrame* const frame : GetFrames()) {
    auto* const letter = dynamic_cast<CMailWriteFrame*>(frame);
    if (letter && !(letter->KeepLetter() && letter->CloseFrame())) isDone = false;
  }
  return isDone;
}

bool CMailMessageFrameMgr::CloseMessageFrame(DWORD folder, DWORD message) {
  CMailMessageFrame* const frame = FindFrame(folder, message);
  return !frame || frame->CloseFrame();
}
