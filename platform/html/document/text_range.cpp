/*
 * Turns the range numbers that the page's script answers with into COM objects, and holds the
 * range calls that need more than one forwarded line.
 */
#include "platform/html/document/text_range.h"

#include "platform/html/document/elements.h"

namespace platform::html {

// The caller owns the one reference handed out. Without an answer the pointer stays null.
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

HRESULT TextRange::setEndPoint(BSTR how, IHTMLTxtRange* other) {
  // Only this class has a number to send, so a null or foreign range ends as E_INVALIDARG.
  const auto* const range = dynamic_cast<TextRange*>(other);
  return range ? place_.run("rangeSet", {number_, textOf(how), range->number_}) : E_INVALIDARG;
}
HRESULT TextRange::getBoundingClientRect(RECT* area) {
  if (!area) return E_POINTER;
  const auto answer = place_.call("rangeArea", {number_});
  if (!answer) return E_FAIL;
  // Sides come in RECT's order: left, top, right, bottom.
  const QJsonArray sides = answer->toArray();
  *area = {qRound(sides[0].toDouble()), qRound(sides[1].toDouble()), qRound(sides[2].toDouble()),
           qRound(sides[3].toDouble())};
  return S_OK;
}

}  // namespace platform::html
