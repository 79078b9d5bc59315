/*
 * Builds a telephone number from a comma-separated row, compares it, looks it up in an array and
 * writes it out for dialing or display. The number part is compared by its digits alone, the other
 * fields by their full text or value. Dialing and display both start from GetCanonical and pass
 * its text to the telephony functions, except that a number entered by the user is dialed in the
 * canonical form directly.
 */
#include "suite/accessbook/access_number.h"

#include "platform/kernel/errors.h"
#include "suite/accessbook/rows.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/registry/settings.h"
#include "suite/basekit/telephony.h"
#include "suite/installdata/setup_cfg.h"

using accessbook::numberOf;

namespace {

constexpr LONG noNumber = 1;

bool isDigit(char character) { return character >= '0' && character <= '9'; }

void setExchange(CPhoneNumber& number, std::string_view text) {
  const std::size_t dash = text.find('-');
  // Without a dash `dash` is npos, and substr takes the whole text as the exchange. "555-1212"
  // gives "555" here and "1212" for the number.
  number.m_strExchange = CString(text.substr(0, dash));
  if (dash != std::string_view::npos) number.m_strNumber = CString(text.substr(dash + 1));
}

// In the order in which a location keeps them.
using FieldSetter = void (*)(CPhoneNumber& number, std::string_view text);
// The position in this table is the position in the row, so a change of order would misread rows
// that are already stored.
constexpr FieldSetter fieldSetters[] = {
    [](CPhoneNumber& number, std::string_view text) {
      number.m_dwID = static_cast<DWORD>(numberOf(text));
    },
    [](CPhoneNumber& number, std::string_view text) { number.m_strAreaCode = CString(text); },
    setExchange,
    [](CPhoneNumber& number, std::string_view text) { number.m_strNumber = CString(text); },
    [](CPhoneNumber& number, std::string_view text) { number.m_strCity = CString(text); },
    [](CPhoneNumber& number, std::string_view text) { number.m_strState = CString(text); },
    [](CPhoneNumber& number, std::string_view text) {
      number.m_dwCountryCode = static_cast<DWORD>(numberOf(text));
    },
    [](CPhoneNumber& number, std::string_view text) {
      number.m_dwCountryID = static_cast<DWORD>(numberOf(text));
    },
    [](CPhoneNumber& number, std::string_view text) { number.m_lLoginScriptID = numberOf(text); },
};

}  // namespace

CPhoneNumber::CPhoneNumber(const char* text) {
  accessbook::RowReader row(text ? text : "", ',');
  std::string_view field;
  for (const FieldSetter set : fieldSetters) {
    if (!row.next(field)) break;
    // Empty fields are passed over, not stored. That keeps the "1212" taken from an exchange of
    // "555-1212" when the number field after it is empty. A row that ends early leaves the
    // remaining members at their defaults.
    if (!field.empty()) set(*this, field);
  }
}

// The id and the login script count too, so the same digits under another id are not equal.
// Services, speed, flags and message ids are ignored. Case is ignored for the city but not for the
// state.
int CPhoneNumber::IsEqual(const CPhoneNumber& other, int withPlace) const {
  return m_dwID == other.m_dwID && m_strAreaCode == other.m_strAreaCode &&
         m_strExchange == other.m_strExchange && IsPhoneNumberEqual(other.m_strNumber) &&
         m_dwCountryCode == other.m_dwCountryCode && m_dwCountryID == other.m_dwCountryID &&
         m_lLoginScriptID == other.m_lLoginScriptID &&
         (!withPlace ||
          (m_strCity.CompareNoCase(other.m_strCity) == 0 && m_strState == other.m_strState));
}

// Walks both texts at once: lists of many thousand numbers are searched with this.
int CPhoneNumber::IsPhoneNumberEqual(const char* number) const {
  const char* own = m_strNumber;
  const char* other = number ? number : "";
  for (;; ++own, ++other) {
    while (*own && !isDigit(*own)) ++own;
    while (*other && !isDigit(*other)) ++other;
    // Both pointers now stand on a digit or on the terminating zero, so a text that ends sooner
    // differs here: "555" against "5551" compares zero with '1'. "555-1212" equals "5551212", and
    // two texts without digits are equal.
    if (*own != *other) return FALSE;
    if (!*own) return TRUE;
  }
}

