// A view shows a document and takes what the person does to it. It is a child of a frame, goes with
// its window, and tells its document when it does.
#pragma once

#include "platform/windows/framework/documents/printing.h"
#include "platform/windows/framework/frames/frame.h"

class CView : public CWnd {
  DECLARE_DYNAMIC(CView)
 public:
  CDocument* GetDocument() const { return m_pDocument; }

  // The first update after the document was opened, and every later one.
  virtual void OnInitialUpdate() { OnUpdate(nullptr, 0, nullptr); }
  virtual void OnUpdate(CView* sender, LPARAM hint, CObject* hintObject);
  virtual void OnDraw(CDC* context) = 0;
  virtual void OnPrepareDC(CDC* context, CPrintInfo* info = nullptr);
  virtual void OnActivateView(BOOL activate, CView* activated, CView* deactivated);
  virtual void OnActivateFrame(UINT state, CFrameWnd* frame);
  virtual BOOL OnScroll(UINT code, UINT position, BOOL doScroll = TRUE);
  virtual BOOL OnScrollBy(CSize by, BOOL doScroll = TRUE);

  // --- Printing, in the order of the calls
  virtual BOOL OnPreparePrinting(CPrintInfo*) { return TRUE; }  // ends in DoPreparePrinting
  BOOL DoPreparePrinting(CPrintInfo* info);                     // asks for printer and pages
  virtual void OnBeginPrinting(CDC*, CPrintInfo*) {}
  virtual void OnPrint(CDC* context, CPrintInfo* info);  // one page
  virtual void OnEndPrinting(CDC*, CPrintInfo*) {}
  afx_msg void OnFilePrint();  // for the message maps of views that print

  BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) override;
  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  void CalcWindowRect(LPRECT client, UINT adjust = adjustBorder) override;
  void PostNcDestroy() override { delete this; }

 protected:
  friend class CDocument;
  friend class CFrameWnd;
  CView() = default;
  ~CView() override;  // leaves the document

  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  void OnPaint() override;
  int OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) override;
  LRESULT OnInitialUpdateMessage(WPARAM, LPARAM);
  afx_msg void OnUpdateSplitCmd(CCmdUI* item);
  afx_msg BOOL OnSplitCmd(UINT id);
  afx_msg void OnUpdateNextPaneMenu(CCmdUI* item);
  afx_msg BOOL OnNextPaneCmd(UINT id);
  DECLARE_MESSAGE_MAP()

  CDocument* m_pDocument = nullptr;
};
