#include "tests/suite/velt/subscriber.h"

#include "platform/com/module.h"
#include "platform/desktop/objects.h"
#include "platform/kernel/kernel.h"
#include "platform/windows/framework/framework.h"
#include "suite/basekit/registry/stored_value.h"
#include "tests/support/patience.h"

namespace {

constexpr CLSID CLSID_Progress = platform::guid("{0D2E5EA3-24BF-4C15-8F0C-7A0B0E3C9B12}");

class CProgress : public CComObjectRoot<IProgress> {
 public:
  HRESULT Update(BSTR status, BSTR errorStatus, LONG command) override {
    char flags[20];
    std::snprintf(flags, sizeof flags, "%X: ", command);
    Told::lines().push_back((command ? flags : "") + platform::bstrText(status) +
                            platform::bstrText(errorStatus));
    return Told::answer();
  }
  HRESULT Done(LONG module, LONG result, BSTR error, BSTR helpFile, LONG helpId,
               LONG rasError) override {
    char line[600];
    std::snprintf(line, sizeof line, "done %d %08X %s|%s|%d|%d", module,
                  static_cast<unsigned>(result), platform::bstrText(error).c_str(),
                  platform::bstrText(helpFile).c_str(), helpId, rasError);
    Told::lines().push_back(line);
    return S_OK;
  }
};

const ClassEntry classes[] = {classEntry<CProgress>(CLSID_Progress)};

void registerVelt() {
  CString path;
  GetModulePath(path);
  QvaPathAppend(path, "velt.dll");
  const HMODULE library = LoadLibrary(path);
  ASSERT_TRUE(library);
  const auto registration =
      reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"));
  ASSERT_EQ(registration(), S_OK);
  FreeLibrary(library);
}

void setUp() {
  registerVelt();
  _Module.Init(classes, GetModuleHandle(nullptr));
  ASSERT_EQ(_Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER, REGCLS_MULTIPLEUSE), S_OK);
  ASSERT_TRUE(CreateDirectoryPath(installFolder.c_str()));
  ASSERT_TRUE(basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir",
                                  CString(installFolder.substr(0, installFolder.size() - 1))));
}

void emptyInstallFolder() {
  CFileFind find;
  for (BOOL more = find.FindFile((installFolder + "*.*").c_str()); more;) {
    more = find.FindNextFile();
    SetFileAttributes(find.GetFilePath(), FILE_ATTRIBUTE_NORMAL);
    DeleteFile(find.GetFilePath());
  }
}

}  // namespace

std::vector<std::string>& Told::lines() {
  static std::vector<std::string> told;
  return told;
}

HRESULT& Told::answer() {
  static HRESULT given = S_OK;
  return given;
}

Subscriber::Subscriber(WORD port, const char* host) {
  static const bool ready = (setUp(), true);
  static_cast<void>(ready);
  emptyInstallFolder();
  Told::lines().clear();
  Told::answer() = S_OK;
  setDownloadLists(TRUE);
  connectTo(port, host);
}

void Subscriber::connectTo(WORD port, const char* host) {
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "AltRegServer", CString(host));
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "AltPortNumber", DWORD{port});
}

void setDownloadLists(DWORD on) {
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "DownloadLists", on);
}

void Subscriber::start(LONG action) {
  ASSERT_TRUE(profile.SerializeEx(0));
  if (!velt) CoCreateInstance(CLSID_Velt, CLSCTX_ALL, &velt);
  ASSERT_TRUE(velt);
  SAFEARRAY* const progress = platform::newByteArray(&CLSID_Progress, sizeof CLSID_Progress);
  EXPECT_EQ(velt->Start(action, progress), S_OK);
  SafeArrayDestroy(progress);
}

LONG Subscriber::finish() {
  LONG thread = 0;
  EXPECT_EQ(velt->GetThread(&thread), S_OK);
  EXPECT_EQ(MsgWaitAndDispatchSingle(HANDLE(thread), patience), WAIT_OBJECT_0);
  LONG result = -100;
  EXPECT_EQ(velt->GetResult(&result), S_OK);
  EXPECT_TRUE(profile.SerializeEx(1));
  return result;
}

LONG Subscriber::run(LONG action) {
  start(action);
  return finish();
}

std::string readFile(const std::string& path) {
  CFile file;
  if (!file.Open(path.c_str(), CFile::modeRead | CFile::shareDenyNone)) return "<none>";
  std::string bytes(file.GetLength(), '\0');
  file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
  return bytes;
}

void writeFile(const std::string& path, const std::string& bytes) {
  CFile file(path.c_str(), CFile::modeCreate | CFile::modeWrite);
  file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
}

std::string installedFiles() {
  std::set<std::string> names;
  CFileFind find;
  for (BOOL more = find.FindFile((installFolder + "*.*").c_str()); more;) {
    more = find.FindNextFile();
    if (!find.IsDots()) names.insert(find.GetFileName().GetString());
  }
  std::string list;
  for (const std::string& name : names) list += name + " ";
  return list;
}

// --- Traces ---

namespace {

constexpr UINT traceMessage = 0x5400;

LRESULT readTrace(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  if (message != traceMessage) return DefWindowProc(window, message, wParam, lParam);
  CString name;
  name.Format("_TraceSharedFile%d", static_cast<DWORD>(lParam));
  const HANDLE mapping = OpenFileMapping(FILE_MAP_READ, FALSE, name);
  const auto* line = static_cast<const char*>(MapViewOfFile(mapping, FILE_MAP_READ, 0, 0, 260));
  if (line) TraceReader::text() += std::string(line) + "\n";
  UnmapViewOfFile(line);
  CloseHandle(mapping);
  return 0;
}

}  // namespace

std::string& TraceReader::text() {
  static std::string lines;
  return lines;
}

TraceReader::TraceReader() {
  // Only programs with an application object trace.
  static CWinApp application;
  application.m_nThreadID = GetCurrentThreadId();
  WNDCLASS kind{};
  kind.lpszClassName = "TraceReader";
  kind.lpfnWndProc = readTrace;
  RegisterClass(&kind);
  InitTraceTodialhubWindow();
  window_ = CreateWindow("TraceReader", "Connection Manager", 0, 0, 0, 0, 0, nullptr, nullptr,
                         nullptr, nullptr);
}

TraceReader::~TraceReader() {
  DestroyTraceTodialhubWindow();
  DestroyWindow(window_);
}
