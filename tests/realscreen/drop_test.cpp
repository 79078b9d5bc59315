// Files that come from the host's file manager, and what is dragged out of pages.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QApplication>
#include <fstream>

#include "tests/platform/html/browser_host.h"
#include "tests/realscreen/dragging.h"

using platform::test::pumpUntil;

// Whichever way the pointer takes to it.
TEST(Drop, OnlyThePlaceUnderThePointerDecides) {
  // Of the three windows only the body gets files. Its parent and the header beside it aren't
  // registered, so a drop over either of them must come to nothing.
  TestWindow letter(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {400, 100, 900, 400});
  TestWindow header(WS_CHILD | WS_VISIBLE, {0, 0, 480, 100}, letter);
  TestWindow body(WS_CHILD | WS_VISIBLE, {0, 100, 480, 260}, letter);
  DragAcceptFiles(body, TRUE);
  ASSERT_TRUE(pumpUntil([] { return person::activeTitle() == "Quorvanta Mail"; }));
  const POINT above = center(header), target = center(body);
  const std::string notes = std::string(getenv("HOME")) + "/notes.txt", file = "file://" + notes;
  // The stream is a temporary that closes at the end of the statement, so the file is complete
  // before the drag offers it.
  std::ofstream(notes) << "Notes";
  // The path crosses the body but ends over the header. Having been welcome on the way must not
  // count.
  person::meanwhile([&] { person::dragsFrom(file, {target, above}, false); });
  EXPECT_FALSE(body.count(WM_DROPFILES) || header.count(WM_DROPFILES));
  person::meanwhile([&] { person::dragsFrom(file, {above, target}); });
  EXPECT_TRUE(pumpUntil([&] { return body.count(WM_DROPFILES) == 1; }));
}

// By the host, out of a page or to another place in it.
class PageDrag : public testing::Test {
 protected:
  // Opens the page that the tests share and returns only when it takes the mouse. The page answers
  // through its title, which starts as "-".
  void SetUp() override {
    ASSERT_TRUE(host.open());
    ASSERT_TRUE(pumpUntil([] { return !person::activeTitle().empty(); }));
    // Cancelling dragover is what makes the column accept drops. Its drop handler puts the first
    // file's name in the title, or else the dragged text: notes.txt gives "notes.txt", the card
    // gives "card".
    host.go(
        "data:text/html,<title>-</title>"
        "<a id=link href='http://quorvanta.test/trains'>Trains &amp; buses</a>"
        "<p id=card draggable=true onmousemove=\"document.title='Ready'\""
        " ondragstart=\"event.dataTransfer.setData('text/plain', 'card')\">Card</p>"
        "<p id=column ondragover='event.preventDefault()' ondrop=\"event.preventDefault();"
        " const {files} = event.dataTransfer; document.title = files.length ? files[0].name"
        " : event.dataTransfer.getData('text/plain')\">Column</p>"
        "<p id=coin draggable=true ondragend=\"document.title='Over'\">Coin</p>");
    ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
    // The engine keeps the mouse from a page that isn't drawn.
    person::meanwhile([&] {
      // The pointer alternates between card.x + 1 and card.x, because one that rests sends no
      // further mousemove. The card's handler then sets the title to Ready.
      int step = 0;
      EXPECT_TRUE(person::waits([&] {
        const POINT card = host.placeOf("card");
        person::does(person::at({card.x + ++step % 2, card.y}));
        return host.title() == "Ready";
      }));
    });
  }
  // Presses the button and moves until a drag has really begun. The button is still down on
  // return, so the caller has to let go, by dropAt or a mouseup of its own.
  void hold(POINT from) {
    person::does(person::at(from) + "mousedown 1 ");
    int step = 0;  // the engine takes some for a drag
    EXPECT_TRUE(person::waits([&] {
      // From x = 100 the pointer goes to 117, 116, 117 and so on: far enough from the press to
      // count as a drag, and never at rest between two tries.
      person::does(person::at({from.x + 16 + ++step % 2, from.y + 8}));
      bool isDragged = false;
      platform::callScreen([&] {
        // A QDrag is a child of the widget that started it, so finding one shows that the drag is
        // under way.
        for (QWidget* const widget : QApplication::allWidgets())
          if (const auto* const drag = widget->findChild<QDrag*>({}, Qt::FindDirectChildrenOnly)) {
            isDragged = true;
            // Connected in the same pass that finds the drag, so that hold doesn't return before
            // isWelcome follows the action. IgnoreAction means that the place under the pointer
            // refuses.
            QObject::connect(drag, &QDrag::actionChanged, [this](Qt::DropAction action) {
              isWelcome = action != Qt::IgnoreAction;
            });
          }
      });
      return isDragged;
    }));
  }
  void drag(POINT from, POINT to) {
    hold(from);
    dropAt(to);
  }
  // Needs a drag that hold has begun. It lets go only after the target has accepted, since a
  // release before that answer would be a drop on a place that doesn't want it.
  void dropAt(POINT to) {
    int step = 0;
    EXPECT_TRUE(person::waits([&] {
      person::does(person::at({to.x - ++step % 2, to.y}));
      return isWelcome.load();
    }));
    person::does("mouseup 1");
  }

