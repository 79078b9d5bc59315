// A letter in ten scripts, as the person reads it, answers it and gets the answer back.
#include "tests/support/languages.h"

#include "suite/postview/message/message_ids.h"
#include "tests/journeys/desk.h"

using namespace journey;

using Letters = Computer;

// Sends joe a letter from himself with greetings in ten scripts, reads it, answers with the same
// text and reads the answer once it is back in his mailbox. The subject mixes three scripts, and
// readsMail finds both letters by it. As it compares the start of the title, "RE: " tells the
// answer from the first letter.
TEST_F(Letters, InTenScriptsAreReadAndAnswered) {
  constexpr int writtenText = 7058;
  constexpr char subject[] = "Привет 請求書 दीदी";
  std::string text;
  for (const Greeting& each : greetings) text += each.text + std::string("\r\n");
  installSuite();
  becomeSubscriber(provider, "joe", "secret");
  provider.deliver("joe", "joe", subject, text);
  const Window shell = signOn();
  readsMail(shell, subject);
  person::looks("letters-read");
  shell.chooses(ID_MESSAGE_REPLY);
  const std::string answered = std::string("RE: ") + subject;
  EXPECT_TRUE(shell.showsTitle(answered)) << titleOf(shell);
  shell.type(writtenText, text);
  person::looks("letters-answer");
  shell.chooses(ID_MESSAGE_SEND);
  answer("check the spelling", secondButton);
  answer("Your mail has been sent", firstButton);
  readsMail(shell, answered);
  person::looks("letters-answered");
}
