// Choosing access numbers.
#include "tests/bench/speed.h"
#include "tests/suite/dialprefs/computer.h"

using namespace dialprefs_test;

namespace {

class PhoneNumbers : public DialPrefs {
 protected:
  static std::vector<std::string> Rows(const Window& window, int list, int column) {
    std::vector<std::string> rows;
    for (int row = 0; row < window.rows(list); ++row) rows.push_back(window.row(list, row, column));
    return rows;
  }
  // The number is in the first column here, but in the second of the selected list.
  static std::vector<std::string> Available(const Window& window) {
    return Rows(window, IDC_AVAILABLE, 0);
  }
  static std::vector<std::string> Selected(const Window& window) {
    return Rows(window, IDC_SELECTED, 1);
  }
};

using testing::ElementsAre;

TEST_F(PhoneNumbers, AreChosenAndOrdered) {
  work(IDD_PHONE_NUMBERS, [](const Window& window) {
    pump();
    EXPECT_THAT(Available(window), ElementsAre("770-555-1414", "800-555-1717", "912-555-1515"))
        << "those of the state, and those of none";
    window.select(IDC_AVAILABLE, 0);
    // Buttons count from 0, so 1 is the second one. It declines, and the selected list stays as it
    // was.
    answerBox("has a different area code than your current location", 1);
    window.press(IDC_ADD_NUMBER);
    EXPECT_THAT(Selected(window), ElementsAre("404-555-1212", "404-555-1313"));
    // This time the box to the question's check mark is ticked before the first button is pressed,
    // which is why the next number is added without a question.
    answer(IDD_MESSAGE_BOX, [](HWND box) {
      SendMessage(GetDlgItem(box, IDC_MESSAGE_CHECK), BM_CLICK, 0, 0);
      SendMessage(box, WM_COMMAND, IDC_MESSAGE_BUTTON, 0);
    });
    window.press(IDC_ADD_NUMBER);
    // With 770 gone the list holds 800 and 912, so row 1 is 912-555-1515.
    window.select(IDC_AVAILABLE, 1);
    window.press(IDC_ADD_NUMBER);  // nobody is asked any more
    EXPECT_THAT(Selected(window),
                ElementsAre("404-555-1212", "404-555-1313", "770-555-1414", "912-555-1515"));
    EXPECT_THAT(Available(window), ElementsAre("800-555-1717"));

    // Row 3 is 912-555-1515. Two steps up put it between the two 404 numbers; then the first row,
    // 404-555-1212, goes down one and leaves 912 on top.
    window.select(IDC_SELECTED, 3);
    window.press(IDC_UP);
    window.press(IDC_UP);
    window.select(IDC_SELECTED, 0);
    EXPECT_FALSE(window.enabled(IDC_UP));
    window.press(IDC_DOWN);
    EXPECT_THAT(Selected(window),
                ElementsAre("912-555-1515", "404-555-1212", "404-555-1313", "770-555-1414"));
    window.select(IDC_SELECTED, 2);
    // Row 2 is 404-555-1313. It returns to its sorted place among the available ones, ahead of
    // 800-555-1717.
    window.press(IDC_REMOVE_NUMBER);
    EXPECT_THAT(Available(window), ElementsAre("404-555-1313", "800-555-1717"));

    window.choose(IDC_COUNTRY, "Canada");
    EXPECT_THAT(Available(window), ElementsAre("416-555-1818"));
    window.choose(IDC_COUNTRY, "United States");
    window.choose(IDC_STATE, "CA");
    // 800-555-1717 belongs to no state and so is listed with California as it was with Georgia.
    EXPECT_THAT(Available(window), ElementsAre("213-555-1616", "800-555-1717"));
    window.press(IDOK);
  });
  EXPECT_EQ(AddPhoneNumber("Atlanta"), 0);
  // What is stored keeps the order of the list, not that of the numbers. The changes of country
  // and state in between have not touched the selection.
  EXPECT_THAT(numbersOf("Atlanta"), ElementsAre("912-555-1515", "404-555-1212", "770-555-1414"));
}

TEST_F(PhoneNumbers, ALocationNeedsSomeAndBetterTwo) {
  // The location starts with no number at all, which is what makes the window insist on one.
  CLocation empty("Atlanta");
  empty.DeletePhoneNumbers();
  empty.Save();
  work(IDD_PHONE_NUMBERS, [](const Window& window) {
    pump();
    EXPECT_FALSE(window.enabled(IDCANCEL));
    // Sent although the button is disabled. The window has to survive it, as all that follows
    // still happens in it.
    window.end(IDCANCEL);
    answerBox("No phone numbers have been selected.");
    window.press(IDOK);
    window.select(IDC_AVAILABLE, 0);
    window.press(IDC_ADD_NUMBER);
    // One number is enough after this warning: the first OK brings it up, the second closes the
    // window without asking again.
    answerBox("You've only selected one number.");
    window.press(IDOK);
    window.press(IDOK);
  });
  EXPECT_EQ(AddPhoneNumber("Atlanta"), 0);
  EXPECT_EQ(numbersOf("Atlanta").size(), 1u);
}

TEST_F(PhoneNumbers, WithoutAListThereIsAWayOutAndOnesOwnNumber) {
  DeleteFile(CString(installFolder) + "\\phones.txt");
  CLocation empty("Atlanta");
  empty.DeletePhoneNumbers();
  empty.Save();
  answerBox("Unable to locate list of available phone numbers.");
  work(IDD_PHONE_NUMBERS, [](const Window& window) {
    pump();
    // Unlike above, Cancel is available although the location has no numbers: with no list to
    // choose from, the user would otherwise be stuck.
    EXPECT_TRUE(window.enabled(IDCANCEL));
    work(IDD_CUSTOM_NUMBER, [](const Window& custom) {
      SetFocus(custom.control(IDC_AREA_CODE));
      // The ten digits go to the area code field alone, and the focus has to move on as each field
      // fills: 206, 555 and 0100.
      platform::test::type("2065550100");  // in one go
      pump();
      EXPECT_EQ(custom.text(IDC_AREA_CODE) + custom.text(IDC_EXCHANGE) + custom.text(IDC_NUMBER),
                "2065550100");
      SetDlgItemText(custom, IDC_EXCHANGE, "");
      custom.choose(IDC_STATE, "OR");
      // The city contains "|", the character that separates the fields in the rows of the number
      // list below. It must not shift them: the exchange still has to come back as 555.
      custom.type(IDC_CITY, "Portland, OR | old");
      custom.type(IDC_AREA_CODE, "503");
      custom.type(IDC_NUMBER, "1212");
      EXPECT_FALSE(custom.enabled(IDOK)) << "without an exchange";
      custom.type(IDC_EXCHANGE, "555");
      custom.press(IDOK);
    });
    window.press(IDC_CUSTOM_NUMBER);
    EXPECT_THAT(Selected(window), ElementsAre("503-555-1212"));
    window.press(IDOK);
  });
  EXPECT_EQ(AddPhoneNumber("Atlanta"), 0);
  EXPECT_TRUE(FileExists(CString(installFolder) + "\\UserPhones.txt"));
  CLocation::Numbers numbers;
  CLocation("Atlanta").GetPhoneNumbers(numbers);
  ASSERT_EQ(numbers.GetSize(), 1);
  EXPECT_EQ(numbers[0].m_dwCountryCode, 1u);
  EXPECT_STREQ(numbers[0].m_strExchange, "555");
}

TEST_F(PhoneNumbers, APhoneBookEntryFollowsTheFirstNumber) {
  CComPtr<IConnectoid> entries;
  CoCreateInstance(CLSID_Connectoid, CLSCTX_ALL, &entries);
  // The entry is made while 404-555-1212 is still first, so that the new order has something to
  // change.
  ASSERT_EQ(entries->Create(nullptr, CComBSTR(ann), CComBSTR("Atlanta")), S_OK);
  work(IDD_PHONE_NUMBERS, [](const Window& window) {
    pump();
    window.select(IDC_SELECTED, 0);
    window.press(IDC_DOWN);
    window.press(IDOK);
  });
  AddPhoneNumber("Atlanta");
  SAFEARRAY* properties = nullptr;
  // FindByName picks the entry whose properties the next call returns.
  ASSERT_EQ(entries->FindByName(CComBSTR("Quorvanta ann@isp.example")), S_OK);
  ASSERT_EQ(entries->GetProperties(&properties), S_OK);
  RASENTRY* entry = nullptr;
  SafeArrayAccessData(properties, &entry);
  // Moving the first number down makes 404-555-1313 the first. The entry keeps the area code
  // apart, so only seven digits are here.
  EXPECT_STREQ(entry->szLocalPhoneNumber, "5551313");
  // The data has to be released first; SafeArrayDestroy refuses an array that is still locked.
  SafeArrayUnaccessData(properties);
  SafeArrayDestroy(properties);
}

TEST_F(PhoneNumbers, FiftyThousandShowWithoutAPause) {
  std::string rows;
  char row[200];
  for (int i = 0; i < 50'000; ++i) {
    // 7919 shares no factor with 50,000, so each town occurs once, in mixed order, and sorting has
    // real work to do. Area code and exchange together are unique as well: 701 gives TOWN 1219,
    // 201-201-0701.
    std::snprintf(row, sizeof row, "1|GA|TOWN %d|%03d|%03d|%04d|%dK V.90|1|%d|56|0|Y||0|0|0\r\n",
                  i * 7919 % 50'000, 200 + i % 700, 200 + i / 700, i % 9999, i % 56, i + 100);
    rows += row;
  }
  writeNumbers(rows);
#ifdef __SANITIZE_THREAD__
  // The thread sanitizer slows everything down, hence the wider limits.
  constexpr double pause = 15, opening = 50;
#else
  constexpr double pause = 3, opening = 10;  // seconds, without optimising
#endif
  // The processor's time shows a slow list, the clock also what else the machine does.
  struct Moment {
    DWORD clock = GetTickCount();
    std::clock_t processor = std::clock();
  } begin;
  // Ends one measurement and starts the next. The messages still waiting are handled first, so
  // that their work counts too. The label is more than text: one ending in "opened" gets the
  // longer limit.
  const auto measure = [&](const std::string& what) {
    pump();
    const double work = static_cast<double>(std::clock() - begin.processor) / CLOCKS_PER_SEC;
    // Only the processor's time can fail the test; the clock's time is passed on to reportWait.
    EXPECT_LT(work, what.ends_with("opened") ? opening : pause) << what;
    const double loading = what.ends_with("opened") ? 0.5 : 0;
    speed::reportWait(what, (GetTickCount() - begin.clock) / 1000.0, loading + speed::atOnce);
    // Runs the initializers of Moment again, which sets both times to now.
    begin = {};
  };
  work(IDD_PHONE_NUMBERS, [&](const Window& window) {
    measure("the choice among 50,000 access numbers opened");
    EXPECT_EQ(window.rows(IDC_AVAILABLE), 50'000);
    window.check("many-numbers");
    begin = {};
    CWnd& header =
        *static_cast<CListCtrl*>(CWnd::FromHandle(window.control(IDC_AVAILABLE)))->GetHeaderCtrl();
    // Two clicks on one column heading, then one on the leftmost. The last sorts by number, which
    // puts the row made from 0 on top: 200-200-0000.
    for (const int x : {200, 200, 10}) {
      CPoint point(x, 5);
      header.ClientToScreen(&point);
      click(point);
      measure("- sorted");
    }
    EXPECT_EQ(window.row(IDC_AVAILABLE, 0), "200-200-0000");
    window.choose(IDC_STATE, "GA");
    measure("- filled again");
    // The last of the 50,000 rows, all of which are in GA.
    window.select(IDC_AVAILABLE, 49'999);
    answerBox("different area code", 0);
    window.press(IDC_ADD_NUMBER);
    measure("- one added");
    window.select(IDC_SELECTED, 0);
    window.press(IDC_REMOVE_NUMBER);
    measure("- one removed");
    window.end(IDCANCEL);
  });
  // Starts the clocks afresh, so that making and writing the rows doesn't count as opening the
  // window.
  begin = {};
  AddPhoneNumber("Atlanta");
}

}  // namespace
