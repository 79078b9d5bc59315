// Phone-book entries for clients.
#pragma once

#include "platform/com/module.h"
#include "suite/dialhub/dialing/ras_entry.h"
#include "suite/interfaces/connection_manager.h"

class CConnectoid : public CComObjectRoot<IConnectoid> {
 public:
  CConnectoid();

  HRESULT Create(BSTR entry, BSTR profile, BSTR location) override;
  HRESULT Delete() override;
  HRESULT FindByName(BSTR entry) override;
  HRESULT FindByProfile(BSTR profile) override;
  HRESULT Update(BSTR entry, BSTR profile, BSTR location) override;
  HRESULT GetDialParams(SAFEARRAY** parameters, LONG* hasPassword) override;
  HRESULT GetProperties(SAFEARRAY** properties) override;
  HRESULT SetDialParams(SAFEARRAY* parameters, LONG removePassword) override;
  HRESULT SetProperties(SAFEARRAY* properties) override;
  HRESULT Rename(BSTR oldEntry, BSTR newEntry) override;

 private:
  CRasEntry m_entry;
};