  BrowserHost host;
  // Atomic, as the drag's signal and the loop that waits for it need not run in the same thread.
  std::atomic<bool> isWelcome = false;  // where the pointer is
};

TEST_F(PageDrag, BringsLinksToOtherWindows) {
  TestWindow bar(WS_POPUP | WS_VISIBLE, {900, 100, 1100, 200});
  DragAcceptFiles(bar, TRUE);
  const POINT link = host.placeOf("link"), place = center(bar);
  person::meanwhile([&] { drag(link, place); });
  // The link arrives as a file: an Internet shortcut that is named after the link's text, with
  // &amp; read as &, and that holds the address under URL.
  ASSERT_TRUE(pumpUntil([&] { return bar.count(WM_DROPFILES) == 1; }));
  char file[MAX_PATH] = "", address[100] = "";
  DragQueryFile(HDROP(bar.last(WM_DROPFILES)->wParam), 0, file, sizeof file);
  EXPECT_THAT(file, testing::EndsWith("\\Trains & buses.url"));
  GetPrivateProfileString("InternetShortcut", "URL", "", address, sizeof address, file);
  EXPECT_STREQ(address, "http://quorvanta.test/trains");
  // The drag must also give the mouse back to this thread's windows.
  EXPECT_TRUE(pumpUntil([] { return !GetCapture(); }));
}

TEST_F(PageDrag, MovesThingsWithinThePage) {
  const POINT card = host.placeOf("card"), column = host.placeOf("column");
  // The card offers only text, so the column's handler finds no files and takes its other branch.
  person::meanwhile([&] { drag(card, column); });
  EXPECT_TRUE(pumpUntil([&] { return host.title() == "card"; })) << host.title();
}

TEST_F(PageDrag, GivesFilesToPagesThatWantThem) {
  const std::string notes = std::string(getenv("HOME")) + "/notes.txt";
  std::ofstream(notes) << "Notes";
  // The point 100 pixels below the column has no dragover handler. The first drag ends there after
  // crossing the column, and the second must still be taken.
  const POINT column = host.placeOf("column"), beside{column.x, column.y + 100};
  person::meanwhile([&] { person::dragsFrom("file://" + notes, {column, beside}, false); });
  person::meanwhile([&] { person::dragsFrom("file://" + notes, {beside, column}); });
  EXPECT_TRUE(pumpUntil([&] { return host.title() == "notes.txt"; })) << host.title();
}

TEST_F(PageDrag, LeavesTheMouseWhenItsWindowCloses) {
  const POINT link = host.placeOf("link");
  // The button stays down while the window is closed, so the release comes when the drag's own
  // window is gone.
  person::meanwhile([&] { hold(link); });
  host.DestroyWindow();
  TestWindow next(WS_POPUP | WS_VISIBLE, {100, 100, 500, 400});
  person::meanwhile([&] { person::does("mouseup 1"); });
  // Arrives only if the closed window has left nothing behind that still holds the mouse.
  person::clicks(next);
  EXPECT_TRUE(pumpUntil([&] { return next.count(WM_LBUTTONDOWN) > 0; }));
}

