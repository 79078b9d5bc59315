/*
 * Exercises objects that are called across programs, threads and libraries. Tests that need a
 * foreign server register test-dialhub.exe first and let CoCreateInstance start it; tests that
 * need a server in this program call serveProgress on the thread that is to serve. That thread
 * must then keep handling calls, inside an outgoing call or in serveUntil, or its clients wait in
 * vain. Progress objects write what they hear into one shared record, from which the tests read
 * the lines, the thread and the number of living objects.
 */
#include "platform/com/com.h"

#include "platform/com/module.h"
#include "platform/com/registrar.h"
#include "platform/kernel/kernel.h"
#include "platform/messages/messages.h"
#include "platform/registry/registry.h"
#include "tests/platform/com/converter.h"
#include "tests/platform/com/dialhub.h"
#include "tests/support/patience.h"
#include "tests/support/second_program.h"

namespace {

constexpr CLSID CLSID_Progress = platform::guid("{0D2E5EA3-24BF-4C15-8F0C-7A0B0E3C9B11}");

// The result keeps its closing backslash, so a file name can be appended. A path without one gives
// npos + 1 = 0 and thus an empty folder.
std::string programFolder() {
  char path[MAX_PATH];
  GetModuleFileName(nullptr, path, sizeof path);
  const std::string full = path;
  return full.substr(0, full.rfind('\\') + 1);
}

DWORD run(const std::string& commandLine) {
  PROCESS_INFORMATION process{};
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  EXPECT_TRUE(CreateProcess(nullptr, commandLine.c_str(), nullptr, nullptr, FALSE, 0, nullptr,
                            nullptr, &startup, &process));
  WaitForSingleObject(process.hProcess, 60000);
  // Starts as a failure, so a code that cannot be read does not pass for success. A program that
  // still runs after the minute reports STILL_ACTIVE, which is not zero either.
  DWORD code = 1;
  GetExitCodeProcess(process.hProcess, &code);
  return code;
}

// Has to run before the first CoCreateInstance of a dialhub class. The quotes hold a folder name
// with spaces together. A failed ASSERT leaves just this helper; the calling test goes on.
void registerDialhub() {
  ASSERT_EQ(run("\"" + programFolder() + "test-dialhub.exe\" /RegServer"), 0u);
}

std::string keyText(const std::string& path) {
  // Stays as it is when the key is missing, which gives callers a text to compare with.
  char text[MAX_PATH] = "<none>";
  LONG size = sizeof text;
  RegQueryValue(HKEY_CLASSES_ROOT, path.c_str(), text, &size);
  return text;
}

bool programRuns(const std::string& name) {
  const HANDLE snapshot = CreateToolhelp32Snapshot(TH32CS_SNAPPROCESS, 0);
  PROCESSENTRY32 entry{};
  // Process32First fails unless the size is filled in beforehand.
  entry.dwSize = sizeof entry;
  bool found = false;
  for (BOOL more = Process32First(snapshot, &entry); more; more = Process32Next(snapshot, &entry)) {
    found |= lstrcmpi(entry.szExeFile, name.c_str()) == 0;
  }
  CloseHandle(snapshot);
  return found;
}

// What a client shows while the connection manager dials.
struct Shown {
  // Lines and thread are not guarded, so tests read them after the call has returned or the
  // calling thread was joined. No test empties the lines, so exact comparisons count on a fresh
  // process.
  std::vector<std::string> lines;
  DWORD thread = 0;
  // Atomic, because objects may come and go on a serving thread while the test's own thread looks
  // at the count.
  std::atomic<int> living = 0;
} shown;

// Counts itself in and out, so a test can see when the last reference is gone, even one that
// another program held.
class CProgress : public CComObjectRoot<IProgress> {
 public:
  CProgress() { ++shown.living; }
  ~CProgress() override { --shown.living; }
  HRESULT Update(BSTR status, BSTR errorStatus, LONG command) override {
    shown.thread = GetCurrentThreadId();
    // The exclamation mark tells an error text from a null one: status "worker", some error text
    // and command 3 give "worker!3".
    shown.lines.push_back(platform::bstrText(status) + (errorStatus ? "!" : "") +
                          std::to_string(command));
    return S_OK;
  }
  HRESULT Done(LONG module, ULONG result, BSTR error, BSTR helpFile, LONG helpId,
               LONG rasError) override {
    char line[200];
    std::snprintf(line, sizeof line, "%d %08X %s %s %d %d", module, result,
                  platform::bstrText(error).c_str(), platform::bstrText(helpFile).c_str(), helpId,
                  rasError);
    shown.lines.push_back(line);
    // A success code other than S_OK, so a caller can prove that it came back unchanged.
    return 0x40000;
  }
};

const ClassEntry progressClass[] = {classEntry<CProgress>(CLSID_Progress)};

// Calls to the objects arrive on the thread that runs this, so a test picks the serving thread by
// where it calls it. Multiple use lets one registration answer several clients.
void serveProgress() {
  _Module.Init(progressClass, GetModuleHandle(nullptr));
  ASSERT_EQ(_Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER, REGCLS_MULTIPLEUSE), S_OK);
}

