/*
 * Lets two programs of one session talk through Channel, and checks what comes back. The second
 * program runs answerCalls: it serves Service::com, tells its number and stays, and the test sends
 * calls and notices to that number. A desktop process numbers the programs and listens on a socket
 * in the session's folder; two tests work with such a socket directly. Channel::instance() is
 * shared by all tests that run in one process, so what is registered there can outlast a test.
 */
#include "platform/desktop/channel.h"

#include <fcntl.h>
#include <sys/socket.h>

#include <future>

#include "platform/desktop/link.h"
#include "platform/desktop/rendezvous.h"
#include "platform/kernel/processes/session.h"
#include "tests/support/second_program.h"

namespace platform {
namespace {

using std::chrono::milliseconds;
using std::chrono::seconds;

// Answers each call with its text doubled, "silence" never, and counts notices in order.
void answerCalls(const SecondProgram::Tell& tell) {
  // An Answer that is destroyed unused ends its call as refused, as "drop" shows. Keeping a copy
  // here leaves the "silence" calls open until they time out or this program dies.
  static std::vector<Answer> unanswered;
  static std::string noted;
  Channel& channel = Channel::instance();
  channel.serve(Service::com, [](ProgramNumber, std::string_view request, Answer answer) {
    if (request == "silence") {
      unanswered.push_back(answer);
    } else if (request == "notes?") {
      answer(noted);
    } else if (request.starts_with("note ")) {
      noted += request.substr(5);
    } else if (request != "drop") {
      answer(std::string(request) + std::string(request));
    }
  });
  // The number is told only after serve, so whoever learns it finds the service in place.
  tell(channel.ownNumber());
  SecondProgram::stay();
}

CallResult ask(ProgramNumber program, std::string_view request, milliseconds limit = seconds(20)) {
  return Channel::instance().call(program, Service::com, request, limit);
}

// Watches the desktop's socket for about 500 x 10 ms = 5 seconds and is true once the file is
// gone.
bool runFolderBecomesFree() {
  const std::string socket = sessionFile("run/desktop");
  for (int i = 0; i < 500; ++i) {
    if (::access(socket.c_str(), F_OK) != 0) return true;
    std::this_thread::sleep_for(milliseconds(10));
  }
  return false;
}

TEST(Channel, CarriesCallsAndNoticesToAnotherProgramInOrder) {
  SecondProgram other(answerCalls);
  const ProgramNumber number = other.told();
  ASSERT_NE(number, 0u);
  EXPECT_NE(number, Channel::instance().ownNumber());
  EXPECT_EQ(ask(number, "tele").data, "teletele");

  const std::string large(1'000'000, 'x');
  // EXPECT_TRUE keeps a failure from printing two million characters.
  EXPECT_TRUE(ask(number, large).data == large + large);

  std::string expected;
  for (char letter = 'a'; letter <= 'z'; ++letter) {
    expected += letter;
    EXPECT_TRUE(Channel::instance().notify(number, Service::com, std::string("note ") + letter));
  }
  // The call is sent after 26 notices, so the full alphabet comes back only if calls don't
  // overtake notices.
  EXPECT_EQ(ask(number, "notes?").data, expected);
}

TEST(Channel, EndsEveryCallWithAnAnswerOrAnError) {
  SecondProgram other(answerCalls);
  const ProgramNumber number = other.told();
  EXPECT_EQ(ask(number, "drop").error, CallError::refused);
  EXPECT_EQ(Channel::instance().call(number, Service::telephony, "").error, CallError::refused);
  EXPECT_EQ(ask(number, "silence", milliseconds(20)).error, CallError::timedOut);
  EXPECT_EQ(ask(number + 77, "anybody?").error, CallError::noSuchProgram);
  EXPECT_EQ(ask(number, std::string(Link::largestBody + 1, 'x')).error, CallError::badData);

  // The handler may stay with the Channel after this test, so it shares ownership of the number
  // instead of referring to a local.
  const auto gone = std::make_shared<std::atomic<ProgramNumber>>(0);
  Channel::instance().onProgramGone([gone](ProgramNumber program) {
    *gone = program;
    gone->notify_all();
  });
  std::promise<CallError> waiting;
  Channel::instance().callAsync(number, Service::com, "silence",
                                [&](const CallResult& result) { waiting.set_value(result.error); });
  // Its answer shows that the "silence" sent before it has arrived too, so the kill meets a call
  // that is really waiting.
  ask(number, "now it has been asked");
  other.kill();
  EXPECT_EQ(waiting.get_future().get(), CallError::programDied);
  gone->wait(0);
  EXPECT_EQ(*gone, number);
  EXPECT_EQ(ask(number, "still there?").error, CallError::noSuchProgram);
  EXPECT_FALSE(Channel::instance().notify(number, Service::com, "hello?"));
}

TEST(Channel, LetsAWaitingThreadServeWhatIsSentToIt) {
  SecondProgram other(answerCalls);
  const ProgramNumber number = other.told();
  std::atomic<int> queued = 0;
  int served = 0;
  const auto waiting = std::this_thread::get_id();
  std::thread sender([&] {
    // The count goes up before the wake, so that a woken thread finds something. Several wakes may
    // fall together: exchange(0) then takes, say, 3 at once and adds 3 to served.
    for (int i = 0; i < 100; ++i) {
      ++queued;
      Channel::wake(waiting);
    }
  });
  // On a busy machine the sender may need longer than one call waits.
  for (int call = 0; call < 50 && served < 100; ++call)
    EXPECT_EQ(Channel::instance()
                  .call(number, Service::com, "silence", milliseconds(200),
                        [&] { served += queued.exchange(0); })
                  .error,
              CallError::timedOut);
  sender.join();
  EXPECT_EQ(served, 100);
}

TEST(Channel, OneDesktopServesProgramsThatStartTogetherAndEndsAfterTheLast) {
  std::vector<std::unique_ptr<SecondProgram>> programs;
  // All eight are started before any number is read, so that they start side by side. Numbers
  // given in sequence by a single desktop lie 8 - 1 = 7 apart.
  for (int i = 0; i < 8; ++i) programs.push_back(std::make_unique<SecondProgram>(answerCalls));
  std::set<ProgramNumber> numbers;
  for (const auto& program : programs) numbers.insert(program->told());
  EXPECT_EQ(numbers.size(), 8u);
  EXPECT_EQ(*numbers.rbegin() - *numbers.begin(), 7u) << "one desktop has counted them all";
  programs.clear();
  EXPECT_TRUE(runFolderBecomesFree());
}

TEST(Channel, TheSessionFolderMayHaveALongPath) {
  // With 200 characters in its last part the path is too long for sun_path, which holds 108 bytes
  // on Linux. The address is therefore made from the open folder, which must stay open until bind.
  const std::string path = sessionFolder() + "/" + std::string(200, 'n');
  ASSERT_TRUE(std::filesystem::create_directory(path));
  const Descriptor folder(::open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
  const Descriptor socket(::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0));
  const sockaddr_un address = desktopAddress(folder);
  EXPECT_EQ(::bind(socket.number(), reinterpret_cast<const sockaddr*>(&address), sizeof address),
            0);
  EXPECT_TRUE(std::filesystem::is_socket(path + "/desktop"));
}

Descriptor rawConnection() {
  const Descriptor folder = openRunFolder();
  const sockaddr_un address = desktopAddress(folder);
  Descriptor socket(::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0));
  if (::connect(socket.number(), reinterpret_cast<const sockaddr*>(&address), sizeof address) !=
      0) {
    return {};
  }
  return socket;
}

TEST(Channel, DropsDamagedPeersAndGoesOn) {
  SecondProgram other(answerCalls);
  const ProgramNumber number = other.told();
  ASSERT_TRUE(ask(number, "first"));

  const auto header = [](std::uint32_t size, FrameKind kind, std::uint8_t hasFile) {
    const FrameHeader bytes{size, Service::desktop, kind, hasFile, 7};
    return std::string(reinterpret_cast<const char*>(&bytes), sizeof bytes);
  };
  const std::string damaged[] = {
      std::string(4096, '\xFF'), header(0xFFFFFFFF, FrameKind::call, 0), header(0, FrameKind{0}, 0),
      header(0, FrameKind::introduce, 1),  // announces a file that isn't there
  };
  for (const std::string& bytes : damaged) {
    // Each damage needs a connection of its own, as the desktop closes it afterwards. The reading
    // below goes on until that happens, so a desktop that kept the connection would hold the test
    // up.
    const Descriptor socket = rawConnection();
    ASSERT_TRUE(socket);
    ASSERT_EQ(::send(socket.number(), bytes.data(), bytes.size(), MSG_NOSIGNAL),
              static_cast<ssize_t>(bytes.size()));
    char rest[256];
    while (::recv(socket.number(), rest, sizeof rest, 0) > 0) continue;  // the desktop hangs up
  }
  // Half a frame, a frame without sense, then silence.
  const Descriptor slow = rawConnection();
  ::send(slow.number(), "\x08", 1, MSG_NOSIGNAL);
  const Descriptor senseless = rawConnection();
  const std::string request = header(3, FrameKind::call, 0) + "abc" + header(0, FrameKind::gone, 0);
  ::send(senseless.number(), request.data(), request.size(), MSG_NOSIGNAL);
  // Both bad connections are still open here: the desktop must serve others while one frame stays
  // unfinished.
  EXPECT_EQ(ask(number, "still well").data, "still wellstill well");
}

}  // namespace
}  // namespace platform
