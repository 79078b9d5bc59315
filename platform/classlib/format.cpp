#include "platform/classlib/format.h"

#include <algorithm>
#include <cstdio>

#include "platform/classlib/string.h"
#include "platform/kernel/unicode.h"

namespace platform {
namespace {

constexpr int widest = 1 << 16;

struct Directive {
  std::string flags;
  int width = 0;
  int precision = -1;
  int bits = 32;
  char conversion = 0;  // 0: the format ended in the middle
};

class Formatter {
 public:
  Formatter(std::string_view format, std::span<const FormatArgument> arguments)
      : rest_(format), arguments_(arguments) {}

  std::string run() {
    while (!rest_.empty()) {
      const auto plain = std::min(rest_.find('%'), rest_.size());
      result_ += rest_.substr(0, plain);
      rest_.remove_prefix(plain);
      if (!rest_.empty()) {
        rest_.remove_prefix(1);
        add(parse());
      }
    }
    return std::move(result_);
  }

 private:
  char peek() const { return rest_.empty() ? '\0' : rest_.front(); }
  bool skip(std::string_view text) {
    if (!rest_.starts_with(text)) return false;
    rest_.remove_prefix(text.size());
    return true;
  }
  const FormatArgument* nextArgument() {
    return used_ < arguments_.size() ? &arguments_[used_++] : nullptr;
  }

  int number() {
    if (skip("*")) {
      const FormatArgument* const argument = nextArgument();
      return argument
                 ? static_cast<int>(std::clamp<std::int64_t>(argument->integer, -widest, widest))
                 : 0;
    }
    int number = 0;
    while (peek() >= '0' && peek() <= '9') {
      number = std::min(number * 10 + (peek() - '0'), widest);
      rest_.remove_prefix(1);
    }
    return number;
  }

  Directive parse() {
    Directive directive;
    while (!rest_.empty() && std::string_view("-+ #0").find(peek()) != std::string_view::npos) {
      directive.flags += peek();
      rest_.remove_prefix(1);
    }
    directive.width = number();
    if (directive.width < 0) {
      directive.flags += '-';
      directive.width = -directive.width;
    }
    if (skip(".")) directive.precision = number();
    static constexpr std::pair<std::string_view, int> lengths[] = {
        {"I64", 64}, {"I32", 32}, {"ll", 64}, {"l", 32}, {"hh", 8},
        {"h", 16},   {"L", 64},   {"w", 32},  {"z", 32}};
    for (const auto& [mark, bits] : lengths) {
      if (skip(mark)) {
        directive.bits = bits;
        break;
      }
    }
    directive.conversion = peek();
    if (!rest_.empty()) rest_.remove_prefix(1);
    return directive;
  }

  void add(const Directive& directive) {
    static constexpr std::string_view known = "diuoxXcCsSpeEfFgGaA";
    if (directive.conversion == '\0') return;
    if (known.find(directive.conversion) == std::string_view::npos) {
      result_ += directive.conversion;  // "%%" among them
      return;
    }
    const FormatArgument* const argument = nextArgument();
    if (!argument) return;
    switch (argument->kind) {
      case FormatArgument::Kind::text:
        return addText(directive, argument->text);
      case FormatArgument::Kind::wideText:
        return addText(directive, fromUtf16(argument->wideText));
      case FormatArgument::Kind::integer:
        return addInteger(directive, argument->integer);
      case FormatArgument::Kind::real:
        return addReal(directive, argument->real);
      case FormatArgument::Kind::pointer: {
        Directive pointer = directive;
        pointer.conversion = 'X';
        pointer.precision = 2 * sizeof(void*);
        pointer.bits = 64;
        return addInteger(pointer, argument->integer);
      }
    }
  }

  void addText(const Directive& directive, std::string_view text) {
    const bool character = directive.conversion == 'c' || directive.conversion == 'C';
    const int most = character ? 1 : directive.precision;
    if (most >= 0) text = text.substr(0, static_cast<std::size_t>(most));
    const auto width = static_cast<std::size_t>(directive.width);
    const std::string padding(width > text.size() ? width - text.size() : 0, ' ');
    const bool left = directive.flags.find('-') != std::string::npos;
    result_.append(left ? "" : padding).append(text).append(left ? padding : "");
  }

  void addInteger(const Directive& directive, std::int64_t number) {
    if (std::string_view("eEfFgGaA").find(directive.conversion) != std::string_view::npos) {
      return addReal(directive, static_cast<double>(number));
    }
    if (directive.conversion == 'c' || directive.conversion == 'C') {
      const char character = static_cast<char>(number);
      return addText(directive, {&character, 1});
    }
    const int unused = 64 - directive.bits;
    const std::uint64_t high = static_cast<std::uint64_t>(number) << unused;
    const bool isUnsigned =
        std::string_view("uoxX").find(directive.conversion) != std::string_view::npos;
    if (isUnsigned) return print(directive, "ll", directive.conversion, high >> unused);
    print(directive, "ll", 'd', static_cast<std::int64_t>(high) >> unused);
  }

  void addReal(const Directive& directive, double number) {
    const bool fits =
        std::string_view("eEfFgGaA").find(directive.conversion) != std::string_view::npos;
    print(directive, "", fits ? directive.conversion : 'g', number);
  }

  template <class Number>
  void print(const Directive& directive, const char* length, char conversion, Number number) {
    std::string format = "%" + directive.flags + std::to_string(directive.width);
    if (directive.width == 0) format.pop_back();
    if (directive.precision >= 0) format += "." + std::to_string(directive.precision);
    format += length;
    format += conversion;
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wformat-nonliteral"
    const int size = std::snprintf(nullptr, 0, format.c_str(), number);
    if (size <= 0) return;
    const std::size_t start = result_.size();
    result_.resize(start + static_cast<std::size_t>(size) + 1);
    std::snprintf(result_.data() + start, static_cast<std::size_t>(size) + 1, format.c_str(),
                  number);
#pragma GCC diagnostic pop
    result_.pop_back();
  }

  std::string_view rest_;
  std::span<const FormatArgument> arguments_;
  std::size_t used_ = 0;
  std::string result_;
};

}  // namespace

FormatArgument::FormatArgument(const CString& chars) : kind(Kind::text), text(chars.view()) {}

std::string formatArguments(std::string_view format, std::span<const FormatArgument> arguments) {
  return Formatter(format, arguments).run();
}

}  // namespace platform
