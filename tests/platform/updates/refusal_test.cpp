// What never reaches the channel's folder.
#include "platform/updates/channel_list.h"
#include "tests/platform/updates/support.h"

using namespace updates_test;

namespace {

// Nothing of the new version may arrive, and the notice says why. The one that waits stays.
void expectRefusal(Provider& provider, WORD notice) {
  // Each test comes here with its own fault and the notice it expects. The default folder is the
  // one that SetUp filled, so the good version is already in place.
  Caller caller(provider.address());
  // The lambda runs inside mrbIsUpdateAvailable and mrbUpdate. It answers 1 to the expected notice
  // and 0 to the others.
  caller.answer = [&](WORD code) {  // as the updater does
    if (code == notice) mrbClean(caller.session);
    return code == notice;
  };
  // The question alone must already fail with -1, before a download is tried. last() reads the
  // newest notice, so none may follow the expected one.
  EXPECT_EQ(caller.isAvailable(), -1);
  EXPECT_EQ(caller.last(), notice);
  EXPECT_EQ(caller.update(), updateFailed);
  EXPECT_EQ(caller.last(), notice);
  // content() leaves out the list, its signature and the drafts, so this compares the files of the
  // channel alone.
  EXPECT_EQ(caller.content(), (Files{{"a.dll", "good"}}));
  // The client itself is asked about the folder too, as the comparison above says nothing of the
  // list and signature.
  EXPECT_EQ(mrbVerifyEx(caller.session, updateVerifies), 0);
}

// Each test starts with "good" in the folder and "evil" on the server, and then spoils one thing.
// Without that fault the new version would be an ordinary update.
class Refusal : public testing::Test {
 protected:
  // The order matters: the first version has to be downloaded before the second is published. The
  // caller is local, so its session has ended when a test opens the next one on the same folder.
  void SetUp() override {
    provider.publish({{"a.dll", "good"}});
    Caller caller(provider.address());
    ASSERT_EQ(caller.update(), updateDownloaded);
    provider.publish({{"a.dll", "evil"}});
  }
  // Changes the first match and signs the result again with the good signer, so that only the
  // content of the list can be the reason for a refusal.
  void replace(const std::string& what, const std::string& with) {
    std::string list = provider.list();
    const std::size_t at = list.find(what);
    ASSERT_NE(at, std::string::npos) << list;
    provider.publishList(list.replace(at, what.size(), with));
  }
  // A signer of another authority, or one whose time is over.
  std::string makeSigner(const std::string& authority, int days, const std::string& use) {
    // Authority and signer are both paths without an ending. The result fits Provider::sign, which
    // adds .pem and .key itself. With -1 for days the certificate ended yesterday.
    const std::string signer = provider.folder() + "/signer";
    writeHost(signer + ".ext", "extendedKeyUsage=" + use);
    run("openssl req -new -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=Signer "
        "-keyout " +
        signer + ".key -out " + signer + ".csr 2>/dev/null && openssl x509 -req -in " + signer +
        ".csr -CA '" + authority + ".pem' -CAkey '" + authority + ".key' -days " +
        std::to_string(days) + " -extfile " + signer + ".ext -out " + signer + ".pem 2>/dev/null");
    return signer;
  }

