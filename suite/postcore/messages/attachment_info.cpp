/*
 * Names attachments, saves them to files and makes the records from which the store takes them.
 * Both SaveAttachmentToTempFile methods only look for a free path and leave the writing to the
 * SaveAttachmentToFile of the derived class. A new attachment may own a temporary copy, which its
 * destructor removes; one from a received message only points to the parsed part. Names and
 * content types are completed from the registry's classes.
 */
#include "suite/postcore/messages/attachment_info.h"

#include <atomic>

#include "platform/kernel/files/origin.h"
#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postcore/messages/temp_file_creator.h"
#include "suite/postcore/text/safe_file_name.h"

namespace {

CString tempFolder() {
  char folder[MAX_PATH] = "";
  GetTempPath(sizeof folder, folder);
  return folder;
}

CString pathOf(const CString& folder, const CString& name) {
  CString path;
  CPathParser::MakePath(path, folder, name);
  return path;
}

// Some senders give the path on their own computer.
CString cleanName(CString path) {
  path.Replace('/', '\\');
  // Without a backslash ReverseFind gives -1, so Mid starts at 0 and the whole name is kept.
  // "C:/docs/plan.txt" becomes "plan.txt".
  return makeSafeFileName(path.Mid(path.ReverseFind('\\') + 1));
}

CString valueOfClass(const CString& key, const char* name) {
  CRegistry registry;
  CString value;
  if (registry.Connect(CRegistry::keyClassesRoot) &&
      registry.OpenKey(key, CRegistry::permissionRead))
    registry.GetValue(name, value);
  return value;
}

// Prefers the content id, as it stays the same each time the message is opened. Otherwise a
// counter shared by the whole process numbers the names: the first is "ATT00000" and the
// extension. It is atomic, so two threads don't get the same number.
CString newName(const PARSE822_PART& part) {
  static std::atomic<unsigned> last = 0;
  CString extension;
  if (part.type && part.subtype) {
    extension = GetMimeExtension(CString(part.type) + "/" + part.subtype);
    if (extension.IsEmpty()) extension = ".TXT";
  } else {
    extension = part.flags & PARSE822_ENCLOSED_MESSAGE ? ".EML" : ".TXT";
  }
  const CString id = cleanName(part.contentId);
  if (!id.IsEmpty()) return id + extension;
  CString name;
  name.Format("ATT%05u%s", last++, extension.GetString());
  return name;
}

// Tries the file name, then the second name, then one made up by newName. "unkown.att" counts as
// no name and must keep this spelling, as it is compared letter by letter. A name without an
// extension gets that of its content type, if the registry has one.
CString nameOf(const PARSE822_PART& part) {
  CString name = cleanName(part.fileName);
  if (name.IsEmpty() && CString(part.secondName) != "unkown.att") name = cleanName(part.secondName);
  if (name.IsEmpty()) return newName(part);
  CString extension;
  CPathParser::GetExt(name, extension);
  return extension.IsEmpty() ? name + GetMimeExtension(CString(part.type) + "/" + part.subtype)
                             : name;
}

}  // namespace

CString GetMimeExtension(CString contentType) {
  // The type is one key's name in the registry, where a backslash would separate two keys:
  // "text\plain" has to be looked up as "text/plain".
  contentType.Replace('\\', '/');
  const CString extension =
      valueOfClass("MIME\\Database\\Content Type\\" + contentType, "Extension");
  return extension.IsEmpty() && contentType.CompareNoCase("message/rfc822") == 0 ? ".EML"
                                                                                 : extension;
}

CString GetMimeContentType(CString extension) {
  if (extension.Left(1) != ".") extension = "." + extension;
  return valueOfClass(extension, "Content Type");
}

BOOL CAttachmentInfo::SaveAttachmentToTempFile(CString& path, CString& folder, CString& name,
                                               CMessageMgr& messages) {
  // Keeps the name and changes the folder. If "a.txt" is already in the temporary folder, QVA1
  // below it is tried, then QVA2, until one has no such file.
  folder = tempFolder();
  name = m_strFileName;
  path = pathOf(folder, name);
  for (unsigned number = 1; FileExists(path); ++number) {
    folder.Format("%sQVA%u", tempFolder().GetString(), number);
    // The result doesn't matter: a folder that is there already can be used too, and if there is
    // none, the saving below fails.
    CreateDirectory(folder, nullptr);
    path = pathOf(folder, name);
  }
  return SaveAttachmentToFile(path, TRUE, messages);
}

