#include "suite/dialjournal/log_entry.h"

#include "platform/kernel/system.h"
#include "suite/accessbook/access_number.h"

void CLogEntry::SetDialInfo(const CPhoneNumber& number) {
  if (number.m_bMaskedDisplay) {
    number.GetDisplayPhone(m_strPhoneNumber, TRUE);
  } else {
    m_strPhoneNumber = GetDisplayPhoneNumber(number);
  }
  m_strCity = number.m_strCity;
  m_lNumberID = static_cast<LONG>(number.m_dwID);
  m_lCountryCode = static_cast<LONG>(number.m_dwCountryCode);
}

void CLogEntry::StartTimer() {
  m_start = CTime::GetCurrentTime();
  m_dwStartTick = GetTickCount();
  m_timerRuns = true;
}

void CLogEntry::SetResult(LONG error, LONG extendedError, const char* text) {
  m_lError = error;
  m_lExtendedError = extendedError;
  m_strErrorText = text;
  m_end = CTime::GetCurrentTime();
  const bool wasStarted = std::exchange(m_timerRuns, false);
  if (!wasStarted) m_start = m_end;
  m_lSeconds = wasStarted ? static_cast<LONG>((GetTickCount() - m_dwStartTick) / 1000) : 0;
}

CString CLogEntry::GetDateString(const char* format, int local) const {
  return local ? m_start.Format(format) : m_start.FormatGmt(format);
}

CString CLogEntry::GetTimeString(const char* format, int local) const {
  return GetDateString(format, local);
}
