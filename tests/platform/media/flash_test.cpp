// The Flash control, with movies that the tests make.
#include "platform/media/flash/movie.h"
#include "platform/media/flash/stage.h"
#include "platform/windows/framework/framework.h"
#include "platform/windows/manager/test.h"
#include "tests/platform/media/clips.h"
#include "tools/clips/flash_writer.h"

using makeclip::Area;
using makeclip::FlashWriter;
using namespace platform::test;

namespace {

constexpr CLSID flash = platform::guid("{D27CDB6E-AE6D-11CF-96B8-444553540000}");
constexpr char movieFile[] = "C:\\movie.swf";
constexpr QSize size(40, 20);

Area box(double x, double y, double width, double height, QColor upper, QColor lower = {}) {
  QPainterPath path;
  path.addRect(x, y, width, height);
  return {path, upper, lower};
}

// Frame i has a box of 4 pixels at x = 4 * i, below it what `more` adds.
std::string movie(
    int frames, const std::function<void(FlashWriter::Timeline&, int)>& more = [](auto&, int) {}) {
  FlashWriter writer;
  FlashWriter::Timeline timeline;
  const int mark = writer.addShape({box(0, 0, 4, 4, Qt::red)});
  for (int i = 0; i < frames; ++i) {
    const auto place = QTransform::fromTranslate(4 * i, 0);
    // The box is placed once at depth 1 and then moved there, so no frame shows two. What `more`
    // places needs another depth.
    i == 0 ? timeline.place(1, mark, place, 1) : timeline.move(1, place, 1);
    // This has to come before showFrame, which closes the frame that the additions belong to.
    more(timeline, i);
    timeline.showFrame();
  }
  return writer.file(timeline, size, 20, Qt::green);
}

platform::flash::Stage stageOf(const std::string& file) {
  const auto* const bytes = reinterpret_cast<const BYTE*>(file.data());
  auto read = platform::flash::Movie::read({bytes, file.size()});
  EXPECT_TRUE(read);
  return {std::make_shared<const platform::flash::Movie>(std::move(*read)), [](int, bool) {}};
}

QImage pictureOf(const platform::flash::Stage& stage) {
  QImage picture(size, QImage::Format_RGB32);
  // A new QImage has undefined content, so without this the pixels that no shape covers could not
  // be compared.
  picture.fill(stage.movie().background);
  QPainter painter(&picture);
  stage.draw(painter, size);
  return picture;
}

class Player : public CWnd {
 public:
  // Value must be the type that GetProperty writes for the VARTYPE, as it gets only an untyped
  // pointer: LONG for VT_I4, but BOOL, not bool, for VT_BOOL.
  template <class Value>
  Value get(DISPID member, VARTYPE type) {
    Value value{};
    GetProperty(member, type, &value);
    return value;
  }
  void call(DISPID member) { InvokeHelper(member, DISPATCH_METHOD, VT_EMPTY, nullptr); }
  LONG frame() { return get<LONG>(0x80, VT_I4); }
  bool isPlaying() { return get<BOOL>(0x7D, VT_BOOL) != 0; }
};

class FlashControl : public testing::Test {
 protected:
  void SetUp() override {
    host.CreateEx(0, AfxRegisterWndClass(0), "Host", WS_POPUP | WS_VISIBLE, 50, 50, 200, 100,
                  nullptr, nullptr);
    // The control is a child of the host, so destroying the host's window in TearDown takes the
    // control's window along.
    ASSERT_TRUE(player.CreateControl(flash, "", WS_VISIBLE, CRect(0, 0, 40, 20), &host, 7));
  }
  void TearDown() override { host.DestroyWindow(); }
  // The file must be there before the property names it. Every load uses the same path, so a
  // second one replaces the movie on the disk as well.
  void load(const std::string& file) {
    clips::write(movieFile, file);
    player.SetProperty(0x66, (std::string("FILE://") + movieFile).c_str());
  }
  CWnd host;
  Player player;
};

TEST_F(FlashControl, PlaysStopsAndGoesToAFrame) {
  load(movie(8));
  EXPECT_EQ(player.get<LONG>(0x7C, VT_I4), 8);
  EXPECT_TRUE(player.isPlaying());
  // Without repetition the eight frames run once, from 0 to 7.
  player.SetProperty(0x6A, false);
  EXPECT_TRUE(pumpUntil([&] { return !player.isPlaying(); }));
  EXPECT_EQ(player.frame(), 7) << "it stays at its end";

  player.SetProperty(0x6B, 3);
  EXPECT_EQ(player.frame(), 3);
  EXPECT_FALSE(player.isPlaying());
  const QImage picture = screenshot(host);
  // In frame 3 the box covers x from 12 to 15, so 13 is inside it and 9, where frame 2 had it,
  // must be background again.
  EXPECT_EQ(picture.pixelColor(13, 2), QColor(Qt::red));
  EXPECT_EQ(picture.pixelColor(9, 2), QColor(Qt::green));
  player.call(0x74);
  EXPECT_EQ(player.frame(), 0);
  player.call(0x70);
  EXPECT_TRUE(pumpUntil([&] { return player.frame() > 1; }));
  player.call(0x71);
  const LONG stopped = player.frame();
  // A control that was still playing would go on during the wait or when its messages are handled
  // after it.
  Sleep(120);
  pump();
  EXPECT_EQ(player.frame(), stopped);

  player.SetProperty(0x6A, true);
  // Playing starts from the last frame, so a lower number can only come from starting over.
  player.SetProperty(0x6B, 7);
  player.SetProperty(0x7D, true);
  EXPECT_TRUE(pumpUntil([&] { return player.frame() < 7; })) << "it begins again";
  // The lowest byte is blue here, whereas in a COLORREF it would be red. The corner looked at is
  // one that the box never reaches.
  player.SetProperty(0x7B, 0x0000FF);
  EXPECT_EQ(screenshot(host).pixelColor(39, 19), QColor(Qt::blue));
}

TEST_F(FlashControl, WhatIsNoMovieShowsNothing) {
  load("FWS");
  EXPECT_EQ(player.get<LONG>(0x7C, VT_I4), 0);
  EXPECT_FALSE(player.isPlaying());
  // Playing and going to a frame must do nothing while there are no frames, and a proper movie
  // must still load afterwards.
  player.call(0x70);
  player.SetProperty(0x6B, 5);
  EXPECT_EQ(player.frame(), 0);
  load(movie(3));
  EXPECT_EQ(player.get<LONG>(0x7C, VT_I4), 3);
}

TEST_F(FlashControl, ItsFirstFrameMayHaveASound) {
  FlashWriter writer;
  FlashWriter::Timeline timeline;
  timeline.startSound(writer.addSound({1, 2, 3}));
  timeline.showFrame();
  load(writer.file(timeline, size, 20, Qt::green));
  EXPECT_EQ(player.get<LONG>(0x7C, VT_I4), 1);
}

TEST(FlashMovie, ObeysItsCommands) {
  auto stage = stageOf(movie(9, [](FlashWriter::Timeline& timeline, int frame) {
    // The jump is obeyed within the same advance that reaches frame 2, so 2 is never seen and 5
    // follows 1. The stop in frame 7 then keeps it there.
    if (frame == 2) timeline.goTo(5);
    if (frame == 7) timeline.stop();
  }));
  std::vector<int> frames;
  for (int i = 0; i < 6; ++i) {
    frames.push_back(stage.frame());
    stage.advance(true);
  }
  EXPECT_THAT(frames, testing::ElementsAre(0, 1, 5, 6, 7, 7));
  EXPECT_FALSE(stage.isPlaying());
  // Two frames that send each other back and forth hang nobody.
  auto circle = stageOf(movie(4, [](FlashWriter::Timeline& timeline, int frame) {
    // Frame 1 sends to 2 and 2 back to 1, so a single advance that followed every jump would never
    // return. Which of them it ends on is left open.
    if (frame > 0) timeline.goTo(frame == 1 ? 2 : 1);
  }));
  circle.advance(true);
  EXPECT_GT(circle.frame(), 0);
}

TEST(FlashMovie, ShowsGradientsPicturesAndClipsInClips) {
  FlashWriter writer;
  FlashWriter::Timeline inner, main;
  QImage photo(4, 4, QImage::Format_ARGB32);
  photo.fill(Qt::yellow);
  photo.setPixelColor(0, 0, QColor(0, 0, 0, 0));
  const int picture = writer.addPicture(photo);
  const int shade = writer.addShape({box(0, 0, 10, 20, Qt::black, Qt::white)});
  QPainterPath ring;
  ring.addRect(0, 0, 10, 10);
  // The second rectangle lies within the first in one path, and the odd-even rule of QPainterPath
  // leaves it empty. With the clip at x = 20, the hole covers x from 23 to 26.
  ring.addRect(3, 3, 4, 4);
  const int hole = writer.addShape({{ring, Qt::blue, {}}});
  inner.place(1, hole, {}, 1);
  inner.showFrame();
  inner.move(1, QTransform::fromTranslate(0, 10), 1);
  inner.showFrame();
  const int clip = writer.addClip(inner);
  main.place(1, shade, {}, 1);
  // A picture's middle lies at its place: 4 by 4 pixels at (12, 2) cover x from 10 to 13 and y
  // from 0 to 3. Its clear corner is thus at (10, 0), just beside the shade.
  main.place(2, picture, QTransform::fromTranslate(12, 2), 1);
  main.place(3, clip, QTransform::fromTranslate(20, 0), 0.5);
  main.showFrame();
  auto stage = stageOf(writer.file(main, size, 12, Qt::white));

  const QImage first = pictureOf(stage);
  EXPECT_LT(first.pixelColor(5, 1).red(), 30);
  EXPECT_NEAR(first.pixelColor(5, 10).red(), 128, 12);
  EXPECT_GT(first.pixelColor(5, 18).red(), 225);
  EXPECT_EQ(first.pixelColor(12, 2), QColor(Qt::yellow));
  EXPECT_EQ(first.pixelColor(10, 0), QColor(Qt::white)) << "seen through";
  // Blue has no red and white has 255, so half of each gives about 128.
  EXPECT_NEAR(first.pixelColor(21, 1).red(), 128, 2) << "half as strong";
  EXPECT_EQ(first.pixelColor(25, 5), QColor(Qt::white)) << "the hole";
  // The main timeline has just one frame, so what changes now is the clip's own second frame, with
  // the ring 10 pixels lower.
  stage.advance(true);
  const QImage second = pictureOf(stage);
  EXPECT_EQ(second.pixelColor(21, 1), QColor(Qt::white));
  EXPECT_NEAR(second.pixelColor(21, 11).red(), 128, 2) << "the clip goes on by itself";
}

TEST(FlashMovie, DamageEndsItWhereItBegins) {
  const std::string whole = movie(12);
  std::size_t before = 0;
  // Each length is a beginning of the file that is cut off anywhere, even within a tag. A longer
  // one may never give fewer frames, and one that can't be read counts as none. The last is still
  // shorter than the file but must already give all 12.
  for (std::size_t length = 0; length < whole.size(); length += 3) {
    const auto* const bytes = reinterpret_cast<const BYTE*>(whole.data());
    const auto read = platform::flash::Movie::read({bytes, length});
    const std::size_t frames = read ? read->frames.size() : 0;
    EXPECT_GE(frames, before) << length;
    before = frames;
  }
  EXPECT_EQ(before, 12u);
}

// A small file may unpack to more than a computer has.
TEST(FlashMovie, HasNoMorePicturesAndFramesThanFitIntoMemory) {
  FlashWriter empty, writer;
  FlashWriter::Timeline timeline;
  for (int i = 0; i < 70'000; ++i) timeline.showFrame();
  // With 4 bytes for a pixel this takes 64 MiB, exactly the total expected below, so a single
  // picture uses up all the room.
  QImage large(4096, 4096, QImage::Format_ARGB32);
  large.fill(Qt::yellow);
  writer.addPicture(large);
  // Both files differ only by the picture, so the first difference shows where its tag is and the
  // difference in size how long it is.
  const std::string without = empty.file(timeline, size, 20, Qt::green);
  std::string file = writer.file(timeline, size, 20, Qt::green);
  // The comparison has to skip the file's header, since the length in it differs between the two
  // files.
  constexpr std::size_t header = 8, tagHeader = 6;
  const auto place = static_cast<std::size_t>(
      std::mismatch(without.begin() + header, without.end(), file.begin() + header).second -
      file.begin());
  std::string picture = file.substr(place, file.size() - without.size());
  for (char number = 10; number < 18; ++number) {
    // The picture's number follows the tag's header. Each copy gets its own, so that none replaces
    // another: with the original, nine pictures would take 576 MiB.
    picture[tagHeader] = number;
    file.insert(place, picture);
  }
  const auto* const bytes = reinterpret_cast<const BYTE*>(file.data());
  const auto movie = platform::flash::Movie::read({bytes, file.size()});
  ASSERT_TRUE(movie);
  qsizetype total = 0;
  for (const auto& [number, character] : movie->characters)
    if (const auto* const image = std::get_if<QImage>(&character)) total += image->sizeInBytes();
  EXPECT_EQ(total, 64 << 20);
  EXPECT_EQ(movie->frames.size(), 65'535u);
}

TEST(FlashMovie, DrawsNoMoreThanAComputerCan) {
  QPainterPath scrawl;
  for (int i = 0; i < 310'000; ++i) scrawl.lineTo(i % 39, i % 19);
  FlashWriter writer;
  FlashWriter::Timeline inner, main;
  const int shape = writer.addShape({{scrawl, Qt::red, {}}});
  // The clip draws the shape 1999 times and the main timeline draws the clip 1999 times, which
  // makes almost 4 million drawings from a small file.
  for (int depth = 1; depth < 2000; ++depth) inner.place(depth, shape, {}, 1);
  inner.showFrame();
  const int clip = writer.addClip(inner);
  for (int depth = 1; depth < 2000; ++depth) main.place(depth, clip, {}, 1);
  main.showFrame();
  const auto stage = stageOf(writer.file(main, size, 12, Qt::white));
  const auto& drawing = std::get<platform::flash::Shape>(stage.movie().characters.at(shape));
  ASSERT_EQ(drawing.parts.size(), 1u) << "as much as there is room for";
  EXPECT_LT(drawing.parts[0].path.elementCount(), 310'000);
  // The picture itself doesn't matter, only that drawing it comes to an end.
  pictureOf(stage);
}

}  // namespace
