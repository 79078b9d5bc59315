// The suite's part in how an HTML control behaves.
#pragma once

#include "platform/html/document_host.h"
#include "platform/windows/framework/framework.h"

// Leaves everything to the control but its menu, of which there is none. Handlers of the message
// and browser views derive from it. Lives as long as it is referred to; nobody does at first.
class EXPORTED CDocHostUIHandler : public IDocHostUIHandler {
 public:
  explicit CDocHostUIHandler(CWnd* window) : m_pWnd(window) {}
  CDocHostUIHandler(const CDocHostUIHandler&) = delete;
  CDocHostUIHandler& operator=(const CDocHostUIHandler&) = delete;

  HRESULT QueryInterface(REFIID iid, void** object) override;  // always fails
  ULONG AddRef() override;
  ULONG Release() override;

  HRESULT ShowContextMenu(DWORD kind, POINT* at, IUnknown* commands, IDispatch* element) override;
  HRESULT GetHostInfo(DOCHOSTUIINFO* info) override;
  HRESULT ShowUI(DWORD kind, IOleInPlaceActiveObject* object, IOleCommandTarget* commands,
                 IOleInPlaceFrame* frame, IOleInPlaceUIWindow* window) override;
  HRESULT HideUI() override;
  HRESULT UpdateUI() override;
  HRESULT EnableModeless(BOOL enable) override;
  HRESULT OnDocWindowActivate(BOOL active) override;
  HRESULT OnFrameWindowActivate(BOOL active) override;
  HRESULT ResizeBorder(LPCRECT border, IOleInPlaceUIWindow* window, BOOL frame) override;
  HRESULT TranslateAccelerator(MSG* message, const GUID* group, DWORD command) override;
  HRESULT GetOptionKeyPath(LPOLESTR* key, DWORD reserved) override;
  HRESULT GetDropTarget(IDropTarget* own, IDropTarget** instead) override;
  HRESULT GetExternal(IDispatch** object) override;
  HRESULT TranslateUrl(DWORD reserved, OLECHAR* url, OLECHAR** instead) override;
  HRESULT FilterDataObject(IDataObject* own, IDataObject** instead) override;

 protected:
  ~CDocHostUIHandler() override = default;

  CWnd* m_pWnd;

 private:
  LONG m_nReferences = 0;
};
