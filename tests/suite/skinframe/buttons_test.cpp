// Buttons in the theme's look, by mouse and by key, and rows of them.
#include "tests/suite/skinframe/dialog_numbers.h"
#include "tests/suite/skinframe/program.h"

using namespace platform::test;

namespace {

// What its buttons tell a dialog.
class ButtonDialog : public CEDialog {
 public:
  void open(std::initializer_list<std::pair<const char*, DWORD>> buttons) {
    Create(IDD_NOTICE);
    GetDlgItem(IDC_DONT_SHOW)->DestroyWindow();
    int id = first;
    for (const auto& [text, style] : buttons) {
      const int y = 30 + (id - first) * 16;
      CreateWindow("Button", text, WS_CHILD | WS_VISIBLE | WS_TABSTOP | style, 10, y, 140, 15,
                   m_hWnd, HMENU(id), nullptr, nullptr);
      skins.push_back(std::make_unique<CEButton>());
      skins.back()->Init(this, static_cast<UINT>(id), nullptr);
      ++id;
    }
    ShowWindow(SW_SHOW);
    settle();
  }
  CEButton& button(int index) { return *skins[static_cast<std::size_t>(index)]; }
  POINT middle(int index) {
    CRect place;
    button(index).GetWindowRect(&place);
    return place.CenterPoint();
  }
  std::string states() {
    std::string all;
    for (const auto& skin : skins) all += skin->GetCheck() ? 'x' : '.';
    return all;
  }

  static constexpr int first = 100;
  std::vector<std::unique_ptr<CEButton>> skins;
  std::vector<int> clicks;
  bool opens = false;  // a message box, once

 protected:
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override {
    if (HIWORD(wParam) == BN_CLICKED) clicks.push_back(LOWORD(wParam));
    if (std::exchange(opens, false)) MessageBox("Changed.");
    return CEDialog::OnCommand(wParam, lParam);
  }
};

class Buttons : public testing::Test {
 protected:
  SkinnedProgram program_;
  ButtonDialog dialog_;
};

}  // namespace

TEST_F(Buttons, ACheckBoxTogglesAndTellsOnce) {
  dialog_.open({{"&Remember", BS_AUTOCHECKBOX}});
  click(dialog_.middle(0));
  settle();
  EXPECT_EQ(dialog_.states(), "x");
  EXPECT_EQ(dialog_.clicks, std::vector{100});
  savePicture(dialog_, "checked");

  const POINT place = dialog_.middle(0);
  moveMouse(place);
  pressMouse();
  moveMouse({place.x, place.y + 60});
  releaseMouse();
  settle();
  EXPECT_EQ(dialog_.states(), "x") << "let go beside it";
  EXPECT_EQ(dialog_.clicks.size(), 1u);

  doubleClick(place);
  settle();
  EXPECT_EQ(dialog_.states(), "x") << "two quick clicks are two";
  EXPECT_EQ(dialog_.clicks.size(), 3u);
  dialog_.button(0).SetFocus();
  pressKey(VK_SPACE);
  settle();
  EXPECT_EQ(dialog_.states(), ".");
  EXPECT_EQ(dialog_.clicks.size(), 4u);
}

TEST_F(Buttons, OneRadioButtonOfAGroupIsChosen) {
  dialog_.open({{"&Modem", BS_AUTORADIOBUTTON | WS_GROUP},
                {"&Cable", BS_AUTORADIOBUTTON},
                {"&Network", BS_AUTORADIOBUTTON},
                {"Other", BS_PUSHBUTTON | WS_GROUP}});
  dialog_.button(0).SetCheck(1);
  click(dialog_.middle(1));
  settle();
  EXPECT_EQ(dialog_.states(), ".x..");
  click(dialog_.middle(1));
  settle();
  EXPECT_EQ(dialog_.states(), ".x..") << "stays chosen";
  pressKey(VK_DOWN);
  settle();
  EXPECT_EQ(dialog_.states(), "..x.");
  pressKey(VK_RIGHT);
  settle();
  EXPECT_EQ(dialog_.states(), "x...") << "from the last to the first";
  pressKey('C', alt);
  settle();
  EXPECT_EQ(dialog_.states(), ".x..");
}

