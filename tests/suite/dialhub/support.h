// A computer with a modem, an account and a location; the connection manager as a program of its
// own; and a client's side of a dial.
#pragma once

#include <stdlib.h>

#include <chrono>
#include <filesystem>
#include <fstream>

#include "platform/com/module.h"
#include "platform/desktop/objects.h"
#include "platform/kernel/kernel.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/messages/messages.h"
#include "platform/messages/programs.h"
#include "platform/telephony/devices.h"
#include "platform/telephony/lines.h"
#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/connclient/connclient.h"
#include "suite/profilestore/profilestore.h"
#include "tests/support/patience.h"

namespace dialtest {

// Builds the world of the dialhub tests and lets them watch it from outside. prepareComputer()
// writes the settings, devices, location and profile that programs started later will find, so it
// comes first. Program and Manager run the real executables, and Listener records broadcasts. For
// a dial, serveProgress() must come before dial(); the reports then collect in the global
// progress, whose ends are to be cleared before the next dial. All of this reaches the test only
// while messages are dispatched, as waitFor() does.
inline constexpr char modemName[] = "Standard 56000 bps Modem";
inline constexpr char entryName[] = "Quorvanta Home";
inline constexpr char managerKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer";

inline CString programFolder() {
  CString folder;
  GetModulePath(folder);
  return folder;
}

// Of the host's time, however fast that of the desktop runs.
inline bool waitFor(const std::function<bool()>& condition, DWORD milliseconds = patience) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
  // The condition is tested before the clock, so it gets at least one try even with a time of 0.
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) return false;
    // Dispatching is essential: broadcasts to Listener and calls to CProgress arrive as messages
    // in this thread, and a plain sleep would hold them up.
    SleepAndDispatch(2);
  }
  return true;
}

// Of the key named, below the connection manager's own.
inline CString settingsKey(const char* subKey) {
  // "Watch" gives the subkey Dialer\Watch, and "" the manager's key itself. Null isn't allowed.
  return *subKey ? CString(managerKey) + "\\" + subKey : CString(managerKey);
}
template <class Value>
void setSetting(const char* subKey, const char* name, const Value& value) {
  basekit::writeValue(HKEY_LOCAL_MACHINE, settingsKey(subKey), name, value);
}
inline DWORD readSetting(const char* subKey, const char* name) {
  // 0xDEAD stands for a missing value and differs from the 0, 1 and 0xFFFFFFFF that the tests look
  // for.
  return basekit::readNumber(settingsKey(subKey), name, 0xDEAD);
}

// The area code is always 404, the same as that of the locations from saveLocation().
inline CPhoneNumber accessNumber(const char* exchange, const char* number, DWORD id) {
  CPhoneNumber entry;
  entry.Set("404", exchange, number, "Atlanta", "GA", 1, 1, 0, FALSE, FALSE);
  entry.m_dwID = id;
  return entry;
}

// The device bears the name that prepareComputer() gives the modem, so the location refers to a
// device that exists. The numbers keep their order, and the first is the one that entries use. The
// location also becomes the default.
inline void saveLocation(const char* name, std::vector<CPhoneNumber> numbers) {
  CLocation location;
  location.m_entry.m_strName = name;
  location.m_entry.m_strAreaCode = "404";
  location.m_entry.m_dwCountryCode = 1;
  CDevice modem;
  modem.SetName(modemName);
  modem.SetType(CDevice::typeDialUpDevice);
  modem.SetSubType(1);
  location.SetDevice(modem);
  CLocation::Numbers chosen;
  for (CPhoneNumber& number : numbers) chosen.Add(number);
  location.SetPhoneNumbers(chosen);
  location.Save();
  location.SetDefault();
}

// Sets no DNS servers; a test that needs them opens the profile again and adds them.
inline void saveProfile(const char* name) {
  CProfile profile;
  profile.SetName(name);
  profile.SetSTR(CProfile::AccessID, "ann");
  profile.SetSTR(CProfile::AccessDomain, "isp.example");
  profile.SetSTR(CProfile::PW1, "secret1", TRUE);
  profile.Save();
}

// A scripted line has no traffic, and a question whether to hang up takes the keyboard.
inline void endUnusedConnections(bool end) {
  CByteArray bytes;
  // The setting is binary, four bytes with the lowest first. SetSize fills with zeros, so true
  // becomes 01 00 00 00.
  bytes.SetSize(sizeof(DWORD));
  bytes[0] = end;
  basekit::writeValue(HKEY_CURRENT_USER, "RemoteAccess", "EnableAutodisconnect", bytes);
}

// Everything that takes real time takes a hundredth of it, the line none.
inline void prepareComputer() {
  endUnusedConnections(false);
  platform::setHostVariable("QUORVANTA_DIAL_PACE", "1");
  CreateDirectoryPath("C:\\Quorvanta");
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir",
                      CString("C:\\Quorvanta"));
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "PlaySound", DWORD(0));
  platform::setLinePace(0);
  // A test that needs other devices calls setDevices again afterwards, which replaces this list.
  platform::setDevices({{platform::DeviceKind::modem, modemName}});
  saveLocation("Atlanta", {accessNumber("555", "1212", 7), accessNumber("555", "1313", 8)});
  saveProfile("Home");
}

