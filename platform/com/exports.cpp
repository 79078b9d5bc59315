#include "platform/com/exports.h"

#include "platform/com/call_protocol.h"
#include "platform/com/classes.h"
#include "platform/com/interfaces.h"
#include "platform/com/serving_call.h"
#include "platform/kernel/processes/threads.h"
#include "platform/messages/messages.h"

namespace platform {
namespace {

std::string failure(HRESULT result) { return WireWriter().put(result).take(); }

// An exception must not leave the object's thread.
template <class Job>
HRESULT guarded(const Job& job) {
  try {
    return job();
  } catch (...) {
    return RPC_E_SERVERFAULT;
  }
}

std::string callInterface(IUnknown* object, REFIID iid, std::uint32_t method,
                          const std::string& parameters) {
  const InterfaceDescription* description = findInterface(iid);
  if (!description) return failure(REGDB_E_IIDNOTREG);
  void* pointer = nullptr;
  const HRESULT known = object->QueryInterface(iid, &pointer);
  if (FAILED(known) || !pointer) return failure(FAILED(known) ? known : E_NOINTERFACE);
  CComPtr<IUnknown> held;
  held.Attach(static_cast<IUnknown*>(pointer));  // every interface begins with IUnknown's
  WireReader reader(parameters);
  WireWriter results;
  const HRESULT result =
      guarded([&] { return description->serve(pointer, method, reader, results); });
  return failure(result) + results.bytes();
}

}  // namespace

Exports& Exports::instance() {
  static Exports& exports = *new Exports;
  return exports;
}

Exports::Exports() {
  Channel& channel = Channel::instance();
  channel.serve(Service::com,
                [this](ProgramNumber caller, std::string_view request, Answer answer) {
                  handle(caller, request, std::move(answer));
                });
  channel.onProgramGone([this](ProgramNumber program) { programGone(program); });
  addThreadHooks({{}, [this] { threadEnds(); }, {}});
}

void Exports::handle(ProgramNumber caller, std::string_view bytes, Answer answer) {
  WireReader request(bytes);
  switch (request.get<ObjectCall>()) {
    case ObjectCall::create:
      return create(caller, request, std::move(answer));
    case ObjectCall::query:
      return callObject(caller, request, true, std::move(answer));
    case ObjectCall::call:
      return callObject(caller, request, false, std::move(answer));
    case ObjectCall::release:
      return release(caller, request.get<std::uint32_t>());
  }
}

void Exports::create(ProgramNumber caller, WireReader& request, Answer answer) {
  const CLSID clsid = request.get<GUID>();
  const IID iid = request.get<GUID>();
  const DWORD thread = request.ok() ? servingThread(clsid) : 0;
  if (thread == 0) return answer(failure(REGDB_E_CLASSNOTREG));
  postCall(thread, [=, this] {
    const CComPtr<IClassFactory> factory = servedFactory(clsid);
    if (!factory) return answer(failure(REGDB_E_CLASSNOTREG));
    CComPtr<IUnknown> object;
    const HRESULT result = guarded(
        [&] { return factory->CreateInstance(nullptr, iid, reinterpret_cast<void**>(&object)); });
    if (FAILED(result) || !object) return answer(failure(FAILED(result) ? result : E_FAIL));
    answer(WireWriter().put(result).put(hold(caller, object)).take());
  });
}

void Exports::callObject(ProgramNumber caller, WireReader& request, bool query, Answer answer) {
  const auto number = request.get<std::uint32_t>();
  const IID iid = request.get<GUID>();
  const auto method = query ? 0 : request.get<std::uint32_t>();
  const std::string parameters(query ? std::string_view() : request.getText());
  const DWORD thread = request.ok() ? find(caller, number).second : 0;
  if (thread == 0) return answer(failure(RPC_E_DISCONNECTED));
  postCall(thread, [=, this] {
    const CComPtr<IUnknown> object = find(caller, number).first;
    if (!object) return answer(failure(RPC_E_DISCONNECTED));
    if (!query) return answer(callInterface(object, iid, method, parameters));
    CComPtr<IUnknown> other;
    answer(failure(
        guarded([&] { return object->QueryInterface(iid, reinterpret_cast<void**>(&other)); })));
  });
}

std::pair<CComPtr<IUnknown>, DWORD> Exports::find(ProgramNumber caller, std::uint32_t number) {
  std::lock_guard guard(lock_);
  const auto found = objects_.find(number);
  if (found == objects_.end() || !found->second.holders.contains(caller)) return {};
  const bool own = found->second.thread == GetCurrentThreadId();
  return {own ? found->second.object : nullptr, found->second.thread};
}

std::uint32_t Exports::hold(ProgramNumber caller, IUnknown* object) {
  std::lock_guard guard(lock_);
  if (gone_.contains(caller)) return 0;  // the object goes with the call that made it
  const std::uint32_t number = ++lastNumber_;
  objects_[number] = {object, GetCurrentThreadId(), {{caller, 1}}};
  return number;
}

void Exports::release(ProgramNumber caller, std::uint32_t number) {
  Object last;
  {
    std::lock_guard guard(lock_);
    const auto found = objects_.find(number);
    if (found == objects_.end()) return;
    const auto holder = found->second.holders.find(caller);
    if (holder == found->second.holders.end() || --holder->second > 0) return;
    found->second.holders.erase(holder);
    if (!found->second.holders.empty()) return;
    last = std::move(found->second);
    objects_.erase(found);
  }
  letGo(std::move(last));
}

void Exports::programGone(ProgramNumber program) {
  std::vector<Object> released;
  {
    std::lock_guard guard(lock_);
    // Without the desktop no other program can be told from the next of its number.
    const bool all = program == desktopProgram;
    if (all) gone_.clear();
    if (!all) gone_.insert(program);
    for (auto next = objects_.begin(); next != objects_.end();) {
      Object& object = next->second;
      std::erase_if(object.holders, [&](const auto& holder) {
        return all ? holder.first != thisProgram : holder.first == program;
      });
      const bool last = object.holders.empty();
      if (last) released.push_back(std::move(object));
      next = last ? objects_.erase(next) : std::next(next);
    }
  }
  for (Object& object : released) letGo(std::move(object));
}

// Whoever still holds one of its objects is told from now on that it is gone.
void Exports::threadEnds() {
  std::vector<Object> released;
  std::lock_guard guard(lock_);
  for (auto next = objects_.begin(); next != objects_.end();) {
    const bool own = next->second.thread == GetCurrentThreadId();
    if (own) released.push_back(std::move(next->second));
    next = own ? objects_.erase(next) : std::next(next);
  }
}

void Exports::letGo(Object object) {
  if (object.thread == GetCurrentThreadId()) return;  // it goes with this scope
  // The call owns the object: a thread that ends first releases it with what waits there.
  const DWORD thread = object.thread;
  postCall(thread, [last = std::move(object.object)]() mutable { last.Release(); });
}

}  // namespace platform
