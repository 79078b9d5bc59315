// The connection manager's COM classes and interfaces. A program lists devices and connections
// through connclient; it dials and makes phone-book entries with the interfaces below, and gets the
// progress of a dial through an IProgress class of its own.
#pragma once

#include "platform/com/wire.h"
#include "suite/interfaces/progress.h"

struct IEnumCMItems : IDispatch {
  static constexpr IID interfaceId = platform::guid("{545BF47D-5A12-11D3-A51A-00105AC69471}");
  virtual HRESULT Reset() = 0;
  // The whole list, laid out as enum_item.h says. The caller frees it.
  virtual HRESULT GetData(SAFEARRAY** data) = 0;
};

// Entries of the system's phone book. Most calls work on the entry that was created or found last.
struct IConnectoid : IDispatch {
  static constexpr IID interfaceId = platform::guid("{545BF47F-5A12-11D3-A51A-00105AC69471}");
  // Without an entry name it is "Quorvanta <profile>". 0x80040000 when it exists.
  virtual HRESULT Create(BSTR entry, BSTR profile, BSTR location) = 0;
  virtual HRESULT Delete() = 0;
  // 0x800401BF when there is none.
  virtual HRESULT FindByName(BSTR entry) = 0;
  virtual HRESULT FindByProfile(BSTR profile) = 0;
  virtual HRESULT Update(BSTR entry, BSTR profile, BSTR location) = 0;
  // A RASDIALPARAMS record, and whether a password was stored with the entry.
  virtual HRESULT GetDialParams(SAFEARRAY** parameters, LONG* hasPassword) = 0;
  // A RASENTRY record.
  virtual HRESULT GetProperties(SAFEARRAY** properties) = 0;
  virtual HRESULT SetDialParams(SAFEARRAY* parameters, LONG removePassword) = 0;
  virtual HRESULT SetProperties(SAFEARRAY* properties) = 0;
  virtual HRESULT Rename(BSTR oldEntry, BSTR newEntry) = 0;
};

// Dialing. One dial at a time; `progressClass` holds the 16 bytes of the CLSID of the caller's
// IProgress class.
struct IOHConnect : IDispatch {
  static constexpr IID interfaceId = platform::guid("{545BF481-5A12-11D3-A51A-00105AC69471}");
  virtual HRESULT HangUpAll() = 0;
  // S_FALSE: another dial is going on, or the entry is connected already.
  virtual HRESULT Dial(BSTR connectoid, BSTR location, SAFEARRAY* progressClass) = 0;
  virtual HRESULT DialRegServer(SAFEARRAY* progressClass) = 0;
  // Without a name: the connection manager's own connection.
  virtual HRESULT HangUp(BSTR connectoid) = 0;
  // S_FALSE when the connection manager has none of its own.
  virtual HRESULT IsRasConnectionValid() = 0;
};

// Created only to learn whether the connection manager answers.
struct IDummy : IDispatch {
  static constexpr IID interfaceId = platform::guid("{B5F16964-679D-11D3-A51A-00105AC69471}");
};

inline constexpr CLSID CLSID_RASDevices = platform::guid("{545BF474-5A12-11D3-A51A-00105AC69471}");
inline constexpr CLSID CLSID_Modems = platform::guid("{545BF476-5A12-11D3-A51A-00105AC69471}");
inline constexpr CLSID CLSID_NetworkAdapters =
    platform::guid("{545BF478-5A12-11D3-A51A-00105AC69471}");
inline constexpr CLSID CLSID_AccessDevices =
    platform::guid("{545BF47A-5A12-11D3-A51A-00105AC69471}");
inline constexpr CLSID CLSID_ActiveRASConnections =
    platform::guid("{545BF47C-5A12-11D3-A51A-00105AC69471}");
inline constexpr CLSID CLSID_PhoneBookEntries =
    platform::guid("{545BF47E-5A12-11D3-A51A-00105AC69471}");
inline constexpr CLSID CLSID_Connectoid = platform::guid("{545BF480-5A12-11D3-A51A-00105AC69471}");
inline constexpr CLSID CLSID_OHConnect = platform::guid("{545BF482-5A12-11D3-A51A-00105AC69471}");
inline constexpr CLSID CLSID_Dummy = platform::guid("{B5F16965-679D-11D3-A51A-00105AC69471}");

// Bits of IProgress::Update's command that only a dial uses.
inline constexpr LONG progressStep = 0x1;           // a step is under way
inline constexpr LONG progressStartPicture = 0x10;  // a new attempt begins

