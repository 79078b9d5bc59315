// The engine's end of a control: a view, the page in it, and the frames of that page. Its loader
// brings the page.
#pragma once

#include <QPointer>
#include <optional>

#include "platform/html/engine/manners.h"
#include "platform/html/engine/page_calls.h"
#include "platform/html/engine/page_copies.h"
#include "platform/html/engine/page_frames.h"
#include "platform/html/engine/page_loader.h"
#include "platform/html/engine/page_view.h"

namespace platform::html {

class EnginePage : public QObject, public Page {
 public:
  explicit EnginePage(std::shared_ptr<PageHost> host);
  ~EnginePage() override;

  void close() override;
  void setRules(const LoadRules& rules) override;
  void load(const PageRequest& request) override;
  void loadFrame(int frame, const QString& address) override;
  void openTarget(const QString& address, const QString& target) override;
  void stop() override;
  void reload() override;
  void goBack() override;
  void goForward() override;
  void edit(const QString& html, const QString& base) override;
  void resize(const QSize& size) override;
  void show(bool visible) override;
  void mouse(const PageMouse& mouse) override;
  void key(const PageKey& key) override;
  void drag(QEvent& event) override;
  void type(const QString& text) override;
  void focus(bool has) override;
  QVariant typing(Qt::InputMethodQuery question) const override;
  void command(PageCommand command) override;
  void setTextSize(int level) override;
  void forgetVisitedLinks() override;
  void save(const QString& hostPath, SaveAs kind) override;
  void download(const QString& address) override;
  void source(std::function<void(const QString&)> done) override;
  void print(const QString& hostPath, bool landscape, bool letter,
             std::function<void(bool)> done) override;
  void call(int frame, const QString& function, const QJsonArray& arguments,
            std::function<void(std::optional<QJsonValue>)> done) override;
  std::shared_ptr<PagePicture> picture() const override { return picture_; }

  // --- For its loader and its WebPage
  PageLoader& loader() { return loader_; }
  PageHost* host() const { return host_.get(); }  // null: closed
  // Nobody answers for a page that was closed meanwhile.
  template <class Question>
  auto ask(const Question& question) -> decltype(question(std::declval<PageHost&>())) {
    ++questions_;
    const std::shared_ptr<PageHost> host = host_;
    auto answer = host ? question(*host) : decltype(question(*host))();
    if (--questions_ == 0 && !host_) deleteLater();
    return answer;
  }
  void makeCalls();  // that came while the page waited for an answer
  void showPage(WebPage& page);
  NavigationAnswer mayNavigate(const QUrl& address, QWebEnginePage::NavigationType type,
                               bool isMain);
  void leadsOutside(const QUrl& address, bool isClicked);  // the page, to another program
  void pageBegins(bool isWanted);                          // by the program
  NewWindow openWindow();
  TalkAnswer talk(Talk kind, const QUrl& from, const QString& text, const QString& proposal);
  std::optional<SignIn> signIn(const QString& server, const QString& realm);
  // Becomes the window that a page opens.
  QWebEnginePage& takeWindowOf(const WebPage& opener, const EnginePage& owner);
  void opensOutside(const QString& address);
  // In a mail, a link that would open a window.
  void followLink(const QUrl& address);
  bool isOthersText() const;                        // a mail's: it opens no dialog and no program
  bool offer(QWebEngineDownloadRequest& download);  // false: the file isn't wanted
  void followSaving(QWebEngineDownloadRequest& download);  // of the page itself
  // What page_script.js tells, and what it asks.
  void heard(const QJsonArray& message);
  QString asked(const QJsonArray& message);

 private:
  WebPage* web() const { return loader_.page(); }
  void touched();  // by the person
  bool postpones(const std::function<void()>& typing);
  void leaveScreen();
  void tellTip();
  void watch(WebPage& page);
  void began(const QString& path, const QJsonObject& about);
  void done(const QString& path, const QJsonObject& about);
  void dropSilentStyles(int patience);  // in milliseconds

  std::shared_ptr<PageHost> host_;  // null: closed
  int questions_ = 0;
  PageCalls calls_;
  Manners manners_;
  const std::shared_ptr<PagePicture> picture_ = std::make_shared<PagePicture>();
  std::unique_ptr<PageView> view_;
  QString link_, title_, tip_;  // under the mouse: where it leads, what it says, what is told
  QUrl wantedFile_;             // by the program
  bool hasFocus_ = false;
  bool fillsScreen_ = false;
  bool knowsScreen_ = false;  // the page has heard that it fills the screen
  bool leavesSoon_ = false;

  PageFrames frames_;
  WindowWishes wishes_;
  PageCopies copies_;

  PageLoader loader_{*this};
};

}  // namespace platform::html
