#include "suite/setup/stagerun/install_progress.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"

static constexpr char scriptValue[] = "StatusScript";
static thread_local int activeRuns = 0;

// Its name and what it says.
static CString identityOf(const char* script) {
  CString name = script, identity;
  std::size_t content = 0;
  if (FileExists(script)) {
    try {
      content = std::hash<std::string_view>()(readFileContent(script).view());
    } catch (CFileException* exception) {
      exception->Delete();
    }
  }
  identity.Format("%s %08X", PathCutPath(name), static_cast<DWORD>(content));
  return identity;
}

// Of a number without a script: the pages of other wizards count in the same place.
static WORD stageOfNobody(WORD number) {
  constexpr WORD firstThatChangesAnything = 6;
  return number < firstThatChangesAnything ? WORD{0} : number;
}

InstallProgress::InstallProgress(const char* script) : m_strScript(identityOf(script)) {
  const Record stored = Read();
  if (activeRuns++ > 0) {
    m_outer = stored;
    Write({});
  } else if (stored.script.IsEmpty()) {
    m_nStage = stageOfNobody(stored.stage);
  } else if (stored.script.CompareNoCase(m_strScript) == 0) {
    m_nStage = stored.stage;
  }
}

InstallProgress::~InstallProgress() {
  if (--activeRuns > 0) Write(m_outer);
}

void InstallProgress::SetStage(WORD stage) {
  m_nStage = stage;
  Write({stage, m_strScript});
}

void InstallProgress::Finish() {
  m_nStage = 0;
  Write({});
}

InstallProgress::Record InstallProgress::Read() {
  CRegistryTransaction sameMoment;
  return {m_setupData.GetMinorStatus(),
          basekit::readText(HKEY_LOCAL_MACHINE, basekit::versionKey, scriptValue)};
}

void InstallProgress::Write(const Record& record) {
  CRegistryTransaction change;
  m_setupData.SetMinorStatus(record.stage);
  if (record.script.IsEmpty())
    basekit::deleteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, scriptValue);
  else
    basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, scriptValue, record.script);
  change.commitIfPossible();
}
