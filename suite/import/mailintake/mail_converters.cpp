#include "suite/import/mailintake/mail_converters.h"

#include "suite/basekit/registry/subkeys.h"

CComPtr<IMailConverter> CMailConverterEntry::Create() const {
  CComPtr<IMailConverter> converter;
  CoCreateInstance(clsid, CLSCTX_INPROC_SERVER, &converter);
  return converter;
}

bool isMailThere() {
  return std::ranges::any_of(findMailConverters(), [](const auto& entry) {
    const CComPtr<IMailConverter> converter = entry->Create();
    char folder[MAX_PATH] = "";
    int found = 0, unused = 0;
    return converter && converter->GetDefaultStoreFolder(folder, &found, &unused) == S_OK &&
           converter->CheckStoreFolder(folder) == S_OK;
  });
}

CMailConverterList findMailConverters() {
  CMailConverterList found;
  const CString classesKey = CString(basekit::versionKey) + "\\Convert\\Mail";
  for (const CString& name : basekit::subkeysOf(HKEY_LOCAL_MACHINE, classesKey)) {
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
