// Pages on a host that scales its screen.
#include "platform/kernel/processes/host_environment.h"
#include "tests/platform/html/browser_host.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/support/other_program.h"

namespace {

// Shows a page on a screen scaled by two and looks at the pixels of its lower right corner. The
// first test starts the disabled one as another program, since Qt takes the factor from the
// environment as an application starts.
TEST(ScaledPages, FillTheirWindow) {
  platform::setHostVariable("QT_SCALE_FACTOR", "2");
  OtherProgram program("ScaledPages.DISABLED_Show");
  platform::removeHostVariable("QT_SCALE_FACTOR");
  EXPECT_EQ(program.end(), 0);
}
TEST(ScaledPages, DISABLED_Show) {
  WebServer server;
  server.write("a.htm",
               "<div style='position: fixed; right: 0; bottom: 0; width: 50px; height: 50px; "
               "background: red'></div>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    // The square is 50 CSS pixels wide, so a point 25 pixels in from both edges lies inside it at
    // either scale.
    const QImage page = platform::test::screenshot(host.browserWindow);
    return page.pixelColor(page.width() - 25, page.height() - 25) == QColor(Qt::red);
  }));
}

}  // namespace
