// The object through which a program learns how a dial or a registration transaction is going. The
// program registers it itself; the connection manager and the registration client create it there.
#pragma once

#include "platform/com/wire.h"

struct IProgress : IDispatch {
  static constexpr IID interfaceId = platform::guid("{57E6D6AD-BF84-11D2-A51A-00105AC69471}");
  // The command holds ProgressCommand bits. The answer to a question: S_OK is yes or OK.
  virtual HRESULT Update(BSTR status, BSTR errorStatus, LONG command) = 0;
  // Once, at the end.
  virtual HRESULT Done(LONG module, LONG result, BSTR error, BSTR helpFile, LONG helpId,
                       LONG rasError) = 0;
};

enum ProgressCommand : DWORD {
  progressMessage = 0x2,  // `status` is to be shown
  progressYesNo = 0x4,    // … as a question
  progressOkCancel = 0x8,
  progressFailure = 0x20,
  // What the registration server refused
  progressAccountUnknown = 0x100000,
  progressCreditCard = 0x200000,
  progressUserName = 0x400000,
  progressMailboxAccount = 0x800000,
  progressCityStateZip = 0x1000000,
  progressReferral = 0x2000000,
  progressPhoneNumber = 0x4000000,
  progressBankAccount = 0x8000000,
};

enum ProgressModule : LONG { progressConnectionManager = 1, progressRegistrationClient = 2 };

class ProgressProxy : public platform::Proxy<IProgress, &IProgress::Update, &IProgress::Done> {
 public:
  using Proxy::Proxy;
  HRESULT Update(BSTR status, BSTR errorStatus, LONG command) override {
    return call<&IProgress::Update>(status, errorStatus, command);
  }
  HRESULT Done(LONG module, LONG result, BSTR error, BSTR helpFile, LONG helpId,
               LONG rasError) override {
    return call<&IProgress::Done>(module, result, error, helpFile, helpId, rasError);
  }
};
static const platform::WireInterface<ProgressProxy> progressWire;
