// What the person and the program do with a page once it is there.
#include <QClipboard>
#include <QGuiApplication>
#include <algorithm>

#include "platform/html/control/browser.h"
#include "platform/html/control/page_dialogs.h"
#include "platform/html/control/page_printing.h"
#include "platform/html/control/text.h"
#include "platform/html/document/document.h"
#include "platform/html/html_document.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/menus/menus.h"

namespace platform::html {

namespace {

// Text levels run from 0 to this one; setTextSize brings anything outside to the nearer end, so 9
// becomes 4 and -1 becomes 0.
constexpr int largestText = 4;

// ExecWB looks a command up here before its switch. A command in this table is handed to the page
// if one is open and answers S_OK either way.
struct EditCommand {
  OLECMDID command;
  PageCommand action;
};
constexpr EditCommand editCommands[] = {{OLECMDID_CUT, PageCommand::cut},
                                        {OLECMDID_COPY, PageCommand::copy},
                                        {OLECMDID_PASTE, PageCommand::paste},
                                        {OLECMDID_SELECTALL, PageCommand::selectAll}};

}  // namespace

// One level serves every browser in the process. It is atomic because ExecWB may be called from
// any thread.
static std::atomic<int> sizeOfText = 2;

int textSize() { return sizeOfText; }

// The level is stored before the pages are told, and each page reads it when its turn comes
// instead of getting a captured copy. So a page reached late takes the newest level.
void setTextSize(int level) {
  sizeOfText = std::clamp(level, 0, largestText);
  PageClient::tellAnyOpen([](Page& page) { page.setTextSize(textSize()); });
}
void forgetVisitedLinks() {
  PageClient::tellAnyOpen([](Page& page) { page.forgetVisitedLinks(); });
}

// Zoom, the edit commands and the unload question are dealt with at once. What needs a dialog is
// passed to the window's thread, so its S_OK says only that the request was handed on, not that
// anything was saved or printed.
HRESULT Browser::ExecWB(OLECMDID command, OLECMDEXECOPT option, VARIANT* in, VARIANT* out) {
  if (command == OLECMDID_ZOOM) {
    CComVariant level;
    // A null or unconvertible value leaves the level alone, and the call still succeeds; hosts can
    // thus ask for the level without setting it.
    if (in && SUCCEEDED(level.ChangeType(VT_I4, in))) setTextSize(level.lVal);
    if (out) {
      // Clearing frees what the host's variant held, so it must come initialised. This happens
      // after the input was read, which lets a host pass the same variant for both. An input of 7
      // comes back as 4.
      VariantClear(out);
      out->vt = VT_I4;
      out->lVal = textSize();
    }
    return S_OK;
  }
  const auto edit = std::ranges::find(editCommands, command, &EditCommand::command);
  if (edit != std::end(editCommands)) {
    page_.tellIfOpen([action = edit->action](Page& page) { page.command(action); });
    return S_OK;
  }
  if (command == OLECMDID_ONUNLOAD) {
    const bool may = mayUnload();
    if (!out) return S_OK;
    VariantClear(out);
    out->vt = VT_BOOL;
    out->boolVal = may ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  }
  // Any option but this one, the default included, lets the print dialog appear.
  const bool ask = option != OLECMDEXECOPT_DONTPROMPTUSER;
  // The closures below copy this reference, so the browser outlives a caller that releases it
  // before they have run.
  const CComPtr<Browser> self(this);
  switch (command) {
    // Each of these has a dialog, so it runs where the window does.
    case OLECMDID_SAVEAS:
      thread_.tell([self] { self->saveAs(); });
      return S_OK;
    case OLECMDID_PRINT:
      thread_.tell([self, ask] { self->print(ask); });
      return S_OK;
    case OLECMDID_FIND:
      thread_.tell([self] { self->find(); });
      return S_OK;
    default:
      return OLECMDERR_E_NOTSUPPORTED;
  }
}

// A null group, which in OLE means the standard commands, is refused here; those go through
// ExecWB.
HRESULT Browser::Exec(const GUID* group, DWORD command, DWORD, VARIANT*, VARIANT*) {
  if (!group || *group != CGID_IWebBrowser) return OLECMDERR_E_UNKNOWNGROUP;
  const CComPtr<Browser> self(this);
  if (command == HTMLID_FIND)
    thread_.tell([self] { self->find(); });
  else if (command == HTMLID_VIEWSOURCE)
    thread_.tell([self] { self->showSource(); });
  else
    return OLECMDERR_E_NOTSUPPORTED;
  return S_OK;
}

// ---- Keys --------------------------------------------------------------------------------------

bool Browser::takesKey(const MSG& key) {
  // The host gets each key first, and S_OK from it ends the matter. It is given a copy of the
  // message because it may write to it, and the local reference keeps the handler alive if the
  // host sets another one during the call.
  if (handler_) {
    MSG message = key;
    const CComPtr<IDocHostUIHandler> handler = handler_;
    if (handler->TranslateAccelerator(&message, nullptr, 0) == S_OK) return true;
  }
  const bool control = GetKeyState(VK_CONTROL) < 0;
  // With Alt held, arrows arrive as system keys. If there is nowhere to go and the call fails, the
  // key counts as not taken.
  if (key.message == WM_SYSKEYDOWN && key.wParam == VK_LEFT) return SUCCEEDED(GoBack());
  if (key.message == WM_SYSKEYDOWN && key.wParam == VK_RIGHT) return SUCCEEDED(GoForward());
  if (key.message != WM_KEYDOWN) return false;
  if (key.wParam == VK_F5) return SUCCEEDED(Refresh());
  // Escape is taken only while something loads; otherwise it falls through to false.
  if (VARIANT_BOOL busy = VARIANT_FALSE; key.wParam == VK_ESCAPE && get_Busy(&busy) == S_OK && busy)
    return SUCCEEDED(Stop());
  if (!control) return false;
  if (key.wParam == 'F') find();
  if (key.wParam == 'P') print(true);
  return key.wParam == 'F' || key.wParam == 'P';
}

// The picture is the one under the last context menu, which wantsMenu notes before asking the
// host, so a host's own menu can send this command too.
bool Browser::takesCommand(UINT command) {
  if (command != IDM_SAVEPICTURE) return false;
  savePicture();
  return true;
}

// ---- The menu ----------------------------------------------------------------------------------

namespace {

// The first item must stay 0: TrackPopupMenu returns 0 when the menu is dismissed, and separators
// use it as well.
enum class MenuItem : UINT {
  none,
  open,
  openNew,
  copyLink,
  savePictureAs,
  cut,
  copy,
  paste,
  all,
  back,
  forward,
  refresh,
  printPage,
  source
};

MenuItem chooseFromMenu(HWND window, POINT place, const MenuWish& wish, bool canGoBack,
                        bool canGoForward) {
  using enum MenuItem;
  struct Line {
    MenuItem item;
    const char* text;
    bool isShown = true;
    bool isEnabled = true;
  };
  // The groups can add up. Selected text inside a link gives the three link lines, a separator,
  // Copy and Select All; Back, Refresh and the like come only where there is no link, picture,
  // selection or field.
  const bool isLink = !wish.link.isEmpty(), isPicture = !wish.picture.isEmpty();
  const bool isText = wish.selection || wish.editable, isPlain = !isLink && !isPicture && !isText;
  const Line lines[] = {{open, "&Open", isLink},
                        {openNew, "Open in &New Window", isLink},
                        {copyLink, "Copy Shor&tcut", isLink},
                        {savePictureAs, "&Save Picture As...", isPicture},
                        {none, "", isLink || isPicture},
                        {back, "&Back", isPlain, canGoBack},
                        {forward, "F&orward", isPlain, canGoForward},
                        {none, "", isPlain},
                        {cut, "Cu&t", wish.editable, wish.editable && wish.selection},
                        {copy, "&Copy", isText, wish.selection},
                        {paste, "&Paste", wish.editable},
                        {all, "Select &All"},
                        {none, "", isPlain},
                        {source, "&View Source", isPlain},
                        {printPage, "Pr&int...", isPlain},
                        {refresh, "&Refresh", isPlain}};
  const HMENU menu = CreatePopupMenu();
  for (const Line& line : lines)
    if (line.isShown)
      AppendMenu(menu,
                 line.item == none ? MF_SEPARATOR : MF_STRING | (line.isEnabled ? 0u : MF_GRAYED),
                 static_cast<UINT>(line.item), line.text);
  const auto chosen = static_cast<MenuItem>(
      TrackPopupMenu(menu, TPM_RETURNCMD | TPM_RIGHTBUTTON, place.x, place.y, 0, window, nullptr));
  DestroyMenu(menu);
  return chosen;
}

}  // namespace

void Browser::wantsMenu(const MenuWish& wish) {
  POINT place{wish.place.x(), wish.place.y()};
  ClientToScreen(window_, &place);
  menuPicture_ = wish.picture;
  // The host's code and the menu's message loop both run before this returns, and either may drop
  // the last reference.
  const CComPtr<Browser> alive(this);
  if (hostShowsMenu(wish, place)) return;
  bool canGoBack = false, canGoForward = false;
  change([&](State& state) {
    canGoBack = state.canGoBack;
    canGoForward = state.canGoForward;
  });
  const MenuItem chosen = chooseFromMenu(window_, place, wish, canGoBack, canGoForward);
  // The window may have gone while the menu was open.
  if (!isClosed_) doMenuItem(static_cast<UINT>(chosen), wish);
}

bool Browser::hostShowsMenu(const MenuWish& wish, POINT place) {
  if (!handler_) return false;
  // A picture wins over a selection and a selection over a link, so a linked picture gives 1. An
  // editable field without a selection gives 0.
  const DWORD kind = !wish.picture.isEmpty() ? 1 : wish.selection ? 4 : wish.link.isEmpty() ? 0 : 5;
  const CComPtr<IDocHostUIHandler> handler = handler_;
  CComPtr<IDispatch> element;
  // Attach takes over the reference that came with the new element, so it is released just once.
  element.Attach(newElementUnderMenu(documents(), wish));
  return handler->ShowContextMenu(kind, &place, static_cast<IOleCommandTarget*>(this), element) ==
         S_OK;
}

// The item comes as a number because its enum is local to this file and the header can't name it.
// A dismissed menu ends in the default case.
void Browser::doMenuItem(UINT item, const MenuWish& wish) {
  using enum MenuItem;
  switch (static_cast<MenuItem>(item)) {
    case open:
    case openNew:
      page_.tell([address = wish.link,
                  target = QString(static_cast<MenuItem>(item) == open ? "_self" : "_blank")](
                     Page& page) { page.openTarget(address, target); });
      break;
    case copyLink:
      // Qt's clipboard may be used only on its GUI thread, so the text is copied along and set
      // there.
      postToScreen([address = wish.link] { QGuiApplication::clipboard()->setText(address); });
      break;
    case savePictureAs:
      savePicture();
      break;
    case cut:
      ExecWB(OLECMDID_CUT, OLECMDEXECOPT_DODEFAULT, nullptr, nullptr);
      break;
    case copy:
      ExecWB(OLECMDID_COPY, OLECMDEXECOPT_DODEFAULT, nullptr, nullptr);
      break;
    case paste:
      ExecWB(OLECMDID_PASTE, OLECMDEXECOPT_DODEFAULT, nullptr, nullptr);
      break;
    case all:
      ExecWB(OLECMDID_SELECTALL, OLECMDEXECOPT_DODEFAULT, nullptr, nullptr);
      break;
    case back:
      GoBack();
      break;
    case forward:
      GoForward();
      break;
    case refresh:
      Refresh();
      break;
    case printPage:
      print(true);
      break;
    case source:
      showSource();
      break;
    default:
      break;
  }
}

void Browser::savePicture() {
  if (!menuPicture_.isEmpty())
    page_.tellIfOpen([picture = menuPicture_](Page& page) { page.download(picture); });
}

// ---- Saving, printing, finding -----------------------------------------------------------------

void Browser::saveAs() {
  if (isClosed_ || shownPage() == 0) return;
  const CComPtr<Browser> alive(this);
  // Around a document the engine makes a page of its own, which nobody wants to have.
  const auto kind = page_.call(0, "kind", {});
  // The window may have closed while the page was answering.
  if (isClosed_) return;
  // For a PDF the document itself is downloaded by its address, and no dialog of ours is shown.
  if (kind && kind->toString() == "application/pdf") {
    const QString address = pageAddress(0);
    return page_.tell([address](Page& page) { page.download(address); });
  }
  QString title;
  change([&](State& state) { title = state.title; });
  const auto choice = askSaveAs(window_, title);
  if (choice && !isClosed_)
    page_.tell([choice](Page& page) { page.save(choice->hostPath, choice->kind); });
}

void Browser::print(bool ask, const QString& site) {
  if (isClosed_ || shownPage() == 0) return;
  QString title;
  // A title the host hasn't heard of yet goes before the one it knows.
  change([&](State& state) { title = state.newTitle.value_or(state.title); });
  printPage(window_, page_, ask, title, site, [browser = CComPtr<Browser>(this)] {
    if (!browser->isClosed_) browser->fire(DISPID_PRINTTEMPLATETEARDOWN);
  });
}

// Who closes the window would lose as much as by another page.
bool Browser::mayUnload() {
  if (isClosed_ || shownPage() == 0) return true;
  const CComPtr<Browser> alive(this);
  // The closing check comes second because the window can go while the frames are asked. The
  // person is bothered only if some frame minds.
  if (!isTrueInAnyFrame("mindsLeaving") || isClosed_) return true;
  return talkFor(window_, Talk::confirm, pageAddress(0), leavingQuestion, {}).accepted;
}

void Browser::find() {
  if (!isClosed_ && shownPage() > 0) showFindDialog(window_, documents());
}

void Browser::showSource() {
  if (isClosed_ || shownPage() == 0) return;
  const CComPtr<Browser> self(this);
  // The text takes two steps: the page produces it, then the window's thread shows it. Each
  // closure holds the browser, and whether it has closed is asked only on the last step, where
  // that flag belongs.
  page_.tell([self](Page& page) {
    page.source([self](const QString& text) {
      self->thread_.tell([self, text] {
        if (!self->isClosed_) showSourceWindow(self->window_, self->pageAddress(0), text);
      });
    });
  });
}

}  // namespace platform::html
