#include "suite/import/mailintake/mail_converters.h"

#include "suite/basekit/registry/stored_value.h"

CComPtr<IMailConverter> CMailConverterEntry::Create() const {
  CComPtr<IMailConverter> converter;
  CoCreateInstance(clsid, CLSCTX_INPROC_SERVER, &converter);
  return converter;
}

CMailConverterList FindMailConverters() {
  CMailConverterList found;
  CRegistry classes;
  if (!basekit::openKey(classes, HKEY_LOCAL_MACHINE,
                        CString(basekit::versionKey) + "\\Convert\\Mail",
                        CRegistry::permissionRead))
    return found;
  CString name, className;
  for (DWORD i = 0; classes.EnumerateKeys(i, name, className); ++i) {
    auto entry = std::make_unique<CMailConverterEntry>();
    CComPtr<IConverter> converter;
    entry->info.cbSize = sizeof entry->info;
    if (SUCCEEDED(CLSIDFromString(name.GetString(), &entry->clsid)) &&
        SUCCEEDED(CoCreateInstance(entry->clsid, CLSCTX_INPROC_SERVER, &converter)) &&
        SUCCEEDED(converter->GetInfo(&entry->info)))
      found.push_back(std::move(entry));
  }
  return found;
}
