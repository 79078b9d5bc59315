#include "platform/html/document/text_range.h"

#include "platform/html/document/elements.h"

namespace platform::html {

HRESULT giveRange(const DocumentPlace& place, const std::optional<QJsonValue>& answer,
                  IHTMLTxtRange** range) {
  if (!range) return E_POINTER;
  *range = nullptr;
  if (!answer) return E_FAIL;
  *range = CComPtr<IHTMLTxtRange>(new TextRange(place, answer->toInt())).Detach();
  return S_OK;
}

HRESULT TextRange::duplicate(IHTMLTxtRange** copy) {
  return giveRange(place_, place_.call("rangeCopy", {number_}), copy);
}

HRESULT TextRange::move(BSTR unit, LONG count, LONG* moved) {
  LONG ignored;
  const HRESULT done = place_.run("rangeCollapse", {number_, count < 0});
  if (FAILED(done)) return done;
  const HRESULT went = count < 0 ? moveStart(unit, count, moved ? moved : &ignored)
                                 : moveEnd(unit, count, moved ? moved : &ignored);
  return FAILED(went) ? went : place_.run("rangeCollapse", {number_, count < 0});
}

HRESULT TextRange::setEndPoint(BSTR how, IHTMLTxtRange* other) {
  const auto* const range = dynamic_cast<TextRange*>(other);
  return range ? place_.run("rangeSet", {number_, textOf(how), range->number_}) : E_INVALIDARG;
}
HRESULT TextRange::compareEndPoints(BSTR how, IHTMLTxtRange* other, LONG* order) {
  const auto* const range = dynamic_cast<TextRange*>(other);
  return range ? place_.number(order, "rangeCompare", {number_, textOf(how), range->number_})
               : E_INVALIDARG;
}

HRESULT TextRange::parentElement(IHTMLElement** element) {
  return giveElement(place_, place_.call("rangeParent", {number_}), element);
}

HRESULT TextRange::getBoundingClientRect(RECT* area) {
  if (!area) return E_POINTER;
  const auto answer = place_.call("rangeArea", {number_});
  if (!answer) return E_FAIL;
  const QJsonArray sides = answer->toArray();
  *area = {qRound(sides[0].toDouble()), qRound(sides[1].toDouble()), qRound(sides[2].toDouble()),
           qRound(sides[3].toDouble())};
  return S_OK;
}

HRESULT TextRange::execCommand(BSTR command, VARIANT_BOOL, VARIANT value, VARIANT_BOOL* done) {
  VARIANT_BOOL ignored;
  return place_.truth(done ? done : &ignored, "rangeRun",
                      {number_, textOf(command), jsonOf(value)});
}

}  // namespace platform::html
