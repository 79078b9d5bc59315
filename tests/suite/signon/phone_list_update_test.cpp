// The access numbers are fetched anew after two weeks.
#include "suite/signon/phone_list_update.h"

#include <gmock/gmock.h>

#include "platform/com/module.h"
#include "suite/interfaces/registration_client.h"
#include "tests/suite/signon/member.h"

namespace {

// Counts the starts with MT_GET_PHONE_LIST. ListClient raises it, and the test sets it back to 0
// for each case.
int fetched = 0;

// Has a list at once.
class ListClient : public CComObjectRoot<IVelt> {
 public:
  HRESULT Start(LONG action, SAFEARRAY*) override {
    fetched += action == MT_GET_PHONE_LIST;
    return S_OK;
  }
  HRESULT GetThread(LONG*) override { return E_FAIL; }
  // Says that it is done at the first question, so nobody has to wait for the list.
  HRESULT GetResult(LONG* result) override { return *result = veltDone, S_OK; }
  HRESULT Stop() override { return S_OK; }
};
const ClassEntry classes[] = {classEntry<ListClient>(CLSID_Velt)};

struct Case {
  const char* what;
  // Negative days are past, positive ones still to come: -15 is one day more than two weeks ago.
  int lastDay;  // from today
  int fetches;
};
constexpr Case cases[] = {{"yesterday", -1, 0},
                          {"two weeks ago", -15, 1},
                          {"by a clock that was a year ahead", 365, 1}};

class PhoneListUpdate : public Member {};

}  // namespace

TEST_F(PhoneListUpdate, ComesAfterTwoWeeksWhateverTheClockSaidBefore) {
  // Replaces the 1 that Member::SetUp has written.
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "UpdatePhoneType", DWORD(0));
  CComModule module;
  module.Init(classes, GetModuleHandle(nullptr));
  module.RegisterClassObjects(CLSCTX_INPROC_SERVER, REGCLS_MULTIPLEUSE);
  for (const auto& [what, lastDay, fetches] : cases) {
    SCOPED_TRACE(what);
    const CTime last = CTime::GetCurrentTime() + CTimeSpan(lastDay, 0, 0, 0);
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "LastUpdate",
                        static_cast<DWORD>(last.GetTime()));
    fetched = 0;
    updatePhoneListIfDue();
    // The first call must have noted the new date, or a list that is due would be fetched twice
    // and give 2 instead of 1.
    updatePhoneListIfDue();
    EXPECT_EQ(fetched, fetches);
  }
  module.RevokeClassObjects();
}