// A program of the suite or of these tests, ended with the object.
class Program {
 public:
  explicit Program(const CString& nameAndArguments) {
    // The name ends at the first blank, and only the path is quoted, since the folder may contain
    // blanks. "dialhub.exe /RegServer" has a name of 11 characters and becomes
    // "folder\dialhub.exe" /RegServer.
    const int nameLength = nameAndArguments.SpanExcluding(" ").GetLength();
    const CString command = "\"" + programFolder() + "\\" + nameAndArguments.Left(nameLength) +
                            "\"" + nameAndArguments.Mid(nameLength);
    STARTUPINFO startup{};
    startup.cb = sizeof startup;
    CreateProcess(nullptr, command, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                  &process_);
  }
  // A copy would close the same handles a second time.
  Program(const Program&) = delete;
  Program& operator=(const Program&) = delete;
  // Waits even after terminating, so that the process is gone before the next one starts. A
  // temporary Program is destroyed at the end of its statement, so it needs a call of exitCode()
  // there, or it is killed before it has done its work.
  ~Program() {
    if (runs()) TerminateProcess(process_.hProcess, 9);
    WaitForSingleObject(process_.hProcess, patience);
    CloseHandle(process_.hThread);
    CloseHandle(process_.hProcess);
  }
  // A wait of 0 only asks for the state and doesn't block.
  bool runs() const { return WaitForSingleObject(process_.hProcess, 0) == WAIT_TIMEOUT; }
  // 0xFFFFFFFF: it is still running.
  DWORD exitCode(DWORD milliseconds = patience) const {
    DWORD code = 0xFFFFFFFF;
    if (waitFor([this] { return !runs(); }, milliseconds))
      GetExitCodeProcess(process_.hProcess, &code);
    return code;
  }
  DWORD id() const { return process_.dwProcessId; }

 private:
  PROCESS_INFORMATION process_{};
};

// What a control in another program's dialog shows. Programs number their windows in the order in
// which they make them.
inline std::string textIn(HWND dialog, int id) {
  // A control further than this from the dialog isn't found and gives an empty text.
  constexpr DWORD mostControls = 40;
  for (DWORD i = 1; i <= mostControls; ++i) {
    const auto control = platform::askAboutWindow(HWND(dialog.number() + i));
    // Both are checked because the numbers after the dialog's may also belong to windows outside
    // it, or to controls nested deeper.
    if (control && control->facts.parent == dialog && control->facts.id == id) return control->text;
  }
  return "";
}

// The manager is recognised by its named mutex, which lives as long as some process has a handle
// to it. The handle opened here is therefore closed at once; kept open, it would make a dead
// manager look alive.
inline bool managerRuns() {
  const HANDLE mutex = OpenMutex(MUTEX_ALL_ACCESS, FALSE, "Q50_ConnMngr_Mutex");
  if (!mutex) return false;
  CloseHandle(mutex);
  return true;
}

// The connection manager, registered and started as the suite does it.
class Manager {
 public:
  // Registers to the end first, then starts the manager and waits for its mutex, so that a second
  // start or a request finds it there.
  Manager() {
    Program("dialhub.exe /RegServer").exitCode();
    program_.emplace("dialhub.exe");
    waitFor(managerRuns);
  }
  Program& program() { return *program_; }
  // Only posts the request and returns, so callers wait for the effect themselves. It needs no
  // object, because the broadcast reaches a manager however it was started.
  static void ask(LPARAM request) {
    BroadcastSystemMessage(BSF_POSTMESSAGE, nullptr,
                           RegisterWindowMessage("QuorvantaConnectionManager"), noticeRequest,
                           request);
  }

 private:
  // Optional because the program may start only after the registration in the constructor's body.
  std::optional<Program> program_;
};

// A window that hears what all programs are told.
class Listener {
 public:
  using Notice = std::pair<WPARAM, LPARAM>;
  // The message number and the current listener are set before the window is made, because the
  // window procedure already runs during CreateWindowEx. With a second Listener, notices would go
  // to the newer one.
  Listener() {
    message() = RegisterWindowMessage("QuorvantaConnectionManager");
    current() = this;
    WNDCLASS windowClass{};
    windowClass.lpfnWndProc = procedure;
    windowClass.lpszClassName = "Listener";
    windowClass.hInstance = GetModuleHandle(nullptr);
    RegisterClass(&windowClass);
    window_ = CreateWindowEx(0, "Listener", "Listener", WS_POPUP, 0, 0, 10, 10, HWND(), HMENU(),
                             windowClass.hInstance, nullptr);
  }
  ~Listener() { DestroyWindow(window_); }

