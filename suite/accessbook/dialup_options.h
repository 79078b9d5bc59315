// The user's options for dialing: redialing, disconnecting, prompts, and whether programs may dial
// on their own.
#pragma once

#include "platform/classlib/classlib.h"

class EXPORTED CDialup : public CObject {
 public:
  CDialup() = default;
  ~CDialup() override = default;
  LONG Reset();
  // What isn't stored stays as it is. Always 0.
  LONG Load(const char* entry);
  // 0; 1 when not everything could be stored.
  [[nodiscard]] LONG Save(const char* entry);

  CString m_strEntryName;
  BOOL m_bAutoDial = FALSE;
  // Bits of the system's "DialUI" value, TRUE where they are clear.
  BOOL m_bPromptBit2Clear = TRUE;
  BOOL m_bPromptBit0Clear = TRUE;  // ask before dialing
  BOOL m_bPromptBit1Clear = TRUE;
  DWORD m_dwEnableRedial = 1;
  DWORD m_dwRedialTry = 1;
  DWORD m_dwPlaySound = 1;
  DWORD m_dwShowConnectedDlg = 1;
  DWORD m_dwRedialWait = 5;  // minutes in the high word, seconds in the low one
  DWORD m_dwEnableExitDisconnect = 1;
  DWORD m_dwEnableAutodisconnect = 1;
  DWORD m_dwDisconnectIdleTime = 10;  // minutes
};
