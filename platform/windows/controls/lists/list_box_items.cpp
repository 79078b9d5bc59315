/*
 * Keeps the items in a pool of numbered slots, while a separate list of slot numbers gives their
 * order. Inserting fills a freed slot before it lengthens the pool, erasing empties a slot and
 * sets its number aside, and searching walks the order once around.
 */
#include "platform/windows/controls/lists/list_box_items.h"

#include "platform/kernel/letters.h"

namespace platform {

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
  const int all = count();
  if (after < -1 || after >= all) after = -1;
  for (int i = 1; i <= all; ++i) {
    // With 5 items and `after` at 3 the indexes come as 4, 0, 1, 2, 3, so the start is tried last.
    const int index = (after + i) % all;
    const std::string& each = (*this)[index].text;
    if (whole ? equalIgnoringCase(each, text) : beginsIgnoringCase(each, text)) return index;
  }
  return -1;
}

}  // namespace platform
