// What DSL access and a wireless modem need on this computer: whether it is there, and its
// installation. Other libraries load this one by name.
#pragma once

#include "platform/kernel/types.h"

enum AccessSetupResult : int {
  accessInstalled = 1,      // now or before
  accessNotApplicable = 2,  // this Windows brings it itself
  accessRestarting = 3,     // a restart is under way, or the started installer makes one
  accessFailed = 4,
  accessNeedsRestart = 5,
};

extern "C" {
int WINAPI InstallHighSpeedAccessComponents(HWND parent, BOOL install);
BOOL WINAPI IsDUNInstalled(HWND parent);
BOOL UnInstallHighSpeedAccessComponents();
BOOL WINAPI HighSpeedAccessComponentsInstalled(HWND parent);
int WINAPI InstallDUN(HWND parent);
int WINAPI InstallPPPOEDriver(HWND parent);
BOOL IsHSDriverInstalled();
BOOL WINAPI IsLANCardInstalled(HWND parent);
BOOL WINAPI RemovePreviousHSDriver(HWND parent);
BOOL IsPreviousHSDriverInstalled();
int WINAPI InstallRicochetDrivers(HWND parent);
}
