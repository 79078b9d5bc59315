/*
 * Runs a second thread that times the main thread's calls into components. Enter notes the
 * component and the time under m_lock, and Watch compares that time with the patience at every
 * look. When it has run out, StartAnew marks the component in the registry, starts the program
 * again and ends this process. The next start reads the mark with TakeHeldUp.
 */
#include "suite/browser/component_watch.h"

#include "platform/com/guid.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/browser/document_components.h"
#include "suite/pathkit/log_trace.h"

namespace {

constexpr char browserKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Browser";
constexpr char heldUpValue[] = "Held Up";
constexpr DWORD defaultPatience = 60;  // seconds
constexpr DWORD lookInterval = 250;

}  // namespace

// The thread uses the other members at once, so m_hThread has to stay the last one declared.
CComponentWatch::CComponentWatch(std::function<void()> release)
    : m_release(std::move(release)),
      m_dwPatience(basekit::readNumber(browserKey, "Component Patience", defaultPatience) * 1000),
      m_hStop(CreateEvent(nullptr, TRUE, FALSE, nullptr)),
      m_hThread(CreateThread(nullptr, 0, Run, this, 0, nullptr)) {}

CComponentWatch::~CComponentWatch() {
  SetEvent(m_hStop);
  if (m_hThread) WaitForSingleObject(m_hThread, INFINITE);
  CloseHandle(m_hThread);
  CloseHandle(m_hStop);
}

void CComponentWatch::Enter(const TExternalModule* component) {
  CSingleLock lock(&m_lock, TRUE);
  m_pEntered = component;
  m_dwEnteredAt = GetTickCount();
}

bool CComponentWatch::TakeHeldUp(const CString& componentKey) {
  DWORD heldUp = 0;
  if (!basekit::readValue(HKEY_LOCAL_MACHINE, componentKey, heldUpValue, heldUp)) return false;
  // The mark counts for one start; the one after that tries the component again.
  basekit::deleteValue(HKEY_LOCAL_MACHINE, componentKey, heldUpValue);
  return heldUp != 0;
}

DWORD WINAPI CComponentWatch::Run(void* watch) {
  static_cast<CComponentWatch*>(watch)->Watch();
  return 0;
}

void CComponentWatch::Watch() {
  while (WaitForSingleObject(m_hStop, lookInterval) == WAIT_TIMEOUT) {
    CSingleLock lock(&m_lock, TRUE);
    if (!m_pEntered) continue;
    const HWND window(m_nWindow.load());
    // As long as the window responds, the time starts over, so only an unbroken hang uses up the
    // patience.
    if (window && !IsHungAppWindow(window)) m_dwEnteredAt = GetTickCount();
    // The unsigned difference stays right when the tick count wraps: from 0xFFFFFF00 to 0x100 is
    // 512 ms.
    if (GetTickCount() - m_dwEnteredAt >= m_dwPatience) StartAnew(m_pEntered->m_clsid);
  }
}

void CComponentWatch::StartAnew(const CLSID& component) const {
  const CString name(platform::guidText(component).c_str());
  CLogTrace::sTrace(1, "%s holds up the start", name);
  basekit::noteValue(HKEY_LOCAL_MACHINE, CString(shell::componentsKey) + "\\" + name, heldUpValue,
                     DWORD(1));
  // Runs on the watching thread with m_lock held, so it must not wait for the main thread.
  m_release();
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  CreateProcess(nullptr, GetCommandLine(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                &process);
  // Skips the libraries' detach calls, which could wait for the thread that hangs.
  TerminateProcess(GetCurrentProcess(), 1);
  std::abort();
}
