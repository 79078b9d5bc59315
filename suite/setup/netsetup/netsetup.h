// Makes the computer ready for its first connection. Other programs load the library by name.
#pragma once

#include "platform/kernel/types.h"

enum NetworkSetupResult : int {
  networkManagerMissing = -1,  // the connection manager didn't start; only from InstallWireless
  networkReady = 0,
  networkFailed = 1,  // or refused by the user
  networkNeedsRestart = 2,
  networkRestarting = 3,
};

extern "C" {
// Each of the first two answers for what the other one is named after; callers rely on it.
BOOL IsDialUpAdapterInstalled();
BOOL IsDialUpNetworkingInstalled();
BOOL IsTCPIPStackInstalled();
// With `ask` the user is asked before anything is installed.
int WINAPI InstallNetComponents(HWND parent, BOOL ask);
int WINAPI InstallWireless(HWND parent, int unused);
}
