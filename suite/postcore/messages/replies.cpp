// Answers to messages, and messages that are passed on.
#include <algorithm>
#include <set>
#include <vector>

#include "platform/markup/character_references.h"
#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postcore/mail_engine.h"
#include "suite/postcore/messages/automatic_mail.h"
#include "suite/postcore/messages/message_mgr.h"
#include "suite/postcore/persons/person_questions.h"
#include "suite/postcore/persons/typed_address.h"
#include "suite/postcore/resource.h"
#include "suite/postcore/store/local_time.h"
#include "suite/postcore/text/quoted_page.h"
#include "suite/postcore/text/safe_file_name.h"
#include "suite/postcore/text/text_conversion.h"

namespace {

template <class... Arguments>
CString formatted(UINT id, const Arguments&... arguments) {
  // The arguments reach Format as bare string pointers, so the resource must have a %s for each,
  // in the same order.
  const CString format(MAKEINTRESOURCE(id));
  CString text;
  text.Format(format, arguments.GetString()...);
  return text;
}

// What a sender wrote, as text of a page.
CString escaped(const CString& text) {
  return CString(platform::markup::escaped(withoutTricks(text).view()));
}

// The value of an attribute without quotes around it.
CString escapedWord(const CString& text) {
  // Escaped first, or the ampersand of the reference added below would be escaped as well. A plain
  // space would end a value without quotes.
  CString word = escaped(text);
  word.Replace(" ", "&#32;");
  return word;
}

// Empty when the message has no valid date; callers test for that.
CString dateOf(const CMessageInfo& source) {
  const COleDateTime* const date = source.GetFirstValidDate();
  return date ? toLocalTime(*date).Format() : CString();
}

CString withPrefix(UINT prefixID, const CString& subject) {
  const CString prefix(MAKEINTRESOURCE(prefixID));
  // Case doesn't matter, and a prefix isn't doubled: were it "Re:", "RE: Plan" would stay as it is
  // and "Plan" become "Re: Plan".
  return subject.Left(prefix.GetLength()).CompareNoCase(prefix) == 0 ? subject
                                                                     : prefix + " " + subject;
}

// --- As plain text ---

CString textOf(const TAddress& address) {
  // An entry with neither name nor address gives nothing, and textLineOf skips it along with its
  // separator.
  if (address.m_strAddress.IsEmpty() && address.m_strDisplayName.IsEmpty()) return CString();
  const CString name =
      address.m_strDisplayName.IsEmpty() ? CString() : address.m_strDisplayName + " ";
  return withoutTricks(name + "<" + address.m_strAddress + ">");
}

CString textLineOf(UINT title, const CMailAddressList& addresses) {
  CString line;
  for (POSITION position = addresses.GetHeadPosition(); position;) {
    const CString entry = textOf(*addresses.GetNext(position));
    if (!entry.IsEmpty()) line += (line.IsEmpty() ? CString() : CString("; ")) + entry;
  }
  // An empty list gives no line at all, not even the title.
  return addresses.IsEmpty() ? line : CString(MAKEINTRESOURCE(title)) + line + "\r\n";
}

CString headerAsText(const CMessageInfo& source) {
  CString text(MAKEINTRESOURCE(IDS_ORIGINAL_MESSAGE));
  if (source.m_pFrom) text += formatted(IDS_ORIGINAL_FROM, textOf(*source.m_pFrom));
  text += textLineOf(IDS_ORIGINAL_TO, source.m_lstTo);
  text += textLineOf(IDS_ORIGINAL_CC, source.m_lstCc);
  const CString date = dateOf(source);
  // The line is left out without a date, while answerAsHTML keeps its own.
  if (!date.IsEmpty()) text += formatted(IDS_ORIGINAL_DATE, CString(" > Date:"), date);
  text += formatted(IDS_ORIGINAL_SUBJECT, withoutTricks(source.m_strSubject));
  return text + CString(MAKEINTRESOURCE(IDS_ORIGINAL_END));
}

// Puts "> " before each line and ">" alone for an empty one: "a", an empty line and "b" become ">
// a", ">" and "> b", each with its own line end.
CString quoted(const CString& text) {
  CString quoted;
  int begin = 0;
  // A line end that closes the text starts no further line; it stays in the rest that is added
  // after the loop.
  for (int end; (end = text.Find('\n', begin)) >= 0 && end + 1 < text.GetLength();
       begin = end + 1) {
    CString line = text.Mid(begin, end - begin);
    line.TrimRight('\r');
    quoted += line.IsEmpty() ? CString(">\r\n") : "> " + line + "\r\n";
  }
  return quoted + "> " + text.Mid(begin) + "\r\n";
}

// --- As HTML ---

const CString& nameOf(const TAddress& address) {
  return address.m_strDisplayName.IsEmpty() ? address.m_strAddress : address.m_strDisplayName;
}

CString htmlOf(const CMailAddressList& addresses, const char* title, const char* separator) {
  // The To line appears even without recipients; other titles are dropped.
  if (addresses.IsEmpty() && CString(title) != "To") return CString();
  CString html = formatted(IDS_HTML_RECIPIENTS, CString(title));
  for (POSITION position = addresses.GetHeadPosition(); position;) {
    const TAddress& entry = *addresses.GetNext(position);
    html += formatted(IDS_HTML_RECIPIENT, escaped(entry.m_strAddress),
                      escapedWord(entry.m_strAddress), escaped(nameOf(entry)));
    // GetNext has already moved on, so a position that isn't null means that another entry
    // follows.
    if (position) html += separator;
  }
  return html;
}

CString answerAsHTML(const CMessageInfo& source, const CString& page, const CString& answer,
                     const CString& signature) {
  // Collects everything that stands above the quoted page: the answer, then the sender,
  // recipients, date and subject of the source. What the sender wrote passes through escaped or
  // escapedWord, so it can't become markup.
  CString above = TextToHTMLBody(answer) + CString(MAKEINTRESOURCE(IDS_HTML_ORIGINAL));
  if (const TAddress* const from = source.m_pFrom) {
    above += formatted(IDS_HTML_FROM, escaped(from->m_strAddress), escapedWord(from->m_strAddress),
                       escaped(nameOf(*from)));
  }
  above += htmlOf(source.m_lstTo, "To", ";") + htmlOf(source.m_lstCc, "Cc", "; ");
  const CString date = dateOf(source);
  above += formatted(IDS_HTML_DATE, date.IsEmpty() ? date : " " + date + "\r\n");
  above += formatted(IDS_HTML_SUBJECT, escaped(source.m_strSubject));
  const CString around(MAKEINTRESOURCE(IDS_HTML_BODY));
  // The template is cut at its %s: the part before it goes above the page, the part after it
  // below. The template has to contain one, as the position isn't tested.
  const int place = around.Find("%s");
  return quotePage(
      page, above + around.Left(place),
      around.Mid(place + 2) + "<P></P>" + formatted(IDS_HTML_END, PlainTextToHTMLBody(signature)));
}

CString answerAsText(const CMessageInfo& source, const CString& text, const CString& answer,
                     const CString& signature) {
  // The answer stands above the quotation and the signature below it; an empty signature adds no
  // blank lines.
  return "\r\n\r\n\r\n" + answer + headerAsText(source) + quoted(text) +
         (signature.IsEmpty() ? CString() : "\r\n\r\n" + signature);
}

// A file that can't be read gives an empty text, and the reply is made without one.
CString textOfAutoReply(const CString& file) {
  try {
    return readFileContent(file).GetString();  // up to its first zero
  } catch (CFileException* failure) {
    failure->Delete();
    return CString();
  }
}

}  // namespace

