/*
 * Answers telephony calls about countries, dialing locations and the translation of numbers,
 * without opening a line. A query checks the version, the application's handle where it takes one,
 * and the pointers, then fetches its data from the location and translation code. VariableRecord
 * gathers entries and texts in a buffer of its own, and its last step, give, copies them to the
 * caller as far as the caller's size allows. Handles live in one list shared by the process.
 * Dialogs come from a separate library, loaded when first needed, which hands in its functions
 * through installTelephonyDialogs.
 */
#include "platform/telephony/tapi.h"

#include <dlfcn.h>

#include "platform/kernel/modules/layer_folder.h"
#include "platform/telephony/dialing_locations.h"
#include "platform/telephony/translation.h"

namespace platform {
namespace {

constexpr DWORD oldestVersion = 0x00010003;
constexpr DWORD newestVersion = 0x00030001;

std::atomic<const TelephonyDialogs*> installedDialogs = nullptr;

// A record with its variable part: fixed fields first, then entries, then texts.
class VariableRecord {
 public:
  explicit VariableRecord(std::size_t fixedSize) : fixedSize_(fixedSize), bytes_(fixedSize, '\0') {}

  template <class Entry>
  std::size_t addEntries(std::size_t count) {
    // Call this before the first addText, so that the entries lie directly behind the fixed part.
    // It returns an offset and not a pointer, because later texts may move the buffer. Two
    // countries start at 24 and 68, and their texts at 112.
    const std::size_t offset = bytes_.size();
    bytes_.resize(offset + count * sizeof(Entry));
    return offset;
  }
  void put(std::size_t offset, const auto& value) {
    std::memcpy(bytes_.data() + offset, &value, sizeof value);
  }
  void addText(const std::string& text, DWORD& size, DWORD& offset) {
    // The size counts the closing zero but not the padding that brings the next text to a multiple
    // of four. In a record of 40 fixed bytes, "555" gets size 4 at offset 40, and "555-1212"
    // behind it gets size 9 at offset 44; padding then brings the record to 56.
    size = static_cast<DWORD>(text.size() + 1);
    offset = static_cast<DWORD>(bytes_.size());
    bytes_.append(text.c_str(), size);
    while (bytes_.size() % sizeof(DWORD)) bytes_ += '\0';
  }
  // `fixed` with its fields set but for the sizes.
  template <class Record>
  LONG give(Record fixed, Record* target) const {
    // Below the fixed size there isn't even room to report the needed size, so the target stays
    // untouched.
    if (target->dwTotalSize < fixedSize_) return LINEERR_STRUCTURETOOSMALL;
    fixed.dwTotalSize = target->dwTotalSize;
    fixed.dwNeededSize = static_cast<DWORD>(bytes_.size());
    const bool fits = fixed.dwTotalSize >= fixed.dwNeededSize;
    if (!fits) {
      // Counts and offsets would point at data that isn't there, so they all go back to zero and
      // the three sizes alone are set. If 56 bytes are needed and the caller has 50, it gets
      // needed 56, used 40 and the result 0. It has to compare the sizes itself and call again
      // with more room.
      fixed = {};
      fixed.dwTotalSize = target->dwTotalSize;
      fixed.dwNeededSize = static_cast<DWORD>(bytes_.size());
    }
    fixed.dwUsedSize = fits ? fixed.dwNeededSize : static_cast<DWORD>(fixedSize_);
    if (fits) {
      std::memcpy(reinterpret_cast<char*>(target) + fixedSize_, bytes_.data() + fixedSize_,
                  bytes_.size() - fixedSize_);
    }
    *target = fixed;
    return 0;
  }

 private:
  std::size_t fixedSize_;
  std::string bytes_;
};

LONG checkVersion(DWORD version) {
  return version >= oldestVersion && version <= newestVersion ? 0 : LINEERR_INCOMPATIBLEAPIVERSION;
}

class Applications {
 public:
  HLINEAPP add() {
    std::lock_guard guard(lock_);
    // Counts up before use, so the first handle is 0x1001 and 0 stays free to mean no application.
    open_.push_back(++last_);
    return last_;
  }
  bool remove(HLINEAPP application) {
    std::lock_guard guard(lock_);
    // A second shutdown with the same handle finds nothing and is reported as an invalid handle.
    return std::erase(open_, application) != 0;
  }
  bool knows(HLINEAPP application) {
    std::lock_guard guard(lock_);
    return std::ranges::count(open_, application) != 0;
  }

