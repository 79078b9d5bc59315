#include "suite/postview/mailbox/message_search.h"

#include "platform/messages/messages.h"
#include "suite/postview/attach/message_use.h"
#include "suite/postview/module/background_work.h"
#include "suite/postview/module/mail_client.h"

CMessageSearch::CMessageSearch(DWORD folder, CString text, std::vector<TCandidate> candidates)
    : m_dwFolderID(folder), m_strText(text), m_candidates(std::move(candidates)) {
  m_strText.MakeUpper();
}

void CMessageSearch::Start(HWND window, WPARAM number) {
  GetBackgroundWork().Start([self = shared_from_this(), window, number] {
    for (const TCandidate& candidate : self->m_candidates) {
      if (self->m_bCancelled) return;
      if (!self->Matches(candidate)) continue;
      self->m_dwFound = candidate.m_dwMessageID;
      break;
    }
    ::PostMessage(window, WM_LIST_SEARCHED, number, 0);
  });
}

BOOL CMessageSearch::Matches(const TCandidate& candidate) const {
  CString subject = candidate.m_strSubject;
  subject.MakeUpper();
  return subject.Find(m_strText) >= 0 || BodyMatches(candidate.m_dwMessageID);
}

BOOL CMessageSearch::BodyMatches(DWORD message) const {
  CMessageUse use;
  if (!use.Open(m_dwFolderID, message)) return FALSE;
  CString body = GetMessageMgr().GetMessageBody(m_dwFolderID, message, bodyAsText);
  body.MakeUpper();
  return body.Find(m_strText) >= 0;
}
