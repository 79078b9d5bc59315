// What all journeys share: a provider, a computer with the suite on it, and a person who works with
// the windows of its programs.
#pragma once

#include "platform/telephony/lines.h"
#include "tests/journeys/provider.h"
#include "tests/journeys/window.h"
#include "tests/realscreen/person.h"
#include "tests/suite/setup/power.h"

namespace journey {

using setup_test::installed;
using setup_test::Program;
using setup_test::runningPrograms;

// Nothing outlives the test.
class Computer : public testing::Test {
 protected:
  Computer() { platform::setLinePace(0); }
  ~Computer() override { setup_test::cutPower(); }

  Provider provider;
};

// The suite as its setup leaves it.
void installSuite();
// By the installed programs.
void becomeSubscriber(const Provider& provider, const CString& user, const CString& password);

// Until the shell is there. The first time a tip comes before it; it may also sign on by itself.
Window pressSignOn(const std::string& password = "");
// Starts the suite's program for it before.
Window signOn();
// Leaves the suite.
void signOff(const Window& shell);

// Fetches what waits and opens messages until the one with this subject is read.
void readsMail(const Window& shell, const std::string& subject);
// Answers the message that is open; what is asked before it goes out is up to the caller.
void answersMail(const Window& shell, const std::string& subject, const std::string& text);

// The files of the mail hold the letters as they came.
bool isStored(const std::string& text);

inline constexpr int openWebSpace = 650;  // the shell's command
// Puts "first.htm" into the web space of who has signed on, with all that lies beside it.
void putsUpAPage(const Window& shell, const Provider& provider, const std::string& content,
                 const std::string& user = "joe");

}  // namespace journey
