#include "suite/connclient/connection_helper.h"

#include "platform/classlib/exception.h"
#include "suite/connclient/enum_data.h"
#include "suite/interfaces/connection_manager.h"

namespace {

// A question that fails leaves the old answer.
template <class Answer>
int ask(std::atomic<int>& state, BOOL refresh, const Answer& answer) {
  if (state != CConnectionHelper::unknown && !refresh) return state;
  try {
    COHEnumConnData connections;
    if (connections.Load(CLSID_ActiveRASConnections)) state = answer(connections) ? 1 : 0;
  } catch (CException* exception) {
    exception->Delete();
  } catch (...) {
  }
  return state;
}

}  // namespace

int CConnectionHelper::IsConnectedToNetwork(BOOL refresh) {
  return ask(m_nConnectedState, refresh,
             [](const COHEnumConnData& connections) { return connections.IsConnected(); });
}

int CConnectionHelper::IsDialupConnection(BOOL refresh) {
  return ask(m_nDialupState, refresh, [](const COHEnumConnData& connections) {
    return connections.GetCount() > 0 && connections.IsConnected();
  });
}

bool CConnectionHelper::IsConnectedNow() {
  COHEnumConnData connections;
  return connections.Load(CLSID_ActiveRASConnections) && connections.IsConnected();
}
