// Lists as the connection manager sends them, whole and damaged.
#include "platform/com/module.h"
#include "platform/kernel/kernel.h"
#include "suite/connclient/connclient.h"

namespace {

std::string item(BYTE type, BYTE subType, DWORD connection, WORD flags, const std::string& first,
                 const std::string& second) {
  EnumItem fixed{};
  fixed.length = static_cast<DWORD>(sizeof fixed + first.size() + second.size() + 2);
  fixed.type = type;
  fixed.subType = subType;
  fixed.connection = connection;
  fixed.flags = flags;
  return std::string(reinterpret_cast<char*>(&fixed), sizeof fixed) + first + '\0' + second + '\0';
}

std::string stream(const std::vector<std::string>& items, DWORD flags) {
  std::string data;
  for (const std::string& each : items) data += each;
  const EnumHeader header{static_cast<DWORD>(data.size()), static_cast<DWORD>(items.size()), flags};
  return std::string(reinterpret_cast<const char*>(&header), sizeof header) + data;
}

const std::string twoConnections = stream(
    {item(2, 1, 0x1234, 0x101, "Modem A", "Home"), item(2, 4, 0, 0, "ISDN", "")}, enumConnected);

bool fill(COHEnumDataOut& list, const std::string& bytes) {
  return list.FromSafeArray(platform::newByteArray(bytes.data(), bytes.size()), true);
}

TEST(EnumData, ReadsEveryFieldAndWalksInOrder) {
  ASSERT_EQ(twoConnections.size(), 1095u);
  ASSERT_EQ(twoConnections.substr(0, 12), std::string("\x3b\4\0\0\2\0\0\0\4\0\0\0", 12));
  COHEnumConnData list;
  ASSERT_TRUE(fill(list, twoConnections));
  EXPECT_EQ(list.GetCount(), 2u);
  EXPECT_TRUE(list.IsConnected());
  ASSERT_TRUE(list.Next());
  EXPECT_EQ(list.GetConnectionHandle(), 0x1234u);
  EXPECT_EQ(list.GetSubType(), 1);
  EXPECT_TRUE(list.IsOwnConnection());
  EXPECT_TRUE(list.HasTcpIp());
  EXPECT_STREQ(list.GetDeviceName(), "Modem A");
  EXPECT_STREQ(list.GetEntryName(), "Home");
  ASSERT_TRUE(list.Next());
  EXPECT_STREQ(list.GetName(), "ISDN");
  EXPECT_STREQ(list.GetEntryName(), "");
  EXPECT_FALSE(list.Next());
  ASSERT_TRUE(list.Next());
  EXPECT_STREQ(list.GetDeviceName(), "Modem A");
}

TEST(EnumData, RefusesDamagedListsWithoutReadingOrLoopingBeyondThem) {
  const auto withLength = [](DWORD length) {
    std::string bytes = twoConnections;
    std::memcpy(bytes.data() + sizeof(EnumHeader), &length, sizeof length);
    return bytes;
  };
  const auto without = [](std::size_t place, char byte) {
    std::string bytes = twoConnections;
    bytes[place] = byte;
    return bytes;
  };
  const std::vector<std::pair<const char*, std::string>> damaged = {
      {"nothing at all", ""},
      {"half a header", twoConnections.substr(0, 7)},
      {"cut within an item", twoConnections.substr(0, 600)},
      {"an item without length", withLength(0)},
      {"an item longer than everything", withLength(0xFFFFFFFF)},
      {"an item that ends in the next one", withLength(546)},
      {"a name without its end", without(twoConnections.size() - 1, 'x')},
      {"more items than there are", without(4, 3)},
      {"fewer items than there are", without(4, 1)},
  };
  for (const auto& [what, bytes] : damaged) {
    COHEnumConnData list;
    ASSERT_TRUE(fill(list, twoConnections));
    EXPECT_FALSE(fill(list, bytes)) << what;
    EXPECT_FALSE(list.Next()) << what;
    EXPECT_EQ(list.GetCount(), 0u) << what;
    EXPECT_FALSE(list.IsConnected()) << what;
    EXPECT_STREQ(list.GetEntryName(), "") << what;
  }
}

// Stands in for the connection manager's list of connections.
struct Answer {
  HRESULT result = S_OK;
  std::optional<std::string> bytes;
  int asked = 0;
} answer;

class CConnections : public CComObjectRoot<IEnumCMItems> {
 public:
  HRESULT Reset() override { return S_OK; }
  HRESULT GetData(SAFEARRAY** data) override {
    ++answer.asked;
    if (FAILED(answer.result)) return answer.result;
    *data =
        answer.bytes ? platform::newByteArray(answer.bytes->data(), answer.bytes->size()) : nullptr;
    return answer.result;
  }
};

TEST(ConnectionHelper, RemembersAnswersAndKeepsThemWhenNobodyAnswers) {
  EXPECT_EQ(CConnectionHelper::IsConnectedToNetwork(FALSE), 255) << "nobody to ask";

  const ClassEntry classes[] = {classEntry<CConnections>(CLSID_ActiveRASConnections)};
  _Module.Init(classes, GetModuleHandle(nullptr));
  ASSERT_EQ(_Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER, REGCLS_MULTIPLEUSE), S_OK);
  answer.bytes = stream({}, enumConnected);
  EXPECT_EQ(CConnectionHelper::IsConnectedToNetwork(FALSE), 1) << "asks again after a failure";
  EXPECT_EQ(CConnectionHelper::IsDialupConnection(FALSE), 0) << "on line, but by no dial-up";
  answer.bytes = twoConnections;
  EXPECT_EQ(CConnectionHelper::IsDialupConnection(FALSE), 0);
  EXPECT_EQ(CConnectionHelper::IsDialupConnection(TRUE), 1);

  const int asked = answer.asked;
  CConnectionHelper::m_nConnectedState = 0;  // a program was told
  EXPECT_EQ(CConnectionHelper::IsConnectedToNetwork(FALSE), 0);
  EXPECT_EQ(answer.asked, asked);

  answer.result = E_FAIL;
  EXPECT_EQ(CConnectionHelper::IsConnectedToNetwork(TRUE), 0);
  answer = {S_OK, "damaged"};
  EXPECT_EQ(CConnectionHelper::IsDialupConnection(TRUE), 1);

  answer.bytes.reset();  // success without a list
  COHEnumConnData list;
  EXPECT_TRUE(list.Load(CLSID_ActiveRASConnections));
  EXPECT_FALSE(list.Next());
}

}  // namespace