int CMessageMgr::CreateEmptyReplyInFolder(DWORD from, DWORD message, DWORD to, int toAll,
                                          DWORD& newID) {
  // Empty text and FALSE: the person writes the answer, and Reply-To is followed.
  return CreateReplyInFolder(from, message, to, toAll, CString(), FALSE, newID);
}

int CMessageMgr::CreateAutoReplyInFolder(DWORD from, DWORD message, DWORD to, int toAll,
                                         CString textFile, DWORD& newID) {
  return CreateReplyInFolder(from, message, to, toAll, textOfAutoReply(textFile), TRUE, newID);
}

int CMessageMgr::CreateEmptyForwardInFolder(DWORD from, DWORD message, DWORD to, DWORD& newID) {
  // Without recipients, which the person has yet to fill in.
  return CreateForwardInFolder(from, message, to, CMailAddressList(), FALSE, newID);
}

int CMessageMgr::CreateAutoForwardInFolder(DWORD from, DWORD message, DWORD to, CString addresses,
                                           DWORD& newID) {
  // The addresses come as one typed string and are taken apart here.
  std::vector<TAddress> typed;
  ParseTypedAddresses(addresses, typed);
  CMailAddressList recipients;
  for (const TAddress& address : typed) recipients.Add(address);
  return CreateForwardInFolder(from, message, to, recipients, TRUE, newID);
}

