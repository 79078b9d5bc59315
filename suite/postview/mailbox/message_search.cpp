/*
 * Searches the candidates one after the other on a background thread and stops at the first match.
 * The subject is tried first, then the raw mail if that can be trusted to show its text, and last
 * the body as the engine decodes it. The result is written before the message is posted, so the
 * list reads it after that message has come.
 */
#include "suite/postview/mailbox/message_search.h"

#include "platform/kernel/searching.h"
#include "platform/kernel/unicode.h"
#include "platform/messages/messages.h"
#include "suite/basekit/basekit.h"
#include "suite/postview/attach/message_use.h"
#include "suite/postview/module/background_work.h"
#include "suite/postview/module/mail_client.h"

CMessageSearch::CMessageSearch(DWORD folder, CString text, std::vector<TCandidate> candidates)
    : m_dwFolderID(folder),
      m_text(platform::searchKey(text.view())),
      m_candidates(std::move(candidates)) {}

void CMessageSearch::Start(HWND window, WPARAM number) {
  getBackgroundWork().Start([self = shared_from_this(), window, number] {
    for (const TCandidate& candidate : self->m_candidates) {
      // Tested between candidates: one that is being read is finished first. After a cancel
      // nothing is posted, whereas a search without a match does post.
      if (self->m_bCancelled) return;
      if (!self->Matches(candidate)) continue;
      self->m_dwFound = candidate.m_dwMessageID;
      break;
    }
    ::PostMessage(window, WM_LIST_SEARCHED, number, 0);
  });
}

bool CMessageSearch::IsIn(const CString& text) const {
  return platform::searchKey(text.view()).find(m_text) != std::string::npos;
}

bool CMessageSearch::Matches(const TCandidate& candidate) const {
  return IsIn(candidate.m_strSubject) || BodyMatches(candidate.m_dwMessageID);
}

// Most mails are plain text as they came, which shows quickly whether the text is in them. Empty:
// this one has to be read with care, since it has a form or other letters that are written in
// ASCII.
std::optional<BOOL> CMessageSearch::PlainBodyMatches(DWORD message) const {
  CMessageInfo* found = nullptr;
  CString file;
  if (!GetMessageMgr().GetRawMessageInfo(m_dwFolderID, message, found, file)) return std::nullopt;
  const std::unique_ptr<CMessageInfo> info(found);
  CString mail;
  try {
    // If reading fails, mail stays empty, no end of the headers is found, and the careful way is
    // taken.
    mail = readFileContent(file);
  } catch (CFileException* failure) {
    failure->Delete();
  }
  DeleteFile(file);
  const int end = mail.Find("\r\n\r\n");
  if (end < 0) return std::nullopt;
  const CString headers = mail.Left(end).MakeLower();
  for (const char* const sign :
       {"multipart/", "text/html", "base64", "quoted-printable", "message/", "iso-2022", "utf-7"})
    if (headers.Find(sign) >= 0) return std::nullopt;
  return IsIn(mail.Mid(end));
}

BOOL CMessageSearch::BodyMatches(DWORD message) const {
  const bool isAscii = platform::isAscii(m_text);
  // This asks whether there is an answer, not what it is: a plain body without the text returns
  // FALSE here and isn't read again.
  if (const auto matches = isAscii ? PlainBodyMatches(message) : std::nullopt) return *matches;
  CMessageUse use;
  // A message that can't be opened counts as not matching.
  if (!use.Open(m_dwFolderID, message)) return FALSE;
  return IsIn(GetMessageMgr().GetMessageBody(m_dwFolderID, message, bodyAsText));
}
