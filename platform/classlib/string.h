// Text of the class library: bytes of UTF-8 with a length, zeros allowed.
#pragma once

#include <string>
#include <string_view>

#include "platform/classlib/format.h"
#include "platform/kernel/types.h"

class CString {
 public:
  CString() = default;
  // A number made with MAKEINTRESOURCE loads that string resource. Null gives an empty text.
  CString(LPCSTR text);
  CString(LPCSTR text, int length);
  template <std::same_as<unsigned char> Byte>
  CString(const Byte* text) : CString(reinterpret_cast<LPCSTR>(text)) {}
  template <std::same_as<char> Character>
  CString(Character character, int count = 1)
      : text_(static_cast<std::size_t>(count < 0 ? 0 : count), character) {}
  CString(LPCWSTR text);
  explicit CString(std::string_view text) : text_(text) {}
  explicit CString(std::string text) : text_(std::move(text)) {}

  CString& operator=(LPCSTR text);
  template <std::same_as<char> Character>
  CString& operator=(Character character) {
    text_.assign(1, character);
    return *this;
  }

  int GetLength() const { return static_cast<int>(text_.size()); }
  bool IsEmpty() const { return text_.empty(); }
  void Empty() { text_.clear(); }
  // Outside the text: 0.
  char GetAt(int index) const {
    return index >= 0 && index < GetLength() ? text_[static_cast<std::size_t>(index)] : '\0';
  }
  template <std::integral Index>
  char operator[](Index index) const {
    return GetAt(static_cast<int>(index));
  }
  void SetAt(int index, char character);
  operator LPCSTR() const { return text_.c_str(); }
  LPCSTR GetString() const { return text_.c_str(); }
  std::string_view view() const { return text_; }

  CString& operator+=(const CString& text);
  CString& operator+=(LPCSTR text);
  template <std::same_as<char> Character>
  CString& operator+=(Character character) {
    text_ += character;
    return *this;
  }

  int Compare(LPCSTR other) const;
  int CompareNoCase(LPCSTR other) const;

  // Parts outside the text are cut off.
  CString Left(int count) const;
  CString Right(int count) const;
  CString Mid(int first) const;
  CString Mid(int first, int count) const;
  CString SpanIncluding(LPCSTR characters) const;
  CString SpanExcluding(LPCSTR characters) const;

  // -1: not found.
  int Find(char character, int start = 0) const;
  int Find(LPCSTR text, int start = 0) const;
  int ReverseFind(char character) const;
  int FindOneOf(LPCSTR characters) const;

  CString& MakeUpper();
  CString& MakeLower();
  CString& TrimLeft();
  CString& TrimLeft(char character);
  CString& TrimLeft(LPCSTR characters);
  CString& TrimRight();
  CString& TrimRight(char character);
  CString& TrimRight(LPCSTR characters);
  CString& Trim() { return TrimRight().TrimLeft(); }
  CString& Trim(LPCSTR characters) { return TrimRight(characters).TrimLeft(characters); }

  // Each gives the new length or the number of places that changed.
  int Replace(char from, char to);
  int Replace(LPCSTR from, LPCSTR to);
  int Remove(char character);
  int Insert(int index, char character);
  int Insert(int index, LPCSTR text);
  int Delete(int index, int count = 1);

  template <class... Arguments>
  void Format(LPCSTR format, const Arguments&... arguments) {
    text_ = platform::formatText(IS_INTRESOURCE(format) ? CString(format).view() : format,
                                 arguments...);
  }
  template <class... Arguments>
  void Format(UINT formatId, const Arguments&... arguments) {
    const CString format(MAKEINTRESOURCE(static_cast<int>(formatId)));
    text_ = platform::formatText(format.view(), arguments...);
  }
  template <class... Arguments>
  void AppendFormat(LPCSTR format, const Arguments&... arguments) {
    text_ += platform::formatText(format, arguments...);
  }

  // Searches the resource chain. A missing string leaves the text empty.
  BOOL LoadString(UINT id);

  // Room for at least `size` bytes and a closing zero. Until ReleaseBuffer only the buffer may be
  // used; -1 takes the text up to its first zero.
  LPSTR GetBuffer(int size = 0);
  LPSTR GetBufferSetLength(int length);
  void ReleaseBuffer(int length = -1);

  friend CString operator+(const CString& left, const CString& right);
  friend CString operator+(const CString& left, LPCSTR right);
  friend CString operator+(LPCSTR left, const CString& right);
  template <std::same_as<char> Character>
  friend CString operator+(const CString& left, Character right) {
    return CString(left) += right;
  }
  template <std::same_as<char> Character>
  friend CString operator+(Character left, const CString& right) {
    return CString(left) += right;
  }

  friend bool operator==(const CString& left, const CString& right) {
    return left.text_ == right.text_;
  }
  friend bool operator==(const CString& left, LPCSTR right) { return left.Compare(right) == 0; }
  friend auto operator<=>(const CString& left, const CString& right) {
    return left.text_ <=> right.text_;
  }
  friend auto operator<=>(const CString& left, LPCSTR right) { return left.Compare(right) <=> 0; }

 private:
  std::string text_;
};

template <>
struct std::hash<CString> {
  std::size_t operator()(const CString& text) const noexcept {
    return std::hash<std::string_view>{}(text.view());
  }
};

// Puts `text` in place of each "%1" (and `second` in place of each "%2") of a string resource.
void AfxFormatString1(CString& result, UINT formatId, LPCSTR text);
void AfxFormatString2(CString& result, UINT formatId, LPCSTR text, LPCSTR second);
// "%1" to "%9" and "%A" to "%Z".
void AfxFormatStrings(CString& result, LPCSTR format, const LPCSTR* texts, int count);
// The part with this number (from 0) of a text with separators; FALSE and empty past the last.
BOOL AfxExtractSubString(CString& result, LPCSTR text, int part, char separator = '\n');