 private:
  std::mutex lock_;
  std::vector<HLINEAPP> open_;
  HLINEAPP last_ = 0x1000;
};

Applications& applications() {
  // Created at the first call and not destroyed, so that calls made while the process ends still
  // find the list and its lock.
  static Applications& all = *new Applications;
  return all;
}

// Its library lies beside this one and installs it.
const TelephonyDialogs* findDialogs() {
  // Loading the library makes it install its dialogs, so the pointer is read again afterwards. If
  // loading fails it stays null, and the next call tries again.
  if (!installedDialogs)
    ::dlopen((layerFolder() / "libplatform-dialing.so").c_str(), RTLD_NOW | RTLD_LOCAL);
  return installedDialogs;
}

std::optional<DialingLocation> findLocation(DWORD id) {
  for (DialingLocation& location : dialingLocations())
    if (location.id == id) return std::move(location);
  return std::nullopt;
}

}  // namespace

// Keeps the address and no copy, so the caller's object must live as long as dialogs may be shown.
void installTelephonyDialogs(const TelephonyDialogs& dialogs) { installedDialogs = &dialogs; }

bool showModemProperties(HWND owner) {
  const TelephonyDialogs* const dialogs = findDialogs();
  return dialogs && dialogs->modems(owner);
}

}  // namespace platform

using namespace platform;

LONG lineInitialize(LPHLINEAPP application, HINSTANCE, LINECALLBACK, LPCSTR, LPDWORD deviceCount) {
  if (!application) return LINEERR_INVALPOINTER;
  *application = applications().add();
  if (deviceCount) *deviceCount = 1;
  return 0;
}

LONG lineShutdown(HLINEAPP application) {
  return applications().remove(application) ? 0 : LINEERR_INVALAPPHANDLE;
}

LONG lineGetCountry(DWORD countryId, DWORD version, LPLINECOUNTRYLIST countries) {
  if (const LONG error = checkVersion(version)) return error;
  if (!countries) return LINEERR_INVALPOINTER;
  std::vector<DialingCountry> list;
  if (countryId == 0) {
    list = dialingCountries();
  } else if (auto country = dialingCountry(countryId)) {
    list.push_back(std::move(*country));
  } else {
    return LINEERR_INVALCOUNTRYCODE;
  }

  VariableRecord record(sizeof(LINECOUNTRYLIST));
  const std::size_t first = record.addEntries<LINECOUNTRYENTRY>(list.size());
  for (std::size_t i = 0; i < list.size(); ++i) {
    const DialingCountry& country = list[i];
    LINECOUNTRYENTRY entry{};
    entry.dwCountryID = country.id;
    entry.dwCountryCode = country.code;
    // Links each country to the next in this list; a query for one country therefore gives 0.
    entry.dwNextCountryID = i + 1 < list.size() ? list[i + 1].id : 0;
    record.addText(country.name, entry.dwCountryNameSize, entry.dwCountryNameOffset);
    record.addText(country.sameAreaRule, entry.dwSameAreaRuleSize, entry.dwSameAreaRuleOffset);
    record.addText(country.longDistanceRule, entry.dwLongDistanceRuleSize,
                   entry.dwLongDistanceRuleOffset);
    record.addText(country.internationalRule, entry.dwInternationalRuleSize,
                   entry.dwInternationalRuleOffset);
    record.put(first + i * sizeof entry, entry);
  }
  LINECOUNTRYLIST fixed{};
  fixed.dwNumCountries = static_cast<DWORD>(list.size());
  fixed.dwCountryListSize = static_cast<DWORD>(list.size() * sizeof(LINECOUNTRYENTRY));
  fixed.dwCountryListOffset = static_cast<DWORD>(first);
  return record.give(fixed, countries);
}

