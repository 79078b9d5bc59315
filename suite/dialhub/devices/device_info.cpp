#include "suite/dialhub/devices/device_info.h"

#include "suite/basekit/windows_system.h"

CDeviceInfo::CDeviceInfo(Kind kind) {
  const GUID* const deviceClass = kind == Kind::modems            ? &GUID_DEVCLASS_MODEM
                                  : kind == Kind::networkAdapters ? &GUID_DEVCLASS_NET
                                                                  : nullptr;
  m_list = SetupDiGetClassDevs(deviceClass, nullptr, HWND(),
                               DIGCF_PRESENT | (deviceClass ? 0 : DIGCF_ALLCLASSES));
}

CDeviceInfo::~CDeviceInfo() { SetupDiDestroyDeviceInfoList(m_list); }

bool CDeviceInfo::Next() {
  m_device = {};
  m_device.cbSize = sizeof m_device;
  return SetupDiEnumDeviceInfo(m_list, m_next++, &m_device);
}

bool CDeviceInfo::GetProperty(DWORD property, CString& value) const {
  value.Empty();
  SP_DEVINFO_DATA device = m_device;
  DWORD size = 0;
  SetupDiGetDeviceRegistryProperty(m_list, &device, property, nullptr, nullptr, 0, &size);
  if (size == 0) return false;
  std::vector<char> text(size + 1);
  if (!SetupDiGetDeviceRegistryProperty(m_list, &device, property, nullptr,
                                        reinterpret_cast<BYTE*>(text.data()), size, &size)) {
    return false;
  }
  value = text.data();
  return true;
}

bool CDeviceInfo::IsSet(DWORD property) const {
  CString value;
  return GetProperty(property, value) && std::atoi(value) != 0;
}

bool CDeviceInfo::HasDeviceID() const {
  CString value;
  return GetProperty(SPDRP_DEVICE_ID, value);
}

bool CDeviceInfo::Uses32bApi() { return WindowsNT() || IsWin98(); }
