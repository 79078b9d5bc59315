/*
 * Keeps the rules in their order, stores them in one file and runs them over a received message.
 * The file is a header, then a marker before each rule and a closing one at the end. Load and Save
 * build the new state completely before they give up the old one, and share one lock. ApplyRules
 * opens the message once and passes it from rule to rule until one asks to stop.
 */
#include "suite/postcore/filters/filter_rules.h"

#include <memory>

#include "suite/basekit/basekit.h"
#include "suite/basekit/lasting.h"
#include "suite/postcore/filters/filter_fields.h"
#include "suite/postcore/filters/filtered_message.h"
#include "suite/postcore/mail_engine.h"

namespace {

// Exactly 15 bytes without a closing zero; Load compares all of them, so a file with another
// header is refused.
constexpr char rulesHeader[15] = {'Q', 'v', 'n', 't', ';', 'f', 'r', 'u',
                                  'l', 'e', 's', ';', '5', '0', '0'};
constexpr char ruleFollows = ' ';
constexpr char endOfRules = 'X';

class CFileHandle {
 public:
  explicit CFileHandle(HANDLE file) : m_hFile(file) {}
  ~CFileHandle() { Close(); }
  CFileHandle(const CFileHandle&) = delete;
  CFileHandle& operator=(const CFileHandle&) = delete;
  void Close() {
    // The handle is exchanged for the invalid one, so the destructor does nothing after an
    // explicit Close.
    if (IsOpen()) CloseHandle(std::exchange(m_hFile, INVALID_HANDLE_VALUE));
  }
  bool IsOpen() const { return m_hFile != INVALID_HANDLE_VALUE; }
  operator HANDLE() const { return m_hFile; }

 private:
  HANDLE m_hFile;
};

}  // namespace

// The editor saves while a transfer may load.
CCriticalSection& CFilterRules::FileLock() {
  // One lock for all objects of the class, as the editor and a transfer each work with rules of
  // their own on the same file.
  static basekit::Lasting<CCriticalSection> section;
  return section.object;
}

void CFilterRules::ClearRules() {
  while (!m_lstRules.IsEmpty()) delete m_lstRules.RemoveHead();
}

int CFilterRules::Load(CString path) {
  const CSingleLock lock(&FileLock(), TRUE);
  const CFileHandle file(CreateFile(path, GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING,
                                    FILE_ATTRIBUTE_NORMAL, HANDLE{}));
  char header[sizeof rulesHeader], marker = 0;
  if (!file.IsOpen() || !readRecord(file, header) ||
      std::memcmp(header, rulesHeader, sizeof header) != 0 || !readRecord(file, marker)) {
    return 0;
  }
  // Owns the rules read so far: when a later one fails, its destructor deletes them and the list
  // here is untouched.
  CFilterRules loaded;
  while (marker != endOfRules) {
    auto rule = std::make_unique<CFilterRule>();
    if (!rule->Load(file) || !readRecord(file, marker)) return 0;
    loaded.m_lstRules.AddTail(rule.release());
  }
  ClearRules();
  // This copies the pointers only. `loaded` has to forget them afterwards, or its destructor would
  // delete the rules that now belong here.
  m_lstRules.AddTail(&loaded.m_lstRules);
  loaded.m_lstRules.RemoveAll();
  return 1;
}

int CFilterRules::LoadIfChanged(CString path) {
  WIN32_FILE_ATTRIBUTE_DATA now{};
  if (!GetFileAttributesEx(path, GetFileExInfoStandard, &now)) return 0;
  const TVersion version{path, now.ftLastWriteTime.dwHighDateTime,
                         now.ftLastWriteTime.dwLowDateTime, now.nFileSizeLow};
  // The version was taken before loading, so a file replaced in between is loaded again next time.
  // A failed load leaves an empty version, which makes the next call try again.
  if (version != m_version) m_version = Load(path) ? version : TVersion();
  return m_version != TVersion();
}

int CFilterRules::Save(CString path, int overwrite) {
  const CSingleLock lock(&FileLock(), TRUE);
  if (!overwrite && FileExists(path)) return 0;
  const CString draft = path + ".new";
  CFileHandle file(
      CreateFile(draft, GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL, HANDLE{}));
  int isWritten = file.IsOpen() && writeRecord(file, rulesHeader);
  for (POSITION position = m_lstRules.GetHeadPosition(); isWritten && position;) {
    const CFilterRule* const rule = m_lstRules.GetNext(position);
    isWritten = writeRecord(file, ruleFollows) && rule->Save(file);
  }
  isWritten = isWritten && writeRecord(file, endOfRules);
  // The draft was opened without sharing, so it has to be closed before it can take the place of
  // the old file.
  file.Close();
  if (isWritten && replaceFileWith(path, draft)) return 1;
  DeleteFile(draft);
  return 0;
}

void CFilterRules::DisableRulesFor(DWORD folder) {
  for (POSITION position = m_lstRules.GetHeadPosition(); position;) {
    CFilterRule* const rule = m_lstRules.GetNext(position);
    const CFilterAction action = rule->GetAction();
    // Other actions have no target folder that could be gone, so their rules stay as they are.
    const BOOL isFiling = action.GetAction() == filterMove || action.GetAction() == filterCopy;
    if (isFiling && action.GetTargetFolderID() == folder) rule->SetState(ruleInvalid);
  }
}

// Each rule is given the message where it came in, also when an earlier one has moved it.
void CFilterRules::ApplyRules(DWORD folder, DWORD message, CMailEngine& engine, DWORD& newFolder) {
  // With no rule on, the message isn't even looked up, and `newFolder` keeps the caller's value.
  BOOL isAnyOn = FALSE;
  for (POSITION position = m_lstRules.GetHeadPosition(); position && !isAnyOn;)
    isAnyOn = m_lstRules.GetNext(position)->GetState() == ruleOn;
  if (!isAnyOn) return;
  CMessageMgr& messages = engine.GetMessageMgr();
  CMessageInfo* found = nullptr;
  if (!messages.GetMessageInfo(folder, message, found)) return;
  // Has to outlive `filtered`, which holds a reference to it.
  const std::unique_ptr<CMessageInfo> info(found);
  CString file;
  if (!messages.OpenMessage(folder, message, file)) return;
  CFilteredMessage filtered(*info, engine);
  int stop = 0;
  for (POSITION position = m_lstRules.GetHeadPosition(); position && !stop;)
    m_lstRules.GetNext(position)->ApplyRule(filtered, stop, newFolder);
  messages.CloseMessage(folder, message);
}
