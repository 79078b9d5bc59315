// Messages that are being written.
#include <algorithm>
#include <deque>
#include <vector>

#include "platform/mailstore/mime/html_sources.h"
#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/messages/message_mgr.h"
#include "suite/postcore/persons/person_questions.h"
#include "suite/postcore/store/store_folder.h"
#include "suite/postcore/text/text_conversion.h"

namespace {

// The result points into `text`, which must outlive the record. Null stands for a text that is
// missing.
const char* textOrNone(const CString& text) { return text.IsEmpty() ? nullptr : text.GetString(); }

// The store's record of a message, which points to the texts that it was made from.
class CDraftRecord {
 public:
  // Nothing is copied from the header, the bodies or the attachments, so they must all stay alive
  // and unchanged while the record is in use.
  CDraftRecord(const CMessageInfo& header, const CString& text, const CString& html,
               const CAttachmentList& attachments, const char* baseFolder, BOOL writesHTML) {
    if (header.m_pFrom) m_record.sender = &Add(*header.m_pFrom, MAILSTORE_SENDER);
    // `link` is the place where the next address has to be hooked in. Each AddAll hands it on, so
    // To, Cc and Bcc form one chain.
    MAILSTORE_ADDRESS** link = &m_record.recipients;
    link = AddAll(header.m_lstTo, MAILSTORE_TO, link);
    link = AddAll(header.m_lstCc, MAILSTORE_CC, link);
    AddAll(header.m_lstBcc, MAILSTORE_BCC, link);
    m_record.subject = textOrNone(header.m_strSubject);
    m_record.headers = textOrNone(header.m_strAnswerHeaders);
    m_record.text = textOrNone(text);
    m_record.html = textOrNone(html);
    // The record always has a body: if both are empty, the form in which the person writes gets an
    // empty text.
    if (!m_record.text && !m_record.html) (writesHTML ? m_record.html : m_record.text) = "";
    GetSystemTime(&m_record.date);
    AddFiles(attachments);
    // Has to stand between the two calls: AddPictures puts its files into m_files too, and a
    // message with nothing but pictures in its body has no attachments.
    m_extension.m_bHasAttachments = !m_files.empty();
    AddPictures(html, baseFolder);
    // At most the size less one is copied, as copy() writes no terminating zero. A null folder
    // gives an empty string.
    CString(baseFolder)
        .view()
        .copy(m_extension.m_szBaseFolder, sizeof m_extension.m_szBaseFolder - 1);
    m_record.extension = &m_extensionRecord;
  }
  // A copy's pointers would still lead into the members of the first object.
  CDraftRecord(const CDraftRecord&) = delete;
  CDraftRecord& operator=(const CDraftRecord&) = delete;

  const MAILSTORE_BIN* Get() const { return &m_record; }

 private:
  MAILSTORE_ADDRESS& Add(const TAddress& address, DWORD kind) {
    return m_addresses.emplace_back(MAILSTORE_ADDRESS{
        textOrNone(address.m_strDisplayName), textOrNone(address.m_strAddress), kind, nullptr});
  }
  MAILSTORE_ADDRESS** AddAll(const CMailAddressList& list, DWORD kind, MAILSTORE_ADDRESS** link) {
    for (POSITION position = list.GetHeadPosition(); position;) {
      *link = &Add(*list.GetNext(position), kind);
      // With an empty list the link comes back unchanged, and the next list goes on at the same
      // place.
      link = &(*link)->next;
    }
    return link;
  }
  // Pictures of the HTML body are no attachments.
  void AddFiles(const CAttachmentList& attachments) {
    for (POSITION position = attachments.GetHeadPosition(); position;) {
      const CAttachmentInfo* const attachment = attachments.GetNext(position);
      // Pictures of the body come in through AddPictures instead, by the sources named in the
      // HTML.
      if (attachment->IsHTMLAttachment()) continue;
      std::unique_ptr<MAILSTORE_ATTACHMENT> file(attachment->CreateBINAttachmentData());
      // Parts of a received message give no record, and are left out of the draft.
      if (!file) continue;
      Link(*file);
      m_files.push_back(std::move(file));
    }
  }
  // What the body shows from the folder is kept with the message: the folder won't last.
  void AddPictures(const CString& html, const CString& folder) {
    if (folder.IsEmpty()) return;
    // Only collects the names: the callback gives no replacement, and `html` is not changed.
    platform::mail::withSources(html.view(), [&](const std::string& source, std::string_view) {
      AddPicture(folder, CString(source));
      return std::optional<std::string>();
    });
  }
  void AddPicture(const CString& folder, const CString& name) {
    CString path;
    CPathParser::MakePath(path, folder, name);
    if (name.IsEmpty() || name.FindOneOf(":\\/") >= 0 || !FileExists(path) ||
        std::ranges::any_of(m_pictures,
                            [&](const auto& each) { return each.GetFileName() == name; }))
      return;
    std::unique_ptr<MAILSTORE_ATTACHMENT> file(
        m_pictures.emplace_back(path, FALSE).CreateBINAttachmentData());
    // Ties the file to the source in the HTML that shows it; ordinary attachments have none.
    file->htmlSource = file->name;
    Link(*file);
    m_files.push_back(std::move(file));
  }
  void Link(MAILSTORE_ATTACHMENT& file) {
    *m_link = &file;
    // From now on the next file is hooked in behind this one. Attachments and pictures share this
    // chain.
    m_link = &file.next;
  }

