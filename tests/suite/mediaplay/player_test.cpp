// The media player as programs use it: clips in a place of their own dialogs, or in its own window.
#include <filesystem>

#include "platform/media/mci.h"
#include "platform/media/sound.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/skinframe/skinframe.h"
#include "tests/platform/media/clips.h"
#include "tests/platform/windows/test_window.h"
#include "tools/clips/flash_writer.h"

using namespace platform::test;

namespace {

constexpr char tone[] = "C:\\tone.wav", film[] = "C:\\film.avi", movie[] = "C:\\movie.swf";
// The codes that the player puts in NMHDR when it sends WM_NOTIFY to its owner.
constexpr UINT clipEnded = 21435, cancelled = 21436;
constexpr int place = 10, videoFrame = 11, playButton = 28275, slider = 28276;

// The shape is placed once and covers the whole picture, so each frame is red and the white
// background never shows.
std::string flashMovie(int frames, QSize size = {60, 40}) {
  makeclip::FlashWriter writer;
  makeclip::FlashWriter::Timeline timeline;
  QPainterPath path;
  path.addRect(0, 0, size.width(), size.height());
  timeline.place(1, writer.addShape({{path, Qt::red, {}}}), {}, 1);
  for (int i = 0; i < frames; ++i) timeline.showFrame();
  return writer.file(timeline, size, 20, Qt::white);
}

// A dialog with a place for the bar and one for the video.
struct Owner {
  Owner()
      : window(WS_POPUP | WS_VISIBLE, {100, 100, 500, 400}, nullptr,
               [this](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
                 // Without a value the message is left to TestWindow; only WM_NOTIFY is answered
                 // here.
                 if (message != WM_NOTIFY) return std::nullopt;
                 const auto& notice = *reinterpret_cast<const NMHDR*>(lParam);
                 if (notice.code == clipEnded || notice.code == cancelled)
                   notices.push_back(notice.code);
                 // The notice is recorded before the handler runs, because the handler may close
                 // the player. An empty std::function would throw when called, hence the check.
                 if (notice.code == clipEnded && heard) heard();
                 return 0;
               }) {
    add("Edit", 12, {10, 10, 100, 20});
    add("Static", videoFrame, {100, 50, 200, 100});
    add("Static", place, {20, 200, 300, 24});
    add("Button", 13, {20, 250, 60, 20});
  }
  // The last two numbers of area are used as width and height, not as edges: {100, 50, 200, 100}
  // reaches from 100,50 to 300,150, with its middle at 200,100, where the tests look at the
  // picture.
  HWND add(LPCSTR kind, int id, const RECT& area) const {
    return CreateWindowEx(0, kind, "", WS_CHILD | WS_VISIBLE | WS_TABSTOP, area.left, area.top,
                          area.right, area.bottom, window, HMENU(static_cast<DWORD>(id)), nullptr,
                          nullptr);
  }
  // Fields that aren't set here are zero. The caller keeps the structure, since MediaOpen writes
  // the windows, the player and the path it found back into it.
  _MEDIASTRUCT request(const char* file, DWORD flags = 0) const {
    _MEDIASTRUCT request{};
    request.hwndOwner = window;
    request.dwPlaceholderId = place;
    request.dwVideoFrameId = videoFrame;
    request.dwFlags = flags;
    lstrcpyn(request.szPath, file, sizeof request.szPath);
    return request;
  }