LONG lineGetTranslateCaps(HLINEAPP application, DWORD version, LPLINETRANSLATECAPS locations) {
  if (const LONG error = checkVersion(version)) return error;
  // A handle of 0 passes here, but any other must come from lineInitialize and not be shut down
  // yet.
  if (application && !applications().knows(application)) return LINEERR_INVALAPPHANDLE;
  if (!locations) return LINEERR_INVALPOINTER;
  const std::vector<DialingLocation> list = dialingLocations();
  const DWORD current = currentLocation();
  LINETRANSLATECAPS fixed{};
  fixed.dwCurrentLocationID = current;

  VariableRecord record(sizeof(LINETRANSLATECAPS));
  const std::size_t first = record.addEntries<LINELOCATIONENTRY>(list.size());
  for (std::size_t i = 0; i < list.size(); ++i) {
    const DialingLocation& location = list[i];
    const auto country = dialingCountry(location.country);
    LINELOCATIONENTRY entry{};
    entry.dwPermanentLocationID = location.id;
    // An unknown country gives code 0 and keeps its location in the list, whereas
    // lineTranslateAddress fails on one.
    entry.dwCountryCode = country ? country->code : 0;
    entry.dwCountryID = location.country;
    entry.dwPreferredCardID = location.card;
    entry.dwOptions = location.options;
    record.addText(location.name, entry.dwLocationNameSize, entry.dwLocationNameOffset);
    record.addText(location.areaCode, entry.dwCityCodeSize, entry.dwCityCodeOffset);
    record.addText(location.outsideAccess, entry.dwLocalAccessCodeSize,
                   entry.dwLocalAccessCodeOffset);
    record.addText(location.longDistanceAccess, entry.dwLongDistanceAccessCodeSize,
                   entry.dwLongDistanceAccessCodeOffset);
    record.addText(location.tollList, entry.dwTollPrefixListSize, entry.dwTollPrefixListOffset);
    record.addText(location.cancelCallWaiting, entry.dwCancelCallWaitingSize,
                   entry.dwCancelCallWaitingOffset);
    record.put(first + i * sizeof entry, entry);
    // Stays 0 when no location has the current id.
    if (location.id == current) fixed.dwCurrentPreferredCardID = location.card;
  }
  fixed.dwNumLocations = static_cast<DWORD>(list.size());
  fixed.dwLocationListSize = static_cast<DWORD>(list.size() * sizeof(LINELOCATIONENTRY));
  fixed.dwLocationListOffset = static_cast<DWORD>(first);
  return record.give(fixed, locations);
}

LONG lineSetCurrentLocation(HLINEAPP application, DWORD location) {
  // Unlike the two translating queries, this refuses a handle of 0, which is never in the list.
  if (!applications().knows(application)) return LINEERR_INVALAPPHANDLE;
  if (!findLocation(location)) return LINEERR_INVALLOCATION;
  return setCurrentLocation(location) ? 0 : LINEERR_OPERATIONFAILED;
}

LONG lineTranslateAddress(HLINEAPP application, DWORD, DWORD version, LPCSTR address, DWORD,
                          DWORD options, LPLINETRANSLATEOUTPUT output) {
  if (const LONG error = checkVersion(version)) return error;
  if (application && !applications().knows(application)) return LINEERR_INVALAPPHANDLE;
  if (!address || !output) return LINEERR_INVALPOINTER;
  // The number is translated from the current location, so its record and its country must both
  // exist; otherwise the stored settings are reported as corrupt.
  const auto location = findLocation(currentLocation());
  if (!location) return LINEERR_INIFILECORRUPT;
  const auto country = dialingCountry(location->country);
  if (!country) return LINEERR_INIFILECORRUPT;

  const DialedNumber number = translateNumber(*location, *country, address, options);
  LINETRANSLATEOUTPUT fixed{};
  fixed.dwCurrentCountry = country->code;
  fixed.dwDestCountry = number.targetCode;
  fixed.dwTranslateResults = number.results;
  VariableRecord record(sizeof(LINETRANSLATEOUTPUT));
  // The texts go in first because addText fills the sizes and offsets in fixed, which give then
  // copies out.
  record.addText(number.dialable, fixed.dwDialableStringSize, fixed.dwDialableStringOffset);
  record.addText(number.displayable, fixed.dwDisplayableStringSize,
                 fixed.dwDisplayableStringOffset);
  return record.give(fixed, output);
}

LONG lineTranslateDialog(HLINEAPP application, DWORD, DWORD version, HWND owner, LPCSTR address) {
  if (const LONG error = checkVersion(version)) return error;
  if (!applications().knows(application)) return LINEERR_INVALAPPHANDLE;
  const TelephonyDialogs* const dialogs = findDialogs();
  // Without the dialog library the call reports that the operation is unavailable; otherwise the
  // dialog's own result is passed on.
  return dialogs ? dialogs->dialing(owner, address) : LINEERR_OPERATIONUNAVAIL;
}
