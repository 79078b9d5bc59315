// The seam between a control and the engine that shows its page. The engine is a library of its
// own, loaded when a program first shows a page. Everything here belongs to the screen thread.
// Addresses are complete; files are file:///C:/….
#pragma once

#include <QImage>
#include <QJsonArray>
#include <QJsonObject>
#include <QJsonValue>
#include <QPoint>
#include <QRect>
#include <QString>
#include <QVariant>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "platform/kernel/types.h"

class QEvent;

namespace platform::html {

class Page;

// What a page may load, and what the server is told of the program.
struct LoadRules {
  QString userAgent;     // empty: the engine's own
  DWORD control = 0x70;  // DLCTL_*
};

struct PageRequest {
  QString address;
  QString headers;  // lines
  std::optional<QByteArray> postData;
};

// Frames are numbered as they come; 0 is the page itself.
struct PageLink {
  QString kind;  // "A", "AREA"
  QString address;
  QString target;
};
struct Navigation {
  int frame = 0;
  QString address;
  QString target;
  std::vector<PageLink> links;  // of the frame's page: it can't be asked while it waits
  bool isClicked = false;       // by the person, on a link
};
struct NavigationAnswer {
  bool go = false;
  LoadRules rules;
};

// What a page says of a window that it opens.
struct WindowWishes {
  int width = -1;
  int height = -1;
  bool toolBar = true;
  bool statusBar = true;
};

struct NewWindow {
  Page* page = nullptr;  // another control's
  bool outside = false;  // without one: in the user's own browser
};

// The engine asks so before another page comes.
inline constexpr char leavingQuestion[] =
    "Are you sure you want to leave this page? Changes that you made may not be saved.";

enum class Talk { tell, confirm, warn, ask };  // who is warned would rather say no
struct TalkAnswer {
  bool accepted = false;
  QString text;
};
enum class FileWish { one, several, folder };
struct SignIn {
  QString user;
  QString password;
};

struct MenuWish {
  QPoint place;  // in the page
  bool selection = false;
  bool editable = false;
  QString link;
  QString picture;
};

// Where the person is in the page: what can be cut, copied and pasted.
struct PageSelection {
  bool text = false;
  bool editable = false;
};

// A file that is on its way from a page to the disk.
struct DownloadNews {
  int number = 0;
  QString file;
  int percent = -1;  // not known
  qint64 received = 0;
  // It is only told of at all when it takes a moment, or fails.
  enum class State { begun, running, done, failed, cancelled } state = State::running;
  bool isDiskFull = false;
  std::function<void()> cancel;  // for the screen thread
};

// What a page tells the control that shows it.
class PageHost {
 public:
  virtual ~PageHost() = default;

  // The engine waits for these, and so does the page. The screen goes on meanwhile.
  virtual NavigationAnswer mayNavigate(const Navigation& navigation) = 0;
  virtual NewWindow openWindow(const WindowWishes& wishes) = 0;
  // These show dialogs over the page: they name the address that asks, and who isn't in front gets
  // the answer of a person who declines.
  virtual TalkAnswer talk(Talk kind, const QString& from, const QString& text,
                          const QString& proposal) = 0;
  virtual std::optional<SignIn> signIn(const QString& server, const QString& realm) = 0;
  virtual QStringList chooseFiles(const QString& from, FileWish wish) = 0;  // of the host
  // A file of the host for what a page offers as a download; empty: it isn't wanted.
  virtual QString chooseTarget(const QString& from, const QString& name) = 0;

