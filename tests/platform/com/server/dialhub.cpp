// Stands in for the connection manager: a program that serves three classes and ends with its
// last object. "/RegServer" and "/UnregServer" enter it into the registry.
#include "tests/platform/com/dialhub.h"

#include "platform/com/module.h"
#include "platform/kernel/kernel.h"
#include "platform/messages/messages.h"

namespace {

class CAccessDevices : public CComObjectRoot<IEnumCMItems> {
 public:
  HRESULT Reset() override { return S_FALSE; }
  // The length is given because the data starts with a zero: three control bytes, five letters and
  // a closing zero make 9.
  HRESULT GetData(SAFEARRAY** data) override {
    *data = platform::newByteArray("\0\1\2modem\0", 9);
    return S_OK;
  }
};

class CConnectoid : public CComObjectRoot<IConnectoid> {
 public:
  HRESULT Create(BSTR entry, BSTR profile, BSTR location) override {
    texts_ = (entry ? platform::bstrText(entry) : "<none>") + "|" + platform::bstrText(profile) +
             "|" + platform::bstrText(location);
    return S_OK;
  }
  // Its name says what is to come back.
  HRESULT FindByName(BSTR entry) override {
    // Both words must be caught before the number is read: stoul would take the c of "crash" as a
    // hexadecimal digit and return 12.
    if (platform::bstrText(entry) == "throw") throw std::runtime_error("no such entry");
    if (platform::bstrText(entry) == "crash") ::_exit(3);
    // Read as unsigned, since failures such as 80004005 do not fit a signed 32-bit number; the
    // cast then gives the negative result.
    return static_cast<HRESULT>(std::stoul(platform::bstrText(entry), nullptr, 16));
  }
  HRESULT GetDialParams(SAFEARRAY** parameters, LONG* hasPassword) override {
    *parameters = platform::newByteArray(texts_.data(), texts_.size());
    *hasPassword = hasPassword_;
    return S_OK;
  }
  HRESULT SetDialParams(SAFEARRAY* parameters, LONG hasPassword) override {
    // Copied into a string of its own, because the array belongs to the caller.
    texts_ = parameters ? std::string(platform::arrayBytes(parameters)) : "<none>";
    hasPassword_ = hasPassword;
    return S_OK;
  }
  HRESULT GetStatus(BSTR* text, ULONG* seconds) override {
    *text = texts_ == "<none>" ? nullptr : platform::newBstr("Verbunden für");
    *seconds = 4'000'000'000u;
    return S_OK;
  }

 private:
  std::string texts_;
  LONG hasPassword_ = 0;
};

class COHConnect : public CComObjectRoot<IOHConnect> {
 public:
  HRESULT HangUpAll() override { return S_OK; }
  // Looks at the first name only, and 2 is the number Invoke expects back.
  HRESULT GetIDsOfNames(REFIID, LPOLESTR* names, UINT, LCID, DISPID* ids) override {
    *ids = std::u16string_view(*names) == u"Describe" ? 2 : DISPID_UNKNOWN;
    return *ids == 2 ? S_OK : DISP_E_UNKNOWNNAME;
  }
  // Describe(name, seconds) tells what it got, and complains about no time at all.
  HRESULT Invoke(DISPID id, REFIID, LCID, WORD, DISPPARAMS* parameters, VARIANT* result,
                 EXCEPINFO* exception, UINT*) override {
    if (id != 2) return DISP_E_MEMBERNOTFOUND;
    // Checked before result and exception are touched, so a call with the wrong count may pass
    // null for both.
    if (parameters->cArgs != 2) return DISP_E_BADPARAMCOUNT;
    // Arguments lie in reverse order: for "José" and -5 the number is at 0 and the name at 1,
    // which gives "José: -5".
    const LONG seconds = parameters->rgvarg[0].lVal;
    if (seconds == 0) {
      // The caller frees this text.
      exception->bstrDescription = platform::newBstr("Not connected.");
      return DISP_E_EXCEPTION;
    }
    result->vt = VT_BSTR;
    result->bstrVal = platform::newBstr(platform::bstrText(parameters->rgvarg[1].bstrVal) + ": " +
                                        std::to_string(seconds));
    return S_OK;
  }
  // Reports to the caller's own class while the caller waits for this very call.
  HRESULT Dial(BSTR connectoid, BSTR location, SAFEARRAY* progressClass) override {
    CLSID clsid{};
    const auto bytes = platform::arrayBytes(progressClass);
    // Null or a wrong size ends here, before the bytes are copied into the class id.
    if (bytes.size() != sizeof clsid) return E_INVALIDARG;
    std::memcpy(&clsid, bytes.data(), sizeof clsid);
    CComPtr<IProgress> progress;
    // This creates an object in the program that is waiting for Dial, so that program must accept
    // calls while it waits.
    const HRESULT made = CoCreateInstance(clsid, CLSCTX_LOCAL_SERVER, &progress);
    if (FAILED(made)) return made;
    progress->Update(connectoid, nullptr, -7);
    // What the caller's own object returns here is also what its call to Dial returns.
    return progress->Done(1, 0x80004005u, location, CComBSTR("QUORVANTA.HLP"), 131072, 691);
  }
};

const ClassEntry classes[] = {
    classEntry<CAccessDevices>(CLSID_AccessDevices),
    classEntry<CConnectoid>(CLSID_Connectoid),
    classEntry<COHConnect>(CLSID_OHConnect, 101),
};

}  // namespace

int WINAPI WinMain(HINSTANCE instance, HINSTANCE, LPSTR commandLine, int) {
  // Comes first, because registering and serving both work from this table.
  _Module.Init(classes, instance);
  const std::string arguments = commandLine;
  if (arguments == "/RegServer") return _Module.RegisterServer();
  if (arguments == "/UnregServer") return _Module.UnregisterServer();
  // COM starts a server with this switch. Any other command line ends the program without a class
  // being registered.
  if (arguments != "-Embedding") return 1;
  // Set before the classes are open to clients, so that the first object to come and go can
  // already end the program.
  _Module.QuitWhenUnused(GetCurrentThreadId());
  // The classes are registered suspended and opened together, so no client gets in while some are
  // still missing.
  if (FAILED(_Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER,
                                          REGCLS_MULTIPLEUSE | REGCLS_SUSPENDED)) ||
      FAILED(CoResumeClassObjects())) {
    return 2;
  }
  // The loop ends with 0 for the quit message and with -1 for an error.
  MSG message;
  while (GetMessage(&message, nullptr, 0, 0) > 0) DispatchMessage(&message);
  _Module.Term();
  return 0;
}
