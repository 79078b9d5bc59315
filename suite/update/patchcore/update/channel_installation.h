// Library-internal: installs the script of an update.
#pragma once

#include "suite/update/patchcore/update/update.h"

// Other programs see meanwhile that an update is in progress.
class ChannelInstallation {
 public:
  enum Result { installed, failed, programsStay };

  ChannelInstallation(CUpdate& update, CUpdateMng& manager);

  // `removed` are files that the component has no longer.
  Result Run(const CString& script, const std::vector<CString>& removed);

 private:
  bool CloseSuite() const;
  bool InstallScript(const CString& script) const;
  bool InstallCapsules(const CString& list) const;
  bool InstallCapsule(const CString& script) const;
  void DeleteFiles(const std::vector<CString>& names) const;

  CUpdate& m_update;
  CUpdateMng& m_manager;
  const CChThread& m_channel;
};
