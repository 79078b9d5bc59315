// One attempt to connect, as the journal keeps it.
#pragma once

#include "platform/classlib/classlib.h"

class CPhoneNumber;

class EXPORTED CLogEntry : public CObject {
 public:
  CLogEntry() = default;
  CLogEntry(const CLogEntry& other) = default;
  CLogEntry& operator=(const CLogEntry& other) = default;
  ~CLogEntry() override = default;

  void SetUserName(const char* name) { m_strUserName = name; }
  void SetDialInfo(const CPhoneNumber& number);
  void SetDeviceType(const char* type) { m_strDeviceType = type; }
  void StartTimer();
  // 0 connected, 631 cancelled, else the dial-up error. Ends the time that StartTimer began.
  void SetResult(LONG error, LONG extendedError, const char* text);

  // Attempts of one dial have the same number.
  LONG GetItemNo() const { return m_lItemNo; }
  LONG GetError() const { return m_lError; }
  LONG GetSecondsToConnect() const { return m_lSeconds; }
  CString GetErrorMessage() const { return m_strErrorText; }
  CString GetUserName() const { return m_strUserName; }
  CString GetUserNameA() const { return m_strUserName; }
  CString GetPhoneNumber() const { return m_strPhoneNumber; }
  // When it started, in the manner of strftime; `local` 0: in UTC.
  CString GetDateString(const char* format, int local) const;
  CString GetTimeString(const char* format, int local) const;

 private:
  friend class JournalFile;

  LONG m_lItemNo = 0;
  CTime m_start;
  CTime m_end;
  LONG m_lSeconds = 0;
  CString m_strUserName;
  CString m_strPhoneNumber;
  LONG m_lError = 0;
  LONG m_lExtendedError = 0;
  CString m_strErrorText;
  CString m_strDeviceType;
  CString m_strCity;
  LONG m_lNumberID = 0;
  LONG m_lCountryCode = 0;
  DWORD m_dwStartTick = 0;
  bool m_timerRuns = false;
};
