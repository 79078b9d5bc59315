// Interfaces that may be called from another program or thread. A module describes one in a few
// lines, in the program that calls as well as in the one that serves:
//
//   class ProgressProxy
//       : public platform::Proxy<IProgress, &IProgress::Update, &IProgress::Done> {
//    public:
//     using Proxy::Proxy;
//     HRESULT Update(BSTR status, BSTR error, LONG command) override {
//       return call<&IProgress::Update>(status, error, command);
//     }
//     …
//   };
//   static const platform::WireInterface<ProgressProxy> wire;
//
// Methods travel by their place in the list. Their parameters may be 32-bit numbers, BSTR and
// SAFEARRAY* of bytes (both may be null) going in, and LONG*, DWORD*, BSTR* and SAFEARRAY**
// coming out; the caller frees what comes out. Results cross unchanged.
#pragma once

#include <tuple>
#include <type_traits>

#include "platform/com/com.h"
#include "platform/desktop/wire.h"

namespace platform {

// This program's end of an object that lives elsewhere.
class RemoteCaller {
 public:
  virtual IUnknown& identity() = 0;
  virtual HRESULT call(REFIID iid, std::uint32_t method, std::string_view arguments,
                       std::string& results) = 0;

 protected:
  ~RemoteCaller() = default;
};

// --- One parameter: how the caller sends and gets it, and what the server holds for the call ---
template <class Parameter>
struct WireParameter;

template <class Number>
requires(std::is_arithmetic_v<Number> && sizeof(Number) <= 4) struct WireParameter<Number> {
  static void send(WireWriter& request, Number value) { request.put(value); }
  static void receive(WireReader&, Number) {}

  explicit WireParameter(WireReader& request) : value_(request.get<Number>()) {}
  Number value() { return value_; }
  void answer(WireWriter&) {}

 private:
  Number value_;
};

template <class Number>
requires(std::is_arithmetic_v<Number> && sizeof(Number) <= 4) struct WireParameter<Number*> {
  static void send(WireWriter&, Number*) {}
  static void receive(WireReader& results, Number* target) {
    const auto number = results.get<Number>();
    if (target) *target = number;
  }

  explicit WireParameter(WireReader&) {}
  Number* value() { return &value_; }
  void answer(WireWriter& results) { results.put(value_); }

 private:
  Number value_{};
};

// Texts and arrays: counted bytes, and a mark for null.
struct BstrWire {
  using Value = BSTR;
  static std::string_view bytes(BSTR text) {
    return {reinterpret_cast<const char*>(text), SysStringByteLen(text)};
  }
  static BSTR make(std::string_view bytes) {
    return SysAllocStringByteLen(bytes.data(), static_cast<UINT>(bytes.size()));
  }
  static void free(BSTR text) { SysFreeString(text); }
};
struct ArrayWire {
  using Value = SAFEARRAY*;
  static std::string_view bytes(SAFEARRAY* array) { return arrayBytes(array); }
  static SAFEARRAY* make(std::string_view bytes) {
    return newByteArray(bytes.data(), bytes.size());
  }
  static void free(SAFEARRAY* array) { SafeArrayDestroy(array); }
};

template <class Wire>
class WireBytes {
 public:
  using Value = typename Wire::Value;
  static void put(WireWriter& target, Value value) {
    target.put(static_cast<std::uint8_t>(value != nullptr));
    if (value) target.put(Wire::bytes(value));
  }
  static Value get(WireReader& source) {
    return source.get<std::uint8_t>() ? Wire::make(source.getText()) : nullptr;
  }

  WireBytes() = default;
  explicit WireBytes(WireReader& source) : value_(get(source)) {}
  WireBytes(WireBytes&& other) noexcept : value_(std::exchange(other.value_, nullptr)) {}
  WireBytes& operator=(WireBytes&&) = delete;
  ~WireBytes() {
    if (value_) Wire::free(value_);
  }

