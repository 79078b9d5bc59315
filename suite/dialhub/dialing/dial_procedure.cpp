#include "suite/dialhub/dialing/dial_procedure.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/dialhub/app.h"
#include "suite/dialhub/devices/collections.h"
#include "suite/dialhub/devices/device_types.h"
#include "suite/dialhub/dialing/connections.h"
#include "suite/dialhub/dialing/dial_texts.h"
#include "suite/dialhub/dialing/fixed_text.h"
#include "suite/dialhub/dialing/pace.h"
#include "suite/dialhub/dialing/ras_entry.h"
#include "suite/dialhub/dialing/ras_library.h"
#include "suite/dialhub/errors.h"
#include "suite/dialhub/resource.h"
#include "suite/dialhub/settings.h"
#include "suite/dialhub/windows/status_thread.h"
#include "suite/dialhub/windows/trace.h"
#include "suite/profilestore/profilestore.h"

namespace {

constexpr DWORD second = 1000;
constexpr int leastReports = 5;
constexpr DWORD clientPatience = 30 * second;
constexpr DWORD shortestPatience = 5 * second;  // also in a hurried test
constexpr char helpFile[] = "QUORVANTA.HLP";

CString loaded(int id) {
  CString text;
  if (id != 0) text.LoadString(static_cast<UINT>(id));
  return text;
}

template <class... Arguments>
CString formatted(int id, const Arguments&... arguments) {
  CString text;
  text.Format(id, arguments...);
  return text;
}

// The box waits for the user on a thread of its own: the dial is over.
void tellMissingProgress(HRESULT error) {
  auto text = std::make_unique<CString>();
  text->Format(
      "CoCreateInstance failed (Error = 0x%08lX).\nMake sure IProgress interface is registered.",
      error);
  const auto show = [](LPVOID parameter) -> UINT {
    const std::unique_ptr<CString> message(static_cast<CString*>(parameter));
    MessageBox(nullptr, *message, "Quorvanta COM Error", MB_ICONERROR);
    return 0;
  };
  if (AfxBeginThread(show, text.get())) text.release();
}

// The provider's list says after which errors the same number may succeed.
bool allowsRedial(DWORD error) {
  for (const CString& name : settings::names("RedialCodes")) {
    if (settings::number("RedialCodes", name) != error) continue;
    Trace("Redial", "ErrorCode -- %s", name);
    return true;
  }
  Trace("Redial", "Invalid phone number... Try another");
  return false;
}

// The system shows windows of its own for connections; the suite's take their place.
void hideSystemWindows() {
  static constexpr char title[] = "Connected to Quorvanta ";
  EnumWindows(
      [](HWND window, LPARAM) -> BOOL {
        char text[100] = "";
        GetWindowText(window, text, sizeof text);
        if (std::string_view(text).starts_with(title)) ShowWindow(window, SW_HIDE);
        return TRUE;
      },
      0);
}

CString timeText(DWORD count, int one, int several) {
  return count == 1 ? loaded(one) : formatted(several, count);
}

CString redialText(DWORD seconds) {
  const CString minutes = timeText(seconds / 60, IDS_ONE_MINUTE, IDS_MINUTES);
  const CString rest = timeText(seconds % 60, IDS_ONE_SECOND, IDS_SECONDS);
  if (seconds < 60) return formatted(IDS_REDIAL_IN, rest);
  if (seconds % 60 == 0) return formatted(IDS_REDIAL_IN, minutes);
  return formatted(IDS_REDIAL_IN_BOTH, minutes, rest);
}

}  // namespace

UINT CDialProcedure::ThreadMain(LPVOID parameter) {
  auto& dialer = *static_cast<COHDialer*>(parameter);
  CoInitialize(nullptr);
  if (!RunGuarded(dialer)) {
    dialer.EndConnection(false);
    dialer.PostToStatus(messageCloseStatus);
  }
  CoUninitialize();
  dialer.ThreadEnds();
  return 0;
}