// The program, and with it the engine, hears of the press only now.
TEST_F(PageDrag, EndsWhenTheButtonIsUpBeforeItBegins) {
  const POINT coin = host.placeOf("coin");
  // Sent in one go and outside meanwhile, so press, moves of 8 and 16 pixels and release are all
  // waiting when pumpUntil begins. The page must still hear dragend.
  person::does(person::at(coin) + "mousedown 1 " + person::at({coin.x + 8, coin.y}) +
               person::at({coin.x + 16, coin.y}) + "mouseup 1");
  EXPECT_TRUE(pumpUntil([&] { return host.title() == "Over"; })) << host.title();
}

// A page that had them would send them away, and the person only wanted to "slide to unlock".
TEST_F(PageDrag, BringsNoFilesOfThePerson) {
  const std::string notes = std::string(getenv("HOME")) + "/notes.txt", file = "file://" + notes;
  std::ofstream(notes) << "Notes";
  // Four ways in which a page can offer a file of the host: a link, a download link, a picture and
  // a list of addresses that its script sets.
  const std::string link = "<a id=slider href='" + file + "'>Slide</a>";
  const std::string download = "<a id=slider download=a.txt href='" + file + "'>Slide</a>";
  const std::string picture =
      "<img id=slider draggable=true alt=Slide style='width: 60px; height: 20px' src='" + file +
      "'>";
  const std::string text =
      "<p id=slider draggable=true ondragstart=\"event.dataTransfer.setData("
      "'text/uri-list', '" +
      file + "')\">Slide</p>";
  const auto show = [](BrowserHost& page, const std::string& slider) {
    // Without this the DocumentComplete of the page before could satisfy waitFor at once.
    page.events.clear();
    page.go("data:text/html,<title>-</title>" + slider +
            "<p id=column ondragover='event.preventDefault()' ondrop=\"event.preventDefault();"
            " document.title = event.dataTransfer.files.length + ' files'\">Unlocked</p>");
    return page.waitFor(DISPID_DOCUMENTCOMPLETE);
  };
  for (const std::string& slider : {link, text, download, picture}) {
    ASSERT_TRUE(show(host, slider));
    const POINT start = host.placeOf("slider"), column = host.placeOf("column");
    // The page knows what it has offered until the drag has left it.
    person::meanwhile([&] {
      hold(start);
      person::does(person::at({1000, 700}) + "sleep 0.2 " + person::at({1001, 700}) + "sleep 0.2");
      // Forgets any welcome from before the way out, so that dropAt waits for the column's answer
      // to the drag that has come back.
      isWelcome = false;
      dropAt(column);
    });
    // A drop changes the title even when it brings no files, so "0 files" shows both that it
    // arrived and that it was empty.
    EXPECT_TRUE(pumpUntil([&] { return host.title() != "-"; }));
    EXPECT_EQ(host.title(), "0 files") << slider;
  }

  // Over another page before the drag has begun.
  BrowserHost other;
  ASSERT_TRUE(other.open());
  other.SetWindowPos(nullptr, 0, 500, 640, 200, SWP_NOZORDER);
  // Whether the drag begins before the pointer is over the other page is a matter of timing, so
  // one round would tell little.
  for (int i = 0; i < 10; ++i) {
    ASSERT_TRUE(show(host, link) && show(other, link));
    const POINT start = host.placeOf("slider"), column = other.placeOf("column");
    std::string flick = person::at(start) + "sleep 0.1 mousedown 1 ";
    // Moves 8, 16 and 24 pixels from the press, and the next point is already in the other page's
    // column.
    for (int step = 1; step < 4; ++step) flick += person::at({start.x + 8 * step, start.y});
    for (int step = 0; step < 9; ++step) flick += person::at({column.x + step, column.y});
    person::meanwhile(
        [&] { person::does(flick + "sleep 0.2 " + person::at(column) + "mouseup 1"); });
    // The title may also stay "-", when no drop came about. Only a file that arrived is wrong.
    EXPECT_NE(other.title(), "1 files");
  }
}
