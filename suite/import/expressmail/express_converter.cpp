#include "suite/import/expressmail/express_converter.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/import/expressmail/express_file.h"
#include "suite/import/expressmail/express_folders.h"
#include "suite/import/expressmail/mailbox_file.h"
#include "suite/import/shared/converter_library.h"

namespace {

constexpr char browserKey[] = "Software\\Microsoft\\Internet Explorer";
constexpr char identitiesKey[] = "Identities";
constexpr char storeKey[] = "\\Software\\Microsoft\\Outlook Express\\5.0";

constexpr DWORD longestRecord = 0x4000;
enum Attribute : BYTE { messageMarks = 0x01, textPlace = 0x04 };
constexpr DWORD markRead = 0x80;

// A file in the temporary folder that goes with the object. Other programs have others.
class TemporaryFile {
 public:
  explicit TemporaryFile(const char* name) {
    GetWindowsTempDir(m_path);
    QvaPathAppend(m_path, name);
    m_path.AppendFormat(".%u", GetCurrentProcessId());
  }
  ~TemporaryFile() { DeleteFile(m_path); }
  TemporaryFile(const TemporaryFile&) = delete;
  TemporaryFile& operator=(const TemporaryFile&) = delete;
  const CString& path() const { return m_path; }

 private:
  CString m_path;
};

// Tells the caller how far the import is, not more often than somebody can see.
class Progress {
 public:
  Progress(const char* folder, void* context, ImportProgressCallback callback)
      : m_folder(folder), m_context(context), m_callback(callback) {}

  // False from then on when the user wants to stop.
  bool Add(int bytes) {
    constexpr int step = 0x10000;
    m_nUntold += bytes;
    return m_nUntold < step ? m_bGoesOn : Tell();
  }
  bool Tell() {
    if (m_bGoesOn && m_callback)
      m_bGoesOn = m_callback(std::exchange(m_nUntold, 0), m_folder, m_context) != 0;
    return m_bGoesOn;
  }
  bool GoesOn() const { return m_bGoesOn; }

 private:
  const char* const m_folder;
  void* const m_context;
  const ImportProgressCallback m_callback;
  int m_nUntold = 0;
  BOOL m_bGoesOn = TRUE;
};

struct Message {
  int size;
  bool wasRead;
  // Half of a message is done once it is in the mailbox file.
  int FirstHalf() const { return size / 2; }
  int SecondHalf() const { return size - size / 2; }
};

// What became of a folder's messages on their way into the mailbox file.
struct Conversion {
  HRESULT result = S_OK;
  bool isEmpty = false;
  CString error;  // also when only some messages can't be read
  std::vector<Message> messages;
};

void convertMessages(CExpressFile& file, const CString& name, CMailboxWriter& mailbox,
                     Progress& progress, Conversion& conversion) {
  const std::vector<DWORD> records = file.CollectRecords();
  if (records.empty()) {
    conversion.isEmpty = true;
    conversion.error.Format("No messages found in mailbox: %s\n", name);
    return;
  }
  for (const DWORD offset : records) {
    const std::optional<CExpressRecord> record = file.ReadRecord(offset, longestRecord);
    std::optional<DWORD> next = record ? record->GetNumber(textPlace).value_or(0) : 0;
    if (*next == 0) continue;
    std::string text;
    while (next && *next != 0) next = file.ReadBlock(*next, text);
    if (!next) conversion.error.Format("Error reading message from %s \n", name);
    if (text.empty()) continue;
    mailbox.Add(text);
    const bool wasRead = record->GetNumber(messageMarks).value_or(0) & markRead;
    conversion.messages.push_back({static_cast<int>(text.size()), wasRead});
    if (!progress.Add(conversion.messages.back().FirstHalf())) return;
  }
}

HRESULT errorOf(CFileException* failure) {
  const LONG error = failure->m_lOsError;
  failure->Delete();
  return error ? error : S_FALSE;
}

Conversion convertFolder(CExpressFile& file, const CString& name, const CString& mailboxPath,
                         Progress& progress) {
  Conversion conversion;
  try {
    CMailboxWriter mailbox(mailboxPath);
    convertMessages(file, name, mailbox, progress, conversion);
  } catch (CFileException* failure) {
    conversion.result = errorOf(failure);
    conversion.error.Format("Could not open file %s\n", mailboxPath);
  }
  return conversion;
}

// Ends with the error of the first message that couldn't be stored. When the user stops it, those
// before stay.
HRESULT handOver(const CString& mailboxPath, const std::vector<Message>& messages,
                 const char* profile, const char* folder, Progress& progress) {
  const BoundLibrary store(LoadOHLibraryEx("expressbridge.dll"));
  int (*addUnread)(const char* profile, const char* message, const char* folder) = nullptr;
  decltype(addUnread) addRead = nullptr;
  if (!store.find("DoMailConvert", addUnread)) return S_FALSE;
  if (!store.find("DoReadMailConvert", addRead)) addRead = addUnread;
  const TemporaryFile file("qvmail.eml");
  try {
    CMailboxReader mailbox(mailboxPath);
    for (const Message& message : messages) {
      mailbox.Extract(file.path());
      const auto add = message.wasRead ? addRead : addUnread;
      if (const int error = add(profile, file.path(), folder)) return error;
      DeleteFile(file.path());  // to write into it anew would take longer
      if (!progress.Add(message.SecondHalf())) return S_OK;
    }
    progress.Tell();
  } catch (CFileException* failure) {
    return errorOf(failure);
  }
  return S_OK;
}

CString importFailed(HRESULT error) {
  char reason[MAX_PATH] = "";
  if (error == HRESULT{ERROR_BUSY})
    lstrcpyn(reason, "Another import is running.  Try again when it has ended.", sizeof reason);
  if (error == HRESULT{ERROR_DISK_FULL})
    FormatMessage(FORMAT_MESSAGE_FROM_SYSTEM, nullptr, ERROR_DISK_FULL, 0, reason, sizeof reason,
                  nullptr);
  return CString("Import to Quorvanta Mail Client failed.\n") + CString(reason).TrimRight();
}

// Environment variables in the text are replaced where the value's type asks for it.
CString readPath(CRegistry& registry, LPCSTR name) {
  CRegistry::KeyValueTypes type = CRegistry::typeNone;
  DWORD size = 0;
  CString text;
  registry.QueryValue(name, type, nullptr, size);
  if (!registry.GetValue(name, text) || type != CRegistry::typeExpandableString) return text;
  std::string expanded(ExpandEnvironmentStrings(text, nullptr, 0), '\0');
  ExpandEnvironmentStrings(text, expanded.data(), static_cast<DWORD>(expanded.size()));
  return expanded.c_str();
}

}  // namespace