// Whatever goes wrong, the dial must come to an end.
bool CDialProcedure::RunGuarded(COHDialer& dialer) {
  try {
    CDialProcedure(dialer).Run();
    return true;
  } catch (const CCMException& error) {
    report(error, false, "RasDialThread");
  } catch (CException* error) {
    error->Delete();
  } catch (const std::exception& error) {
    Trace("RasDialThread", "%s", error.what());
  }
  return false;
}

void CDialProcedure::Run() {
  m_logEntry.SetUserName(m_dialer.m_isRegistration ? loaded(IDS_REGISTRATION_USER)
                                                   : textOf(m_dialer.m_record.szUserName));
  if (!m_dialer.StartStatusThread()) {
    Trace("ApartmentProgressBarDlg", "Failed to start RasDialThread (hRes=%d)...", E_FAIL);
    return;
  }
  const platform::CallPatience patience(std::max(paced(clientPatience), shortestPatience));
  const HRESULT made = CoCreateInstance(m_dialer.m_progress, CLSCTX_LOCAL_SERVER, &m_progress);
  if (FAILED(made) || !m_progress) {
    m_dialer.PostToStatus(messageCloseStatus);
    tellMissingProgress(made);
    return;
  }
  PrepareOptions();
  DialAll();
  Finish();
  ReportEnd();
  m_progress.Release();
  if (m_error != 0) m_dialer.PostToStatus(messageCloseStatus);
}

void CDialProcedure::PrepareOptions() {
  m_options.Load(m_dialer.m_strEntry);
  if (m_options.m_bAutoDial && m_dialer.m_isRegistration) {
    m_options.m_bAutoDial = FALSE;
    settings::write("", "ResetAutoDial", DWORD(1));  // in case the program doesn't live to do it
    m_dialer.m_restoreAutoDial = true;
    SetAutoDial(FALSE);
  }
  if (m_options.m_bPromptBit2Clear) {
    m_options.m_bPromptBit2Clear = FALSE;
    m_hidPrompt = m_options.Save(m_dialer.m_strEntry) == 0;
  }
}

void CDialProcedure::RestoreOptions() {
  if (!m_hidPrompt) return;
  m_options.Load(m_dialer.m_strEntry);
  m_options.m_bPromptBit2Clear = TRUE;
  static_cast<void>(m_options.Save(m_dialer.m_strEntry));  // only whether a question is shown
}

bool CDialProcedure::Pause(DWORD milliseconds) {
  if (WaitForSingleObject(m_dialer.m_stopEvent, milliseconds) == WAIT_TIMEOUT) return true;
  Cancel();
  return false;
}

void CDialProcedure::Update(const CString& status, const CString& error, LONG command) {
  // A client that has gone or hangs hears nothing; the dial goes on.
  if (!m_progress) return;
  const HRESULT result =
      m_progress->Update(status.IsEmpty() ? CComBSTR() : CComBSTR(LPCSTR(status)),
                         error.IsEmpty() ? CComBSTR() : CComBSTR(LPCSTR(error)), command);
  if (result == RPC_E_TIMEOUT) m_progress.Release();
}

void CDialProcedure::Log(const char* text) {
  m_logEntry.SetResult(static_cast<LONG>(m_error), static_cast<LONG>(m_extendedError), text);
  LogEvent(m_logEntry, std::exchange(m_isFirstEntry, false));
}

// --- One call after the other ---

void CDialProcedure::DialAll() {
  while (!m_dialer.IsStopped()) {
    if (m_error != 0 && PlanNext() == Next::stop) return;
    if (!WaitBefore() || !Prepare()) return;
    Call();
    if (m_error == 0 || m_error == ERROR_USER_DISCONNECTION) return;
  }
  Cancel();
}

CDialProcedure::Next CDialProcedure::PlanNext() {
  m_measurement.EndDial(m_error);
  m_dialer.HangUp();
  Log(cutToSize(rasErrorText(m_error), 63));
  return m_dialer.m_isRegistration ? PlanRegistration() : PlanRedial();
}

