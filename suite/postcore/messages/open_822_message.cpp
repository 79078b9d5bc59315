/*
 * Opens a stored message by having the mail store extract it to a file, parsing that file and
 * picking the body to show. OpenMessage has to succeed before the other methods are used, since
 * they read the parsed message without checking for it. Whether m_pBody is set decides between
 * page and text from then on; a blank page beside real text is dropped, so that the text is shown
 * instead. Text is put together from the parts on first request and then kept under a lock. The
 * extracted file and the parser live as long as the object.
 */
#include "suite/postcore/messages/open_822_message.h"

#include <string>

#include "suite/basekit/basekit.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/store/store_lock.h"
#include "suite/postcore/text/text_conversion.h"

namespace {

constexpr char textSeparator[] =
    "\r\n\r\n\r\n--------------------------------------------------------------------\r\n";

// A missing part gives an empty string, so callers can pass on what FindPart returns. The decoder
// gets one byte more than the part's size, which is taken off again: 10 bytes are decoded into 11
// and come back as 10.
CString decodedText(const PARSE822_PART* part) {
  if (!part) return CString();
  std::string text(part->size + std::size_t{1}, '\0');
  if (Parse822_Decode(part, text.data()) != 0) return CString();
  text.pop_back();
  return CString(std::move(text));
}

// A text file that was attached is text too, but doesn't belong to the body.
bool isBodyText(const PARSE822_PART& part) {
  return part.flags & PARSE822_TEXT && !(part.flags & PARSE822_ATTACHMENT);
}

}  // namespace

COpen822Message::~COpen822Message() {
  Parse822_Destroy(m_pParser);
  if (!m_strSourceFile.IsEmpty()) DeleteFile(m_strSourceFile);
}

BOOL COpen822Message::OpenMessage(DWORD folder, DWORD message, CString& messageFile) {
  {
    char source[MAX_PATH] = "";
    // Held only while the store is used; parsing works on the extracted file and needn't keep
    // others waiting.
    const CStoreLock lock;
    if (MailStore_OpenFolder(m_pSession, folder) != 0 ||
        MailStore_ExtractMessage(m_pSession, message, source) != 0) {
      return FALSE;
    }
    // Noted before parsing, so the destructor deletes the file even when parsing fails.
    m_strSourceFile = source;
  }
  if (Parse822_ParseMessage(m_pParser, m_strSourceFile, &m_pMessage) != 0) return FALSE;
  int result = Parse822_GetBody(m_pParser, m_pMessage, &m_pBody);
  if (result == 0 && IsPageForgotten()) {
    // Clearing m_pBody makes the body type text. The path is copied out at the same time, because
    // the page's folder is still to be deleted.
    const CString page = std::exchange(m_pBody, nullptr)->file;
    DeleteTempFolder(page.Left(page.ReverseFind('\\')));
    result = PARSE822_NO_HTML;
  }
  // Results other than success and PARSE822_NO_HTML leave messageFile empty, which makes the
  // return value FALSE.
  if (result == 0) {
    messageFile = m_pBody->file;
    m_strPageFolder = messageFile.Left(messageFile.ReverseFind('\\'));
  } else if (result == PARSE822_NO_HTML) {
    messageFile = WriteText();
  }
  for (const PARSE822_PART* part = m_pMessage->parts; part; part = part->next)
    if (part->flags & PARSE822_ATTACHMENT)
      GetAttachments().AddTail(new CSaved822AttachmentInfo(part));
  return !messageFile.IsEmpty();
}

// Some senders put a text beside a page with nothing on it.
bool COpen822Message::IsPageForgotten() {
  return FindPart(0) && IsBlankPage(GetMessageBodyAsHTML()) &&
         !IsBlankText(decodedText(FindPart(0)));
}

