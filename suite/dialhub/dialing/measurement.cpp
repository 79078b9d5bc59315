/*
 * Loads an optional library from the install directory and passes the start and end of a dial to
 * it. BeginDial opens a measurement and EndDial or AbortDial closes it; whichever comes first
 * clears the flag, so a further close does nothing.
 */
#include "suite/dialhub/dialing/measurement.h"

#include "suite/basekit/basekit.h"

CMeasurement::CMeasurement() {
  CString path = GetInstallDir();
  if (path.IsEmpty()) return;
  QvaPathAppend(path, "Swiftway\\ARDIAG32.DLL");
  if (!FileExists(path)) return;
  m_library = LoadLibrary(path);
  if (!m_library) return;
  const auto find = [this](LPCSTR name, auto& function) {
    function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(
        GetProcAddress(m_library, name));
    return function != nullptr;
  };
  const bool isComplete = find("ARBeginDialEx", m_beginDial) && find("AREndDialEx", m_endDial) &&
                          find("ARAbortDial", m_abortDial) &&
                          find("ARMapRasErrToResultCode", m_resultOf) &&
                          GetProcAddress(m_library, "ARAppendToLogFile");
  // All or nothing: with one function missing the handle is emptied, BeginDial returns at once,
  // and the pointers are never called.
  if (!isComplete) FreeLibrary(std::exchange(m_library, HINSTANCE()));
}

CMeasurement::~CMeasurement() {
  if (m_library) FreeLibrary(m_library);
}

void CMeasurement::BeginDial(bool isRedial) {
  if (!m_library) return;
  m_record = {isRedial, HANDLE(), 0};
  m_record.handle = m_beginDial(&m_record, isRedial);
  m_isMeasuring = true;
}

void CMeasurement::EndDial(DWORD rasError) {
  if (!std::exchange(m_isMeasuring, false)) return;
  // The record takes the add-on's own result code, not the dial-up error.
  m_record.result = m_resultOf(rasError);
  m_endDial(&m_record);
}

void CMeasurement::AbortDial() {
  if (std::exchange(m_isMeasuring, false)) m_abortDial(m_record.handle);
}
