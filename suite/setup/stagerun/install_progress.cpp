#include "suite/setup/stagerun/install_progress.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"

static constexpr char scriptValue[] = "StatusScript";
static constexpr char filesValue[] = "StatusFiles";
static constexpr char copyValue[] = "StatusCopy";
static thread_local int activeRuns = 0;

static CString FileNameOf(const char* path) {
  CString name = path;
  PathCutPath(name);
  return name;
}

static void OpenSuiteKey(CRegistry& registry) {
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CheckAndOpenKeyForWrite(basekit::versionKey);
}

InstallProgress::InstallProgress(const char* script) : m_strScript(FileNameOf(script)) {
  if (activeRuns++ > 0) {
    m_outer = Read();
    Write({});
    return;
  }
  const Record stored = Read();
  if (!stored.script.IsEmpty() && stored.script.CompareNoCase(m_strScript) != 0) Write({});
}

InstallProgress::~InstallProgress() {
  if (--activeRuns > 0) Write(m_outer);
}

WORD InstallProgress::Stage() { return m_setupData.GetMinorStatus(); }

void InstallProgress::SetStage(WORD stage) { Write({stage, m_strScript, 0, 0}); }

void InstallProgress::Finish() { Write({}); }

DWORD InstallProgress::FilesDone() { return Read().filesDone; }

bool InstallProgress::CopyBegun() { return Read().copyBegun != 0; }

void InstallProgress::BeginCopy() {
  CRegistry registry;
  OpenSuiteKey(registry);
  registry.SetValue(copyValue, DWORD{1});
}

void InstallProgress::FileDone(DWORD files) {
  CRegistryTransaction change;
  CRegistry registry;
  OpenSuiteKey(registry);
  registry.SetValue(filesValue, files);
  registry.DeleteValue(copyValue);
  change.commit();
}

InstallProgress::Record InstallProgress::Read() {
  CRegistryTransaction sameMoment;
  Record record;
  CRegistry registry;
  OpenSuiteKey(registry);
  record.stage = m_setupData.GetMinorStatus();
  registry.GetValue(scriptValue, record.script);
  registry.GetValue(filesValue, record.filesDone);
  registry.GetValue(copyValue, record.copyBegun);
  return record;
}

void InstallProgress::Write(const Record& record) {
  CRegistryTransaction change;
  m_setupData.SetMinorStatus(record.stage);
  CRegistry registry;
  OpenSuiteKey(registry);
  if (record.script.IsEmpty())
    registry.DeleteValue(scriptValue);
  else
    registry.SetValue(scriptValue, record.script);
  if (record.filesDone)
    registry.SetValue(filesValue, record.filesDone);
  else
    registry.DeleteValue(filesValue);
  if (record.copyBegun)
    registry.SetValue(copyValue, record.copyBegun);
  else
    registry.DeleteValue(copyValue);
  change.commit();
}
