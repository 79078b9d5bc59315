// The Manage Locations window.
#include "tests/suite/dialprefs/computer.h"

using namespace dialprefs_test;

namespace {

// Two locations: Atlanta with two numbers, which is the default, and "Büro, 2. Stock" with one.
class Locations : public DialPrefs {
 protected:
  Locations() {
    dialtest::saveLocation("Büro, 2. Stock", {dialtest::accessNumber("555", "1212", 7)});
    CLocation::SetDefault("Atlanta");
  }
  static CTreeCtrl& Tree(const Window& window) {
    return *static_cast<CTreeCtrl*>(CWnd::FromHandle(window.control(IDC_LOCATIONS)));
  }
  // Compares the beginning of the label, because the area code follows the name: "Atlanta" finds
  // "Atlanta (Area Code: 404)". Items under a closed branch are passed over; null if none fits.
  static HTREEITEM Find(const Window& window, const std::string& text) {
    CTreeCtrl& tree = Tree(window);
    for (HTREEITEM item = tree.GetRootItem(); item; item = tree.GetNextVisibleItem(item))
      if (tree.GetItemText(item).view().starts_with(text)) return item;
    return HTREEITEM();
  }
  static void Select(const Window& window, const std::string& text) {
    Tree(window).SelectItem(Find(window, text));
    pump();
  }
  // As a person does it, with the keyboard.
  static void Rename(const Window& window, const std::string& from, const std::string& to) {
    Select(window, from);
    Tree(window).SetFocus();
    pressKey(VK_F2);
    pump();
    // Leaves this helper, not the test that called it.
    ASSERT_TRUE(Tree(window).GetEditControl());
    // The tree selects the whole label when editing begins, so typing replaces it.
    type(to);
    pump();
    pressKey(VK_RETURN);
    pump();
  }
};

TEST_F(Locations, AreRenamed) {
  work(IDD_MANAGE_LOCATIONS, [](const Window& window) {
    ASSERT_TRUE(Find(window, "Atlanta (Area Code: 404)"));
    // A name with brackets of its own must not be mixed up with the area code that the label adds
    // in brackets.
    Rename(window, "Atlanta", "Zürich (Altstadt)");
    EXPECT_TRUE(Find(window, "Zürich (Altstadt) (Area Code: 404)"));
    Rename(window, "Zürich", "züRICH");
    EXPECT_TRUE(Find(window, "züRICH (Area Code: 404)")) << "another letter case is a rename too";

    // Names are compared without letter case, umlauts included, so this is the other location's
    // name.
    answerBox("A location with this name exists.");
    Rename(window, "züRICH", "bÜRO, 2. STOCK");
    ASSERT_TRUE(Tree(window).GetEditControl()) << "it can be corrected";
    CString typed;
    Tree(window).GetEditControl()->GetWindowText(typed);
    EXPECT_STREQ(typed, "bÜRO, 2. STOCK");
    // Drops the refused name and ends the editing, so that OK can close the window.
    pressKey(VK_ESCAPE);
    pump();
    EXPECT_FALSE(Tree(window).GetEditControl());
    window.end(IDOK);
  });
  ConnectSettings("");
  // The default is kept by name, so a rename has to carry it along.
  EXPECT_STREQ(CLocation::GetDefault(), "züRICH") << "it is still the default";
  EXPECT_EQ(numbersOf("züRICH").size(), 2u);
  EXPECT_EQ(numbersOf("Büro, 2. Stock").size(), 1u);
  EXPECT_EQ(CLocation::GetLocationCount(FALSE), 2u);
}

TEST_F(Locations, AreDeletedAndMadeTheDefault) {
  work(IDD_MANAGE_LOCATIONS, [](const Window& window) {
    // The default location is shown in bold.
    EXPECT_TRUE(Tree(window).GetItemState(Find(window, "Atlanta"), TVIS_BOLD));
    Select(window, "Büro");
    window.press(IDC_SET_AS_DEFAULT);
    // Saved at once, while the window is still open. Deleting a location is immediate too, so the
    // Cancel below takes neither back.
    EXPECT_STREQ(CLocation::GetDefault(), "Büro, 2. Stock");
    Select(window, "Atlanta");
    answerBox("permanently delete the selected location (Atlanta)", 0);
    window.press(IDC_DELETE);
    EXPECT_FALSE(Find(window, "Atlanta"));
    window.end(IDCANCEL);
  });
  ConnectSettings("Atlanta");
  EXPECT_EQ(CLocation::GetLocationCount(FALSE), 1u);
}

TEST_F(Locations, OneWithoutNumbersIsAskedAbout) {
  work(IDD_MANAGE_LOCATIONS, [](const Window& window) {
    // The child of a location is one of its phone numbers. It can be deleted, but it can't be the
    // default and has no properties.
    Tree(window).SelectItem(Tree(window).GetChildItem(Find(window, "Büro")));
    pump();
    EXPECT_FALSE(window.enabled(IDC_SET_AS_DEFAULT));
    EXPECT_FALSE(window.enabled(IDC_PROPERTIES));
    window.press(IDC_DELETE);
    EXPECT_TRUE(window.enabled(IDC_APPLY));
    // Unlike a deleted location, a deleted number waits for Apply or OK.
    EXPECT_EQ(numbersOf("Büro, 2. Stock").size(), 1u) << "not saved yet";
    // Button 2 returns to the window with nothing saved, so OK can be pressed again. Button 1 then
    // deletes the location, which leaves Atlanta alone.
    answerBox("The dial-up location 'Büro, 2. Stock' doesn't have a phone number", 2);
    window.press(IDOK);
    answerBox("The dial-up location 'Büro, 2. Stock' doesn't have a phone number", 1);
    window.press(IDOK);
  });
  ConnectSettings("Büro, 2. Stock");
  EXPECT_EQ(CLocation::GetLocationCount(FALSE), 1u);
  EXPECT_EQ(numbersOf("Atlanta").size(), 2u);
}

TEST_F(Locations, TheMenuHasTheSameCommands) {
  work(IDD_MANAGE_LOCATIONS, [](const Window& window) {
    CRect place;
    Tree(window).GetItemRect(Find(window, "Büro"), &place, TRUE);
    CPoint middle = place.CenterPoint();
    // The tree gives client coordinates, the mouse works in those of the screen.
    Tree(window).ClientToScreen(&middle);
    // Arranged before the click, since the menu holds the program until something is chosen.
    chooseFromMenu("Set as Default");
    click(middle, MouseButton::right);
    pump();
    EXPECT_STREQ(CLocation::GetDefault(), "Büro, 2. Stock");
    window.end(IDCANCEL);
  });
  ConnectSettings("");
}

// ---- The other pages ---------------------------------------------------------------------------

void turnTo(const Window& window, int page) {
  for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
    // FromHandlePermanent gives null for a child without an MFC object of its own, and the cast
    // then gives null too; other controls drop out the same way.
    auto* const tabs = dynamic_cast<CETabCtrl*>(CWnd::FromHandlePermanent(child));
    if (tabs) tabs->ActivatePage(page);
  }
}

