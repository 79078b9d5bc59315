// Two people share a computer for a week. One of them is removed from it, and comes back.
#include "suite/dialprefs/resource.h"
#include "suite/postprefs/mail.h"
#include "tests/journeys/desk.h"

using namespace journey;

namespace {

CString profileOf(const std::string& user) { return CString(user) + "@quorvanta.example"; }

class TwoPeople : public Computer {
 protected:
  // Fetches the account and then changes the mail settings stored under that user's profile, so
  // each of the two people has settings of their own. It serves for joining the first time and for
  // coming back.
  void joins(const std::string& user, bool leavesMailOnServer) {
    // The second password is full of characters that have a meaning in addresses and forms, so it
    // works only if they are passed on unchanged.
    becomeSubscriber(provider, CString(user), user == "joe" ? "secret" : "p:a%ss|w@rd/1=2");
    CMail mail;
    mail.Load(profileOf(user));
    mail.SetLeaveOnServer(leavesMailOnServer);
    mail.SetWriteMessgeFormat(1);  // text
    mail.SetSpellCheck(FALSE);
    mail.SetDontWarnSpellCheck(TRUE);
    mail.SetAutoAddToAddressBookOnSend(FALSE);
    mail.SetDontConfirmDelivery(TRUE);
    EXPECT_EQ(mail.Save(), 0);
  }

  // Signs on, reads what came today, answers it, puts up a page and leaves.
  void spends(const std::string& day, const std::string& user) {
    SCOPED_TRACE(day + " of " + user);
    // Each call takes the next date, whatever day it names: the first is 4 January 2027, and the
    // fifth, called Sunday, is the 8th.
    platform::setSystemTime({2027, 1, 0, m_date++, 9, 0, 0, 0});
    // signOn isn't told a user, so the default profile has to be changed before it.
    CProfile::SetDefault(profileOf(user));
    // The answer contains the words of the letter. Waiting for the whole answer below therefore
    // can't be satisfied by the letter itself.
    const std::string letter = day + " for " + user, answer = "Thank you for " + letter;
    provider.deliver(user, "support", letter, "This is " + letter);
    const Window shell = signOn();
    readsMail(shell, letter);
    answersMail(shell, letter, answer);
    // Signing off waits until the answer has reached the provider, so that it isn't cut off on its
    // way.
    EXPECT_TRUE(waitFor([&] { return provider.mailOf("support").find(answer) != answer.npos; }))
        << openWindows();
    putsUpAPage(shell, provider, "<title>" + letter + "</title>", user);
    signOff(shell);
    EXPECT_TRUE(waitFor([] { return !runningPrograms().contains("browser.exe"); }))
        << openWindows();
  }

  // In Sign On, by who is the last one that used it.
  static void removes(const std::string& user) {
    constexpr int configure = 101, manageProfiles = 100;
    CProfile::SetDefault(profileOf(user));
    const Program program(installed("Quorvanta.exe"));
    const Window dialog = waitForWindow(nullptr, "Quorvanta 5.0 - Sign On");
    dialog.press(configure);
    dialogWith(manageProfiles).press(manageProfiles);
    const Window settings = dialogWith(IDC_REMOVE_PROFILE);
    settings.press(IDC_REMOVE_PROFILE);
    answer("remove the selected profile (" + user, firstButton);
    // The folder may vanish some time after the question is answered, so this is awaited before
    // the settings are closed.
    EXPECT_TRUE(waitFor([&] { return !PathExists(GetProfileDir(profileOf(user))); }));
    settings.press(IDOK);
    waitForWindow(nullptr, "Quorvanta 5.0 - Sign On").press(IDCANCEL);
    EXPECT_TRUE(program.ends()) << openWindows();
  }

  // Of these words, those that stand anywhere in his folder on this computer.
  static std::vector<std::string> foundHere(const std::string& user,
                                            const std::vector<std::string>& words) {
    // The files are joined into one text, so it doesn't matter which of them holds a word. A file
    // that can't be read adds nothing.
    std::string all;
    const std::string folder = platform::hostPath(GetProfileDir(profileOf(user)).GetString());
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
      if (entry.is_regular_file()) all += platform::readHostFile(entry.path()).value_or("");
    return foundIn(all, words);
  }
  static std::vector<std::string> foundIn(const std::string& text,
                                          const std::vector<std::string>& words) {
    std::vector<std::string> found;
    // The result follows the order of the words and not their places in the text. The order in
    // which a folder lists its files therefore can't disturb the comparison with ElementsAre.
    std::ranges::copy_if(words, std::back_inserter(found), [&](const std::string& word) {
      return text.find(word) != std::string::npos;
    });
    return found;
  }
  // Looks at the top level of the user's web space. Unlike mailOf, it throws if the folder doesn't
  // exist, so the user must have put up a page before.
  std::string pagesOf(const std::string& user) const {
    std::string all;
    for (const auto& page :
         std::filesystem::directory_iterator(provider.folder() + "/webspace/" + user))
      all += platform::readHostFile(page.path()).value_or("");
    return all;
  }

 private:
  WORD m_date = 4;
};

}  // namespace

TEST_F(TwoPeople, FindAllOfTheirsAndNothingOfTheOthers) {
  using testing::ElementsAre;
  installSuite();
  for (const char* const user : {"joe", "ann"}) joins(user, true);
  spends("Monday", "joe");
  spends("Tuesday", "ann");
  spends("Wednesday", "joe");
  removes("joe");
  spends("Friday", "ann");
  // Joe's folder went with his profile, but his mail had been left on the server. Now he fetches
  // Monday and Wednesday again, and because he no longer leaves mail there, his mailbox at the
  // provider must be empty at the end.
  joins("joe", false);
  spends("Sunday", "joe");

  const std::vector<std::string> all = {"Monday for joe", "Tuesday for ann", "Wednesday for joe",
                                        "Friday for ann", "Sunday for joe"};
  EXPECT_THAT(foundHere("joe", all), ElementsAre(all[0], all[2], all[4]));
  EXPECT_THAT(foundHere("ann", all), ElementsAre(all[1], all[3]));
  EXPECT_EQ(provider.mailOf("joe"), "") << "he has all of it here";
  EXPECT_THAT(foundIn(provider.mailOf("ann"), all), ElementsAre(all[1], all[3]));
  // Each new page takes the place of the former one, so just the title of the last day is left for
  // each user.
  EXPECT_THAT(foundIn(pagesOf("joe"), all), ElementsAre(all[4]));
  EXPECT_THAT(foundIn(pagesOf("ann"), all), ElementsAre(all[3]));
}
