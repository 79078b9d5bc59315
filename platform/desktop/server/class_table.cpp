/*
 * Brings together programs that look for a COM class and programs that serve it. A find is
 * answered at once from the announced classes; failing that, the first asker that may start the
 * class is told to do so, and later ones wait. The starter then awaits too, and the next
 * announcement of the class, a reported failure or the starter's end settles those waiting.
 */
#include "platform/desktop/server/class_table.h"

#include "platform/desktop/class_protocol.h"

namespace platform {
namespace {

const ServiceEntry entry(Service::classes, [](Desktop&) -> std::unique_ptr<DesktopService> {
  return std::make_unique<ClassTable>();
});

void tell(const Reply& reply, ClassPlace place, ProgramNumber program = 0) {
  reply(WireWriter().put(place).put(program).bytes());
}

}  // namespace

void ClassTable::call(ProgramNumber caller, std::string_view bytes, Reply reply) {
  WireReader request(bytes);
  const auto verb = request.get<ClassVerb>();
  const GUID clsid = request.get<GUID>();
  if (verb == ClassVerb::announce) {
    const auto cookie = request.get<std::uint32_t>();
    const bool singleUse = request.get<std::uint8_t>() != 0;
    // Returning without a reply drops its last copy, which sends the caller a refusal.
    if (!request.ok()) return;
    served_.push_back({clsid, caller, cookie, singleUse});
    reply({});
    // The start is over with the first announcement, whatever the waiting ones get. If three wait
    // and the only server is single-use, the first is told where it runs and the other two get
    // nowhere.
    if (auto start = starts_.extract(clsid)) {
      for (const Reply& waiting : start.mapped().waiting) {
        if (!answerFrom(clsid, waiting)) tell(waiting, ClassPlace::nowhere);
      }
    }
  } else if (verb == ClassVerb::find) {
    const bool mayStart = request.get<std::uint8_t>() != 0;
    if (request.ok()) find(caller, clsid, mayStart, reply);
  } else if (verb == ClassVerb::await && request.ok()) {
    // The server may have announced itself before its starter awaits. The start is gone by then,
    // so the served classes are asked instead.
    const auto start = starts_.find(clsid);
    if (start != starts_.end()) {
      start->second.waiting.insert(start->second.waiting.begin(),
                                   reply);  // who started it is first
    } else if (!answerFrom(clsid, reply)) {
      tell(reply, ClassPlace::nowhere);
    }
  }
}

void ClassTable::find(ProgramNumber caller, const GUID& clsid, bool mayStart, const Reply& reply) {
  if (answerFrom(clsid, reply)) return;
  if (!mayStart) return tell(reply, ClassPlace::nowhere);
  // An existing start stays as it is, with its first starter, so two programs looking at once
  // don't both start the class.
  const auto [start, isFirst] = starts_.try_emplace(clsid, Start{caller, {}});
  if (isFirst) return tell(reply, ClassPlace::startHere);
  start->second.waiting.push_back(reply);
}

bool ClassTable::answerFrom(const GUID& clsid, const Reply& reply) {
  const auto found = std::find_if(served_.begin(), served_.end(),
                                  [&](const Served& each) { return each.clsid == clsid; });
  if (found == served_.end()) return false;
  // The answer goes out before the erase, which invalidates found.
  tell(reply, ClassPlace::running, found->program);
  if (found->singleUse) served_.erase(found);
  return true;
}

void ClassTable::notice(ProgramNumber caller, std::string_view bytes) {
  WireReader message(bytes);
  const auto verb = message.get<ClassVerb>();
  if (verb == ClassVerb::withdraw) {
    const auto cookie = message.get<std::uint32_t>();
    std::erase_if(served_, [&](const Served& each) {
      return each.program == caller && each.cookie == cookie;
    });
  } else if (verb == ClassVerb::startFailed) {
    const GUID clsid = message.get<GUID>();
    const auto start = starts_.find(clsid);
    // Another program can't call off a start that isn't its own.
    if (start != starts_.end() && start->second.starter == caller) startFailed(clsid);
  }
}

void ClassTable::startFailed(const GUID& clsid) {
  const auto start = starts_.extract(clsid);
  for (const Reply& waiting : start.mapped().waiting) tell(waiting, ClassPlace::nowhere);
}

void ClassTable::programGone(ProgramNumber program) {
  std::erase_if(served_, [&](const Served& each) { return each.program == program; });
  // Collected first, since startFailed takes entries out of the map this loop walks through.
  std::vector<GUID> failed;
  for (const auto& [clsid, start] : starts_) {
    if (start.starter == program) failed.push_back(clsid);
  }
  for (const GUID& clsid : failed) startFailed(clsid);
}

}  // namespace platform
