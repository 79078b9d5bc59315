// The connection manager's interfaces as its clients and its test double see them.
#pragma once

#include "platform/com/wire.h"

// A test double may answer Reset with S_FALSE, which is a success, so callers should not take
// everything but S_OK for a failure.
struct IEnumCMItems : IDispatch {
  static constexpr IID interfaceId = platform::guid("{545BF47D-5A12-11D3-A51A-00105AC69471}");
  virtual HRESULT Reset() = 0;
  // The array that comes back belongs to the caller, who destroys it.
  virtual HRESULT GetData(SAFEARRAY** data) = 0;
};

struct IConnectoid : IDispatch {
  static constexpr IID interfaceId = platform::guid("{545BF47F-5A12-11D3-A51A-00105AC69471}");
  // A null entry is allowed and is not the same as an empty one.
  virtual HRESULT Create(BSTR entry, BSTR profile, BSTR location) = 0;
  // With the test double the entry is a hexadecimal number that comes back as the result, or one
  // of the words "throw" and "crash".
  virtual HRESULT FindByName(BSTR entry) = 0;
  virtual HRESULT GetDialParams(SAFEARRAY** parameters, LONG* hasPassword) = 0;
  // The array stays the caller's. Null is allowed and makes the test double return a null text
  // from GetStatus.
  virtual HRESULT SetDialParams(SAFEARRAY* parameters, LONG hasPassword) = 0;
  // Text may come back null together with S_OK; otherwise the caller frees it.
  virtual HRESULT GetStatus(BSTR* text, ULONG* seconds) = 0;
};

// The test double also knows "Describe", which is not declared here: it is reached by name through
// GetIDsOfNames and Invoke.
struct IOHConnect : IDispatch {
  static constexpr IID interfaceId = platform::guid("{545BF481-5A12-11D3-A51A-00105AC69471}");
  virtual HRESULT HangUpAll() = 0;
  // The array holds the bare bytes of a class id, not an object. The server creates that class
  // itself and refuses an array of any other size.
  virtual HRESULT Dial(BSTR connectoid, BSTR location, SAFEARRAY* progressClass) = 0;
};

// Here the roles are swapped: the client implements this interface and the server calls it.
struct IProgress : IDispatch {
  static constexpr IID interfaceId = platform::guid("{57E6D6AD-BF84-11D2-A51A-00105AC69471}");
  virtual HRESULT Update(BSTR status, BSTR errorStatus, LONG command) = 0;
  // The test double returns this result from Dial, so it reaches the client that started the call.
  virtual HRESULT Done(LONG module, ULONG result, BSTR error, BSTR helpFile, LONG helpId,
                       LONG rasError) = 0;
};

inline constexpr CLSID CLSID_AccessDevices =
    platform::guid("{545BF47A-5A12-11D3-A51A-00105AC69471}");
// Close to the id of the interface but not equal to it: the class has 545BF480, the interface
// 545BF47F.
inline constexpr CLSID CLSID_Connectoid = platform::guid("{545BF480-5A12-11D3-A51A-00105AC69471}");
inline constexpr CLSID CLSID_OHConnect = platform::guid("{545BF482-5A12-11D3-A51A-00105AC69471}");

// Stands in for the object on the client's side. A new method has to be added in three places: in
// the interface, in the list of the base class and as an override that forwards to call with the
// same method pointer.
class EnumCMItemsProxy
    : public platform::Proxy<IEnumCMItems, &IEnumCMItems::Reset, &IEnumCMItems::GetData> {
 public:
  using Proxy::Proxy;
  HRESULT Reset() override { return call<&IEnumCMItems::Reset>(); }
  HRESULT GetData(SAFEARRAY** data) override { return call<&IEnumCMItems::GetData>(data); }
};

class ConnectoidProxy
    : public platform::Proxy<IConnectoid, &IConnectoid::Create, &IConnectoid::FindByName,
                             &IConnectoid::GetDialParams, &IConnectoid::SetDialParams,
                             &IConnectoid::GetStatus> {
 public:
  using Proxy::Proxy;
  HRESULT Create(BSTR entry, BSTR profile, BSTR location) override {
    return call<&IConnectoid::Create>(entry, profile, location);
  }
  HRESULT FindByName(BSTR entry) override { return call<&IConnectoid::FindByName>(entry); }
  // Out parameters are passed on as pointers, so the caller's variables are what the call fills.
  HRESULT GetDialParams(SAFEARRAY** parameters, LONG* hasPassword) override {
    return call<&IConnectoid::GetDialParams>(parameters, hasPassword);
  }
  HRESULT SetDialParams(SAFEARRAY* parameters, LONG hasPassword) override {
    return call<&IConnectoid::SetDialParams>(parameters, hasPassword);
  }
  HRESULT GetStatus(BSTR* text, ULONG* seconds) override {
    return call<&IConnectoid::GetStatus>(text, seconds);
  }
};

class OHConnectProxy
    : public platform::Proxy<IOHConnect, &IOHConnect::HangUpAll, &IOHConnect::Dial> {
 public:
  using Proxy::Proxy;
  HRESULT HangUpAll() override { return call<&IOHConnect::HangUpAll>(); }
  HRESULT Dial(BSTR connectoid, BSTR location, SAFEARRAY* progressClass) override {
    return call<&IOHConnect::Dial>(connectoid, location, progressClass);
  }
};

// Used by the server, which is the client of this interface.
class ProgressProxy : public platform::Proxy<IProgress, &IProgress::Update, &IProgress::Done> {
 public:
  using Proxy::Proxy;
  HRESULT Update(BSTR status, BSTR errorStatus, LONG command) override {
    return call<&IProgress::Update>(status, errorStatus, command);
  }
  HRESULT Done(LONG module, ULONG result, BSTR error, BSTR helpFile, LONG helpId,
               LONG rasError) override {
    return call<&IProgress::Done>(module, result, error, helpFile, helpId, rasError);
  }
};

// Nothing names these objects later; they are there for what their construction does, so including
// the header is enough. As they are static, each source file that includes it has its own set.
static const platform::WireInterface<EnumCMItemsProxy> enumCMItemsWire;
static const platform::WireInterface<ConnectoidProxy> connectoidWire;
static const platform::WireInterface<OHConnectProxy> ohConnectWire;
static const platform::WireInterface<ProgressProxy> progressWire;
