// Registering classes and finding them (declared in com.h).
#include "platform/com/classes.h"

#include "platform/com/factory.h"
#include "platform/com/libraries.h"
#include "platform/com/registry_text.h"
#include "platform/com/remote_object.h"
#include "platform/com/serving_call.h"
#include "platform/desktop/class_protocol.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/processes/threads.h"
#include "platform/messages/messages.h"

namespace platform {
namespace {

// Limit for createElsewhere, so that servers which keep vanishing can't hold a caller in its loop
// forever.
constexpr int creationAttempts = 5;
constexpr DWORD startCheckInterval = 50;
// After this time startServer reports a failed start, even if the process still runs.
constexpr auto startPatience = std::chrono::seconds(60);

// Each copy holds its own reference to the factory, so an entry taken out of the table stays
// usable once the lock is released.
struct RegisteredClass {
  CLSID clsid;
  CComPtr<IClassFactory> factory;
  DWORD thread = 0;
  DWORD context = 0;
  bool singleUse = false;
  bool suspended = false;
};

// Other programs may see only these entries; the rest are suspended or meant for this program
// alone.
bool isServed(const RegisteredClass& entry) {
  return !entry.suspended && (entry.context & CLSCTX_LOCAL_SERVER);
}

void announceAgain();

// The classes this program has registered. The lock guards the map and lastCookie; questions that
// wait for the desktop are asked after it is released.
struct RegisteredClasses {
  std::mutex lock;
  std::map<DWORD, RegisteredClass> byCookie;
  DWORD lastCookie = 0;

