#include "suite/basekit/signup_fields.h"

#include <algorithm>

#include "platform/kernel/characters.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/windows1252.h"
#include "suite/basekit/library.h"
#include "suite/basekit/resource.h"
#include "suite/basekit/text.h"

namespace {

constexpr LONG errorBadUsername = 2202;
constexpr LONG errorBadPassword = 1216;
constexpr LONG errorBadLength = 24;
constexpr LONG errorFieldEmpty = 4306;

constexpr char digits[] = "0123456789";

bool isBlank(CString text) { return text.Trim().IsEmpty(); }

bool hasOnly(const CString& text, LPCSTR characters) {
  return text.SpanIncluding(characters).GetLength() == text.GetLength();
}

bool isLetter(char character) {
  return (character >= 'A' && character <= 'Z') || (character >= 'a' && character <= 'z');
}

bool isDigit(char character) { return character >= '0' && character <= '9'; }

bool refuse(CString& message, UINT id) {
  message = libraryString(id);
  return false;
}

bool isInList(const CString& code, UINT listId) {
  CStringArray codes;
  StringToStringArray(libraryString(listId), codes, ',');
  for (int i = 0; i < codes.GetSize(); ++i) {
    if (code == codes.GetAt(i)) return true;
  }
  return false;
}

// "C:\" or the beginning of "\\server".
bool beginsWithRoot(const CString& path) {
  return (isLetter(path[0]) && path[1] == ':' && path[2] == '\\') ||
         (path[0] == '\\' && path[1] == '\\' && path[2] != '\\' && path[2] != '\0');
}

bool refuseAddress(CString& message) {
  message = "Invalid e-mail address";
  return false;
}

// The last dot and what follows it: 4 for ".com", more for ".info"; 0 without a dot.
int endingLength(const CString& address) {
  const int lastDot = address.ReverseFind('.');
  return lastDot < 0 ? 0 : address.GetLength() - lastDot;
}

}  // namespace

LONG IsValidPassword(const CString& password, CString& message) {
  constexpr int shortest = 6, longest = 8;
  constexpr char forbidden[] = " #@\\/:*?\"<>|";
  message.Empty();
  if (isBlank(password)) {
    refuse(message, IDS_PASSWORD_REQUIRED);
    return errorFieldEmpty;
  }
  if (!isKnownToProvider(password, message)) return errorBadPassword;
  const std::size_t length = platform::toWindows1252(password.view()).size();
  if (length < shortest || length > longest) {
    message.Format(libraryString(IDS_PASSWORD_LENGTH), shortest, longest);
    return errorBadLength;
  }
  if (password.FindOneOf(forbidden) >= 0) {
    message.Format(libraryString(IDS_PASSWORD_CHARACTERS), forbidden);
    return errorBadPassword;
  }
  return ERROR_SUCCESS;
}

LONG IsValidUsername(const CString& userName, CString& message) {
  constexpr int shortest = 2, longest = 20;
  message.Empty();
  if (isBlank(userName)) {
    refuse(message, IDS_USERNAME_REQUIRED);
    return errorFieldEmpty;
  }
  if (userName.GetLength() < shortest || userName.GetLength() > longest) {
    message.Format(libraryString(IDS_USERNAME_LENGTH), shortest, longest);
    return errorBadLength;
  }
  for (const char character : userName.view()) {
    if (isLetter(character) || isDigit(character) || character == '_') continue;
    refuse(message, IDS_USERNAME_CHARACTERS);
    return errorBadUsername;
  }
  if (!isLetter(userName[0])) {
    refuse(message, IDS_USERNAME_FIRST_LETTER);
    return ERROR_INVALID_NAME;
  }
  return ERROR_SUCCESS;
}

int isKnownToProvider(const CString& text, CString& message) {
  message.Empty();
  const std::string_view letters = text.view();
  for (std::size_t begin = 0, end = 0; begin < letters.size(); begin = end) {
    end = platform::nextCharacter(letters, begin);
    const std::string_view letter = letters.substr(begin, end - begin);
    if (platform::fitsWindows1252(letter)) continue;
    message.Format(libraryString(IDS_LETTER_UNKNOWN), CString(letter));
    return FALSE;
  }
  return TRUE;
}

