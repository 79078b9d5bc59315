/*
 * Answers the document, window and selection interfaces of one page, either by calling functions
 * of the page's script or by asking the control behind it. Each object keeps a DocumentPlace, and
 * what a document hands out copies its place, so they all go stale together once the control shows
 * another page. Calls to the script wait for its answer and fail without one. Names, addresses and
 * the state of commands come from the control and don't wait for the script.
 */
#include "platform/html/document/document.h"

#include "platform/html/document/elements.h"
#include "platform/html/document/text_range.h"
#include "platform/messages/messages.h"

namespace platform::html {

namespace {

class Selection : public CComObjectRoot<IHTMLSelectionObject> {
 public:
  explicit Selection(const DocumentPlace& place) : place_(place) {}
  // The range is made in a local pointer because giveRange fills an IHTMLTxtRange while the caller
  // takes an IDispatch. Detach passes the reference on without releasing it.
  HRESULT createRange(IDispatch** range) override {
    CComPtr<IHTMLTxtRange> made;
    const HRESULT done = giveRange(place_, place_.call("selection"), &made);
    if (range) *range = made.Detach();
    return range ? done : E_POINTER;
  }
  HRESULT empty() override { return place_.run("deselect"); }

 private:
  const DocumentPlace place_;
};

class PageFrame : public CComObjectRoot<IHTMLWindow2> {
 public:
  explicit PageFrame(const DocumentPlace& place) : place_(place) {}
  HRESULT get_name(BSTR* name) override {
    if (!name) return E_POINTER;
    if (!place_.isShown()) return E_FAIL;
    *name = bstrOf(place_.owner().windowName(place_.frame()));
    return S_OK;
  }

 private:
  const DocumentPlace place_;
};

struct NamedCommand {
  const char* name;
  PageCommand command;
};
// The engine keeps these from scripts.
constexpr NamedCommand commands[] = {{"cut", PageCommand::cut},
                                     {"copy", PageCommand::copy},
                                     {"paste", PageCommand::paste},
                                     {"undo", PageCommand::undo},
                                     {"redo", PageCommand::redo}};

class Document : public CComObjectRoot<IHTMLDocument2, IOleCommandTarget, ICustomDoc, IOleWindow> {
 public:
  explicit Document(const DocumentPlace& place) : place_(place) {}

  HRESULT get_all(IHTMLElementCollection** elements) override { return give("all", elements); }
  HRESULT get_links(IHTMLElementCollection** elements) override { return give("links", elements); }
  HRESULT get_images(IHTMLElementCollection** elements) override {
    return give("images", elements);
  }
  HRESULT get_body(IHTMLElement** body) override {
    return giveElement(place_, place_.call("body"), body);
  }
  HRESULT get_URL(BSTR* address) override {
    if (!address) return E_POINTER;
    if (!place_.isShown()) return E_FAIL;
    *address = bstrOf(place_.owner().pageAddress(place_.frame()));
    return S_OK;
  }
  // Each call makes a new object, so two pointers to the same window differ; they can't be
  // compared to tell windows apart.
  HRESULT get_parentWindow(IHTMLWindow2** window) override {
    if (!window) return E_POINTER;
    *window = CComPtr<IHTMLWindow2>(new PageFrame(place_)).Detach();
    return S_OK;
  }
  HRESULT get_selection(IHTMLSelectionObject** selection) override {
    if (!selection) return E_POINTER;
    *selection = CComPtr<IHTMLSelectionObject>(new Selection(place_)).Detach();
    return S_OK;
  }
  HRESULT execCommand(BSTR name, VARIANT_BOOL, VARIANT, VARIANT_BOOL* done) override {
    const auto* const command = findCommand(name);
    // Cleared before the checks, so that each failure leaves false behind. True later says only
    // that the command was handed to the control, not that the page changed.
    if (done) *done = VARIANT_FALSE;
    if (!command) return E_INVALIDARG;
    if (!place_.isShown()) return E_FAIL;
    place_.owner().runCommand(command->command);
    if (done) *done = VARIANT_TRUE;
    return S_OK;
  }
  // Asked for at every idle moment, so the page isn't disturbed.
  HRESULT queryCommandEnabled(BSTR name, VARIANT_BOOL* enabled) override {
    if (!enabled) return E_POINTER;
    const auto* const command = findCommand(name);
    // Leans on the order of PageCommand: whatever stands after paste is refused here, even if
    // execCommand runs it. Keep this in mind when adding or moving a command.
    if (!command || command->command > PageCommand::paste) return E_INVALIDARG;
    if (!place_.isShown()) return E_FAIL;
    const PageSelection where = place_.owner().selection();
    // With text selected in a part that can't be edited, copy is enabled while cut and paste
    // aren't. Paste needs no selected text.
    const bool is = command->command == PageCommand::cut    ? where.text && where.editable
                    : command->command == PageCommand::copy ? where.text
                                                            : where.editable;
    *enabled = is ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  }
  HRESULT Exec(const GUID* group, DWORD command, DWORD option, VARIANT* in, VARIANT* out) override {
    IOleCommandTarget* const target = place_.owner().commands();
    return target ? target->Exec(group, command, option, in, out) : E_NOTIMPL;
  }
  HRESULT SetUIHandler(IDocHostUIHandler* handler) override {
    if (!place_.isShown()) return E_FAIL;
    place_.owner().setHandler(handler);
    return S_OK;
  }
  HRESULT GetWindow(HWND* window) override {
    if (!window) return E_POINTER;
    *window = place_.owner().window();
    return S_OK;
  }

