// Library-internal: countries and dialing locations as the registry has them. Nothing is kept in
// memory: a location that some program saves is there for the next call.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

// In rules E stands for the country code, F for the area code and G for the number.
struct DialingCountry {
  DWORD id = 0;
  DWORD code = 0;
  std::string name;
  std::string sameAreaRule;
  std::string longDistanceRule;
  std::string internationalRule;
};
std::optional<DialingCountry> dialingCountry(DWORD id);
std::vector<DialingCountry> dialingCountries();

struct AreaRule {
  enum Flags : DWORD { allPrefixes = 1, dialsAreaCode = 2, dialsNumberFirst = 4 };
  std::string key;  // its name in the registry
  DWORD flags = 0;
  std::string areaCode;
  std::string numberToDial;
  std::vector<std::string> prefixes;
};

struct DialingLocation {
  DWORD id = 0;
  DWORD country = 0;
  DWORD options = 0;  // LINELOCATIONOPTION_
  DWORD card = 0;
  std::string name;
  std::string areaCode;
  std::string outsideAccess;  // for local calls
  std::string longDistanceAccess;
  std::string cancelCallWaiting;
  std::string tollList;  // ",555,556,": exchanges of the own area that are long-distance calls
  std::vector<DWORD> areaCodesWithoutPrefix;
  std::vector<AreaRule> rules;
};
std::vector<DialingLocation> dialingLocations();
// Stores what the dialing properties show; lists stay, and rules that are still there. False: there
// is no such location.
bool changeLocation(const DialingLocation& location);
DWORD currentLocation();  // 0 or an unknown id: there is none
bool setCurrentLocation(DWORD id);

}  // namespace platform