CDialProcedure::Next CDialProcedure::PlanRedial() {
  if (!m_options.m_dwEnableRedial || !allowsRedial(m_error)) return Next::stop;
  m_isNewNumber = false;
  if (m_redials < m_options.m_dwRedialTry) {
    Update("",
           formatted(IDS_DIAL_FAILED, m_dialer.m_shownNumber, m_options.m_dwRedialTry - m_redials,
                     rasErrorText(m_error)),
           progressStartPicture);
    ++m_redials;
    return Next::dial;
  }
  m_redials = 0;
  m_isNewNumber = true;
  return ++m_number < m_dialer.m_numbers.GetSize() ? Next::dial : Next::stop;
}

CDialProcedure::Next CDialProcedure::PlanRegistration() {
  m_isNewNumber = true;
  if (HasNumbers()) return MoveToNextDevice();
  if (m_dialer.m_secondUser.IsEmpty() || m_dialer.m_secondPassword.IsEmpty()) return Next::stop;
  put(m_dialer.m_record.szUserName, std::exchange(m_dialer.m_secondUser, CString()));
  put(m_dialer.m_record.szPassword, std::exchange(m_dialer.m_secondPassword, CString()));
  return Next::dial;
}

// Another device may reach the registration server where the first one can't; modems first.
CDialProcedure::Next CDialProcedure::MoveToNextDevice() {
  if (!m_deviceChanged) {
    CDeviceList devices;
    if (collectRasDevices(devices) != S_OK) return Next::stop;
    while (devices.Next())
      if (m_dialer.m_device.Name() != devices.GetName())
        m_devices.emplace_back(devices.GetName(), devices.GetSubType());
    std::ranges::stable_partition(m_devices, [](const auto& device) {
      return deviceTypeName(device.second) == std::string_view(RASDT_Modem);
    });
  }
  if (m_devices.empty()) return Next::stop;
  const auto [name, kind] = m_devices.front();
  m_devices.erase(m_devices.begin());
  CRasEntry entry(m_dialer.m_strEntry);
  RASENTRY properties{};
  if (entry.ReadProperties(properties, false) != S_OK) return Next::stop;
  put(properties.szDeviceName, name);
  put(properties.szDeviceType, deviceTypeName(kind));
  if (entry.WriteProperties(properties) != S_OK) return Next::stop;
  m_dialer.m_device.SetName(name);
  m_dialer.m_device.SetSubType(kind);
  m_deviceChanged = true;
  return Next::dial;
}

bool CDialProcedure::WaitBefore() {
  if (m_error == 0) return Pause(paced(500));
  return m_isNewNumber ? Pause(paced(second)) : WaitForRedial();
}

bool CDialProcedure::WaitForRedial() {
  const DWORD wait = m_options.m_dwRedialWait;
  DWORD left = HIWORD(wait) * 60 + LOWORD(wait);
  while (left > 0) {
    Update(redialText(left), "", 0);
    if (!Pause(paced(second))) return false;
    // The line must be free before the time counts.
    if (!findConnection(m_dialer.m_strEntry)) --left;
  }
  return true;
}

bool CDialProcedure::Prepare() {
  m_error = m_extendedError = 0;
  m_reports = 0;
  m_dialer.ResetReport();
  if (HasNumbers() && !PrepareNumber(m_dialer.m_numbers[m_number])) {
    Cancel();
    return false;
  }
  Update(HasNumbers() ? loaded(IDS_INITIALIZING) : CString(), m_numberText, progressStartPicture);
  m_measurement.BeginDial(m_redials != 0);
  m_logEntry.StartTimer();
  m_dialer.PostToStatus(messageStartDial);
  return true;
}

// False for one that can't be dialed.
bool CDialProcedure::PrepareNumber(const CPhoneNumber& number) {
  CString dialed, shown;
  if (number.GetDialPhone(dialed) != 0 ||
      static_cast<std::size_t>(dialed.GetLength()) >= sizeof m_dialer.m_record.szPhoneNumber) {
    return false;
  }
  put(m_dialer.m_record.szPhoneNumber, dialed);
  m_logEntry.SetDialInfo(number);
  m_logEntry.SetDeviceType(RASDT_Modem);
  number.GetDisplayPhone(shown, m_dialer.m_isRegistration);
  m_dialer.m_shownNumber = shown;
  const bool hasPlace = !number.m_strCity.IsEmpty() && !number.m_strState.IsEmpty();
  m_numberText = hasPlace
                     ? formatted(IDS_PHONE_NUMBER_PLACE, shown, number.m_strCity, number.m_strState)
                     : formatted(IDS_PHONE_NUMBER, shown);
  return true;
}