  // A new desktop knows none of the earlier announcements, so they are made again.
  RegisteredClasses() { Channel::instance().onNextDesktop(announceAgain); }
  static RegisteredClasses& instance() {
    // Not destroyed at exit, so threads and callbacks that still run then find the table intact.
    static RegisteredClasses& classes = *new RegisteredClasses;
    return classes;
  }
  // The caller must hold the lock, and for as long as it uses the result. With several entries for
  // one class, the lowest cookie wins.
  RegisteredClass* findServed(REFCLSID clsid) {
    for (auto& [cookie, entry] : byCookie) {
      if (isServed(entry) && entry.clsid == clsid) return &entry;
    }
    return nullptr;
  }
};

CallResult askDesktop(const WireWriter& request) {
  return Channel::instance().call(desktopProgram, Service::classes, request.bytes());
}
// Unlike askDesktop, this doesn't wait for an answer, so it may be used while the lock is held.
void tellDesktop(const WireWriter& request) {
  Channel::instance().notify(desktopProgram, Service::classes, request.bytes());
}

WireWriter announcement(DWORD cookie, const RegisteredClass& entry) {
  WireWriter request;
  request.put(ClassVerb::announce).put(entry.clsid).put(cookie);
  request.put(static_cast<std::uint8_t>(entry.singleUse));
  return request;
}

// Once this returns, every program finds the class.
bool announce(DWORD cookie, const RegisteredClass& entry) {
  return static_cast<bool>(askDesktop(announcement(cookie, entry)));
}

void announceAgain() {
  // Requests are gathered under the lock and sent without it, as each one waits for the desktop.
  std::vector<WireWriter> requests;
  {
    RegisteredClasses& classes = RegisteredClasses::instance();
    std::lock_guard guard(classes.lock);
    for (const auto& [cookie, entry] : classes.byCookie) {
      if (isServed(entry)) requests.push_back(announcement(cookie, entry));
    }
  }
  for (const WireWriter& request : requests) askDesktop(request);
}

void withdraw(DWORD cookie) { tellDesktop(WireWriter().put(ClassVerb::withdraw).put(cookie)); }

// Classes for this program only, or of the calling thread itself: no proxy is needed.
CComPtr<IClassFactory> findDirectly(REFCLSID clsid, DWORD context) {
  RegisteredClasses& classes = RegisteredClasses::instance();
  std::lock_guard guard(classes.lock);
  for (auto next = classes.byCookie.begin(); next != classes.byCookie.end(); ++next) {
    const RegisteredClass& entry = next->second;
    if (entry.clsid != clsid || entry.suspended) continue;
    const bool local = entry.context & CLSCTX_LOCAL_SERVER;
    // An entry for local servers is direct only on the thread that registered it; another thread
    // gets nothing here and reaches it through findServer. An entry without that flag serves any
    // thread that asks for CLSCTX_INPROC_SERVER.
    const bool direct =
        local ? entry.thread == GetCurrentThreadId() && (context & CLSCTX_LOCAL_SERVER)
              : (context & CLSCTX_INPROC_SERVER) != 0;
    if (direct) return entry.factory;
  }
  return nullptr;
}

struct ServingProgram {
  ClassPlace place = ClassPlace::nowhere;
  ProgramNumber program = 0;
};
// A failed call and an answer that is too short both give the default, nowhere. The reads must
// keep the order in which the fields were sent.
ServingProgram placeIn(const CallResult& answer) {
  WireReader reader(answer.data);
  const auto place = reader.get<ClassPlace>();
  const auto program = reader.get<ProgramNumber>();
  return answer && reader.ok() ? ServingProgram{place, program} : ServingProgram{};
}

// Starts the program of a class and waits until it has registered the class or has ended.
HRESULT startServer(REFCLSID clsid, const std::string& command, ServingProgram& server) {
  WireWriter failed;
  // Prepared up front because two paths send it: the process couldn't be started, or it ended or
  // took too long.
  failed.put(ClassVerb::startFailed).put(clsid);
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  // The registered command may carry arguments of its own, so it goes in as a command line without
  // a separate program name. By COM convention, -Embedding tells a server that it was started for
  // a client.
  if (!CreateProcess(nullptr, (command + " -Embedding").c_str(), nullptr, nullptr, FALSE, 0,
                     nullptr, nullptr, &startup, &process)) {
    tellDesktop(failed);
    return CO_E_SERVER_EXEC_FAILURE;
  }
  struct Awaited {
    std::atomic<bool> done = false;
    ServingProgram server;
  };
  // Shared with the callback, so the state lives until both sides are done with it.
  const auto awaited = std::make_shared<Awaited>();
  WireWriter request;
  request.put(ClassVerb::await).put(clsid);
  Channel::instance().callAsync(desktopProgram, Service::classes, request.bytes(),
                                [awaited, thread = GetCurrentThreadId()](CallResult answer) {
                                  // The place must be written before done is set, since the
                                  // waiting thread reads it as soon as it sees done.
                                  awaited->server = placeIn(answer);
                                  awaited->done = true;
                                  wakeThread(thread);
                                });
  const auto end = std::chrono::steady_clock::now() + startPatience;
  // Only the answer ends this loop. An ended process or the time limit merely sends startFailed,
  // perhaps again at each check, until the desktop's answer sets done.
  while (!serveAndPaintUntil([&] { return awaited->done.load(); }, startCheckInterval)) {
    // The desktop answers what waits there, this call too.
    if (WaitForSingleObject(process.hProcess, 0) == WAIT_OBJECT_0 ||
        std::chrono::steady_clock::now() > end) {
      tellDesktop(failed);
    }
  }
  CloseHandle(process.hProcess);
  CloseHandle(process.hThread);
  server = awaited->server;
  // What the desktop answered decides, not whether the process still runs.
  return server.place == ClassPlace::running ? S_OK : CO_E_SERVER_EXEC_FAILURE;
}

HRESULT findServer(REFCLSID clsid, ServingProgram& server) {
  // A class served by this very program is found without asking the desktop.
  if (servingThread(clsid) != 0) {
    server = {ClassPlace::running, thisProgram};
    return S_OK;
  }
  const std::string command = classesText("CLSID\\" + guidText(clsid) + "\\LocalServer32");
  WireWriter request;
  // The flag tells the desktop whether this program knows a command to start the server with. An
  // answer of startHere hands that task to this call.
  request.put(ClassVerb::find).put(clsid).put(static_cast<std::uint8_t>(!command.empty()));
  server = placeIn(callServing(desktopProgram, Service::classes, request.bytes()));
  if (server.place == ClassPlace::startHere) return startServer(clsid, command, server);
  if (server.place == ClassPlace::running) return S_OK;
  // No command means that the class is unknown here; with one, the class is registered but no
  // server could be had.
  return command.empty() ? REGDB_E_CLASSNOTREG : CO_E_SERVER_EXEC_FAILURE;
}

HRESULT createElsewhere(REFCLSID clsid, REFIID iid, void** object) {
  for (int attempt = 1;; ++attempt) {
    // Looked up afresh in each round, because the program found before may be gone. After the
    // fifth miss the last result is returned as it is.
    ServingProgram server;
    const HRESULT found = findServer(clsid, server);
    if (FAILED(found)) return found;
    CallError error = CallError::none;
    const HRESULT result = RemoteObject::create(server.program, clsid, iid, object, error);
    // The program may just have ended, or taken its class back: then there may be another.
    const bool missed =
        (error != CallError::none && error != CallError::timedOut) || result == REGDB_E_CLASSNOTREG;
    if (!missed || attempt == creationAttempts) return result;
  }
}

// Keeps only the class, not a program. Each CreateInstance searches again, so the factory still
// works after a server has ended and another has taken over.
class RemoteFactory : public platform::CountedFactory {
 public:
  explicit RemoteFactory(REFCLSID clsid) : clsid_(clsid) {}
  HRESULT CreateInstance(IUnknown* outer, REFIID iid, void** object) override {
    if (!object) return E_POINTER;
    *object = nullptr;
    return outer ? CLASS_E_NOAGGREGATION : createElsewhere(clsid_, iid, object);
  }
  HRESULT LockServer(BOOL) override { return S_OK; }

