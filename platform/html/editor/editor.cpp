/*
 * Runs the editing component: it shows the program's HTML in a page, carries out commands there
 * and hands the text back. Three helpers, each holding a reference to the editor, join it to the
 * page's events, to its window and to the document objects. Events are passed on to the window's
 * thread, except that a dead process is noted, and the next copy of the text is scheduled, right
 * where the event arrives. A text counts as ready once shown() has started the editing. After a
 * death lose() and then bringBack() follow, which shows the newest copy.
 */
#include "platform/html/editor/editor.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QTimer>

#include "platform/html/control/addresses.h"
#include "platform/html/control/page_dialogs.h"
#include "platform/html/control/text.h"
#include "platform/html/control/window_events.h"
#include "platform/html/document/document_place.h"
#include "platform/html/document_host.h"
#include "platform/html/editor/edit_commands.h"
#include "platform/windows/framework/controls/control_site.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/menus/menus.h"

namespace platform::html {

class EditorEvents : public WindowEvents {
 public:
  explicit EditorEvents(Editor& editor)
      : WindowEvents(editor.window_, editor.page_), editor_(&editor) {}

  NavigationAnswer mayNavigate(const Navigation& navigation) override {
    // The main frame is number 0 and may not leave, or a followed link would replace what the
    // person writes.
    return {navigation.frame != 0, {}};  // frames of the text itself
  }
  NewWindow openWindow(const WindowWishes&) override { return {}; }
  void committed(int frame, const QString&, const QString&) override {
    if (frame == 0) tell([](Editor& editor) { ++editor.shownPage_; });
  }
  void textCame() override { loadEnded(); }  // a silent server's pictures keep nobody from writing
  // Can come several times for one page, after the text, the end of loading or a failure. The
  // first to find the page not ready starts the editing, and shown() ignores those after it.
  void loadEnded() override {
    tell([](Editor& editor) { editor.shown(); });
  }
  void loadFailed(const QString&, const QString&) override { loadEnded(); }
  bool processEnded() override {
    // Done at once and not queued: from here on take() refuses answers, and a get_DocumentHTML
    // still waiting for the page finds it not ready and falls back on the kept text.
    editor_->lose();
    tell([](Editor& editor) { editor.bringBack(); });
    return true;
  }
  void selectionChanged(const PageSelection& selection) override {
    tell([=](Editor& editor) { editor.selection_ = selection; });
  }
  void caretMoved(const QJsonObject& look) override {
    tell([=](Editor& editor) { editor.changed(look); });
  }
  void edited() override {
    tell([](Editor& editor) { editor.isChanged_ = true; });
    // Not sent through tell(), because isKeeping_ and keepPause_ belong to the thread that brings
    // the events.
    editor_->keepSoon();
  }
  void wantsMenu(const MenuWish& wish) override {
    tell([=](Editor& editor) { editor.wantsMenu(wish); });
  }

 private:
  void tell(std::function<void(Editor&)> news) const {
    thread().tell([editor = editor_, news = std::move(news)] {
      // Checked on delivery and not on sending, since the editor may close while the news is
      // queued.
      if (!editor->isClosed_) news(*editor);
    });
  }
  const CComPtr<Editor> editor_;
};

class EditorWindow : public PageWindowOwner {
 public:
  explicit EditorWindow(Editor& editor) : editor_(&editor) {}
  PageClient& page() override { return editor_->page_; }
  bool takesKey(const MSG& key) override {
    if (!editor_->handler_) return false;
    MSG message = key;
    // A reference of its own keeps the handler alive if handler_ is replaced or released during
    // the call. The message is copied because the handler wants one that it may change.
    const CComPtr<IDocHostUIHandler> handler = editor_->handler_;
    return handler->TranslateAccelerator(&message, nullptr, 0) == S_OK;
  }
  bool takesCommand(UINT) override { return false; }
  bool isWritten() const override { return true; }
  void windowGone() override { editor_->close(); }

