#include "suite/setup/stagerun/install_progress.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"

static constexpr char scriptValue[] = "StatusScript";
static constexpr char filesValue[] = "StatusFiles";
static constexpr char copyValue[] = "StatusCopy";
static constexpr char useValue[] = "StatusShared";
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
  const Record stored = Read();
  if (activeRuns++ > 0) {
    m_outer = stored;
    Write({});
  } else if (stored.script.IsEmpty() || stored.script.CompareNoCase(m_strScript) == 0) {
    m_own = stored;
  }
}

InstallProgress::~InstallProgress() {
  if (--activeRuns > 0) Write(m_outer);
}

void InstallProgress::SetStage(WORD stage) {
  m_own = {stage, m_strScript};
  Write(m_own);
}

void InstallProgress::Finish() {
  m_own = {};
  Write(m_own);
}

void InstallProgress::BeginCopy() {
  CRegistry registry;
  OpenSuiteKey(registry);
  registry.SetValue(copyValue, DWORD{1});
}

void InstallProgress::CountUse(const char* file) {
  if (std::exchange(m_own.useCounted, 1)) return;
  CRegistryTransaction change;
  FileIncrementSharedCount(file);
  CRegistry registry;
  OpenSuiteKey(registry);
  registry.SetValue(useValue, DWORD{1});
  change.commit();
}

void InstallProgress::FileDone(DWORD files) {
  m_own.filesDone = files;
  m_own.copyBegun = m_own.useCounted = 0;
  CRegistryTransaction change;
  CRegistry registry;
  OpenSuiteKey(registry);
  registry.SetValue(filesValue, files);
  registry.DeleteValue(copyValue);
  registry.DeleteValue(useValue);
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
  registry.GetValue(useValue, record.useCounted);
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
  for (const auto& [name, number] :
       {std::pair(filesValue, record.filesDone), std::pair(copyValue, record.copyBegun),
        std::pair(useValue, record.useCounted)}) {
    if (number)
      registry.SetValue(name, number);
    else
      registry.DeleteValue(name);
  }
  change.commit();
}
