// A document holds what a file holds, and knows its views; it closes with the last of them. Its
// template made it and says which frame and view belong to it.
#pragma once

#include "platform/windows/framework/documents/control_views.h"
#include "platform/windows/framework/documents/document_template.h"
#include "platform/windows/framework/documents/scroll_view.h"
#include "platform/windows/framework/documents/view.h"
#include "platform/windows/framework/frames/frame.h"

class CDocument : public CCmdTarget {
  DECLARE_DYNAMIC(CDocument)
 public:
  CDocument() = default;
  ~CDocument() override;  // leaves its template and its views

  const CString& GetTitle() const { return m_strTitle; }
  virtual void SetTitle(LPCSTR title);  // also in the frames
  const CString& GetPathName() const { return m_strPathName; }
  // The file's name becomes the title.
  virtual void SetPathName(LPCSTR path, BOOL addToRecentFiles = TRUE);
  CDocTemplate* GetDocTemplate() const { return m_pDocTemplate; }
  virtual BOOL IsModified() { return m_bModified; }
  virtual void SetModifiedFlag(BOOL modified = TRUE) { m_bModified = modified; }

  void AddView(CView* view);
  void RemoveView(CView* view);
  virtual POSITION GetFirstViewPosition() const { return m_viewList.GetHeadPosition(); }
  virtual CView* GetNextView(POSITION& position) const;
  // Tells all views but the sender that something changed.
  virtual void OnChangedViewList();  // without views it closes
  virtual void UpdateFrameCounts();

  virtual void DeleteContents() {}
  virtual BOOL OnNewDocument();
  virtual BOOL OnOpenDocument(LPCSTR path);
  virtual BOOL OnSaveDocument(LPCSTR path);
  virtual void OnCloseDocument();  // ends frames, views and itself
  virtual void ReportSaveLoadException(LPCSTR path, CException* exception, BOOL saving,
                                       UINT defaultPrompt);
  virtual CFile* GetFile(LPCSTR path, UINT mode, CFileException* error);
  virtual void ReleaseFile(CFile* file, BOOL abort);
  virtual BOOL CanCloseFrame(CFrameWnd* frame);  // asks only for its last frame
  virtual BOOL SaveModified();  // TRUE: it may be closed (saved, or nobody wants it)
  virtual void PreCloseFrame(CFrameWnd*) {}
  virtual BOOL DoSave(LPCSTR path, BOOL replace = TRUE);  // without a path it asks for one
  virtual BOOL DoFileSave();
  virtual void OnIdle() {}

  BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) override;

  BOOL m_bAutoDelete = TRUE;  // when its last view goes

 protected:
  friend class CDocTemplate;
  afx_msg void OnFileClose();
  afx_msg void OnFileSave();
  afx_msg void OnFileSaveAs();
  DECLARE_MESSAGE_MAP()

  CString m_strTitle;
  CString m_strPathName;
  CDocTemplate* m_pDocTemplate = nullptr;
  CPtrList m_viewList;
  BOOL m_bModified = FALSE;
  BOOL m_bEmbedded = FALSE;
};
