// One page of the engine: passes its questions and news on. Belongs to an EnginePage, which may
// take another one when the next address needs another store.
#pragma once

#include <QWebEngineDownloadRequest>
#include <QWebEnginePage>

#include "platform/html/engine/request_rules.h"

namespace platform::html {

class EngineProfile;
class EnginePage;

class WebPage : public QWebEnginePage {
 public:
  WebPage(EngineProfile& profile, EnginePage& owner);
  EngineProfile& store() const { return store_; }
  RequestRules& rules() { return *rules_; }
  const RequestRules& rules() const { return *rules_; }

  void keepRules();
  // Scripts and files as the address deserves; before its load begins.
  void prepareFor(const QUrl& address);
  void take(QWebEngineDownloadRequest& download);
  // It may show a document that is no page, in the engine's own viewer.
  bool mayShowDocument() const;
  // That document, into a file of the host.
  void fetchDocument(const QString& target, std::function<void(bool)> done);
  void renewScripts();  // once its process has ended
  void runMissingScripts();
  // Belongs to nobody any more and goes once it waits for nothing.
  void leave();
  // The person has clicked or typed there: it may open one window.
  void touched() { isTouched_ = true; }
  // It waits for the answer to a question, so it can't answer any itself.
  bool isWaiting() const { return waiting_ > 0; }

 protected:
  bool acceptNavigationRequest(const QUrl& address, NavigationType type, bool isMain) override;
  QWebEnginePage* createWindow(WebWindowType type) override;
  QStringList chooseFiles(FileSelectionMode mode, const QStringList&, const QStringList&) override;
  void javaScriptAlert(const QUrl& origin, const QString& text) override;
  bool javaScriptConfirm(const QUrl& origin, const QString& text) override;
  bool javaScriptPrompt(const QUrl& origin, const QString& text, const QString& proposal,
                        QString* answer) override;
  void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel level, const QString& text, int line,
                                const QString& source) override;

 private:
  // Keeps the page while its owner is asked.
  template <class Question>
  auto wait(const Question& question);
  bool mayLeadTo(const QUrl& address) const;

  EngineProfile& store_;
  EnginePage* owner_;
  RequestRules* const rules_;  // the engine uses it until the page is gone
  bool isTouched_ = false;
  bool mayBeFile_ = false;  // its last load brought no page
  int waiting_ = 0;
  QString documentTarget_;
  std::function<void(bool)> documentDone_;
};

}  // namespace platform::html
