#include "suite/update/patchcore/channel/schedule.h"

#include "suite/basekit/registry/stored_value.h"
#include "suite/update/patchcore/manager/update_manager.h"

using basekit::noteValue;
using basekit::readNumber;

std::optional<CTime> ChannelSchedule::GetDue() const {
  CTime due(0);
  if (!basekit::readValue(HKEY_LOCAL_MACHINE, m_strKeyPath, "ExpireTime", due) || due == CTime(0))
    return std::nullopt;
  return due;
}

bool ChannelSchedule::IsSet() const {
  constexpr LONGLONG minute = 60, day = 86'400;
  const LONGLONG longest = std::max(readNumber(m_strKeyPath, "Long"), longPeriod) * minute + day;
  const std::optional<CTime> due = GetDue();
  return due && (*due - CTime::GetCurrentTime()).GetTotalSeconds() <= longest;
}

DWORD ChannelSchedule::GetPause() const { return readNumber(m_strKeyPath, "Friendly", usualPause); }

void ChannelSchedule::SetNext() {
  constexpr DWORD shortPeriod = 7200;
  DWORD period = readNumber(m_strKeyPath, "Long");
  if (period == 0) {
    period = readNumber(m_strKeyPath, "UseShortTime", 1) ? shortPeriod : longPeriod;
    noteValue(HKEY_LOCAL_MACHINE, m_strKeyPath, "UseShortTime", DWORD{0});
  }
  const DWORD emergency = readNumber(m_strKeyPath, "Emergency");
  const DWORD pause = readNumber(m_strKeyPath, "Friendly");
  SetNextIn(period, emergency ? emergency : usualEmergency, pause ? pause : usualPause);
}

void ChannelSchedule::SetNextIn(DWORD minutes, DWORD emergency, DWORD pause) {
  const LONGLONG delay = Scatter(minutes, CUpdateMng::GetNumber());
  CRegistryTransaction change;
  noteValue(HKEY_LOCAL_MACHINE, m_strKeyPath, "Emergency", emergency);
  noteValue(HKEY_LOCAL_MACHINE, m_strKeyPath, "Friendly", pause);
  noteValue(HKEY_LOCAL_MACHINE, m_strKeyPath, "ExpireTime",
            CTime(CTime::GetCurrentTime().GetTime() + delay * 60));
  change.commitIfPossible();
}

DWORD ChannelSchedule::Scatter(DWORD minutes, int random) {
  if (minutes < 4) return minutes;
  const LONGLONG period = minutes, quarter = period * 25 / 100;
  const LONGLONG part = period * (random % 25) / 100;
  return static_cast<DWORD>(period + (part ? part : quarter) - quarter);
}
