#include "platform/classlib/string.h"

#include <algorithm>
#include <cstring>

#include "platform/classlib/module.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/modules/resources.h"
#include "platform/kernel/unicode.h"

namespace {

constexpr std::string_view blanks = " \t\n\v\f\r";

std::string_view viewOf(LPCSTR text) { return text ? text : ""; }

int placeOf(std::size_t found) { return found == std::string::npos ? -1 : static_cast<int>(found); }

}  // namespace

CString::CString(LPCSTR text) {
  if (text && IS_INTRESOURCE(text)) {
    LoadString(static_cast<UINT>(reinterpret_cast<std::uintptr_t>(text)));
  } else {
    text_ = viewOf(text);
  }
}

CString::CString(LPCSTR text, int length) {
  if (text && length > 0) text_.assign(text, static_cast<std::size_t>(length));
}

CString::CString(LPCWSTR text) : text_(platform::fromUtf16(text ? text : u"")) {}

CString& CString::operator=(LPCSTR text) {
  text_ = std::string(viewOf(text));  // it may lie in this very text
  return *this;
}

void CString::SetAt(int index, char character) {
  if (index >= 0 && index < GetLength()) text_[static_cast<std::size_t>(index)] = character;
}

CString& CString::operator+=(const CString& text) {
  text_ += text.text_;
  return *this;
}

CString& CString::operator+=(LPCSTR text) {
  text_ += viewOf(text);
  return *this;
}

int CString::Compare(LPCSTR other) const { return text_.compare(viewOf(other)); }

int CString::CompareNoCase(LPCSTR other) const {
  return platform::compareIgnoringCase(text_, viewOf(other));
}

CString CString::Left(int count) const { return Mid(0, count); }

CString CString::Right(int count) const {
  return Mid(GetLength() - std::clamp(count, 0, GetLength()));
}

CString CString::Mid(int first) const { return Mid(first, GetLength()); }

CString CString::Mid(int first, int count) const {
  first = std::clamp(first, 0, GetLength());
  count = std::clamp(count, 0, GetLength() - first);
  return CString(text_.data() + first, count);
}

CString CString::SpanIncluding(LPCSTR characters) const {
  return Left(placeOf(std::min(text_.find_first_not_of(viewOf(characters)), text_.size())));
}

CString CString::SpanExcluding(LPCSTR characters) const {
  return Left(placeOf(std::min(text_.find_first_of(viewOf(characters)), text_.size())));
}

int CString::Find(char character, int start) const {
  return placeOf(text_.find(character, static_cast<std::size_t>(std::max(start, 0))));
}

int CString::Find(LPCSTR text, int start) const {
  return placeOf(text_.find(viewOf(text), static_cast<std::size_t>(std::max(start, 0))));
}

int CString::ReverseFind(char character) const { return placeOf(text_.rfind(character)); }

int CString::FindOneOf(LPCSTR characters) const {
  return placeOf(text_.find_first_of(viewOf(characters)));
}

CString& CString::MakeUpper() {
  text_ = platform::upperCase(text_);
  return *this;
}

CString& CString::MakeLower() {
  text_ = platform::lowerCase(text_);
  return *this;
}

CString& CString::TrimLeft() { return TrimLeft(blanks.data()); }

CString& CString::TrimLeft(char character) {
  text_.erase(0, text_.find_first_not_of(character));
  return *this;
}

CString& CString::TrimLeft(LPCSTR characters) {
  text_.erase(0, text_.find_first_not_of(viewOf(characters)));
  return *this;
}

CString& CString::TrimRight() { return TrimRight(blanks.data()); }

CString& CString::TrimRight(char character) {
  text_.erase(text_.find_last_not_of(character) + 1);
  return *this;
}

CString& CString::TrimRight(LPCSTR characters) {
  text_.erase(text_.find_last_not_of(viewOf(characters)) + 1);
  return *this;
}

int CString::Replace(char from, char to) {
  int count = 0;
  for (char& character : text_) {
    if (character == from && from != to) {
      character = to;
      ++count;
    }
  }
  return count;
}

int CString::Replace(LPCSTR from, LPCSTR to) {
  const std::string wanted(viewOf(from));
  const std::string replacement(viewOf(to));
  if (wanted.empty()) return 0;
  int count = 0;
  std::string result;
  std::size_t start = 0;
  for (std::size_t found; (found = text_.find(wanted, start)) != std::string::npos; ++count) {
    result.append(text_, start, found - start).append(replacement);
    start = found + wanted.size();
  }
  if (count > 0) text_ = result.append(text_, start);
  return count;
}

int CString::Remove(char character) { return static_cast<int>(std::erase(text_, character)); }

int CString::Insert(int index, char character) { return Insert(index, CString(character)); }

int CString::Insert(int index, LPCSTR text) {
  const std::string inserted(viewOf(text));
  text_.insert(static_cast<std::size_t>(std::clamp(index, 0, GetLength())), inserted);
  return GetLength();
}

int CString::Delete(int index, int count) {
  index = std::max(index, 0);
  if (count > 0 && index < GetLength()) {
    text_.erase(static_cast<std::size_t>(index), static_cast<std::size_t>(count));
  }
  return GetLength();
}

BOOL CString::LoadString(UINT id) {
  text_.clear();
  return platform::loadResourceString(AfxFindStringResourceHandle(id), id, text_);
}

LPSTR CString::GetBuffer(int size) {
  if (size > GetLength()) text_.resize(static_cast<std::size_t>(size));
  return text_.data();
}

LPSTR CString::GetBufferSetLength(int length) {
  text_.resize(static_cast<std::size_t>(std::max(length, 0)));
  return text_.data();
}

void CString::ReleaseBuffer(int length) {
  const std::size_t end =
      length >= 0 ? static_cast<std::size_t>(length) : std::min(text_.find('\0'), text_.size());
  text_.resize(std::min(end, text_.size()));
}

CString operator+(const CString& left, const CString& right) { return CString(left) += right; }
CString operator+(const CString& left, LPCSTR right) { return CString(left) += right; }
CString operator+(LPCSTR left, const CString& right) { return CString(left) += right; }

void AfxFormatStrings(CString& result, LPCSTR format, const LPCSTR* texts, int count) {
  std::string text;
  for (LPCSTR next = format ? format : ""; *next; ++next) {
    const char mark = *next == '%' ? next[1] : '\0';
    const int number = mark >= '1' && mark <= '9'   ? mark - '1'
                       : mark >= 'A' && mark <= 'Z' ? mark - 'A' + 9
                                                    : -1;
    if (number < 0) {
      text += *next;
      continue;
    }
    text += number < count ? viewOf(texts[number]) : "?";
    ++next;
  }
  result = CString(std::move(text));
}

void AfxFormatString1(CString& result, UINT formatId, LPCSTR text) {
  CString format;
  format.LoadString(formatId);
  AfxFormatStrings(result, format, &text, 1);
}

void AfxFormatString2(CString& result, UINT formatId, LPCSTR text, LPCSTR second) {
  CString format;
  format.LoadString(formatId);
  const LPCSTR texts[] = {text, second};
  AfxFormatStrings(result, format, texts, 2);
}

BOOL AfxExtractSubString(CString& result, LPCSTR text, int part, char separator) {
  std::string_view rest = viewOf(text);
  result.Empty();
  if (!text || part < 0) return FALSE;
  while (part-- > 0) {
    const auto end = rest.find(separator);
    if (end == std::string_view::npos) return FALSE;
    rest.remove_prefix(end + 1);
  }
  result = CString(rest.substr(0, rest.find(separator)));
  return TRUE;
}
