// Library-internal: what the pages do with the registration server.
#pragma once

#include "suite/basekit/programs/bound_library.h"
#include "suite/interfaces/registration_client.h"
#include "suite/profilestore/profile.h"
#include "suite/skinframe/dialogs/connection_dialog.h"

namespace dialprefs {

// As long as it lives, numbers are dialed so that the registration server can be reached from the
// current location.
class RegServerLocation {
 public:
  RegServerLocation();
  ~RegServerLocation();
  RegServerLocation(const RegServerLocation&) = delete;
  RegServerLocation& operator=(const RegServerLocation&) = delete;

 private:
  int Set(int prepared) const;
  BoundLibrary m_wizard;
};

// Over the connection that is up; a tagModeType. False when it didn't succeed; the user was told.
bool runTransaction(CWnd& owner, LONG action);
// Unless the user cancelled it.
void showConnectionError(CWnd& owner, CConnectionDlg& dialog);

// The hand-over of a profile to another program, as long as it takes.
class HandOver {
 public:
  explicit HandOver(CProfile& profile) : m_written(profile.SerializeEx(0) != 0) {}
  ~HandOver() { CProfile::DeleteStdArchive(); }
  HandOver(const HandOver&) = delete;
  HandOver& operator=(const HandOver&) = delete;
  explicit operator bool() const { return m_written; }

 private:
  const bool m_written;
};

}  // namespace dialprefs
