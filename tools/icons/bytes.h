// Numbers of a file, lowest byte first.
#pragma once

#include <cstdint>
#include <string>

namespace makeicons {

class Bytes {
 public:
  void add(std::uint32_t value, int size) {
    for (int i = 0; i < size; ++i) data_.push_back(static_cast<char>(value >> (8 * i)));
  }
  void pad() {
    while (data_.size() % 4) data_.push_back(0);
  }
  const std::string& data() const { return data_; }

 private:
  std::string data_;
};

}  // namespace makeicons
