// Another firm's add-on that measures the provider's dial-up service, where it is installed.
#pragma once

#include "platform/kernel/modules/modules.h"

// Without the add-on all of this does nothing.
class CMeasurement {
 public:
  CMeasurement();
  ~CMeasurement();
  CMeasurement(const CMeasurement&) = delete;
  CMeasurement& operator=(const CMeasurement&) = delete;

  void BeginDial(bool isRedial);
  // 0: it succeeded.
  void EndDial(DWORD rasError);
  void AbortDial();

 private:
  struct Record {
    BOOL isRedial;
    HANDLE handle;
    LONG result;
  };
  HINSTANCE m_library;
  HANDLE (*m_beginDial)(Record*, BOOL) = nullptr;
  void (*m_endDial)(Record*) = nullptr;
  void (*m_abortDial)(HANDLE) = nullptr;
  LONG (*m_resultOf)(DWORD) = nullptr;
  Record m_record{};
  bool m_isMeasuring = false;
};