void CPhoneNumber::Reset() {
  m_dwCountryID = m_dwCountryCode = m_dwID = 0;
  m_lDeploymentStatus = m_lMigrationID = 0;
  m_lShortMsgID = m_lSelectionMsgID = m_lLoginScriptID = 0;
  m_bDisplay = m_bUserEntered = m_bMaskedDisplay = FALSE;
}

// Members without a parameter, such as m_dwID, m_strServices and m_bDisplay, keep their values. An
// object that is used again needs Reset for the numbers and flags among them.
void CPhoneNumber::Set(const char* areaCode, const char* exchange, const char* number,
                       const char* city, const char* state, DWORD countryCode, DWORD countryId,
                       DWORD loginScript, int userEntered, int maskedDisplay) {
  m_strAreaCode = areaCode;
  m_strExchange = exchange;
  m_strNumber = number;
  m_strCity = city;
  m_strState = state;
  m_dwCountryCode = countryCode;
  m_dwCountryID = countryId;
  m_lLoginScriptID = static_cast<LONG>(loginScript);
  m_bUserEntered = userEntered;
  m_bMaskedDisplay = maskedDisplay;
}

void CPhoneNumber::GetCanonical(CString& text) const {
  // Without a country code the area code and the exchange are left out of the text, even if they
  // are set.
  if (m_dwCountryCode == 0) {
    text = m_strNumber;
    return;
  }
  text.Format("+%lu ", m_dwCountryCode);
  if (!m_strAreaCode.IsEmpty()) text += "(" + m_strAreaCode + ") ";
  text += m_strExchange.IsEmpty() ? m_strNumber : GetExPhoneNumber();
}

CString CPhoneNumber::GetExPhoneNumber() const { return m_strExchange + "-" + m_strNumber; }

LONG CPhoneNumber::GetDialPhone(CString& text) const {
  CString canonical;
  GetCanonical(canonical);
  if (!m_bUserEntered) return GetDialAddress(canonical, text);
  text = canonical;
  return text.IsEmpty() ? noNumber : 0;
}

LONG CPhoneNumber::GetDisplayPhone(CString& text, int mask) const {
  CString canonical;
  GetCanonical(canonical);
  const LONG result = GetDisplayAddress(canonical, text);
  if (!m_bMaskedDisplay || !mask) return result;
  // Hides as many digits as area code and exchange have characters, counted from the right. With
  // "404" and "555" that is 6, so "(404) 555-1212" becomes "(404) 5**-****". Punctuation stays,
  // and the loop never reaches the first character.
  int hidden = m_strAreaCode.GetLength() + m_strExchange.GetLength();
  for (int i = text.GetLength() - 1; i > 0 && hidden > 0; --i) {
    if (!isDigit(text[i])) continue;
    text.SetAt(i, '*');
    --hidden;
  }
  return result;
}

int CPhoneNumber::Lookup(const CArray<CPhoneNumber, CPhoneNumber&>& numbers, int full) const {
  for (int i = 0; i < numbers.GetSize(); ++i) {
    const CPhoneNumber& other = numbers[i];
    // A number with the right digits but another area code doesn't end a full search; a later
    // element can still match.
    if (!other.IsPhoneNumberEqual(m_strNumber)) continue;
    if (!full ||
        (m_dwCountryID == other.m_dwCountryID && m_dwCountryCode == other.m_dwCountryCode &&
         m_strAreaCode == other.m_strAreaCode && m_strExchange == other.m_strExchange)) {
      return i;
    }
  }
  return -1;
}

CString CPhoneNumber::GetLoginScript() const {
  CString path = GetInstallDir();
  QvaPathAppend(path, "SETUP.CFG");
  CSetupCfg script;
  CString name;
  // If the file can't be set, the name stays empty, just as for a number without a script.
  if (script.SetFile(path) == ERROR_SUCCESS) {
    script.GetLoginScript(static_cast<DWORD>(m_lLoginScriptID), name);
  }
  return name;
}

CString GetDisplayPhoneNumber(const CPhoneNumber& number) {
  if (number.m_strAreaCode.IsEmpty()) return number.m_strNumber;
  return number.m_strAreaCode + "-" + number.GetExPhoneNumber();
}
