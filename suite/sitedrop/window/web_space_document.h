// The WebSpace window's document: it answers for the window when the shell asks.
#pragma once

#include "suite/skinframe/skinframe.h"

class CFTPBaseDoc : public CBaseDocument {
  DECLARE_DYNCREATE(CFTPBaseDoc)
 public:
  BOOL CanDisconnectFromNetwork() override;
  BOOL CanExitApplication() override { return EndWork(); }
  BOOL CanChangeProfile() override { return EndWork(); }
  BOOL StopCurrentNetActivity() override;
  void LoadNewProfile(const char* profile) override;
  void ConnectionTerminated() override;
  BOOL PrepareToWorkOffline() override;

 protected:
  CFTPBaseDoc();

 private:
  bool EndWork();
};

// True when no transfer runs, or the user gives it up.
bool confirmEndOfTransfers();
