// The COM classes that give clients the lists.
#pragma once

#include "platform/com/module.h"
#include "suite/dialhub/devices/collections.h"
#include "suite/interfaces/connection_manager.h"

// Collects when it is first asked, and again after Reset or while there is nothing to give. A list
// that `isKept` is collected once.
template <HRESULT (*collect)(COHEnumDataIn&), bool isKept = false>
class CEnumCMItems : public CComObjectRoot<IEnumCMItems> {
 public:
  HRESULT Reset() override {
    if (!isKept) m_data.Clear();
    return S_OK;
  }
  HRESULT GetData(SAFEARRAY** data) override {
    if (!data) return E_POINTER;
    *data = nullptr;
    if (m_data.GetDataSize() == 0) {
      m_data.Clear();
      const HRESULT result = collect(m_data);
      if (FAILED(result)) return result;
    }
    return m_data.ToSafeArray(data);
  }

 private:
  COHEnumDataIn m_data;
};
