/*
 * Gives a control's thread a handle on a page that only the screen thread may touch. Jobs are
 * posted there and share State, which therefore outlives the client while one is under way. The
 * host and the picture are guarded by the lock, the flags are atomic. The host must be set before
 * the first job, because open() passes it on when it makes the page.
 */
#include "platform/html/control/page_client.h"

#include <dlfcn.h>

#include <QLoggingCategory>
#include <mutex>

#include "platform/kernel/modules/layer_folder.h"
#include "platform/kernel/processes/threads.h"
#include "platform/messages/messages.h"
#include "platform/windows/manager/host/screen.h"

namespace platform::html {

namespace {

constexpr char library[] = "libplatform-webengine.so";
constexpr DWORD patience = 5000;  // milliseconds; a page whose scripts never end answers nobody

// The engine warns of all that it does without, as graphics cards.
class QuietStart {
 public:
  QuietStart() { speak(false); }
  ~QuietStart() { speak(true); }
  QuietStart(const QuietStart&) = delete;
  QuietStart& operator=(const QuietStart&) = delete;

 private:
  static void speak(bool aloud) {
    for (const QtMsgType kind : {QtDebugMsg, QtInfoMsg, QtWarningMsg})
      QLoggingCategory::defaultCategory()->setEnabled(kind, aloud);
  }
};

MakePage findEngine() {
  void* const engine = dlopen((layerFolder() / library).c_str(), RTLD_NOW | RTLD_LOCAL);
  return engine ? reinterpret_cast<MakePage>(dlsym(engine, makePageName)) : nullptr;
}

// Of the whole program. The list is the screen thread's.
struct OpenPages {
  std::vector<Page*> list;
  std::atomic<bool> areThere = false;
};
OpenPages& openPages() {
  static OpenPages pages;
  return pages;
}

}  // namespace

struct PageClient::State {
  Page* page = nullptr;  // the screen thread's
  std::atomic<bool> closed = false;
  std::atomic<bool> hangs = false;
  std::atomic<int> openQuestions = 0;
  mutable std::mutex lock;
  std::shared_ptr<PageHost> host;
  std::shared_ptr<PagePicture> picture;

  Page* open() {
    // After close() no page is made any more, but one that still waits for its closing job is
    // returned.
    if (page || closed) return page;
    std::optional<QuietStart> quiet;
    static std::once_flag first;
    // Only the first opening is quiet, until open() returns; that covers loading the engine and
    // making its first page.
    std::call_once(first, [&] { quiet.emplace(); });
    // Looked up once: if the engine is missing, later calls return null without another try.
    static const MakePage make = findEngine();
    if (!make) return nullptr;
    std::shared_ptr<PageHost> owner;
    {
      const std::lock_guard guard(lock);
      owner = host;
    }
    page = make(std::move(owner));
    openPages().list.push_back(page);
    // Never reset, so it only spares programs without pages a post; tellAnyOpen() looks at the
    // list again on the screen thread.
    openPages().areThere = true;
    const std::lock_guard guard(lock);
    picture = page->picture();
    return page;
  }
};

PageClient::PageClient() : state_(std::make_shared<State>()) {}

void PageClient::setHost(std::shared_ptr<PageHost> host) {
  const std::lock_guard guard(state_->lock);
  state_->host = std::move(host);
}

void PageClient::close() {
  // The destructor calls this too, so a second call must do nothing.
  if (state_->closed.exchange(true)) return;
  std::shared_ptr<PageHost> host;  // ends outside the lock
  {
    const std::lock_guard guard(state_->lock);
    host = std::move(state_->host);
  }
  postToScreenAlone([state = state_] {
    Page* const page = std::exchange(state->page, nullptr);
    if (!page) return;
    std::erase(openPages().list, page);
    page->close();
  });
}

void PageClient::tell(std::function<void(Page&)> job) {
  postToScreenAlone([state = state_, job = std::move(job)] {
    if (Page* const page = state->open()) job(*page);
  });
}

void PageClient::tellIfOpen(std::function<void(Page&)> job) {
  // The picture is set once the page is made. A page whose first job is still queued therefore
  // counts as not there, and the job is dropped.
  if (!picture()) return;
  tell(std::move(job));
}

void PageClient::tellAnyOpen(std::function<void(Page&)> job) {
  if (!openPages().areThere) return;
  postToScreenAlone([job = std::move(job)] {
    if (!openPages().list.empty()) job(*openPages().list.front());
  });
}

Page* PageClient::open() { return state_->open(); }

std::function<QVariant(Qt::InputMethodQuery)> PageClient::typingTeller() const {
  return [state = state_](Qt::InputMethodQuery question) {
    return state->page ? state->page->typing(question) : QVariant();
  };
}

std::function<void(QEvent&)> PageClient::dragTaker() const {
  return [state = state_](QEvent& event) {
    if (state->page) state->page->drag(event);
  };
}

std::optional<QJsonValue> PageClient::call(int frame, const QString& function,
                                           const QJsonArray& arguments) {
  // With a question open the page waits for its host, so asking it now would only use up the
  // patience.
  if (!picture() || state_->closed || state_->hangs || state_->openQuestions > 0)
    return std::nullopt;
  struct Answer {
    std::atomic<bool> isThere = false;
    std::optional<QJsonValue> value;
  };
  const auto answer = std::make_shared<Answer>();
  postToScreenAlone(
      [state = state_, answer, frame, function, arguments, thread = GetCurrentThreadId()] {
        const auto take = [state, answer, thread](std::optional<QJsonValue> value) {
          // This may run long after the caller gave up; the shared answer is still valid then, and
          // the page counts as responsive again.
          state->hangs = false;
          answer->value = std::move(value);
          // Set after the value, so whoever sees it true finds the value complete.
          answer->isThere = true;
          wakeThread(thread);
        };
        if (state->page)
          state->page->call(frame, function, arguments, take);
        else
          take(std::nullopt);
      });
  if (serveUntil([&] { return answer->isThere || state_->closed; }, patience) && answer->isThere)
    return std::move(answer->value);
  // A script that never ends costs one call 5000 milliseconds; later calls return at once until
  // the late answer clears this. A page that closed meanwhile isn't counted as hanging.
  state_->hangs = !state_->closed;
  return std::nullopt;
}

std::shared_ptr<std::atomic<int>> PageClient::openQuestions() const {
  // Points at the counter but shares ownership of the whole State, so the counter stays valid
  // after the client has gone.
  return {state_, &state_->openQuestions};
}

std::shared_ptr<PagePicture> PageClient::picture() const {
  const std::lock_guard guard(state_->lock);
  return state_->picture;
}

}  // namespace platform::html
