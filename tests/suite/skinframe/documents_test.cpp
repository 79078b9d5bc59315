// Documents and their templates: how the shell reaches them, and what their windows remember.
#include "platform/kernel/files/files.h"
#include "tests/suite/skinframe/shell.h"

using namespace platform;

// Opens documents in a test shell and checks how requests to exit reach them, how their templates
// are looked up, and when a lack of disk space leads to a question. The shell logs what happens to
// its documents, and the tests take the log just before a step so that only that step's events are
// compared.
TEST(Documents, AreAskedBeforeTheProgramExits) {
  Shell shell;
  shell.Open();
  const auto canExit = shell.Entry<BOOL (*)()>("CanExitApplication");
  EXPECT_TRUE(canExit()) << "nobody is there to refuse";
  CBaseDocument* const first = shell.OpenDocument(IDR_NOTES);
  CBaseDocument* const second = shell.OpenDocument(IDR_NOTES);
  CBaseDocument* const third = shell.OpenDocument(IDR_NOTES);
  first->SetTitle("One");
  second->SetTitle("Two");
  third->SetTitle("Three");
  second->SetModifiedFlag();
  shell.TakeEvents();
  EXPECT_FALSE(canExit());
  // Three is missing from the log: the first refusal ends the asking.
  EXPECT_EQ(shell.TakeEvents(), "One agrees; Two refuses; ");
  second->SetModifiedFlag(FALSE);
  EXPECT_TRUE(canExit());
  shell.TakeEvents();
  shell.Entry<void (*)()>("ConnectionEstablished")();
  EXPECT_EQ(shell.TakeEvents(), "One online; Two online; Three online; ");
}

TEST(Documents, TheirKindsAreFoundByNumberAndName) {
  Shell shell;
  shell.Open();
  CBaseMultiDocTemplate* const notes = CBaseMultiDocTemplate::GetDocTemplate(IDR_NOTES);
  ASSERT_TRUE(notes);
  EXPECT_EQ(CBaseMultiDocTemplate::GetDocTemplate("notes"), notes);
  EXPECT_FALSE(CBaseMultiDocTemplate::GetDocTemplate("letters"));
  EXPECT_FALSE(notes->GetFirstDocument());
  CBaseDocument* const note = shell.OpenDocument(IDR_NOTES);
  EXPECT_EQ(notes->GetFirstDocument(), note);
  EXPECT_EQ(notes->GetNumberOfDocumentsOpen(), 1);
  EXPECT_EQ(note->GetTitle(), "Notes");
  EXPECT_TRUE(note->OnOpenDocument("C:\\missing.txt"));
  // The Window menu follows a title.
  note->SetTitle("Shopping");
  EXPECT_THAT(textsOf(GetSubMenu(*shell.Frame().GetMainMenu(), 6)),
              testing::Contains("&1 Shopping"));
}

TEST(Documents, OpenOnAnAlmostFullDiskOnlyIfThePersonWants) {
  Shell shell;
  shell.Open();
  CString program;
  GetModulePath(program);
  const auto leaveOnDisk = [&](ULONGLONG kilobytes) {
    for (Drive drive : drives()) {
      // Only the drive that holds the program's module is changed.
      if (drive.letter != program[0]) continue;
      drive.totalBytes = 2'000'000'000;
      // Kilobytes become bytes. The limit lies at 10,240 KB, or 10,485,760 bytes: one kilobyte
      // less brings the question, exactly that much does not.
      drive.freeBytes = kilobytes << 10;
      EXPECT_TRUE(defineDrive(drive));
    }
  };
  CBaseMultiDocTemplate& notes = *CBaseMultiDocTemplate::GetDocTemplate(IDR_NOTES);
  leaveOnDisk(10'239);
  for (const int key : {'N', 'Y'}) {
    // Queued before the call, which does not return until the box is answered. N gives no
    // document, Y gives one.
    test::answer("", [=](HWND) { test::pressKey(key); });
    EXPECT_EQ(notes.OpenDocumentFile(nullptr) != nullptr, key == 'Y');
  }
  EXPECT_EQ(test::opened().size(), 2u);
  leaveOnDisk(10'240);
  EXPECT_TRUE(notes.OpenDocumentFile(nullptr)) << "enough: nobody is asked";
  EXPECT_EQ(test::opened().size(), 2u);
}
