// Owners of COM objects and values for the length of a scope.
#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "platform/com/automation.h"

// Ties COM references, BSTRs and VARIANTs to a scope: each owner gives back what it holds in its
// destructor. Copies take a reference or a text of their own, while moving a CComPtr or CComBSTR,
// like Attach and Detach, passes ownership on without one. Taking the address of a CComPtr or
// CComBSTR empties it first, so that an out parameter doesn't overwrite something still owned;
// don't use & merely to look at the value.
HRESULT CoCreateInstance(REFCLSID clsid, IUnknown* outer, DWORD context, REFIID iid, void** object);

template <class Interface>
class CComPtr {
 public:
  CComPtr() = default;
  CComPtr(std::nullptr_t) {}
  // Adds a reference of its own; a pointer that already carries one for the caller belongs in
  // Attach, or it is never given back.
  CComPtr(Interface* object) : p(object) {
    if (p) p->AddRef();
  }
  CComPtr(const CComPtr& other) : CComPtr(other.p) {}
  CComPtr(CComPtr&& other) noexcept : p(std::exchange(other.p, nullptr)) {}
  // Taken by value: the parameter leaves with the old pointer and releases it, which also makes
  // assignment to itself harmless.
  CComPtr& operator=(CComPtr other) noexcept {
    std::swap(p, other.p);
    return *this;
  }
  ~CComPtr() { Release(); }

  void Release() {
    // p is cleared first, so code that runs during the release and comes back here finds null.
    if (Interface* old = std::exchange(p, nullptr)) old->Release();
  }
  void Attach(Interface* object) {
    Release();
    p = object;
  }
  Interface* Detach() { return std::exchange(p, nullptr); }
  HRESULT CoCreateInstance(REFCLSID clsid, IUnknown* outer = nullptr, DWORD context = 7) {
    Release();
    return ::CoCreateInstance(clsid, outer, context, Interface::interfaceId,
                              reinterpret_cast<void**>(&p));
  }
  template <class Other>
  HRESULT QueryInterface(Other** other) const {
    // Needs a held object; there is no check for null.
    return p->QueryInterface(Other::interfaceId, reinterpret_cast<void**>(other));
  }
  // For out parameters: what was held is released first.
  Interface** operator&() {
    Release();
    return &p;
  }
  Interface* operator->() const { return p; }
  operator Interface*() const { return p; }

  Interface* p = nullptr;
};

// Takes any object and holds its interface of this kind, or nothing.
template <class Interface>
class CComQIPtr : public CComPtr<Interface> {
 public:
  CComQIPtr() = default;
  CComQIPtr(IUnknown* object) {
    // QueryInterface has already added the reference, so p is filled directly, without the AddRef
    // of the base's constructor.
    if (object) object->QueryInterface(Interface::interfaceId, reinterpret_cast<void**>(&this->p));
  }
};

class CComBSTR {
 public:
  CComBSTR() = default;
  CComBSTR(LPCSTR text) : m_str(text ? platform::newBstr(text) : nullptr) {}
  CComBSTR(std::string_view text) : m_str(platform::newBstr(text)) {}
  CComBSTR(LPCOLESTR text) : m_str(SysAllocString(text)) {}
  CComBSTR(const CComBSTR& other) : m_str(other.Copy()) {}
  CComBSTR(CComBSTR&& other) noexcept : m_str(std::exchange(other.m_str, nullptr)) {}
  CComBSTR& operator=(CComBSTR other) noexcept {
    std::swap(m_str, other.m_str);
    return *this;
  }
  ~CComBSTR() { SysFreeString(m_str); }

  UINT Length() const { return SysStringLen(m_str); }
  // Copied by length, so zeros inside the text survive; null stays null.
  BSTR Copy() const { return m_str ? SysAllocStringLen(m_str, Length()) : nullptr; }
  // Takes over the text without a copy; the caller must not free it afterwards.
  void Attach(BSTR text) {
    SysFreeString(m_str);
    m_str = text;
  }
  BSTR Detach() { return std::exchange(m_str, nullptr); }
  void Empty() { Attach(nullptr); }
  std::string text() const { return platform::bstrText(m_str); }
  BSTR* operator&() {
    Empty();
    return &m_str;
  }
  operator BSTR() const { return m_str; }

  BSTR m_str = nullptr;
};

class CComVariant : public VARIANT {
 public:
  CComVariant() = default;
  CComVariant(LONG number) {
    vt = VT_I4;
    lVal = number;
  }
  // Explicit, because otherwise any pointer without a constructor of its own would silently become
  // a VT_BOOL.
  explicit CComVariant(bool value) {
    vt = VT_BOOL;
    boolVal = value ? VARIANT_TRUE : VARIANT_FALSE;
  }
  CComVariant(LPCSTR text) {
    vt = VT_BSTR;
    // A null text is stored like an empty one.
    bstrVal = platform::newBstr(text ? text : "");
  }
  CComVariant(IDispatch* object) {
    vt = VT_DISPATCH;
    pdispVal = object;
    if (object) object->AddRef();
  }
  CComVariant(const VARIANT& other) { VariantCopy(this, &other); }
  CComVariant(const CComVariant& other) : VARIANT() { VariantCopy(this, &other); }
  CComVariant& operator=(const CComVariant& other) {
    VariantCopy(this, &other);
    return *this;
  }
  ~CComVariant() { VariantClear(this); }
  HRESULT Clear() { return VariantClear(this); }
  HRESULT ChangeType(VARTYPE type, const VARIANT* source = nullptr) {
    // Without a source the value is converted in place.
    return VariantChangeType(this, source ? source : this, 0, type);
  }
};
