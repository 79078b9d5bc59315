// Calls to automation objects by number, with C++ values as arguments, and the events that they
// send back. A call that fails throws the object's own message as a COleDispatchException.
#pragma once

#include <span>
#include <type_traits>
#include <vector>

#include "platform/classlib/exception.h"
#include "platform/com/com.h"

// A failure known by its code alone. invoke throws it for errors other than DISP_E_EXCEPTION, for
// a null object and for answers that can't be converted.
class COleException : public CException {
  DECLARE_DYNAMIC(COleException)
 public:
  BOOL GetErrorMessage(LPSTR text, UINT size, UINT* helpContext = nullptr) override;
  SCODE m_sc = E_FAIL;
};
[[noreturn]] void AfxThrowOleException(SCODE code);

// A failure that the called object described itself, with its text, source and codes.
class COleDispatchException : public CException {
  DECLARE_DYNAMIC(COleDispatchException)
 public:
  BOOL GetErrorMessage(LPSTR text, UINT size, UINT* helpContext = nullptr) override;
  WORD m_wCode = 0;
  CString m_strDescription;
  CString m_strSource;
  SCODE m_scError = S_OK;
};

namespace platform {

// One argument of a call. It keeps what it made: texts are freed, objects are only lent.
template <class Value>
CComVariant argumentOf(const Value& value) {
  CComVariant made;
  // Tested before the integers, since bool is one of them and would otherwise be passed as a
  // number. A BOOL is an int and does go as a LONG.
  if constexpr (std::is_same_v<Value, bool>) {
    made = CComVariant(value);
  } else if constexpr (std::is_floating_point_v<Value>) {
    made.vt = VT_R8;
    made.dblVal = value;
  } else if constexpr (std::is_integral_v<Value> || std::is_enum_v<Value>) {
    // Integers of all widths go as a LONG, so the value has to fit in 32 bits.
    made = CComVariant(static_cast<LONG>(value));
  } else if constexpr (std::is_convertible_v<Value, VARIANT*>) {
    // Just the address is passed; the caller's VARIANT must exist until the call is over, and the
    // object may write to it.
    made.vt = VT_BYREF | VT_VARIANT;
    made.pvarVal = value;
  } else if constexpr (std::is_convertible_v<Value, const VARIANT&>) {
    made = CComVariant(static_cast<const VARIANT&>(value));
  } else if constexpr (std::is_convertible_v<Value, IDispatch*>) {
    made = CComVariant(static_cast<IDispatch*>(value));
  } else if constexpr (std::is_convertible_v<Value, BSTR>) {
    made.vt = VT_BSTR;
    // Copied by length, so null characters inside the text survive. The variant owns the copy.
    made.bstrVal = SysAllocStringLen(value, SysStringLen(value));
  } else {
    // What is left must convert to LPCSTR, or the code doesn't compile.
    made = CComVariant(static_cast<LPCSTR>(value));
  }
  return made;
}

// Results go to `result` as C++ code keeps them: VT_BOOL a BOOL, VT_BSTR a CString, VT_I4 a LONG,
// VT_DISPATCH an object that the caller releases, VT_VARIANT a VARIANT.
void invoke(IDispatch* object, DISPID id, WORD flags, VARTYPE type, void* result,
            std::span<CComVariant> arguments);

// A truth value that an event's handler may write as a BOOL.
class WrittenBool {
 public:
  // Reads the event's 16-bit truth value into a BOOL that the handler can point to.
  explicit WrittenBool(VARIANT& argument)
      : argument_(argument), value_(isTruth() && *argument.pboolVal != VARIANT_FALSE) {}
  // A copy would write to the event's argument a second time when destroyed.
  WrittenBool(const WrittenBool&) = delete;
  WrittenBool& operator=(const WrittenBool&) = delete;
  // Runs after the handler has returned and hands back its decision as VARIANT_TRUE or
  // VARIANT_FALSE.
  ~WrittenBool() {
    if (isTruth()) *argument_.pboolVal = value_ ? VARIANT_TRUE : VARIANT_FALSE;
  }
  // An argument of another type is passed as the raw pointer that it holds.
  operator BOOL*() { return isTruth() ? &value_ : static_cast<BOOL*>(argument_.byref); }

 private:
  bool isTruth() const { return argument_.vt == (VT_BYREF | VT_BOOL) && argument_.pboolVal; }
  VARIANT& argument_;
  BOOL value_;
};

// What an event's handler takes, from the event's arguments.
template <class Value>
auto eventValue(VARIANT& argument) {
  if constexpr (std::is_same_v<Value, VARIANT*>) {
    // Without a referenced VARIANT the handler gets the argument itself.
    return argument.vt == (VT_BYREF | VT_VARIANT) ? argument.pvarVal : &argument;
  } else if constexpr (std::is_same_v<Value, CString> || std::is_same_v<Value, LPCSTR>) {
    // A CString also for LPCSTR: the temporary lives until the handler returns, so the pointer
    // stays valid during the call. Arguments that aren't text become empty.
    return CString(bstrText(argument.vt == VT_BSTR ? argument.bstrVal : nullptr));
  } else if constexpr (std::is_same_v<Value, IDispatch*>) {
    return argument.vt == VT_DISPATCH ? argument.pdispVal : nullptr;
  } else if constexpr (std::is_same_v<Value, BOOL*>) {
    // Built directly in the handler's argument list, which is why a class that can't be copied may
    // be returned.
    return WrittenBool(argument);
  } else if constexpr (std::is_same_v<Value, IDispatch**>) {
    return argument.vt == (VT_BYREF | VT_DISPATCH) ? argument.ppdispVal : nullptr;
  } else if constexpr (std::is_pointer_v<Value>) {
    return static_cast<Value>(argument.byref);
  } else {
    VARIANT number;
    VariantChangeType(&number, &argument, 0, VT_I4);
    return static_cast<Value>(number.lVal);
  }
}

// Places counts the parameters from 0. With three of them, place 0 takes arguments[2] and place 2
// takes arguments[0].
template <class Target, class Result, class Class, class... Values, std::size_t... Places>
void callEvent(Target* target, Result (Class::*member)(Values...),
               [[maybe_unused]] std::span<VARIANT> arguments, std::index_sequence<Places...>) {
  // The last argument comes first.
  (target->*member)(
      eventValue<std::remove_cvref_t<Values>>(arguments[sizeof...(Values) - 1 - Places])...);
}
template <class Target, class Result, class Class, class... Values>
BOOL handleEvent(Target* target, Result (Class::*member)(Values...), const DISPPARAMS& given) {
  // Too few arguments: the handler isn't called, and FALSE says so.
  if (given.cArgs < sizeof...(Values)) return FALSE;
  callEvent(target, member, std::span(given.rgvarg, given.cArgs),
            std::index_sequence_for<Values...>());
  return TRUE;
}

}  // namespace platform

