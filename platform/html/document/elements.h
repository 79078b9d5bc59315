// Elements of a page, and lists of them as the page's script keeps them for the program.
#pragma once

#include "platform/html/document/document_place.h"

namespace platform::html {

// The script forgets the list when its last element is gone.
class ElementList {
 public:
  // From an answer of the script; null: no elements.
  static std::shared_ptr<ElementList> from(const DocumentPlace& place, const QJsonValue& answer);
  ElementList(const DocumentPlace& at, int given, QJsonArray described)
      : place(at), number(given), elements(std::move(described)) {}
  ~ElementList() {
    if (number) place.send("forget", {number});
  }
  ElementList(const ElementList&) = delete;
  ElementList& operator=(const ElementList&) = delete;

  const DocumentPlace place;
  const int number;  // 0: the page can't be asked for more
  const QJsonArray elements;
};

class Element
    : public CComObjectRoot<IHTMLElement, IHTMLElement2, IHTMLBodyElement, IHTMLAnchorElement,
                            IHTMLAreaElement, IHTMLImgElement, IHTMLInputImage> {
 public:
  Element(std::shared_ptr<ElementList> list, int index)
      : list_(std::move(list)), index_(index), about_(list_->elements[index].toObject()) {}

  // Only what fits the element's kind.
  HRESULT QueryInterface(REFIID iid, void** object) override;
  using IUnknown::QueryInterface;

  HRESULT get_tagName(BSTR* name) override { return known(name, "tag"); }
  HRESULT get_innerText(BSTR* text) override;
  HRESULT get_outerHTML(BSTR* html) override;

  HRESULT get_scrollTop(LONG* position) override;
  HRESULT get_clientHeight(LONG* height) override;
  HRESULT doScroll(VARIANT part) override;

  HRESULT createTextRange(IHTMLTxtRange** range) override;

  HRESULT get_href(BSTR* address) override { return known(address, "address"); }
  HRESULT get_target(BSTR* target) override { return known(target, "target"); }
  HRESULT get_src(BSTR* address) override { return known(address, "address"); }
  HRESULT put_src(BSTR address) override;

 private:
  HRESULT known(BSTR* target, const char* key) const;
  HRESULT run(const QString& function, const QJsonArray& more = {}) const;
  QJsonArray withSelf(const QJsonArray& more) const;
  const DocumentPlace& place() const { return list_->place; }

  const std::shared_ptr<ElementList> list_;
  const int index_;
  QJsonObject about_;
};

class ElementCollection : public CComObjectRoot<IHTMLElementCollection> {
 public:
  explicit ElementCollection(std::shared_ptr<ElementList> list) : list_(std::move(list)) {}
  HRESULT get_length(LONG* length) override;
  HRESULT item(VARIANT name, VARIANT index, IDispatch** element) override;

 private:
  const std::shared_ptr<ElementList> list_;
};

// The single element of an answer; S_OK and null: there is none.
HRESULT giveElement(const DocumentPlace& place, const std::optional<QJsonValue>& answer,
                    IHTMLElement** element);

}  // namespace platform::html
