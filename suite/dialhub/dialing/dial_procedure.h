// The work of the dial thread: calls the numbers one after the other, redials, and tells the client
// each step and the outcome.
#pragma once

#include "suite/accessbook/accessbook.h"
#include "suite/dialhub/dialing/dialer.h"
#include "suite/dialhub/dialing/measurement.h"
#include "suite/dialjournal/dialjournal.h"
#include "suite/interfaces/connection_manager.h"

class CDialProcedure {
 public:
  static UINT ThreadMain(LPVOID dialer);

 private:
  enum class Next { dial, stop };

  explicit CDialProcedure(COHDialer& dialer) : m_dialer(dialer) {}
  static bool RunGuarded(COHDialer& dialer);
  void Run();
  void PrepareOptions();
  void RestoreOptions();
  void DialAll();
  // After a failed call: whether and what to dial next.
  Next PlanNext();
  Next PlanRedial();
  Next PlanRegistration();
  Next MoveToNextDevice();
  bool WaitBefore();
  bool WaitForRedial();
  bool Prepare();
  bool PrepareNumber(const CPhoneNumber& number);
  void Call();
  void ReportConnected();
  void Finish();
  void KeepWhatWorked();
  void ReportEnd();

  // False once the dial is to be stopped.
  bool Pause(DWORD milliseconds);
  void Cancel() { m_error = ERROR_USER_DISCONNECTION; }
  void Log(const char* text);
  void Update(const CString& status, const CString& error, LONG command);
  bool HasNumbers() const { return !m_dialer.m_numbers.IsEmpty(); }

  COHDialer& m_dialer;
  CComPtr<IProgress> m_progress;
  CMeasurement m_measurement;
  CDialup m_options;
  CLogEntry m_logEntry;
  bool m_isFirstEntry = true;
  bool m_hidPrompt = false;

  int m_number = 0;      // in the dialer's list
  CString m_numberText;  // as the client shows it
  DWORD m_redials = 0;
  bool m_isNewNumber = false;
  std::vector<std::pair<CString, BYTE>> m_devices;  // still to try, for a registration
  bool m_deviceChanged = false;

  DWORD m_error = 0;
  DWORD m_extendedError = 0;
  int m_reports = 0;
};
