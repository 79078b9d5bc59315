// Knows the top-level windows of all programs, which program owns a window's or thread's number,
// and the numbers of registered messages.
#pragma once

#include <list>
#include <map>
#include <set>
#include <string>

#include "platform/desktop/server/service.h"
#include "platform/desktop/wire.h"

namespace platform {

enum class WindowRequest : std::uint8_t {
  // Calls
  handleBlock = 1,  // -> first handle of a block that nobody else has
  keepBlock,        // first handle of a block that the last desktop gave -> nothing
  ownerOfHandle,    // handle -> program, 0 for none
  ownerOfThread,    // thread -> program, 0 for none
  messageNumber,    // name -> number
  list,             // -> for each window: handle, program, class name, text
  addThread,        // thread -> nothing
  // Notices
  add,           // handle, class name, text
  changeText,    // handle, text
  moveAfter,     // handle, the program's own window above it or 0
  remove,        // handle
  removeThread,  // thread
};

inline constexpr std::uint32_t windowHandleBlock = 4096;

class WindowTable : public DesktopService {
 public:
  explicit WindowTable(Desktop& desktop);
  void call(ProgramNumber caller, std::string_view request, Reply reply) override;
  void notice(ProgramNumber caller, std::string_view message) override;
  void programGone(ProgramNumber program) override;

 private:
  struct Entry {
    std::uint32_t handle;
    ProgramNumber program;
    std::string className;
    std::string text;
  };
  using Entries = std::list<Entry>;
  Entries::iterator find(ProgramNumber program, std::uint32_t handle);
  std::uint32_t takeBlock(ProgramNumber program);
  std::uint32_t numberOf(std::string_view name);
  std::string listAll() const;
  void add(ProgramNumber program, std::uint32_t handle, WireReader& reader);

  Desktop& desktop_;
  Entries windows_;  // topmost first
  std::map<std::uint32_t, ProgramNumber> blocks_;
  std::map<std::uint32_t, ProgramNumber> threads_;
  std::map<std::string, std::uint32_t> names_;  // in lower case
  std::set<std::uint32_t> numbers_;
  std::uint32_t lastBlock_;
};

}  // namespace platform