// For second programs, which must be forked before this one has threads.
template <class Interface>
HRESULT createOnceRegistered(REFCLSID clsid, CComPtr<Interface>& object) {
  HRESULT made = REGDB_E_CLASSNOTREG;
  // Only a missing registration is worth another try; any other result ends the loop. With 2 ms a
  // round it gives up after ten seconds or a little more.
  for (int i = 0; i < 5000 && made == REGDB_E_CLASSNOTREG; ++i) {
    made = CoCreateInstance(clsid, CLSCTX_LOCAL_SERVER, &object);
    if (FAILED(made)) Sleep(2);
  }
  return made;
}

TEST(Com, CallsAutomationObjectsOfOtherProgramsByNumber) {
  registerDialhub();
  CComPtr<IOHConnect> manager;
  CComPtr<IDispatch> object;
  ASSERT_EQ(CoCreateInstance(CLSID_OHConnect, CLSCTX_ALL, &manager), S_OK);
  ASSERT_EQ(manager.QueryInterface(&object), S_OK);
  CComBSTR name("Describe");
  DISPID id = 0;
  // The name is turned into a number once, and the calls below use the number alone.
  ASSERT_EQ(object->GetIDsOfNames(IID_NULL, &name.m_str, 1, 0, &id), S_OK);
  const auto describe = [&](LONG seconds, VARIANT& result, EXCEPINFO& exception) {
    CComVariant arguments[] = {seconds, "José"};  // the last one first
    // Two arguments, none of them named.
    DISPPARAMS parameters{arguments, nullptr, 2, 0};
    return object->Invoke(id, IID_NULL, 0, DISPATCH_METHOD, &parameters, &result, &exception,
                          nullptr);
  };
  CComVariant result;
  EXCEPINFO exception{};
  EXPECT_EQ(describe(-5, result, exception), S_OK);
  ASSERT_EQ(result.vt, VT_BSTR);
  EXPECT_EQ(platform::bstrText(result.bstrVal), "José: -5");
  // Zero seconds makes the server fill in the exception instead of the result.
  EXPECT_EQ(describe(0, result, exception), DISP_E_EXCEPTION);
  EXPECT_EQ(platform::bstrText(exception.bstrDescription), "Not connected.");
  // The description belongs to the caller once the call has returned.
  SysFreeString(exception.bstrDescription);
  DISPPARAMS none{};
  // The server checks the count before it touches result or exception, so both may be null here.
  EXPECT_EQ(object->Invoke(id, IID_NULL, 0, DISPATCH_METHOD, &none, nullptr, nullptr, nullptr),
            DISP_E_BADPARAMCOUNT);
}

