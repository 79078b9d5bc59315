// Brings the network of this computer into the state that the suite needs.
#pragma once

#include "platform/windows/framework/framework.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/setup/netsetup/netsetup.h"
#include "suite/setup/netsetup/windows_source.h"

// The library that installs high-speed access, found beside the program or on the medium. It counts
// only when it has all that is always needed.
class HighSpeedLibrary {
 public:
  HighSpeedLibrary();
  explicit operator bool() const { return m_bComplete; }

  int (*InstallHighSpeedAccessComponents)(HWND, BOOL) = nullptr;
  BOOL (*IsDUNInstalled)(HWND) = nullptr;
  BOOL (*HighSpeedAccessComponentsInstalled)(HWND) = nullptr;
  BOOL (*IsLANCardInstalled)(HWND) = nullptr;
  BOOL (*IsHSDriverInstalled)() = nullptr;
  BOOL (*RemovePreviousHSDriver)(HWND) = nullptr;
  BOOL (*IsPreviousHSDriverInstalled)() = nullptr;
  // These may be missing.
  int (*InstallDUN)(HWND) = nullptr;
  int (*InstallPPPOEDriver)(HWND) = nullptr;
  int (*InstallRicochetDrivers)(HWND) = nullptr;

 private:
  BoundLibrary m_library;
  bool m_bComplete;
};

// One object for each call of the library.
class NetworkSetup {
 public:
  explicit NetworkSetup(HWND parent);

  int InstallComponents(bool ask);
  int InstallWireless();

 private:
  struct Wanted {
    bool dun13 = false;
    bool highSpeed = false;
    bool wireless = false;
  };
  Wanted ReadWanted();
  int AskForDialUp(Wanted& wanted);
  int InstallWindowsComponents(bool ask, bool driverPresent);
  CString MissingComponents(bool ask) const;
  int InstallDialUpNetworking();
  int InstallDriver();
  bool RemovePreviousDriver();
  bool RunConfigurationProgram();
  bool Redirect();
  int Translate(int highSpeedResult) const;

  bool HasWirelessModem() const;
  int OfferWirelessModem(bool suiteInstalled);
  void WaitForWirelessModem(bool panelUsed);

  int Ask(UINT textId, UINT type) const {
    return Ask(CString(MAKEINTRESOURCE(static_cast<int>(textId))), type);
  }
  int Ask(const CString& text, UINT type) const;

  HWND m_hParent;
  CWnd* m_pParent;
  CSetupData m_setup;
  WindowsSource m_source;
  HighSpeedLibrary m_highSpeed;
};
