/*
 * Makes the HTML page in which a message's body is read and writes it to a temporary file.
 * makeBodyPage takes the page from getBodyPage, which turns plain text into HTML or limits the
 * pictures of an HTML body, and puts a notice in front where the message is encrypted or blank.
 * The message has to be open, because the place of its file decides where the page goes.
 */
#include "suite/postview/message/body_page.h"

#include "platform/windows/framework/framework.h"
#include "suite/basekit/basekit.h"
#include "suite/postcore/text/text_conversion.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/message/plain_text_font.h"
#include "suite/postview/module/mail_client.h"

namespace {

// Behind the tag, -1 without it.
int findTagEnd(const CString& page, const char* tag) {
  const int begin = page.Find("<" + CString(tag));
  const int end = begin < 0 ? -1 : page.Find('>', begin);
  return end < 0 ? -1 : end + 1;
}

// Pages have no tabs.
CString withoutTabs(const CString& text) {
  constexpr int width = 8;
  if (text.Find('\t') < 0) return text;
  std::string result;
  std::size_t column = 0;
  for (const char character : text.view()) {
    // Up to the next multiple of 8: in "ab\tc" the tab stands at column 2 and becomes 6 blanks, so
    // c begins at column 8.
    const std::size_t blanks = character == '\t' ? width - column % width : 0;
    // Bytes of the form 10xxxxxx continue a UTF-8 letter and take no column of their own.
    const bool begins = (character & 0xC0) != 0x80;  // a letter
    if (blanks > 0)
      result.append(blanks, ' ');
    else
      result += character;
    column = character == '\n' ? 0 : column + (blanks > 0 ? blanks : begins);
  }
  return CString(std::move(result));
}

// In the font that the person reads plain text in, so that columns stay below each other.
CString makePlainTextPage(const CString& text) {
  return getPlainTextStyle() + TextToHTMLDocument(withoutTabs(text));
}

}  // namespace

CString insertIntoPage(const CString& page, const CString& block) {
  if (block.IsEmpty()) return page;
  // The order matters: the block goes inside the body where there is one, and behind the head or
  // the opening of the page only without it.
  for (const char* const tag : {"BODY", "/HEAD", "HTML"}) {
    const int place = findTagEnd(page, tag);
    if (place >= 0) return page.Left(place) + block + page.Mid(place);
  }
  return block + page;
}

// The :where() has no weight in the cascade, so a page's own rule for img wins over this one.
CString withFittingPictures(const CString& page) {
  // At the end, where it takes nothing from what a page begins with.
  return page + "<style>:where(img:not(td img)) { max-width: 100%; height: auto }</style>";
}

CString getBodyPage(const CMessageUse& message) {
  CMessageMgr& messages = GetMessageMgr();
  const DWORD folder = message.GetFolderID(), id = message.GetMessageID();
  const BOOL isText = messages.GetMessageBodyType(folder, id) == bodyIsText;
  const CString body = messages.GetMessageBody(folder, id, isText ? bodyAsText : bodyAsHTML);
  const CString page = isText ? makePlainTextPage(body) : withFittingPictures(body);
  const BOOL isEncrypted = messages.IsEncrypted(folder, id);
  // An encrypted message gets its notice even when there is text, and the page still follows
  // behind it.
  if (!isEncrypted && !(isText ? IsBlankText(body) : IsBlankPage(body))) return page;
  const UINT reason = isEncrypted ? IDS_ENCRYPTED_MESSAGE : IDS_MESSAGE_WITHOUT_TEXT;
  return insertIntoPage(page, "<p>" + CString(MAKEINTRESOURCE(reason)) + "</p>");
}

CString makeBodyPage(const CMessageUse& message, CTempFileCreator& files) {
  if (!message.IsOpen()) return CString();
  const CString& body = message.GetFile();
  const CString path =
      files.CreateTempFile(nullptr, body.Left(body.ReverseFind('\\')), CTempFileCreator::kindHtml);
  try {
    RewriteFile(path, getBodyPage(message));
    return path;
  } catch (CFileException* failure) {
    failure->Delete();
    return CString();
  }
}
