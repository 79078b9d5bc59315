// Makes the common controls known as soon as the library is loaded.
#include "platform/windows/controls/common_control.h"

namespace platform {

namespace {

const bool registered = [] {
  for (const auto make :
       {registerAnimation, registerHeader, registerIPAddress, registerListView, registerProgress,
        registerRebar, registerStatusBar, registerTabControl, registerToolbar, registerTooltips,
        registerTrackbar, registerTreeView, registerUpDown})
    make();
  return true;
}();

}  // namespace

}  // namespace platform
