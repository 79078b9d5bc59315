/*
 * Hands the script's answers to callers as HTML and turns their VARIANT arguments into JSON for
 * it.
 */
#include "platform/html/document/document_place.h"

namespace platform::html {

HRESULT DocumentPlace::html(BSTR* target, const QString& function,
                            const QJsonArray& arguments) const {
  if (!target) return E_POINTER;
  *target = nullptr;
  const auto answer = call(function, arguments);
  if (!answer) return E_FAIL;
  *target = bstrOf(answer->toString());
  return S_OK;
}

// One level of reference is followed. Booleans stay booleans and other convertible values become
// text, so the number 5 arrives as "5"; empty, null and error values become JSON null.
QJsonValue jsonOf(const VARIANT& given) {
  const VARIANT& value = given.vt == (VT_BYREF | VT_VARIANT) ? *given.pvarVal : given;
  if (value.vt == VT_BOOL) return value.boolVal != VARIANT_FALSE;
  if (value.vt == VT_EMPTY || value.vt == VT_NULL || value.vt == VT_ERROR) return QJsonValue();
  CComVariant text;
  return SUCCEEDED(text.ChangeType(VT_BSTR, &value)) ? QJsonValue(textOf(text.bstrVal))
                                                     : QJsonValue();
}

}  // namespace platform::html
