// One dial, from the client's wish to the end of the connection.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>

#include "platform/telephony/ras.h"
#include "platform/windows/framework/framework.h"
#include "suite/accessbook/accessbook.h"

class CStatusThread;

// What the dial-up system said last.
struct RasReport {
  DWORD state = RASCS_Disconnected;
  DWORD error = 0;
  DWORD extendedError = 0;
  DWORD pause = INFINITE;  // until it is looked at again
};

// Prepared on the main thread; then a thread of its own dials (CDialProcedure) and another one
// shows the connection (CStatusThread). The program owns it and frees it when both have ended.
class COHDialer {
 public:
  explicit COHDialer(const CLSID& progress);
  ~COHDialer();
  COHDialer(const COHDialer&) = delete;
  COHDialer& operator=(const COHDialer&) = delete;

  // A result other than S_OK: nothing was started.
  HRESULT Dial(const CString& entry, const CString& location);
  HRESULT DialRegServer();
  // Ends a dial that is going on, or the connection.
  void Stop();

  // The entry of the present dial, empty without one.
  static CString currentEntry();

  // --- For its threads
  bool HasThreads() const { return m_threads != 0; }
  void ThreadEnds();
  bool StartStatusThread();
  void PostToStatus(UINT message);
  // Begins the call that the dial record describes. A refusal is reported like a failed call.
  void StartRasDial();
  HRASCONN GetConnection();
  void HangUp();
  // Hangs up and tells the programs, if they took it for connected.
  void EndConnection(bool suspended);
  RasReport TakeReport();
  void ResetReport();
  void Connected();
  bool IsStopped();

  const CLSID m_progress;
  CString m_strEntry;
  CString m_strLocation;
  CDevice m_device;
  bool m_isRegistration = false;
  bool m_registrationNumber = false;
  bool m_restoreAutoDial = false;
  CArray<CPhoneNumber, CPhoneNumber&> m_numbers;
  CString m_shownNumber;  // the one being dialed
  // Of a registration dial, for when the first ones are refused.
  CString m_secondUser;
  CString m_secondPassword;
  RASDIALPARAMS m_record{};
  HANDLE m_stopEvent;
  HANDLE m_stateEvent;

 private:
  void PrepareProfile(const CString& profile, const CString& location);
  void PrepareEntry();
  void PrepareRegistration();
  void UseRegistrationNumber(CLocation& location);
  void UseStoredCredentials();
  void Start(const CString& user, const CString& password);
  static void CALLBACK OnRasEvent(HRASCONN connection, UINT message, RASCONNSTATE state,
                                  DWORD error, DWORD extendedError);
  void Report(HRASCONN connection, DWORD state, DWORD error, DWORD extendedError);

  bool m_isTemporary = false;
  CString m_strUser;
  CString m_strPassword;

  std::mutex m_lock;  // what follows
  HRASCONN m_connection;
  RasReport m_report;
  bool m_isStopped = false;

  std::unique_ptr<CWinThread> m_dialThread;
  std::unique_ptr<CStatusThread> m_statusThread;
  std::atomic<int> m_threads = 0;
};
