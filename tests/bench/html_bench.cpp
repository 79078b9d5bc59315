// A navigation to a page of 1 MB, from the call to the event of its end, beside a bare view of the
// engine that does the same. Fails when ours takes more than 1.2 times as long.
#include <QWebEngineView>
#include <algorithm>
#include <cstdio>

#include "platform/html/html.h"
#include "platform/kernel/processes/processes.h"
#include "platform/windows/manager/host/screen.h"
#include "tests/bench/own_desktop.h"
#include "tests/html/browser_host.h"
#include "tests/web_server/web_server.h"

namespace {

constexpr int rounds = 15;
constexpr double allowed = 1.2;

using Clock = std::chrono::steady_clock;
double millisecondsSince(Clock::time_point start) {
  return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

std::string largePage() {
  std::string page = "<title>Large</title>";
  for (int i = 0; page.size() < 1'000'000; ++i)
    page += "<p>Paragraph " + std::to_string(i) + " with a <a href=" + std::to_string(i) +
            ".htm>link</a> and some <b>bold</b> words that make it longer.</p>\n";
  return page;
}

double median(std::vector<double> times) {
  std::ranges::sort(times);
  return times[times.size() / 2];
}

// On the screen thread; gives its time once the page is there.
class BareView {
 public:
  BareView() {
    platform::callScreen([this] {
      view_ = new QWebEngineView;
      view_->resize(640, 480);
      view_->show();
      QObject::connect(view_, &QWebEngineView::loadFinished, view_, [this] {
        time_ = millisecondsSince(start_);
        isDone_ = true;
      });
    });
  }
  ~BareView() {
    platform::callScreen([this] { delete view_; });
  }
  BareView(const BareView&) = delete;
  BareView& operator=(const BareView&) = delete;

  double show(const std::string& address) {
    isDone_ = false;
    start_ = Clock::now();
    platform::callScreen([&] { view_->load(QUrl(QString::fromStdString(address))); });
    platform::test::pumpUntil([this] { return isDone_.load(); });
    return time_;
  }

 private:
  QWebEngineView* view_ = nullptr;
  Clock::time_point start_;
  double time_ = 0;
  std::atomic<bool> isDone_ = false;
};

int measure() {
  WebServer server;
  server.write("large.htm", largePage());
  BrowserHost host;
  if (!host.open() || !host.show(server.address("/large.htm?first"))) return 1;
  std::vector<double> ours, bare;
  BareView view;
  view.show(server.address("/large.htm?first"));
  for (int i = 0; i < rounds; ++i) {
    const std::string address = server.address("/large.htm?" + std::to_string(i));
    const auto start = Clock::now();
    if (!host.show(address)) return 1;
    ours.push_back(millisecondsSince(start));
    bare.push_back(view.show(address));
  }
  const double ratio = median(ours) / median(bare);
  std::printf("control %.1f ms, bare view %.1f ms: %.2f times\n", median(ours), median(bare),
              ratio);
  return ratio <= allowed ? 0 : 1;
}

}  // namespace

int main(int argc, char** argv) {
  const OwnDesktop desktop;
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  if (geteuid() == 0) setenv("QTWEBENGINE_DISABLE_SANDBOX", "1", 0);
  platform::enterProgram();
  return platform::runWithScreen(argc, argv, measure);
}
