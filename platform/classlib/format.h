// Formatting in the manner of printf with what the system's own texts need: the arguments know
// their types, so a format from a string resource can't read what isn't there. Numbers are as
// wide as the format says: "%d", "%ld" and "%08lX" take 32 bits, "%I64d" and "%lld" 64.
#pragma once

#include <array>
#include <concepts>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

#include "platform/kernel/types.h"

class CString;

namespace platform {

class FormatArgument {
 public:
  enum class Kind { integer, real, text, wideText, pointer };

  template <class Number>
  requires(std::is_integral_v<Number> || std::is_enum_v<Number>) FormatArgument(Number number)
      : kind(Kind::integer), integer(static_cast<std::int64_t>(number)) {}
  template <std::floating_point Number>
  FormatArgument(Number number) : kind(Kind::real), real(static_cast<double>(number)) {}
  template <class Tag>
  FormatArgument(Handle32<Tag> handle) : kind(Kind::integer), integer(handle.number()) {}
  FormatArgument(const char* chars)
      : kind(Kind::text), text(chars ? std::string_view(chars) : "(null)") {}
  FormatArgument(const unsigned char* chars)
      : FormatArgument(reinterpret_cast<const char*>(chars)) {}
  FormatArgument(const std::string& chars) : kind(Kind::text), text(chars) {}
  FormatArgument(std::string_view chars) : kind(Kind::text), text(chars) {}
  FormatArgument(const CString& chars);
  FormatArgument(const char16_t* chars)
      : kind(Kind::wideText), wideText(chars ? std::u16string_view(chars) : u"(null)") {}
  FormatArgument(const void* address)
      : kind(Kind::pointer), integer(reinterpret_cast<std::intptr_t>(address)) {}
  FormatArgument(std::nullptr_t) : kind(Kind::pointer) {}

  Kind kind;
  std::int64_t integer = 0;
  double real = 0;
  std::string_view text;
  std::u16string_view wideText;
};

// A missing argument gives nothing; one of another kind than the format says is shown as it is.
std::string formatArguments(std::string_view format, std::span<const FormatArgument> arguments);

template <class... Arguments>
std::string formatText(std::string_view format, const Arguments&... arguments) {
  const std::array<FormatArgument, sizeof...(Arguments)> list{FormatArgument(arguments)...};
  return formatArguments(format, list);
}

}  // namespace platform