int IsValidCCExpDate(const CString& date, CTime& expiry, CString& message) {
  message.Empty();
  if (date.IsEmpty()) return refuse(message, IDS_CARD_EXPIRY_REQUIRED);
  const int separator = date.FindOneOf("/-");
  const CString monthText = date.Left(separator);
  const CString yearText = date.Mid(separator + 1);
  if (separator != 2 || yearText.GetLength() != 4 || !hasOnly(monthText + yearText, digits)) {
    return refuse(message, IDS_CARD_EXPIRY_FORMAT);
  }
  const int month = std::atoi(monthText);
  const int year = std::atoi(yearText);
  if (month < 1 || month > 12) return refuse(message, IDS_CARD_EXPIRY_MONTH);
  constexpr int usualEnd = 2037, longestLife = 10;
  const CTime now = CTime::GetCurrentTime();
  if (year > std::max(usualEnd, now.GetYear() + longestLife))
    return refuse(message, IDS_CARD_EXPIRY_YEAR);
  if (year < now.GetYear() || (year == now.GetYear() && month < now.GetMonth())) {
    return refuse(message, IDS_CARD_EXPIRED);
  }
  expiry = CTime(year, month, 1, 0, 0, 0);
  return TRUE;
}

int IsValidCCNumber(CString& number, CString& cardType, CString& message) {
  // Numbers of Carte Blanche count as Diner's.
  static constexpr struct {
    int prefixLength, from, to, length;
    LPCSTR name;
  } cards[] = {{1, 4, 4, 16, "Visa"},
               {1, 4, 4, 13, "Visa"},
               {2, 51, 55, 16, "Mastercard"},
               {2, 34, 34, 15, "American Express"},
               {2, 37, 37, 15, "American Express"},
               {2, 30, 30, 14, "Diner's Card"},
               {2, 36, 36, 14, "Diner's Card"},
               {2, 38, 38, 14, "Diner's Card"},
               {4, 6011, 6011, 16, "Discover"},
               {4, 3528, 3589, 14, "JCB"}};
  message.Empty();
  number.TrimLeft();
  if (number.IsEmpty()) return refuse(message, IDS_CARD_NUMBER_REQUIRED);
  cardType = "Other";
  for (const auto& card : cards) {
    const int prefix = std::atoi(number.Left(card.prefixLength));
    if (number.GetLength() == card.length && prefix >= card.from && prefix <= card.to) {
      cardType = card.name;
      break;
    }
  }
  return TRUE;
}

int IsValidCity(const CString& city, CString& message) {
  message.Empty();
  return isBlank(city) ? refuse(message, IDS_CITY_REQUIRED) : TRUE;
}

int IsValidState(const CString& state, CString& message) {
  message.Empty();
  if (isBlank(state)) return refuse(message, IDS_STATE_REQUIRED);
  if (isInList(state, IDS_STATES_UNITED_STATES) || isInList(state, IDS_STATES_CANADA)) return TRUE;
  return refuse(message, IDS_STATE_UNKNOWN);
}

int IsValidZip(const CString& zip, CString& message) {
  message.Empty();
  if (isBlank(zip)) return refuse(message, IDS_ZIP_REQUIRED);
  if (!hasOnly(zip, digits)) return refuse(message, IDS_ZIP_DIGITS);
  return zip.GetLength() == 5 ? TRUE : refuse(message, IDS_ZIP_LENGTH);
}

int IsValidPhoneNumber(const CString& number, CString& message, int requireFullNumber) {
  message.Empty();
  if (isBlank(number)) return refuse(message, IDS_PHONE_REQUIRED);
  if (!hasOnly(number, "0123456789()- ")) return refuse(message, IDS_PHONE_DIGITS);
  const auto count = std::ranges::count_if(number.view(), isDigit);
  return !requireFullNumber || count == 10 ? TRUE : refuse(message, IDS_PHONE_LENGTH);
}

int IsValidPath(const CString& path, CString& message) {
  constexpr int rootLength = 3;
  if (path.IsEmpty()) return refuse(message, IDS_PATH_REQUIRED);
  if (!beginsWithRoot(path)) return refuse(message, IDS_PATH_ROOT);
  if (path.GetLength() > MAX_PATH) return refuse(message, IDS_PATH_LENGTH);
  for (int i = rootLength; i < path.GetLength(); ++i) {
    if (path[i] == '\\') {
      if (i == rootLength || path[i - 1] == '\\') {
        return refuse(message, IDS_PATH_DOUBLE_BACKSLASH);
      }
    } else if (CString("/:*?\"<>|").Find(path[i]) >= 0) {
      return refuse(message, IDS_PATH_CHARACTERS);
    }
  }
  return TRUE;
}

int IsValidEmailAddress(const CString& address, CString& message) {
  const bool valid = address.Find('@') >= 1 && address.Find('.') >= 3 &&
                     endingLength(address) >= 4 && address.GetLength() >= 7;
  return valid ? TRUE : refuseAddress(message);
}

int IsValidNotifyEmailAddress(const CString& address, CString& message) {
  const int ending = endingLength(address);
  const bool valid =
      address.Find('@') >= 1 && address.FindOneOf(" <>(),;\"") < 0 &&
      ((ending == 3 && address.Find('.') >= 3) || (ending >= 4 && address.GetLength() >= 6));
  return valid ? TRUE : refuseAddress(message);
}
