// Packs and unpacks what travels between programs: little-endian numbers and counted bytes.
// Reading past the end gives zeros and marks the reader as failed; nothing is trusted.
#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <type_traits>

#include "platform/kernel/types.h"

namespace platform {

template <class Value>
concept WireNumber =
    std::is_arithmetic_v<Value> || std::is_enum_v<Value> || std::is_same_v<Value, GUID>;

class WireWriter {
 public:
  template <WireNumber Number>
  WireWriter& put(Number number) {
    bytes_.append(reinterpret_cast<const char*>(&number), sizeof number);
    return *this;
  }
  WireWriter& put(std::string_view text) {
    put(static_cast<std::uint32_t>(text.size()));
    bytes_.append(text);
    return *this;
  }
  // What another writer has packed.
  WireWriter& append(std::string_view packed) {
    bytes_.append(packed);
    return *this;
  }
  const std::string& bytes() const { return bytes_; }
  std::string take() { return std::move(bytes_); }

 private:
  std::string bytes_;
};

class WireReader {
 public:
  explicit WireReader(std::string_view bytes) : rest_(bytes) {}
  template <WireNumber Number>
  Number get() {
    Number number{};
    if (rest_.size() < sizeof number) {
      fail();
      return number;
    }
    std::memcpy(&number, rest_.data(), sizeof number);
    rest_.remove_prefix(sizeof number);
    return number;
  }
  std::string_view getText() {
    const auto size = get<std::uint32_t>();
    if (rest_.size() < size) {
      fail();
      return {};
    }
    const std::string_view text = rest_.substr(0, size);
    rest_.remove_prefix(size);
    return text;
  }
  bool ok() const { return ok_; }
  bool atEnd() const { return rest_.empty(); }

 private:
  void fail() {
    ok_ = false;
    rest_ = {};
  }
  std::string_view rest_;
  bool ok_ = true;
};

}  // namespace platform