 protected:
  Value value_ = nullptr;
};

template <class Wire>
struct WireInput : WireBytes<Wire> {
  using typename WireBytes<Wire>::Value;
  static void send(WireWriter& request, Value value) { WireBytes<Wire>::put(request, value); }
  static void receive(WireReader&, Value) {}
  using WireBytes<Wire>::WireBytes;
  Value value() { return this->value_; }
  void answer(WireWriter&) {}
};

template <class Wire>
struct WireOutput : WireBytes<Wire> {
  using typename WireBytes<Wire>::Value;
  static void send(WireWriter&, Value*) {}
  static void receive(WireReader& results, Value* target) {
    const Value value = WireBytes<Wire>::get(results);
    if (target) {
      *target = value;
    } else if (value) {
      Wire::free(value);
    }
  }
  explicit WireOutput(WireReader&) {}
  Value* value() { return &this->value_; }
  void answer(WireWriter& results) { WireBytes<Wire>::put(results, this->value_); }
};

template <>
struct WireParameter<BSTR> : WireInput<BstrWire> {
  using WireInput::WireInput;
};
template <>
struct WireParameter<BSTR*> : WireOutput<BstrWire> {
  using WireOutput::WireOutput;
};
template <>
struct WireParameter<SAFEARRAY*> : WireInput<ArrayWire> {
  using WireInput::WireInput;
};
template <>
struct WireParameter<SAFEARRAY**> : WireOutput<ArrayWire> {
  using WireOutput::WireOutput;
};

// --- One method, on both sides ---
template <auto Method>
struct WireMethod;

template <class Interface, class... Parameters, HRESULT (Interface::*Method)(Parameters...)>
struct WireMethod<Method> {
  static HRESULT call(RemoteCaller& object, REFIID iid, std::uint32_t number,
                      Parameters... parameters) {
    WireWriter request;
    (WireParameter<Parameters>::send(request, parameters), ...);
    std::string results;
    const HRESULT result = object.call(iid, number, request.bytes(), results);
    WireReader reader(results);  // empty when the call failed: everything comes out as nothing
    (WireParameter<Parameters>::receive(reader, parameters), ...);
    return result;
  }
  static HRESULT serve(void* object, WireReader& request, WireWriter& results) {
    std::tuple<WireParameter<Parameters>...> held{WireParameter<Parameters>(request)...};
    if (!request.ok()) return E_INVALIDARG;
    return std::apply(
        [&](auto&... parameter) {
          const HRESULT result = (static_cast<Interface*>(object)->*Method)(parameter.value()...);
          (parameter.answer(results), ...);
          return result;
        },
        held);
  }
};

template <class InterfaceType, auto... Methods>
class Proxy : public InterfaceType {
 public:
  using Interface = InterfaceType;
  using Server = HRESULT (*)(void* object, WireReader& request, WireWriter& results);
  // The closing null keeps an interface without methods of its own possible.
  static constexpr Server servers[] = {&WireMethod<Methods>::serve..., nullptr};
  static constexpr std::uint32_t methodCount = sizeof...(Methods);

  explicit Proxy(RemoteCaller& object) : object_(object) {}
  HRESULT QueryInterface(REFIID iid, void** object) override {
    return object_.identity().QueryInterface(iid, object);
  }
  ULONG AddRef() override { return object_.identity().AddRef(); }
  ULONG Release() override { return object_.identity().Release(); }

 protected:
  template <auto Method, class... Arguments>
  HRESULT call(Arguments... arguments) {
    constexpr std::uint32_t number = numberOf<Method>();
    static_assert(number < methodCount, "the method isn't in the list");
    return WireMethod<Method>::call(object_, Interface::interfaceId, number, arguments...);
  }

 private:
  template <auto Method>
  static constexpr std::uint32_t numberOf() {
    std::uint32_t number = 0;
    static_cast<void>(
        ((std::is_same_v<WireMethod<Method>, WireMethod<Methods>> || (++number, false)) || ...));
    return number;
  }
  RemoteCaller& object_;
};

// --- The table of described interfaces ---
struct InterfaceDescription {
  IID iid;
  // Both pointers are to the interface itself.
  std::unique_ptr<IUnknown> (*makeProxy)(RemoteCaller& object, void*& pointer);
  HRESULT (*serve)(void* pointer, std::uint32_t method, WireReader& request, WireWriter& results);
};
void describeInterface(const InterfaceDescription* description);
void forgetInterface(const InterfaceDescription* description);

template <class ProxyClass>
class WireInterface {
 public:
  WireInterface() { describeInterface(&description_); }
  ~WireInterface() { forgetInterface(&description_); }
  WireInterface(const WireInterface&) = delete;
  WireInterface& operator=(const WireInterface&) = delete;

 private:
  using Interface = typename ProxyClass::Interface;
  static std::unique_ptr<IUnknown> makeProxy(RemoteCaller& object, void*& pointer) {
    auto proxy = std::make_unique<ProxyClass>(object);
    pointer = static_cast<Interface*>(proxy.get());
    return proxy;
  }
  static HRESULT serve(void* pointer, std::uint32_t method, WireReader& request,
                       WireWriter& results) {
    if (method >= ProxyClass::methodCount) return E_NOTIMPL;
    return ProxyClass::servers[method](pointer, request, results);
  }
  const InterfaceDescription description_{Interface::interfaceId, &makeProxy, &serve};
};

}  // namespace platform
