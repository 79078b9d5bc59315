#include "suite/skinframe/dialogs/connection_dialog.h"

#include "platform/desktop/objects.h"
#include "platform/telephony/ras.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/connclient/connclient.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/controls/progress_bitmap.h"
#include "suite/skinframe/controls/shockwave_flash.h"
#include "suite/skinframe/dialogs/dialog_frame.h"
#include "suite/skinframe/dialogs/message_box_dialog.h"
#include "suite/skinframe/dialogs/text_room.h"
#include "suite/skinframe/library.h"
#include "suite/skinframe/resource.h"

IMPLEMENT_DYNCREATE(CConnectionDlg, CEDialog)

BEGIN_MESSAGE_MAP(CConnectionDlg, CEDialog)
ON_WM_CTLCOLOR()
ON_WM_TIMER()
ON_WM_SYSCOMMAND()
ON_COMMAND(IDC_CONNECTION_CANCEL, &CConnectionDlg::OnCancelButton)
ON_MESSAGE(WM_PROGRESS_DESTROY, &CConnectionDlg::OnDestroyDlg)
ON_MESSAGE(WM_PROGRESS_UPDATE, &CConnectionDlg::OnUpdate)
ON_MESSAGE(WM_PROGRESS_DONE, &CConnectionDlg::OnDone)
ON_MESSAGE(WM_PROGRESS_START, &CConnectionDlg::OnStart)
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR closingTimer = 1;
constexpr UINT_PTR watchTimer = 2;
constexpr UINT timerPeriod = 500;

constexpr DWORD serverRefusals = 0xFFF00000;  // of a progress command
constexpr int maxAttempts = 4;
constexpr int maxText = 255;  // of a line; a server may send much more

constexpr struct {
  LONG action;
  UINT title;
} transactionTitles[] = {
    {MT_CREATE_ACCOUNT, IDS_REGISTERING_ACCOUNT},
    {MT_RETRIEVE_ACCOUNT, IDS_RETRIEVING_ACCOUNT},
    {MT_RETRIEVE_ACCOUNT_NOLISTS, IDS_RETRIEVING_ACCOUNT},
    {MT_UPDATE_ACCOUNT, IDS_SENDING_CHANGES},
    {MT_GET_PHONE_LIST, IDS_UPDATING_NUMBERS},
    {MT_GET_PREFERRED_PHONE_LIST, IDS_UPDATING_NUMBERS},
    {MT_GET_ALL_LISTS, IDS_GETTING_LATEST},
    {MT_CREATE_MAILBOX, IDS_REGISTERING_MAILBOX},
};

bool isDialupConnection() {
  COHEnumConnData connections;
  return connections.Load(CLSID_ActiveRASConnections) && connections.IsConnected() &&
         connections.GetCount() > 0;
}

}  // namespace

CConnectionDlg::CConnectionDlg() = default;

CConnectionDlg::CConnectionDlg(DWORD type, LONG action, UINT templateId, CWnd* parent)
    : CEDialog(templateId ? templateId : IDD_CONNECTION, parent),
      m_lAction(action),
      m_dwType(type),
      m_bProductInstalled(CSetupData::IsComponentInstalled(nullptr)) {}

CConnectionDlg::~CConnectionDlg() {
  if (m_bDialedRegServer) m_progress.HangUp(FALSE);
  if (CProgressBase::m_pProgressDlg == this) m_progress.SetProgressDlg(nullptr);
}

void CConnectionDlg::SetData(const char* connectoid, const char* location) {
  m_strConnectoid = connectoid;
  m_strLocation = location;
}

void CConnectionDlg::SetUseMovie() { m_dwType = (m_dwType | PD_MOVIE) & ~DWORD{PD_BITMAPS}; }

void CConnectionDlg::SetBitmaps(int fullId, int emptyId, int steps) {
  m_dwType = (m_dwType | PD_BITMAPS) & ~DWORD{PD_MOVIE};
  m_nFullID = static_cast<UINT>(fullId);
  m_nEmptyID = static_cast<UINT>(emptyId);
  m_nSteps = steps;
}

