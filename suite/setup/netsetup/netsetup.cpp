#include "suite/setup/netsetup/netsetup.h"

#include "suite/setup/netsetup/network_setup.h"
#include "suite/setup/netsetup/windows_components.h"

BOOL IsDialUpAdapterInstalled() { return hasRemoteAccess(); }

BOOL IsDialUpNetworkingInstalled() { return hasDialUpAdapter(); }

BOOL IsTCPIPStackInstalled() { return HasTcpIp(); }

int InstallNetComponents(HWND parent, BOOL ask) {
  return NetworkSetup(parent).InstallComponents(ask != 0);
}

int InstallWireless(HWND parent, int) { return NetworkSetup(parent).InstallWireless(); }
