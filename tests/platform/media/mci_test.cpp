// Sounds and films in a window, as programs play them: by messages, with notices to the parent.
#include "platform/media/mci.h"

#include <filesystem>
#include <random>

#include "platform/kernel/kernel.h"
#include "platform/media/sound.h"
#include "tests/platform/media/clips.h"
#include "tests/platform/windows/test_window.h"

using namespace platform::test;

namespace {

constexpr char tone[] = "C:\\tone.wav", film[] = "C:\\film.avi";

// The members' order matters: modes is made before parent and destroyed after it, so the parent's
// handler finds the list alive whenever a notice comes, even while the parent is being destroyed.
struct Player {
  explicit Player(const char* file)
      : parent(WS_POPUP | WS_VISIBLE, {100, 100, 400, 300}, nullptr,
               [this](UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
                 if (message != MCIWNDM_NOTIFYMODE) return std::nullopt;
                 const HWND teller(static_cast<DWORD>(wParam));
                 // The place is asked for while the notice is still being handled, so each entry
                 // pairs a mode with the position at that moment. A sound of 300 ms ends with the
                 // pair of MCI_MODE_STOP and 300.
                 modes.emplace_back(lParam, SendMessage(teller, MCIWNDM_GETPOSITION, 0, 0));
                 return 1;
               }) {
    window = MCIWndCreate(parent, nullptr, MCIWNDF_NOTIFYMODE | MCIWNDF_NOPLAYBAR, file);
  }
  LRESULT send(UINT message, LPARAM lParam = 0) { return SendMessage(window, message, 0, lParam); }
  LRESULT mode() { return send(MCIWNDM_GETMODE); }
  LRESULT position() { return send(MCIWNDM_GETPOSITION); }