  // --- News. A control has no use for all of it.
  virtual void loadBegan() {}
  virtual void committed(int frame, const QString& address, const QString& windowName) = 0;
  virtual void textCame() {}  // all of the page's, while its pictures may be on their way
  virtual void frameCompleted(int, const QString& /*address*/) {}
  virtual void loadEnded() = 0;  // whole or stopped
  // The page's process has died. True: the host shows the page anew; else it failed to load.
  virtual bool processEnded() { return false; }
  // Instead of committed and loadEnded. The fault is one that ownPage() explains.
  virtual void loadFailed(const QString& address, const QString& fault) = 0;
  virtual void movedWithin(const QString& /*address*/) {}  // to another place of the same page
  virtual void opensOutside(const QString& /*address*/) {}
  virtual void progressed(int /*percent*/) {}
  virtual void titled(const QString&) {}
  virtual void pointsAt(const QString& /*address*/) {}
  virtual void historyChanged(bool /*back*/, bool /*forward*/) {}
  virtual void selectionChanged(const PageSelection& selection) = 0;
  // In a page that is edited: how the text looks there, by the names of the commands that change
  // it.
  virtual void caretMoved(const QJsonObject& /*look*/) {}
  virtual void edited() {}  // by the person or a command
  virtual void downloads(const DownloadNews& news) = 0;
  virtual void notSaved(const QString& file) = 0;  // of the host
  virtual void wantsMenu(const MenuWish& wish) = 0;
  virtual void wantsClosing() {}
  virtual void wantsBack() {}  // the Backspace key outside all fields
  virtual void wantsPrinting() {}
  virtual void fillsScreen(bool) {}  // or leaves it
  virtual void dragEnded() = 0;      // of a part of it, wherever it was dropped
  virtual void painted(const QRect& area) = 0;
  virtual void pointerChanged(int systemCursor) = 0;  // an IDC_* number
  virtual void tipChanged(const QString& tip) = 0;
};

// The newest picture of a page, for the thread that paints its window.
struct PagePicture {
  std::mutex lock;
  QImage image;      // Format_RGB32
  double scale = 1;  // its dots for each pixel of the window, on a host that scales its screen

  QRect inDots(const QRect& area) const {
    return QRectF(area.x() * scale, area.y() * scale, area.width() * scale, area.height() * scale)
        .toAlignedRect();
  }
};

struct PageMouse {
  enum class Kind { move, press, release, doubleClick, leave, wheel } kind = Kind::move;
  QPoint place;
  QPoint screen;
  Qt::MouseButton button = Qt::NoButton;
  Qt::MouseButtons held;
  Qt::KeyboardModifiers modifiers;
  int wheel = 0;
};
struct PageKey {
  bool down = false;
  bool repeated = false;
  int key = 0;  // Qt::Key
  Qt::KeyboardModifiers modifiers;
  QString text;
};

enum class PageCommand { cut, copy, paste, undo, redo, selectAll };
enum class SaveAs { page, pageWithPictures, text };

class Page {
 public:
  // Tells its host no more. The page goes as soon as nothing in it waits.
  virtual void close() = 0;

  virtual void setRules(const LoadRules& rules) = 0;  // for what is loaded from now on
  virtual void load(const PageRequest& request) = 0;
  virtual void loadFrame(int frame, const QString& address) = 0;
  virtual void openTarget(const QString& address, const QString& target) = 0;  // a frame, a window
  virtual void stop() = 0;
  virtual void reload() = 0;
  virtual void goBack() = 0;
  virtual void goForward() = 0;
  virtual void edit(const QString& html, const QString& base) = 0;  // a page that is written

  virtual void resize(const QSize& size) = 0;
  virtual void show(bool visible) = 0;  // without a viewer it draws nothing
  virtual void mouse(const PageMouse& mouse) = 0;
  virtual void key(const PageKey& key) = 0;
  virtual void drag(QEvent& event) = 0;  // over it
  virtual void type(const QString& text) = 0;
  virtual void focus(bool has) = 0;
  virtual QVariant typing(Qt::InputMethodQuery question) const = 0;  // places in its window

  virtual void command(PageCommand command) = 0;
  virtual void setTextSize(int level) = 0;  // 0 to 4, for all pages of the program
  virtual void forgetVisitedLinks() = 0;    // of all pages of the program
  virtual void save(const QString& hostPath, SaveAs kind) = 0;
  virtual void download(const QString& address) = 0;
  virtual void source(std::function<void(const QString&)> done) = 0;
  virtual void print(const QString& hostPath, bool landscape, bool letter,
                     std::function<void(bool)> done) = 0;  // as PDF

  // Calls a function of page_script.js in a frame, once the page waits for no answer itself.
  virtual void call(int frame, const QString& function, const QJsonArray& arguments,
                    std::function<void(std::optional<QJsonValue>)> done) = 0;

  virtual std::shared_ptr<PagePicture> picture() const = 0;

 protected:
  virtual ~Page() = default;
};

// What the engine's library offers.
using MakePage = Page* (*)(std::shared_ptr<PageHost> host);
inline constexpr char makePageName[] = "quorvantaMakePage";

}  // namespace platform::html
