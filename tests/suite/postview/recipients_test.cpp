// The fields for recipients: whom a letter goes to is never left to chance.
#include <QClipboard>
#include <QGuiApplication>

#include "platform/windows/manager/host/screen.h"
#include "tests/suite/postview/message_window.h"

using testing::ElementsAre;
using testing::IsEmpty;
using namespace platform::test;

namespace {

constexpr int ccField = 7015;

// An answer to Bob Miller that goes to two others as well.
class Recipients : public testing::Test {
 protected:
  // The letter is the answer that the reply-all command begins, so the shell and the mail have to
  // be there first.
  Recipients() {
    MailShell::prepare();
    shell.emplace();
    openMail(mailOf("Cc: \"Miller, Carl\" <carl@example.org>, Anne <anne@example.org>\r\n", "Hi"))
        .command(ID_MESSAGE_REPLY_ALL);
    letter.emplace(IDR_WRITE_MAIL);
  }
  ~Recipients() override {
    letter->command(ID_FILE_SAVE);
    letter.reset();
    shell.reset();
  }

  // The field must already have its own control object, as FromHandlePermanent makes none for a
  // bare window handle. The cast relies on the id being that of a rich edit field.
  CRichEditCtrl& field(int id) const {
    return *static_cast<CRichEditCtrl*>(CWnd::FromHandlePermanent(letter->find(id)));
  }
  std::string textOf(int id) const { return letter->text(id); }
  void press(int key, int held = 0) const {
    pressKey(key, held);
    MailShell::idle();
  }
  void pressIn(int id, int key, int held = 0) const {
    field(id).SetFocus();
    MailShell::idle();
    press(key, held);
  }
  // Between letters.
  POINT placeIn(int id, LONG letters) const {
    // GetCharPos gives the upper left corner of a letter within the field. 2 to the right and 5
    // down lies inside the line, and the mouse needs it in screen coordinates.
    CPoint place = field(id).GetCharPos(letters);
    place += CPoint(2, 5);
    field(id).ClientToScreen(&place);
    return place;
  }
  void drag(POINT from, POINT to) const {
    moveMouse(from);
    pressMouse();
    moveMouse({from.x + 20, from.y});
    moveMouse(to);
    releaseMouse();
    MailShell::idle();
  }

  // As the letter is stored.
  std::vector<std::string> peopleIn(CMailAddressList CMessageInfo::*list) const {
    letter->command(ID_FILE_SAVE);
    std::vector<std::unique_ptr<CMessageInfo>> saved;
    GetMessageMgr().ReadMessages(GetMailFolderTree().GetDraftsFolderID(), 0, 2, saved);
    std::vector<std::string> people;
    if (saved.size() != 1) return {"not stored"};
    for (POSITION position = ((*saved[0]).*list).GetHeadPosition(); position;) {
      const TAddress& each = *((*saved[0]).*list).GetNext(position);
      people.push_back(std::string(each.m_strDisplayName.view()) + "|" +
                       std::string(each.m_strAddress.view()));
    }
    return people;
  }

