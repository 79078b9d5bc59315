// Documents and their files: asked before anything is lost, saved whole or not at all.
#include "platform/kernel/files/files.h"

#include "tests/platform/documents/desk.h"

using namespace platform;

namespace {

// Reads the file past any document, to see what is really on the disk. The length is given to
// ReleaseBuffer, since the bytes read have no closing zero.
CString contentsOf(LPCSTR path) {
  CFile file(path, CFile::modeRead);
  CString text;
  const auto size = static_cast<int>(file.GetLength());
  file.Read(text.GetBuffer(size), static_cast<UINT>(size));
  text.ReleaseBuffer(size);
  return text;
}

// The cast is unchecked, so this is for letters only: the view of a sketch is no edit view.
CEditView* viewOf(CDocument* letter) {
  POSITION position = letter->GetFirstViewPosition();
  return static_cast<CEditView*>(letter->GetNextView(position));
}

}  // namespace

TEST(Files, ARefusedCloseKeepsTheLetter) {
  Desk desk;
  DeskFrame& frame = desk.open();
  CDocument* const letter = desk.letters->OpenDocumentFile(nullptr);
  desk.idle();
  // Typed to whoever has the focus. The idle() before has let the new view take it.
  test::type("Dear Anna");
  desk.idle();
  EXPECT_TRUE(letter->IsModified());

  test::answer("Save changes to Letter1?", IDCANCEL);
  frameOf(letter)->SendMessage(WM_CLOSE);
  // Cancel at the question keeps the document open, not just the text.
  EXPECT_EQ(desk.GetOpenDocumentCount(), 1);
  test::answer("Save changes to Letter1?", IDCANCEL);
  // Closing the main frame asks for the open letters too, and a single Cancel stops the whole
  // program from closing.
  frame.SendMessage(WM_CLOSE);
  EXPECT_TRUE(IsWindow(frame)) << "the program stays too";

  test::answer("Save changes to Letter1?", IDNO);
  frame.SendMessage(WM_CLOSE);
  // After No the frame is gone and the pointer cleared, so the destructor of Desk has no window
  // left to destroy.
  EXPECT_EQ(desk.m_pMainWnd, nullptr);
}

TEST(Files, AreSavedAndFoundAgain) {
  Desk desk;
  desk.LoadStdProfileSettings();
  desk.open();
  CDocument* letter = desk.letters->OpenDocumentFile(nullptr);
  desk.idle();
  viewOf(letter)->SetWindowText("Dear Anna,\r\nhow are you?");
  EXPECT_TRUE(letter->DoSave("C:\\anna.let"));
  EXPECT_STREQ(letter->GetTitle(), "anna.let");
  // Saving makes the letter unmodified, and so it can be closed in the next line without a
  // question.
  EXPECT_FALSE(letter->IsModified());
  letter->OnCloseDocument();

  // Quoted and in other letter case, as a path may come from outside. It must lead to the same
  // file.
  letter = desk.OpenDocumentFile("\"c:\\ANNA.LET\"");
  ASSERT_TRUE(letter);
  EXPECT_EQ(letter->GetDocTemplate(), desk.letters) << "by its extension";
  EXPECT_STREQ(titleOf(viewOf(letter)), "Dear Anna,\r\nhow are you?");
  // The same object comes back, not a second document for one file.
  EXPECT_EQ(desk.OpenDocumentFile("C:\\anna.let"), letter) << "it is open already";

  // What can't be saved stays as it was, on the disk and on the screen.
  viewOf(letter)->SetWindowText("Nothing");
  letter->SetModifiedFlag();
  // Read-only makes the save fail. The letter must stay modified, and the file must keep its old
  // text and not be emptied first.
  SetFileAttributes("C:\\anna.let", FILE_ATTRIBUTE_READONLY);
  test::answer("", IDOK);
  EXPECT_FALSE(letter->OnSaveDocument("C:\\anna.let"));
  EXPECT_TRUE(letter->IsModified());
  EXPECT_STREQ(contentsOf("C:\\anna.let"), "Dear Anna,\r\nhow are you?");

  test::answer("", IDOK);
  EXPECT_FALSE(desk.OpenDocumentFile("C:\\missing.let"));
  // A failed opening leaves no empty document behind: just the letter from before is counted.
  EXPECT_EQ(desk.GetOpenDocumentCount(), 1);
}

TEST(Files, TwoWindowsOfOneLetterAreNumbered) {
  Desk desk;
  DeskFrame& frame = desk.open();
  CDocument* const letter = desk.letters->OpenDocumentFile(nullptr);
  // Opens a second window on the same document, whose title then gets a number for each window.
  frame.SendMessage(WM_COMMAND, ID_WINDOW_NEW);
  desk.idle();
  CMDIChildWnd* const second = frame.MDIGetActive();
  EXPECT_STREQ(titleOf(frameOf(letter)), "Letter1:1");
  EXPECT_STREQ(titleOf(second), "Letter1:2");
  letter->SetModifiedFlag();
  second->SendMessage(WM_CLOSE);  // nothing to ask: the other window keeps the letter
  desk.idle();
  // With one window left there is nothing to tell apart, and the number disappears.
  EXPECT_STREQ(titleOf(frameOf(letter)), "Letter1");
  // The letter counts as unchanged again before the desk is taken down.
  letter->SetModifiedFlag(FALSE);
}
