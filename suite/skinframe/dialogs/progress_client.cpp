/*
 * Creates the COM servers that dial and register, and hands them the CLSID of the program's
 * progress object. Dialling keeps no state here, as each call makes its own manager; a
 * registration transaction stays in m_velt from Startvelt until Stopvelt. The dialog is a static
 * member shared by all clients, so the one set last counts, and passing null leaves it as it is.
 */
#include "suite/skinframe/dialogs/progress_client.h"

#include "suite/basekit/basekit.h"
#include "suite/interfaces/connection_manager.h"

CConnectionDlg* CProgressBase::m_pProgressDlg = nullptr;

namespace {

constexpr DWORD anyServer = CLSCTX_INPROC_SERVER | CLSCTX_INPROC_HANDLER | CLSCTX_LOCAL_SERVER;

// The class of the program's progress object, as the servers want it.
class ProgressClass {
 public:
  ProgressClass() : m_class(GetProgressCLSID()) {
    // Without a CLSID the array stays null. Both dialling methods then return E_FAIL, while
    // Startvelt passes the null on.
    if (m_class != GUID{}) m_array = platform::newByteArray(&m_class, sizeof m_class);
  }
  ~ProgressClass() {
    if (m_array) SafeArrayDestroy(m_array);
  }
  ProgressClass(const ProgressClass&) = delete;
  ProgressClass& operator=(const ProgressClass&) = delete;
  operator SAFEARRAY*() const { return m_array; }  // null when the program has none

 private:
  const GUID m_class;
  SAFEARRAY* m_array = nullptr;
};

CComPtr<IOHConnect> connectionManager() {
  CComPtr<IOHConnect> manager;
  CoCreateInstance(CLSID_OHConnect, anyServer, &manager);
  return manager;
}

}  // namespace

CProgressBase::~CProgressBase() = default;

HRESULT CProgressBase::Connect(const char* connectoid, const char* location,
                               CConnectionDlg* dialog) {
  if (dialog) SetProgressDlg(dialog);
  if (!connectoid || !*connectoid || !location || !*location) return E_INVALIDARG;
  const CComPtr<IOHConnect> manager = connectionManager();
  if (!manager) return E_NOINTERFACE;
  const ProgressClass progress;
  return progress ? manager->Dial(CComBSTR(connectoid), CComBSTR(location), progress) : E_FAIL;
}

HRESULT CProgressBase::ConnectToRegServer(CConnectionDlg* dialog) {
  if (dialog) SetProgressDlg(dialog);
  const CComPtr<IOHConnect> manager = connectionManager();
  if (!manager) return E_NOINTERFACE;
  const ProgressClass progress;
  return progress ? manager->DialRegServer(progress) : E_FAIL;
}

HRESULT CProgressBase::Startvelt(LONG action, CConnectionDlg* dialog) {
  if (dialog) SetProgressDlg(dialog);
  m_velt = nullptr;
  if (FAILED(CoCreateInstance(CLSID_Velt, anyServer, &m_velt))) return E_FAIL;
  const ProgressClass progress;
  const HRESULT result = m_velt->Start(action, progress);
  // S_FALSE ends the transaction too, and the caller still gets Start's own result.
  if (result != S_OK) Stopvelt();
  return result;
}

LONG CProgressBase::Stopvelt() {
  if (!m_velt) return 0;
  // Emptied before the wait, because a message dispatched during it may lead here again; that call
  // then finds null and returns 0.
  const CComPtr<IVelt> velt = std::exchange(m_velt, {});
  LONG thread = 0, result = 1;
  if (velt->GetThread(&thread) != S_OK || !thread) return result;
  velt->Stop();
  // The transaction may be reporting to this very thread.
  MsgWaitAndDispatchSingle(HANDLE(thread), INFINITE);
  velt->GetResult(&result);
  return result;
}

HRESULT CProgressBase::HangUp(BOOL all) {
  // Registration ends before the line goes down, and its result is what the caller gets, not that
  // of hanging up.
  const LONG result = Stopvelt();
  const CComPtr<IOHConnect> manager = connectionManager();
  if (!manager) return E_NOINTERFACE;
  if (all)
    manager->HangUpAll();
  else
    manager->HangUp(nullptr);
  return result;
}

BOOL CProgressBase::IsRasConnectionValid() {
  const CComPtr<IOHConnect> manager = connectionManager();
  return manager && manager->IsRasConnectionValid() == S_OK;
}