  Provider provider;
};

TEST_F(Refusal, AListThatWasChangedAfterSigning) {
  // One more line end is enough. The list is written directly, since publishList would sign it
  // anew.
  provider.server.write("core/properties.txt", provider.list() + "\n");
  expectRefusal(provider, updateSignatureBad);
}

TEST_F(Refusal, AListWithoutSignature) {
  std::filesystem::remove(provider.server.filesFolder() + "/core/channel.sig");
  expectRefusal(provider, updateSignatureMissing);
}

TEST_F(Refusal, AnExpiredCertificate) {
  // The authority and the use are right here, and the list is unchanged, so only the time is
  // wrong.
  provider.sign(makeSigner(keys + "/authority", -1, "codeSigning"));
  expectRefusal(provider, updateCertificateBad);
}

TEST_F(Refusal, ACertificateThatIsNotForCode) {
  // Nine days are left and the authority is the right one, but the certificate is for mail.
  provider.sign(makeSigner(keys + "/authority", 9, "emailProtection"));
  expectRefusal(provider, updateCertificateBad);
}

TEST_F(Refusal, AnotherAuthority) {
  const std::string authority = provider.folder() + "/other";
  run("openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj '/O=Quorvanta "
      "Network/CN=Quorvanta Trust Network Class 3' -keyout " +
      authority + ".key -out " + authority + ".pem 2>/dev/null");
  // Time and use are in order. The root made above is simply not among those that Provider gave to
  // mrbSetTrust.
  provider.sign(makeSigner(authority, 9, "codeSigning"));
  expectRefusal(provider, updateCertificateBad);
}

TEST_F(Refusal, AnOlderListThanTheLastOne) {
  // Takes the leading 1 from the serial, so that 1700, for example, becomes 700, which is less
  // than what the folder has already seen.
  replace("Serial=1", "Serial=");
  expectRefusal(provider, updateAnswerDamaged);
}

TEST_F(Refusal, AListOfAnotherChannel) {
  // The list of "other" is well signed, but it is put in the place of "core", while its settings
  // were written for the other channel.
  provider.publish({{"a.dll", "evil"}}, "other");
  provider.publishList(provider.list("other"));
  expectRefusal(provider, updateAnswerDamaged);
}

TEST_F(Refusal, AFileThatIsNotAsTheListSays) {
  // The 8 steps over "[Files]" and its line end. The 64 characters after it are the hash of the
  // first file, which is also its name on the server.
  const std::string list = provider.list(), hash = list.substr(list.find("[Files]\n") + 8, 64);
  // As long as "evil", so the size fits and only the hash can tell them apart.
  provider.server.write("core/files/" + hash, "liar");
  // The list is good in this test, so expectRefusal, which wants -1 from isAvailable, does not
  // fit.
  Caller caller(provider.address());
  EXPECT_EQ(caller.update(), updateFailed);
  EXPECT_EQ(caller.last(), updateAnswerDamaged);
  EXPECT_EQ(caller.content(), (Files{{"a.dll", "good"}}));
}

TEST_F(Refusal, AServerThatNobodyKnows) {
  // This replaces the trust that Provider has set. The signer of the lists is still known, but the
  // authority of the web server is not.
  const std::string trusted = authority();  // not the one of the server
  const UpdateTrust trust{trusted.c_str(), ""};
  mrbSetTrust(&trust);
  expectRefusal(provider, updateAnswerDamaged);
  Caller plain(provider.server.address("/core"));
  EXPECT_EQ(plain.isAvailable(), -1) << "without TLS";
  EXPECT_EQ(plain.last(), updateChannelUnknown);
}

TEST(ChannelList, TakesNoNameThatLeadsElsewhere) {
  // Hash, size and header are well formed, so a refusal can only be due to the names.
  const auto takes = [](const std::vector<std::string>& names) {
    std::string text = "[Channel]\nSerial=1\n[Files]\n";
    for (const std::string& name : names) text += std::string(64, 'a') + " 1 " + name + "\n";
    return updates::ChannelList::read(text).has_value();
  };
  // Spaces, folders and leading dots are allowed: "..a" is a name of its own and no step upwards.
  EXPECT_TRUE(takes({"a.dll", "sub/a b.dll", "sub/deep/.x", "..a"}));
  // Steps upwards, absolute paths, drives, backslashes, empty parts, device names in either case
  // and with an ending, trailing dots, bytes outside plain text, and the channel's own signature
  // file.
  for (const char* name :
       {"../x",   "a/../../x", "/etc/x", "C:/x",  "C:x",         "..\\x",        "a\\b",
        "a//b",   "a/",        ".",      "a/./b", "nul",         "sub/COM1.txt", "x.",
        "sub./x", "x\x01",     "\xE4",   "a*",    "channel.SIG", "a=b"})
    EXPECT_FALSE(takes({name})) << name;
  // Windows does not tell these two apart, so one would overwrite the other.
  EXPECT_FALSE(takes({"a", "A"}));
  EXPECT_FALSE(takes({"a/b", "A"})) << "a file in place of a folder";
  EXPECT_FALSE(takes({std::string(300, 'a')}));
  // A hash of three characters instead of 64, and below it a size that does not fit into 64 bits.
  EXPECT_FALSE(updates::ChannelList::read("[Channel]\nSerial=1\n[Files]\nabc 1 a\n"));
  EXPECT_FALSE(updates::ChannelList::read("[Channel]\nSerial=1\n[Files]\n" + std::string(64, 'a') +
                                          " 99999999999999999999 a\n"));
}

}  // namespace