 private:
  // Case doesn't count: "Copy" finds "copy". A null name becomes an empty text and matches
  // nothing. The result points into the constant table, so it stays valid.
  static const NamedCommand* findCommand(BSTR name) {
    const QString wanted = textOf(name).toLower();
    const auto* const found = std::find_if(std::begin(commands), std::end(commands),
                                           [&](const auto& each) { return wanted == each.name; });
    return found == std::end(commands) ? nullptr : found;
  }

  // While the page waits for its host, the script isn't called, and the links known to the control
  // serve for whichever collection was wanted. Otherwise the script's function of that name gives
  // the list.
  HRESULT give(const char* function, IHTMLElementCollection** elements) {
    if (!elements) return E_POINTER;
    *elements = nullptr;
    std::shared_ptr<ElementList> list;
    if (const auto links = place_.owner().linksWhileAsked(place_.frame())) {
      QJsonArray known;
      // The keys must be the ones Element reads from its description.
      for (const PageLink& link : *links)
        known.append(
            QJsonObject{{"tag", link.kind}, {"address", link.address}, {"target", link.target}});
      // Number 0 means that the script keeps no such list, so nothing is sent to forget it later.
      list = std::make_shared<ElementList>(place_, 0, known);
    } else if (const auto answer = place_.call(function)) {
      list = ElementList::from(place_, *answer);
    }
    // Comes from no answer or one without a list. A list with no elements still gives a
    // collection, of length 0.
    if (!list) return E_FAIL;
    *elements = CComPtr<IHTMLElementCollection>(new ElementCollection(std::move(list))).Detach();
    return S_OK;
  }

  const DocumentPlace place_;
};

}  // namespace

// The place notes the page shown at this moment, so the document belongs to that page and not to
// later ones.
IDispatch* newDocument(std::shared_ptr<DocumentOwner> owner, int frame) {
  return CComPtr<IHTMLDocument2>(new Document({std::move(owner), frame})).Detach();
}

// The picture goes before the link: for a picture inside a link the element is an IMG with the
// picture's address, and the link is left out. With neither it is a BODY without an address.
IDispatch* newElementUnderMenu(std::shared_ptr<DocumentOwner> owner, const MenuWish& wish) {
  QJsonObject element{{"tag", "BODY"}};
  if (!wish.picture.isEmpty())
    element = {{"tag", "IMG"}, {"address", wish.picture}};
  else if (!wish.link.isEmpty())
    element = {{"tag", "A"}, {"address", wish.link}};
  const auto list =
      std::make_shared<ElementList>(DocumentPlace(std::move(owner), 0), 0, QJsonArray{element});
  return CComPtr<IHTMLElement>(new Element(list, 0)).Detach();
}

}  // namespace platform::html
