// What every control does alike with the news of its page. On the screen thread.
#pragma once

#include "platform/html/control/owner_thread.h"
#include "platform/html/control/page_window.h"
#include "platform/kernel/processes/threads.h"

namespace platform::html {

class WindowEvents : public PageHost {
 public:
  WindowEvents(HWND window, PageClient& page) : window_(window), page_(page) {}

  TalkAnswer talk(Talk kind, const QString& from, const QString& text,
                  const QString& proposal) override;
  std::optional<SignIn> signIn(const QString& server, const QString& realm) override;
  QStringList chooseFiles(const QString& from, FileWish wish) override;
  QString chooseTarget(const QString& from, const QString& name) override;
  void downloads(const DownloadNews& news) override;
  void notSaved(const QString& file) override;
  void painted(const QRect& area) override { PageWindow::painted(window_, page_, area); }
  void pointerChanged(int systemCursor) override;
  void tipChanged(const QString& tip) override;
  void dragEnded() override;

 protected:
  HWND window() const { return window_; }
  // Over which the page's dialogs stand; for the window's thread.
  virtual HWND asksOver() const { return window_; }
  const OwnerThread& thread() const { return thread_; }
  // An empty answer when the window's thread can give none any more.
  template <class Answer>
  Answer ask(std::function<Answer()> question) const {
    return thread_
        .ask<Answer>([question = std::move(question), open = page_.openQuestions()] {
          ++*open;
          Answer answer = question();
          --*open;
          return answer;
        })
        .value_or(Answer());
  }

 private:
  // Shows a dialog, unless the person looks at something else.
  template <class Answer>
  Answer askPerson(std::function<Answer(HWND)> question) const;

  const HWND window_;
  PageClient& page_;  // the control's, which a derived class holds
  const OwnerThread thread_{GetCurrentThreadId()};
};

}  // namespace platform::html
