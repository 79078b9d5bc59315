// Telephony: countries, dialing locations and what is dialed for a number. A record that the
// functions fill begins with its total size, set by the caller; the needed size tells how large it
// had to be, and a record too small for its variable part is filled only as far as its fixed part.
// Texts lie behind the fixed part, at an offset from the record's start, and their sizes count the
// closing zero. Results are 0 or a negative LINEERR_ code.
#pragma once

#include "platform/kernel/types.h"

using HLINEAPP = DWORD;
using LPHLINEAPP = HLINEAPP*;
using LINECALLBACK = void(CALLBACK*)(DWORD device, DWORD message, DWORD_PTR instance,
                                     DWORD_PTR parameter1, DWORD_PTR parameter2,
                                     DWORD_PTR parameter3);

struct LINECOUNTRYLIST {
  DWORD dwTotalSize;
  DWORD dwNeededSize;
  DWORD dwUsedSize;
  DWORD dwNumCountries;
  DWORD dwCountryListSize;
  DWORD dwCountryListOffset;
};
static_assert(sizeof(LINECOUNTRYLIST) == 24);
using LPLINECOUNTRYLIST = LINECOUNTRYLIST*;

// Offsets in entries count from the start of the whole record.
struct LINECOUNTRYENTRY {
  DWORD dwCountryID;
  DWORD dwCountryCode;
  DWORD dwNextCountryID;  // 0 at the last one
  DWORD dwCountryNameSize;
  DWORD dwCountryNameOffset;
  DWORD dwSameAreaRuleSize;
  DWORD dwSameAreaRuleOffset;
  DWORD dwLongDistanceRuleSize;
  DWORD dwLongDistanceRuleOffset;
  DWORD dwInternationalRuleSize;
  DWORD dwInternationalRuleOffset;
};
static_assert(sizeof(LINECOUNTRYENTRY) == 44);

struct LINETRANSLATECAPS {
  DWORD dwTotalSize;
  DWORD dwNeededSize;
  DWORD dwUsedSize;
  DWORD dwNumLocations;
  DWORD dwLocationListSize;
  DWORD dwLocationListOffset;
  DWORD dwCurrentLocationID;
  DWORD dwNumCards;
  DWORD dwCardListSize;
  DWORD dwCardListOffset;
  DWORD dwCurrentPreferredCardID;
};
static_assert(sizeof(LINETRANSLATECAPS) == 44);
using LPLINETRANSLATECAPS = LINETRANSLATECAPS*;

struct LINELOCATIONENTRY {
  DWORD dwPermanentLocationID;
  DWORD dwLocationNameSize;
  DWORD dwLocationNameOffset;
  DWORD dwCountryCode;
  DWORD dwCityCodeSize;
  DWORD dwCityCodeOffset;
  DWORD dwPreferredCardID;
  DWORD dwLocalAccessCodeSize;
  DWORD dwLocalAccessCodeOffset;
  DWORD dwLongDistanceAccessCodeSize;
  DWORD dwLongDistanceAccessCodeOffset;
  DWORD dwTollPrefixListSize;
  DWORD dwTollPrefixListOffset;
  DWORD dwCountryID;
  DWORD dwOptions;  // LINELOCATIONOPTION_
  DWORD dwCancelCallWaitingSize;
  DWORD dwCancelCallWaitingOffset;
};
static_assert(sizeof(LINELOCATIONENTRY) == 68);

// As the registry keeps them with each location.
inline constexpr DWORD LINELOCATIONOPTION_TONEDIAL = 0x1;
inline constexpr DWORD LINELOCATIONOPTION_CANCELCALLWAITING = 0x4;
inline constexpr DWORD LINELOCATIONOPTION_ALWAYSAREACODE = 0x8;

