// The helper: opens the suite's web and mail addresses in programs of other firms. This is how
// other programs use it while it runs for them.
#pragma once

#include "platform/com/module.h"
#include "platform/com/wire.h"
#include "suite/skinframe/dialogs/dialog.h"

struct IQvahelper : IDispatch {
  static constexpr IID interfaceId = platform::guid("{62025764-E692-11D2-9B44-0060089F7CC9}");
  virtual HRESULT Initialize(BSTR first, BSTR second, SHORT* result) = 0;  // always 1
  virtual HRESULT Open(BSTR address) = 0;  // an address that names "checkmail" starts the mail
};

class QvahelperProxy
    : public platform::Proxy<IQvahelper, &IQvahelper::Initialize, &IQvahelper::Open> {
 public:
  using Proxy::Proxy;
  HRESULT Initialize(BSTR first, BSTR second, SHORT* result) override {
    return call<&IQvahelper::Initialize>(first, second, result);
  }
  HRESULT Open(BSTR address) override { return call<&IQvahelper::Open>(address); }
};
static const platform::WireInterface<QvahelperProxy> qvahelperWire;

inline constexpr CLSID CLSID_Qvahelper = platform::guid("{62025762-E692-11D2-9B44-0060089F7CC9}");

class CQvahelperDlgAutoProxy;

// Shows that the helper is there. Closed by the user it only hides as long as a client uses it.
class CQvahelperDlg : public CEDialog {
 public:
  CQvahelperDlg();

  CQvahelperDlgAutoProxy* m_pAutoProxy = nullptr;

 protected:
  BOOL OnInitDialog() override;
  void OnSysCommand(UINT command, LPARAM lParam) override;
  void OnClose() override;
  void OnOK() override;
  void OnCancel() override;
  DECLARE_MESSAGE_MAP()

 private:
  bool CanExit();

  HICON m_hIcon;
};

class CQvahelperDlgAutoProxy : public CComObjectRoot<IQvahelper> {
 public:
  CQvahelperDlgAutoProxy();
  ~CQvahelperDlgAutoProxy() override;
  HRESULT Initialize(BSTR first, BSTR second, SHORT* result) override;
  HRESULT Open(BSTR address) override;
  // How scripts and other browsers call them: by name, then by number.
  HRESULT GetIDsOfNames(REFIID, LPOLESTR* names, UINT count, LCID, DISPID* ids) override;
  HRESULT Invoke(DISPID method, REFIID, LCID, WORD flags, DISPPARAMS* given, VARIANT* result,
                 EXCEPINFO*, UINT* badArgument) override;
};
