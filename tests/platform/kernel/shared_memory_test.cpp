// Where programs of a person share memory while other people use the same computer.
#include "platform/kernel/files/shared_memory.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <set>
#include <thread>
#include <vector>

#include "tests/support/scratch_folder.h"

namespace {

// Remembers the folders handed out, so that the destructor removes them even after a failed test.
class FolderInMemory : public testing::Test {
 protected:
  ~FolderInMemory() override {
    for (const std::string& folder : found) ScratchFolder::remove(folder);
  }
  // Inserting a known path returns the existing entry, so the size of the set tells how many
  // different folders were given.
  std::string find() { return *found.insert(platform::folderInMemory(files)).first; }

  const ScratchFolder files{"shared"};
  std::set<std::string> found;
};

}  // namespace

TEST_F(FolderInMemory, IsTheSameForAllWhoStartAtOnce) {
  std::vector<std::string> folders(8);
  {
    // The threads are joined at the end of this block, before their results are read.
    std::vector<std::jthread> programs;
    for (std::string& folder : folders)
      programs.emplace_back([&] { folder = platform::folderInMemory(files); });
  }
  found.insert(folders.begin(), folders.end());
  EXPECT_EQ(found.size(), 1u);
  EXPECT_TRUE(std::filesystem::is_directory(find()));
  EXPECT_EQ(found.size(), 1u);
}

TEST_F(FolderInMemory, IsNoneThatOthersCanReachOrLeadElsewhere) {
  const std::string first = find();
  ASSERT_EQ(::chmod(first.c_str(), 0777), 0);
  const std::string second = find();
  EXPECT_NE(second, first);
  std::filesystem::remove(second);
  // The link leads to a real folder, so checking only for a directory would accept it. A third
  // path must come instead.
  std::filesystem::create_directory_symlink(files.path(), second);
  EXPECT_EQ(found.count(find()), 1u);
  EXPECT_EQ(found.size(), 3u);
}
