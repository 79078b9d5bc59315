/*
 * Stands in for an object that another program, or this one, serves under a number. Creating,
 * querying and calling each send a request that starts with its ObjectCall, and resultOf reads the
 * HRESULT that leads the answer. Proxies for single interfaces are made on first use and kept in
 * facets_, all working through this one object. Release counts locally; the serving side hears of
 * the end from the destructor.
 */
#include "platform/com/remote_object.h"

#include "platform/com/call_protocol.h"
#include "platform/com/serving_call.h"

namespace platform {
namespace {

// What the answer to a call begins with, or why there is none.
HRESULT resultOf(const CallResult& answer, WireReader& reader) {
  switch (answer.error) {
    case CallError::none:
      break;
    case CallError::programDied:
      return RPC_E_SERVER_DIED;
    case CallError::timedOut:
      return RPC_E_TIMEOUT;
    case CallError::badData:
      return E_INVALIDARG;
    default:
      return RPC_E_DISCONNECTED;
  }
  // Reading the result moves the reader on, so create finds the object's number next.
  const auto result = reader.get<HRESULT>();
  return reader.ok() ? result : RPC_E_SERVERFAULT;
}

}  // namespace

HRESULT RemoteObject::create(ProgramNumber program, REFCLSID clsid, REFIID iid, void** object,
                             CallError& error) {
  WireWriter request;
  request.put(ObjectCall::create).put(clsid).put(iid);
  const CallResult answer = callServing(program, Service::com, request.bytes());
  error = answer.error;
  WireReader reader(answer.data);
  const HRESULT result = resultOf(answer, reader);
  if (FAILED(result)) return result;
  CComPtr<IUnknown> made;
  auto* remote = new RemoteObject(program, reader.get<std::uint32_t>());
  // Owned from here on, so the early return below also lets go of the object on the other side.
  made.Attach(remote);
  if (iid == IUnknown::interfaceId) {
    *object = made.Detach();
    return result;
  }
  *object = remote->facet(iid, true);  // the other side has this interface
  if (!*object) return REGDB_E_IIDNOTREG;
  // The reference goes to the caller together with the facet's pointer.
  made.Detach();
  return result;
}

RemoteObject::~RemoteObject() {
  WireWriter request;
  request.put(ObjectCall::release).put(number_);
  // An object of this same program is released directly, without the channel.
  if (program_ == thisProgram) {
    Exports::instance().handle(thisProgram, request.bytes(), {});
  } else {
    Channel::instance().notify(program_, Service::com, request.bytes());
  }
}

ULONG RemoteObject::Release() {
  const ULONG left = --references_;
  if (left == 0) delete this;
  return left;
}

HRESULT RemoteObject::QueryInterface(REFIID iid, void** object) {
  if (!object) return E_POINTER;
  *object = iid == IUnknown::interfaceId ? static_cast<IUnknown*>(this) : facet(iid, false);
  if (!*object) {
    // Without a description no proxy could be made, so the other side isn't asked.
    if (!findInterface(iid)) return E_NOINTERFACE;
    WireWriter request;
    request.put(ObjectCall::query).put(number_).put(iid);
    const CallResult answer = callServing(program_, Service::com, request.bytes());
    WireReader reader(answer.data);
    const HRESULT result = resultOf(answer, reader);
    if (FAILED(result)) return result;
    *object = facet(iid, true);
    if (!*object) return E_NOINTERFACE;
  }
  // Counted on this object whichever interface is given out, since the facets have no count of
  // their own here.
  AddRef();
  return S_OK;
}

void* RemoteObject::facet(REFIID iid, bool make) {
  // Two threads asking for the same new interface get one proxy: the second finds the entry of the
  // first.
  std::lock_guard guard(lock_);
  if (const auto known = facets_.find(iid); known != facets_.end()) return known->second.pointer;
  const InterfaceDescription* description = make ? findInterface(iid) : nullptr;
  if (!description) return nullptr;
  Facet& facet = facets_[iid];
  facet.proxy = description->makeProxy(*this, facet.pointer);
  return facet.pointer;
}

HRESULT RemoteObject::call(REFIID iid, std::uint32_t method, std::string_view arguments,
                           std::string& results) {
  WireWriter request;
  request.put(ObjectCall::call).put(number_).put(iid).put(method).put(arguments);
  CallResult answer = callServing(program_, Service::com, request.bytes());
  WireReader reader(answer.data);
  const HRESULT result = resultOf(answer, reader);
  // Cuts off the leading HRESULT and leaves what the method wrote, even when the method itself
  // failed. Without an answer, results stays as it was.
  if (answer) results = std::move(answer.data).erase(0, sizeof result);
  return result;
}

}  // namespace platform
