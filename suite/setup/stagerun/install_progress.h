// How far an installation has come, kept in the registry so that the next run goes on from there
// after a restart or a crash.
#pragma once

#include "suite/installdata/installdata.h"

// The stage is the minor setup status, which other programs read too. Beside it stands whose stage
// it is, since a script must not go on where another one stopped, and the file that was being
// copied. A run goes by what it knows itself, so that two at once don't mislead each other. One
// within another (a clip may install the codecs that it needs) leaves the outer one's record as it
// was.
class InstallProgress {
 public:
  explicit InstallProgress(const char* script);
  ~InstallProgress();
  InstallProgress(const InstallProgress&) = delete;
  InstallProgress& operator=(const InstallProgress&) = delete;

  WORD Stage() const { return m_own.stage; }
  void SetStage(WORD stage);  // the copying begins anew with each stage
  void Finish();              // no installation is under way

  // Of the files that the copying stage goes through: how many are done, and whether the next one
  // was chosen to be copied and may be in place without being in the log.
  DWORD FilesDone() const { return m_own.filesDone; }
  bool CopyBegun() const { return m_own.copyBegun != 0; }
  void BeginCopy();
  // Of the file that is shared with other products, which is counted only once.
  void CountUse(const char* file);
  void FileDone(DWORD files);

 private:
  struct Record {
    WORD stage = 0;
    CString script;
    DWORD filesDone = 0;
    DWORD copyBegun = 0;
    DWORD useCounted = 0;
  };
  Record Read();
  void Write(const Record& record);

  CSetupData m_setupData;
  const CString m_strScript;
  Record m_own;
  Record m_outer;
};
