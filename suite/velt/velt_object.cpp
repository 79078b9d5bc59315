#include "suite/velt/velt_object.h"

#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"

namespace {

constexpr unsigned archiveRead = 1;

ServerClient clientFor(LONG action) {
  CString path = CSetupData().GetRunDir();
  QvaPathAppend(path, "SETUP.CFG");
  CSetupCfg script;
  script.SetFile(path);
  return {action, script.GetTheCompany(), script.GetTechSupPhone()};
}

}  // namespace

HRESULT CVelt::Stop() {
  _TRACE("Entering CVelt_Stop...\n");
  if (m_threads) m_threads->Stop();
  return S_OK;
}

HRESULT CVelt::Start(LONG action, SAFEARRAY* progressClass) {
  AFX_MANAGE_STATE(AfxGetStaticModuleState());
  _TRACE("Entering CVelt_Start...\n");
  m_threads.reset();

  std::optional<CLSID> progress;
  if (progressClass) {
    const std::string_view bytes = platform::arrayBytes(progressClass);
    if (bytes.size() < sizeof(CLSID)) return E_INVALIDARG;
    std::memcpy(&progress.emplace(), bytes.data(), sizeof(CLSID));
  }
  CProfile profile;
  if (!profile.SerializeEx(archiveRead)) return E_FAIL;
  profile.m_mailboxes.RemoveAll();

  const bool encrypted = action & MT_FLAG_ENCRYPT;
  auto threads = std::make_unique<CTransactionThreads>(
      std::make_unique<CTransaction>(clientFor(action & ~MT_FLAG_ENCRYPT), encrypted, profile),
      progress);
  if (!threads->Start()) return E_FAIL;
  m_threads = std::move(threads);
  return S_OK;
}

HRESULT CVelt::GetThread(LONG* thread) {
  if (!thread) return E_POINTER;
  *thread = m_threads ? static_cast<LONG>(m_threads->GetThread().number()) : 0;
  return S_OK;
}

HRESULT CVelt::GetResult(LONG* result) {
  if (!result) return E_POINTER;
  *result = m_threads ? m_threads->GetResult() : 0;
  return S_OK;
}
