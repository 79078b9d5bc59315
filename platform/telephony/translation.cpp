/*
 * Turns an address such as "+1 (404) 555-1212" into the text a modem dials and the text a user
 * sees. translateNumber() has parse() split the address, planFor() choose a rule string and result
 * flags for the location, and addByRule() expand that rule through Writer, which fills both texts
 * of one DialedNumber. An address that parse() refuses is passed on unchanged.
 */
#include "platform/telephony/translation.h"

#include <utility>

#include "platform/telephony/tapi.h"

namespace platform {
namespace {

bool isDigit(char character) { return character >= '0' && character <= '9'; }

// "+1 (404) 555-1212"; what follows "|", "^" or a line end is not dialed.
struct Canonical {
  std::string country;
  std::string area;
  std::string number;
};

// Gives "1", "404" and "555-1212" for "+1 (404) 555-1212". The area may be absent, but a missing
// plus, country or number, or an unclosed parenthesis, yields nothing.
std::optional<Canonical> parse(const std::string& address) {
  if (address.empty() || address[0] != '+') return std::nullopt;
  Canonical result;
  std::size_t position = 1;
  const auto skipBlanks = [&] {
    while (position < address.size() && address[position] == ' ') ++position;
  };
  // The country code ends at the first character that is no digit. "+14045551212" therefore puts
  // all its digits into the country, leaves no number and is refused below.
  while (position < address.size() && isDigit(address[position])) {
    result.country += address[position++];
  }
  skipBlanks();
  if (position < address.size() && address[position] == '(') {
    const auto end = address.find(')', position);
    if (end == std::string::npos) return std::nullopt;
    result.area = address.substr(position + 1, end - position - 1);
    position = end + 1;
    skipBlanks();
  }
  // Without a terminator find_first_of() gives npos; npos less the position is still more than
  // what is left, so substr() takes the rest.
  result.number = address.substr(position, address.find_first_of("|^\r\n", position) - position);
  // If only blanks are left, npos + 1 wraps to 0 and the whole text is erased, which the next
  // check refuses.
  result.number.erase(result.number.find_last_not_of(' ') + 1);
  if (result.country.empty() || result.number.empty()) return std::nullopt;
  return result;
}

// Only what a modem understands.
std::string dialableText(const std::string& text) {
  std::string dialable;
  for (const char character : text) {
    if (isDigit(character) || std::strchr("ABCDabcd*#,!Ww@$?", character)) dialable += character;
  }
  return dialable;
}

// Whether the number belongs to the exchange: "555" to "555-1212", to "5551212", not to "55-512".
bool isOfExchange(const std::string& number, const std::string& exchange) {
  // With a separator, the digits before it are the whole exchange and must be equal; without one,
  // only a prefix can be compared. An empty exchange is ruled out because every text starts with
  // it.
  const auto end = std::find_if_not(number.begin(), number.end(), isDigit);
  const std::string first(number.begin(), end);
  return !exchange.empty() &&
         (end == number.end() ? first.starts_with(exchange) : first == exchange);
}

bool isInTollList(const std::string& list, const std::string& number) {
  for (std::size_t start = 0; start < list.size();) {
    // The last entry has no comma, so npos is cut down to the list's size. For "555,556" the
    // entries are 0 to 3 and 4 to 7, and a start of 8 ends the loop.
    const std::size_t end = std::min(list.find(',', start), list.size());
    if (isOfExchange(number, list.substr(start, end - start))) return true;
    start = end + 1;
  }
  return false;
}

// The first rule that applies wins, so the order of the location's rules matters. The result
// points into location.rules.
const AreaRule* findRule(const DialingLocation& location, const Canonical& target) {
  const auto applies = [&](const AreaRule& rule) {
    return rule.areaCode == target.area &&
           ((rule.flags & AreaRule::allPrefixes) ||
            std::ranges::any_of(rule.prefixes, [&](const std::string& prefix) {
              return isOfExchange(target.number, prefix);
            }));
  };
  const auto found = std::ranges::find_if(location.rules, applies);
  return found == location.rules.end() ? nullptr : &*found;
}

bool isDialedWithoutPrefix(const DialingLocation& location, const std::string& area) {
  // Codes are compared as numbers, so leading zeros don't count. An empty area would read as 0,
  // hence the check for it below.
  const auto code = static_cast<DWORD>(std::strtoul(area.c_str(), nullptr, 10));
  return !area.empty() && std::ranges::count(location.areaCodesWithoutPrefix, code) != 0;
}

// How a number is dialed, once it is known what kind of call it is.
struct Plan {
  // E, F and G stand for country code, area code and number; all other characters are dialed as
  // they are.
  std::string rule;
  DWORD results;
};

// The first case that fits decides: another country, a forced kind of call, an area rule, another
// area, the toll list, and last a plain local call.
Plan planFor(const DialingLocation& location, const DialingCountry& country,
             const Canonical& target, DWORD options) {
  if (target.country != std::to_string(country.code)) {
    return {country.internationalRule, LINETRANSLATERESULT_INTERNATIONAL};
  }
  const Plan farCall{country.longDistanceRule.empty() ? "FG" : country.longDistanceRule,
                     LINETRANSLATERESULT_LONGDISTANCE};
  const bool isOwnArea = target.area.empty() || target.area == location.areaCode;
  if (options & LINETRANSLATEOPTION_FORCELD) return farCall;
  if (options & LINETRANSLATEOPTION_FORCELOCAL) {
    return {country.sameAreaRule, LINETRANSLATERESULT_LOCAL};
  }
  // A rule may also cover the location's own area, so this comes before the areas are compared. A
  // number without an area can't match one.
  if (const AreaRule* const rule = target.area.empty() ? nullptr : findRule(location, target)) {
    // With numberToDial "1" and dialsAreaCode the rule becomes "1FG" and counts as long distance,
    // which also makes translateNumber() take the long-distance access code.
    const bool hasNumber =
        (rule->flags & AreaRule::dialsNumberFirst) && !rule->numberToDial.empty();
    return {(hasNumber ? rule->numberToDial : "") +
                (rule->flags & AreaRule::dialsAreaCode ? "FG" : "G"),
            hasNumber ? LINETRANSLATERESULT_LONGDISTANCE : LINETRANSLATERESULT_LOCAL};
  }
  if (!isOwnArea) {
    if (!isDialedWithoutPrefix(location, target.area)) return farCall;
    return {"FG", LINETRANSLATERESULT_LOCAL};
  }
  if (isInTollList(location.tollList, target.number)) {
    return {farCall.rule, farCall.results | LINETRANSLATERESULT_INTOLLLIST};
  }
  // Only the bare "G" is widened to "FG"; a country's more particular rule stays as it is.
  const bool wantsAreaCode = location.options & LINELOCATIONOPTION_ALWAYSAREACODE;
  return {wantsAreaCode && country.sameAreaRule == "G" ? "FG" : country.sameAreaRule,
          LINETRANSLATERESULT_LOCAL | LINETRANSLATERESULT_NOTINTOLLLIST};
}

// Builds both texts side by side.
class Writer {
 public:
  explicit Writer(DialedNumber& target) : target_(target) {}
  void add(const std::string& text) { add(text, text); }
  void add(const std::string& text, const std::string& shown) {
    // Without this an empty area code would show up as "()", and an empty access code as a stray
    // blank.
    if (text.empty()) return;
    target_.dialable += dialableText(text);
    if (!target_.displayable.empty()) target_.displayable += ' ';
    target_.displayable += shown;
  }

