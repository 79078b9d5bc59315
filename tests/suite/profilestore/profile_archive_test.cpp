/*
 * Hands a profile over through the standard archive file: SerializeEx(0) writes it, SerializeEx(1)
 * reads it back. The helpers get at the file's bytes directly, to look at its beginning and to cut
 * or change it. A read that is refused must leave the receiving profile as it was and remove the
 * file.
 */
#include "platform/kernel/kernel.h"
#include "platform/windows/manager/test.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/paths.h"
#include "suite/profilestore/profile.h"

namespace {

std::string readArchive() {
  CFile file(CProfile::GetStdArchiveName(), CFile::modeRead);
  std::string bytes(file.GetLength(), '\0');
  file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
  return bytes;
}

void writeArchive(const std::string& bytes) {
  CFile file(CProfile::GetStdArchiveName(), CFile::modeCreate | CFile::modeWrite);
  file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
}

CProfile ann() {
  CProfile profile;
  profile.SetName("Ann");
  profile.SetSTR(CProfile::PrimEmailID, "ann");
  profile.SetSTR(CProfile::PW2, "s3cret", TRUE);
  // Differs from the default, TRUE, so that a value lost on the way is noticed.
  profile.SetBOOL(CProfile::SendLog, FALSE);
  profile.m_lPaymentChanged = 1;
  auto mailbox = std::make_unique<CProfile>();
  mailbox->SetSTR(CProfile::EmailAddress, "kid@isp.example");
  profile.m_mailboxes.AddTail(mailbox.release());
  return profile;
}

TEST(ProfileArchive, HandsAWholeProfileOver) {
  CProfile sent = ann();
  ASSERT_TRUE(sent.SerializeEx(0));
  const std::string bytes = readArchive();
  // Four bytes of version, the name's length 3, then "Ann": 8 in all, given as a number because
  // zeros would end the text. The literal is split, or the A would be read as part of the hex
  // number.
  EXPECT_EQ(bytes.substr(0, 8), std::string("\xF7\x01\0\0\x03"
                                            "Ann",
                                            8));
  EXPECT_EQ(bytes.find("s3cret"), std::string::npos);

  CProfile received;
  ASSERT_TRUE(received.SerializeEx(1));
  EXPECT_STREQ(received.GetName(), "Ann");
  EXPECT_STREQ(received.GetSTR(CProfile::PW2, TRUE), "s3cret");
  EXPECT_FALSE(received.GetBOOL(CProfile::SendLog));
  EXPECT_EQ(received.m_lPaymentChanged, 1);
  ASSERT_EQ(received.m_mailboxes.GetCount(), 1);
  // ann() sets no computer id, yet the receiver has one: 38 letters, as a GUID in braces. It goes
  // back with the second archive.
  const CString computer = received.GetSTR(CProfile::ComputerID);
  EXPECT_EQ(computer.GetLength(), 38);

  // A shorter profile leaves nothing of the longer one behind.
  received.m_mailboxes.RemoveAll();
  ASSERT_TRUE(received.SerializeEx(0));
  EXPECT_LT(readArchive().size(), bytes.size());
  ASSERT_TRUE(sent.SerializeEx(1));
  EXPECT_STREQ(sent.GetSTR(CProfile::ComputerID), computer);
  CProfile::DeleteStdArchive();
  EXPECT_FALSE(FileExists(CProfile::GetStdArchiveName()));
  EXPECT_FALSE(sent.SerializeEx(1));
  EXPECT_FALSE(sent.SerializeEx(2));
}

TEST(ProfileArchive, TakesNothingFromACutOrDamagedOne) {
  CProfile sent = ann();
  ASSERT_TRUE(sent.SerializeEx(0));
  const std::string whole = readArchive();
  CProfile received;
  received.SetName("Bob");
  received.SetSTR(CProfile::PrimEmailID, "bob");
  const auto expectRefused = [&](const std::string& bytes, const std::string& what) {
    writeArchive(bytes);
    EXPECT_FALSE(received.SerializeEx(1)) << what;
    EXPECT_STREQ(received.GetName(), "Bob");
    EXPECT_STREQ(received.GetSTR(CProfile::PrimEmailID), "bob");
    EXPECT_FALSE(FileExists(CProfile::GetStdArchiveName())) << what;
  };
  // Lengths from 0 on, at most 50 of them: 500 bytes would be cut in steps of 11.
  for (std::size_t length = 0; length < whole.size(); length += 1 + whole.size() / 50) {
    expectRefused(whole.substr(0, length), std::to_string(length) + " bytes");
  }
  std::string hugeName = whole;
  // Byte 4 is the length and 5 to 7 are "Ann"; now they claim far more than the file has.
  hugeName.replace(4, 4, "\xFF\xFF\xFF\xFF");
  expectRefused(hugeName, "a name longer than the file");
}

TEST(ProfileArchive, RemovesOneOfAnotherVersion) {
  writeArchive(
      std::string("\xF6\x01\0\0\x03"
                  "Ann",
                  8));
  // The answer is prepared first, as the message box opens during SerializeEx.
  platform::test::answer("DEBUG: Incorrect archive version", IDOK);
  EXPECT_FALSE(CProfile().SerializeEx(1));
  EXPECT_EQ(platform::test::opened().size(), 1u);
  EXPECT_FALSE(FileExists(CProfile::GetStdArchiveName()));
}

}  // namespace
