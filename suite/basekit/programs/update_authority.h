// Whose update channels the suite takes.
#pragma once

#include "suite/basekit/registry/stored_value.h"
#include "suite/provider/provider.h"

namespace basekit {

// As PEM text. A provider's own stands in the build, where nothing on this computer can change it.
inline CString updateAuthority() {
  return *provider::updateAuthority ? CString(provider::updateAuthority)
                                    : readText(HKEY_LOCAL_MACHINE, dialerKey, "AltUpdateAuthority",
                                               CRegistry::permissionRead);
}

}  // namespace basekit
