#include "suite/update/patchcore/client/notices.h"

#include "suite/basekit/basekit.h"
#include "suite/update/patchcore/client/account.h"
#include "suite/update/patchcore/client/certificate.h"
#include "suite/update/patchcore/library.h"
#include "suite/update/patchcore/resource.h"
#include "suite/update/patchcore/update/update.h"

namespace {

constexpr int goOn = 0, stop = 1;

// "done/all"
struct Parts {
  CString done, all;
  explicit Parts(const CString& text)
      : done(text.SpanExcluding("/")), all(text.Mid(done.GetLength() + 1)) {}
};

// Whether the name of a channel's file stays inside the folder that it is joined to.
bool staysInside(const CString& name) {
  if (name.IsEmpty() || name.FindOneOf(":") >= 0 || name[0] == '\\' || name[0] == '/') return false;
  CString rest = name;
  rest.Replace('/', '\\');
  CStringArray parts;
  StringToStringArray(rest, parts, '\\');
  for (int i = 0; i < parts.GetSize(); ++i)
    if (parts[i] == "..") return false;
  return true;
}

}  // namespace

struct UpdateNotices::Notice {
  WORD first, last;
  int (UpdateNotices::*take)(WORD, const CString&);
};

const UpdateNotices::Notice UpdateNotices::notices[] = {
    {updateFetchesFile, updateFetchesFile, &UpdateNotices::FetchesFile},
    {updateReplacesFile, updateReplacesFile, &UpdateNotices::ReplacesFile},
    {updateSize, updateSize, &UpdateNotices::TellsSize},
    {updateDone, updateDone, &UpdateNotices::IsDone},
    {updateEnded, updateEnded, &UpdateNotices::HasEnded},
    {updateRemovesFile, updateRemovesFile, &UpdateNotices::RemovesFile},
    {updateDropsFile, updateDropsFile, &UpdateNotices::RemovesFile},
    {updateSignatureGood, updateSignatureGood, &UpdateNotices::SignatureIsGood},
    {updateSignatureGoodAgain, updateSignatureGoodAgain, &UpdateNotices::SignatureIsGood},
    {updateSignatureMissing, updateCertificateBad, &UpdateNotices::SignatureIsBad},
    {updateServerRefuses, updateServerRefuses, &UpdateNotices::ServerRefuses},
    {updateDiskFull, updateDiskFull, &UpdateNotices::DiskIsFull},
    {updateFolderNotWritable, updateFolderNotWritable, &UpdateNotices::FolderIsNotWritable},
    {updateStopped, updateStopped, &UpdateNotices::Stops},
    {updateServerUnknown, 1049, &UpdateNotices::Fails},
    {updateTransferStarts, updateTransferStarts, &UpdateNotices::TransferStarts},
    {updateBytes, updateBytes, &UpdateNotices::TellsBytes},
    {updatePercent, updatePercent, &UpdateNotices::TellsPercent},
};

int UpdateNotices::OnNotice(WORD code, const char* text, void* notices) {
  return static_cast<UpdateNotices*>(notices)->Take(code, text);
}

int UpdateNotices::OnAuthenticate(const char* scheme, const char*, char* buffer, int size, void*) {
  const CString credentials = getCredentials();
  if (lstrcmpi(scheme, "Basic") != 0 || credentials.IsEmpty() || credentials.GetLength() >= size)
    return -1;
  lstrcpyn(buffer, credentials, size);
  return 0;
}

int UpdateNotices::OnValue(const char*, char*, int, void*) { return -1; }

int UpdateNotices::Take(WORD code, const CString& text) {
  if (code != updateDone) m_last = code;
  if (m_update.IsTerminated()) return stop;
  const auto notice = std::ranges::find_if(
      notices, [=](const Notice& each) { return each.first <= code && code <= each.last; });
  return notice == std::end(notices) ? goOn : (this->*notice->take)(code, text);
}

// --- Files ---

int UpdateNotices::FetchesFile(WORD, const CString& name) {
  if (m_pDialog) m_pDialog->SetFile(name);
  return goOn;
}

