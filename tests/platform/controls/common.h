// A window around one common control that notes what the control tells, and answers as the test
// wants.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>

#include "platform/windows/manager/state.h"
#include "tests/platform/windows/test_window.h"

// The control is a child at 10, 10 with the number 7. What it tells by WM_NOTIFY is noted in
// `codes`, and a function stored in `answers` under the same code gives the reply; without one the
// reply is 0. Tests add answers after construction, so notices during creation get 0.
struct Board {
  using Answer = std::function<LRESULT(NMHDR&)>;

  explicit Board(LPCSTR kind, DWORD style, SIZE size = {300, 200})
      : window(WS_POPUP | WS_VISIBLE, {100, 100, 700, 500}, nullptr,
               [this](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
                 if (message != WM_NOTIFY) return std::nullopt;
                 auto& notice = *reinterpret_cast<NMHDR*>(lParam);
                 // Custom drawing is told with each painting and would flood the notes, so it is
                 // left out unless a test answers it.
                 if (notice.code == NM_CUSTOMDRAW && !answers.count(NM_CUSTOMDRAW)) return 0;
                 codes.push_back(notice.code);
                 const auto found = answers.find(notice.code);
                 return found == answers.end() ? 0 : found->second(notice);
               }) {
    control = CreateWindowEx(0, kind, "", WS_CHILD | WS_VISIBLE | style, 10, 10, size.cx, size.cy,
                             window, HMENU(7), nullptr, nullptr);
    platform::test::pump();
    // Drops what creation and the first painting have told, so that counts start from zero.
    codes.clear();
  }
  template <class Record>
  LRESULT send(UINT message, WPARAM wParam, Record* record) {
    return SendMessage(control, message, wParam, reinterpret_cast<LPARAM>(record));
  }
  LRESULT send(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
    return SendMessage(control, message, wParam, lParam);
  }
  void press(int key, int modifiers = 0) {
    platform::test::pressKey(key, modifiers);
    platform::test::pump();
  }
  void click(POINT client, platform::test::MouseButton button = platform::test::MouseButton::left) {
    ClientToScreen(control, &client);
    platform::test::click(client, button);
    platform::test::pump();
  }
  // The point halfway makes the control see a movement under way and not just a jump, and the
  // pumps let it handle the press before the move and the move before the release.
  void drag(POINT from, POINT to) {
    ClientToScreen(control, &from);
    ClientToScreen(control, &to);
    platform::test::moveMouse(from);
    platform::test::pressMouse();
    platform::test::pump();
    platform::test::moveMouse({(from.x + to.x) / 2, (from.y + to.y) / 2});
    platform::test::moveMouse(to);
    platform::test::pump();
    platform::test::releaseMouse();
    platform::test::pump();
  }
  int told(UINT code) const {
    return static_cast<int>(std::count(codes.begin(), codes.end(), code));
  }

  // These two stand before the window because its handler uses them. Members are built in this
  // order and destroyed in reverse, so they exist for as long as the window can send notices.
  std::map<UINT, Answer> answers;
  std::vector<UINT> codes;
  TestWindow window;
  HWND control;
};

// The control records want a writable text even where the control just reads it. Use this only for
// such records, as writing to a literal is undefined.
inline char* editable(const char* text) { return const_cast<char*>(text); }

// The item's text in a list view.
inline std::string listText(HWND list, int item, int subItem = 0) {
  // Zeroed, so that an unanswered request gives an empty text. A text of more than 99 characters
  // is cut.
  char buffer[100]{};
  LVITEM asked{};
  asked.iSubItem = subItem;
  asked.pszText = buffer;
  asked.cchTextMax = sizeof buffer;
  SendMessage(list, LVM_GETITEMTEXT, static_cast<WPARAM>(item), reinterpret_cast<LPARAM>(&asked));
  return buffer;
}

// Adds a row and returns its index, or -1 without texts. The first text makes the row, with its
// data and picture; the others go to columns 1, 2 and so on.
inline int addRow(HWND list, std::initializer_list<const char*> texts, LPARAM data = 0,
                  int image = 0) {
  LVITEM item{};
  // An index past the end appends. The row's true index is the one that the message returns, and
  // the other texts are set by that.
  item.iItem = 0x7FFFFFFF;
  int row = -1;
  for (const char* text : texts) {
    item.pszText = editable(text);
    if (row < 0) {
      item.mask = LVIF_TEXT | LVIF_PARAM | LVIF_IMAGE;
      item.lParam = data;
      item.iImage = image;
      row = static_cast<int>(SendMessage(list, LVM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&item)));
    } else {
      ++item.iSubItem;
      SendMessage(list, LVM_SETITEMTEXT, static_cast<WPARAM>(row), reinterpret_cast<LPARAM>(&item));
    }
  }
  return row;
}

// The index serves as the column's place and as its subitem, so column 2 shows the third text of
// addRow().
inline void addColumn(HWND list, int index, const char* title, int width,
                      int format = LVCFMT_LEFT) {
  LVCOLUMN column{};
  column.mask = LVCF_TEXT | LVCF_WIDTH | LVCF_FMT | LVCF_SUBITEM;
  column.pszText = editable(title);
  column.cx = width;
  column.fmt = format;
  column.iSubItem = index;
  SendMessage(list, LVM_INSERTCOLUMN, static_cast<WPARAM>(index),
              reinterpret_cast<LPARAM>(&column));
}

// Appends below the parent, or at the top with TVI_ROOT, and returns the handle to use as the
// parent of further items.
inline HTREEITEM addItem(HWND tree, HTREEITEM parent, const char* text, int image = 0,
                         LPARAM data = 0) {
  TVINSERTSTRUCT item;
  item.hParent = parent;
  item.hInsertAfter = TVI_LAST;
  // The record isn't zeroed; the mask names exactly the fields set below, and the others must not
  // be counted on.
  item.item.mask = TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE | TVIF_PARAM;
  item.item.pszText = editable(text);
  item.item.iImage = item.item.iSelectedImage = image;
  item.item.lParam = data;
  return HTREEITEM(SendMessage(tree, TVM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&item)));
}