// Holds an automation object and calls its members by number. Wrapper classes can build on
// InvokeHelper, GetProperty and SetProperty, which all end in platform::invoke and so throw on
// failure, even when no object is held.
class COleDispatchDriver {
 public:
  COleDispatchDriver() = default;
  // With release FALSE the object is only borrowed, and the destructor leaves its reference count
  // alone.
  explicit COleDispatchDriver(IDispatch* object, BOOL release = TRUE)
      : m_lpDispatch(object), m_bAutoRelease(release) {}
  ~COleDispatchDriver() { ReleaseDispatch(); }
  COleDispatchDriver(const COleDispatchDriver&) = delete;
  COleDispatchDriver& operator=(const COleDispatchDriver&) = delete;

  BOOL CreateDispatch(REFCLSID classId);
  BOOL CreateDispatch(LPCSTR programId);
  // The reference goes to the caller, and the destructor no longer releases it.
  IDispatch* DetachDispatch() { return std::exchange(m_lpDispatch, nullptr); }
  void ReleaseDispatch() {
    // The member is null before Release runs, so a second call finds nothing to release.
    IDispatch* const object = DetachDispatch();
    if (object && m_bAutoRelease) object->Release();
  }
  operator IDispatch*() const { return m_lpDispatch; }

  template <class... Values>
  void InvokeHelper(DISPID id, WORD flags, VARTYPE type, void* result, const Values&... values) {
    // Owns the converted arguments, so texts made for the call are freed after it, also when it
    // throws.
    std::vector<CComVariant> arguments{platform::argumentOf(values)...};
    platform::invoke(m_lpDispatch, id, flags, type, result, arguments);
  }
  void GetProperty(DISPID id, VARTYPE type, void* result) const {
    platform::invoke(m_lpDispatch, id, DISPATCH_PROPERTYGET, type, result, {});
  }
  template <class Value>
  void SetProperty(DISPID id, const Value& value) {
    // VT_EMPTY means that no answer is asked for.
    InvokeHelper(id, DISPATCH_PROPERTYPUT, VT_EMPTY, nullptr, value);
  }

  IDispatch* m_lpDispatch = nullptr;
  BOOL m_bAutoRelease = TRUE;
};

// Which member takes which event of which control. Its parameters say what it wants from the
// event's arguments.
struct AFX_EVENTSINKMAP_ENTRY {
  UINT nCtrlID;
  DISPID dispid;
  // Made by ON_EVENT, which puts a lambda here that knows the member's parameter types.
  BOOL (*pfn)(class CCmdTarget* target, const DISPPARAMS& arguments);  // null ends the list
};
struct AFX_EVENTSINKMAP {
  // A function instead of a pointer to the map, so the base's map is built when first asked for.
  const AFX_EVENTSINKMAP* (*pfnGetBaseMap)();
  const AFX_EVENTSINKMAP_ENTRY* lpEntries;
};

// Leaves the class in its protected part, so what follows needs its own access label.
#define DECLARE_EVENTSINK_MAP()                         \
 protected:                                             \
  static const AFX_EVENTSINKMAP* GetThisEventSinkMap(); \
  const AFX_EVENTSINKMAP* GetEventSinkMap() const override;
// Opens the function and the list of entries; END_EVENTSINK_MAP must follow to close both.
#define BEGIN_EVENTSINK_MAP(theClass, baseClass)                                              \
  const AFX_EVENTSINKMAP* theClass::GetEventSinkMap() const { return GetThisEventSinkMap(); } \
  const AFX_EVENTSINKMAP* theClass::GetThisEventSinkMap() {                                   \
    using ThisClass [[maybe_unused]] = theClass;                                              \
    using BaseOfMap = baseClass;                                                              \
    static const AFX_EVENTSINKMAP_ENTRY entries[] = {
// The cast to ThisClass isn't checked, so the target must be an object of the class named in
// BEGIN_EVENTSINK_MAP. The theClass given here isn't used.
#define ON_EVENT(theClass, id, event, member)                                          \
  {static_cast<UINT>(id), static_cast<DISPID>(event),                                  \
   [](CCmdTarget* target, const DISPPARAMS& arguments) -> BOOL {                       \
     return platform::handleEvent(static_cast<ThisClass*>(target), member, arguments); \
   }},
// Adds the entry with a null pfn that ends the list, then links the map to the base class's.
#define END_EVENTSINK_MAP()                                                       \
  { 0, 0, nullptr }                                                               \
  }                                                                               \
  ;                                                                               \
  static const AFX_EVENTSINKMAP map = {&BaseOfMap::GetThisEventSinkMap, entries}; \
  return &map;                                                                    \
  }
