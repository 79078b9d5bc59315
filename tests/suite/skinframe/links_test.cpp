// Texts that open an address.
#include "platform/registry/registry.h"
#include "platform/shell/shell.h"
#include "suite/skinframe/resource.h"
#include "tests/platform/windows/test_window.h"
#include "tests/suite/skinframe/plain_frame.h"

using namespace platform::test;

namespace {

class Links : public testing::Test {
 protected:
  // Nothing is really opened: addresses are collected in opened_, and opens_ decides whether
  // opening seems to succeed. The function holds this, so TearDown must take it away before the
  // fixture goes.
  void SetUp() override {
    platform::setHostOpener([this](const std::string& address) {
      opened_.push_back(address);
      return opens_;
    });
  }
  void TearDown() override { platform::setHostOpener({}); }

  // The label reaches from x = 100 to 300 with its middle at 200; the test of the placing counts
  // on these numbers.
  HWND label(const char* text, DWORD style = 0) {
    return CreateWindow("Static", text, WS_CHILD | WS_VISIBLE | style, 100, 20, 200, 30, frame_,
                        HMENU(DWORD{7}), nullptr, nullptr);
  }

  SkinnedProgram program_;
  PlainFrame frame_;
  std::vector<std::string> opened_;
  bool opens_ = true;
};

CRect placeOf(const CWnd& window) {
  CRect rect;
  window.GetWindowRect(&rect);
  window.GetParent()->ScreenToClient(&rect);
  return rect;
}

}  // namespace

TEST_F(Links, AClickOpensTheAddressAndTheLinkLooksVisited) {
  CHyperLink link;
  // The address is set first and the label is empty, so the link has to show the address as its
  // text.
  link.SetURL("http://www.quorvanta.net/help");
  link.SubclassWindow(label(""));
  CString text;
  link.GetWindowText(text);
  EXPECT_EQ("http://www.quorvanta.net/help", text);
  pump();
  savePicture(frame_, "link");
  click(link);
  pump();
  EXPECT_THAT(opened_, testing::ElementsAre("http://www.quorvanta.net/help"));
  EXPECT_TRUE(link.GetVisited());
}

TEST_F(Links, TheKeyboardOpensIt) {
  CHyperLink link;
  // The other way round: no address is set, so the label's text serves as one.
  link.SubclassWindow(label("http://www.quorvanta.net/"));
  EXPECT_EQ("http://www.quorvanta.net/", link.GetURL());
  EXPECT_TRUE(link.GetStyle() & WS_TABSTOP);
  link.SetFocus();
  pressKey(VK_SPACE);
  // AfxPumpMessage waits when the queue is empty, so the loop looks first and leaves the message
  // in place for it.
  MSG message;
  while (PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE)) AfxPumpMessage();
  EXPECT_EQ(1u, opened_.size());
}

TEST_F(Links, AnAddressThatNothingOpensIsReported) {
  opens_ = false;
  // Takes away the registered type for web pages too, so that no program can be found through it.
  RegDeleteKey(HKEY_CLASSES_ROOT, ".htm");
  CHyperLink link;
  link.SubclassWindow(label("nowhere:here"));
  std::string said;
  // The text must be read before EndDialog, while the box still exists. A filled string is also
  // the sign that ends the waiting below.
  answer(IDD_MESSAGE_BOX, [&](HWND box) {
    char text[500] = "";
    GetDlgItemText(box, IDC_MESSAGE_TEXT, text, sizeof text);
    said = text;
    EndDialog(box, IDOK);
  });
  click(link);
  pumpUntil([&] { return !said.empty(); });
  EXPECT_THAT(said, testing::StartsWith("Unable to open hyperlink:\n\n"));
  EXPECT_FALSE(link.GetVisited());
}

TEST_F(Links, TheWindowFitsItsTextFromTheSideThatItKeeps) {
  const auto placeWith = [&](DWORD style) {
    CHyperLink link;
    link.SubclassWindow(label("Help", style));
    const CRect place = placeOf(link);
    EXPECT_LT(place.Width(), 60);
    EXPECT_EQ(20, place.top);
    return place;
  };
  // Of 200 pixels fewer than 60 remain, and the style tells which point stays: the left edge, the
  // right one or the middle. Halving an odd width can shift the middle by one.
  EXPECT_EQ(100, placeWith(SS_LEFT).left);
  EXPECT_EQ(300, placeWith(SS_RIGHT).right);
  EXPECT_NEAR(200, placeWith(SS_CENTER).CenterPoint().x, 1);
}

TEST_F(Links, ColoursHaveDefaults) {
  CHyperLink link;
  // Other colours come first, so that the defaults must really be put back by -1.
  link.SetColors(RGB(1, 2, 3), RGB(4, 5, 6), RGB(7, 8, 9));
  link.SetColors(COLORREF(-1), COLORREF(-1), COLORREF(-1));
  EXPECT_EQ(RGB(0, 0, 238), link.GetLinkColor());
  EXPECT_EQ(RGB(85, 26, 139), link.GetVisitedColor());
  EXPECT_EQ(GetSysColor(COLOR_HIGHLIGHT), link.GetHoverColor());
}
