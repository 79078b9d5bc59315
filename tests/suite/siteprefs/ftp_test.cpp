#include "suite/siteprefs/ftp.h"

#include "suite/basekit/registry/stored_value.h"

namespace {

constexpr char webSpaceKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles\\ann\\WebSpace";

void makeProfile() {
  CProfile ann;
  ann.SetSTR(CProfile::FtpUserName, "ann");
  ann.SetSTR(CProfile::FtpServer, "ftp.isp.example");
  ann.SetSTR(CProfile::PW4, "s3cret", TRUE);
  ASSERT_EQ(ann.Save("ann"), 0);
}

TEST(WebSpaceSettings, BeginWithWhatTheProfileSays) {
  makeProfile();
  CFtp ftp;
  EXPECT_EQ(ftp.Load("ann"), 1);
  EXPECT_STREQ(ftp.GetFTPServer(), "ftp.isp.example");
  EXPECT_STREQ(ftp.GetPassword(), "s3cret");
  ftp.SetPassword("other");
  ftp.SetRemoteView(3);
  ftp.SetSynchValues(TRUE, FALSE, TRUE, FALSE, TRUE, FALSE);
  ASSERT_EQ(ftp.Save(), 0);
  EXPECT_EQ(basekit::readNumber(webSpaceKey, "Remote View"), 3u);
  EXPECT_LT(basekit::readText(HKEY_LOCAL_MACHINE, webSpaceKey, "Misc").Find("other"), 0);

  CFtp loaded;
  ASSERT_EQ(loaded.Load("ann"), 0);
  EXPECT_STREQ(loaded.GetPassword(), "other");
  EXPECT_EQ(loaded.GetRemoteView(), 3u);
  EXPECT_EQ(loaded.GetLocalView(), 1u);
  EXPECT_FALSE(loaded.GetSynchLocal());
  EXPECT_TRUE(loaded.GetSynchIncludeSubFolders());

  basekit::writeValue(HKEY_LOCAL_MACHINE, webSpaceKey, "Misc", CString("c2VjcmV0"));
  loaded.Load();
  EXPECT_STREQ(loaded.GetPassword(), "secret");
  basekit::writeValue(HKEY_LOCAL_MACHINE, webSpaceKey, "Misc", CString());
  loaded.Load();
  EXPECT_STREQ(loaded.GetPassword(), "");
}

TEST(WebSpaceSettings, KeepWhatAnotherWindowHasChangedMeanwhile) {
  makeProfile();
  CFtp().Save("ann");
  CFtp page, window;
  ASSERT_EQ(page.Load("ann"), 0);
  ASSERT_EQ(window.Load("ann"), 0);
  window.SetRemoteView(3);
  window.SaveListViewSettings();
  page.SetAutoConnect(FALSE);
  ASSERT_EQ(page.Save(), 0);
  ASSERT_EQ(window.Load("ann"), 0);
  EXPECT_EQ(window.GetRemoteView(), 3u);
  EXPECT_FALSE(window.GetAutoConnect());
}

TEST(WebSpaceSettings, AreHandedOnWithoutAccountAndPassword) {
  CFtp given, taken;
  given.SetName("ann");
  given.SetAccount("ann");
  given.SetPassword("s3cret");
  given.SetFTPServer("ftp.isp.example");
  given.SetShowToolbar(FALSE);
  taken.SetAccount("bob");
  taken.SetPassword("other");
  taken = given;
  EXPECT_STREQ(taken.GetFTPServer(), "ftp.isp.example");
  EXPECT_FALSE(taken.GetShowToolbar());
  EXPECT_STREQ(taken.GetAccount(), "bob");
  EXPECT_STREQ(taken.GetPassword(), "other");
}

TEST(WebSpaceSettings, HaveAFixedForm) {
  CFtp ftp;
  ftp.SetSynchValues(1, 0, 1, 1, 1, 0);
  ftp.SetShowToolbarText(0);
  ftp.SetRemoteView(3);
  ftp.SetWebspaceURL("http://www.example.org/~ann");
  ftp.SetFTPServer("ftp.example.org");
  CMemFile file;
  CArchive archive(&file, CArchive::store);
  ftp.Serialize(archive);
  archive.Close();
  EXPECT_EQ(file.GetLength(), 92u);

  file.SeekToBegin();
  CArchive input(&file, CArchive::load);
  CFtp read;
  read.Serialize(input);
  EXPECT_EQ(read.GetRemoteView(), 3u);
  EXPECT_STREQ(read.GetFTPServer(), "ftp.example.org");
}

TEST(TransferKeys, BelongToTheirProfile) {
  CFtp ftp;
  EXPECT_STREQ(ftp.GetTransferKey(), "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles");
  ftp.SetName("ann");
  EXPECT_STREQ(ftp.GetUploadKey(), CString(webSpaceKey) + "\\Transfer\\Upload");
  EXPECT_EQ(CFtp().Delete(), 1);
}

}  // namespace
