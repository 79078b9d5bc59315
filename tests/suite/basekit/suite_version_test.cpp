#include "suite/basekit/suite_version.h"

#include "tests/suite/basekit/support.h"

namespace {

TEST(SuiteVersion, IsComparedByItsNumbers) {
  const struct {
    LPCSTR older;
    LPCSTR newer;
  } cases[] = {{"5.06.8", "5.06.10"}, {"5.06.8", "5.10"}, {"5.06", "5.06.1"}, {"", "5.06.8"}};
  for (const auto& [older, newer] : cases) {
    EXPECT_LT(compareVersions(older, newer), 0) << older << " and " << newer;
    EXPECT_GT(compareVersions(newer, older), 0) << older << " and " << newer;
  }
  EXPECT_EQ(compareVersions("5.06.8", "5.6.8"), 0);
}

}  // namespace
