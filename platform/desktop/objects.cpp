/*
 * Offers mutexes and events in two forms behind one set of functions. Whether a name is given at
 * creation decides between an object inside the program and a SharedObject. Later calls get only a
 * handle, so they look for the local type first and then for the shared one.
 */
#include "platform/desktop/objects.h"

#include "platform/desktop/shared_object.h"
#include "platform/kernel/processes/local_objects.h"

using namespace platform;

namespace {

bool hasName(LPCSTR name) { return name && *name; }

// A null object becomes an empty handle, and the last error stays as the failed open left it.
HANDLE handleOf(std::shared_ptr<KernelObject> object) {
  return object ? addObject(std::move(object)) : HANDLE();
}

// An object without a name can't have existed before, so an error left from an earlier call is
// cleared.
HANDLE handleOfNew(std::shared_ptr<KernelObject> object) {
  SetLastError(ERROR_SUCCESS);
  return addObject(std::move(object));
}

HANDLE openNamed(LPCSTR name, ObjectKind kind) {
  if (hasName(name)) return handleOf(SharedObject::open(name, {.kind = kind}));
  SetLastError(ERROR_INVALID_PARAMETER);
  return {};
}

// The kind is compared as well, because one class stands for all named objects; otherwise SetEvent
// would accept a handle to a mutex.
std::shared_ptr<SharedObject> findShared(HANDLE handle, ObjectKind kind) {
  auto object = findObject<SharedObject>(handle);
  if (object && object->kind() == kind) return object;
  SetLastError(ERROR_INVALID_HANDLE);
  return nullptr;
}

bool signalShared(HANDLE event, ObjectVerb verb) {
  const auto shared = findShared(event, ObjectKind::event);
  return shared && shared->signal(verb);
}

}  // namespace

HANDLE CreateMutex(LPSECURITY_ATTRIBUTES, BOOL ownedByCaller, LPCSTR name) {
  if (!hasName(name)) return handleOfNew(LocalMutex::create(ownedByCaller != FALSE));
  return handleOf(SharedObject::open(
      name, {.kind = ObjectKind::mutex, .mayCreate = true, .first = ownedByCaller != FALSE}));
}

HANDLE OpenMutex(DWORD, BOOL, LPCSTR name) { return openNamed(name, ObjectKind::mutex); }

BOOL ReleaseMutex(HANDLE mutex) {
  if (const auto local = findObject<LocalMutex>(mutex)) {
    // Release fails for a thread that doesn't own the mutex, and the caller learns it as
    // ERROR_NOT_OWNER.
    if (local->release()) return TRUE;
    SetLastError(ERROR_NOT_OWNER);
    return FALSE;
  }
  const auto shared = findShared(mutex, ObjectKind::mutex);
  return shared && shared->release();
}

HANDLE CreateEvent(LPSECURITY_ATTRIBUTES, BOOL manualReset, BOOL signalled, LPCSTR name) {
  if (!hasName(name)) {
    return handleOfNew(std::make_shared<LocalEvent>(manualReset != FALSE, signalled != FALSE));
  }
  // For an event, first carries manual reset and second the initial state, the order that
  // ObjectVerb::open lays down.
  return handleOf(SharedObject::open(name, {.kind = ObjectKind::event,
                                            .mayCreate = true,
                                            .first = manualReset != FALSE,
                                            .second = signalled != FALSE}));
}

BOOL SetEvent(HANDLE event) {
  const auto local = findObject<LocalEvent>(event);
  if (!local) return signalShared(event, ObjectVerb::set);
  local->set();
  return TRUE;
}

BOOL ResetEvent(HANDLE event) {
  const auto local = findObject<LocalEvent>(event);
  if (!local) return signalShared(event, ObjectVerb::reset);
  local->reset();
  return TRUE;
}
