/*
 * Reads, writes and deletes an entry of the phone book through the connection manager's COM
 * objects, and watches and ends its connections. The constructor looks the entry up once, and the
 * methods do nothing or give an empty result if that failed. Records travel as byte arrays, which
 * recordFrom turns back into structures.
 */
#include "suite/signon/phone_book_entry.h"

#include "suite/basekit/basekit.h"
#include "suite/connclient/connclient.h"
#include "suite/installdata/installdata.h"
#include "suite/signon/resource.h"
#include "suite/skinframe/skinframe.h"

namespace {

template <class Record>
std::optional<Record> recordFrom(HRESULT result, SAFEARRAY* array) {
  std::optional<Record> record;
  if (SUCCEEDED(result) && array) {
    const std::string_view bytes = platform::arrayBytes(array);
    // A shorter array would leave part of the record unfilled, so it counts as no record; surplus
    // bytes are ignored.
    if (bytes.size() >= sizeof(Record))
      std::memcpy(&record.emplace(), bytes.data(), sizeof(Record));
  }
  // The array belongs to this side even after a failed call, so it is freed on each path.
  SafeArrayDestroy(array);
  return record;
}

}  // namespace

CPhoneBookEntry::CPhoneBookEntry(const CString& name) {
  CComPtr<IConnectoid> connectoid;
  if (SUCCEEDED(CoCreateInstance(CLSID_Connectoid, CLSCTX_ALL, &connectoid)) && connectoid &&
      SUCCEEDED(connectoid->FindByName(CComBSTR(name))))
    m_connectoid = connectoid;
}

std::optional<RASDIALPARAMS> CPhoneBookEntry::GetDialParams() {
  if (!m_connectoid) return std::nullopt;
  SAFEARRAY* array = nullptr;
  LONG hasPassword = FALSE;
  const HRESULT result = m_connectoid->GetDialParams(&array, &hasPassword);
  // HasPassword reports this value, so it means something only after GetDialParams.
  m_bHasPassword = static_cast<BOOL>(hasPassword);
  return recordFrom<RASDIALPARAMS>(result, array);
}

std::optional<RASENTRY> CPhoneBookEntry::GetProperties() {
  if (!m_connectoid) return std::nullopt;
  SAFEARRAY* array = nullptr;
  const HRESULT result = m_connectoid->GetProperties(&array);
  return recordFrom<RASENTRY>(result, array);
}

void CPhoneBookEntry::SetDialParams(const RASDIALPARAMS& parameters, BOOL keepPassword) {
  if (!m_connectoid) return;
  SAFEARRAY* const array = platform::newByteArray(&parameters, sizeof parameters);
  // The interface takes the opposite sense: its flag asks for the password to be removed.
  m_connectoid->SetDialParams(array, !keepPassword);
  SafeArrayDestroy(array);
}

void CPhoneBookEntry::Delete() {
  if (m_connectoid) m_connectoid->Delete();
}

bool IsConnectoidActive(const CString& entry) {
  COHEnumConnData connections;
  // If the connections can't be listed, the entry counts as not active, which also ends the wait
  // in HangUpAndWait.
  if (!connections.Load(CLSID_ActiveRASConnections)) return false;
  while (connections.Next())
    if (entry == connections.GetEntryName()) return true;
  return false;
}

void HangUpAndWait(CWnd* owner, const CString& entry) {
  constexpr DWORD look = 500, patience = 60'000;
  const CManagerPatience withManager;
  CComPtr<IOHConnect> manager;
  if (FAILED(CoCreateInstance(CLSID_OHConnect, CLSCTX_ALL, &manager)) || !manager) return;
  manager->HangUp(CComBSTR(entry));
  CString title;
  GetApplicationTitle(title, nullptr);
  CUpdateDlg status(owner);
  status.DoIt(owner, IDS_DISCONNECTING, title, FALSE, AfxGetApp()->LoadIcon(IDI_DISCONNECTING));
  // The state is looked at about every 500 milliseconds, for 60 seconds at most. Messages are
  // dispatched meanwhile, so the status window and its owner stay alive. The caller isn't told
  // whether the connection really went down.
  for (const DWORD start = GetTickCount();
       IsConnectoidActive(entry) && GetTickCount() - start < patience;)
    SleepAndDispatch(look);
  status.HideIt();
}