 private:
  const CComPtr<Editor> editor_;
};

class EditorDocuments : public DocumentOwner {
 public:
  explicit EditorDocuments(Editor& editor) : editor_(&editor) {}
  // Real numbers count up from 0, so -1 matches no page.
  int shownPage() const override { return editor_->isClosed_ ? -1 : editor_->shownPage_; }
  HWND window() const override { return editor_->window_; }
  QString pageAddress(int) const override { return editor_->base_; }
  QString windowName(int) const override { return {}; }
  PageSelection selection() const override {
    return PageWindow::presumed(editor_->window_, editor_->selection_);
  }
  std::optional<QJsonValue> call(int frame, const QString& function,
                                 const QJsonArray& arguments) override {
    return editor_->page_.call(frame, function, arguments);
  }
  void send(int frame, const QString& function, const QJsonArray& arguments) override {
    // The page's answer is dropped, as the caller doesn't wait for one.
    editor_->page_.tellIfOpen(
        [=](Page& page) { page.call(frame, function, arguments, [](const auto&) {}); });
  }
  std::optional<std::vector<PageLink>> linksWhileAsked(int) const override { return std::nullopt; }
  void runCommand(PageCommand command) override {
    editor_->page_.tellIfOpen([=](Page& page) { page.command(command); });
  }
  void setHandler(IDocHostUIHandler* handler) override { editor_->handler_ = handler; }
  IOleCommandTarget* commands() override { return nullptr; }

