// Dialing for clients.
#pragma once

#include "platform/com/module.h"
#include "suite/interfaces/connection_manager.h"

class COHConnect : public CComObjectRoot<IOHConnect> {
 public:
  COHConnect();

  HRESULT HangUpAll() override;
  HRESULT Dial(BSTR connectoid, BSTR location, SAFEARRAY* progressClass) override;
  HRESULT DialRegServer(SAFEARRAY* progressClass) override;
  HRESULT HangUp(BSTR connectoid) override;
  HRESULT IsRasConnectionValid() override;
};