void CConnectionDlg::SetBitmaps(const CString& fullFile, const CString& emptyFile, int steps) {
  SetBitmaps(0, 0, steps);
  m_strFullFile = fullFile;
  m_strEmptyFile = emptyFile;
}

// ---- Errors ------------------------------------------------------------------------------------

void CConnectionDlg::SetError(int error) {
  if (m_nError == connectionSucceeded) m_nError = error;
}

HRESULT CConnectionDlg::SetErrorInfo(const char* text, DWORD helpId, const char* helpFile,
                                     DWORD rasError) {
  const CSingleLock lock(&m_lock, TRUE);
  m_strError = text;
  m_dwErrorHelpID = helpId;
  m_strErrorHelpFile = helpFile;
  m_dwRasError = rasError;
  return S_OK;
}

HRESULT CConnectionDlg::GetErrorInfo(CString& text, DWORD& helpId, CString& helpFile) {
  const CSingleLock lock(&m_lock, TRUE);
  text = m_strError;
  helpId = m_dwErrorHelpID;
  helpFile = m_strErrorHelpFile;
  return S_OK;
}

// ---- Opening -----------------------------------------------------------------------------------

// The object may be shown again after a server message; what its caller chose stays.
void CConnectionDlg::Init() {
  m_bReuseObject = m_bShown;
  m_bShown = TRUE;
  m_pPicture.reset();
  m_pSteps = nullptr;
  m_strStatus.Empty();
  m_strDetail.Empty();
  m_dwLastCommand = 0;
  m_bProgressAlive = FALSE;
  m_bReadyToClose = m_bCloseRequested = m_bClosing = m_bCancelAllowed = m_bDialing = FALSE;
  m_bProgressSeen = FALSE;
  m_nError = connectionSucceeded;
  m_nResult = IDOK;
  SetErrorInfo(nullptr, 0, nullptr, 0);
}

void CConnectionDlg::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Text(exchange, IDC_CONNECTION_STATUS, m_strStatus);
  DDV_MaxChars(exchange, m_strStatus, maxText);
  DDX_Text(exchange, IDC_CONNECTION_DETAIL, m_strDetail);
  DDV_MaxChars(exchange, m_strDetail, maxText);
}