// The installed file goes back to the channel's folder, since the client starts from it and keeps
// it for an undo.
int UpdateNotices::ReplacesFile(WORD, const CString& name) {
  if (!staysInside(name)) return Fails(updateAnswerDamaged, name), stop;
  const CString installed = m_session.GetLocation(name);
  if (installed.IsEmpty()) return goOn;
  CString target = m_update.GetChThread()->GetChannelDir(), folder;
  QvaPathAppend(target, name);
  folder = target;
  CreateDirectoryPath(PathCutFileName(folder));
  if (FileExists(installed) && FileCopy(installed, target) != 0)
    return Fails(updateFolderNotWritable, name), stop;
  m_session.ForgetLocation(name);
  return goOn;
}

int UpdateNotices::RemovesFile(WORD, const CString& name) {
  if (!staysInside(name)) return Fails(updateAnswerDamaged, name), stop;
  m_removed.push_back(name);
  return goOn;
}

int UpdateNotices::TellsSize(WORD, const CString& sizes) {
  m_kilobytes = std::max(std::atoll(Parts(sizes).all) / 1024, 1LL);
  return goOn;
}

// --- Ends ---

int UpdateNotices::IsDone(WORD, const CString&) {
  CloseWindow();
  forgetAttempts();
  m_update.WriteError(0);
  return goOn;
}

int UpdateNotices::HasEnded(WORD, const CString&) {
  CloseWindow();
  return goOn;
}

int UpdateNotices::Stops(WORD, const CString&) { return stop; }

// --- Whose it is ---

int UpdateNotices::SignatureIsGood(WORD, const CString&) {
  const UINT fault = findCertificateFault(m_session, m_update.GetChThread()->GetStatus().url);
  if (!fault) return goOn;
  m_update.Say(CString(MAKEINTRESOURCE(static_cast<int>(fault))), MB_ICONSTOP);
  m_update.Fail(m_last);
  m_session.Clean();
  return stop;
}

int UpdateNotices::SignatureIsBad(WORD code, const CString& text) {
  m_session.Clean();
  Fails(code, text);
  return stop;
}

// --- Trouble ---

int UpdateNotices::ServerRefuses(WORD code, const CString& status) {
  m_wantsPassword = status == "401";  // the client asks for it next
  if (m_wantsPassword) return goOn;
  if (m_update.GetUpdateMode() == CChThread::actionUpdate) countAttempt();
  Fails(code, status);
  return stop;
}

void UpdateNotices::TellWrongPassword() {
  if (m_last == updateServerRefuses && m_wantsPassword) Fails(m_last, {});
}

int UpdateNotices::DiskIsFull(WORD, const CString&) {
  if (m_update.MayTalk() && m_pDialog && m_update.DiskFullError()) return goOn;
  m_update.SetState(channelCancelled);
  return stop;
}

int UpdateNotices::FolderIsNotWritable(WORD, const CString&) {
  if (m_update.MayTalk())
    m_update.Say(CString(MAKEINTRESOURCE(IDS_FOLDER_NOT_WRITABLE)), MB_ICONSTOP);
  return goOn;
}

int UpdateNotices::Fails(WORD code, const CString&) {
  CloseWindow();
  m_update.Fail(code);
  if (!m_update.MayTalk()) return goOn;
  CString text;
  text.Format(IDS_SERVER_PROBLEM, code);
  m_update.Say(text, MB_ICONEXCLAMATION, code);
  return goOn;
}

// --- Progress ---

int UpdateNotices::TransferStarts(WORD, const CString&) {
  if (!m_update.MayTalk() || m_pDialog) return goOn;
  CString title;
  title.Format(IDS_DOWNLOADING, m_update.GetChThread()->GetStatus().name);
  m_pDialog = std::make_unique<CDownloadDlg>(m_update.GetOwner());
  if (!m_pDialog->Open(title)) CloseWindow();
  return goOn;
}

int UpdateNotices::TellsBytes(WORD, const CString& bytes) {
  const Parts parts(bytes);
  if (m_pDialog) m_pDialog->SetBytes(parts.done, parts.all);
  return goOn;
}

int UpdateNotices::TellsPercent(WORD, const CString& percent) {
  if (!m_pDialog) return goOn;
  m_pDialog->SetPercent(std::atoi(percent));
  if (!m_pDialog->IsCancelled()) return goOn;
  m_update.SetState(channelCancelled);
  return stop;
}