  // Optional, as the shell is made after prepare() and the letter after the reply command. The
  // destructor ends them in the opposite order.
  std::optional<MailShell> shell;
  std::optional<MessageWindow> letter;
};

TEST_F(Recipients, GoWholeFromOneFieldToAnother) {
  pressIn(ccField, 'A', control);
  press('X', control);
  EXPECT_EQ(textOf(ccField), "");
  // All of the field is selected, so the pasted people replace Bob Miller instead of joining him.
  pressIn(toField, 'A', control);
  press('V', control);
  EXPECT_EQ(textOf(toField), "Miller, Carl <carl@example.org>; Anne <anne@example.org>");
  EXPECT_THAT(peopleIn(&CMessageInfo::m_lstTo),
              ElementsAre("Miller, Carl|carl@example.org", "Anne|anne@example.org"));
  EXPECT_THAT(peopleIn(&CMessageInfo::m_lstCc), IsEmpty());
}

TEST_F(Recipients, ComeFromOtherProgramsAndGoThereWithTheirAddresses) {
  pressIn(ccField, 'A', control);
  press('C', control);
  platform::callScreen([] {
    EXPECT_EQ(QGuiApplication::clipboard()->text().toStdString(),
              "\"Miller, Carl\" <carl@example.org>; Anne <anne@example.org>");
  });
  // Semicolon, line break and comma all part recipients, yet the comma in "Lee, Carol" does not,
  // with no quotes to tell. Both texts must give the same three people.
  for (const char* const copied :
       {"Lee, Carol <carol@example.org>; anne@example.org\n\"Bob\" <bob@example.org>",
        "Lee, Carol <carol@example.org>, anne@example.org, Bob <bob@example.org>"}) {
    platform::callScreen([=] { QGuiApplication::clipboard()->setText(copied); });
    pressIn(ccField, 'A', control);
    press('V', control);
    EXPECT_THAT(
        peopleIn(&CMessageInfo::m_lstCc),
        ElementsAre("Lee, Carol|carol@example.org", "|anne@example.org", "Bob|bob@example.org"));
  }
}

TEST_F(Recipients, StayApartWhateverIsMissingBetweenThem) {
  for (const char* const copied : {"ann@example.org", "<bob@example.org>Eve <eve@example.org>"}) {
    platform::callScreen([=] { QGuiApplication::clipboard()->setText(copied); });
    // Only the first text replaces what is there. The second lands right behind it, with no
    // separator between the two addresses.
    if (copied[0] == 'a') pressIn(ccField, 'A', control);
    press('V', control);
  }
  press(VK_TAB);
  EXPECT_THAT(peopleIn(&CMessageInfo::m_lstCc),
              ElementsAre("|ann@example.org", "|bob@example.org", "Eve|eve@example.org"));
}

// Typed as they are copied. "Ann" is somebody else.
TEST_F(Recipients, MayHaveACommaInTheirTypedName) {
  unsigned int id = 0;
  // With Ann in the address book, "Ann, Eve" is two people, while "Lee, Tim" is one name.
  GetMailEngine().GetAddressBook().AddPerson("Ann", "ann@example.org", id);
  pressIn(ccField, 'A', control);
  press(VK_DELETE);
  type(
      "Lee, Carol <carol@example.org>, anne@example.org, Lee, Tim <tim@example.org>, Ann, Eve "
      "<eve@example.org>");
  press(VK_TAB);
  // Once the field is left it shows names alone, or the address where there is no name. The
  // addresses are still in the stored letter.
  EXPECT_EQ(textOf(ccField), "Lee, Carol; anne@example.org; Lee, Tim; Ann; Eve");
  EXPECT_THAT(
      peopleIn(&CMessageInfo::m_lstCc),
      ElementsAre("Lee, Carol|carol@example.org", "|anne@example.org", "Lee, Tim|tim@example.org",
                  "Ann|ann@example.org", "Eve|eve@example.org"));
}

TEST_F(Recipients, AreDraggedFromOneFieldToAnother) {
  drag(placeIn(ccField, 3), placeIn(toField, 0));
  EXPECT_EQ(textOf(ccField), "Anne <anne@example.org>");
  EXPECT_EQ(textOf(toField), "Miller, Carl <carl@example.org>; Bob Miller <bob@example.org>");
  EXPECT_THAT(peopleIn(&CMessageInfo::m_lstTo),
              ElementsAre("Miller, Carl|carl@example.org", "Bob Miller|bob@example.org"));
  // The field holds 31 letters for Carl, 2 for the separator and 28 for Bob, so 61 is its end.
  drag(placeIn(toField, 3), placeIn(toField, 61));  // behind the other
  EXPECT_EQ(textOf(toField), "Bob Miller <bob@example.org>; Miller, Carl <carl@example.org>");
}

TEST_F(Recipients, LeaveNothingBehindAndComeBackByUndo) {
  field(ccField).SetFocus();
  MailShell::idle();
  // A caret before the first letter with nothing selected: Delete takes the whole recipient and
  // its separator, not one letter.
  field(ccField).SetSel(0, 0);
  press(VK_DELETE);
  EXPECT_EQ(textOf(ccField), "Anne <anne@example.org>");
  press('Z', control);
  EXPECT_EQ(textOf(ccField), "Miller, Carl <carl@example.org>; Anne <anne@example.org>");
  press('Y', control);
  EXPECT_EQ(textOf(ccField), "Anne <anne@example.org>");
  press(VK_END, control);
  type("; eve");
  MailShell::idle();
  EXPECT_EQ(textOf(ccField), "Anne <anne@example.org>; eve");
  // The first undo takes back the typing as one step, the second the deletion. The stored list
  // shows that the address came back along with the name.
  press('Z', control);
  press('Z', control);
  EXPECT_THAT(peopleIn(&CMessageInfo::m_lstCc),
              ElementsAre("Miller, Carl|carl@example.org", "Anne|anne@example.org"));
}

TEST_F(Recipients, AreTakenAloneByADoubleClickAndPastedByTheMiddleButton) {
  doubleClick(placeIn(ccField, 8));
  MailShell::idle();
  EXPECT_EQ(field(ccField).GetSelText(), "Miller, Carl <carl@example.org>");
  // No copy command was given: the middle button pastes what is selected in the other field, in
  // front of Bob.
  click(placeIn(toField, 0), MouseButton::middle);
  MailShell::idle();
  EXPECT_THAT(peopleIn(&CMessageInfo::m_lstTo),
              ElementsAre("Miller, Carl|carl@example.org", "Bob Miller|bob@example.org"));
}

TEST_F(Recipients, AreTakenAllByAThirdClick) {
  SystemParametersInfo(SPI_SETDOUBLECLICKTIME, 60'000, nullptr, 0);  // on a busy computer, too
  doubleClick(placeIn(ccField, 8));
  click(placeIn(ccField, 8));
  MailShell::idle();
  // Without Control this types a small x over the selection. Had anything been left unselected, it
  // would stand beside it.
  press('X');
  EXPECT_EQ(textOf(ccField), "x");
}

}  // namespace
