// A navigation to a page of 1 MB, from the call to the event of its end, beside a bare view of the
// engine that does the same.
#include <QWebEngineView>

#include "platform/html/html.h"
#include "platform/kernel/processes/processes.h"
#include "platform/windows/manager/host/screen.h"
#include "tests/bench/own_desktop.h"
#include "tests/bench/speed.h"
#include "tests/platform/html/browser_host.h"
#include "tests/servers/web_server/web_server.h"

namespace {

constexpr int rounds = 15;

// Stops after the paragraph that reaches 1,000,000 bytes, so the page ends with a whole one.
std::string largePage() {
  std::string page = "<title>Large</title>";
  for (int i = 0; page.size() < 1'000'000; ++i)
    page += "<p>Paragraph " + std::to_string(i) + " with a <a href=" + std::to_string(i) +
            ".htm>link</a> and some <b>bold</b> words that make it longer.</p>\n";
  return page;
}

// On the screen thread.
class BareView {
 public:
  BareView() {
    platform::callScreen([this] {
      view_ = new QWebEngineView;
      view_->resize(640, 480);
      view_->show();
      // With the view as context, the handler runs on the view's thread and is disconnected when
      // the view goes.
      QObject::connect(view_, &QWebEngineView::loadFinished, view_, [this] {
        // The time is written before the atomic flag is set, so a thread that sees the flag also
        // sees the time.
        end_ = std::chrono::steady_clock::now();
        isDone_ = true;
      });
    });
  }
  ~BareView() {
    // A widget must be deleted on the thread that it lives on.
    platform::callScreen([this] { delete view_; });
  }
  // A copy would delete the same view twice.
  BareView(const BareView&) = delete;
  BareView& operator=(const BareView&) = delete;

  // The seconds until the page is there, without the way back to this thread.
  double show(const std::string& address) {
    // Must come before the load, or the end of the previous page would count as the end of this
    // one.
    isDone_ = false;
    const auto start = std::chrono::steady_clock::now();
    platform::callScreen([&] { view_->load(QUrl(QString::fromStdString(address))); });
    platform::test::pumpUntil([this] { return isDone_.load(); });
    return std::chrono::duration<double>(end_ - start).count();
  }

 private:
  QWebEngineView* view_ = nullptr;
  std::chrono::steady_clock::time_point end_;
  std::atomic<bool> isDone_ = false;
};

int measure() {
  WebServer server;
  server.write("large.htm", largePage());
  BrowserHost host;
  // The first navigation of both views stays out of the results, since it also pays for starting
  // up.
  if (!host.open() || !host.show(server.address("/large.htm?first"))) return 1;
  std::vector<double> ours, bare;
  BareView view;
  view.show(server.address("/large.htm?first"));
  for (int i = 0; i < rounds; ++i) {
    // A new query makes a new address in each round, so neither view is sent to the page it
    // already shows. Both get the same one.
    const std::string address = server.address("/large.htm?" + std::to_string(i));
    bool isThere = false;
    ours.push_back(speed::secondsOf([&] { isThere = host.show(address); }));
    if (!isThere) return 1;
    bare.push_back(view.show(address));
  }
  speed::report({"a web page of 1 MB", speed::median(ours), "a bare QWebEngineView",
                 speed::median(bare), 1.2});
  return speed::result();
}

}  // namespace

int main(int argc, char** argv) {
  const OwnDesktop desktop;
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  setenv("QTWEBENGINE_CHROMIUM_FLAGS", "--allow-pre-commit-input", 0);
  if (geteuid() == 0) setenv("QTWEBENGINE_DISABLE_SANDBOX", "1", 0);
  platform::enterProgram();
  return platform::runWithScreen(argc, argv, measure);
}