  // Grows for the listener's whole life, in order of arrival.
  std::vector<Notice> heard;
  LRESULT answerToQuery = 0;
  std::function<void()> atQuery = [] {};

  int count(WPARAM notice, LPARAM value) const {
    return static_cast<int>(std::ranges::count(heard, Notice(notice, value)));
  }
  // Counts from the beginning, so an earlier notice of the same kind satisfies it at once; use
  // times to wait for a repetition.
  bool hears(WPARAM notice, LPARAM value, int times = 1) {
    return waitFor([&] { return count(notice, value) >= times; });
  }

 private:
  // Static, like the current listener below, because a window procedure gets no object to find
  // them in.
  static UINT& message() {
    static UINT number = 0;
    return number;
  }
  static Listener*& current() {
    static Listener* listener = nullptr;
    return listener;
  }
  static LRESULT procedure(HWND window, UINT number, WPARAM wParam, LPARAM lParam) {
    // Requests to the manager travel under the same message number and are left out, so that only
    // notices are recorded.
    if (number != message() || wParam == noticeRequest) {
      return DefWindowProc(window, number, wParam, lParam);
    }
    current()->heard.emplace_back(wParam, lParam);
    if (wParam != noticeMayDisconnect) return 0;
    // Runs before the answer is read, so it can still change answerToQuery for this very question.
    current()->atQuery();
    return current()->answerToQuery;
  }
  HWND window_;
};

inline constexpr CLSID progressClass = platform::guid("{0D2E5EA3-24BF-4C15-8F0C-7A0B0E3C9B12}");

// What a client heard of its dials.
struct Progress {
  struct Step {
    std::string status;
    std::string error;
    LONG command;
  };
  struct End {
    LONG module;
    HRESULT result;
    std::string text;
    LONG helpId;
    LONG rasError;
  };
  std::vector<Step> steps;
  std::vector<End> ends;
  // Counts the CProgress objects alive, which shows whether the manager has let go of the last
  // one.
  int objects = 0;
  std::function<void(const Step&)> atStep = [](const Step&) {};
  std::function<void()> atEnd = [] {};

  bool says(const std::string& text) const {
    return std::ranges::any_of(steps, [&](const Step& step) {
      return step.status.find(text) != std::string::npos ||
             step.error.find(text) != std::string::npos;
    });
  }
};
// Global because COM creates the CProgress objects, and a test has no way to hand them a place to
// report to.
inline Progress progress;

class CProgress : public CComObjectRoot<IProgress> {
 public:
  CProgress() { ++progress.objects; }
  ~CProgress() override { --progress.objects; }
  HRESULT Update(BSTR status, BSTR error, LONG command) override {
    progress.steps.push_back({platform::bstrText(status), platform::bstrText(error), command});
    // The step is already stored when this runs. It gets a reference into steps, so it must not
    // change that list.
    progress.atStep(progress.steps.back());
    return S_OK;
  }
  HRESULT Done(LONG module, LONG result, BSTR error, BSTR, LONG helpId, LONG rasError) override {
    progress.ends.push_back({module, result, platform::bstrText(error), helpId, rasError});
    progress.atEnd();
    return S_OK;
  }
};

// The manager is given only a class ID and creates the object through COM, so the class has to be
// registered in this process before a dial. The table is static to outlast this call.
inline void serveProgress() {
  static const ClassEntry classes[] = {classEntry<CProgress>(progressClass)};
  _Module.Init(classes, GetModuleHandle(nullptr));
  _Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER, REGCLS_MULTIPLEUSE);
}

// Null if the object couldn't be created; dial() turns that into E_NOINTERFACE.
inline CComPtr<IOHConnect> connection() {
  CComPtr<IOHConnect> connect;
  CoCreateInstance(CLSID_OHConnect, CLSCTX_ALL, &connect);
  return connect;
}

// A dial that was refused because the last one is just ending is tried again.
inline HRESULT dial(const char* entry = entryName, const CLSID& progressClsid = progressClass) {
  const CComPtr<IOHConnect> connect = connection();
  if (!connect) return E_NOINTERFACE;
  SAFEARRAY* const clsid = platform::newByteArray(&progressClsid, sizeof progressClsid);
  // S_FALSE is the answer worth retrying. Any other, success or error, ends the loop at once, and
  // if the line is still not free after five seconds S_FALSE is returned.
  HRESULT result = S_FALSE;
  waitFor(
      [&] {
        result = connect->Dial(CComBSTR(entry), CComBSTR("Atlanta"), clsid);
        return result != S_FALSE;
      },
      5000);
  SafeArrayDestroy(clsid);
  return result;
}

// An end alone isn't enough: the progress object must be released too, so that no late call falls
// into the next dial. Gives the latest end, or nothing when the time runs out.
inline std::optional<Progress::End> waitForEnd(DWORD milliseconds = patience) {
  if (!waitFor([] { return !progress.ends.empty() && progress.objects == 0; }, milliseconds))
    return std::nullopt;
  return progress.ends.back();
}

}  // namespace dialtest
