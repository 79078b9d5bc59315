// Phone-book entries and lists, asked for by another program.
#include "tests/suite/dialhub/support.h"

using namespace dialtest;

namespace {

// Exercises the IConnectoid object of dialhub.exe: making, finding, updating, renaming and
// deleting phone-book entries, and the byte streams in which entries and devices are listed. The
// object has a current entry: a find chooses it, and the calls that read, write or delete name
// none themselves, so the order of calls matters. The usual pattern is to take an entry's bytes,
// try something that must be refused, and compare the bytes afterwards.
constexpr HRESULT entryExists = static_cast<HRESULT>(0x80040000);
constexpr HRESULT noSuchEntry = static_cast<HRESULT>(0x800401BF);

class Entries : public testing::Test {
 protected:
  // The program has to finish registering before the object is asked for, since COM finds a local
  // server through the registry; exitCode() waits for that.
  void SetUp() override {
    prepareComputer();
    Program("dialhub.exe /RegServer").exitCode();
    ASSERT_EQ(CoCreateInstance(CLSID_Connectoid, CLSCTX_LOCAL_SERVER, &connectoid), S_OK);
  }
  HRESULT create(const char* entry, const char* profile, const char* location) {
    return connectoid->Create(CComBSTR(entry), CComBSTR(profile), CComBSTR(location));
  }
  // Joins the properties (1768 bytes) and the dial parameters (1052 bytes), so that one comparison
  // covers both records. It also leaves the entry current. Each array is the caller's to destroy.
  std::string bytesOf(const char* entry) {
    EXPECT_EQ(connectoid->FindByName(CComBSTR(entry)), S_OK) << entry;
    SAFEARRAY* array = nullptr;
    EXPECT_EQ(connectoid->GetProperties(&array), S_OK) << entry;
    std::string bytes(platform::arrayBytes(array));
    SafeArrayDestroy(array);
    LONG hasPassword = 0;
    EXPECT_EQ(connectoid->GetDialParams(&array, &hasPassword), S_OK) << entry;
    bytes += platform::arrayBytes(array);
    SafeArrayDestroy(array);
    EXPECT_EQ(hasPassword, 0);
    return bytes;
  }
  CComPtr<IConnectoid> connectoid;
};

TEST_F(Entries, AreMadeOfProfileLocationAndDevice) {
  CProfile bob;
  bob.SetName("Bob");
  bob.SetSTR(CProfile::AccessID, "bob");
  bob.SetSTR(CProfile::AccessDomain, "isp.example");
  bob.SetSTR(CProfile::NamePrefix, "p/");
  bob.SetSTR(CProfile::DNS, "10.1.1.1");
  ASSERT_EQ(bob.Save(), 0);
  // No entry exists for the profile yet, and Update doesn't make one in place of Create.
  EXPECT_EQ(connectoid->Update(nullptr, CComBSTR("Bob"), CComBSTR("Atlanta")), noSuchEntry);
  EXPECT_EQ(connectoid->FindByProfile(CComBSTR("Bob")), noSuchEntry);
  // With an empty name the entry is named after the profile, "Quorvanta Bob", and the profile
  // remembers that name, as checked below.
  ASSERT_EQ(create("", "Bob", "Atlanta"), S_OK);
  const std::string bytes = bytesOf("Quorvanta Bob");
  ASSERT_EQ(bytes.size(), 1768u + 1052u);
  const auto at = [&](std::size_t offset, std::size_t size) { return bytes.substr(offset, size); };
  // The record starts with its own size, lowest byte first: E8 06 00 00 is 0x6E8, or 1768. The
  // explicit length is needed because the zero bytes would end the literal early.
  EXPECT_EQ(at(0, 8), std::string("\xE8\x06\0\0\x1D\x02\0\0", 8));
  EXPECT_STREQ(bytes.data() + 16, "404");
  // The location has two numbers, and the entry takes the first, not 555-1313.
  EXPECT_STREQ(bytes.data() + 27, "555-1212");
  // The profile names a single DNS server, and the entry holds two others instead of it.
  EXPECT_EQ(at(164, 8), std::string("\xC0\0\x02\x35\xC0\0\x02\x36", 8))
      << "one server isn't enough";
  EXPECT_EQ(at(184, 8), std::string("\4\0\0\0\1\0\0\0", 8));
  EXPECT_STREQ(bytes.data() + 972, "modem");
  EXPECT_STREQ(bytes.data() + 989, modemName);
  // The dial parameters start at 1768. The user name in them is the prefix, the ID, "@" and the
  // domain: "p/" + "bob" + "@" + "isp.example". The password follows 257 bytes later and is empty.
  EXPECT_STREQ(bytes.data() + 1768 + 519, "p/bob@isp.example");
  EXPECT_STREQ(bytes.data() + 1768 + 776, "");
  CProfile saved("Bob");
  EXPECT_EQ(saved.GetSTR(CProfile::Connectoid), "Quorvanta Bob");

  EXPECT_EQ(create("", "Bob", "Atlanta"), entryExists);
  // Names are compared without regard to case, and another profile makes no difference.
  EXPECT_EQ(create("quorvanta bob", "Home", "Atlanta"), entryExists);
  EXPECT_EQ(bytesOf("Quorvanta Bob"), bytes);
  // An update that fails must leave the old entry whole, so it can't delete first and then find
  // the location missing.
  EXPECT_NE(connectoid->Update(CComBSTR(""), CComBSTR("Bob"), CComBSTR("Nowhere")), S_OK);
  EXPECT_EQ(bytesOf("Quorvanta Bob"), bytes) << "a wrong location costs the entry";
  EXPECT_EQ(connectoid->Update(nullptr, CComBSTR("Bob"), CComBSTR("Atlanta")), S_OK);
  EXPECT_EQ(connectoid->FindByProfile(CComBSTR("Bob")), S_OK);
  EXPECT_EQ(connectoid->Delete(), S_OK);
  EXPECT_EQ(connectoid->FindByProfile(CComBSTR("Bob")), noSuchEntry);
  // The entry is gone and the find before this failed, so there is no current entry to delete.
  EXPECT_EQ(connectoid->Delete(), E_UNEXPECTED);
}

TEST_F(Entries, RenamingNeverCostsAnEntry) {
  ASSERT_EQ(create("Work", "Home", "Atlanta"), S_OK);
  ASSERT_EQ(create("Home", "Home", "Atlanta"), S_OK);
  const std::string work = bytesOf("Work"), home = bytesOf("Home");
  const auto rename = [&](const char* from, const char* to) {
    return connectoid->Rename(CComBSTR(from), CComBSTR(to));
  };
  const std::string tooLong(300, 'x');
  EXPECT_EQ(rename("Work", "Home"), entryExists);
  // A change of case alone is refused as a bad argument, not as a clash with another entry.
  EXPECT_EQ(rename("Work", "WORK"), E_INVALIDARG);
  EXPECT_EQ(rename("Work", ""), E_INVALIDARG);
  EXPECT_EQ(rename("Nobody", "Somebody"), noSuchEntry);
  EXPECT_NE(rename("Work", tooLong.c_str()), S_OK);
  EXPECT_EQ(bytesOf("Work"), work);
  EXPECT_EQ(bytesOf("Home"), home);
  EXPECT_EQ(rename("Work", "Office"), S_OK);
  // Only the properties are compared, because the dial parameters contain the entry's name, which
  // has changed.
  EXPECT_EQ(bytesOf("Office").substr(0, 1768), work.substr(0, 1768));
  EXPECT_EQ(connectoid->FindByName(CComBSTR("Work")), noSuchEntry);
}

TEST_F(Entries, RecordsOfTheWrongSizeAreRefused) {
  ASSERT_EQ(create("Home", "Home", "Atlanta"), S_OK);
  const std::string before = bytesOf("Home");
  std::string longer = before.substr(0, 1768);
  // The second byte of the size turns 0x06E8 into 0x7FE8: the record claims 32744 bytes but has
  // 1768.
  longer[1] = 0x7F;  // says that it is longer than it is
  // No bytes at all, a size with nothing behind it, and a size beyond the end.
  for (const std::string& bytes : {std::string(), std::string("\xE8\x06\0\0", 4), longer}) {
    SAFEARRAY* const array = platform::newByteArray(bytes.data(), bytes.size());
    EXPECT_EQ(connectoid->SetProperties(array), E_INVALIDARG) << bytes.size();
    EXPECT_EQ(connectoid->SetDialParams(array, FALSE), E_INVALIDARG) << bytes.size();
    SafeArrayDestroy(array);
  }
  EXPECT_EQ(connectoid->SetProperties(nullptr), E_INVALIDARG);
  EXPECT_EQ(bytesOf("Home"), before);
}

// The bytes are copied into the string before the array is destroyed.
std::string streamOf(const CLSID& clsid) {
  CComPtr<IEnumCMItems> list;
  SAFEARRAY* array = nullptr;
  EXPECT_EQ(CoCreateInstance(clsid, CLSCTX_ALL, &list), S_OK);
  EXPECT_EQ(list->GetData(&array), S_OK);
  const std::string bytes(platform::arrayBytes(array));
  SafeArrayDestroy(array);
  return bytes;
}

TEST_F(Entries, ListsAreExactToTheByte) {
  using platform::DeviceKind;
  platform::setDevices({{DeviceKind::modem, "Fast"},
                        {DeviceKind::cableModem, "Cable"},
                        {DeviceKind::isdn, "ISDN"},
                        {DeviceKind::networkCard, "Card"},
                        {DeviceKind::dialUpAdapter, "Dial-Up Adapter"}});
  ASSERT_EQ(create("Home", "Home", "Atlanta"), S_OK);
  const std::string entries = streamOf(CLSID_PhoneBookEntries);
  ASSERT_EQ(entries.size(), 12u + 538u);
  // The header gives the item size, 0x21A or 538, then 1 for the single entry. The item itself
  // starts at byte 12, again with its size.
  EXPECT_EQ(entries.substr(0, 18), std::string("\x1A\2\0\0\1\0\0\0\0\0\0\0\x1A\2\0\0\0\0", 18));
  EXPECT_EQ(entries.substr(12 + 532), std::string("\0Home\0", 6));
  // An empty list is still a header, with even the item size zero.
  EXPECT_EQ(streamOf(CLSID_ActiveRASConnections), std::string(12, '\0'));

  struct Found {
    std::string name;
    int type, subType;
    bool operator==(const Found&) const = default;
  };
  // Reads the lists through the client's class instead of raw bytes. Next() comes before the first
  // item too.
  const auto listOf = [](const CLSID& clsid) {
    COHEnumDevData list;
    EXPECT_TRUE(list.Load(clsid));
    std::vector<Found> found;
    while (list.Next()) found.push_back({list.GetName(), list.GetType(), list.GetSubType()});
    return found;
  };
  EXPECT_EQ(listOf(CLSID_Modems), (std::vector<Found>{{"Fast", 2, 1}}));
  EXPECT_EQ(listOf(CLSID_NetworkAdapters), (std::vector<Found>{{"Card", 1, 8}}));
  // The cable modem and the dial-up adapter are in none of the three lists; the adapter shows only
  // through IsDialUpAdapterInstalled().
  EXPECT_EQ(listOf(CLSID_AccessDevices),
            (std::vector<Found>{{"Fast", 2, 1}, {"ISDN", 2, 4}, {"Card", 1, 8}}));
  COHEnumDevData adapters;
  ASSERT_TRUE(adapters.Load(CLSID_NetworkAdapters));
  EXPECT_TRUE(adapters.IsDialUpAdapterInstalled());
}

}  // namespace
