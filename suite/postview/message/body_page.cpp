#include "suite/postview/message/body_page.h"

#include "suite/basekit/basekit.h"
#include "suite/postcore/text_conversion.h"
#include "suite/postview/message/plain_text_font.h"
#include "suite/postview/module/mail_client.h"

CString MakeBodyPage(const CMessageUse& message, CTempFileCreator& files) {
  if (!message.IsOpen()) return CString();
  const CString& body = message.GetFile();
  const CString page =
      files.CreateTempFile(nullptr, body.Left(body.ReverseFind('\\')), CTempFileCreator::kindHtml);
  const BOOL isText = GetMessageMgr().GetMessageBodyType(message.GetFolderID(),
                                                         message.GetMessageID()) == bodyIsText;
  try {
    if (isText)
      RewriteFile(page, GetPlainTextStyle() + TextToHTMLDocument(ReadFileContent(body)));
    else
      CopyFile(body, page, FALSE);
  } catch (CFileException* failure) {
    failure->Delete();
  }
  return page;
}
