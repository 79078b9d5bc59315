/*
 * Checks what a device is taken for, how it is stored in the registry and how it is found by name.
 * Its kind follows from name, subtype and the version of Windows, and decides whether access
 * numbers are needed. Save() and Load() work on one key, where Load() also converts the older
 * form. Find() asks the connection manager, whose place DeviceList takes by being registered as a
 * class of this process.
 */
#include "platform/com/module.h"
#include "suite/connclient/connclient.h"
#include "tests/suite/accessbook/support.h"

namespace {

constexpr char key[] = "SOFTWARE\\Test\\Device";

// A location is the only one who stores devices.
class StoredDevice : public CDevice {
 public:
  using CDevice::Load;
  using CDevice::Save;
};

TEST(Device, IsKnownByItsNature) {
  struct Case {
    const char* name;
    BYTE subType;
    platform::WindowsVersion version;
    bool isPPPOE;
    bool isWireless;
  };
  using platform::WindowsVersion;
  for (const Case& test :
       {Case{"iVasion PoET Adapter", 11, WindowsVersion::Windows2000, true, false},
        Case{"iVasion PoET Adapter", 6, WindowsVersion::Windows2000, false, false},
        Case{"iVasion PoET Adapter", 6, WindowsVersion::Windows98, true, false},
        Case{"ivasion PoET Adapter", 11, WindowsVersion::Windows2000, false, false},
        Case{"My Ricochet Modem", 1, WindowsVersion::Windows2000, false, true}}) {
    // Set before the questions, because the answer depends on it: subtype 6 of the same adapter is
    // PPPoE on Windows 98 but not on Windows 2000.
    platform::setWindowsVersion(test.version);
    CDevice device;
    device.SetName(test.name);
    device.SetType(CDevice::typeDialUpDevice);
    device.SetSubType(test.subType);
    EXPECT_EQ(device.IsPPPOE() != 0, test.isPPPOE) << test.name;
    EXPECT_EQ(device.IsWirelessModem() != 0, test.isWireless) << test.name;
    // Access numbers are for ordinary modems, which are neither PPPoE nor wireless.
    EXPECT_EQ(device.RequiresPOPPhoneNumbers() != 0, !test.isPPPOE && !test.isWireless);
    EXPECT_TRUE(device.RequiresConnectoid());
  }
}

TEST(Device, IsStoredAndComesBack) {
  StoredDevice device;
  // A device without a name is refused before anything is written.
  EXPECT_EQ(device.Save(key), 13);
  EXPECT_EQ(textIn(key, "DeviceName1"), "no key");
  device.SetName("Card");
  device.SetType(CDevice::typeDialUpDevice);
  device.SetSubType(1);
  device.SetPPPOE();
  device.m_strPPPOEName = "Second";
  device.m_pppoeType = 2;
  device.m_pppoeSubType = 11;
  device.m_dwIPAddress = 0x0A000007;
  device.m_strDomain = "isp.example";
  // The server 0 is skipped and the others move up: 0x0A000001 becomes DNS1, 0x0A000002 DNS2, and
  // there is no DNS3.
  for (const DWORD server : {0u, 0x0A000001u, 0x0A000002u}) device.m_dnsServers.Add(server);
  ASSERT_EQ(device.Save(key), 0);
  EXPECT_EQ(numberIn(key, "Type1"), 0x10000102u);
  EXPECT_EQ(numberIn(key, "DNS1"), 0x0A000001u);
  EXPECT_EQ(numberIn(key, "DNS3"), 0xDEADu);

  StoredDevice loaded;
  ASSERT_EQ(loaded.Load(key), 0);
  // The zero server was never stored, so it has to go before the two can be equal. The domain is
  // compared without regard to case.
  device.m_dnsServers.RemoveAt(0);
  device.m_strDomain = "ISP.example";
  EXPECT_EQ(loaded, device);
  EXPECT_EQ(loaded.m_pppoeSubType, 11);
}

TEST(Device, OfVersion73IsUpgraded) {
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey(key);
  // The older form keeps a whole device in one text, parted by bars. The last field, 167772161, is
  // 0x0A000001 and becomes the only DNS server.
  registry.SetValue("Device0", "Modem A|2|1||1||host||0|167772161");
  registry.SetValue("VDevice", "Card|1|8");
  StoredDevice device;
  ASSERT_EQ(device.Load(key), 0);
  EXPECT_STREQ(device.Name(), "Modem A");
  EXPECT_TRUE(device.IsPPPOE());
  // The second text describes the card that carries PPPoE: its name and its subtype 8 move into
  // the fields of the one device.
  EXPECT_STREQ(device.m_strPPPOEName, "Card");
  EXPECT_EQ(device.m_pppoeSubType, 8);
  EXPECT_STREQ(device.m_strHost, "host");
  EXPECT_EQ(device.m_dnsServers.GetSize(), 1);
  // Load() itself rewrites the key, so the old values are gone and a second load finds the new
  // form.
  EXPECT_EQ(textIn(key, "Device0"), "no value");
  EXPECT_EQ(textIn(key, "VDevice"), "no value");
  EXPECT_EQ(textIn(key, "DeviceName1"), "Modem A");
}

TEST(Device, IsNotFoundWhenNobodyAnswers) {
  CDevice device;
  device.SetName("Modem A");
  // No class is registered in this test, so there is no list to search, and a failed search must
  // leave the device as it was.
  EXPECT_FALSE(device.Find("Modem B"));
  EXPECT_STREQ(device.Name(), "Modem A");
}

std::string listedDevice(const std::string& name, BYTE type, BYTE subType) {
  EnumItem item{};
  // The length covers the item, the name and the two zero bytes after it. A wrong length would
  // make a reader miss the start of the next item.
  item.length = static_cast<DWORD>(sizeof item + name.size() + 2);
  item.type = type;
  item.subType = subType;
  return std::string(reinterpret_cast<const char*>(&item), sizeof item) + name + '\0' + '\0';
}

// What the connection manager answers, but in this program.
class DeviceList : public CComObjectRoot<IEnumCMItems> {
 public:
  HRESULT Reset() override { return S_OK; }
  HRESULT GetData(SAFEARRAY** data) override {
    const std::string items = listedDevice("Modem A", 2, 1) + listedDevice("Network Card", 1, 8);
    // The header gives the size of all items in bytes, without its own, and then their number,
    // which has to follow the line above.
    const EnumHeader header{static_cast<DWORD>(items.size()), 2, 0};
    const std::string bytes =
        std::string(reinterpret_cast<const char*>(&header), sizeof header) + items;
    *data = platform::newByteArray(bytes.data(), bytes.size());
    return S_OK;
  }
};

TEST(Device, TakesNameAndKindFromTheConnectionManager) {
  const ClassEntry classes[] = {classEntry<DeviceList>(CLSID_AccessDevices)};
  // The class has to be registered before Find() asks for it, and revoked before Term().
  _Module.Init(classes, AfxGetInstanceHandle());
  ASSERT_EQ(_Module.RegisterClassObjects(CLSCTX_INPROC_SERVER, REGCLS_MULTIPLEUSE), S_OK);
  CDevice device;
  device.m_strHost = "host";
  // Names are compared whole and without regard to case. The device takes the spelling of the list
  // and loses its old host, and "Modem" doesn't find "Modem A".
  EXPECT_TRUE(device.Find("NETWORK card"));
  EXPECT_STREQ(device.Name(), "Network Card");
  EXPECT_EQ(device.Type(), 1);
  EXPECT_EQ(device.SubType(), 8);
  EXPECT_STREQ(device.m_strHost, "");
  EXPECT_FALSE(device.Find("Modem"));
  _Module.RevokeClassObjects();
  _Module.Term();
}

TEST(KnownDevices, AreKeptByName) {
  CStringArray names;
  EXPECT_EQ(GetKnownDeviceNames(names), 1);
  names.Add("Modem A");
  names.Add("Card");
  EXPECT_EQ(SetKnownDeviceNames(names), 0);
  CStringArray read;
  EXPECT_EQ(GetKnownDeviceNames(read), 0);
  ASSERT_EQ(read.GetSize(), 2);
  EXPECT_STREQ(read[1], "Card");
  read.RemoveAll();
  // Storing an empty list succeeds, but reading it then gives 1, as if none had ever been stored.
  EXPECT_EQ(SetKnownDeviceNames(read), 0);
  EXPECT_EQ(GetKnownDeviceNames(read), 1);
}

TEST(HighSpeedOffers, NeedADriver) {
  CArray<CDSLService, CDSLService&> services;
  // Nothing to offer is no error: the result is 0 with an empty list.
  EXPECT_EQ(GetAvailableServices(services), 0);
  EXPECT_EQ(services.GetSize(), 0);
}

}  // namespace