 private:
  const CComPtr<Editor> editor_;
};

IUnknown* Editor::make(HWND window) {
  const CComPtr<Editor> editor = new Editor(window);
  editor->page_.setHost(std::make_shared<EditorEvents>(*editor));
  PageWindow::of(window)->setOwner(std::make_shared<EditorWindow>(*editor));
  // The temporary pointer adds a reference and gives it to the caller, who has to release it.
  return static_cast<IDHTMLEdit*>(CComPtr<Editor>(editor).Detach());
}

void Editor::close() {
  // Set first, so that news already queued finds the editor closed and is dropped.
  isClosed_ = true;
  page_.close();
  handler_.Release();
}

// ---- The text ----------------------------------------------------------------------------------

HRESULT Editor::put_DocumentHTML(BSTR given) {
  if (isClosed_) return E_FAIL;
  const QString html = textOf(given);
  // A new text starts afresh: deaths under the former one don't count against it.
  losses_ = 0;
  isBack_ = wasThere_ = false;
  show({html.isEmpty() ? "<html><head></head><body></body></html>" : html, {}});
  constexpr DWORD patience = 20'000;  // milliseconds; the engine may have to start
  // The wait ends when the page is ready, when the window closes meanwhile, or at the fourth
  // death, as 4 > 3. All three come as messages on this very thread, so it has to serve them while
  // it waits.
  const auto isDecided = [this] { return isReady_ || isClosed_ || losses_ > mostLosses; };
  return serveUntil(isDecided, patience) && isReady_ && !isClosed_ ? S_OK : E_FAIL;
}

void Editor::show(const Written& text) {
  isReady_ = false;
  // The number goes up before the text is replaced. An answer about the former text that take()
  // stored just before is overwritten below, and a later one fails on its number.
  ++lastText_;
  {
    const std::lock_guard guard(lock_);
    written_ = text;
  }
  RECT client{};
  GetClientRect(window_, &client);
  const QSize size(client.right, client.bottom);
  page_.tell([html = text.html, base = base_, size, seen = IsWindowVisible(window_) != FALSE,
              focused = GetFocus() == window_](Page& page) {
    page.resize(size);
    page.show(seen);
    page.focus(focused);
    page.edit(html, base);
  });
}

void Editor::shown() {
  if (isReady_) return;
  const auto text = written();
  // Puts the caret back where the kept copy had it; for a text fresh from the program it is null.
  const auto begun = page_.call(0, "startEditing", {text ? text->caret : QJsonValue()});
  if (isBack_ && !begun) return;  // that was heard of the page that has gone
  // A text from the program starts unchanged. One that is brought back keeps its mark, since the
  // person's changes are still in it.
  if (!isBack_) isChanged_ = false;
  losses_ = 0;
  wasThere_ = isReady_ = true;
}

HRESULT Editor::get_DocumentHTML(BSTR* html) {
  if (!html) return E_POINTER;
  *html = nullptr;
  // Read before the call, so that the answer is not stored if another text is set while the page
  // is asked.
  const int number = lastText_;
  const auto answer = isReady_ ? page_.call(0, "written", {true}) : std::nullopt;
  if (answer) take(*answer, number);
  if (!answer && isReady_) return E_FAIL;  // what is known may be out of date
  // With the page gone, the newest kept copy is given, so the program can still save most of the
  // work.
  const auto text = written();
  if (!answer && !text) return E_FAIL;
  *html = bstrOf(answer ? (*answer)["finished"].toString() : text->html);
  return S_OK;
}

// ---- The death of the page's process ------------------------------------------------------------

std::optional<Editor::Written> Editor::written() const {
  const std::lock_guard guard(lock_);
  return written_;
}

void Editor::keepSoon() {
  // Any number of edits during one pause lead to a single copy.
  if (std::exchange(isKeeping_, true)) return;
  QTimer::singleShot(keepPause_, QCoreApplication::instance(),
                     [editor = CComPtr<Editor>(this)] { editor->keep(); });
}

// Long texts are asked for less often.
void Editor::keep() {
  constexpr qint64 share = 20;
  // Cleared before the page is asked, so that an edit made while the answer is under way schedules
  // another copy.
  isKeeping_ = false;
  QElapsedTimer clock;
  clock.start();
  page_.tellIfOpen([editor = CComPtr<Editor>(this), clock, number = lastText_.load()](Page& page) {
    page.call(0, "written", {}, [=](const std::optional<QJsonValue>& answer) {
      if (answer) editor->take(*answer, number);
      // The pause is 20 times what the last copy took, its wait in the queue included: 100 ms lead
      // to 2000 ms, while 10 ms would give 200 and are raised to 300.
      editor->keepPause_ =
          static_cast<int>(std::max(qint64{shortestPause}, clock.elapsed() * share));
    });
  });
}

void Editor::take(const QJsonValue& text, int number) {
  const std::lock_guard guard(lock_);
  // Tested under the lock that lose() takes too, so no answer can replace the kept text once the
  // death has been noted.
  if (isReady_ && lastText_ == number) written_ = {text["html"].toString(), text["caret"]};
}

void Editor::lose() {
  const std::lock_guard guard(lock_);
  isReady_ = false;
}

void Editor::bringBack() {
  const auto text = written();
  if (!text) return;
  isBack_ = true;
  // The first three deaths in a row show the text again; the fourth gives up. The program hears of
  // it only if the page had been ready before, since otherwise put_DocumentHTML is still waiting
  // and fails.
  if (++losses_ <= mostLosses) return show(*text);
  // The program's handler may release its last reference to the editor during the event.
  const CComPtr<Editor> alive(this);
  if (wasThere_) fireControlEvent(window_, DISPID_EDIT_GONE, DISPPARAMS{});
}

HRESULT Editor::put_BaseURL(BSTR address) {
  const QString text = textOf(address);
  base_ = text.isEmpty() ? QString() : completeAddress(text);
  // Without the slash, relative addresses would replace the last part of the base instead of going
  // below it. A new base takes effect with the next text shown.
  if (!base_.isEmpty() && !base_.endsWith('/')) base_ += '/';
  return S_OK;
}
HRESULT Editor::get_DOM(IHTMLDocument2** document) {
  if (!document) return E_POINTER;
  *document = nullptr;
  if (!isReady_) return E_FAIL;
  CComPtr<IDispatch> made;
  // Attach takes over the reference that newDocument gives, without adding one. The caller gets
  // another from QueryInterface.
  made.Attach(newDocument(std::make_shared<EditorDocuments>(*this), 0));
  return made.QueryInterface(document);
}
HRESULT Editor::get_IsDirty(VARIANT_BOOL* changed) {
  if (!changed) return E_POINTER;
  *changed = isChanged_ ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}
HRESULT Editor::put_IsDirty(VARIANT_BOOL changed) {
  isChanged_ = changed != VARIANT_FALSE;
  return S_OK;
}
// ---- Commands ----------------------------------------------------------------------------------

HRESULT Editor::QueryStatus(DHTMLEDITCMDID command, DHTMLEDITCMDF* status) {
  if (!status) return E_POINTER;
  // Commands that the engine does itself are judged by the presumed selection, the others by the
  // last one reported.
  const bool isSelected =
      pageCommandFor(command) ? PageWindow::presumed(window_, selection_).text : selection_.text;
  *status = isReady_ && !isClosed_ ? statusOf(command, look_, isSelected) : DECMDF_DISABLED;
  return S_OK;
}

HRESULT Editor::ExecCommand(DHTMLEDITCMDID command, OLECMDEXECOPT, VARIANT* in, VARIANT* out) {
  if (!isReady_ || isClosed_) return E_FAIL;
  if (command == DECMD_FINDTEXT) {
    showFindDialog(window_, std::make_shared<EditorDocuments>(*this));
    return S_OK;
  }
  if (const auto plain = pageCommandFor(command)) {
    // Only queued, so S_OK doesn't tell whether the command had any effect. The named commands
    // below wait for the page's answer.
    page_.tell([command = *plain](Page& page) { page.command(command); });
    return S_OK;
  }
  const EditCommand* const known = findEditCommand(command);
  if (!known) return E_INVALIDARG;
  if (known->tells) {
    if (!out) return E_POINTER;
    // Answered from the last look reported, without asking the page.
    const CComVariant look = lookAsVariant(*known, look_[known->name].toString());
    return VariantCopy(out, &look);
  }
  const QJsonValue value = in ? commandValue(*known, *in) : QJsonValue();
  const auto done = page_.call(0, "run", {known->name, value});
  return done && done->toBool() ? S_OK : E_FAIL;
}

void Editor::changed(const QJsonObject& look) {
  // Stored before the event, so that a program calling QueryStatus in its handler gets the new
  // look.
  look_ = look;
  const CComPtr<Editor> alive(this);
  fireControlEvent(window_, DISPID_EDIT_DISPLAYCHANGED, DISPPARAMS{});
}

void Editor::wantsMenu(const MenuWish& wish) {
  POINT place{wish.place.x(), wish.place.y()};
  ClientToScreen(window_, &place);
  const CComPtr<Editor> alive(this);
  if (handler_) {
    const CComPtr<IDocHostUIHandler> handler = handler_;
    CComPtr<IDispatch> element;
    element.Attach(newElementUnderMenu(std::make_shared<EditorDocuments>(*this), wish));
    // S_OK means that the program has dealt with the menu. Any other result, E_NOTIMPL included,
    // leads to the menu below.
    if (handler->ShowContextMenu(wish.selection ? 4 : 0, &place, static_cast<IDHTMLEdit*>(this),
                                 element) == S_OK)
      return;
  }
  const HMENU menu = CreatePopupMenu();
  for (const MenuCommand& item : editMenu) {
    DHTMLEDITCMDF status = DECMDF_DISABLED;
    if (item.command) QueryStatus(item.command, &status);
    // The whole mask is compared, so a status with only some of its bits stays grey.
    const bool isEnabled = (status & DECMDF_ENABLED) == DECMDF_ENABLED;
    AppendMenu(menu, item.command ? MF_STRING | (isEnabled ? 0u : MF_GRAYED) : MF_SEPARATOR,
               item.command, item.text);
  }
  const auto chosen = static_cast<DHTMLEDITCMDID>(
      TrackPopupMenu(menu, TPM_RETURNCMD | TPM_RIGHTBUTTON, place.x, place.y, 0, window_, nullptr));
  DestroyMenu(menu);
  // 0 means that the menu was left without a choice. The window may have closed while the menu was
  // open.
  if (chosen && !isClosed_) ExecCommand(chosen, OLECMDEXECOPT_DODEFAULT, nullptr, nullptr);
}

}  // namespace platform::html
