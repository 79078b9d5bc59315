// How far an installation has come, kept in the registry so that the next run goes on from there
// after a restart or a crash.
#pragma once

#include "suite/installdata/installdata.h"

// The stage is the minor setup status, which other programs read too. Beside it stands whose stage
// it is, since a script, or a newer version of it, must not go on where another one stopped. A run
// goes by what it knows itself, so that two at once don't mislead each other. One within another (a
// clip may install the codecs that it needs) leaves the outer one's record as it was.
class InstallProgress {
 public:
  explicit InstallProgress(const char* script);
  ~InstallProgress();
  InstallProgress(const InstallProgress&) = delete;
  InstallProgress& operator=(const InstallProgress&) = delete;

  WORD Stage() const { return m_nStage; }
  void SetStage(WORD stage);
  void Finish();  // no installation is under way

 private:
  struct Record {
    WORD stage = 0;
    CString script;
  };
  Record Read();
  void Write(const Record& record);

  CSetupData m_setupData;
  const CString m_strScript;
  WORD m_nStage = 0;
  Record m_outer;
};