TEST_F(Locations, RedialingTakesOnlyWhatCanBe) {
  work(IDD_MANAGE_LOCATIONS, [](const Window& window) {
    turnTo(window, 1);
    // One wrong value at a time, among them both sides of the range for the tries: 0 and 101 are
    // refused.
    const struct {
      int id;
      const char* text;
      const char* message;
    } cases[] = {{IDC_TRIES, "0", "The number of redial attempts"},
                 {IDC_TRIES, "101", "The number of redial attempts"},
                 {IDC_TRIES, "", "The number of redial attempts"},
                 {IDC_WAIT_MINUTES, "120", "The redial interval is invalid or exceeds"},
                 {IDC_WAIT_SECONDS, "60", "The redial interval is invalid."},
                 {IDC_IDLE_MINUTES, "31", "An invalid disconnect time"}};
    for (const auto& [id, text, message] : cases) {
      // Put back after each case; otherwise the next OK would still meet the earlier fault.
      const std::string before = window.text(id);
      window.type(id, text);
      answerBox(message);
      window.press(IDOK);
      EXPECT_TRUE(window.hasFocus(id)) << message;
      EXPECT_EQ(window.text(id), text) << "it can be corrected";
      window.type(id, before.c_str());
    }
    window.type(IDC_WAIT_MINUTES, "2");
    window.type(IDC_WAIT_SECONDS, "30");
    window.press(IDOK);
  });
  ConnectSettings("");
  CDialup options;
  options.Load(nullptr);
  // Minutes are in the high word and seconds in the low one: 2 * 65536 + 30 = 131102.
  EXPECT_EQ(options.m_dwRedialWait, DWORD{2 << 16 | 30});
}

