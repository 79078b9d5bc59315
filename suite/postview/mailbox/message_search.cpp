#include "suite/postview/mailbox/message_search.h"

#include <algorithm>

#include "platform/messages/messages.h"
#include "suite/basekit/basekit.h"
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

// Most mails are plain text as they came, which shows quickly whether the text is in them. Empty:
// this one has to be read with care.
std::optional<BOOL> CMessageSearch::PlainBodyMatches(DWORD message) const {
  CMessageInfo* found = nullptr;
  CString file;
  if (!GetMessageMgr().GetRawMessageInfo(m_dwFolderID, message, found, file)) return std::nullopt;
  const std::unique_ptr<CMessageInfo> info(found);
  CString mail;
  try {
    mail = ReadFileContent(file);
  } catch (CFileException* failure) {
    failure->Delete();
  }
  DeleteFile(file);
  mail.MakeUpper();
  const int end = mail.Find("\r\n\r\n");
  if (end < 0) return std::nullopt;
  const CString headers = mail.Left(end);
  for (const char* const sign :
       {"MULTIPART/", "TEXT/HTML", "BASE64", "QUOTED-PRINTABLE", "MESSAGE/"})
    if (headers.Find(sign) >= 0) return std::nullopt;
  return mail.Find(m_strText, end) >= 0;
}

BOOL CMessageSearch::BodyMatches(DWORD message) const {
  const CString& text = m_strText;
  const bool isAscii =
      std::all_of(text.GetString(), text.GetString() + text.GetLength(),
                  [](char letter) { return static_cast<signed char>(letter) > 0; });
  if (const auto matches = isAscii ? PlainBodyMatches(message) : std::nullopt) return *matches;
  CMessageUse use;
  if (!use.Open(m_dwFolderID, message)) return FALSE;
  CString body = GetMessageMgr().GetMessageBody(m_dwFolderID, message, bodyAsText);
  body.MakeUpper();
  return body.Find(m_strText) >= 0;
}
