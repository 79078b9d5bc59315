// What converters have in common.
#pragma once

#include "platform/com/module.h"
#include "platform/kernel/kernel.h"
#include "suite/import/shared/entry_fields.h"

// Answers "not implemented" to all that a converter has no use for. `More` are interfaces that it
// has besides.
template <class... More>
class CConverterBase : public CComObjectRoot<IConverter, IConverterItems, More...> {
 public:
  HRESULT Open(const char* path) override {
    if (!path) return E_INVALIDARG;
    m_strPath = path;
    return S_OK;
  }
  HRESULT SetVersion(const char*) override { return E_NOTIMPL; }
  HRESULT Reserved(void*) override { return E_NOTIMPL; }
  HRESULT PutItem(ConverterEntry*) override { return E_NOTIMPL; }
  HRESULT Close() override { return E_NOTIMPL; }
  HRESULT Next(ConverterEntry**) override { return E_NOTIMPL; }
  HRESULT Reset() override { return E_NOTIMPL; }

 protected:
  struct Description {
    DWORD flags;
    ConverterProduct product;
    ConverterKind kind;
    const char* name;
  };
  HRESULT Describe(ConverterInfo* info, const Description& what, const char* version) const {
    if (!info) return E_INVALIDARG;
    info->flags = what.flags;
    info->product = what.product;
    info->kind = what.kind;
    lstrcpyn(info->name, what.name, sizeof info->name);
    lstrcpyn(info->version, version, sizeof info->version);
    lstrcpyn(info->path, m_strPath, sizeof info->path);
    return S_OK;
  }

  CString m_strPath;  // the data file or folder
  CEntryFields m_fields;
};

// Gives the caller a new converter that `prepare` made ready. S_FALSE: it didn't, the flags don't
// fit, or the caller has no use for it.
template <class Converter, class Prepare>
HRESULT offerConverter(DWORD flags, ConverterCallback callback, void* context, Prepare prepare) {
  CComPtr<Converter> converter = new Converter;
  ConverterInfo info{};
  info.cbSize = sizeof info;
  if (converter->GetInfo(&info) != S_OK || !(info.flags & flags) || !prepare(*converter))
    return S_FALSE;
  return callback(converter.Detach(), context) ? S_OK : S_FALSE;
}