// Works out who gets the reply, then lets CreateAnswer write the draft. The source is opened here
// and closed at the end, because its headers, body and pictures are read in between. False means
// that no draft was made.
bool CMessageMgr::CreateReplyInFolder(DWORD from, DWORD message, DWORD to, int toAll,
                                      const CString& text, BOOL isAutomatic, DWORD& newID) {
  CMessageInfo* found = nullptr;
  CString file;
  if (warnWhenLowOnDiskSpace() || !GetMessageInfo(from, message, found)) return false;
  // Frees the info on every way out.
  const std::unique_ptr<CMessageInfo> source(found);
  if (!OpenMessage(from, message, file)) return false;

  CMessageInfo header;
  CString name, address;
  const TAddress* const sender = source->m_pFrom;
  // "Reply-To" may name anybody, whom a program would write to as often as a stranger likes.
  if (isAutomatic)
    address = automaticAnswerAddress(GetMessageHeaders(from, message), sender);
  else
    GetReplyTo(from, message, name, address);
  // The answer address goes before the sender's. With neither of them the list starts empty.
  if (!address.IsEmpty()) {
    // A bare address that is the sender's own borrows the sender's name; another address doesn't.
    if (name.IsEmpty() && sender && sender->m_strAddress.CompareNoCase(address) == 0)
      name = sender->m_strDisplayName;
    header.m_lstTo.Add({name, address});
  } else if (sender) {
    header.m_lstTo.Add(*sender);
  }
  // Each once, and not the person himself.
  std::set<CString> known;
  // Addresses are compared in lower case, and the first recipient counts as known from the start.
  if (!header.m_lstTo.IsEmpty())
    known.insert(CString(header.m_lstTo.GetHead()->m_strAddress).MakeLower());
  // Adds nobody when toAll is 0. From sender a@x, To me@x and B@x, Cc b@x and A@x, a reply to all
  // by me@x goes to a@x and B@x, with an empty Cc.
  const auto addOthers = [&](const CMailAddressList& recipients, CMailAddressList& target) {
    for (POSITION position = recipients.GetHeadPosition(); toAll && position;) {
      const TAddress& entry = *recipients.GetNext(position);
      if (!m_pEngine->GetProfile().IsOwnAddress(entry.m_strAddress) &&
          known.insert(CString(entry.m_strAddress).MakeLower()).second)
        target.Add(entry);
    }
  };
  // To goes first, so an address found in both lists ends up in To.
  addOthers(source->m_lstTo, header.m_lstTo);
  addOthers(source->m_lstCc, header.m_lstCc);
  header.m_strSubject = withPrefix(IDS_REPLY_PREFIX, source->m_strSubject);
  header.m_strAnswerHeaders = GetAnswerHeaders(from, message);
  // The standard mark of an automatic answer, by which other mail programs can refrain from
  // answering it in turn.
  if (isAutomatic) header.m_strAnswerHeaders += "Auto-Submitted: auto-replied\r\n";
  CAttachmentList none;
  const bool isCreated = CreateAnswer(*source, header, text, to, none, newID);
  // Balances the OpenMessage above; any new way out between them needs it too.
  CloseMessage(from, message);
  return isCreated;
}

