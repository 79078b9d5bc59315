// Short films.
#include <fstream>

#include "platform/kernel/files/files.h"
#include "tests/platform/controls/common.h"

using namespace platform::test;

namespace {

void put(std::string& file, std::initializer_list<DWORD> numbers) {
  for (const DWORD number : numbers) file.append(reinterpret_cast<const char*>(&number), 4);
}
// A RIFF chunk is a four-letter name, the size of the body and the body, filled up to an even
// length. The size leaves out the filling byte, so a body of 5 is stored as 5 but takes 6.
std::string chunk(const std::string& name, const std::string& body) {
  std::string whole = name;
  put(whole, {static_cast<DWORD>(body.size())});
  return whole + body + std::string(body.size() & 1, '\0');
}

// Two pictures of 4 x 2 points: all red, then the lower row green.
std::string film() {
  std::string header;
  put(header, {20000});
  std::string format;
  put(format, {40, 4, 2, 0x00080001, BI_RLE8, 0, 0, 0, 2, 0, 0x00FF0000, 0x0000FF00});
  // The lengths are given because the bytes hold zeros, and a plain literal would end at the first
  // of them.
  const std::string first("\x04\x00\x00\x00\x04\x00\x00\x01", 8), second("\x04\x01\x00\x01", 4);
  return chunk("RIFF", "AVI " +
                           chunk("LIST", "hdrl" + chunk("avih", header) +
                                             chunk("LIST", "strl" + chunk("strf", format))) +
                           chunk("LIST", "movi" + chunk("00dc", first) + chunk("00dc", second)));
}

}  // namespace

TEST(Animation, PlaysAFilmFromAFileAndRefusesWhatIsNone) {
  Board board(ANIMATE_CLASS, 0, {50, 50});
  const auto open = [&](const std::string& bytes) {
    // The stream is a temporary that closes at the end of this statement, so the whole film is on
    // disk before the control opens it.
    std::ofstream(platform::hostPath("C:\\film.avi"), std::ios::binary) << bytes;
    return board.send(ACM_OPEN, 0, "C:\\film.avi");
  };
  ASSERT_TRUE(open(film()));
  pump();
  // The control sits at 10, 10 in the window, so this reads the film's second column in row y.
  const auto colorAt = [&](int y) { return screenshot(board.window).pixelColor(11, 10 + y); };
  EXPECT_EQ(QColor(Qt::red), colorAt(1));
  // Plays once, from the first picture to the last (-1).
  EXPECT_TRUE(board.send(ACM_PLAY, 1, MAKELPARAM(0, -1)));
  EXPECT_TRUE(pumpUntil([&] { return board.window.count(WM_COMMAND) == 2; }))
      << "started and stopped";
  EXPECT_EQ(QColor(Qt::green), colorAt(1));
  EXPECT_EQ(QColor(Qt::red), colorAt(0));
  // Sixty bytes end just after the first number of the picture format, so neither the size nor a
  // picture can be read.
  EXPECT_FALSE(open(film().substr(0, 60)));
  EXPECT_FALSE(board.send(ACM_OPEN, 0, "C:\\nothing.avi"));
}
