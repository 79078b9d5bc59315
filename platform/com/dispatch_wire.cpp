// Calls by number to automation objects of other programs and threads. Numbers, dates, truth values
// and texts cross; whoever passes anything else gets DISP_E_TYPEMISMATCH.
#include "platform/com/wire.h"

namespace platform {
namespace {

constexpr std::uint32_t mostArguments = 64;

bool isNumber(VARTYPE type) {
  return type <= VT_DATE || type == VT_ERROR || type == VT_BOOL ||
         (type >= VT_I1 && type <= VT_UINT);
}

bool putVariant(WireWriter& target, const VARIANT& value) {
  if (value.vt == (VT_BYREF | VT_VARIANT)) return putVariant(target, *value.pvarVal);
  target.put(value.vt);
  if (value.vt == VT_BSTR) {
    WireBytes<BstrWire>::put(target, value.bstrVal);
    return true;
  }
  target.put(value.llVal);
  return isNumber(value.vt);
}

CComVariant getVariant(WireReader& source) {
  CComVariant value;
  const auto type = source.get<VARTYPE>();
  if (type == VT_BSTR) {
    value.bstrVal = WireBytes<BstrWire>::get(source);
    value.vt = type;
  } else if (const auto number = source.get<LONGLONG>(); isNumber(type)) {
    value.llVal = number;
    value.vt = type;
  }
  return value;
}

struct Call {
  DISPID id = 0;
  LCID locale = 0;
  WORD flags = 0;
  std::vector<DISPID> named;
  std::vector<CComVariant> arguments;
  bool isWhole = false;  // nobody passes more than fits; who does gets an error, not half a call

  explicit Call(WireReader& request)
      : id(request.get<DISPID>()), locale(request.get<LCID>()), flags(request.get<WORD>()) {
    const auto names = request.get<std::uint32_t>();
    for (std::uint32_t i = 0; i < names && i < mostArguments; ++i) {
      named.push_back(request.get<DISPID>());
    }
    while (!request.atEnd() && arguments.size() < mostArguments) {
      arguments.push_back(getVariant(request));
    }
    isWhole = request.ok() && request.atEnd() && names <= mostArguments;
  }
};

class DispatchProxy : public IDispatch {
 public:
  using Interface = IDispatch;
  using Server = HRESULT (*)(void* object, WireReader& request, WireWriter& results);

  explicit DispatchProxy(RemoteCaller& object) : object_(object) {}
  HRESULT QueryInterface(REFIID iid, void** object) override {
    return object_.identity().QueryInterface(iid, object);
  }
  ULONG AddRef() override { return object_.identity().AddRef(); }
  ULONG Release() override { return object_.identity().Release(); }

  // Only the first name is one of the object's; those of arguments aren't asked for.
  HRESULT GetIDsOfNames(REFIID, LPOLESTR* names, UINT count, LCID locale, DISPID* ids) override {
    if (!names || !ids || count != 1) return E_INVALIDARG;
    WireWriter request;
    WireBytes<BstrWire>::put(request.put(locale), CComBSTR(*names));
    std::string results;
    const HRESULT result = object_.call(interfaceId, 0, request.bytes(), results);
    *ids = SUCCEEDED(result) ? WireReader(results).get<DISPID>() : DISPID_UNKNOWN;
    return result;
  }

  HRESULT Invoke(DISPID id, REFIID, LCID locale, WORD flags, DISPPARAMS* parameters,
                 VARIANT* result, EXCEPINFO* exception, UINT* badArgument) override {
    WireWriter request;
    request.put(id).put(locale).put(flags).put(parameters ? parameters->cNamedArgs : 0u);
    for (UINT i = 0; parameters && i < parameters->cNamedArgs; ++i) {
      request.put(parameters->rgdispidNamedArgs[i]);
    }
    for (UINT i = 0; parameters && i < parameters->cArgs; ++i) {
      if (putVariant(request, parameters->rgvarg[i])) continue;
      if (badArgument) *badArgument = i;
      return DISP_E_TYPEMISMATCH;
    }
    std::string bytes;
    const HRESULT called = object_.call(interfaceId, 1, request.bytes(), bytes);
    WireReader results(bytes);
    const CComVariant value = getVariant(results);
    if (result) VariantCopy(result, &value);
    if (called == DISP_E_EXCEPTION && exception) {
      *exception = {};
      exception->wCode = results.get<WORD>();
      exception->scode = results.get<SCODE>();
      exception->bstrSource = WireBytes<BstrWire>::get(results);
      exception->bstrDescription = WireBytes<BstrWire>::get(results);
    }
    return called;
  }

  static HRESULT serveNames(void* object, WireReader& request, WireWriter& results) {
    const auto locale = request.get<LCID>();
    CComBSTR name;
    name.Attach(WireBytes<BstrWire>::get(request));
    if (!request.ok() || !name.m_str) return E_INVALIDARG;
    DISPID id = DISPID_UNKNOWN;
    const HRESULT result =
        static_cast<IDispatch*>(object)->GetIDsOfNames(IID_NULL, &name.m_str, 1, locale, &id);
    results.put(id);
    return result;
  }

  static HRESULT serveInvoke(void* object, WireReader& request, WireWriter& results) {
    Call call(request);
    if (!call.isWhole) return E_INVALIDARG;
    DISPPARAMS parameters{call.arguments.data(), call.named.data(),
                          static_cast<UINT>(call.arguments.size()),
                          static_cast<UINT>(call.named.size())};
    CComVariant value;
    EXCEPINFO exception{};
    const HRESULT result = static_cast<IDispatch*>(object)->Invoke(
        call.id, IID_NULL, call.locale, call.flags, &parameters, &value, &exception, nullptr);
    const bool passes = putVariant(results, value);
    CComBSTR source, description, helpFile;
    source.Attach(exception.bstrSource);
    description.Attach(exception.bstrDescription);
    helpFile.Attach(exception.bstrHelpFile);
    results.put(exception.wCode).put(exception.scode);
    WireBytes<BstrWire>::put(results, source);
    WireBytes<BstrWire>::put(results, description);
    return passes || FAILED(result) ? result : DISP_E_TYPEMISMATCH;
  }

  static constexpr Server servers[] = {&serveNames, &serveInvoke};
  static constexpr std::uint32_t methodCount = 2;

 private:
  RemoteCaller& object_;
};

const WireInterface<DispatchProxy> dispatch;

}  // namespace
}  // namespace platform