TEST_F(Buttons, EnterPressesTheFocusedOne) {
  dialog_.open({{"&Change", BS_PUSHBUTTON}});
  dialog_.button(0).SetFocus();
  pressKey(VK_RETURN);
  settle();
  EXPECT_EQ(dialog_.clicks, std::vector{100}) << "though Yes is the default";
  pressKey(VK_SPACE);
  settle();
  EXPECT_EQ(dialog_.clicks.size(), 2u);
}

TEST_F(Buttons, ShowThemselvesUnderTheMouse) {
  dialog_.open({{"Change", BS_PUSHBUTTON}});
  const POINT place = dialog_.middle(0);
  const auto look = [&] {
    settle();
    return screenshot(dialog_.button(0));
  };
  moveMouse({0, 0});
  const QImage atRest = look();
  moveMouse(place);
  const QImage hovered = look();
  pressMouse();
  const QImage pressed = look();
  moveMouse({place.x, place.y + 60});
  const QImage left = look();
  releaseMouse();
  EXPECT_NE(atRest, hovered);
  EXPECT_NE(hovered, pressed);
  EXPECT_NE(pressed, left);
  look();
  EXPECT_TRUE(dialog_.clicks.empty());
}

// The mouse has gone to the box that the button opened, and from there elsewhere.
TEST_F(Buttons, AreAtRestAfterWhatTheyOpened) {
  dialog_.open({{"Change", BS_PUSHBUTTON}});
  const auto look = [&] {
    settle();
    return screenshot(dialog_.button(0));
  };
  dialog_.button(0).SetFocus();
  moveMouse({0, 0});
  const QImage atRest = look();
  answer("", [](HWND box) { click(GetDlgItem(box, 10528)); });
  dialog_.opens = true;
  click(dialog_.middle(0));
  settle();
  moveMouse({0, 0});
  EXPECT_EQ(look(), atRest);
  EXPECT_EQ(::GetFocus(), dialog_.button(0).m_hWnd);
}

TEST_F(Buttons, StandInARowWithoutGaps) {
  dialog_.open({{"One", 0}, {"Two", 0}, {"Three", 0}});
  for (int i = 0; i < 3; ++i) dialog_.button(i).SetWindowPos(nullptr, 0, 0, 50, 20, SWP_NOMOVE);
  CStatic place;
  place.Create("", WS_CHILD, {10, 100, 200, 130}, &dialog_, 200);
  const auto corners = [&] {
    std::string text;
    for (int i = 0; i < 3; ++i) {
      CRect area;
      dialog_.button(i).GetWindowRect(&area);
      dialog_.ScreenToClient(&area);
      text += std::to_string(area.left) + "," + std::to_string(area.top) + " ";
    }
    return text;
  };
  place.Detach();
  const struct {
    UINT style;
    int hidden;
    const char* corners;
  } cases[] = {
      {0, -1, "42,110 96,110 150,110 "},
      {0, 1, "96,110 96,110 150,110 "},
      {CEButtonBar::alignLeft, -1, "10,110 64,110 118,110 "},
      {CEButtonBar::alignLeft | CEButtonBar::alignTop, 0, "10,110 10,100 64,100 "},
  };
  for (const auto& [style, hidden, expected] : cases) {
    for (int i = 0; i < 3; ++i) dialog_.button(i).ShowWindow(i == hidden ? SW_HIDE : SW_SHOW);
    CEButtonBar bar;
    bar.Init(&dialog_, 200, style);
    for (const UINT id : {100u, 101u}) EXPECT_EQ(bar.AddButton(id, FALSE), S_OK);
    EXPECT_EQ(bar.AddButton(102, TRUE), S_OK);
    EXPECT_EQ(bar.AddButton(999, TRUE), E_FAIL);
    EXPECT_EQ(corners(), expected) << style;
    bar.UnsubclassWindow();
  }
  CEButtonBar narrow;
  narrow.Init(&dialog_, 200, CEButtonBar::vertical | CEButtonBar::alignTop);
  narrow.AddButton(100, FALSE);
  narrow.AddButton(101, FALSE);
  dialog_.button(0).ShowWindow(SW_SHOW);
  EXPECT_EQ(narrow.ArrangeButtons(), E_FAIL) << "44 pixels in 30";
  EXPECT_EQ(narrow.RemoveButton(101, TRUE), S_OK);
  EXPECT_EQ(narrow.RemoveButton(101, TRUE), E_FAIL);
}