// What the registered message "QuorvantaConnectionManager" tells every program: wParam, and below
// it the values of lParam.
enum ConnectionNotice : DWORD {
  noticeStarted = 0x1000,
  noticeExits = 0x1001,
  noticeState = 0x2000,
  noticeRequest = 0x3000,        // to the connection manager
  noticeMayDisconnect = 0x4000,  // BROADCAST_QUERY_DENY keeps the connection
  noticeDisconnectAnswer = 0x5000,
};
enum ConnectionStateNotice : LONG {
  stateConnected = 1,
  stateDisconnected = 2,
  stateSuspended = 3,
  stateResumed = 4,
};
enum ConnectionRequest : LONG { requestCheckNow = 4, requestClose = 5 };
enum DisconnectAnswer : LONG { answerGoesAhead = 1, answerRefused = 2 };

class EnumCMItemsProxy
    : public platform::Proxy<IEnumCMItems, &IEnumCMItems::Reset, &IEnumCMItems::GetData> {
 public:
  using Proxy::Proxy;
  HRESULT Reset() override { return call<&IEnumCMItems::Reset>(); }
  HRESULT GetData(SAFEARRAY** data) override { return call<&IEnumCMItems::GetData>(data); }
};

class ConnectoidProxy
    : public platform::Proxy<IConnectoid, &IConnectoid::Create, &IConnectoid::Delete,
                             &IConnectoid::FindByName, &IConnectoid::FindByProfile,
                             &IConnectoid::Update, &IConnectoid::GetDialParams,
                             &IConnectoid::GetProperties, &IConnectoid::SetDialParams,
                             &IConnectoid::SetProperties, &IConnectoid::Rename> {
 public:
  using Proxy::Proxy;
  HRESULT Create(BSTR entry, BSTR profile, BSTR location) override {
    return call<&IConnectoid::Create>(entry, profile, location);
  }
  HRESULT Delete() override { return call<&IConnectoid::Delete>(); }
  HRESULT FindByName(BSTR entry) override { return call<&IConnectoid::FindByName>(entry); }
  HRESULT FindByProfile(BSTR profile) override {
    return call<&IConnectoid::FindByProfile>(profile);
  }
  HRESULT Update(BSTR entry, BSTR profile, BSTR location) override {
    return call<&IConnectoid::Update>(entry, profile, location);
  }
  HRESULT GetDialParams(SAFEARRAY** parameters, LONG* hasPassword) override {
    return call<&IConnectoid::GetDialParams>(parameters, hasPassword);
  }
  HRESULT GetProperties(SAFEARRAY** properties) override {
    return call<&IConnectoid::GetProperties>(properties);
  }
  HRESULT SetDialParams(SAFEARRAY* parameters, LONG removePassword) override {
    return call<&IConnectoid::SetDialParams>(parameters, removePassword);
  }
  HRESULT SetProperties(SAFEARRAY* properties) override {
    return call<&IConnectoid::SetProperties>(properties);
  }
  HRESULT Rename(BSTR oldEntry, BSTR newEntry) override {
    return call<&IConnectoid::Rename>(oldEntry, newEntry);
  }
};

class OHConnectProxy : public platform::Proxy<IOHConnect, &IOHConnect::HangUpAll, &IOHConnect::Dial,
                                              &IOHConnect::DialRegServer, &IOHConnect::HangUp,
                                              &IOHConnect::IsRasConnectionValid> {
 public:
  using Proxy::Proxy;
  HRESULT HangUpAll() override { return call<&IOHConnect::HangUpAll>(); }
  HRESULT Dial(BSTR connectoid, BSTR location, SAFEARRAY* progressClass) override {
    return call<&IOHConnect::Dial>(connectoid, location, progressClass);
  }
  HRESULT DialRegServer(SAFEARRAY* progressClass) override {
    return call<&IOHConnect::DialRegServer>(progressClass);
  }
  HRESULT HangUp(BSTR connectoid) override { return call<&IOHConnect::HangUp>(connectoid); }
  HRESULT IsRasConnectionValid() override { return call<&IOHConnect::IsRasConnectionValid>(); }
};

class DummyProxy : public platform::Proxy<IDummy> {
 public:
  using Proxy::Proxy;
};

static const platform::WireInterface<EnumCMItemsProxy> enumCMItemsWire;
static const platform::WireInterface<ConnectoidProxy> connectoidWire;
static const platform::WireInterface<OHConnectProxy> ohConnectWire;
static const platform::WireInterface<DummyProxy> dummyWire;
