// What happens when Windows starts the next time and the user logs on. The host is never restarted:
// once every program has ended, the desktop runs the program in this folder; tests call this.
#pragma once

#include <string>
#include <vector>

namespace platform {

struct NextStart {
  int renamesLeft = 0;               // files that could not be renamed or deleted
  std::vector<std::string> started;  // command lines and shortcuts in their order
  std::vector<std::string> failed;   // those that could not be started
};

// The tick count begins anew, then come the pending renames, the commands of RunServicesOnce (95,
// 98 and ME), of RunOnce and of Run, at last the shortcuts in the startup folders. The ones that
// run once are taken off their list before they start, and each is waited for.
NextStart nextStart();

}  // namespace platform
