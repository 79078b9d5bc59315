// A stretch of a page's text, kept by the page's script.
#pragma once

#include "platform/html/document/document_place.h"

namespace platform::html {

// The object holds neither text nor position, only the number under which the script knows the
// range, and every method sends it along. Both members are const, so duplicate() has to make a new
// object.
class TextRange : public CComObjectRoot<IHTMLTxtRange> {
 public:
  TextRange(const DocumentPlace& place, int number) : place_(place), number_(number) {}
  // The script is told to forget the number here, so no two objects may share one: the first to
  // die would take the range from the other.
  ~TextRange() override { place_.send("rangeForget", {number_}); }

  HRESULT get_text(BSTR* text) override { return place_.text(text, "rangeText", {number_}); }
  HRESULT put_text(BSTR text) override {
    return place_.run("rangeSetText", {number_, textOf(text)});
  }
  HRESULT get_htmlText(BSTR* html) override { return place_.html(html, "rangeHtml", {number_}); }
  HRESULT duplicate(IHTMLTxtRange** copy) override;
  HRESULT collapse(VARIANT_BOOL toStart) override {
    // VARIANT_TRUE is -1, so everything but 0 counts as true.
    return place_.run("rangeCollapse", {number_, toStart != VARIANT_FALSE});
  }
  // The unit isn't passed on; the script gets the count alone.
  HRESULT moveStart(BSTR, LONG count, LONG* moved) override {
    return place_.number(moved, "rangeMoveStart", {number_, count});
  }
  HRESULT move(BSTR, LONG count, LONG* moved) override {
    return place_.number(moved, "rangeMove", {number_, count});
  }
  HRESULT setEndPoint(BSTR how, IHTMLTxtRange* other) override;
  HRESULT select() override { return place_.run("rangeSelect", {number_}); }
  // The flag isn't passed on either.
  HRESULT scrollIntoView(VARIANT_BOOL) override { return place_.run("rangeReveal", {number_}); }
  HRESULT pasteHTML(BSTR html) override {
    return place_.run("rangePaste", {number_, textOf(html)});
  }
  HRESULT findText(BSTR text, LONG count, LONG flags, VARIANT_BOOL* found) override {
    return place_.truth(found, "rangeFind", {number_, textOf(text), count, flags});
  }
  HRESULT getBoundingClientRect(RECT* area) override;

 private:
  // Held by value, so that the range doesn't depend on the life of the caller's object.
  const DocumentPlace place_;
  const int number_;
};

// The range that the script has answered with.
HRESULT giveRange(const DocumentPlace& place, const std::optional<QJsonValue>& answer,
                  IHTMLTxtRange** range);

}  // namespace platform::html
