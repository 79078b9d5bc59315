// What the computer needs before the suite: Internet Explorer and other packages that the install
// script names, the Flash control, and Winsock 2 on Windows 95.
#pragma once

#include "suite/installdata/installdata.h"

class CWnd;

// The packages in their order.
class PreinstalledCapsules {
 public:
  enum Result { goesOn, failed, restarts };

  PreinstalledCapsules(CSetupCfg& configuration, CWnd* owner)
      : m_configuration(configuration), m_pOwner(owner) {}
  Result Install();

 private:
  Result Install(const CString& path, bool& isLast);
  bool HasRoom(CSetupCfg& capsule) const;
  bool Restart() const;

  CSetupCfg& m_configuration;
  CWnd* m_pOwner;
};

void updateFlashControl(const CString& setupFolder);
// Whether the update needs a restart.
bool updateWinsock(const CString& medium);
