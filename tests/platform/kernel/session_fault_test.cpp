/*
 * Checks what a program is told when its home can't lock files, doesn't answer or can't share
 * memory. Each such home is entered in a forked child, which sends the message back through a
 * pipe.
 */
#include "platform/kernel/processes/session_fault.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

#include "tests/support/poor_home.h"

using platform::sessionFault;

namespace {

// What a program is told that starts in such a home.
std::string toldIn(PoorHome home) {
  int ends[2];
  if (::pipe(ends) != 0) return "no pipe";
  const pid_t program = ::fork();
  if (program == 0) {
    const std::string told = enterHome(home) ? sessionFault() : "no such home";
    ::_exit(::write(ends[1], told.data(), told.size()) < 0);
  }
  ::close(ends[1]);
  std::string told(1000, 0);
  // A failed read gives -1, which becomes an empty text here and so fails the comparison.
  told.resize(static_cast<std::size_t>(std::max<ssize_t>(::read(ends[0], told.data(), 1000), 0)));
  ::close(ends[0]);
  ::waitpid(program, nullptr, 0);
  return told;
}

}  // namespace

TEST(SessionFault, TellsAtOnceWhatAHomeLacks) {
  EXPECT_EQ(sessionFault(), "");
  EXPECT_THAT(toldIn(PoorHome::refusesLocks), testing::HasSubstr("can't lock files"));
  EXPECT_THAT(toldIn(PoorHome::hangsInLocks), testing::HasSubstr("doesn't answer"));
  EXPECT_THAT(toldIn(PoorHome::sharesNoMemory), testing::HasSubstr("can't share memory"));
}
