/*
 * Checks that the dial-up options go to the current user's RemoteAccess keys in binary form, low
 * byte first, and come back from there. Some values are shared, others belong to each connection's
 * profile.
 */
#include "tests/suite/accessbook/support.h"

namespace {

std::string bytesIn(const char* key, const char* name) {
  CRegistry registry;
  CByteArray bytes;
  if (!registry.Connect(HKEY_CURRENT_USER) || !registry.OpenKey(key) ||
      !registry.GetValue(name, bytes)) {
    return "missing";
  }
  std::string text;
  for (const BYTE byte : bytes) {
    CString hex;
    hex.Format("%02X", byte);
    text += hex.view();
  }
  return text;
}

TEST(DialUpOptions, AreKeptWhereTheSystemLooksForThem) {
  CRegistry registry;
  registry.Connect(HKEY_CURRENT_USER);
  // The profiles have to exist before Save(), which also writes to the one that wasn't loaded, as
  // the check on Work shows.
  for (const char* entry : {"RemoteAccess\\Profile\\Home", "RemoteAccess\\Profile\\Work"})
    registry.CreateKey(entry);
  CByteArray prompts;
  // The prompts are bits of the first byte: with bits 0 and 2 cleared, FF becomes FA. The other
  // four bytes have to survive, even the fifth.
  for (const BYTE byte : {0xFF, 0x01, 0x00, 0x00, 0x77}) prompts.Add(byte);
  registry.CreateKey("RemoteAccess");
  registry.SetValue("DialUI", prompts);

  CDialup options;
  EXPECT_EQ(options.m_dwRedialWait, 5u);
  options.Load("Home");
  EXPECT_STREQ(options.m_strEntryName, "Home");
  EXPECT_FALSE(options.m_bPromptBit0Clear);
  options.m_bPromptBit0Clear = options.m_bPromptBit2Clear = TRUE;
  // Needs more than two bytes, so a value cut short would show: it is stored as 05 00 01 00.
  options.m_dwRedialWait = 0x00010005;
  options.m_dwDisconnectIdleTime = 20;
  options.m_dwPlaySound = 0;
  options.m_bAutoDial = TRUE;
  options.Save(nullptr);

  EXPECT_EQ(bytesIn("RemoteAccess", "DialUI"), "FA01000077");
  EXPECT_EQ(bytesIn("RemoteAccess", "RedialWait"), "05000100");
  EXPECT_EQ(bytesIn("RemoteAccess\\Profile\\Home", "DisconnectIdleTime"), "14000000");
  EXPECT_EQ(bytesIn("RemoteAccess\\Profile\\Work", "EnableExitDisconnect"), "01000000");

  CDialup loaded;
  loaded.Load(nullptr);
  EXPECT_TRUE(loaded.m_bAutoDial);
  EXPECT_TRUE(loaded.m_bPromptBit0Clear);
  EXPECT_FALSE(loaded.m_bPromptBit1Clear);
  EXPECT_EQ(loaded.m_dwRedialWait, 0x00010005u);
  EXPECT_EQ(loaded.m_dwPlaySound, 0u);
  loaded.Reset();
  EXPECT_FALSE(loaded.m_bAutoDial);
  EXPECT_EQ(loaded.m_dwPlaySound, 1u);
}

}  // namespace
