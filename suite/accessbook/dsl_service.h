// Offers for high-speed access.
#pragma once

#include "platform/classlib/classlib.h"

class EXPORTED CDSLService : public CObject {
 public:
  CDSLService() = default;
  explicit CDSLService(const char* name) : m_strName(name) {}
  CDSLService(const CDSLService& other) = default;
  CDSLService& operator=(const CDSLService& other) = default;
  ~CDSLService() override = default;
  CString Name() const { return m_strName; }

 private:
  CString m_strName;
};

// The offers that this computer has a driver for. Always 0.
EXPORTED LONG GetAvailableServices(CArray<CDSLService, CDSLService&>& services);
