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

struct Trap {
  std::string_view header;
  char sign;
  std::size_t most;  // that an honest line holds
};
// Each group of addresses begins with a colon. A comment that never ends is looked for to the end
// of the line, again and again.
constexpr Trap traps[] = {{"from", ':', 1000},        {"sender", ':', 1000},
                          {"reply-to", ':', 1000},    {"to", ':', 1000},
                          {"cc", ':', 1000},          {"bcc", ':', 1000},
                          {"content-type", '(', 100}, {"content-disposition", '(', 100}};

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

// By how the line begins.
const Trap* trapIn(std::string_view line) {
  const std::string_view name = line.substr(0, line.find_first_of(" \t:"));
  const auto found = std::ranges::find_if(
      traps, [&](const Trap& trap) { return equalIgnoringCase(name, trap.header); });
  return found == std::end(traps) ? nullptr : found;
}

// Finds parts whose text follows the header without the empty line between them. The first lines of
// the text would go with the header.
class HeadersWithoutEnd {
 public:
  // Whether the text begins with this line, which goes on with the former one or not.
  bool endBefore(std::string_view line, bool goesOn) {
    const std::string_view name = line.substr(0, line.find(':'));
    const std::size_t last = name.find_last_not_of(" \t");
    const bool isHeader = name.size() < line.size() && name.find_first_of(" \t") > last;
    const State before = state_;
    if (line.starts_with("--"))
      state_ = State::boundary;
    else if (isHeader &&
             (before == State::header ||
              (before == State::boundary && equalIgnoringCase(name.substr(0, 8), "content-"))))
      state_ = State::header;
    else if (!goesOn && !isOpen_)
      state_ = State::text;
    const std::size_t end = line.find_last_not_of(" \t\r\n");
    isOpen_ = end != line.npos && line[end] == ';';  // some don't indent what follows
    const bool isEnd = before == State::header && state_ == State::text && end != line.npos;
    return isEnd && left_ > 0 && left_--;
  }

 private:
  enum class State { text, boundary, header } state_ = State::text;
  bool isOpen_ = false;
  int left_ = 1000;  // each moves what follows
};

// Counts the dangerous signs of each line, together with those that go on with it.
class Signs {
 public:
  // Makes blanks of those that are too many, and ends headers. False: there was nothing to do.
  bool clear(std::string& block) {
    bool isAny = false;
    for (std::size_t place = 0; place < block.size();) {
      const bool goesOn = block[place] == ' ' || block[place] == '\t';
      const std::size_t lineEnd = block.find('\n', place);
      if (lineBegins_ && lineEnd != block.npos &&
          headers_.endBefore(std::string_view(block).substr(place, lineEnd + 1 - place), goesOn)) {
        block.insert(place, 1, '\n');
        isAny = true;
      }
      if (lineBegins_ && !goesOn) beginning_.clear(), count_ = 0;
      const std::size_t end = std::min(block.find('\n', place), block.size() - 1) + 1;
      beginning_.append(block, place, std::min(end - place, longestName - beginning_.size()));
      if (const Trap* const trap = trapIn(beginning_)) {
        const auto line = std::ranges::subrange(block.begin() + static_cast<std::ptrdiff_t>(place),
                                                block.begin() + static_cast<std::ptrdiff_t>(end));
        count_ += static_cast<std::size_t>(std::ranges::count(line, trap->sign));
        if (count_ > trap->most) {
          std::ranges::replace(line, trap->sign, ' ');
          isAny = true;
        }
      }
      lineBegins_ = block[end - 1] == '\n';
      place = end;
    }
    return isAny;
  }

 private:
  static constexpr std::size_t longestName = 20;

  HeadersWithoutEnd headers_;
  std::string beginning_;
  std::size_t count_ = 0;
  bool lineBegins_ = true;
};

}  // namespace

Descriptor withoutTraps(int file, std::int64_t begin, std::int64_t end) {
  bool isTrap = false;
  readRange(file, begin, end, [&, signs = Signs()](std::string& block) mutable {
    isTrap = signs.clear(block);
    return !isTrap;
  });
  if (!isTrap) return {};
  const TemporaryFile copy;
  readRange(file, begin, end, [&, signs = Signs()](std::string& block) mutable {
    signs.clear(block);
    return writeAll(copy.number(), block);
  });
  return Descriptor(::fcntl(copy.number(), F_DUPFD_CLOEXEC, 0));
}

}  // namespace platform::mail