 private:
  DialedNumber& target_;
};

// For "1FG" the "1" is collected and written when F comes, then the area and the number follow:
// "14045551212" is dialed and "1 (404) 555-1212" shown.
void addByRule(Writer& writer, const std::string& rule, const Canonical& target) {
  std::string literal;
  for (const char character : rule) {
    if (!std::strchr("EFG", character)) {
      literal += character;
      continue;
    }
    // The exchange empties the literal, so that it isn't written again at the next letter.
    writer.add(std::exchange(literal, {}));
    if (character == 'E') writer.add(target.country);
    if (character == 'F') writer.add(target.area, '(' + target.area + ')');
    if (character == 'G') writer.add(target.number);
  }
  writer.add(literal);
}

}  // namespace

DialedNumber translateNumber(const DialingLocation& location, const DialingCountry& country,
                             const std::string& address, DWORD options) {
  const auto target = parse(address);
  if (!target) return {.dialable = address, .displayable = address, .targetCode = country.code};

  const Plan plan = planFor(location, country, *target, options);
  DialedNumber result;
  result.results = plan.results | LINETRANSLATERESULT_CANONICAL;
  result.targetCode = static_cast<DWORD>(std::strtoul(target->country.c_str(), nullptr, 10));
  // Set directly, since dialableText() would drop a "T" or "P" and the displayed text shall not
  // have it.
  result.dialable = location.options & LINELOCATIONOPTION_TONEDIAL ? "T" : "P";
  Writer writer(result);
  if ((options & LINETRANSLATEOPTION_CANCELCALLWAITING) &&
      (location.options & LINELOCATIONOPTION_CANCELCALLWAITING)) {
    writer.add(location.cancelCallWaiting);
  }
  // International and toll-list calls lack the local flag and so get the long-distance access
  // code.
  writer.add(plan.results & LINETRANSLATERESULT_LOCAL ? location.outsideAccess
                                                      : location.longDistanceAccess);
  addByRule(writer, plan.rule, *target);
  return result;
}

}  // namespace platform
