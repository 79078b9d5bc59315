#include "suite/postview/module/mail_templates.h"

#include <map>

#include "suite/postview/mailbox/mailbox_doc.h"
#include "suite/postview/mailbox/mailbox_frame.h"
#include "suite/postview/message/mail_read_doc.h"
#include "suite/postview/message/mail_read_frame.h"
#include "suite/postview/message/mail_read_view.h"
#include "suite/postview/message/mail_write_doc.h"
#include "suite/postview/message/mail_write_frame.h"
#include "suite/postview/message/mail_write_view.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

IMPLEMENT_DYNAMIC(CpostviewTemplate, CBaseMultiDocTemplate)

BOOL CpostviewTemplate::CanOpenDocument() { return !GetMailProfile().GetRestrictEmail(); }

void addMailTemplates() {
  const struct {
    UINT id;
    CRuntimeClass *document, *frame, *view;
    UINT menu;
    BOOL several;
    const char* name;
  } kinds[] = {
      {IDR_MAILBOX, RUNTIME_CLASS(CMailboxDoc), RUNTIME_CLASS(CMailboxFrame),
       RUNTIME_CLASS(CMailboxView), IDR_MAILBOX_MENU, FALSE, "MAILBOX"},
      {IDR_READ_MAIL, RUNTIME_CLASS(CMailReadDoc), RUNTIME_CLASS(CMailReadFrame),
       RUNTIME_CLASS(CMailReadView), IDR_READ_MENU, TRUE, "MAILREAD"},
      {IDR_WRITE_MAIL, RUNTIME_CLASS(CMailWriteDoc), RUNTIME_CLASS(CMailWriteFrame),
       RUNTIME_CLASS(CMailWriteView), IDR_WRITE_MENU, TRUE, "MAILWRITE"},
  };
  for (const auto& kind : kinds) {
    auto* const added = new CpostviewTemplate(kind.id, kind.document, kind.frame, kind.view);
    added->SetInstanceHandle(getMailModule());
    added->SetMDISpecificMenuResourceID(kind.menu);
    added->SetOpenMultipleInstance(kind.several);
    added->SetDocumentTemplateName(kind.name);
    AfxGetApp()->AddDocTemplate(added);  // which owns it
  }
}

std::vector<CBaseMultiDocTemplate*> getMailTemplates() {
  std::vector<CBaseMultiDocTemplate*> templates;
  for (const UINT id : {IDR_READ_MAIL, IDR_WRITE_MAIL, IDR_MAILBOX})
    if (auto* const found = CBaseMultiDocTemplate::GetDocTemplate(id)) templates.push_back(found);
  return templates;
}

// --- The MailBox window ---

static bool ActivateOrOpenDocument(CBaseMultiDocTemplate* kind) {
  if (!kind) return false;
  CWnd* const main = AfxGetMainWnd();
  if (main) main->SetForegroundWindow();
  if (kind->GetOpenMultipleInstance() || kind->GetNumberOfDocumentsOpen() == 0)
    return kind->OpenDocumentFile(nullptr, TRUE) != nullptr;
  auto* const document = dynamic_cast<CBaseDocument*>(kind->GetFirstDocument());
  CFrameWnd* const frame = document ? document->GetActiveFrame() : nullptr;
  if (const auto* const program = dynamic_cast<const CMDIFrameWnd*>(main); program && frame)
    ::SendMessage(program->m_hWndMDIClient, WM_MDIACTIVATE, frame->m_hWnd.number(), 0);
  if (frame && frame->IsIconic()) frame->ShowWindow(SW_SHOWNORMAL);
  return true;
}

bool openMailboxWindow() {
  const EOpenProfileResult result = GetMailEngine().ProfileIsOpen();
  if (result == profileOpened)
    return ActivateOrOpenDocument(CBaseMultiDocTemplate::GetDocTemplate(UINT{IDR_MAILBOX}));
  ShowProfileOpenError(result);
  return false;
}

bool mayUseMail() {
  if (!GetMailProfile().GetRestrictEmail()) return true;
  AppMessageBox(AfxGetMainWnd(), IDS_MAIL_RESTRICTED, MB_OK | MB_ICONINFORMATION);
  return false;
}

void ShowProfileOpenError(EOpenProfileResult result) {
  static const std::map<int, UINT> texts = {{0, IDS_PROFILE_NOT_OPENED},
                                            {profileWithoutName, IDS_NOBODY_SIGNED_ON},
                                            {profileWithoutSession, IDS_NO_MAIL_STORE},
                                            {profileStoreNotOpened, IDS_FOLDERS_NOT_OPENED},
                                            {profileStoreNotCreated, IDS_FOLDERS_NOT_CREATED}};
  const auto found = texts.find(result);
  if (found != texts.end())
    AppMessageBox(AfxGetMainWnd(), found->second, MB_OK | MB_ICONEXCLAMATION);
}