TEST(Com, StartsTheProgramOfAClassAndPassesEveryKindOfValue) {
  registerDialhub();
  EXPECT_EQ(keyText("dialhub.OHConnect\\CurVer"), "dialhub.OHConnect.1");
  CComPtr<IConnectoid> connectoid;
  ASSERT_EQ(CoCreateInstance(CLSID_Connectoid, CLSCTX_ALL, &connectoid), S_OK);

  EXPECT_EQ(connectoid->Create(nullptr, CComBSTR("José & Family"), CComBSTR("")), S_OK);
  SAFEARRAY* parameters = nullptr;
  // Starts at a value the server does not send here, so the 0 below proves that it was written.
  LONG hasPassword = -1;
  EXPECT_EQ(connectoid->GetDialParams(&parameters, &hasPassword), S_OK);
  EXPECT_EQ(platform::arrayBytes(parameters), "<none>|José & Family|");
  EXPECT_EQ(hasPassword, 0);
  SafeArrayDestroy(parameters);

  std::string record(1052, '\0');
  // One letter amid zeros shows that arrays travel by their length and are not cut at the first
  // zero.
  record[519] = 'x';
  SAFEARRAY* sent = platform::newByteArray(record.data(), record.size());
  EXPECT_EQ(connectoid->SetDialParams(sent, -2), S_OK);
  // An array passed in still belongs to the caller, just as one received has to be destroyed by
  // it.
  SafeArrayDestroy(sent);
  EXPECT_EQ(connectoid->GetDialParams(&parameters, &hasPassword), S_OK);
  EXPECT_TRUE(platform::arrayBytes(parameters) == record);
  EXPECT_EQ(hasPassword, -2);
  SafeArrayDestroy(parameters);

  CComBSTR status;
  ULONG seconds = 0;
  EXPECT_EQ(connectoid->GetStatus(&status, &seconds), S_OK);
  EXPECT_EQ(platform::bstrText(status), "Verbunden für");
  // Above 2147483647, so it would turn negative if it crossed as a signed number.
  EXPECT_EQ(seconds, 4'000'000'000u);
  // A null array makes the server answer the next GetStatus with a null text.
  EXPECT_EQ(connectoid->SetDialParams(nullptr, 0), S_OK);
  // The call below overwrites the pointer, so the old text has to be freed first.
  status.Empty();
  EXPECT_EQ(connectoid->GetStatus(&status, &seconds), S_OK);
  EXPECT_FALSE(BSTR(status)) << "no text is not an empty one";

  CComPtr<IUnknown> unknown;
  CComPtr<IDispatch> dispatch;
  CComPtr<IOHConnect> other;
  EXPECT_EQ(connectoid->QueryInterface(&unknown), S_OK);
  EXPECT_EQ(connectoid->QueryInterface(&dispatch), S_OK);
  EXPECT_EQ(connectoid->QueryInterface(&other), E_NOINTERFACE);
}

TEST(Com, ResultsCrossUnchanged) {
  registerDialhub();
  CComPtr<IConnectoid> connectoid;
  ASSERT_EQ(CoCreateInstance(CLSID_Connectoid, CLSCTX_LOCAL_SERVER, &connectoid), S_OK);
  // Hexadecimal texts that the server turns into its result. 1 and 40000 are successes, which must
  // not be flattened to S_OK.
  for (const char* result : {"0", "1", "40000", "80040000", "800401BF", "80004004", "80004005",
                             "80070057", "8000FFFF", "8007000E", "80010007"}) {
    EXPECT_EQ(connectoid->FindByName(CComBSTR(result)),
              static_cast<HRESULT>(std::stoul(result, nullptr, 16)));
  }
  // An exception in the server becomes an error code for the caller, and the server lives on to
  // take the next call.
  EXPECT_EQ(connectoid->FindByName(CComBSTR("throw")), RPC_E_SERVERFAULT);
  EXPECT_EQ(connectoid->FindByName(CComBSTR("crash")), RPC_E_SERVER_DIED);
  // The pointer still leads to the dead server; it does not start a new one by itself.
  EXPECT_TRUE(FAILED(connectoid->FindByName(CComBSTR("0"))));
  // The next object starts it again.
  connectoid.Release();
  EXPECT_EQ(CoCreateInstance(CLSID_Connectoid, CLSCTX_LOCAL_SERVER, &connectoid), S_OK);
}

TEST(Com, AServerCallsBackIntoTheWaitingCaller) {
  registerDialhub();
  serveProgress();
  CComPtr<IOHConnect> connect;
  ASSERT_EQ(CoCreateInstance(CLSID_OHConnect, CLSCTX_ALL, &connect), S_OK);
  // The server gets the class id as plain bytes and creates the progress object from it, back in
  // this program.
  SAFEARRAY* progress = platform::newByteArray(&CLSID_Progress, sizeof CLSID_Progress);
  // Update and Done run on this thread while it waits here, and the result of Done becomes the
  // result of Dial.
  EXPECT_EQ(connect->Dial(CComBSTR("Quorvanta Home"), CComBSTR("busy"), progress), 0x40000);
  SafeArrayDestroy(progress);
  EXPECT_THAT(shown.lines,
              testing::ElementsAre("Quorvanta Home-7", "1 80004005 busy QUORVANTA.HLP 131072 691"));
  EXPECT_EQ(shown.thread, GetCurrentThreadId());
  // A null array does not have the size of a class id, which the server checks before anything
  // else.
  EXPECT_EQ(connect->Dial(nullptr, nullptr, nullptr), E_INVALIDARG);
  // The server's release of the progress object may come in after Dial has returned, so this
  // thread has to go on serving.
  platform::serveUntil([] { return shown.living == 0; }, patience);
  EXPECT_EQ(shown.living, 0);
}

TEST(Com, AClassOfThisProgramServesItsOtherThreads) {
  serveProgress();
  std::atomic<bool> done = false;
  HRESULT made = E_FAIL;
  const DWORD mainThread = GetCurrentThreadId();
  std::thread worker([&] {
    CComPtr<IProgress> progress;
    made = CoCreateInstance(CLSID_Progress, CLSCTX_LOCAL_SERVER, &progress);
    if (progress) progress->Update(CComBSTR("worker"), CComBSTR("late"), 3);
    // Must come before done is set and the thread ends, since the main thread waits for the count
    // to reach zero.
    progress.Release();
    done = true;
    // The main thread may be asleep in serveUntil and would not look at the condition again
    // without this.
    platform::wakeThread(mainThread);
  });
  EXPECT_TRUE(platform::serveUntil([&] { return done && shown.living == 0; }, patience));
  worker.join();
  EXPECT_EQ(made, S_OK);
  EXPECT_THAT(shown.lines, testing::ElementsAre("worker!3"));
  EXPECT_EQ(shown.thread, mainThread);
}

TEST(Com, ObjectsEndWithTheThreadThatMadeThem) {
  std::atomic<DWORD> serving = 0;
  std::atomic<bool> over = false;
  std::thread server([&] {
    serveProgress();
    // Set after the class is registered, so the loop that waits for it also waits for the
    // registration.
    serving = GetCurrentThreadId();
    platform::serveUntil([&] { return over.load(); });
    _Module.RevokeClassObjects();
  });
  while (serving == 0) Sleep(1);
  CComPtr<IProgress> progress;
  EXPECT_EQ(CoCreateInstance(CLSID_Progress, CLSCTX_LOCAL_SERVER, &progress), S_OK);
  EXPECT_EQ(shown.living, 1);
  over = true;
  platform::wakeThread(serving);
  server.join();
  // The object is gone although this thread still holds a pointer to it.
  EXPECT_EQ(shown.living, 0);
  ASSERT_TRUE(progress);
  // The pointer itself stays usable: a call through it fails instead of reaching freed memory.
  EXPECT_TRUE(FAILED(progress->Update(nullptr, nullptr, 0)));
}

TEST(Com, AHungServerIsLeftAfterAWhile) {
  std::atomic<DWORD> serving = 0;
  // The first lets the server stop serving, the second reports that it has, and the third lets its
  // thread end.
  std::atomic<bool> mayHang = false, hangs = false, over = false;
  std::thread server([&] {
    serveProgress();
    serving = GetCurrentThreadId();
    platform::serveUntil([&] { return mayHang.load(); });
    hangs = true;
    while (!over) Sleep(1);
    _Module.RevokeClassObjects();
  });
  while (serving == 0) Sleep(1);
  CComPtr<IProgress> progress;
  EXPECT_EQ(CoCreateInstance(CLSID_Progress, CLSCTX_LOCAL_SERVER, &progress), S_OK);
  {
    // The patience holds for the calls made within this block.
    const platform::CallPatience enough(patience);
    EXPECT_EQ(progress->Update(nullptr, nullptr, 0), S_OK);
  }
  mayHang = true;
  platform::wakeThread(serving);
  while (!hangs) Sleep(1);
  {
    const platform::CallPatience little(20);
    // The server's class is still registered but nobody answers, so both a call and a new object
    // run out of time.
    EXPECT_EQ(progress->Update(nullptr, nullptr, 0), RPC_E_TIMEOUT);
    CComPtr<IProgress> second;
    EXPECT_EQ(CoCreateInstance(CLSID_Progress, CLSCTX_LOCAL_SERVER, &second), RPC_E_TIMEOUT);
  }
  over = true;
  server.join();
}

TEST(Com, WhatADeadClientHeldIsReleased) {
  // The client keeps an object of this program until it is killed.
  SecondProgram client([](const SecondProgram::Tell& tell) {
    CComPtr<IProgress> progress;
    // The client starts before the class is registered and therefore retries; it tells 1 for
    // success and 2 for failure.
    tell(createOnceRegistered(CLSID_Progress, progress) == S_OK ? 1 : 2);
    SecondProgram::stay();
  });
  serveProgress();
  ASSERT_TRUE(platform::serveUntil([] { return shown.living == 1; }, patience));
  ASSERT_EQ(client.told(), 1u);
  // Killing leaves the client no chance to release, so the reference has to be taken back on this
  // side.
  client.kill();
  EXPECT_TRUE(platform::serveUntil([] { return shown.living == 0; }, patience));
  EXPECT_EQ(_Module.GetLockCount(), 0);
}

TEST(Com, AServerEndsWithItsLastObjectAndRegistersCleanly) {
  registerDialhub();
  CComPtr<IEnumCMItems> devices;
  ASSERT_EQ(CoCreateInstance(CLSID_AccessDevices, CLSCTX_ALL, &devices), S_OK);
  // The server's own answer, a success that differs from S_OK, shows that the call got there.
  EXPECT_EQ(devices->Reset(), S_FALSE);
  EXPECT_TRUE(programRuns("test-dialhub.exe"));
  devices.Release();
  // The server ends on its own some time after the release, so this looks again for at least ten
  // seconds.
  for (int i = 0; i < 2000 && programRuns("test-dialhub.exe"); ++i) Sleep(5);
  EXPECT_FALSE(programRuns("test-dialhub.exe"));

  EXPECT_EQ(run("\"" + programFolder() + "test-dialhub.exe\" /UnregServer"), 0u);
  EXPECT_EQ(keyText("dialhub.OHConnect"), "<none>");
  EXPECT_EQ(CoCreateInstance(CLSID_AccessDevices, CLSCTX_ALL, &devices), REGDB_E_CLASSNOTREG);
}

TEST(Com, SeveralClientsStartOneServer) {
  // Started before the registration, so all five are already trying when the class appears.
  std::vector<std::unique_ptr<SecondProgram>> clients;
  for (int i = 0; i < 5; ++i) {
    clients.push_back(std::make_unique<SecondProgram>([](const SecondProgram::Tell& tell) {
      CComPtr<IConnectoid> connectoid;
      const HRESULT made = createOnceRegistered(CLSID_Connectoid, connectoid);
      // The text "1" comes back as the result 1, which is S_FALSE.
      tell(made == S_OK && connectoid->FindByName(CComBSTR("1")) == S_FALSE ? 1 : 2);
      SecondProgram::stay();
    }));
  }
  registerDialhub();
  for (const auto& client : clients) EXPECT_EQ(client->told(), 1u);
}

TEST(Com, AProgramThatServesNothingEndsTheWait) {
  const std::string key = "CLSID\\" + platform::guidText(CLSID_OHConnect) + "\\LocalServer32";
  const auto serveBy = [&](const std::string& command) {
    RegSetValue(HKEY_CLASSES_ROOT, key.c_str(), REG_SZ, command.c_str(), 0);
    CComPtr<IOHConnect> connect;
    return CoCreateInstance(CLSID_OHConnect, CLSCTX_ALL, &connect);
  };
  EXPECT_EQ(serveBy("C:\\Nowhere\\none.exe"), CO_E_SERVER_EXEC_FAILURE);
  // With this switch the program exits without registering a class, so the wait must end with the
  // program.
  EXPECT_EQ(serveBy("\"" + programFolder() + "test-dialhub.exe\" /Other"),
            CO_E_SERVER_EXEC_FAILURE);
}

TEST(Com, LibrariesServeTheirClassesDirectly) {
  const std::string path = programFolder() + "test-converter.dll";
  const HMODULE library = LoadLibrary(path.c_str());
  ASSERT_TRUE(library);
  const auto registration =
      reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"));
  ASSERT_TRUE(registration);
  EXPECT_EQ(registration(), S_OK);
  // Gives back the reference taken by hand, so that from here on only the created object keeps the
  // library loaded.
  FreeLibrary(library);

  CComPtr<IConverter> converter;
  ASSERT_EQ(CoCreateInstance(CLSID_NSBookmark, CLSCTX_INPROC_SERVER, &converter), S_OK);
  char name[20];
  EXPECT_EQ(converter->GetName(name, sizeof name), S_OK);
  EXPECT_STREQ(name, "Netscape");
  // Unloads just libraries without living objects; the same call after the release below does
  // unload it.
  CoFreeUnusedLibraries();
  EXPECT_TRUE(GetModuleHandle("test-converter.dll")) << "an object lives";
  converter.Release();
  CoFreeUnusedLibraries();
  EXPECT_FALSE(GetModuleHandle("test-converter.dll"));
}

TEST(Com, ObjectsGoToOtherThreadsInAStream) {
  // Made directly, without a registered class, so only the stream carries it to the other thread.
  CComPtr<IUnknown> object = static_cast<IProgress*>(new CProgress);
  IStream* stream = nullptr;
  ASSERT_EQ(CoMarshalInterThreadInterfaceInStream(IProgress::interfaceId, object, &stream), S_OK);
  std::thread([&] {
    CComPtr<IProgress> progress;
    // This also releases the stream, so nobody else may.
    EXPECT_EQ(CoGetInterfaceAndReleaseStream(stream, IProgress::interfaceId,
                                             reinterpret_cast<void**>(&progress)),
              S_OK);
    // The first thread waits in join and serves nothing, so the call has to run on this one.
    progress->Update(nullptr, nullptr, 1);
  }).join();
  object.Release();
  EXPECT_EQ(shown.living, 0);
  EXPECT_EQ(shown.lines.size(), 1u);
}

}  // namespace
