// What is said to a modem before and during a call.
#include "platform/telephony/modem/modem.h"

#include "platform/telephony/ras.h"
#include "tests/platform/line/played_modem.h"

namespace {

using platform::Modem;
using platform::ModemSettings;
using platform::SerialPort;

// The modem refers to the port, so the port is declared first: it is then made before the modem
// and destroyed after it. A failed opening is reported, but the test goes on.
struct OpenModem {
  explicit OpenModem(const PlayedModem& played) { EXPECT_EQ(port.open(played.port(), 115200), 0u); }
  SerialPort port;
  Modem modem{port};
};

TEST(Modem, HearsThePersonsSettingsAndTheNumberAsTheLocationDialsIt) {
  PlayedModem played;
  OpenModem open(played);
  // Each setting becomes a command of its own: volume 0 gives ATM0, not waiting for the dial tone
  // ATX3, and the person's own text follows an AT.
  EXPECT_EQ(open.modem.prepare({.volume = 0, .waitsForDialTone = false, .commands = "S11=50"}), 0u);
  EXPECT_EQ(open.modem.dial("P*70,9,1 (404) 555-1212"), 0u);
  EXPECT_EQ(open.modem.speed(), 33600u);
  const auto heard = played.heard();
  for (const char* const command : {"ATM0", "ATX3", "ATS11=50"})
    EXPECT_THAT(heard, testing::Contains(command));
  // The leading P, the star, the commas and the digits stay; blanks, brackets and the hyphen go.
  EXPECT_EQ(heard.back(), "ATDP*70,9,14045551212");
}

// A number of a list from outside must not give the modem an order of its own.
TEST(Modem, TakesNothingButANumberFromANumber) {
  PlayedModem played;
  OpenModem open(played);
  // A carriage return ends a command, so a number that kept it could start a second one. The
  // semicolon, the ampersand, the letters and the line breaks are dropped, and one command
  // remains.
  EXPECT_EQ(open.modem.dial("T555;&F\rZ\r\n1212"), 0u);
  EXPECT_THAT(played.heard(), testing::ElementsAre("ATDT5551212"));
  // Nothing in it can be dialed, so it is refused as a number.
  EXPECT_EQ(open.modem.dial("the office"), ERROR_BAD_PHONE_NUMBER);
}

TEST(Modem, TellsHowEachCallEnds) {
  struct Case {
    const char* word;
    DWORD error;
    DWORD speed;
  };
  for (const PlayedModem::Manner manner :
       {PlayedModem::Manner::usual, PlayedModem::Manner::noisy}) {
    // RINGING is only a step on the way, and the word after it decides. After CARRIER 31200 the
    // 115200 of CONNECT is the speed of the port and not of the line, so 31200 counts. Failed
    // calls leave the speed at 0.
    for (const auto& [word, error, speed] :
         {Case{"BUSY", ERROR_LINE_BUSY, 0}, Case{"NO ANSWER", ERROR_NO_ANSWER, 0},
          Case{"NO DIALTONE", ERROR_NO_DIALTONE, 0}, Case{"NO DIAL TONE", ERROR_NO_DIALTONE, 0},
          Case{"NO CARRIER", ERROR_NO_CARRIER, 0}, Case{"VOICE", ERROR_VOICE_ANSWER, 0},
          Case{"RINGING\r\n\r\nBUSY", ERROR_LINE_BUSY, 0}, Case{"ERROR", ERROR_FROM_DEVICE, 0},
          Case{"CARRIER 31200\r\n\r\nCONNECT 115200", 0, 31200},
          Case{"CONNECT 49333/ARQ/V90/LAPM", 0, 49333}}) {
      // A new modem for each case, so no speed or word is left over from the one before.
      PlayedModem played(manner);
      OpenModem open(played);
      played.sets("1212", word);
      EXPECT_EQ(open.modem.dial("555-1212"), error) << word;
      EXPECT_EQ(open.modem.speed(), speed) << word;
    }
  }
}

TEST(Modem, IsWaitedForWhenItIsSlowAndNotWhenItIsNone) {
  PlayedModem slow(PlayedModem::Manner::slow), none(PlayedModem::Manner::silent);
  EXPECT_EQ(OpenModem(slow).modem.prepare({}), 0u);
  EXPECT_EQ(OpenModem(none).modem.prepare({}), ERROR_DEVICE_NOT_READY);
  // What hangs there instead has heard nothing that it could mistake for an order.
  EXPECT_THAT(none.heard(), testing::Each("AT"));
}

// What hangs at a port may be anything, and what it says as long as it likes.
TEST(Modem, IsNotHeldUpByWhatNeverFallsSilentAndTakesNoNameFromIt) {
  // Each is an answer that can't serve as a name: a mere OK, control characters, and a text that
  // is too long.
  for (const char* const answer :
       {"OK", "\x1b[2J;=[]",
        "A name that is longer than anybody would give to a modem that is sold "
        "in shops, or to one that isn't"}) {
    PlayedModem played;
    played.calls(answer);
    OpenModem open(played);
    EXPECT_EQ(open.modem.name(), "") << answer;
  }
  PlayedModem chatters(PlayedModem::Manner::endless);
  OpenModem open(chatters);
  // No value at all, unlike the empty name above, which stands for a modem that answered properly
  // but gave no usable name.
  EXPECT_EQ(open.modem.name(), std::nullopt);
  EXPECT_EQ(open.modem.prepare({}), ERROR_DEVICE_NOT_READY);
  EXPECT_THAT(chatters.heard(), testing::Each("AT"));
}

TEST(Modem, ThatIsUnpluggedOrNoLongerWantedEndsTheCallAtOnce) {
  PlayedModem played;
  // The modem gives no word for this number, so dial would go on waiting if nothing else ended it.
  played.sets("1212", "");
  OpenModem open(played);
  // Waits until the modem has heard something, so that the plug is pulled during the call and not
  // before it.
  std::thread unplugs([&] {
    while (played.heard().empty()) std::this_thread::yield();
    played.isUnplugged();
  });
  EXPECT_EQ(open.modem.dial("555-1212"), ERROR_HARDWARE_FAILURE);
  unplugs.join();

  PlayedModem other;
  other.sets("1212", "");
  OpenModem stopped(other);
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  // dial watches the reading end of this pipe. Closing the writing end makes it readable, which
  // ends the call as if the person had given up.
  stopped.port.stopAt(ends[0]);
  std::thread stops([&] {
    while (other.heard().empty()) std::this_thread::yield();
    close(ends[1]);
  });
  EXPECT_EQ(stopped.modem.dial("555-1212"), ERROR_USER_DISCONNECTION);
  stops.join();
  close(ends[0]);
}

TEST(SerialPort, BelongsToOneAtATime) {
  PlayedModem played;
  // Lives outside the block below. When the block ends, first is destroyed and gives up the port,
  // and the same object can open it.
  SerialPort second;
  {
    OpenModem first(played);
    EXPECT_EQ(second.open(played.port(), 115200), ERROR_PORT_NOT_AVAILABLE);
  }
  EXPECT_EQ(second.open(played.port(), 115200), 0u);
  EXPECT_EQ(SerialPort().open("/dev/ttyS99", 115200), ERROR_PORT_NOT_FOUND);
  // An ordinary file is no port, even though it exists.
  EXPECT_EQ(SerialPort().open("/etc/passwd", 115200), ERROR_PORT_NOT_FOUND);
}

}  // namespace
