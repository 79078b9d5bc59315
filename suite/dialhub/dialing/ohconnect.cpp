#include "suite/dialhub/dialing/ohconnect.h"

#include "suite/dialhub/app.h"
#include "suite/dialhub/dialing/connections.h"
#include "suite/dialhub/dialing/dialer.h"
#include "suite/dialhub/dialing/fixed_text.h"
#include "suite/dialhub/dialing/ras_library.h"
#include "suite/dialhub/windows/trace.h"

namespace {

// No array stands for no class; false for one that can't hold a CLSID.
bool readClass(SAFEARRAY* array, CLSID& clsid) {
  clsid = {};
  if (!array) return true;
  const std::string_view bytes = platform::arrayBytes(array);
  if (bytes.size() != sizeof clsid) return false;
  std::memcpy(&clsid, bytes.data(), sizeof clsid);
  return true;
}

}  // namespace

COHConnect::COHConnect() { useLibraries(); }

HRESULT COHConnect::Dial(BSTR connectoid, BSTR location, SAFEARRAY* progressClass) {
  CLSID progress;
  if (!readClass(progressClass, progress)) return E_INVALIDARG;
  return CDialHubApp::instance().BeginDial(progress, "COHConnect::Dial", [&](COHDialer& dialer) {
    return dialer.Dial(textOf(connectoid), textOf(location));
  });
}

HRESULT COHConnect::DialRegServer(SAFEARRAY* progressClass) {
  CLSID progress;
  if (!readClass(progressClass, progress)) return E_INVALIDARG;
  return CDialHubApp::instance().BeginDial(
      progress, "COHConnect::DialRegServer",
      [](COHDialer& dialer) { return dialer.DialRegServer(); });
}

HRESULT COHConnect::HangUp(BSTR connectoid) {
  const CString entry = textOf(connectoid);
  COHDialer* const dialer = CDialHubApp::instance().GetDialer();
  if (dialer && (entry.IsEmpty() || entry.CompareNoCase(dialer->m_strEntry) == 0)) {
    dialer->Stop();
    return S_OK;
  }
  if (entry.IsEmpty()) return S_OK;
  const HRASCONN connection = findConnection(entry);
  if (!connection || hangUp(connection) == 0) return S_OK;
  Trace("OHRasHangUp", "Hanging up cxn %s failed, GetLastError()=%d", entry, GetLastError());
  return E_FAIL;
}

HRESULT COHConnect::HangUpAll() {
  if (COHDialer* const dialer = CDialHubApp::instance().GetDialer()) dialer->Stop();
  return hangUpAll();
}

HRESULT COHConnect::IsRasConnectionValid() {
  return dialState() == DialState::connected ? S_OK : S_FALSE;
}
