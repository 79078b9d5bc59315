/*
 * Keeps one list of interface descriptions for the whole process, which modules join and leave by
 * pointer and findInterface searches by IID. The list stores bare pointers, so a description must
 * stay alive until forgetInterface has taken it out.
 */
#include "platform/com/interfaces.h"

namespace platform {
namespace {

// Several modules may describe the same interface; the last one counts.
struct Descriptions {
  std::mutex lock;
  std::vector<const InterfaceDescription*> all;

  static Descriptions& instance() {
    // Never deleted, so a module can still forget its descriptions while static objects are being
    // destroyed.
    static Descriptions& descriptions = *new Descriptions;
    return descriptions;
  }
};

}  // namespace

void describeInterface(const InterfaceDescription* description) {
  Descriptions& descriptions = Descriptions::instance();
  std::lock_guard guard(descriptions.lock);
  descriptions.all.push_back(description);
}

void forgetInterface(const InterfaceDescription* description) {
  Descriptions& descriptions = Descriptions::instance();
  std::lock_guard guard(descriptions.lock);
  std::erase(descriptions.all, description);
}

const InterfaceDescription* findInterface(REFIID iid) {
  Descriptions& descriptions = Descriptions::instance();
  std::lock_guard guard(descriptions.lock);
  // Searched from the back: when the latest description is forgotten, an earlier one of the same
  // IID counts again.
  const auto found = std::find_if(descriptions.all.rbegin(), descriptions.all.rend(),
                                  [&](const auto* each) { return each->iid == iid; });
  return found == descriptions.all.rend() ? nullptr : *found;
}

}  // namespace platform
