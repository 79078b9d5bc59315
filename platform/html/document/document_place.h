// Which page an object of the documents' interfaces is about, and how it reaches it.
#pragma once

#include <QJsonObject>

#include "platform/com/module.h"
#include "platform/html/control/text.h"
#include "platform/html/document/document.h"

namespace platform::html {

// Ties an object to the page shown when its place was made. Copies keep that page's number, so an
// object made later from an old place doesn't move on to the new page.
class DocumentPlace {
 public:
  // The owner must not be null. owner_ has to stay declared before page_, since members are
  // initialized in that order and page_ asks it.
  DocumentPlace(std::shared_ptr<DocumentOwner> owner, int frame)
      : owner_(std::move(owner)), page_(owner_->shownPage()), frame_(frame) {}

  DocumentOwner& owner() const { return *owner_; }
  int frame() const { return frame_; }
  bool isShown() const { return owner_->shownPage() == page_; }

  // No value means either that another page is shown or that the control got no answer; callers
  // can't tell which.
  std::optional<QJsonValue> call(const QString& function, const QJsonArray& arguments = {}) const {
    return isShown() ? owner_->call(frame_, function, arguments) : std::nullopt;
  }
  // S_OK says only that an answer came; its value is dropped.
  HRESULT run(const QString& function, const QJsonArray& arguments = {}) const {
    return call(function, arguments) ? S_OK : E_FAIL;
  }
  // Once another page is shown this does nothing, and the caller isn't told.
  void send(const QString& function, const QJsonArray& arguments) const {
    if (isShown()) owner_->send(frame_, function, arguments);
  }

  // The target is cleared first, so a failure leaves null. An answer that isn't a string gives an
  // empty text.
  HRESULT text(BSTR* target, const QString& function, const QJsonArray& arguments = {}) const {
    if (!target) return E_POINTER;
    *target = nullptr;
    const auto answer = call(function, arguments);
    if (!answer) return E_FAIL;
    *target = bstrOf(answer->toString());
    return S_OK;
  }
  // What the program's code page lacks is written as HTML can say it.
  HRESULT html(BSTR* target, const QString& function, const QJsonArray& arguments = {}) const;
  // Rounds to the nearest whole number, 12.6 to 13. Without an answer the target is 0.
  HRESULT number(LONG* target, const QString& function, const QJsonArray& arguments = {}) const {
    if (!target) return E_POINTER;
    const auto answer = call(function, arguments);
    *target = answer ? qRound(answer->toDouble()) : 0;
    return answer ? S_OK : E_FAIL;
  }
  HRESULT truth(VARIANT_BOOL* target, const QString& function,
                const QJsonArray& arguments = {}) const {
    if (!target) return E_POINTER;
    const auto answer = call(function, arguments);
    *target = answer && answer->toBool() ? VARIANT_TRUE : VARIANT_FALSE;
    return answer ? S_OK : E_FAIL;
  }

 private:
  std::shared_ptr<DocumentOwner> owner_;
  int page_;
  int frame_;
};

QJsonValue jsonOf(const VARIANT& value);

}  // namespace platform::html
