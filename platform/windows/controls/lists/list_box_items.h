// The items of a list box in their order. Inserting moves only small numbers, so that a hundred
// thousand sorted strings come in without a pause.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

struct ListItem {
  std::string text;
  ULONG_PTR data = 0;
  int height = 0;  // of lists with items of different heights
  bool selected = false;
};

class ListItems {
 public:
  int count() const { return static_cast<int>(order_.size()); }
  ListItem& operator[](int index) { return pool_[order_[static_cast<std::size_t>(index)]]; }
  const ListItem& operator[](int index) const {
    return pool_[order_[static_cast<std::size_t>(index)]];
  }
  void insert(int index, ListItem item);
  void erase(int index);
  void clear();
  void reserve(std::size_t more) {
    pool_.reserve(pool_.size() + more);
    order_.reserve(order_.size() + more);
  }
  // The first item after `after` with this text or, unless `whole`, this beginning; goes on from
  // the top. Letter case doesn't count. -1: none.
  int find(std::string_view text, int after, bool whole) const;

 private:
  std::vector<ListItem> pool_;
  std::vector<std::uint32_t> unused_;
  std::vector<std::uint32_t> order_;
};

}  // namespace platform