 private:
  const CLSID clsid_;
};

// In this program or from a library; otherwise why there is none.
HRESULT findFactoryHere(REFCLSID clsid, DWORD context, CComPtr<IClassFactory>& factory) {
  factory = findDirectly(clsid, context);
  if (factory) return S_OK;
  // Without CLSCTX_INPROC_SERVER no library is tried, and the caller may go on to look for a local
  // server.
  if (!(context & CLSCTX_INPROC_SERVER)) return REGDB_E_CLASSNOTREG;
  return findLibraryClass(clsid, &factory);
}

}  // namespace

// 0 means that no entry is served. The answer may be outdated once the lock is released.
DWORD servingThread(REFCLSID clsid) {
  RegisteredClasses& classes = RegisteredClasses::instance();
  std::lock_guard guard(classes.lock);
  const RegisteredClass* entry = classes.findServed(clsid);
  return entry ? entry->thread : 0;
}

CComPtr<IClassFactory> servedFactory(REFCLSID clsid) {
  RegisteredClasses& classes = RegisteredClasses::instance();
  std::lock_guard guard(classes.lock);
  RegisteredClass* entry = classes.findServed(clsid);
  // The factory is handed out only on the thread that registered it.
  if (!entry || entry->thread != GetCurrentThreadId()) return nullptr;
  // Done under the same lock as the search, so two callers can't both get a factory meant for a
  // single use.
  if (entry->singleUse) entry->suspended = true;
  return entry->factory;
}

}  // namespace platform

using namespace platform;

HRESULT CoRegisterClassObject(REFCLSID clsid, IUnknown* factory, DWORD context, DWORD flags,
                              DWORD* cookie) {
  if (!factory || !cookie) return E_INVALIDARG;
  RegisteredClass entry{clsid,
                        {},
                        GetCurrentThreadId(),
                        context,
                        (flags & ~REGCLS_SUSPENDED) == REGCLS_SINGLEUSE,
                        (flags & REGCLS_SUSPENDED) != 0};
  const HRESULT known = factory->QueryInterface(&entry.factory);
  if (FAILED(known)) return known;
  // Both must be ready before the class is announced, since calls from other programs may arrive
  // right after.
  serveUntil([] { return true; });  // the thread gets its queue
  Exports::instance();              // and the program its ear

  RegisteredClasses& classes = RegisteredClasses::instance();
  {
    std::lock_guard guard(classes.lock);
    *cookie = ++classes.lastCookie;
    classes.byCookie[*cookie] = entry;
  }
  // The entry is already in the table here, so a program that reacts to the announcement at once
  // finds it. If announcing fails, the entry is taken out again.
  if (!isServed(entry) || announce(*cookie, entry)) return S_OK;
  CoRevokeClassObject(*cookie);
  return E_UNEXPECTED;
}

