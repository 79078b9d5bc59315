// The character sets that mails and pages name, as browsers understand the names.
#pragma once

#include <iconv.h>

#include <string>
#include <string_view>

namespace platform::mail {

// The name by which the set can be converted; empty when nobody knows it.
std::string charsetNamed(std::string_view label);

class CharsetConversion {
 public:
  explicit CharsetConversion(const std::string& charset);
  ~CharsetConversion();
  CharsetConversion(const CharsetConversion&) = delete;
  CharsetConversion& operator=(const CharsetConversion&) = delete;

  explicit operator bool() const { return library_ != reinterpret_cast<iconv_t>(-1); }
  // What belongs to no character of the set becomes "?".
  std::string toUtf8(std::string_view text) const;

 private:
  const iconv_t library_;
};

}  // namespace platform::mail
