/*
 * Fetches the list of access numbers through the registration client when the last one is old
 * enough. The time of the update is stored only after a complete fetch, so a failed one stays due.
 */
#include "suite/signon/phone_list_update.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/pauses.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/interfaces/registration_client.h"
#include "suite/profilestore/profilestore.h"

namespace {

bool isDue() {
  constexpr DWORD defaultDays = 14;
  // A value other than 0 turns the regular update off.
  if (basekit::readNumber(basekit::dialerKey, "UpdatePhoneType")) return false;
  // With no time stored, 1970 stands, and the 14 days have long passed.
  CTime updated(static_cast<time_t>(0));  // never: long ago
  GetPhoneListUpdateTime(updated);
  const DWORD days = basekit::readNumber(basekit::dialerKey, "UpdatePhoneDays", defaultDays);
  return basekit::hasPassed(CTimeSpan(static_cast<LONG>(days), 0, 0, 0), updated);
}

bool fetch() {
  constexpr DWORD patience = 60'000;
  CComPtr<IVelt> client;
  if (FAILED(CoCreateInstance(CLSID_Velt, CLSCTX_ALL, &client)) || !client) return false;
  CProfile(CProfile::GetDefault()).SerializeEx(0);
  // Starting from cancelled makes a failed Start count as no success.
  LONG thread = 0, result = veltCancelled;
  if (SUCCEEDED(client->Start(MT_GET_PHONE_LIST, nullptr))) {
    if (SUCCEEDED(client->GetThread(&thread)))
      MsgWaitAndDispatchSingle(HANDLE(static_cast<DWORD>(thread)), patience);
    client->GetResult(&result);
    client->Stop();
  }
  // Removed whether or not the client started.
  CProfile::DeleteStdArchive();
  return result == veltDone;
}

}  // namespace

void updatePhoneListIfDue() {
  if (!GetOfflineMode() && isDue() && fetch()) SetPhoneListUpdateTime();
}