HRESULT CoRevokeClassObject(DWORD cookie) {
  RegisteredClasses& classes = RegisteredClasses::instance();
  // Declared outside the locked block: the reference to the factory is dropped after unlocking, so
  // code run by its release can use the table.
  RegisteredClass entry;
  {
    std::lock_guard guard(classes.lock);
    const auto found = classes.byCookie.find(cookie);
    if (found == classes.byCookie.end()) return E_INVALIDARG;
    entry = std::move(found->second);
    classes.byCookie.erase(found);
  }
  // Sent for a suspended class as well, even though suspending has withdrawn it before.
  if (entry.context & CLSCTX_LOCAL_SERVER) withdraw(cookie);
  return S_OK;
}

HRESULT CoResumeClassObjects() {
  RegisteredClasses& classes = RegisteredClasses::instance();
  std::vector<std::pair<DWORD, RegisteredClass>> resumed;
  {
    std::lock_guard guard(classes.lock);
    for (auto& [cookie, entry] : classes.byCookie) {
      // Entries that weren't suspended are skipped, so they aren't announced twice.
      if (!std::exchange(entry.suspended, false)) continue;
      if (entry.context & CLSCTX_LOCAL_SERVER) resumed.emplace_back(cookie, entry);
    }
  }
  for (const auto& [cookie, entry] : resumed) {
    if (!announce(cookie, entry)) return E_UNEXPECTED;
  }
  return S_OK;
}

HRESULT CoSuspendClassObjects() {
  RegisteredClasses& classes = RegisteredClasses::instance();
  std::lock_guard guard(classes.lock);
  for (auto& [cookie, entry] : classes.byCookie) {
    if (!std::exchange(entry.suspended, true) && (entry.context & CLSCTX_LOCAL_SERVER)) {
      // Needs no copy of the table, because withdrawing doesn't wait for the desktop.
      withdraw(cookie);
    }
  }
  return S_OK;
}

HRESULT CoGetClassObject(REFCLSID clsid, DWORD context, LPVOID, REFIID iid, void** object) {
  if (!object) return E_INVALIDARG;
  *object = nullptr;
  CComPtr<IClassFactory> factory;
  const HRESULT here = findFactoryHere(clsid, context, factory);
  if (SUCCEEDED(here)) return factory->QueryInterface(iid, object);
  if (!(context & CLSCTX_LOCAL_SERVER)) return here;
  ServingProgram server;
  const HRESULT found = findServer(clsid, server);
  // A failure here other than a missing class says more than a vain search elsewhere, so it takes
  // precedence.
  if (FAILED(found)) return here == REGDB_E_CLASSNOTREG ? found : here;
  // findServer has made sure that a server runs, but its number isn't kept: the factory searches
  // again for each object.
  factory = new RemoteFactory(clsid);
  return factory->QueryInterface(iid, object);
}

HRESULT CoCreateInstance(REFCLSID clsid, IUnknown* outer, DWORD context, REFIID iid,
                         void** object) {
  if (!object) return E_INVALIDARG;
  *object = nullptr;
  CComPtr<IClassFactory> factory;
  const HRESULT here = findFactoryHere(clsid, context, factory);
  if (SUCCEEDED(here)) return factory->CreateInstance(outer, iid, object);
  if (!(context & CLSCTX_LOCAL_SERVER)) return here;
  // An outer object can't aggregate one that lives in another program.
  if (outer) return CLASS_E_NOAGGREGATION;
  const HRESULT elsewhere = createElsewhere(clsid, iid, object);
  // If no server knows the class either, the reason found here is returned, such as the error of a
  // library that failed.
  return elsewhere == REGDB_E_CLASSNOTREG ? here : elsewhere;
}