  std::vector<UINT> notices;
  std::function<void()> heard;
  // Declared last, so that the list and the handler exist before the window can receive its first
  // message, and still exist while it is destroyed.
  TestWindow window;
};

class MediaPlayer : public testing::Test {
 protected:
  // Also called in the middle of a test to bring back deleted clips, so it has to bear being run
  // again.
  void SetUp() override {
    ASSERT_TRUE(InitUtilsDLL() && InitGuiDLL() && InitGuiData("", themeBesideProgram, FALSE));
    clips::write(tone, clips::wave(300));
    clips::write(film, clips::film(6, true));
    clips::write(movie, flashMovie(6));
  }
  // The mode may change only once messages are handled, so this pumps them until it does instead
  // of asking once.
  static bool modeIs(CMedia& media, int mode) {
    return pumpUntil([&] { return media.MediaGetMode() == mode; });
  }
  // A value that was never written is taken as 0.
  static DWORD setting(const char* name) {
    DWORD value = 0;
    basekit::readValue(HKEY_CURRENT_USER, basekit::versionKey, name, value);
    return value;
  }
  Owner owner;
  // Declared after the owner and so destroyed before it: the player goes while its parent window
  // still exists.
  CMedia media;
};

TEST_F(MediaPlayer, PlaysPausesStopsAndTellsTheEnd) {
  for (const char* const file : {tone, film, movie}) {
    owner.notices.clear();
    const int stopped = file == movie ? MCI_MODE_PAUSE : MCI_MODE_STOP;  // a movie only pauses
    _MEDIASTRUCT request = owner.request(file);
    EXPECT_EQ(media.MediaGetMode(), 0);
    ASSERT_TRUE(media.MediaOpen(&request)) << file;
    EXPECT_EQ(media.MediaGetMode(), stopped);
    EXPECT_FALSE(IsWindowEnabled(request.hwndStop));
    media.MediaPlay();
    EXPECT_EQ(media.MediaGetMode(), MCI_MODE_PLAY);
    EXPECT_TRUE(IsWindowEnabled(request.hwndStop));
    media.MediaPause();
    EXPECT_EQ(media.MediaGetMode(), MCI_MODE_PAUSE);
    // A click on the button has to resume a paused clip just as MediaPlay does.
    click(request.hwndPlay);
    EXPECT_TRUE(modeIs(media, MCI_MODE_PLAY));
    EXPECT_TRUE(pumpUntil([&] { return !owner.notices.empty(); })) << file;
    EXPECT_EQ(media.MediaGetMode(), stopped);
    // Leaves time for a second notice, which the comparison below would then find.
    Sleep(150);
    pump();
    EXPECT_EQ(owner.notices, std::vector{clipEnded}) << "told once";
    media.MediaClose();
    EXPECT_FALSE(IsWindow(request.hwndPlay));
  }
}

// The natural moment to close a clip, and to open the next one.
TEST_F(MediaPlayer, MayBeClosedWhenItTellsTheEnd) {
  for (const char* const file : {tone, film, movie}) {
    bool closed = false;
    // The handler runs inside the player's own notice, so MediaClose takes the player away beneath
    // the call that sent it. The flag belongs to one turn of the loop, so no further notice may
    // come once the clip is closed.
    owner.heard = [&] {
      media.MediaClose();
      closed = true;
    };
    _MEDIASTRUCT request = owner.request(file, mediaPlay);
    ASSERT_TRUE(media.MediaOpen(&request)) << file;
    EXPECT_TRUE(pumpUntil([&] { return closed; })) << file;
    EXPECT_FALSE(IsWindow(request.hwndPlay));
  }
}

TEST_F(MediaPlayer, AHundredClipsPlayAndCloseAtAnyMoment) {
  std::vector<std::unique_ptr<CMedia>> players;
  for (int i = 0; i < 100; ++i) {
    const char* const files[] = {tone, film, movie};
    _MEDIASTRUCT request = owner.request(files[i % 3], mediaPlay | mediaNoBar);
    players.push_back(std::make_unique<CMedia>());
    ASSERT_TRUE(players.back()->MediaOpen(&request)) << i;
    // Pumping only now and then lets messages of several players pile up, some of them for players
    // that are closed by then.
    if (i % 7 == 0) pump();
    // Closes an older player while others go on: at 10 it is player 5, and at 0 the one just
    // opened. The index is never beyond the players that exist.
    if (i % 5 == 0) players[static_cast<std::size_t>(i) / 2]->MediaClose();
  }
  // Closed players report mode 0, so they count as finished, too.
  EXPECT_TRUE(pumpUntil([&] {
    return std::ranges::none_of(
        players, [](const auto& player) { return player->MediaGetMode() == MCI_MODE_PLAY; });
  }));
}

// Of this program: files and threads.
std::pair<std::ptrdiff_t, std::ptrdiff_t> held() {
  // Listing a folder opens it, which adds a descriptor to the count. That happens at each
  // measurement alike, so the results can still be compared.
  const auto count = [](const char* folder) {
    return std::distance(std::filesystem::directory_iterator(folder), {});
  };
  return {count("/proc/self/fd"), count("/proc/self/task")};
}

TEST_F(MediaPlayer, PlaysFilesThatVanishAndLeavesNothingBehind) {
  std::pair<std::ptrdiff_t, std::ptrdiff_t> before;
  for (int round = 0; round < 8; ++round) {
    SetUp();  // the clips are there again
    for (const char* const file : {tone, film, movie}) {
      owner.notices.clear();
      _MEDIASTRUCT request = owner.request(file, mediaPlay);
      ASSERT_TRUE(media.MediaOpen(&request)) << file;
      // The clip is deleted while it is open and perhaps playing; the player has to manage with
      // what it holds.
      std::filesystem::remove(platform::hostPath(file));
      // Rounds 0 and 4 play each clip to its end, the others close it at once. Both ways have thus
      // been taken before the first measurement.
      const bool toItsEnd = round % 4 == 0;
      EXPECT_TRUE(!toItsEnd || pumpUntil([&] { return !owner.notices.empty(); })) << file;
      media.MediaPlay();
      media.MediaClose();
    }
    pump();
    // Measured after two rounds, so that what is loaded once and then kept isn't mistaken for a
    // leak.
    if (round == 1) before = held();
  }
  // Fewer files or threads than before are fine, as some from the first rounds may still have been
  // ending when they were counted.
  EXPECT_TRUE(pumpUntil([&] {  // the last ones end by themselves
    const auto now = held();
    return now.first <= before.first && now.second <= before.second;
  })) << testing::PrintToString(held())
      << " instead of " << testing::PrintToString(before);
}

TEST_F(MediaPlayer, TakesItsPlaceInTheCallersDialog) {
  // These two take the highest ids, so the bar has to go down to the next free one, 0xFFFD.
  owner.add("Static", 0xFFFF, {0, 0, 1, 1});
  owner.add("Static", 0xFFFE, {0, 0, 1, 1});
  _MEDIASTRUCT request = owner.request(film);
  ASSERT_TRUE(media.MediaOpen(&request));
  const HWND bar = GetParent(request.hwndPlay);
  EXPECT_EQ(GetDlgCtrlID(bar), 0xFFFD);
  const HWND placeholder = GetDlgItem(owner.window, place);
  EXPECT_FALSE(IsWindowVisible(placeholder));
  EXPECT_EQ(GetWindow(placeholder, GW_HWNDNEXT), bar) << "it follows in the tab order";
  RECT area, wanted;
  GetWindowRect(bar, &area);
  GetWindowRect(placeholder, &wanted);
  EXPECT_TRUE(EqualRect(&area, &wanted));
  // The film stands in the middle of its frame.
  const QImage picture = screenshot(owner.window);
  // The blue of 200 marks the film. It is found in the middle of the frame but not two pixels
  // beyond the film's left edge, so the film is neither stretched nor put in a corner.
  EXPECT_EQ(picture.pixelColor(200, 100).blue(), 200);
  EXPECT_NE(picture.pixelColor(200 - clips::width / 2 - 2, 100).blue(), 200);
}

TEST_F(MediaPlayer, AnotherTabPlaceAndNoBar) {
  _MEDIASTRUCT request = owner.request(tone);
  request.hwndTabOrder = GetDlgItem(owner.window, 13);
  ASSERT_TRUE(media.MediaOpen(&request));
  // With hwndTabOrder set the bar comes right before that control instead of after the
  // placeholder.
  EXPECT_EQ(GetWindow(GetParent(request.hwndPlay), GW_HWNDNEXT), request.hwndTabOrder);
  media.MediaClose();
  // The first clip hid the placeholder. It is shown again so that the check below proves that a
  // player without a bar leaves it alone.
  ShowWindow(GetDlgItem(owner.window, place), SW_SHOW);
  request = owner.request(tone, mediaNoBar | mediaPlay);
  ASSERT_TRUE(media.MediaOpen(&request));
  EXPECT_TRUE(IsWindowVisible(GetDlgItem(owner.window, place)));
  EXPECT_EQ(media.MediaGetMode(), MCI_MODE_PLAY);
}

TEST_F(MediaPlayer, TheSliderMovesTheClip) {
  _MEDIASTRUCT request = owner.request(film);
  ASSERT_TRUE(media.MediaOpen(&request));
  media.MediaPlay();
  const HWND bar = GetParent(request.hwndPlay), track = GetDlgItem(bar, slider);
  SendMessage(track, TBM_SETPOS, TRUE, 500);
  // TBM_SETPOS doesn't tell the parent, so the scroll message is sent by hand. It carries no
  // position in its high word; the new place is that of the slider itself.
  SendMessage(bar, WM_HSCROLL, SB_THUMBTRACK, track.number());
  EXPECT_EQ(media.MediaGetMode(), MCI_MODE_STOP);
  EXPECT_EQ(screenshot(owner.window).pixelColor(200, 100).red(), 3);
  EXPECT_FALSE(IsWindowEnabled(request.hwndStop));
  media.MediaPlay();
  media.MediaStop();
  EXPECT_EQ(SendMessage(track, TBM_GETPOS, 0, 0), 0);
}

TEST_F(MediaPlayer, LooksForClipsWhereTheyMayBe) {
  CreateDirectoryPath("C:\\Media");
  clips::write("C:\\Media\\bell.wav", clips::wave(20));
  _MEDIASTRUCT request = owner.request("C:\\Elsewhere\\bell.wav");
  EXPECT_FALSE(media.MediaOpen(&request));
  // The failed search leaves this setting behind, which the next test uses to tell whether a
  // search took place.
  EXPECT_EQ(setting("NoMediaPrompt"), 1u);
  basekit::writeValue(HKEY_CURRENT_USER, basekit::versionKey, "MediaDir", CString("C:\\Media"));
  EXPECT_TRUE(media.MediaOpen(&request));
  // Only the file's name is looked up in MediaDir, and the path that was found replaces the one in
  // the request.
  EXPECT_STREQ(request.szPath, "C:\\Media\\bell.wav");
  // A pattern is accepted as well and is replaced by the file that matches it.
  request = owner.request("C:\\Media\\b*.wav");
  EXPECT_TRUE(media.MediaOpen(&request));
  EXPECT_STREQ(request.szPath, "C:\\Media\\bell.wav");
}

TEST_F(MediaPlayer, WithoutASoundDeviceItFailsFirstOrPlaysByTheClock) {
  platform::setSoundDevice(platform::SoundDevice::none);
  _MEDIASTRUCT request = owner.request("C:\\none.wav", mediaNeedsSound);
  EXPECT_FALSE(media.MediaOpen(&request));
  // The missing device is noticed before the search, so the setting isn't written even though the
  // file doesn't exist.
  EXPECT_EQ(setting("NoMediaPrompt"), 0u) << "nobody looked for the clip";
  // Without mediaNeedsSound the clip runs silently and still tells its end.
  request = owner.request(tone, mediaPlay);
  EXPECT_TRUE(media.MediaOpen(&request));
  EXPECT_TRUE(pumpUntil([&] { return !owner.notices.empty(); }));
  platform::setSoundDevice(platform::SoundDevice::busy);
  // Arranged before the click, because the message box waits for its answer.
  answer("Quorvanta 5.0 Setup", IDOK);
  click(request.hwndPlay);
  EXPECT_TRUE(pumpUntil([] { return opened().size() == 1 && !opened()[0].open; }));
  EXPECT_EQ(media.MediaGetMode(), MCI_MODE_STOP);
}

TEST_F(MediaPlayer, APlayerThatIsUsedAgainNeverOutlivesAFailure) {
  _MEDIASTRUCT request = owner.request(tone, mediaPlay);
  ASSERT_TRUE(media.MediaOpen(&request));
  const HWND bar = GetParent(request.hwndPlay);
  // The request still holds the windows and the player of the first clip, so this opens the movie
  // in the same bar.
  lstrcpyn(request.szPath, movie, sizeof request.szPath);
  ASSERT_TRUE(media.MediaOpen(&request)) << "of another kind";
  EXPECT_EQ(GetParent(request.hwndPlay), bar);
  EXPECT_EQ(media.MediaGetMode(), MCI_MODE_PLAY);
  lstrcpyn(request.szPath, "C:\\none.wav", sizeof request.szPath);
  EXPECT_FALSE(media.MediaOpen(&request));
  // A failed open takes down the player that was there before, so neither its bar nor a stale
  // pointer in the request remains.
  EXPECT_FALSE(IsWindow(bar));
  EXPECT_EQ(request.pPlayer, nullptr);
  EXPECT_EQ(media.MediaGetMode(), 0);
}

TEST_F(MediaPlayer, CanWaitForTheEnd) {
  for (const char* const file : {tone, film, movie}) {
    for (const DWORD flags : {mediaNoBar | mediaPlay | mediaWait, mediaPlay | mediaWait}) {
      _MEDIASTRUCT request = owner.request(file, flags);
      const DWORD began = GetTickCount();
      EXPECT_TRUE(media.MediaOpen(&request));
      // The difference of unsigned ticks stays right even when the counter wraps around. Returning
      // sooner would mean that the call hadn't waited.
      EXPECT_GE(GetTickCount() - began, 250u) << file;
      // Once the waiting is over the player is already closed, so the caller has nothing left to
      // close.
      EXPECT_EQ(request.pPlayer, nullptr);
    }
  }
  // What never begins has no end to wait for.
  platform::setSoundDevice(platform::SoundDevice::busy);
  _MEDIASTRUCT request = owner.request(tone, mediaNoBar | mediaPlay | mediaWait);
  EXPECT_TRUE(media.MediaOpen(&request));
  // The end of the program ends the waiting, too.
  platform::setSoundDevice(platform::SoundDevice::silent);
  // The waiting loop takes WM_QUIT out of the queue, so it has to post it again with the same code
  // 7. Otherwise the program's own loop would never see it.
  PostQuitMessage(7);
  request = owner.request(tone, mediaPlay | mediaWait);
  EXPECT_TRUE(media.MediaOpen(&request));
  MSG message;
  EXPECT_TRUE(PeekMessage(&message, nullptr, 0, 0, PM_REMOVE));
  EXPECT_EQ(message.message, WM_QUIT);
  EXPECT_EQ(message.wParam, 7u);
}

TEST_F(MediaPlayer, HasAWindowOfItsOwn) {
  const auto run = [&](const char* file, DWORD flags) {
    _MEDIASTRUCT request = owner.request(file, flags | mediaModal);
    const HINSTANCE library = LoadLibrary("mediaplay.dll");
    using OpenFunction = int(_MEDIASTRUCT*);
    const auto open = reinterpret_cast<OpenFunction*>(GetProcAddress(library, "MediaOpen"));
    // The function's address is valid only while the library is loaded, so the call comes before
    // FreeLibrary. With mediaModal it returns when the window has closed.
    const int result = open(&request);
    FreeLibrary(library);
    return result;
  };
  // Repeated so that each run has to clean up well enough for the next one. A clip that plays to
  // its end closes the window with IDOK.
  for (int i = 0; i < 10; ++i) {
    EXPECT_EQ(run(tone, mediaPlay), IDOK);
    EXPECT_EQ(run(film, mediaPlay | mediaFitWindow), IDOK);
  }
  clips::write("C:\\empty.avi", "");
  EXPECT_EQ(run("C:\\empty.avi", mediaPlay), IDCANCEL);
  RECT window{};
  // Arranged beforehand, since run doesn't return while the window is open. The size is taken
  // before the command closes it.
  answer("Quorvanta Media Player", [&](HWND dialog) {
    GetWindowRect(dialog, &window);
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  EXPECT_EQ(run(film, mediaFitWindow), IDCANCEL);
  EXPECT_EQ(window.right - window.left, clips::width + 20);
  // Only the window that was cancelled by hand tells the owner. The clips that ended and the empty
  // file sent neither of the two notices.
  EXPECT_EQ(owner.notices, std::vector{cancelled});
}

TEST_F(MediaPlayer, MoviesHaveTheSizeThatTheyTell) {
  const auto sizeOf = [&](const std::string& file) {
    clips::write(movie, file);
    _MEDIASTRUCT request = owner.request(movie, mediaNoBar);
    EXPECT_TRUE(media.MediaOpen(&request));
    RECT area{};
    // The player without a bar returns no window, so it is looked for among the children: ordinary
    // controls answer 0 to MCIWNDM_GETEND, while the clip's window gives its length.
    for (HWND child = GetWindow(owner.window, GW_CHILD); child;
         child = GetWindow(child, GW_HWNDNEXT))
      if (SendMessage(child, MCIWNDM_GETEND, 0, 0) > 0) GetClientRect(child, &area);
    media.MediaClose();
    return std::pair(area.right, area.bottom);
  };
  EXPECT_EQ(sizeOf(flashMovie(3, {550, 400})), std::pair(550, 400));
  std::string huge = flashMovie(3);
  // The frame's rectangle begins at byte 8 of a Flash file, and its upper five bits tell how many
  // bits each side takes. Setting them all gives 31; the lower three bits already belong to the
  // first side and are kept.
  huge[8] = static_cast<char>(0xF8 | (huge[8] & 7));  // sides of 31 bits each
  // The sides now take in bits of the data behind them, so the size can't be the written 60. What
  // matters is that the movie still opens.
  EXPECT_NE(sizeOf(huge).first, 60);
}

}  // namespace
