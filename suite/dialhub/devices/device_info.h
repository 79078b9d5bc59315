// The computer's modems and network adapters with their properties, one after the other.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/telephony/devices.h"

class CDeviceInfo {
 public:
  enum class Kind { modems, networkAdapters, all };

  explicit CDeviceInfo(Kind kind);
  ~CDeviceInfo();
  CDeviceInfo(const CDeviceInfo&) = delete;
  CDeviceInfo& operator=(const CDeviceInfo&) = delete;

  // The first device at the first call.
  bool Next();
  // False when the current device lacks it. Properties are SPDRP_* numbers.
  bool GetProperty(DWORD property, CString& value) const;
  // Whether it is there and a number other than 0.
  bool IsSet(DWORD property) const;
  bool HasDeviceID() const;
  bool IsCableModem() const { return IsSet(SPDRP_IS_CABLE_MODEM); }
  // Whether the system lists its adapters itself; else they stand in its set-up files.
  static bool Uses32bApi();

 private:
  HDEVINFO m_list;
  SP_DEVINFO_DATA m_device{};
  DWORD m_next = 0;
};
