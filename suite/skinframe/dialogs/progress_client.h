// How a program dials and signs up: the way to the connection manager and the registration client.
#pragma once

#include "platform/com/com.h"
#include "platform/windows/framework/framework.h"
#include "suite/interfaces/registration_client.h"

class CConnectionDlg;

// Starts and stops dials and registration transactions. Both report to the progress object that the
// calling program has registered (IProgress), and that object to the dialog in m_pProgressDlg.
class EXPORTED CProgressBase {
 public:
  CProgressBase() = default;
  virtual ~CProgressBase();
  CProgressBase(const CProgressBase&) = delete;
  CProgressBase& operator=(const CProgressBase&) = delete;

  HRESULT Connect(const char* connectoid, const char* location, CConnectionDlg* dialog = nullptr);
  HRESULT ConnectToRegServer(CConnectionDlg* dialog = nullptr);
  HRESULT Startvelt(LONG action, CConnectionDlg* dialog = nullptr);  // a tagModeType
  // Ends the transaction and waits until it is over; gives its result, 1 when none was running.
  LONG Stopvelt();
  HRESULT HangUp(BOOL all);
  BOOL IsRasConnectionValid();
  void SetProgressDlg(CConnectionDlg* dialog) { m_pProgressDlg = dialog; }

  static CConnectionDlg* m_pProgressDlg;  // the one that is told of progress; null: none

 private:
  CComPtr<IVelt> m_velt;
};
