/*
 * Opens a stored message, saves it in three forms and clears up after it. Open leaves the reading
 * to OpenMessage of the derived class and keeps the body file that it names. SaveAsText and
 * SaveAsHTML start from that file, SaveAsMessage from the complete source. The destructor frees
 * the attachments and removes the page folder.
 */
#include "suite/postcore/messages/open_message.h"

#include "platform/mailstore/mime/html_sources.h"
#include "platform/windows/framework/framework.h"
#include "suite/basekit/basekit.h"
#include "suite/cipherkit/base64.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/text/text_conversion.h"

// The pictures of a page lie beside it only while the message is open.
static CString withPicturesInside(const CString& page, const CString& folder) {
  return CString(platform::mail::withSources(
      page.view(), [&](const std::string& source, std::string_view) -> std::optional<std::string> {
        CString path, extension, content;
        CPathParser::MakePath(path, folder, CString(source));
        // Only a bare file name that exists in the folder is replaced: a colon or slash would make
        // it a path or an address.
        if (source.find_first_of(":\\/") != std::string::npos || !FileExists(path)) return {};
        CPathParser::GetExt(path, extension);
        const CString picture = readFileContent(path);
        EncodeBase64(picture.GetString(), static_cast<unsigned>(picture.GetLength()), content);
        const CString type = GetMimeContentType(extension);
        return std::string(
            ("data:" + (type.IsEmpty() ? CString("image/png") : type) + ";base64," + content)
                .view());
      }));
}

COpenMessage::~COpenMessage() {
  while (!m_Attachments.IsEmpty()) delete m_Attachments.RemoveHead();
  // A folder that can't be deleted now is handed to the engine for later.
  if (!m_strPageFolder.IsEmpty() && !DeleteTempFolder(m_strPageFolder))
    m_pEngine->AddTempFolderToDelete(m_strPageFolder);
}

BOOL COpenMessage::Open(DWORD folder, DWORD message) {
  // The IDs are set only after success, so Is doesn't match a message that failed to open.
  if (!OpenMessage(folder, message, m_strMessageFile)) return FALSE;
  m_dwFolderID = folder;
  m_dwMessageID = message;
  // This first use belongs to whoever opened it.
  m_nUseCount = 1;
  return TRUE;
}

BOOL COpenMessage::SaveAsText(CString path) {
  // FALSE lets CopyFile replace a file that is there.
  return GetMessageBodyType() == bodyIsHTML ? HTMLFileToTextFile(m_strMessageFile, path)
                                            : CopyFile(m_strMessageFile, path, FALSE);
}

BOOL COpenMessage::SaveAsHTML(CString path) {
  if (GetMessageBodyType() == bodyIsText) return TextFileToHTMLFile(m_strMessageFile, path);
  try {
    RewriteFile(path, withPicturesInside(readFileContent(m_strMessageFile), m_strPageFolder));
    return TRUE;
  } catch (CFileException* failure) {
    failure->Delete();
    return FALSE;
  }
}

BOOL COpenMessage::SaveAsMessage(CString path) {
  // Without a complete source the path is empty, and CopyFile fails.
  return CopyFile(GetCompleteMessageSourceFile(), path, FALSE);
}

void COpenMessage::EnumerateAttachments(CWnd* window) {
  for (POSITION position = m_Attachments.GetHeadPosition(); position;) {
    // The window gets a bare pointer that the message still owns, so the message must stay open
    // while the window uses it.
    m_pEngine->ProduceMessage(window->GetSafeHwnd(), WM_MAIL_ENUM_ATTACHMENT, 0,
                              reinterpret_cast<LPARAM>(m_Attachments.GetNext(position)));
  }
}
