#include "suite/postview/message/mail_read_doc.h"

#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"

IMPLEMENT_DYNCREATE(CMailReadDoc, CMailBaseDocument)

void CMailReadDoc::SetMessage(const TMessageKey& message) {
  m_key = message;
  CMessageInfo* info = nullptr;
  GetMessageMgr().GetMessageInfo(message.m_dwFolderID, message.m_dwMessageID, info);
  m_pInfo.reset(info);
  const CString name(MAKEINTRESOURCE(IDS_READ_TITLE));
  SetTitle(info ? info->m_strSubject + " - " + name : name);
}

// The message belongs to the profile that goes.
void CMailReadDoc::LoadNewProfile(const char*) {
  if (CFrameWnd* const frame = GetActiveFrame()) frame->SendMessage(WM_CLOSE);
}
