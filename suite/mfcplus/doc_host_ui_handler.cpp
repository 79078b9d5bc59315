/*
 * Answers an HTML control's questions about its surroundings, mostly with E_NOTIMPL, which leaves
 * the control to its own behaviour. The object counts its references and deletes itself with the
 * last one.
 */
#include "suite/mfcplus/doc_host_ui_handler.h"

#include "platform/kernel/kernel.h"

HRESULT CDocHostUIHandler::QueryInterface(REFIID, void** object) {
  if (object) *object = nullptr;
  return E_FAIL;
}

ULONG CDocHostUIHandler::AddRef() {
  return static_cast<ULONG>(InterlockedIncrement(&m_nReferences));
}

// The count starts at 0, so the first AddRef makes it 1 and the matching Release deletes the
// object. The result comes from the local copy, because the member is gone by then.
ULONG CDocHostUIHandler::Release() {
  const LONG left = InterlockedDecrement(&m_nReferences);
  if (left == 0) delete this;
  return static_cast<ULONG>(left);
}

// S_OK tells the control that the host has dealt with the menu, so it doesn't show its own.
HRESULT CDocHostUIHandler::ShowContextMenu(DWORD, POINT*, IUnknown*, IDispatch*) { return S_OK; }

HRESULT CDocHostUIHandler::GetHostInfo(DOCHOSTUIINFO* info) {
  if (!info) return E_POINTER;
  *info = {sizeof *info, 0, 0};
  return S_OK;
}

// Clears the result even though it fails, so that a caller doesn't go on with a stray pointer.
HRESULT CDocHostUIHandler::GetExternal(IDispatch** object) {
  if (object) *object = nullptr;
  return E_NOTIMPL;
}

HRESULT CDocHostUIHandler::ShowUI(DWORD, IOleInPlaceActiveObject*, IOleCommandTarget*,
                                  IOleInPlaceFrame*, IOleInPlaceUIWindow*) {
  return E_NOTIMPL;
}
HRESULT CDocHostUIHandler::HideUI() { return E_NOTIMPL; }
HRESULT CDocHostUIHandler::UpdateUI() { return E_NOTIMPL; }
HRESULT CDocHostUIHandler::EnableModeless(BOOL) { return E_NOTIMPL; }
HRESULT CDocHostUIHandler::OnDocWindowActivate(BOOL) { return E_NOTIMPL; }
HRESULT CDocHostUIHandler::OnFrameWindowActivate(BOOL) { return E_NOTIMPL; }
HRESULT CDocHostUIHandler::ResizeBorder(LPCRECT, IOleInPlaceUIWindow*, BOOL) { return E_NOTIMPL; }
HRESULT CDocHostUIHandler::TranslateAccelerator(MSG*, const GUID*, DWORD) { return E_NOTIMPL; }
HRESULT CDocHostUIHandler::GetOptionKeyPath(LPOLESTR*, DWORD) { return E_NOTIMPL; }
HRESULT CDocHostUIHandler::GetDropTarget(IDropTarget*, IDropTarget**) { return E_NOTIMPL; }
HRESULT CDocHostUIHandler::TranslateUrl(DWORD, OLECHAR*, OLECHAR**) { return E_NOTIMPL; }
HRESULT CDocHostUIHandler::FilterDataObject(IDataObject*, IDataObject**) { return E_NOTIMPL; }