void CDialProcedure::Call() {
  const HWND foreground = GetForegroundWindow();
  const bool isPPPOE = m_dialer.m_device.IsPPPOE();
  const HANDLE events[] = {m_dialer.m_stopEvent, m_dialer.m_stateEvent};
  RasReport report;
  do {
    if (WaitForMultipleObjects(2, events, FALSE,
                               report.pause == INFINITE ? INFINITE : paced(report.pause)) ==
        WAIT_OBJECT_0) {
      return Cancel();
    }
    report = m_dialer.TakeReport();
    m_error = report.error;
    if (m_error == 0 && report.state == RASCS_Disconnected) m_error = ERROR_NO_CONNECTION;
    m_extendedError = report.extendedError;
    ++m_reports;
    const int text = m_error != 0 ? (isPPPOE ? IDS_LOGGING_OUT : IDS_DISCONNECTING)
                                  : stateText(report.state, isPPPOE, m_dialer.m_isRegistration);
    Update(loaded(text), m_numberText, m_error != 0 ? 0 : progressStep);
  } while (m_error == 0 && report.state != RASCS_Connected);
  if (m_error != 0) return;
  m_dialer.Connected();
  hideSystemWindows();
  if (foreground) SetForegroundWindow(foreground);
  ReportConnected();
}

void CDialProcedure::ReportConnected() {
  for (; m_reports < leastReports; ++m_reports) {
    Update("", "", progressStep);
    Sleep(paced(100));
  }
}

// --- The end ---

void CDialProcedure::Finish() {
  if (m_dialer.IsStopped()) {
    Cancel();
    m_measurement.AbortDial();
    Log(cutToSize(rasErrorText(m_error), 63));
  }
  m_measurement.EndDial(m_error);
  RestoreOptions();
  if (m_error != 0) {
    m_dialer.EndConnection(false);
    return;
  }
  Log("");
  KeepWhatWorked();
  m_dialer.PostToStatus(messageShowConnected);
}

void CDialProcedure::KeepWhatWorked() {
  CRegistryTransaction keeping;
  CLocation location;
  if (m_dialer.m_isRegistration && !HasNumbers()) {
    CProfile::SetGlobalSTR(CProfile::Field1, textOf(m_dialer.m_record.szUserName), TRUE);
    CProfile::SetGlobalSTR(CProfile::Field2, textOf(m_dialer.m_record.szPassword), TRUE);
  } else if (m_dialer.m_isRegistration && m_deviceChanged) {
    location.Load(m_dialer.m_strLocation);
    location.SetDevice(m_dialer.m_device);
    static_cast<void>(location.Save());  // the next dial finds the device anew
  } else if (!m_dialer.m_isRegistration && HasNumbers()) {
    location.Load(m_dialer.m_strLocation);
    location.SetLastDialedNumber(m_dialer.m_numbers[m_number].m_dwID);
  }
  keeping.commitIfPossible();
}

void CDialProcedure::ReportEnd() {
  if (!m_progress) return;
  Trace("ApartmentProgress", "RasError -- %d", m_error);
  const LONG rasError = static_cast<LONG>(m_error);
  if (m_error == 0 || m_error == ERROR_USER_DISCONNECTION) {
    m_progress->Done(progressConnectionManager, m_error == 0 ? S_OK : E_ABORT, nullptr, nullptr,
                     m_dialer.m_registrationNumber, rasError);
    return;
  }
  const int known = errorText(m_error);
  const int id = known != 0 ? known : IDS_UNKNOWN_RAS_ERROR;
  const CString own = known != 0 ? CString() : rasErrorText(m_error);
  const CString text = formatted(IDS_DIAL_ERROR, own.IsEmpty() ? loaded(id) : own);
  Trace("Report Error", "-- %d", m_error);
  m_progress->Done(progressConnectionManager, E_FAIL, CComBSTR(LPCSTR(text)), CComBSTR(helpFile),
                   id, rasError);
}
