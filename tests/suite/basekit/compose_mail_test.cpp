/*
 * Checks that address lists and whole mails survive the way through a file, which is how one
 * program hands them to another. Each test fills a list or mail, writes it and reads it back into
 * a fresh object or compares the bytes. The flag of FileAddresses and FileMail gives the
 * direction: FALSE writes and TRUE reads.
 */
#include "suite/basekit/internet/compose_mail.h"

#include "tests/suite/basekit/support.h"

namespace {

constexpr char addressFile[] = "C:\\NOTIFY.AB";
constexpr char mailFile[] = "C:\\notice.dta";

CAddressList friends() {
  CAddressList list;
  CAddressEntry ann("Ann", "a@b.com");
  CAddressEntry bob("", "bob@isp.example");
  list.Add(ann);
  list.Add(bob);
  return list;
}

TEST(ComposeMail, HandsAddressesOverInAFile) {
  CAddressList list = friends();
  list.RemoveAt(1);
  ASSERT_TRUE(CAddressEntry().FileAddresses(addressFile, list, FALSE));
  EXPECT_EQ(readFile(addressFile), bytesOf("01 00 03 41 6E 6E 07 61 40 62 2E 63 6F 6D"));

  CComposeMail mail;
  EXPECT_FALSE(mail.SetAddressesBCC("C:\\missing.ab"));
  EXPECT_TRUE(mail.SetAddressesBCC(addressFile));
  ASSERT_EQ(mail.GetAddressesBCCSize(), 1);
  EXPECT_STREQ(mail.GetAddressesBCC()[0].GetUserName(), "Ann");
  list.RemoveAll();
  ASSERT_TRUE(CAddressEntry().FileAddresses(addressFile, list, FALSE));
  // Loading replaces the addresses already held, so a file with an empty list leaves none of them.
  EXPECT_TRUE(mail.SetAddressesBCC(addressFile));
  EXPECT_EQ(mail.GetAddressesBCCSize(), 0);
}

TEST(ComposeMail, HandsAWholeMailOver) {
  CAddressList list = friends();
  CComposeMail mail;
  // Setting a list adds to the earlier one, so two calls with two friends each make the 4 expected
  // below.
  mail.SetAddressesTO(list);
  mail.SetAddressesTO(list);
  mail.SetAddressesBCC(list);
  mail.DeleteAddressBCC(0);
  mail.SetUserNameFROM("Carl");
  mail.SetEmailAddressFROM("carl@isp.example");
  mail.SetMailSubject("My new address");
  // In an MFC archive 255 is the first length that no longer fits the single length byte, so this
  // text needs the longer form.
  mail.GetMailContentMember() = CString('x', 255);
  mail.SetAppName("notify");
  mail.SetMailHost("smtp.isp.example");
  mail.SetMailHost(nullptr);
  ASSERT_TRUE(mail.FileMail(mailFile, FALSE));

  CComposeMail read;
  ASSERT_TRUE(read.FileMail(mailFile, TRUE));
  EXPECT_EQ(read.GetAddressesTOSize(), 4);
  EXPECT_EQ(read.GetAddressesCCSize(), 0);
  ASSERT_EQ(read.GetAddressesBCCSize(), 1);
  EXPECT_STREQ(read.GetAddressesBCC()[0].GetEmailAddress(), "bob@isp.example");
  EXPECT_STREQ(read.GetUserNameFROM(), "Carl");
  EXPECT_STREQ(read.GetEmailAddressFROM(), "carl@isp.example");
  EXPECT_STREQ(read.GetMailSubject(), "My new address");
  EXPECT_EQ(std::strlen(read.GetMailContent()), 255u);
  EXPECT_STREQ(read.GetAppName(), "notify");
  EXPECT_STREQ(read.GetMailHost(), "");
}

TEST(ComposeMail, TellsAMalformedFileFromAMissingOne) {
  // The length 3 is followed by only two letters, so the file ends inside a text. A missing file
  // gives FALSE, while a cut one throws.
  writeFile(mailFile, bytesOf("05 00 03 41 6E"));
  CComposeMail mail;
  EXPECT_FALSE(mail.FileMail("C:\\missing.dta", TRUE));
  try {
    mail.FileMail(mailFile, TRUE);
    ADD_FAILURE() << "a cut file was read";
  } catch (CArchiveException* exception) {
    EXPECT_EQ(exception->m_cause, CArchiveException::endOfFile);
    // MFC exceptions are caught by pointer, and whoever catches one without throwing it on must
    // delete it.
    exception->Delete();
  }
}

}  // namespace
