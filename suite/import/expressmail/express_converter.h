#pragma once

#include "suite/import/shared/converter_base.h"
#include "suite/interfaces/mail_converter.h"

// The mail of Outlook Express 5. A folder goes into a mailbox file first and from there, message by
// message, into the suite's mail store.
class CExpressMailConverter : public CConverterBase<IMailConverter> {
 public:
  HRESULT EnumSources(DWORD flags, ConverterCallback callback, void* context) override;
  HRESULT Open(const char* path) override { return path ? E_INVALIDARG : S_OK; }
  HRESULT Reserved(void*) override { return E_NOTIMPL; }
  HRESULT GetInfo(ConverterInfo* info) override;
  HRESULT Reset() override { return S_OK; }

  HRESULT GetDefaultStoreFolder(char* path, int* found, int* reserved) override;
  HRESULT CheckStoreFolder(const char* folder) override;
  HRESULT GetFolderList(const char* folder, MailFolderList* list) override;
  HRESULT ImportFolder(MailFolderInfo* folder, const char* profile, int* stop, char* message,
                       void* context, ImportProgressCallback callback) override;
  HRESULT Reserved(void*, void*) override { return E_NOTIMPL; }
};