TEST_F(Locations, AChangeIsKeptFromPageToPageAndGoesWithCancel) {
  // Loads the saved options anew each time, whatever the window holds.
  const auto tries = [] {
    CDialup options;
    options.Load(nullptr);
    return options.m_dwRedialTry;
  };
  const DWORD before = tries();
  // Cancel comes first: after OK the saved value would be 42 and no longer equal to the earlier
  // one.
  for (const int button : {IDCANCEL, IDOK}) {
    work(IDD_MANAGE_LOCATIONS, [&](const Window& window) {
      turnTo(window, 1);
      window.type(IDC_TRIES, "42");
      turnTo(window, 2);
      turnTo(window, 1);
      EXPECT_EQ(window.text(IDC_TRIES), "42");
      // The window is closed from another page, so OK must also save what was typed on a page no
      // longer shown.
      turnTo(window, 0);
      window.end(button);
    });
    ConnectSettings("");
    EXPECT_EQ(tries(), button == IDOK ? 42 : before);
  }
}

TEST_F(Locations, WhatAFullDiskDoesntTakeCanBeSavedLater) {
  work(IDD_MANAGE_LOCATIONS, [](const Window& window) {
    Tree(window).SelectItem(Tree(window).GetChildItem(Find(window, "Atlanta")));
    pump();
    window.press(IDC_DELETE);
    {
      // The disk is full until the end of this block. The press returns after the box is answered,
      // so the second Apply already finds room.
      const FullDisk disk;
      answerBox("The location 'Atlanta' can't be saved.");
      window.press(IDC_APPLY);
    }
    window.press(IDC_APPLY);
    turnTo(window, 1);
    window.type(IDC_TRIES, "7");
    {
      const FullDisk disk;
      answerBox("The settings can't be saved.");
      // OK that can't save leaves the window open with the typed value, and the next OK saves it.
      window.press(IDOK);
    }
    window.press(IDOK);
  });
  ConnectSettings("");
  EXPECT_EQ(numbersOf("Atlanta").size(), 1u);
  CDialup options;
  options.Load(nullptr);
  EXPECT_EQ(options.m_dwRedialTry, 7u);
}

TEST_F(Locations, TheJournalGroupsTheAttemptsOfAConnection) {
  // The name is stored as "Qva/bob" and shown as "bob", without the part up to the slash.
  const auto attempt = [](LONG error, bool first) {
    CLogEntry entry;
    entry.SetUserName("Qva/bob");
    entry.SetDialInfo(dialtest::accessNumber("555", "1212", 7));
    entry.StartTimer();
    entry.SetResult(error, 0, error == 678 ? "There is no answer." : "");
    LogEvent(entry, first);
  };
  // The first three attempts are one connection, the fourth is another: two rows, the newest on
  // top.
  attempt(678, true);
  attempt(678, false);
  attempt(0, false);
  attempt(631, true);
  work(IDD_MANAGE_LOCATIONS, [](const Window& window) {
    turnTo(window, 2);
    window.check("journal");
    ASSERT_EQ(window.rows(IDC_LOG), 2);
    EXPECT_EQ(window.row(IDC_LOG, 0, 4), "User canceled the call.");
    // A closed group shows its last attempt, here the one that succeeded after two without an
    // answer.
    EXPECT_EQ(window.row(IDC_LOG, 1, 4), "Connected successfully.");
    EXPECT_EQ(window.row(IDC_LOG, 1, 1), "bob");
    CListCtrl& list = *static_cast<CListCtrl*>(CWnd::FromHandle(window.control(IDC_LOG)));
    const auto doubleClickIcon = [&] {
      CRect icon;
      list.GetItemRect(1, &icon, LVIR_ICON);
      CPoint middle = icon.CenterPoint();
      list.ClientToScreen(&middle);
      doubleClick(middle);
      pump();
    };
    doubleClickIcon();
    // The group's two earlier attempts now have rows of their own: 2 + 2.
    EXPECT_EQ(window.rows(IDC_LOG), 4);
    EXPECT_EQ(window.row(IDC_LOG, 2, 4), "There is no answer.");
    window.check("journal-open");
    pressKey(VK_SPACE);
    pump();
    EXPECT_EQ(window.rows(IDC_LOG), 2);
    // Button 1 declines, so both rows stay; the second box is answered with button 0.
    answerBox("delete all entries", 1);
    window.press(IDC_CLEAR_LOG);
    EXPECT_EQ(window.rows(IDC_LOG), 2);
    answerBox("delete all entries");
    window.press(IDC_CLEAR_LOG);
    EXPECT_EQ(window.rows(IDC_LOG), 0);
    EXPECT_FALSE(window.enabled(IDC_CLEAR_LOG));
    // The journal is emptied at once and Cancel doesn't bring it back, as the reading below shows.
    window.end(IDCANCEL);
  });
  ConnectSettings("");
  CLogEntry none;
  EXPECT_FALSE(CLogFile().Read(none));
}

}  // namespace
