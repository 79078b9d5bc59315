// What every class factory of the layer answers alike. It deletes itself with its last reference
// and keeps no module alive: a program or library decides by its objects.
#pragma once

#include <atomic>

#include "platform/com/unknown.h"

namespace platform {

class CountedFactory : public IClassFactory {
 public:
  HRESULT QueryInterface(REFIID iid, void** object) override {
    if (!object) return E_POINTER;
    const bool known = iid == IUnknown::interfaceId || iid == IClassFactory::interfaceId;
    *object = known ? static_cast<IClassFactory*>(this) : nullptr;
    if (!known) return E_NOINTERFACE;
    AddRef();
    return S_OK;
  }
  ULONG AddRef() override { return ++references_; }
  ULONG Release() override {
    const ULONG left = --references_;
    if (left == 0) delete this;
    return left;
  }

 protected:
  virtual ~CountedFactory() = default;

 private:
  std::atomic<ULONG> references_ = 0;
};

}  // namespace platform
