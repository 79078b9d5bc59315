// A report of 100,000 rows and three columns, beside a QTreeWidget that does the same: filling,
// sorting by a column, scrolling with painting.
#include <QCoreApplication>
#include <QScrollBar>
#include <QTreeWidget>

#include "platform/kernel/processes/processes.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/windows.h"
#include "tests/bench/own_desktop.h"
#include "tests/bench/speed.h"

namespace {

constexpr int rows = 100000;
constexpr int pages = 300;

// The list's items point to these rows, so the vector must neither change nor go away while a list
// shows them.
struct Row {
  std::string texts[3];
};

// The seed is fixed, so both lists get the same rows in each run. The first number is 1664525 +
// 1013904223 = 1015568748, which makes person3967065 (shifted by 8 bits) and 3748 KB (the rest
// after 5000).
std::vector<Row> makeRows() {
  std::vector<Row> all(rows);
  unsigned random = 1;
  for (int i = 0; i < rows; ++i) {
    // Unsigned arithmetic wraps around by definition, which the generator relies on.
    random = random * 1664525u + 1013904223u;
    all[static_cast<std::size_t>(i)] = {{"Letter " + std::to_string(i),
                                         "person" + std::to_string(random >> 8) + "@quorvanta.net",
                                         std::to_string(random % 5000) + " KB"}};
  }
  return all;
}

struct Times {
  double fill = 0, sort = 0, scroll = 0;
};

Times measureList(const std::vector<Row>& data) {
  const HWND list = CreateWindowEx(0, WC_LISTVIEW, "", WS_POPUP | WS_VISIBLE | LVS_REPORT, 0, 0,
                                   640, 480, nullptr, nullptr, nullptr, nullptr);
  for (int i = 0; i < 3; ++i) {
    LVCOLUMN column{};
    column.mask = LVCF_TEXT | LVCF_WIDTH;
    char title[] = "Column";
    column.pszText = title;
    column.cx = 200;
    SendMessage(list, LVM_INSERTCOLUMN, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(&column));
  }
  UpdateWindow(list);
  Times times;
  times.fill = speed::secondsOf([&] {
    // Without painting in between, the rows are drawn once at the end, and that drawing is part of
    // the time.
    SendMessage(list, WM_SETREDRAW, FALSE, 0);
    // Only announces how many rows will come; the items themselves are still inserted one by one.
    SendMessage(list, LVM_SETITEMCOUNT, rows, 0);
    for (int i = 0; i < rows; ++i) {
      const Row& row = data[static_cast<std::size_t>(i)];
      LVITEM item{};
      item.mask = LVIF_TEXT | LVIF_PARAM;
      item.iItem = i;
      item.pszText = const_cast<char*>(row.texts[0].c_str());
      // The sort hands this value to its comparison, which reads the texts from the row and
      // needn't ask the list.
      item.lParam = reinterpret_cast<LPARAM>(&row);
      SendMessage(list, LVM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&item));
      // Inserting sets the text of the first column only, so the other two follow by their own
      // messages, with the same structure.
      for (item.iSubItem = 1; item.iSubItem < 3; ++item.iSubItem) {
        item.pszText = const_cast<char*>(row.texts[item.iSubItem].c_str());
        SendMessage(list, LVM_SETITEMTEXT, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(&item));
      }
    }
    SendMessage(list, WM_SETREDRAW, TRUE, 0);
    UpdateWindow(list);
  });
  times.sort = speed::secondsOf([&] {
    // The third parameter is the number given with LVM_SORTITEMS: 1, the middle column. A lambda
    // without captures turns into the plain function pointer that the message needs.
    const PFNLVCOMPARE compare = [](LPARAM a, LPARAM b, LPARAM column) {
      return reinterpret_cast<const Row*>(a)->texts[column].compare(
          reinterpret_cast<const Row*>(b)->texts[column]);
    };
    SendMessage(list, LVM_SORTITEMS, 1, reinterpret_cast<LPARAM>(compare));
    UpdateWindow(list);
  });
  times.scroll = speed::secondsOf([&] {
    for (int i = 0; i < pages; ++i) SendMessage(list, WM_VSCROLL, SB_PAGEDOWN, 0);
  });
  DestroyWindow(list);
  return times;
}

// On the screen thread.
Times measureWidget(const std::vector<Row>& data) {
  QTreeWidget list;
  // Spares the widget from measuring each row on its own, which would weigh heavily with so many.
  list.setUniformRowHeights(true);
  list.setRootIsDecorated(false);
  list.setColumnCount(3);
  for (int i = 0; i < 3; ++i) list.setColumnWidth(i, 200);
  list.resize(640, 480);
  list.show();
  // Handles what show() has set off before the clock starts.
  QCoreApplication::processEvents();
  Times times;
  times.fill = speed::secondsOf([&] {
    list.setUpdatesEnabled(false);
    for (const Row& row : data) {
      auto* item = new QTreeWidgetItem;
      for (int i = 0; i < 3; ++i) item->setText(i, QString::fromLatin1(row.texts[i]));
      list.addTopLevelItem(item);
    }
    list.setUpdatesEnabled(true);
    // Qt would put off the layout until the event loop runs. Calling it here, and repaint() rather
    // than update(), keeps that work within the measured time.
    list.doItemsLayout();
    list.viewport()->repaint();
  });
  times.sort = speed::secondsOf([&] {
    // The same column as in measureList(), also compared as text.
    list.sortItems(1, Qt::AscendingOrder);
    list.viewport()->repaint();
  });
  times.scroll = speed::secondsOf([&] {
    for (int i = 0; i < pages; ++i) {
      list.verticalScrollBar()->triggerAction(QAbstractSlider::SliderPageStepAdd);
      list.viewport()->repaint();
    }
  });
  return times;
}

int run() {
  const std::vector<Row> data = makeRows();
  const Times ours = measureList(data);
  Times widget;
  // Widgets may be used on Qt's own thread only, while run() itself works on another.
  platform::callScreen([&] { widget = measureWidget(data); });
  const char* const qt = "QTreeWidget";
  speed::report({"a list of 100,000 rows filled", ours.fill, qt, widget.fill});
  speed::report({"- sorted", ours.sort, qt, widget.sort});
  speed::report({"- scrolled by 300 pages", ours.scroll, qt, widget.scroll});
  return speed::result();
}

}  // namespace

int main(int argc, char** argv) {
  const OwnDesktop desktop;
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  platform::enterProgram();
  return platform::runWithScreen(argc, argv, run);
}