struct LINETRANSLATEOUTPUT {
  DWORD dwTotalSize;
  DWORD dwNeededSize;
  DWORD dwUsedSize;
  DWORD dwDialableStringSize;
  DWORD dwDialableStringOffset;
  DWORD dwDisplayableStringSize;
  DWORD dwDisplayableStringOffset;
  DWORD dwCurrentCountry;
  DWORD dwDestCountry;
  DWORD dwTranslateResults;  // LINETRANSLATERESULT_
};
static_assert(sizeof(LINETRANSLATEOUTPUT) == 40);
using LPLINETRANSLATEOUTPUT = LINETRANSLATEOUTPUT*;

inline constexpr DWORD LINETRANSLATEOPTION_CANCELCALLWAITING = 0x2;
inline constexpr DWORD LINETRANSLATEOPTION_FORCELOCAL = 0x4;
inline constexpr DWORD LINETRANSLATEOPTION_FORCELD = 0x8;

inline constexpr DWORD LINETRANSLATERESULT_CANONICAL = 0x1;
inline constexpr DWORD LINETRANSLATERESULT_INTERNATIONAL = 0x2;
inline constexpr DWORD LINETRANSLATERESULT_LONGDISTANCE = 0x4;
inline constexpr DWORD LINETRANSLATERESULT_LOCAL = 0x8;
inline constexpr DWORD LINETRANSLATERESULT_INTOLLLIST = 0x10;
inline constexpr DWORD LINETRANSLATERESULT_NOTINTOLLLIST = 0x20;

inline constexpr DWORD TAPI_CURRENT_VERSION = 0x00010004;  // what the suite speaks

inline constexpr LONG LINEERR_INCOMPATIBLEAPIVERSION = static_cast<LONG>(0x8000000C);
inline constexpr LONG LINEERR_INIFILECORRUPT = static_cast<LONG>(0x8000000E);
inline constexpr LONG LINEERR_INVALADDRESS = static_cast<LONG>(0x80000010);
inline constexpr LONG LINEERR_INVALAPPHANDLE = static_cast<LONG>(0x80000014);
inline constexpr LONG LINEERR_INVALCOUNTRYCODE = static_cast<LONG>(0x80000022);
inline constexpr LONG LINEERR_INVALLOCATION = static_cast<LONG>(0x8000002D);
inline constexpr LONG LINEERR_INVALPOINTER = static_cast<LONG>(0x80000035);
inline constexpr LONG LINEERR_OPERATIONFAILED = static_cast<LONG>(0x80000048);
inline constexpr LONG LINEERR_OPERATIONUNAVAIL = static_cast<LONG>(0x80000049);
inline constexpr LONG LINEERR_STRUCTURETOOSMALL = static_cast<LONG>(0x8000004D);

// The callback is never called: no lines are opened through telephony here.
LONG lineInitialize(LPHLINEAPP application, HINSTANCE instance, LINECALLBACK callback,
                    LPCSTR applicationName, LPDWORD deviceCount);
LONG lineShutdown(HLINEAPP application);
// Country 0: all of them.
LONG lineGetCountry(DWORD countryId, DWORD version, LPLINECOUNTRYLIST countries);
// The application may be 0 here.
LONG lineGetTranslateCaps(HLINEAPP application, DWORD version, LPLINETRANSLATECAPS locations);
LONG lineSetCurrentLocation(HLINEAPP application, DWORD location);
// What is dialed from the current location. A number that isn't in canonical form
// ("+1 (404) 555-1212") is dialed as it stands.
LONG lineTranslateAddress(HLINEAPP application, DWORD device, DWORD version, LPCSTR address,
                          DWORD card, DWORD options, LPLINETRANSLATEOUTPUT output);
// The system's dialing properties: shows and edits the current location. 0 also when the user
// changed nothing.
LONG lineTranslateDialog(HLINEAPP application, DWORD device, DWORD version, HWND owner,
                         LPCSTR address);

namespace platform {

// Shows this computer's modems, to add and to remove them. False when they stay as they are.
bool showModemProperties(HWND owner);

// The windows come from a module above this one.
struct TelephonyDialogs {
  LONG (*dialing)(HWND owner, LPCSTR address);
  bool (*modems)(HWND owner);
};
void installTelephonyDialogs(const TelephonyDialogs& dialogs);

}  // namespace platform
