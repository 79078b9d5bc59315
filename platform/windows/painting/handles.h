// Tables behind the handles of painting. Numbers are unique across all of them, fit in 31 bits
// and are not reused, so a stale handle finds nothing.
#pragma once

#include <memory>
#include <mutex>
#include <unordered_map>

#include "platform/kernel/errors.h"
#include "platform/kernel/types.h"

namespace platform::painting {

std::uint32_t newHandleNumber();

template <class Object>
class HandleTable {
 public:
  std::uint32_t add(std::shared_ptr<Object> object) {
    const std::uint32_t number = newHandleNumber();
    const std::lock_guard guard(lock_);
    objects_.emplace(number, std::move(object));
    return number;
  }
  std::shared_ptr<Object> find(std::uint32_t number) const {
    const std::lock_guard guard(lock_);
    const auto found = objects_.find(number);
    return found == objects_.end() ? nullptr : found->second;
  }
  std::shared_ptr<Object> remove(std::uint32_t number) {
    const std::lock_guard guard(lock_);
    const auto found = objects_.find(number);
    if (found == objects_.end()) return nullptr;
    std::shared_ptr<Object> object = std::move(found->second);
    objects_.erase(found);
    return object;
  }

 private:
  mutable std::mutex lock_;
  std::unordered_map<std::uint32_t, std::shared_ptr<Object>> objects_;
};

// What a call with a bad handle gives back.
template <class Result>
Result invalidHandle(Result result) {
  SetLastError(ERROR_INVALID_HANDLE);
  return result;
}

}  // namespace platform::painting
