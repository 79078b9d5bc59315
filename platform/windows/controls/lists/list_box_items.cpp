#include "platform/windows/controls/lists/list_box_items.h"

#include <array>

#include "platform/kernel/system.h"

namespace platform {

namespace {

const std::array<char, 256>& lowerCase() {
  static const std::array<char, 256> table = [] {
    std::array<char, 256> letters{};
    for (std::size_t i = 0; i < letters.size(); ++i) letters[i] = static_cast<char>(i);
    CharLowerBuff(letters.data(), static_cast<DWORD>(letters.size()));
    return letters;
  }();
  return table;
}

bool beginsWith(const std::string& text, std::string_view lower, const char* table) {
  if (text.size() < lower.size()) return false;
  for (std::size_t i = 0; i < lower.size(); ++i)
    if (table[static_cast<unsigned char>(text[i])] != lower[i]) return false;
  return true;
}

}  // namespace

void ListItems::insert(int index, ListItem item) {
  std::uint32_t place;
  if (unused_.empty()) {
    place = static_cast<std::uint32_t>(pool_.size());
    pool_.push_back(std::move(item));
  } else {
    place = unused_.back();
    unused_.pop_back();
    pool_[place] = std::move(item);
  }
  order_.insert(order_.begin() + index, place);
}

void ListItems::erase(int index) {
  const auto place = order_.begin() + index;
  pool_[*place] = {};
  unused_.push_back(*place);
  order_.erase(place);
}

void ListItems::clear() {
  pool_.clear();
  unused_.clear();
  order_.clear();
}

int ListItems::find(std::string_view text, int after, bool whole) const {
  std::string lower(text);
  CharLowerBuff(lower.data(), static_cast<DWORD>(lower.size()));
  const int all = count();
  if (after < -1 || after >= all) after = -1;
  const char* const table = lowerCase().data();
  for (int i = 1; i <= all; ++i) {
    const int index = (after + i) % all;
    const std::string& each = (*this)[index].text;
    if ((!whole || each.size() == lower.size()) && beginsWith(each, lower, table)) return index;
  }
  return -1;
}

}  // namespace platform