// Saves the attachments of the source into temporary folders, attaches them to a new draft and
// clears up again. If one attachment can't be saved, no draft is made.
bool CMessageMgr::CreateForwardInFolder(DWORD from, DWORD message, DWORD to,
                                        const CMailAddressList& recipients, BOOL isAutomatic,
                                        DWORD& newID) {
  CMessageInfo* found = nullptr;
  CString file;
  if (warnWhenLowOnDiskSpace() || !GetMessageInfo(from, message, found)) return false;
  const std::unique_ptr<CMessageInfo> source(found);
  if (!OpenMessage(from, message, file)) return false;

  CMessageInfo header;
  for (POSITION position = recipients.GetHeadPosition(); position;)
    header.m_lstTo.Add(*recipients.GetNext(position));
  header.m_strSubject = withPrefix(IDS_FORWARD_PREFIX, source->m_strSubject);
  if (isAutomatic) {
    // Only automatic forwards get these marks, made from the headers of the source and the
    // person's own address.
    header.m_strAnswerHeaders = forwardMarks(
        GetMessageHeaders(from, message), m_pEngine->GetProfile().GetSTR(CProfile::EmailAddress));
  }
  CAttachmentList sourceFiles, files;
  GetAttachmentsInMessage(from, message, sourceFiles);
  std::vector<CString> folders;  // one for each, so that they keep their names
  // Nobody would notice that one is missing.
  BOOL isComplete = TRUE;
  for (POSITION position = sourceFiles.GetHeadPosition(); isComplete && position;) {
    // Two attachments may have the same file name and would overwrite each other in a shared
    // folder.
    const CString folder = CTempFileCreator::CreateTempFolder("QVM");
    CAttachmentInfo* const attachment = sourceFiles.GetNext(position);
    CString path;
    CPathParser::MakePath(path, folder, attachment->GetFileName());
    // Noted before the attachment is saved, so that the folder is removed even if saving fails.
    folders.push_back(folder);
    isComplete = !folder.IsEmpty() && attachment->SaveAttachmentToFile(path, TRUE, *this);
    if (isComplete) files.AddTail(new CNewAttachmentInfo(path, FALSE));
  }
  // CreateAnswer isn't reached when an attachment is missing.
  const bool isCreated = isComplete && CreateAnswer(*source, header, CString(), to, files, newID);
  while (!files.IsEmpty()) delete files.RemoveHead();
  // The folders may go only now, as CreateAnswer needs the files in them.
  for (const CString& folder : folders) CTempFileCreator::DeleteTempFolder(folder);
  CloseMessage(from, message);
  return isCreated;
}

// In the form of the source, which is open.
bool CMessageMgr::CreateAnswer(const CMessageInfo& source, CMessageInfo& header,
                               const CString& text, DWORD to, CAttachmentList& attachments,
                               DWORD& newID) {
  // Fills in the sender and quotes the source beneath the text. Only one of the two bodies is
  // filled, the other stays empty, so an HTML message gets an HTML answer and a plain one a plain
  // answer.
  const CMail& settings = m_pEngine->GetProfile();
  const DWORD from = source.m_dwFolderID, message = source.m_dwMessageID;
  header.m_pFrom = new TAddress{settings.GetSendName(), settings.GetSTR(CProfile::EmailAddress)};
  CString textBody, htmlBody;
  if (GetMessageBodyType(from, message) == bodyIsHTML) {
    htmlBody = answerAsHTML(source, GetMessageBody(from, message, bodyAsHTML), text,
                            settings.GetSignature());
  } else {
    textBody = answerAsText(source, GetMessageBody(from, message, bodyAsText), text,
                            settings.GetSignature());
  }
  // The quoted page refers to pictures in the page folder of the source, so the draft is told
  // where that is. This is why the source must still be open here.
  const COpenMessage* const open = m_opened.Find(from, message);
  return CreateDraftInFolder(&header, textBody, htmlBody, attachments, to, newID,
                             open ? open->GetPageFolder() : CString());
}