BOOL CConnectionDlg::OnInitDialog() {
  Init();
  GetDlgItemText(IDC_CONNECTION_STATUS, m_strStatus);
  CEDialog::OnInitDialog();
  const HICON icon = AfxGetApp()->LoadIcon(m_bProductInstalled ? IDI_PRODUCT : IDI_SETUP);
  SetIcon(icon, TRUE);
  SetIcon(icon, FALSE);
  GetDlgItem(IDC_CONNECTION_CANCEL)->EnableWindow(FALSE);

  CWnd* const placeholder = GetDlgItem(IDC_CONNECTION_PICTURE);
  CRect place;
  placeholder->GetWindowRect(&place);
  ScreenToClient(&place);
  placeholder->DestroyWindow();
  if (m_dwType & PD_MOVIE) ShowMovie(place);
  // Without a movie the pictures tell that something happens.
  if (!m_pPicture && (m_dwType & (PD_MOVIE | PD_BITMAPS))) ShowPictures(place);
  if (m_pPicture)
    m_pPicture->SetWindowPos(GetDlgItem(IDC_CONNECTION_FRAME), 0, 0, 0, 0,
                             SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
  PostMessage(WM_PROGRESS_START);
  return FALSE;
}

void CConnectionDlg::ShowPictures(const CRect& place) {
  auto picture = std::make_unique<CProgressBitmap>();
  picture->Create("", WS_CHILD | WS_VISIBLE, place, this, IDC_CONNECTION_PICTURE);
  if (m_nSteps) picture->SetSteps(m_nSteps);
  const bool loaded = m_nFullID && m_nEmptyID ? picture->Load(m_nFullID, m_nEmptyID)
                      : !m_strFullFile.IsEmpty() && !m_strEmptyFile.IsEmpty()
                          ? picture->Load(m_strFullFile, m_strEmptyFile)
                          : picture->Load(IDB_PROGRESS_FULL, IDB_PROGRESS_EMPTY);
  if (!loaded) return;
  m_pSteps = picture.get();
  m_pPicture = std::move(picture);
}

void CConnectionDlg::ShowMovie(const CRect& place) {
  CString script = GetInstallDir();
  QvaPathAppend(script, "SETUP.CFG");
  CSetupCfg configuration;
  CMediaEntry clip;
  if (configuration.SetFile(script) != 0 || configuration.GetMediaEntry("RegConnection", clip) != 0)
    return;
  CString extension;
  CString file = clip.GetFile();
  GetFileExtention(file, extension);
  if (extension.CompareNoCase(".SWF") == 0) {
    if (FileExists(file)) ShowFlashMovie(file, place);
  } else if (extension.CompareNoCase(".AVI") == 0) {
    auto movie = std::make_unique<CAnimateCtrl>();
    if (movie->Create(WS_CHILD | WS_VISIBLE | ACS_TRANSPARENT | ACS_AUTOPLAY, place, this,
                      IDC_CONNECTION_PICTURE) &&
        movie->Open(file))
      m_pPicture = std::move(movie);
  }
}

void CConnectionDlg::ShowFlashMovie(const CString& file, const CRect& place) {
  auto movie = std::make_unique<CShockwaveFlash>();
  if (!movie->Create(nullptr, WS_CHILD | WS_VISIBLE, place, this, IDC_CONNECTION_PICTURE)) return;
  movie->SetMenu(FALSE);
  movie->SetMovie("FILE://" + file);
  movie->Play();
  m_pPicture = std::move(movie);
}

void CConnectionDlg::SetTitle() {
  if (!(m_dwType & PD_REGSERVER)) {
    CString name = m_strConnectoid;
    constexpr char prefix[] = "Quorvanta ";
    if (name.Left(sizeof prefix - 1) == prefix) name = name.Mid(sizeof prefix - 1);
    CString title = skinframe::libraryString(IDS_CONNECTING_TO);
    title.Replace("%1", name);
    SetWindowText(title);
    return;
  }
  CString title = connectionDialogCaption, what;
  if (!m_bProductInstalled) title += " Setup";
  const LONG action = m_lAction & ~LONG{MT_FLAG_ENCRYPT};
  for (const auto& entry : transactionTitles)
    if (entry.action == action) what = skinframe::libraryString(entry.title);
  SetWindowText(title + " - " + what);
}

// ---- The job -----------------------------------------------------------------------------------

LRESULT CConnectionDlg::OnStart(WPARAM, LPARAM) {
  m_bCancelAllowed = TRUE;
  SetTitle();
  if (m_dwType & PD_REGSERVER)
    StartRegistration();
  else if (m_dwType & PD_DIAL)
    StartDial();
  if (m_nError != connectionSucceeded)
    PostDestroyMessage(IDCANCEL);
  else if (m_bCancelAllowed)
    AllowCancel();
  return 0;
}

void CConnectionDlg::StartDial() {
  if (m_dwType & PD_LAN)
    PostMessage(WM_PROGRESS_DONE, progressConnectionManager,
                CConnectionHelper::IsConnectedNow() ? S_OK : S_FALSE);
  else
    WatchDial(m_progress.Connect(m_strConnectoid, m_strLocation, this));
}

void CConnectionDlg::StartRegistration() {
  const auto connected = [this](bool is) {
    PostMessage(WM_PROGRESS_DONE, progressConnectionManager, is ? S_OK : S_FALSE);
  };
  if ((m_dwType & PD_USE_EXISTING_CONNECTION) && CConnectionHelper::IsConnectedNow()) {
    connected(true);
  } else if (m_bReuseObject && m_progress.IsRasConnectionValid()) {
    connected(true);
  } else if (m_dwType & PD_LAN) {
    connected(CConnectionHelper::IsConnectedNow());
  } else if (isDialupConnection()) {
    SetError(connectionInUse);
  } else {
    m_bDialedRegServer = TRUE;
    WatchDial(m_progress.ConnectToRegServer(this));
  }
}

// A dial can be cancelled once it has begun. Should the connection manager go, nobody else would
// tell.
void CConnectionDlg::WatchDial(HRESULT started) {
  if (started != S_OK) {
    SetError(connectionNotStarted);
    return;
  }
  m_bCancelAllowed = FALSE;
  m_bDialing = TRUE;
  SetTimer(watchTimer, timerPeriod);
}

// It holds the progress object while it dials. Its mutex may be a successor's.
bool CConnectionDlg::IsManagerGone() {
  if (m_bProgressAlive) m_bProgressSeen = TRUE;
  return !m_bProgressAlive && (m_bProgressSeen || !basekit::isHeld("Q50_ConnMngr_Mutex"));
}

void CConnectionDlg::AllowCancel() {
  m_bCancelAllowed = TRUE;
  CWnd* const button = GetDlgItem(IDC_CONNECTION_CANCEL);
  button->EnableWindow();
  button->SetFocus();
}

LRESULT CConnectionDlg::OnUpdate(WPARAM wParam, LPARAM lParam) {
  const std::unique_ptr<char[]> texts(reinterpret_cast<char*>(lParam));
  const CString status = texts.get();
  const CString detail = texts ? texts.get() + status.GetLength() + 1 : nullptr;
  const auto command = static_cast<DWORD>(wParam);
  if (!(command & progressStep) && !m_bCancelAllowed && !m_bClosing) AllowCancel();
  if (m_pSteps) {
    if (command & progressStartPicture)
      m_pSteps->Reset();
    else if (command & progressStep)
      m_pSteps->Step();
  }
  if (!(command & progressMessage)) {
    ShowStatus(status, detail);
  } else if (command & serverRefusals) {
    TakeRefusal(command, status);
    ShowStatus(status, detail);
    makeRoomForText(*this, IDC_CONNECTION_STATUS);
  } else {
    ShowStatus("", detail);
    constexpr DWORD seconds = 10000;
    ETimedMessageBox(m_hWnd, status, connectionDialogCaption, seconds, MB_ICONINFORMATION);
  }
  return 0;
}

int CConnectionDlg::Ask(const char* question, UINT buttons) {
  if (m_bCloseRequested) return IDCANCEL;
  EMSGBOXEXPARAMS parameters{};
  parameters.cbSize = sizeof parameters;
  parameters.hwndOwner = m_hWnd;
  parameters.lpszText = question;
  parameters.lpszCaption = connectionDialogCaption;
  parameters.uType = buttons | MB_ICONQUESTION;
  CEMessageBox box(parameters);
  m_pQuestion = &box;
  const INT_PTR answer = box.DoModal();
  m_pQuestion = nullptr;
  return box.GetAnswer(answer);
}

void CConnectionDlg::ShowStatus(const CString& status, const CString& detail) {
  if (!status.IsEmpty()) m_strStatus = cutToSize(status, maxText);
  if (!detail.IsEmpty()) m_strDetail = cutToSize(detail, maxText);
  UpdateData(FALSE);
}

// The server didn't take some data. The user may correct them and try again on the same line.
void CConnectionDlg::TakeRefusal(DWORD command, const CString& text) {
  {
    const CSingleLock lock(&m_lock, TRUE);
    m_strError = text;
  }
  m_dwLastCommand = command;
  ++m_nAttempts;
  SetError(m_nAttempts < maxAttempts ? connectionServerMessage : connectionTooManyTries);
  PostDestroyMessage(IDCANCEL);
}

LRESULT CConnectionDlg::OnDone(WPARAM module, LPARAM lParam) {
  const auto result = static_cast<HRESULT>(lParam);
  DWORD rasError, helpId;
  {
    const CSingleLock lock(&m_lock, TRUE);
    rasError = m_dwRasError;
    helpId = m_dwErrorHelpID;
  }
  if (module == progressConnectionManager) {
    const bool dialed = std::exchange(m_bDialing, FALSE);
    if (result != S_OK)
      Fail(rasError == ERROR_AUTHENTICATION_FAILURE ? connectionRefused : connectionFailed);
    else if (m_dwType & PD_REGSERVER)
      StartTransaction(dialed, helpId);
    else
      PostDestroyMessage(IDOK);
  } else if (result != S_OK) {
    Fail(result == E_ACCESSDENIED ? connectionRefused : connectionFailed);
  } else {
    PostDestroyMessage(IDOK);
  }
  return 0;
}

void CConnectionDlg::Fail(int error) {
  SetError(error);
  PostDestroyMessage(IDCANCEL);
}

void CConnectionDlg::StartTransaction(bool dialed, DWORD helpId) {
  // A call that ends at the provider itself isn't enciphered; that holds for another try on it too.
  constexpr DWORD directCall = 1;
  if (dialed) m_bDirectCall = helpId == directCall;
  ShowStatus(skinframe::libraryString(IDS_REGISTRATION_CONNECTED), "");
  const LONG action = m_bDirectCall ? m_lAction : m_lAction | MT_FLAG_ENCRYPT;
  if (m_progress.Startvelt(action, this) != S_OK) Fail(connectionFailed);
}

// ---- Closing -----------------------------------------------------------------------------------

void CConnectionDlg::PostDestroyMessage(int result) {
  if (m_hWnd) PostMessage(WM_PROGRESS_DESTROY, static_cast<WPARAM>(result));
}

LRESULT CConnectionDlg::OnDestroyDlg(WPARAM result, LPARAM) {
  if (m_pQuestion) {
    // The server waits for an answer, and this thread would wait for the server.
    m_pQuestion->EndDialog(IDCANCEL);
    PostDestroyMessage(static_cast<int>(result));
    return 0;
  }
  if (std::exchange(m_bCloseRequested, TRUE)) return 0;
  m_bCancelAllowed = m_bDialing = FALSE;
  GetDlgItem(IDC_CONNECTION_CANCEL)->EnableWindow(FALSE);
  m_bClosing = TRUE;
  m_nResult = static_cast<int>(result);
  const bool mayTryAgain = m_nError == connectionServerMessage;
  if (m_dwType & PD_REGSERVER) {
    if (mayTryAgain || !std::exchange(m_bDialedRegServer, FALSE))
      m_progress.Stopvelt();
    else
      m_progress.HangUp(FALSE);
  } else if (m_nResult != IDOK) {
    m_progress.HangUp(FALSE);
  }
  if (!mayTryAgain) m_nAttempts = 0;
  SetTimer(closingTimer, timerPeriod);
  return 0;
}

void CConnectionDlg::OnTimer(UINT_PTR timer) {
  if (timer == watchTimer) {
    if (!m_bDialing) {
      KillTimer(watchTimer);
    } else if (IsManagerGone()) {
      m_bDialing = FALSE;
      Fail(connectionFailed);
    }
    return;
  }
  if (m_bReadyToClose) {
    KillTimer(closingTimer);
    EndDialog(m_nResult);
  } else if (m_bProgressAlive) {
    _TRACE("The connection dialog waits for its progress object");
  } else {
    m_bReadyToClose = TRUE;
  }
}

void CConnectionDlg::OnCancelButton() { OnCancel(); }

void CConnectionDlg::OnCancel() {
  if (!m_bCancelAllowed) return;
  SetError(connectionCancelled);
  PostDestroyMessage(IDCANCEL);
}

// Only the job itself can succeed.
void CConnectionDlg::OnOK() {}

void CConnectionDlg::OnSysCommand(UINT command, LPARAM lParam) {
  if ((command & 0xFFF0) == SC_CLOSE)
    OnCancel();
  else
    CEDialog::OnSysCommand(command, lParam);
}

HBRUSH CConnectionDlg::OnCtlColor(CDC* dc, CWnd* control, UINT type) {
  const HBRUSH usual = CEDialog::OnCtlColor(dc, control, type);
  if (control->GetDlgCtrlID() != IDC_CONNECTION_PICTURE) return usual;
  return HBRUSH(GetStockObject(NULL_BRUSH));
}
