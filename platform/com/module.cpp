/*
 * Serves the classes of a module's table through factories, which a program registers with COM and
 * a library hands out by GetClassObject. Living objects and LockServer share one count; when it
 * falls to zero and a main thread is set, that thread is asked to end its message loop. Init must
 * come before registration and scripts, which work from the table and the handle it stores. The
 * table is referred to, not copied, so it must outlive its use here.
 */
#include "platform/com/module.h"

#include "platform/com/factory.h"
#include "platform/com/registrar.h"
#include "platform/kernel/modules/modules.h"
#include "platform/kernel/modules/resources.h"
#include "platform/messages/messages.h"

namespace {

class ClassFactory : public platform::CountedFactory {
 public:
  ClassFactory(CComModule& module, HRESULT (*create)(REFIID, void**))
      : module_(module), create_(create) {}

  HRESULT CreateInstance(IUnknown* outer, REFIID iid, void** object) override {
    if (!object) return E_POINTER;
    *object = nullptr;
    return outer ? CLASS_E_NOAGGREGATION : create_(iid, object);
  }
  HRESULT LockServer(BOOL lock) override {
    // A client's lock counts like a living object, so it too keeps the program running or the
    // library loaded.
    lock ? module_.Lock() : module_.Unlock();
    return S_OK;
  }

 private:
  CComModule& module_;
  HRESULT (*const create_)(REFIID, void**);
};

}  // namespace

HRESULT CComModule::Init(std::span<const ClassEntry> classes, HINSTANCE module) {
  classes_ = classes;
  module_ = module;
  return S_OK;
}

void CComModule::Term() {
  RevokeClassObjects();
  classes_ = {};
}

LONG CComModule::Unlock() {
  const LONG left = --locks_;
  const DWORD thread = mainThread_;
  // Posted rather than done here, because the last object may be released on another thread, while
  // PostQuitMessage reaches the calling thread's queue.
  if (left == 0 && thread != 0) platform::postCall(thread, [this] { QuitUnlessUsed(); });
  return left;
}

// On the thread that also makes the objects. Who asks for one from now on finds no class here and
// starts the program anew.
void CComModule::QuitUnlessUsed() {
  // A new object may have been made between the posting and this call.
  if (locks_ > 0) return;
  CoSuspendClassObjects();
  PostQuitMessage(0);
}

HRESULT CComModule::RegisterClassObjects(DWORD context, DWORD flags) {
  for (const ClassEntry& entry : classes_) {
    CComPtr<IUnknown> factory = new ClassFactory(*this, entry.create);
    DWORD cookie = 0;
    const HRESULT result = CoRegisterClassObject(entry.clsid, factory, context, flags, &cookie);
    if (FAILED(result)) {
      // All or nothing: if the third class fails, the first two are revoked.
      RevokeClassObjects();
      return result;
    }
    cookies_.push_back(cookie);
  }
  return S_OK;
}

HRESULT CComModule::RevokeClassObjects() {
  // The list is emptied before the calls, so a second revocation, such as the one in Term, finds
  // nothing to do.
  for (const DWORD cookie : std::exchange(cookies_, {})) CoRevokeClassObject(cookie);
  return S_OK;
}

HRESULT CComModule::GetClassObject(REFCLSID clsid, REFIID iid, void** object) {
  if (!object) return E_POINTER;
  *object = nullptr;
  for (const ClassEntry& entry : classes_) {
    if (entry.clsid != clsid) continue;
    const CComPtr<IUnknown> factory = new ClassFactory(*this, entry.create);
    return factory->QueryInterface(iid, object);
  }
  return CLASS_E_CLASSNOTAVAILABLE;
}

HRESULT CComModule::UpdateRegistryFromResource(int script, BOOL add) {
  const auto text = platform::loadResourceFile(module_, "REGISTRY", script);
  if (text.empty()) return E_INVALIDARG;
  char path[MAX_PATH] = {};
  if (GetModuleFileName(module_, path, sizeof path) == 0) return E_UNEXPECTED;
  return platform::applyRegistryScript({reinterpret_cast<const char*>(text.data()), text.size()},
                                       {{"MODULE", path}}, add != FALSE);
}

HRESULT CComModule::RegisterServer() {
  for (const ClassEntry& entry : classes_) {
    const HRESULT result = entry.script ? UpdateRegistryFromResource(entry.script, TRUE) : S_OK;
    // Stops at the first failure; scripts applied before it stay applied, as each has its own
    // transaction.
    if (FAILED(result)) return result;
  }
  return S_OK;
}

HRESULT CComModule::UnregisterServer() {
  HRESULT first = S_OK;
  for (const ClassEntry& entry : classes_) {
    const HRESULT result = entry.script ? UpdateRegistryFromResource(entry.script, FALSE) : S_OK;
    // Goes on after a failure to remove as much as it can, but reports the first: S_OK,
    // E_INVALIDARG, S_OK gives E_INVALIDARG.
    if (SUCCEEDED(first)) first = result;
  }
  return first;
}
