/*
 * Runs copies, moves and deletions through SHFileOperation on a small tree of folders on the C:
 * drive and checks what is left on either side. The fixture builds the tree before each test, and
 * one helper turns the call's result and its abort flag into a single number. Tests that expect a
 * message box register the answer first, since the call does not return before the box is closed.
 */
#include "platform/shell/file_operation.h"

#include <stdlib.h>
#include <unistd.h>

#include "platform/kernel/errors.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/windows/manager/test.h"
#include "tests/platform/shell/support.h"

namespace {

int operate(UINT what, const std::string& from, const std::string& to, WORD flags = 0) {
  // The call takes lists of paths, closed by an empty one. The zero added here ends the path, and
  // the one that c_str() supplies ends the list.
  const std::string fromList = from + '\0', toList = to + '\0';
  SHFILEOPSTRUCT operation{};
  operation.wFunc = what;
  operation.pFrom = fromList.c_str();
  operation.pTo = toList.c_str();
  operation.fFlags = flags;
  const int result = SHFileOperation(&operation);
  // An operation that was declined gives -1, which keeps it apart from success, 0. Tests that
  // merely expect something other than 0 accept it as well.
  return operation.fAnyOperationsAborted ? -1 : result;
}

class FileOperations : public testing::Test {
 protected:
  FileOperations() {
    CreateDirectory("C:\\from", nullptr);
    CreateDirectory("C:\\from\\sub", nullptr);
    CreateDirectory("C:\\to", nullptr);
    writeFile("C:\\from\\a.txt", "a");
    writeFile("C:\\from\\sub\\b.txt", "b");
  }
};

TEST_F(FileOperations, CopyAndMoveWholeFolders) {
  // The target exists already, so the folder goes into it and becomes C:\to\from.
  EXPECT_EQ(operate(FO_COPY, "C:\\from", "C:\\to"), 0);
  EXPECT_EQ(readFile("C:\\to\\from\\sub\\b.txt"), "b");
  // The pattern takes a.txt and leaves the folder sub behind, which the last copy below still
  // needs.
  EXPECT_EQ(operate(FO_MOVE, "C:\\from\\*.txt", "C:\\to"), 0);
  EXPECT_FALSE(exists("C:\\from\\a.txt"));
  EXPECT_EQ(readFile("C:\\to\\a.txt"), "a");
  // A folder copied into its own subfolder would keep finding its copy, so this has to fail. The
  // flag keeps the message box away, for which no answer is set.
  EXPECT_NE(operate(FO_COPY, "C:\\from", "C:\\from\\sub", FOF_NOERRORUI), 0);
}

TEST_F(FileOperations, AskBeforeTheyReplace) {
  writeFile("C:\\to\\a.txt", "older");
  platform::test::answer("already contains", IDNO);
  // Answering No counts as an abort, and both files stay as they were.
  EXPECT_EQ(operate(FO_MOVE, "C:\\from\\a.txt", "C:\\to"), -1);
  EXPECT_EQ(readFile("C:\\to\\a.txt"), "older");
  EXPECT_TRUE(exists("C:\\from\\a.txt"));
  EXPECT_EQ(operate(FO_MOVE, "C:\\from\\a.txt", "C:\\to", FOF_NOCONFIRMATION), 0);
  EXPECT_EQ(readFile("C:\\to\\a.txt"), "a");
}

TEST_F(FileOperations, SendToTheTrashWhatCanBeUndone) {
  CreateDirectory("C:\\data", nullptr);
  // The host's trash lies below this folder. Placed on the C: drive, its contents can be read with
  // the same helpers.
  platform::setHostVariable("XDG_DATA_HOME", platform::hostPath("C:\\data"));
  platform::test::answer("Recycle Bin", IDYES);
  EXPECT_EQ(operate(FO_DELETE, "C:\\from", "", FOF_ALLOWUNDO), 0);
  EXPECT_FALSE(exists("C:\\from"));
  EXPECT_EQ(readFile("C:\\data\\Trash\\files\\from\\sub\\b.txt"), "b");
  // The note beside the file gives the place it came from as a path of the host, hence the leading
  // slash.
  EXPECT_THAT(readFile("C:\\data\\Trash\\info\\from.trashinfo"),
              testing::StartsWith("[Trash Info]\nPath=/"));
}

TEST_F(FileOperations, DeleteAFolderWithALinkOffTheDrive) {
  // Only the link may go. Following it would lead the deletion out of the drive and into the
  // host's own files.
  ASSERT_EQ(symlink("/usr/share", platform::hostPath("C:\\from\\sub\\shared").c_str()), 0);
  EXPECT_EQ(operate(FO_DELETE, "C:\\from", "", FOF_NOCONFIRMATION), 0);
  EXPECT_FALSE(exists("C:\\from"));
  EXPECT_TRUE(std::filesystem::exists("/usr/share"));
}

TEST_F(FileOperations, DeleteALinkAndNotWhatItLeadsTo) {
  // The link leads to a folder outside the deleted one, so b.txt shows whether the deletion went
  // through it.
  ASSERT_EQ(symlink(platform::hostPath("C:\\from\\sub").c_str(),
                    (platform::hostPath("C:\\to") + "/link").c_str()),
            0);
  EXPECT_EQ(operate(FO_DELETE, "C:\\to", "", FOF_NOCONFIRMATION), 0);
  EXPECT_FALSE(exists("C:\\to"));
  EXPECT_EQ(readFile("C:\\from\\sub\\b.txt"), "b");
}

TEST_F(FileOperations, TellWhyTheyFail) {
  // The result is kept in a variable so that it lives until after the deletion has been tried.
  const auto running = platform::holdFileInUse("C:\\from\\a.txt");
  platform::test::answer("a.txt", IDOK);
  EXPECT_NE(operate(FO_DELETE, "C:\\from\\a.txt", "", FOF_NOCONFIRMATION), 0);
  EXPECT_TRUE(exists("C:\\from\\a.txt"));
  // One box in all: the message about the failure, as the flag has switched off the question
  // before it.
  EXPECT_EQ(platform::test::opened().size(), 1u);
}

}  // namespace
