// Telephone numbers in fields with a mask.
#include "tests/platform/windows/test_window.h"
#include "tests/suite/skinframe/program.h"

using namespace platform::test;

TEST(PhoneFields, ANumberIsFormattedWithoutLeavingAnythingBehind) {
  SkinnedProgram program;
  TestWindow parent(WS_OVERLAPPEDWINDOW);
  for (const int id : {100, 101})
    CreateWindow("Static", "", WS_CHILD, 0, 0, 9, 9, parent, HMENU(DWORD(id)), nullptr, nullptr);
  // Missing digits leave blanks and the mask's signs stay: "5551" fills the area code and one more
  // place. An empty number stays empty and gets no brackets.
  for (const auto& [number, formatted] :
       {std::pair("5551234567", "(555) 123-4567"), {"5551", "(555) 1  -    "}, {"", ""}}) {
    CString text(number);
    EXPECT_EQ(formatted, GetFormattedPhoneNumber(parent, text)) << number;
  }
  // 100 and 101 were there before; the next number must still be free after the formatting.
  EXPECT_EQ(nullptr, GetDlgItem(parent, 102));
  CString number("5551234567");
  // Without a parent window the result is empty, even for a complete number.
  EXPECT_EQ("", GetFormattedPhoneNumber(nullptr, number));
}

TEST(PhoneFields, TypedDigitsFallIntoTheirPlacesAndStayWhenTheMaskChanges) {
  SkinnedProgram program;
  TestWindow parent(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  CreateWindow("Edit", "", WS_CHILD | WS_VISIBLE | WS_BORDER, 10, 10, 150, 22, parent,
               HMENU(DWORD{5}), nullptr, nullptr);
  CMaskEdit field;
  ASSERT_TRUE(field.AttachEdit(5, CWnd::FromHandle(parent)));
  const auto text = [&] {
    CString shown;
    field.GetWindowText(shown);
    return shown;
  };
  field.SetMask("(###) ###-####", FALSE);
  EXPECT_EQ("", text()) << "an empty field shows no mask";
  field.SetFocus();
  // The "x" fits no "#" and is dropped, so ten digits fill the ten places.
  type("555x1234567");
  pump();
  EXPECT_EQ("(555) 123-4567", text());
  EXPECT_EQ("5551234567", field.GetData());
  // Twenty places for ten digits: the text is padded with ten blanks, while GetData returns the
  // digits alone.
  field.SetMask("####################", FALSE);
  EXPECT_EQ("5551234567", field.GetData());
  EXPECT_EQ("5551234567          ", text());
}
