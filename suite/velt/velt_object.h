// The registration client, which other programs create as Velt.Velt: brings an account's data to
// the provider's registration server and back.
#pragma once

#include "platform/com/module.h"
#include "suite/interfaces/registration_client.h"
#include "suite/velt/transaction_threads.h"

// One transaction at a time; a new one ends the one before.
class CVelt : public CComObjectRoot<IVelt> {
 public:
  HRESULT Stop() override;
  HRESULT Start(LONG action, SAFEARRAY* progressClass) override;
  HRESULT GetThread(LONG* thread) override;
  HRESULT GetResult(LONG* result) override;

 private:
  std::unique_ptr<CTransactionThreads> m_threads;
};
