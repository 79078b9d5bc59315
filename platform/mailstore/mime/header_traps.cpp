#include "platform/mailstore/mime/header_traps.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <functional>
#include <string>
#include <string_view>

#include "platform/kernel/letters.h"
#include "platform/mailstore/temporary_file.h"

namespace platform::mail {
namespace {

// Each group begins with a colon. No honest line holds so many.
constexpr std::size_t mostColons = 1000;
constexpr std::string_view addressHeaders[] = {"from", "sender", "reply-to", "to", "cc", "bcc"};

// Gives the range in pieces, until the sink has enough (false).
void readRange(int file, std::int64_t begin, std::int64_t end,
               const std::function<bool(std::string&)>& sink) {
  std::string block;
  for (std::int64_t place = begin; end < 0 || place < end;) {
    const std::int64_t blockSize = 256 * 1024;
    block.resize(static_cast<std::size_t>(end < 0 ? blockSize : std::min(blockSize, end - place)));
    const ssize_t size = ::pread(file, block.data(), block.size(), place);
    if (size <= 0) return;
    block.resize(static_cast<std::size_t>(size));
    place += size;
    if (!sink(block)) return;
  }
}

// A header line with addresses, by how it begins.
bool holdsAddresses(std::string_view line) {
  const std::string_view name = line.substr(0, line.find_first_of(" \t:"));
  return std::ranges::any_of(
      addressHeaders, [&](std::string_view known) { return equalIgnoringCase(name, known); });
}

// Counts the colons of each line, together with those that go on with it.
class Colons {
 public:
  // Makes blanks of those that are too many. False: there are none of them.
  bool clear(std::string& block) {
    bool isAny = false;
    for (std::size_t place = 0; place < block.size();) {
      const bool goesOn = block[place] == ' ' || block[place] == '\t';
      if (lineBegins_ && !goesOn) beginning_.clear(), count_ = 0;
      const std::size_t end = std::min(block.find('\n', place), block.size() - 1) + 1;
      beginning_.append(block, place, std::min(end - place, longestName - beginning_.size()));
      const auto line = std::ranges::subrange(block.begin() + static_cast<std::ptrdiff_t>(place),
                                              block.begin() + static_cast<std::ptrdiff_t>(end));
      count_ += static_cast<std::size_t>(std::ranges::count(line, ':'));
      if (count_ > mostColons && holdsAddresses(beginning_)) {
        std::ranges::replace(line, ':', ' ');
        isAny = true;
      }
      lineBegins_ = block[end - 1] == '\n';
      place = end;
    }
    return isAny;
  }

 private:
  static constexpr std::size_t longestName = 10;

  std::string beginning_;
  std::size_t count_ = 0;
  bool lineBegins_ = true;
};

}  // namespace

Descriptor withoutTraps(int file, std::int64_t begin, std::int64_t end) {
  bool isTrap = false;
  readRange(file, begin, end, [&, colons = Colons()](std::string& block) mutable {
    isTrap = colons.clear(block);
    return !isTrap;
  });
  if (!isTrap) return {};
  const TemporaryFile copy;
  readRange(file, begin, end, [&, colons = Colons()](std::string& block) mutable {
    colons.clear(block);
    return writeAll(copy.number(), block);
  });
  return Descriptor(::fcntl(copy.number(), F_DUPFD_CLOEXEC, 0));
}

}  // namespace platform::mail