HRESULT CExpressMailConverter::EnumSources(DWORD, ConverterCallback callback, void* context) {
  if (!callback) return E_INVALIDARG;
  CRegistry browser;
  if (basekit::openKey(browser, HKEY_LOCAL_MACHINE, browserKey, CRegistry::permissionRead)) {
    CString version;
    if (!browser.GetValue("Version", version) || version.Left(2) != "5.") return S_FALSE;
  }
  return offerConverter<CExpressMailConverter>(converterSource, callback, context,
                                               [](CExpressMailConverter&) { return true; });
}

HRESULT CExpressMailConverter::GetInfo(ConverterInfo* info) {
  return Describe(info, {converterSource, productExpressMail, kindMail, "Outlook Express"}, "5.0");
}

HRESULT CExpressMailConverter::GetDefaultStoreFolder(char* path, int* found, int* reserved) {
  CRegistry identity;
  const CString user = basekit::readText(HKEY_CURRENT_USER, identitiesKey, "Default User ID",
                                         CRegistry::permissionRead);
  CString folder;
  if (!user.IsEmpty() &&
      basekit::openKey(identity, HKEY_CURRENT_USER, CString(identitiesKey) + "\\" + user + storeKey,
                       CRegistry::permissionRead))
    folder = readPath(identity, "Store Root");
  lstrcpyn(path, folder, MAX_PATH);
  *found = !folder.IsEmpty();
  *reserved = 1;
  return *found ? S_OK : S_FALSE;
}

HRESULT CExpressMailConverter::CheckStoreFolder(const char* folder) {
  return folder && *folder && FileExists(CString(folder) + "\\Folders.dbx") ? S_OK : S_FALSE;
}

HRESULT CExpressMailConverter::GetFolderList(const char* folder, MailFolderList* list) {
  if (!folder || !list) return E_INVALIDARG;
  const std::vector<ExpressFolder> folders = readExpressFolders(folder);
  if (folders.empty()) return S_FALSE;
  list->items = new MailFolderInfo*[folders.size()];
  list->count = 0;
  for (const ExpressFolder& found : folders) {
    auto info = std::make_unique<MailFolderInfo>();
    lstrcpyn(info->store, folder, sizeof info->store);
    lstrcpyn(info->path, found.path, sizeof info->path);
    lstrcpyn(info->file, found.file, sizeof info->file);
    lstrcpyn(info->name, found.name, sizeof info->name);
    CFileStatus status;
    const bool hasFile =
        !found.file.IsEmpty() && CFile::GetStatus(CString(folder) + "\\" + found.file, status);
    info->size = hasFile ? static_cast<DWORD>(status.m_size) : 0;
    list->items[list->count++] = info.release();
  }
  return S_OK;
}

HRESULT CExpressMailConverter::ImportFolder(MailFolderInfo* folder, const char* profile, int* stop,
                                            char* message, void* context,
                                            ImportProgressCallback callback) {
  const auto end = [&](int stops, const char* text, HRESULT result) {
    *stop = stops;
    lstrcpyn(message, text, MAX_PATH);
    return result;
  };
  // What the text tells is no trouble that anybody must be stopped for: no mail is lost.
  if (!*folder->file) return end(*stop, "Folder Filename Empty\n", S_OK);
  CString path = folder->store;
  QvaPathAppend(path, CString(folder->file).TrimLeft('\\'));
  CExpressFile file;
  if (!file.Open(path) || !file.HoldsMessages())
    return end(FALSE, "Could not open input file " + path + "\n", S_FALSE);

  Progress progress(folder->name, context, callback);
  if (!progress.Tell()) return end(TRUE, "", S_FALSE);
  const TemporaryFile mailbox("q5impdest");
  const Conversion conversion = convertFolder(file, folder->name, mailbox.path(), progress);
  if (!progress.GoesOn()) return end(TRUE, "", S_FALSE);
  // The next folders would have no room either.
  if (conversion.result == HRESULT{ERROR_DISK_FULL})
    return end(TRUE, importFailed(conversion.result), conversion.result);
  if (conversion.result != S_OK || conversion.isEmpty)
    return end(FALSE, conversion.error, conversion.result);
  if (const HRESULT error =
          handOver(mailbox.path(), conversion.messages, profile, folder->path, progress))
    return end(TRUE, importFailed(error), S_FALSE);
  if (!progress.GoesOn()) return end(TRUE, "", S_FALSE);
  return end(FALSE, conversion.error, conversion.error.IsEmpty() ? S_OK : S_FALSE);
}

CONVERTER_LIBRARY(CExpressMailConverter, "{AE0482D8-B2CA-4A95-A01A-7E52F3B256AA}")