  std::vector<std::pair<LRESULT, LRESULT>> modes;  // with the place that was seen then
  TestWindow parent;
  HWND window;
};

TEST(Mci, ASoundPlaysPausesAndEndsAtItsEnd) {
  clips::write(tone, clips::wave(300));
  Player player(tone);
  ASSERT_TRUE(player.window);
  EXPECT_EQ(player.mode(), MCI_MODE_STOP);
  EXPECT_EQ(player.send(MCIWNDM_GETSTART), 0);
  EXPECT_EQ(player.send(MCIWNDM_GETEND), 300);
  RECT size{1, 1, 1, 1};
  player.send(MCIWNDM_GET_SOURCE, reinterpret_cast<LPARAM>(&size));
  EXPECT_TRUE(IsRectEmpty(&size));

  player.send(MCI_PLAY);
  // Pausing waits until the position has left 0, so that the pause falls into the middle of the
  // sound.
  EXPECT_TRUE(pumpUntil([&] { return player.position() > 0; }));
  player.send(MCI_PAUSE);
  EXPECT_EQ(player.mode(), MCI_MODE_PAUSE);
  const LRESULT paused = player.position();
  // If the clock ran on during the pause, these 30 ms would show as a higher position.
  Sleep(30);
  EXPECT_EQ(player.position(), paused);
  player.send(MCI_RESUME);
  // The four notices are play, pause, play again on resuming, and stop at the end.
  EXPECT_TRUE(pumpUntil([&] { return player.modes.size() == 4; }));
  EXPECT_EQ(player.position(), 300);
  EXPECT_EQ(player.modes.back(), std::pair(MCI_MODE_STOP, LRESULT{300}));
  // A sound that stands at its end starts over. Were it to go on from 300, the position could not
  // be below 300 here.
  player.send(MCI_PLAY);
  EXPECT_LT(player.position(), 300) << "from its beginning again";
}

// Whoever asks first, the parent hears of the end before the place is seen.
TEST(Mci, TheParentHearsOfTheEndFirst) {
  clips::write(tone, clips::wave(50));
  Player player(tone);
  player.send(MCI_PLAY);
  // The sleep outlasts the 50 ms of sound but handles no messages, so only the notice of playing
  // has come. Asking for the position must then bring the notice of the end before it returns 50,
  // which makes two.
  Sleep(60);
  EXPECT_EQ(player.modes.size(), 1u);
  EXPECT_EQ(player.position(), 50);
  EXPECT_EQ(player.modes.size(), 2u);
}

// The red part of a film's picture is the number of its frame, so a single pixel inside the
// picture tells which frame is shown: frame 7 gives QColor(7, 0, 200).
QColor middleOf(const Player& player) { return screenshot(player.parent).pixelColor(16, 12); }

TEST(Mci, AFilmShowsEachFrameAtItsTime) {
  for (const bool withSound : {false, true}) {
    clips::write(film, clips::film(10, withSound));
    Player player(film);
    ASSERT_TRUE(player.window);
    EXPECT_EQ(player.send(MCIWNDM_GETEND), 10);
    RECT size{};
    player.send(MCIWNDM_GET_SOURCE, reinterpret_cast<LPARAM>(&size));
    EXPECT_EQ(size.right, clips::width);
    EXPECT_EQ(size.bottom, clips::height);
    // The order mixes a jump back (7 to 2), a step to the next frame (2 to 3), the last frame and
    // the first one, so a picture can't be right merely because frames were shown in sequence.
    for (const int frame : {7, 2, 3, 9, 0}) {
      player.send(MCI_SEEK, frame);
      EXPECT_EQ(player.position(), frame);
      EXPECT_EQ(middleOf(player), QColor(frame, 0, 200)) << frame;
    }
    // The end is position 10, one past the last frame, which is 9. The picture therefore stays
    // that of frame 9.
    player.send(MCI_SEEK, MCIWND_END);
    EXPECT_EQ(player.position(), 10);
    EXPECT_EQ(middleOf(player), QColor(9, 0, 200));
    // Seeking in a stopped film changes no mode, so nothing was told. This has to be checked
    // before the film plays for the first time.
    EXPECT_TRUE(player.modes.empty()) << "it stood all the time";
    player.send(MCI_SEEK, MCIWND_START);
    // The time is taken before playing starts, so the difference covers the whole run: ten frames
    // may not pass in less than ten frame periods.
    const DWORD began = GetTickCount();
    player.send(MCI_PLAY);
    EXPECT_TRUE(pumpUntil([&] { return player.mode() == MCI_MODE_STOP; }));
    EXPECT_GE(GetTickCount() - began, 10 * clips::framePeriod);
    // The zoom is a percentage, so 200 makes the client area twice as wide as the film.
    player.send(MCIWNDM_SETZOOM, 200);
    GetClientRect(player.window, &size);
    EXPECT_EQ(size.right, 2 * clips::width);
  }
}

TEST(Mci, WhatIsNoClipIsRefused) {
  clips::write("C:\\text.wav", "no sound at all");
  clips::write("C:\\empty.avi", "");
  clips::write("C:\\cut.avi", clips::film(10).substr(0, 200));
  // Each Player lives only until its check is done, so a refused file leaves no parent window
  // behind for the next one.
  for (const char* const file : {"C:\\none.avi", "C:\\text.wav", "C:\\empty.avi", "C:\\cut.avi"})
    EXPECT_FALSE(Player(file).window) << file;
}

TEST(Mci, ADamagedFilmShowsWhatItCan) {
  const std::string whole = clips::film(20, true);
  // Half of the bytes are gone, but the start of the file still tells of 20 frames, and that
  // remains the length.
  clips::write(film, whole.substr(0, whole.size() / 2));
  Player player(film);
  ASSERT_TRUE(player.window);
  EXPECT_EQ(player.send(MCIWNDM_GETEND), 20);
  player.send(MCI_SEEK, 3);
  EXPECT_EQ(middleOf(player), QColor(3, 0, 200));
  player.send(MCI_SEEK, 18);
  // Only the blue that the frames share is compared, which leaves open which frame stands in for
  // one that can't be read.
  EXPECT_EQ(middleOf(player).blue(), 200);
}

// The length that a damaged file tells isn't what anybody should wait for.
TEST(Mci, ASoundIsAsLongAsItsSamples) {
  std::string wave = clips::wave(200);
  // The length of the samples is the four bytes right after the name "data". Replacing them in
  // place leaves the samples as they were, so just the told length is wrong.
  const std::size_t length = wave.find("data") + 4;
  for (const DWORD told : {0x7FFFFFFFu, 0xFFFFFFFFu, 0u}) {
    wave.replace(length, 4, clips::number(told));
    clips::write(tone, wave);
    Player player(tone);
    EXPECT_LE(player.send(MCIWNDM_GETEND), 250) << told;
  }
}

TEST(Mci, TheParentMayCloseItWhenItHearsOfTheEnd) {
  clips::write(tone, clips::wave(30));
  // After 40 ms the sound of 30 ms is over, but no message was handled, so the notice of the end
  // is still due when the command arrives. The parent then destroys the window while that window
  // is in the middle of the command, and each kind of command has to cope with this.
  for (const UINT command : {MCI_PLAY, MCI_STOP, MCI_PAUSE, MCI_SEEK, MCIWNDM_GETPOSITION}) {
    // The handler takes this by reference because the parent must exist before the window can be
    // made in it.
    HWND window;
    TestWindow parent(WS_POPUP | WS_VISIBLE, {100, 100, 400, 300}, nullptr,
                      [&](UINT message, WPARAM, LPARAM mode) -> std::optional<LRESULT> {
                        if (message != MCIWNDM_NOTIFYMODE) return std::nullopt;
                        if (mode == MCI_MODE_STOP) DestroyWindow(window);
                        return 1;
                      });
    window = MCIWndCreate(parent, nullptr, MCIWNDF_NOTIFYMODE | MCIWNDF_NOPLAYBAR, tone);
    SendMessage(window, MCI_PLAY, 0, 0);
    Sleep(40);
    SendMessage(window, command, 0, 0);
    EXPECT_FALSE(IsWindow(window)) << command;
  }
}

TEST(Mci, DamagedClipsHarmNobody) {
  std::mt19937 random(14);  // NOLINT: the same damage each time
  for (int i = 0; i < 120; ++i) {
    // Even rounds make a wave, odd ones a film, with sound in rounds 1, 5, 9 and so on. The waves
    // too are stored under the film's name.
    std::string clip = i % 2 ? clips::film(4, i % 4 == 1) : clips::wave(60);
    // Two rounds of three damage only the first 400 bytes, where the headers are; every third
    // round may hit any byte. One to nine bytes are overwritten each time.
    const std::size_t reach = i % 3 ? std::min<std::size_t>(clip.size(), 400) : clip.size();
    for (int change = 0; change < 1 + i % 9; ++change)
      clip[random() % reach] = static_cast<char>(random());
    clips::write(film, clip);
    Player player(film);
    // Being refused is as good a result as being opened. Nothing is compared here: the test fails
    // by a crash or by not coming to an end.
    if (!player.window) continue;
    player.send(MCI_PLAY);
    player.send(MCI_SEEK, static_cast<LPARAM>(random() % 5));
    screenshot(player.parent);
    player.send(MCI_SEEK, MCIWND_END);
    screenshot(player.parent);
  }
}

TEST(Mci, AFileMayVanishAndTenClipsPlayAtOnce) {
  clips::write(film, clips::film(6, true));
  std::vector<std::unique_ptr<Player>> players;
  for (int i = 0; i < 10; ++i) players.push_back(std::make_unique<Player>(film));
  // The file goes after all ten clips were opened and before one of them plays, so playing can't
  // depend on finding it by name again.
  std::filesystem::remove(platform::hostPath(film));
  for (const auto& player : players) player->send(MCI_PLAY);
  DestroyWindow(players[3]->window);
  SendMessage(players[4]->window, WM_CLOSE, 0, 0);
  for (std::size_t i = 0; i < players.size(); ++i) {
    // These two windows are gone, one destroyed and one closed by message; the other eight must
    // still reach their end.
    if (i == 3 || i == 4) continue;
    EXPECT_TRUE(pumpUntil([&] { return players[i]->mode() == MCI_MODE_STOP; }));
    EXPECT_EQ(players[i]->position(), 6);
  }
}

TEST(Mci, DevicesTellWhetherTheyCanPlay) {
  // The parameters are shared by both calls of open, so the device number that the successful one
  // writes is at hand for closing it.
  MCI_OPEN_PARMS opening{};
  const auto open = [&](const char* type) {
    opening.lpstrDeviceType = type;
    return mciSendCommand(0, MCI_OPEN, MCI_OPEN_TYPE, reinterpret_cast<DWORD_PTR>(&opening));
  };
  EXPECT_EQ(open("digitalcamera"), MCIERR_INVALID_DEVICE_NAME);
  EXPECT_EQ(open("AVIVideo"), 0u);
  EXPECT_EQ(mciSendCommand(opening.wDeviceID, MCI_CLOSE, 0, 0), 0u);

  clips::write(tone, clips::wave(100));
  Player player(tone);
  // From 20 to 20 is an empty stretch: nothing is heard, and the result tells just whether the
  // device could play.
  MCI_PLAY_PARMS nowhere{0, 20, 20};
  const auto test = [&] {
    // The device number is asked for on each call. Once the window is destroyed that question
    // yields 0, which is no device.
    return mciSendCommand(static_cast<MCIDEVICEID>(player.send(MCIWNDM_GETDEVICEID)), MCI_PLAY,
                          MCI_FROM | MCI_TO, reinterpret_cast<DWORD_PTR>(&nowhere));
  };
  EXPECT_EQ(test(), 0u);
  platform::setSoundDevice(platform::SoundDevice::busy);
  EXPECT_EQ(test(), MCIERR_WAVE_OUTPUTSINUSE);
  platform::setSoundDevice(platform::SoundDevice::none);
  EXPECT_EQ(test(), 0u) << "it plays by the clock";
  EXPECT_EQ(player.mode(), MCI_MODE_STOP);
  DestroyWindow(player.window);
  EXPECT_EQ(test(), MCIERR_INVALID_DEVICE_ID);
}

TEST(Sound, OneAtATimeWithOrWithoutWaiting) {
  using platform::SoundDevice;
  platform::setSoundDevice(SoundDevice::none);
  EXPECT_EQ(waveOutGetNumDevs(), 0u);
  platform::setSoundDevice(SoundDevice::silent);
  EXPECT_EQ(waveOutGetNumDevs(), 1u);
  clips::write(tone, clips::wave(1000));
  const auto timeOf = [](auto play) {
    const DWORD began = GetTickCount();
    play();
    return GetTickCount() - began;
  };
  // The sound lasts 1000 ms, so a waiting call can't return sooner, while one that doesn't wait
  // must.
  EXPECT_GE(timeOf([] { EXPECT_TRUE(PlaySound(tone, nullptr, SND_SYNC | SND_FILENAME)); }), 1000u);
  EXPECT_LT(timeOf([] { EXPECT_TRUE(PlaySound(tone, nullptr, SND_ASYNC | SND_FILENAME)); }), 1000u);
  // A null name plays nothing and ends the sound that the call before left playing.
  EXPECT_TRUE(PlaySound(nullptr, nullptr, 0));
  EXPECT_FALSE(PlaySound("C:\\none.wav", nullptr, SND_FILENAME));
}

}  // namespace
