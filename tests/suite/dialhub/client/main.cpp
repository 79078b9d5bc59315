// A client program for the tests. "/turns 0 3 30": dials whenever it is its turn among three, 30
// times in all; 0: it heard of every change once. "/die step": dials and is killed at that stage.
// "/stall": dials and then hangs in its progress object. "/hang": has a window and answers nothing.
#include <signal.h>
#include <unistd.h>

#include "tests/suite/dialhub/support.h"

using namespace dialtest;

namespace {

// Each client serves a class of its own.
CLSID classOf(int client) {
  CLSID clsid = progressClass;
  clsid.Data1 += static_cast<DWORD>(client) + 1;
  return clsid;
}

void serve(const CLSID& clsid) {
  static ClassEntry classes[] = {classEntry<CProgress>(clsid)};
  _Module.Init(classes, GetModuleHandle(nullptr));
  _Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER, REGCLS_MULTIPLEUSE);
}

CString readyName(int client) {
  CString name;
  name.Format("DialClient%d", client);
  return name;
}

bool isReady(int client) {
  const HANDLE mutex = OpenMutex(MUTEX_ALL_ACCESS, FALSE, readyName(client));
  if (mutex) CloseHandle(mutex);
  return static_cast<bool>(mutex);
}

int takeTurns(int own, int clients, int dials) {
  Listener listener;
  const CLSID clsid = classOf(own);
  serve(clsid);
  const HANDLE ready = CreateMutex(nullptr, FALSE, readyName(own));
  for (int i = 0; i < clients; ++i)
    if (!waitFor([i] { return isReady(i); })) return 1;

  const auto hears = [&](ConnectionStateNotice state, int times) {
    return waitFor([&] { return listener.count(noticeState, state) >= times; }, 60000);
  };
  for (int i = own; i < dials; i += clients) {
    if (!hears(stateDisconnected, i)) return 2;
    progress.ends.clear();
    progress.steps.clear();
    if (dial(entryName, clsid) != S_OK) return 3;
    const auto end = waitForEnd();
    if (!end || end->result != S_OK) return 4;
    if (!hears(stateConnected, i + 1)) return 5;
    if (connection()->HangUp(nullptr) != S_OK) return 6;
  }
  if (!hears(stateDisconnected, dials)) return 7;
  SleepAndDispatch(50);  // for what might come twice
  std::vector<LPARAM> states;
  for (const auto& [notice, value] : listener.heard)
    if (notice == noticeState) states.push_back(value);
  if (states.size() != static_cast<std::size_t>(2 * dials)) return 8;
  for (std::size_t i = 0; i < states.size(); ++i)
    if (states[i] != (i % 2 ? stateDisconnected : stateConnected)) return 9;
  CloseHandle(ready);
  return 0;
}

void hang() {
  for (;;) ::pause();
}

void die() { ::kill(::getpid(), SIGKILL); }

int dialAndStall() {
  serve(classOf(0));
  progress.atStep = [](const Progress::Step&) { hang(); };
  if (dial(entryName, classOf(0)) != S_OK) return 3;
  waitFor([] { return false; });
  return 1;
}

int dialAndDie(const std::string& stage) {
  const CLSID clsid = classOf(0);
  serve(clsid);
  progress.atStep = [&](const Progress::Step& step) {
    if (stage == "step" || (stage == "connected" && step.status.starts_with("Connection"))) die();
  };
  progress.atEnd = [&] {
    if (stage == "end") die();
  };
  if (dial(entryName, clsid) != S_OK) return 3;
  if (stage == "start") die();
  waitFor([] { return false; });
  return 1;
}

}  // namespace

int main(int argc, char** argv) {
  const std::string wish = argc > 1 ? argv[1] : "";
  if (wish == "/turns" && argc > 4) {
    return takeTurns(std::atoi(argv[2]), std::atoi(argv[3]), std::atoi(argv[4]));
  }
  if (wish == "/die" && argc > 2) return dialAndDie(argv[2]);
  if (wish == "/stall") return dialAndStall();
  if (wish != "/hang") return 1;
  Listener listener;
  const HANDLE ready = CreateMutex(nullptr, FALSE, readyName(0));
  hang();
  CloseHandle(ready);
}
