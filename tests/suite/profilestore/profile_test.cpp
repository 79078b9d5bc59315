/*
 * Saves accounts with CProfile and reads them back, through new objects, from the registry itself
 * and in other programs. ann() makes the account that many of the tests start with, with two
 * mailboxes that are profiles of their own; stored() shows a value as it stands in the registry.
 * Save, Load and Delete answer 0 when they are done and 1 when they refuse. Secrets are set and
 * read with TRUE as the last argument, and come out enciphered with FALSE.
 */
#include "suite/profilestore/profile.h"

#include "suite/basekit/registry/profile_settings.h"
#include "suite/basekit/registry/registry.h"
#include "tests/bench/speed.h"
#include "tests/platform/telephony/phonebook.h"
#include "tests/support/second_program.h"

namespace {

constexpr char profilesKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles";
constexpr char seedKey[] = "CLSID\\{6C608C83-6968-49D2-BEED-BDF312B66206}\\Seed";

CString stored(LPCSTR profile, LPCSTR name) {
  CRegistry registry;
  CString text = "(none)";
  if (registry.Connect(HKEY_LOCAL_MACHINE) &&
      registry.OpenKey(CString(profilesKey) + "\\" + profile)) {
    registry.GetValue(name, text);
  }
  return text;
}

void addMailbox(CProfile& profile, const char* address) {
  auto mailbox = std::make_unique<CProfile>();
  mailbox->SetSTR(CProfile::EmailAddress, address);
  mailbox->SetSTR(CProfile::PW2, "box", TRUE);
  profile.m_mailboxes.AddTail(mailbox.release());
}

// "dad@isp.example:box "
std::string mailboxesOf(const CProfile& profile) {
  std::string list;
  for (POSITION place = profile.m_mailboxes.GetHeadPosition(); place;) {
    const CProfile& mailbox = *profile.m_mailboxes.GetNext(place);
    list += mailbox.GetName() + ":" + mailbox.GetSTR(CProfile::PW2, TRUE) + " ";
  }
  return list;
}

CProfile ann() {
  CProfile profile;
  profile.SetSTR(CProfile::PrimEmailID, "ann");
  profile.SetSTR(CProfile::Domain, "isp.example");
  profile.SetSTR(CProfile::PW2, "s3cret", TRUE);
  // The default is TRUE, so only a value that was really stored comes back as FALSE.
  profile.SetBOOL(CProfile::SendLog, FALSE);
  profile.SetDWORD(CProfile::CountryID, 49);
  addMailbox(profile, "kid@isp.example");
  addMailbox(profile, "dad@isp.example");
  return profile;
}

TEST(Profile, ManyAreSavedAndLoadedAsFast) {
  const int part = speed::tableFile() ? 50 : 3;
  const auto saveAndLoad = [](int first, int count) {
    return speed::bestOf(3, [=] {
      for (int i = first; i < first + count; ++i) {
        const CString name = CString(std::to_string(i).c_str()) + "@isp.example";
        ASSERT_EQ(ann().Save(name), 0);
        EXPECT_STREQ(CProfile(name).GetSTR(CProfile::PW2, TRUE), "s3cret");
      }
    });
  };
  // The first part must run first, so that the others meet a store that is already filled. With
  // 50, these are 50 and then 150 profiles: if each takes the same time, both together take 4
  // times the first part.
  const double first = saveAndLoad(0, part), others = saveAndLoad(part, 3 * part);
  speed::report(
      {"200 profiles saved and loaded", first + others, "4 times what 50 take", 4 * first, 1.5});
}

TEST(Profile, ComesBackAsItWasSaved) {
  CProfile profile = ann();
  // Given no name, Save makes one from the account and the domain.
  ASSERT_EQ(profile.Save(), 0);
  EXPECT_STREQ(profile.GetName(), "ann@isp.example");

  CProfile loaded("ann@isp.example");
  EXPECT_TRUE(loaded == profile);
  EXPECT_STREQ(loaded.GetSTR(CProfile::PW2, TRUE), "s3cret");
  EXPECT_FALSE(loaded.GetBOOL(CProfile::SendLog));
  EXPECT_EQ(loaded.GetDWORD(CProfile::CountryID), 49u);
  ASSERT_EQ(loaded.m_mailboxes.GetCount(), 2);
  POSITION place = loaded.m_mailboxes.GetHeadPosition();
  EXPECT_STREQ(loaded.m_mailboxes.GetNext(place)->GetSTR(CProfile::PW2, TRUE), "box");
  EXPECT_STREQ(loaded.m_mailboxes.GetNext(place)->GetName(), "dad@isp.example");

  loaded.m_mailboxes.RemoveAt(loaded.m_mailboxes.GetHeadPosition());
  loaded.SetSTR(CProfile::PW2, "other", TRUE);
  EXPECT_TRUE(loaded != profile);
  ASSERT_EQ(loaded.Save(), 0);
  EXPECT_EQ(CProfile("ann@isp.example").m_mailboxes.GetCount(), 1);
}

// Each loads the account before the other has saved it.
TEST(Profile, KeepsWhatAnotherProgramHasSavedMeanwhile) {
  ASSERT_EQ(ann().Save(), 0);
  CProfile first("ann@isp.example"), second("ann@isp.example");
  first.SetSTR(CProfile::Homepage, "http://first.example");
  addMailbox(first, "mum@isp.example");
  second.SetSTR(CProfile::City, "Atlanta", TRUE);
  second.m_mailboxes.RemoveAt(second.m_mailboxes.GetHeadPosition());
  second.m_mailboxes.GetAt(second.m_mailboxes.GetHeadPosition())
      ->SetSTR(CProfile::PW2, "new", TRUE);
  ASSERT_EQ(first.Save(), 0);
  ASSERT_EQ(second.Save(), 0);
  // The first still has kid and dad's old password in memory. Save must write only what this
  // object has changed itself, or both would return here.
  ASSERT_EQ(first.Save(), 0);  // brings nothing back that the second has changed

  const CProfile both("ann@isp.example");
  EXPECT_STREQ(both.GetSTR(CProfile::Homepage), "http://first.example");
  EXPECT_STREQ(both.GetSTR(CProfile::City, TRUE), "Atlanta");
  EXPECT_EQ(mailboxesOf(both), "dad@isp.example:new mum@isp.example:box ");
}

TEST(Profile, LosesNoMailboxToProgramsThatSaveAtOnceOrAreKilled) {
  const auto loadAndSave = [](int times) {
    for (int i = 0; i < times; ++i) {
      CProfile profile("ann@isp.example");
      profile.SetSTR(CProfile::Homepage, std::to_string(i).c_str());
      EXPECT_EQ(profile.Save(), 0);
    }
  };
  {
    SecondProgram begin([](const auto&) { ann().Save(); });
    begin.end();
  }
  for (int run = 0; run < 30; ++run) {
    // Tells 1 before its first save, so that the kill below falls into its thousand rounds and not
    // before them.
    SecondProgram killed([&](const auto& tell) { tell(1), loadAndSave(1000); });
    SecondProgram other([&](const auto& tell) { loadAndSave(3), tell(1); });
    ASSERT_EQ(killed.told(), 1u);
    ::usleep(static_cast<unsigned>(run) * 997 % 7000);
    // The wait differs from run to run, within 0 to 6999 microseconds, so that the kill can hit
    // different steps of a save: run 1 waits 997, run 8 waits 976.
    killed.kill();
    EXPECT_EQ(other.told(), 1u);
    // One more than the count, so that an empty list gives 1 and not 0; two mailboxes give 3.
    SecondProgram reader(
        [](const auto& tell) { tell(CProfile("ann@isp.example").m_mailboxes.GetCount() + 1u); });
    ASSERT_EQ(reader.told(), 3u) << "run " << run;
  }
}

TEST(Profile, KeepsSecretsEnciphered) {
  ann().Save();
  const CString password = stored("ann@isp.example", "PW2");
  EXPECT_EQ(password.GetLength(), 12);
  EXPECT_EQ(password.Find("s3cret"), -1);
  EXPECT_STREQ(CProfile("ann@isp.example").GetSTR(CProfile::PW2, FALSE), password);
  EXPECT_STREQ(CProfile::Decipher(password), "s3cret");
}

TEST(Profile, TakesWhatItLacksFromAllProfilesAndThenFromDefaults) {
  CProfile profile;
  EXPECT_EQ(profile.GetDWORD(CProfile::InServerPort), 110u);
  EXPECT_EQ(profile.GetDWORD(CProfile::OutServerPort), 25u);
  EXPECT_TRUE(profile.GetBOOL(CProfile::SendLog));
  EXPECT_TRUE(profile.GetBOOL(CProfile::PromptToTurnOnOffAutoDial));
  EXPECT_FALSE(profile.GetBOOL(CProfile::Dirty));
  EXPECT_STREQ(profile.GetSTR(CProfile::Theme), "SK001.DLL");
  EXPECT_STREQ(profile.GetSTR(CProfile::Company), "");
  EXPECT_STREQ(profile.GetSTR(CProfile::PW4, TRUE), "");

  // Values for all profiles. A profile without a domain of its own takes this one, and
  // AccessDomain in turn follows the domain.
  CProfile::SetGlobalSTR(CProfile::Domain, "isp.example");
  CProfile::SetGlobalSTR(CProfile::Field1, "shared", TRUE);
  profile.SetSTR(CProfile::PrimEmailID, "bob");
  EXPECT_STREQ(profile.GetSTR(CProfile::AccessDomain), "isp.example");
  EXPECT_EQ(profile.GetSTR(CProfile::Webspace).Right(5), "/~bob");
  EXPECT_STREQ(CProfile::GetGlobalSTR(CProfile::Field1, TRUE), "shared");
  EXPECT_STRNE(CProfile::GetGlobalSTR(CProfile::Field1, FALSE), "shared");
  ASSERT_EQ(profile.Save("Bob"), 0);
  EXPECT_STREQ(stored("Bob", "Domain"), "isp.example");
}

// A profile object that is loaded anew must not show the previous account's password.
TEST(Profile, ForgetsTheOldValuesWhenItIsLoadedAnew) {
  ann().Save();
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  // A key without values: the profile exists and loads, but has nothing to put in place of the old
  // password.
  registry.CreateKey(CString(profilesKey) + "\\Empty");
  CProfile profile("ann@isp.example");
  ASSERT_EQ(profile.Load("Empty"), 0);
  EXPECT_STREQ(profile.GetSTR(CProfile::PW2, TRUE), "");
  EXPECT_TRUE(profile.m_mailboxes.IsEmpty());
  // Loaded again so that there is something to forget: a failed load has to clear the object as
  // well.
  EXPECT_EQ(profile.Load("ann@isp.example"), 0);
  EXPECT_EQ(profile.Load("Missing"), 1);
  EXPECT_STREQ(profile.GetSTR(CProfile::PW2, TRUE), "") << "of the account before";
  EXPECT_TRUE(profile.m_mailboxes.IsEmpty());
  EXPECT_EQ(profile.Load(""), 1);
}

TEST(Profile, NamesLeadToNoOtherFolder) {
  CProfile profile = ann();
  for (const char* const name : {"x\\..\\..\\My Documents", "..", "a/b", "C:", "a\nb", "*"}) {
    EXPECT_EQ(profile.Save(name), 1) << name;
  }
  EXPECT_EQ(profile.Save("Ann & Bob's (old)"), 0);
  profile.SetSTR(CProfile::Domain, "x\\..\\..\\My Documents");
  // Without a name, Save makes one from the domain, which must pass the same check.
  profile.SetName("");
  EXPECT_EQ(profile.Save(), 1);
  profile.SetName("Ann");
  // The profile's name is good now, but one bad mailbox stops the whole save.
  addMailbox(profile, "..\\kid@isp.example");
  EXPECT_EQ(profile.Save(), 1);
  CStringArray names;
  CProfile::GetProfiles(names);
  // Only "Ann & Bob's (old)" is there: the refused ones, "Ann" among them, left nothing behind.
  EXPECT_EQ(names.GetSize(), 1);
}

TEST(Profile, DeletesOneAndNeverAll) {
  CProfile profile = ann();
  profile.Save("Home");
  profile.Save("Work");
  // An empty name would lead to the key above all profiles, so it is refused.
  EXPECT_EQ(CProfile().Delete(), 1);
  EXPECT_EQ(profile.Delete(""), 1);
  CStringArray names;
  ASSERT_EQ(CProfile::GetProfiles(names), 0);
  EXPECT_EQ(names.GetSize(), 2);
  // Deletes "Work", the name under which the object was saved last.
  EXPECT_EQ(profile.Delete(), 0);
  EXPECT_EQ(profile.Delete(), 1);
  CProfile::GetProfiles(names);
  ASSERT_EQ(names.GetSize(), 1);
  EXPECT_STREQ(names.GetAt(0), "Home");
}

TEST(Profile, TakesItsDialUpEntryAlong) {
  ann().Save("Home");
  // This entry has the suite's name in front and belongs to the profile. The other only looks like
  // it and must stay.
  makeEntry("Quorvanta Home", "555-1212");
  makeEntry("Home", "555-1213");
  EXPECT_EQ(CProfile().Delete("Home"), 0);
  // RasValidateEntryName accepts a name that could be given to a new entry, so success means that
  // the old one is gone.
  EXPECT_EQ(RasValidateEntryName(nullptr, "Quorvanta Home"), ERROR_SUCCESS);  // free again
  EXPECT_EQ(RasValidateEntryName(nullptr, "Home"), ERROR_ALREADY_EXISTS);
}

TEST(Profile, HasADefaultAsLongAsThereIsOne) {
  EXPECT_STREQ(CProfile::GetDefault(), "");
  CProfile profile = ann();
  profile.Save("Home");
  profile.Save("Work");
  // The first one saved becomes the default, and a later one doesn't take its place by itself.
  EXPECT_STREQ(CProfile::GetDefault(), "Home");
  EXPECT_EQ(profile.SetDefault(), 0);
  EXPECT_STREQ(CProfile::GetDefault(), "Work");
  profile.Delete("Work");
  EXPECT_STREQ(CProfile::GetDefault(), "Home");
  EXPECT_STREQ(CProfileReg::GetDefaultProfileName(), "Home");
}

TEST(Profile, CompletesItselfFromAccountAndPassword) {
  CProfile profile;
  EXPECT_FALSE(profile.Validate());
  profile.SetSTR(CProfile::PrimEmailID, "ann");
  EXPECT_FALSE(profile.Validate());
  profile.SetSTR(CProfile::PW2, "s3cret", TRUE);
  profile.SetSTR(CProfile::Domain, "isp.example");
  // Account, password and domain are enough, and Validate fills in the access data and address
  // checked below.
  EXPECT_TRUE(profile.Validate());
  EXPECT_STREQ(profile.GetSTR(CProfile::AccessID), "ann");
  EXPECT_STREQ(profile.GetSTR(CProfile::PW1, TRUE), "s3cret");
  EXPECT_STREQ(profile.GetSTR(CProfile::EmailAddress), "ann@isp.example");
}

// Two programs that start at once on a new computer must not overwrite each other's key.
TEST(Profile, SharesOneKeyAmongProgramsThatStartTogether) {
  const auto ownKey = [] {
    // A short number to compare instead of the text; the lowest bit is set, so it is never 0.
    return static_cast<std::uint32_t>(std::hash<CString>{}(CProfile::m_sEncryptionKey)) | 1;
  };
  std::vector<std::unique_ptr<SecondProgram>> programs;
  for (int i = 0; i < 4; ++i) {
    programs.push_back(std::make_unique<SecondProgram>([&](const SecondProgram::Tell& tell) {
      // A thread of its own: the forked one still has the number that it had in this program.
      std::thread([&] {
        CProfile::LoadEncryptionKey();
        tell(ownKey());
      }).join();
    }));
  }
  // Comes after the others were started, as they would otherwise only find a finished key.
  CProfile::LoadEncryptionKey();
  for (const auto& program : programs) EXPECT_EQ(program->told(), ownKey());

  CRegistry registry;
  CString text;
  registry.Connect(HKEY_CLASSES_ROOT);
  ASSERT_TRUE(registry.OpenKey(seedKey));
  registry.GetValue("", text);
  EXPECT_STREQ(text, CProfile::m_sEncryptionKey);
  EXPECT_EQ(text.GetLength(), 24);
}

TEST(Profile, NamesANewGuidInTheSuitesWay) {
  CString text, other;
  GetFormattedGuid(text);
  GetFormattedGuid(other);
  EXPECT_STRNE(text, other);
  EXPECT_EQ(text.GetLength(), 38);
  // Letters 15 to 18 are the third group, counted from 0 with the brace in front: small letters
  // there, capitals from 19 on.
  EXPECT_STREQ(text.Mid(15, 4), CString(text.Mid(15, 4)).MakeLower());
  EXPECT_STREQ(text.Mid(19), CString(text.Mid(19)).MakeUpper());
}

}  // namespace
