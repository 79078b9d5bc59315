#include "suite/enrollwiz/account/setup_status.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"

namespace {

constexpr char statusKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\SetupStatus";
constexpr char normalTermination[] = "NormalTermination";
constexpr char location[] = "Location";
constexpr char newLocation[] = "NewLocation";

template <class Value>
void write(const char* name, const Value& value) {
  basekit::noteValue(HKEY_LOCAL_MACHINE, statusKey, name, value);
}

}  // namespace

bool CSetupStatus::Begin() {
  CRegistryTransaction transaction;
  DWORD endedWell = TRUE;
  basekit::readValue(HKEY_LOCAL_MACHINE, statusKey, normalTermination, endedWell);
  if (!endedWell) QvaRegDeleteKey(HKEY_LOCAL_MACHINE, statusKey);
  write(normalTermination, DWORD{FALSE});
  transaction.commitIfPossible();
  return endedWell != 0;
}

void CSetupStatus::End(bool keep) {
  if (keep)
    write(normalTermination, DWORD{TRUE});
  else
    QvaRegDeleteKey(HKEY_LOCAL_MACHINE, statusKey);
}

void CSetupStatus::Restart() {
  CRegistryTransaction transaction;
  const CString name = GetLocation();
  const bool isNew = IsNewLocation();
  QvaRegDeleteKey(HKEY_LOCAL_MACHINE, statusKey);
  write(normalTermination, DWORD{FALSE});
  SetLocation(name, isNew);
  transaction.commitIfPossible();
}

bool CSetupStatus::IsDone(const char* step) { return basekit::readNumber(statusKey, step) != 0; }
void CSetupStatus::SetDone(const char* step, bool done) { write(step, DWORD{done}); }

CString CSetupStatus::GetLocation() {
  return basekit::readText(HKEY_LOCAL_MACHINE, statusKey, location);
}
bool CSetupStatus::IsNewLocation() { return basekit::readNumber(statusKey, newLocation) != 0; }

void CSetupStatus::SetLocation(const char* name, bool isNew) {
  CRegistryTransaction transaction;
  write(location, CString(name));
  write(newLocation, DWORD{isNew});
  transaction.commitIfPossible();
}