BOOL CAttachmentInfo::SaveAttachmentToTempFile(CString& path, CString& name,
                                               CMessageMgr& messages) {
  name = m_strFileName.IsEmpty() ? CString("~") : m_strFileName;
  // The number goes before the last dot, so that the extension still tells the type: "a.tar.gz"
  // becomes "a.tar1.gz", and "readme" becomes "readme1". The caller gets the changed name back.
  const int dot = name.ReverseFind('.');
  const CString base = dot < 0 ? name : name.Left(dot);
  const CString extension = dot < 0 ? CString() : name.Mid(dot);
  path = pathOf(tempFolder(), name);
  for (unsigned number = 1; FileExists(path); ++number) {
    name.Format("%s%u%s", base.GetString(), number, extension.GetString());
    path = pathOf(tempFolder(), name);
  }
  return SaveAttachmentToFile(path, TRUE, messages);
}

// The record points to the characters of `file` and of the name. So `file` must be a string that
// lives as long as this object, not a temporary one.
MAILSTORE_ATTACHMENT* CAttachmentInfo::RecordFor(const CString& file) const {
  return new MAILSTORE_ATTACHMENT{file, m_strFileName, nullptr, m_dwSize, nullptr};
}

CNewAttachmentInfo::CNewAttachmentInfo(CString path, BOOL makeCopy) : m_strFilePath(path) {
  SetFileName(path.Mid(path.ReverseFind('\\') + 1));
  if (makeCopy) {
    m_strTempFolder = CTempFileCreator::CreateTempFolder("QVM");
    const CString copy = pathOf(m_strTempFolder, GetFileName());
    // m_strTempFile is set only after the copy has succeeded. If it stays empty, GetContentFile
    // falls back to the person's own file.
    if (!m_strTempFolder.IsEmpty() && CopyFile(path, copy, TRUE)) m_strTempFile = copy;
  }
  const HANDLE file = CreateFile(GetContentFile(), GENERIC_READ, makeCopy ? 0 : FILE_SHARE_READ,
                                 nullptr, OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, HANDLE{});
  // The object exists all the same, with size 0.
  if (file == INVALID_HANDLE_VALUE) return;
  SetSize(GetFileSize(file, nullptr));
  if (m_strTempFile.IsEmpty()) {
    CloseHandle(file);
  } else {
    m_hTempFile = file;
  }
}

CNewAttachmentInfo::~CNewAttachmentInfo() {
  // The order matters: an open handle would keep the file from being deleted, and RemoveDirectory
  // takes only empty folders. The person's own file is never touched here.
  if (m_hTempFile != INVALID_HANDLE_VALUE) CloseHandle(m_hTempFile);
  if (!m_strTempFile.IsEmpty()) DeleteFile(m_strTempFile);
  if (!m_strTempFolder.IsEmpty()) RemoveDirectory(m_strTempFolder);
}

BOOL CNewAttachmentInfo::SaveAttachmentToFile(CString path, BOOL overwrite, CMessageMgr&) {
  // CopyFile's last argument means "fail if it exists", hence the negation.
  return CopyFile(GetContentFile(), path, !overwrite);
}

MAILSTORE_ATTACHMENT* CNewAttachmentInfo::CreateBINAttachmentData() const {
  return RecordFor(m_strTempFile.IsEmpty() ? m_strFilePath : m_strTempFile);
}

CAttachmentInfo* CNewAttachmentInfo::Copy() const {
  auto* const copy = new CNewAttachmentInfo(GetContentFile(), !m_strTempFile.IsEmpty());
  // The constructor doesn't set this. Without it a picture of the body would become an ordinary
  // attachment in the copy.
  copy->SetHTMLAttachment(IsHTMLAttachment());
  return copy;
}

CSaved822AttachmentInfo::CSaved822AttachmentInfo(const PARSE822_PART* part) : m_pPart(part) {
  SetFileName(nameOf(*part));
  SetSize(part->size);
}

BOOL CSaved822AttachmentInfo::SaveAttachmentToFile(CString path, BOOL, CMessageMgr&) {
  // Both calls give 0 for success. A part that can't be decoded is saved as it came. `overwrite`
  // has no influence here.
  if (Parse822_SaveDecodedPart(m_pPart, path) != 0 && Parse822_SavePart(m_pPart, path) != 0)
    return FALSE;
  platform::markFileFromOutside(path.GetString());
  return TRUE;
}

CSavedBINAttachmentInfo::CSavedBINAttachmentInfo(CString storedFile, DWORD size, CString name)
    : m_strFile(storedFile) {
  SetFileName(name);
  SetSize(size);
}

BOOL CSavedBINAttachmentInfo::SaveAttachmentToFile(CString path, BOOL overwrite, CMessageMgr&) {
  return CopyFile(m_strFile, path, !overwrite);
}
