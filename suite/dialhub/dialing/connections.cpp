#include "suite/dialhub/dialing/connections.h"

#include "suite/dialhub/devices/collections.h"
#include "suite/dialhub/dialing/ras_library.h"
#include "suite/dialhub/windows/trace.h"

HRASCONN findConnection(const CString& entry) {
  CDeviceList connections;
  if (collectConnections(connections) != S_OK) {
    Trace("OHRasHangUp", "Failure in cEnumConnections");
    return {};
  }
  while (connections.Next())
    if (entry.CompareNoCase(connections.GetEntryName()) == 0)
      return HRASCONN(connections.GetConnectionHandle());
  return {};
}

bool isAnyDialed() {
  CDeviceList connections;
  if (collectConnections(connections) != S_OK) return false;
  while (connections.Next())
    if (*connections.GetEntryName()) return true;
  return false;
}

HRESULT hangUpAll() {
  CDeviceList connections;
  if (collectConnections(connections) != S_OK) {
    Trace("RasDialThread", "Failure in cEnumConnections");
    return E_FAIL;
  }
  while (connections.Next()) {
    if (!*connections.GetEntryName()) continue;
    const HRASCONN connection(connections.GetConnectionHandle());
    RASCONNSTATUS status{};
    status.dwSize = sizeof status;
    if (RAS(RasGetConnectStatus, connection, &status) != 0) {
      Trace("RasHangUpAll", "Could not get status for cxn %x", connection.number());
    } else if (hangUp(connection) != 0) {
      Trace("RasHangUpAll", "Could not hang up cxn %x", connection.number());
    }
  }
  return S_OK;
}
