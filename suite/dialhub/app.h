// The connection manager: dials, redials and hangs up for all programs of the suite. It is a COM
// server that stays to watch the computer's connection; its state is what the others are told.
#pragma once

#include <atomic>
#include <memory>

#include "platform/com/module.h"
#include "platform/windows/framework/framework.h"

class COHDialer;
class CMainFrame;

enum class DialState { idle, dialing, connected, disconnecting };

// Of the connection manager's own dial. Any thread may ask and set it.
DialState dialState();
void setDialState(DialState state);
// Whether the computer is on line, through whatever.
bool isConnected();
// Before a client's wish needs the suite's libraries; a program that COM started is otherwise
// without them.
void useLibraries();

inline constexpr UINT messageTrace = 0x5400;
inline constexpr UINT messageDialFinished = 0x5401;

// Registered messages; 0 in a program that COM started.
extern UINT messageConnectionManager;  // "QuorvantaConnectionManager"
extern UINT messageExitNow;            // "OHExitNow"
extern UINT messageNotifyAll;          // "CxnMgrNotifyAll"

// Tells all other programs; 0: one of them refused.
LONG broadcastNotice(DWORD flags, WPARAM notice, LPARAM value);
// To the main frame, from any thread. False without one.
bool postToFrame(UINT message, WPARAM wParam, LPARAM lParam);
// Every thread of a dial says so when it ends.
void postDialFinished();

class CDialHubApp : public CWinApp {
 public:
  CDialHubApp();
  ~CDialHubApp() override;
  static CDialHubApp& instance();

  BOOL InitInstance() override;
  int ExitInstance() override;

  // One dial at a time: S_FALSE when another one is going on or stands. A dial that doesn't start
  // is gone at once.
  template <class Start>
  HRESULT BeginDial(const CLSID& progress, const char* source, const Start& start) {
    if (!MakeDialer(progress, source)) return S_FALSE;
    const HRESULT result = start(*m_dialer);
    if (!IsDialing()) FreeDialer();
    return result;
  }
  COHDialer* GetDialer() const { return m_dialer.get(); }
  // Frees the dialer when all its threads have ended. False: it is still needed.
  bool FreeFinishedDialer();

  std::atomic<bool> m_connected = false;   // as the programs were told
  std::atomic<bool> m_isWatching = false;  // until then nobody was told
  bool m_throughDialUpAdapter = false;

 protected:
  void OnDialFinished(WPARAM, LPARAM) { FreeFinishedDialer(); }
  DECLARE_MESSAGE_MAP()

 private:
  bool ServeClasses();
  bool RegisterProgram(bool add);
  bool StartManager();
  bool MakeDialer(const CLSID& progress, const char* source);
  bool IsDialing() const;
  void FreeDialer();
  void EndDialer();

  bool m_comStarted = false;
  int m_exitCode = 0;
  HANDLE m_instanceMutex;
  std::unique_ptr<COHDialer> m_dialer;
};
