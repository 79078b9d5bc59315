// A template joins the classes of a document, its frame and its view with the resources of one
// number, and opens documents of that kind. The application owns its templates.
#pragma once

#include "platform/windows/framework/documents/document_manager.h"
#include "platform/windows/framework/frames/frame.h"

class CDocTemplate;

// What a new frame and its windows are to be made for.
struct CCreateContext {
  CRuntimeClass* m_pNewViewClass = nullptr;
  CDocument* m_pCurrentDoc = nullptr;
  CDocTemplate* m_pNewDocTemplate = nullptr;
  CView* m_pLastView = nullptr;
  CFrameWnd* m_pCurrentFrame = nullptr;
};

class CDocTemplate : public CCmdTarget {
  DECLARE_DYNAMIC(CDocTemplate)
 public:
  // The parts of the string with the template's number, between line feeds.
  enum DocStringIndex {
    windowTitle,
    docName,
    fileNewName,
    filterName,
    filterExt,
    regFileTypeId,
    regFileTypeName,
  };
  virtual BOOL GetDocString(CString& part, DocStringIndex index) const;

  // Begins with none and gives them in the order of their opening.
  virtual POSITION GetFirstDocPosition() const = 0;
  virtual CDocument* GetNextDoc(POSITION& position) const = 0;
  virtual void AddDocument(CDocument* document);
  virtual void RemoveDocument(CDocument* document);
  virtual void LoadTemplate() {}

  virtual CDocument* CreateNewDocument();
  virtual CFrameWnd* CreateNewFrame(CDocument* document, CFrameWnd* other);
  virtual void InitialUpdateFrame(CFrameWnd* frame, CDocument* document, BOOL makeVisible = TRUE);
  // Null as path makes a new document.
  virtual CDocument* OpenDocumentFile(LPCSTR path, BOOL makeVisible = TRUE) = 0;
  virtual BOOL SaveAllModified();
  virtual void CloseAllDocuments(BOOL endSession);
  virtual void SetDefaultTitle(CDocument* document) = 0;
  enum Confidence {
    noAttempt,
    maybeAttemptForeign,
    maybeAttemptNative,
    yesAttemptForeign,
    yesAttemptNative,
    yesAlreadyOpen,
  };
  virtual Confidence MatchDocType(LPCSTR path, CDocument*& openDocument);

  UINT m_nIDResource;
  BOOL m_bAutoDelete = TRUE;  // false for one that the program holds in a variable

 protected:
  CDocTemplate(UINT id, CRuntimeClass* document, CRuntimeClass* frame, CRuntimeClass* view)
      : m_nIDResource(id), m_pDocClass(document), m_pFrameClass(frame), m_pViewClass(view) {}
  // Fills a new document from the file; on failure it tells why and the document is not open.
  BOOL Fill(CDocument* document, LPCSTR path);

  CRuntimeClass* m_pDocClass;
  CRuntimeClass* m_pFrameClass;
  CRuntimeClass* m_pViewClass;
  mutable CString m_strDocStrings;
};

// One document at a time, in the program's main window.
class CSingleDocTemplate : public CDocTemplate {
  DECLARE_DYNAMIC(CSingleDocTemplate)
 public:
  CSingleDocTemplate(UINT id, CRuntimeClass* document, CRuntimeClass* frame, CRuntimeClass* view)
      : CDocTemplate(id, document, frame, view) {}
  ~CSingleDocTemplate() override;
  POSITION GetFirstDocPosition() const override;
  CDocument* GetNextDoc(POSITION& position) const override;
  void AddDocument(CDocument* document) override;
  void RemoveDocument(CDocument* document) override;
  CDocument* OpenDocumentFile(LPCSTR path, BOOL makeVisible = TRUE) override;
  void SetDefaultTitle(CDocument* document) override;

 protected:
  CDocument* m_pOnlyDoc = nullptr;
};

// Any number of documents, each in frames of its own.
class CMultiDocTemplate : public CDocTemplate {
  DECLARE_DYNAMIC(CMultiDocTemplate)
 public:
  CMultiDocTemplate(UINT id, CRuntimeClass* document, CRuntimeClass* frame, CRuntimeClass* view);
  ~CMultiDocTemplate() override;
  void LoadTemplate() override;
  POSITION GetFirstDocPosition() const override { return m_docList.GetHeadPosition(); }
  CDocument* GetNextDoc(POSITION& position) const override;
  void AddDocument(CDocument* document) override;
  void RemoveDocument(CDocument* document) override;
  CDocument* OpenDocumentFile(LPCSTR path, BOOL makeVisible = TRUE) override;
  void SetDefaultTitle(CDocument* document) override;

  HMENU m_hMenuShared;  // for all its frames
  HACCEL m_hAccelTable;

 protected:
  CPtrList m_docList;
  UINT m_nUntitledCount = 0;
};