  MAILSTORE_BIN m_record{};
  // A deque, as adding at its end leaves the earlier elements in place, and the chain points to
  // them. A vector would move them when it grows.
  std::deque<MAILSTORE_ADDRESS> m_addresses;
  MAILSTORE_ATTACHMENT** m_link = &m_record.attachments;  // of the next file
  std::vector<std::unique_ptr<MAILSTORE_ATTACHMENT>> m_files;
  std::deque<CNewAttachmentInfo> m_pictures;
  TComposedExtension m_extension;
  MAILSTORE_EXTENSION m_extensionRecord{TComposedExtension::kind, sizeof m_extension,
                                        reinterpret_cast<const BYTE*>(&m_extension)};
};

}  // namespace

// Stores the message first and only then changes the header, tells the windows and counts. After a
// 0 from the disk check or the store, the header and the folder's count are as before.
int CMessageMgr::CreateDraftInFolder(CMessageInfo* header, CString& text, CString& html,
                                     CAttachmentList& attachments, DWORD folder, DWORD& newID,
                                     const char* baseFolder) {
  if (warnWhenLowOnDiskSpace()) return 0;
  // Format 0 means that the person writes HTML. It matters only for a draft without any body.
  const BOOL writesHTML = m_pEngine->GetProfile().GetWriteMessgeFormat() == 0;
  const CDraftRecord record(*header, text, html, attachments, baseFolder, writesHTML);
  DWORD flags = messageUnread;
  SetTypeInMessageFlags(messageDraft, flags);
  SetIsHTMLInMessageFlags(!html.IsEmpty(), flags);
  // A message is held back only in the outbox. In another folder the wish stays in the header but
  // doesn't get into the flags.
  if (header->m_bHeld && folder == m_pEngine->GetMailFolderTree().GetOutboxFolderID())
    flags |= messageHeld;
  // Keeps the folder open until the end of the method; the store needs it for adding the message.
  const CStoreFolder open(m_pSession, folder);
  if (!open.IsOpen() || MailStore_AddBINMessage(m_pSession, record.Get(), &newID, flags) != 0)
    return 0;
  header->m_dwMessageID = newID;
  header->m_dwFolderID = folder;
  Tell(folder, newID, WM_MAIL_INSERT_MESSAGE);
  m_pEngine->GetMailFolderTree().IncrementMessageCount(folder, TRUE);
  return 1;
}

int CMessageMgr::ReplaceDraftInFolder(CMessageInfo* header, CString& text, CString& html,
                                      CAttachmentList& attachments, DWORD folder, DWORD oldID,
                                      DWORD& newID, const char* baseFolder) {
  // The new draft is stored before the old one goes, so a failure to store loses nothing. If only
  // the deletion fails, the result is 0 too, but newID and the header already belong to the new
  // draft.
  return CreateDraftInFolder(header, text, html, attachments, folder, newID, baseFolder) &&
         PermanentlyDeleteMessage(folder, oldID);
}

// For callers that have nothing but a text: the header starts empty, gets its sender below and is
// dropped afterwards.
int CMessageMgr::CreateDraftMessageInFolder(DWORD folder, CString& text, CString& html,
                                            DWORD& newID) {
  CMessageInfo header;
  return CreateDraftMessageInFolder(folder, header, text, html, newID);
}

int CMessageMgr::CreateDraftMessageInFolder(DWORD folder, CMessageInfo& header, CString& text,
                                            CString& html, DWORD& newID) {
  const CMail& settings = m_pEngine->GetProfile();
  // Replaces a sender that the caller has put in: these drafts are from the person of the open
  // profile.
  header.m_pFrom = new TAddress{settings.GetSendName(), settings.GetSTR(CProfile::EmailAddress)};
  CString textBody = text, htmlBody = html;
  const CString signature =
      settings.GetSignature().IsEmpty() ? CString() : "\r\n\r\n\r\n" + settings.GetSignature();
  if (settings.GetWriteMessgeFormat() != 0) {
    textBody += signature;
  } else if (!(textBody + signature).IsEmpty()) {
    // A message is written in one form.
    htmlBody += TextToHTMLDocument(textBody + signature);
    textBody.Empty();
  }
  CAttachmentList none;
  // Without a base folder no pictures are looked for, and the sources in the HTML stay as they
  // are.
  return CreateDraftInFolder(&header, textBody, htmlBody, none, folder, newID, nullptr);
}