// All pieces of text in one file; empty when it can't be written.
CString COpen822Message::WriteText() {
  const CString file = CreateTempFile();
  if (file.IsEmpty()) return file;
  try {
    RewriteFile(file, GetMessageBodyAsText());
    return file;
  } catch (CFileException* failure) {
    failure->Delete();
    return CString();
  }
}

// With 0 it finds the first body text that isn't HTML, with PARSE822_HTML the first page; null
// when there is none.
const PARSE822_PART* COpen822Message::FindPart(DWORD flags) const {
  const PARSE822_PART* part = m_pMessage->parts;
  while (part && !(isBodyText(*part) && (part->flags & PARSE822_HTML) == flags)) part = part->next;
  return part;
}

EMessageBodyType COpen822Message::GetMessageBodyType() { return m_pBody ? bodyIsHTML : bodyIsText; }

CString COpen822Message::GetMessageBody() {
  return m_pBody ? GetMessageBodyAsHTML() : GetMessageBodyAsText();
}

// Without a page the text is turned into one. If the page's file is gone, the HTML is decoded
// again from the message.
CString COpen822Message::GetMessageBodyAsHTML() {
  if (!m_pBody) return PlainTextToHTMLBody(GetMessageBodyAsText());
  try {
    return readFileContent(m_pBody->file);
  } catch (CFileException* failure) {
    failure->Delete();  // somebody cleared the temporary folder
    return decodedText(FindPart(PARSE822_HTML));
  }
}

CString COpen822Message::GetMessageBodyAsText() {
  if (m_pMessage->body) return m_pMessage->body;
  // The lock keeps two threads from joining the texts at once or reading m_text half made.
  const CSingleLock lock(&m_textLock, TRUE);
  if (!m_text) m_text = JoinTexts();
  return *m_text;
}

// Mailing lists and virus checkers add texts of their own.
CString COpen822Message::JoinTexts() const {
  // A part that isn't plain is passed over unless it is a page and the last plain part before it
  // was blank. Plain "Hi", its page and a plain footer give "Hi", the separator and the footer;
  // were the first part blank, the page's text would take its place.
  CString all;
  BOOL isPlainBlank = FALSE;  // what should say the same as the page behind it
  for (const PARSE822_PART* part = m_pMessage->parts; part; part = part->next) {
    const BOOL isPage = part->flags & PARSE822_HTML, isOther = part->flags & PARSE822_NOT_PLAIN;
    if (!isBodyText(*part) || (isOther && !(isPage && isPlainBlank))) continue;
    const CString text = isPage ? HTMLToText(decodedText(part)) : decodedText(part);
    const BOOL isBlank = IsBlankText(text);
    if (!isOther) isPlainBlank = isBlank;
    if (isBlank) continue;
    if (!all.IsEmpty()) all += textSeparator;
    all += text;
  }
  return all;
}

BOOL COpen822Message::GetReplyTo(CString& name, CString& address) {
  // The Reply-To address goes before the sender's; with neither, name and address are set from
  // null.
  const PARSE822_ADDRESS* const answer =
      m_pMessage->replyTo ? m_pMessage->replyTo : m_pMessage->from;
  name = answer ? answer->name : nullptr;
  address = answer ? answer->address : nullptr;
  return TRUE;
}

CString COpen822Message::GetAnswerHeaders() {
  CString headers;
  if (m_pMessage->messageId) headers += CString("In-Reply-To: ") + m_pMessage->messageId + "\r\n";
  if (m_pMessage->references) headers += CString("References: ") + m_pMessage->references + "\r\n";
  return headers;
}

// What the sender wrote as text himself reads better than the text of his page.
BOOL COpen822Message::SaveAsText(CString path) {
  // The base class does the saving when there is no page, or no plain text beside it.
  if (!m_pBody || !FindPart(0)) return COpenMessage::SaveAsText(path);
  try {
    RewriteFile(path, GetMessageBodyAsText());
    return TRUE;
  } catch (CFileException* failure) {
    failure->Delete();
    return FALSE;
  }
}
