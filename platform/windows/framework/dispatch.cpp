/*
 * Calls automation objects and turns their failures into exceptions. invoke puts the arguments in
 * the order that IDispatch expects and makes the call; deliver then converts the answer to the C++
 * type that the caller named. On failure, fail throws a COleDispatchException with the object's
 * own description, or a COleException when there is just an error code. COleDispatchDriver creates
 * the objects to be called.
 */
#include "platform/windows/framework/dispatch.h"

#include "platform/com/guid.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/errors.h"

IMPLEMENT_DYNAMIC(COleException, CException)
IMPLEMENT_DYNAMIC(COleDispatchException, CException)

namespace {

bool deliver(const CString& message, LPSTR text, UINT size, UINT* helpContext) {
  // Cleared even when there is no buffer for the text and the answer is false.
  if (helpContext) *helpContext = 0;
  if (!text || !size) return false;
  platform::copyToBuffer(message.view(), text, size);
  return true;
}

CString describe(SCODE code) {
  CString text;
  // E_FAIL, for example, reads as 0x80004005.
  text.Format("The operation failed (error 0x%08lX).", static_cast<DWORD>(code));
  return text;
}

}  // namespace

BOOL COleException::GetErrorMessage(LPSTR text, UINT size, UINT* helpContext) {
  return deliver(describe(m_sc), text, size, helpContext);
}
BOOL COleDispatchException::GetErrorMessage(LPSTR text, UINT size, UINT* helpContext) {
  // An object may fail without describing why; the text is then made from the code.
  return deliver(m_strDescription.IsEmpty() ? describe(m_scError) : m_strDescription, text, size,
                 helpContext);
}

void AfxThrowOleException(SCODE code) {
  auto* const exception = new COleException;
  exception->m_sc = code;
  // Thrown as a pointer, so handlers must catch COleException*.
  throw exception;
}

namespace platform {
namespace {

[[noreturn]] void fail(HRESULT error, EXCEPINFO& info) {
  if (error != DISP_E_EXCEPTION) AfxThrowOleException(error);
  // An object may put off filling in the details until asked, so this comes before they are read.
  if (info.pfnDeferredFillIn) info.pfnDeferredFillIn(&info);
  auto* const exception = new COleDispatchException;
  exception->m_wCode = info.wCode;
  exception->m_scError = info.scode;
  exception->m_strDescription = CString(bstrText(info.bstrDescription));
  exception->m_strSource = CString(bstrText(info.bstrSource));
  // The caller of Invoke owns these texts. They are freed once the exception has its copies.
  SysFreeString(info.bstrDescription);
  SysFreeString(info.bstrSource);
  SysFreeString(info.bstrHelpFile);
  throw exception;
}

void deliver(CComVariant& answer, VARTYPE type, void* result) {
  if (type == VT_VARIANT) {
    *static_cast<VARIANT*>(result) = answer;
    // The caller now owns the content; otherwise the destructor of answer would free it too.
    answer.vt = VT_EMPTY;  // handed over
    return;
  }
  if (answer.vt != type) {
    const HRESULT error = answer.ChangeType(type);
    if (FAILED(error)) AfxThrowOleException(error);
  }
  switch (type) {
    // VARIANT_TRUE is -1, while a BOOL is 1.
    case VT_BOOL:
      *static_cast<BOOL*>(result) = answer.boolVal != VARIANT_FALSE;
      break;
    case VT_BSTR:
      *static_cast<CString*>(result) = CString(bstrText(answer.bstrVal));
      break;
    case VT_DISPATCH:
    case VT_UNKNOWN:
      *static_cast<IUnknown**>(result) = answer.punkVal;
      // The reference passes to the caller, who must release it.
      answer.vt = VT_EMPTY;
      break;
    case VT_I2:
    case VT_UI2:
      *static_cast<SHORT*>(result) = answer.iVal;
      break;
    case VT_UI1:
      *static_cast<BYTE*>(result) = answer.bVal;
      break;
    case VT_R4:
      *static_cast<float*>(result) = answer.fltVal;
      break;
    case VT_R8:
    case VT_DATE:
      *static_cast<double*>(result) = answer.dblVal;
      break;
    // Reads the value as a LONG, as for VT_I4.
    default:
      *static_cast<LONG*>(result) = answer.lVal;
      break;
  }
}

}  // namespace

void invoke(IDispatch* object, DISPID id, WORD flags, VARTYPE type, void* result,
            std::span<CComVariant> arguments) {
  if (!object) AfxThrowOleException(E_POINTER);
  std::vector<VARIANT> last;  // the last argument first; they stay their owner's
  // For three arguments this pushes 2, 1, 0. The copies are plain VARIANTs, which free nothing.
  for (std::size_t i = arguments.size(); i-- > 0;) last.push_back(arguments[i]);
  DISPID put = DISPID_PROPERTYPUT;
  DISPPARAMS given{last.data(), nullptr, static_cast<UINT>(last.size()), 0};
  // Automation wants the new value of a property passed as an argument named DISPID_PROPERTYPUT.
  if (flags & (DISPATCH_PROPERTYPUT | DISPATCH_PROPERTYPUTREF)) {
    given.rgdispidNamedArgs = &put;
    given.cNamedArgs = 1;
  }
  CComVariant answer;
  EXCEPINFO info{};
  UINT wrong = 0;
  const HRESULT error = object->Invoke(id, IID{}, 0, flags, &given,
                                       type == VT_EMPTY ? nullptr : &answer, &info, &wrong);
  if (FAILED(error)) fail(error, info);
  if (type != VT_EMPTY && result) deliver(answer, type, result);
}

}  // namespace platform

BOOL COleDispatchDriver::CreateDispatch(REFCLSID classId) {
  // Comes first because it still needs the old m_bAutoRelease to decide whether the old object is
  // released.
  ReleaseDispatch();
  m_bAutoRelease = TRUE;
  return SUCCEEDED(CoCreateInstance(classId, CLSCTX_ALL, &m_lpDispatch));
}
BOOL COleDispatchDriver::CreateDispatch(LPCSTR programId) {
  CLSID classId;
  const CComBSTR name(programId);
  // An unknown program name leaves the present object in place.
  return SUCCEEDED(CLSIDFromProgID(name, &classId)) && CreateDispatch(classId);
}
