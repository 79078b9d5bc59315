/*
 * Gives the program the elements that the page's script has described. An answer becomes an
 * ElementList, which the elements and collections made from it share and so keep alive. Tag,
 * address and target are read from the description; text, scrolling and ranges go back to the
 * script, which finds the element by the list's number and its index.
 */
#include "platform/html/document/elements.h"

#include "platform/html/document/text_range.h"

namespace platform::html {

// Null means the answer names no list; a named list with no elements gives an empty one.
std::shared_ptr<ElementList> ElementList::from(const DocumentPlace& place,
                                               const QJsonValue& answer) {
  const QJsonObject list = answer.toObject();
  if (!list.contains("list")) return nullptr;
  return std::make_shared<ElementList>(place, list["list"].toInt(), list["elements"].toArray());
}

HRESULT giveElement(const DocumentPlace& place, const std::optional<QJsonValue>& answer,
                    IHTMLElement** element) {
  if (!element) return E_POINTER;
  *element = nullptr;
  if (!answer) return E_FAIL;
  if (auto list = ElementList::from(place, *answer))
    *element = CComPtr<IHTMLElement>(new Element(std::move(list), 0)).Detach();
  return S_OK;
}

// ---- One element -------------------------------------------------------------------------------

HRESULT Element::QueryInterface(REFIID iid, void** object) {
  // The class implements all of these interfaces, so without this check any element would pass for
  // each of them. An element with tag "A" gives IHTMLAnchorElement but refuses IHTMLImgElement;
  // interfaces not in the table go straight to the base.
  const QString tag = about_["tag"].toString();
  const bool isImageField = about_["image"].toBool();
  const std::pair<IID, bool> special[] = {{IID_IHTMLBodyElement, tag == "BODY"},
                                          {IID_IHTMLAnchorElement, tag == "A"},
                                          {IID_IHTMLAreaElement, tag == "AREA"},
                                          {IID_IHTMLImgElement, tag == "IMG"},
                                          {IID_IHTMLInputImage, isImageField}};
  for (const auto& [kind, fits] : special) {
    if (iid != kind || fits) continue;
    if (object) *object = nullptr;
    return E_NOINTERFACE;
  }
  return CComObjectRoot::QueryInterface(iid, object);
}

// List number and index come first in each call about an element: element 2 of list 7 with "x"
// gives [7, 2, "x"].
QJsonArray Element::withSelf(const QJsonArray& more) const {
  QJsonArray arguments{list_->number, index_};
  for (const QJsonValue& each : more) arguments.append(each);
  return arguments;
}
HRESULT Element::run(const QString& function, const QJsonArray& more) const {
  return place().run(function, withSelf(more));
}
// Doesn't ask the page, so it also answers when another page is shown. A missing key gives an
// empty text.
HRESULT Element::known(BSTR* target, const char* key) const {
  if (!target) return E_POINTER;
  *target = bstrOf(about_[key].toString());
  return S_OK;
}
HRESULT Element::put_src(BSTR address) {
  const QString text = textOf(address);
  const HRESULT done = run("setSource", {text});
  // The description changes only after the script has answered. The kept HTML still has the old
  // address, so it is removed and get_outerHTML asks the script from then on.
  if (SUCCEEDED(done)) {
    about_["address"] = text;
    about_.remove("html");
  }
  return done;
}

HRESULT Element::get_innerText(BSTR* text) {
  return place().text(text, "elementText", withSelf({}));
}
HRESULT Element::get_outerHTML(BSTR* html) {
  if (!about_.contains("html")) return place().html(html, "elementHtml", withSelf({}));
  if (!html) return E_POINTER;
  *html = bstrOf(about_["html"].toString());
  return S_OK;
}
HRESULT Element::get_scrollTop(LONG* position) {
  return place().number(position, "scrollTop", withSelf({}));
}
HRESULT Element::get_clientHeight(LONG* height) {
  return place().number(height, "height", withSelf({}));
}
HRESULT Element::doScroll(VARIANT part) {
  const QJsonValue wanted = jsonOf(part);
  // An omitted or boolean argument scrolls a page down; a number arrives here as text.
  return run("scroll", {wanted.isString() ? wanted.toString() : QString("pageDown")});
}

HRESULT Element::createTextRange(IHTMLTxtRange** range) {
  return giveRange(place(), place().call("range", withSelf({})), range);
}

// ---- Collections -------------------------------------------------------------------------------

HRESULT ElementCollection::get_length(LONG* length) {
  if (!length) return E_POINTER;
  *length = static_cast<LONG>(list_->elements.size());
  return S_OK;
}

// The first argument may be the number itself; only with a text the second one counts.
HRESULT ElementCollection::item(VARIANT name, VARIANT index, IDispatch** element) {
  if (!element) return E_POINTER;
  *element = nullptr;
  const bool isText = name.vt == VT_BSTR;
  CComVariant number;
  const VARIANT& place = isText ? index : name;
  // An omitted or unconvertible index counts as 0, the first match.
  int at = place.vt != VT_EMPTY && SUCCEEDED(number.ChangeType(VT_I4, &place)) ? number.lVal : 0;
  if (isText) {
    const QString wanted = textOf(name.bstrVal);
    int left = at;
    for (at = 0; at < list_->elements.size(); ++at) {
      const QJsonValue each = list_->elements[at];
      // left falls only at a match. With the names a, b, a, item("a", 1) passes index 0, which
      // takes left from 1 to 0, and stops at index 2. Without enough matches the loop ends at the
      // size.
      if ((each["id"].toString() == wanted || each["name"].toString() == wanted) && left-- == 0)
        break;
    }
  }
  // An element that isn't there is no error: the caller gets S_OK and null.
  if (at < 0 || at >= list_->elements.size()) return S_OK;
  CComPtr<IHTMLElement> found = new Element(list_, at);
  *element = found.Detach();
  return S_OK;
}

}  // namespace platform::html
