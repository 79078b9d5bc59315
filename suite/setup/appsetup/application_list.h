// The applications that an installation medium offers.
#pragma once

#include <vector>

#include "suite/installdata/installdata.h"

// How much an application matters, as scripts number it.
enum ApplicationRank : BYTE {
  applicationOptional = 0,
  applicationDefault = 1,
  applicationRecommended = 2,
  applicationRequired = 3,
};

using Applications = std::vector<CCapsuleEntry>;

// Those whose files are there: the visible ones in the script's order, each with what goes along
// with it (its basket), then the invisible ones.
class ApplicationList {
 public:
  explicit ApplicationList(CSetupCfg& script);

  const Applications& All() const { return m_all; }
  bool HasVisible() const { return m_bHasVisible; }
  bool HasRanked(BYTE rank) const;
  // Those that are chosen from the start, and the invisible ones.
  Applications Default() const;
  // The basket that follows an application.
  Applications BasketOf(std::size_t index) const;

 private:
  Applications m_all;
  bool m_bHasVisible = false;
};

// Which applications a run has still to install, kept in the registry so that it goes on after a
// restart. The key exists while a run is under way.
class PendingApplications {
 public:
  static bool Exist();
  static void Begin();
  static void Add(const char* name, DWORD state);
  static DWORD StateOf(const char* name);
  // Its installation begins. When it is broken off it gets another try, but only one: installers
  // may restart the computer themselves.
  static void Try(const char* name);
  static void Done(const char* name);
  static void End();
};
