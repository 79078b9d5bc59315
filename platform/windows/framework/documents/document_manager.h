// Keeps the document templates of the application. CWinApp passes on what concerns documents.
#pragma once

#include "platform/classlib/collections.h"
#include "platform/classlib/object.h"
#include "platform/classlib/position.h"

// Only pointers to these are used here, so declarations are enough and the larger headers stay
// out.
class CDocTemplate;
class CDocument;

// An ordered list of templates; the order decides ties when a file is opened and the sequence of
// kinds offered to the user.
class CDocManager : public CObject {
  DECLARE_DYNAMIC(CDocManager)
 public:
  CDocManager();
  ~CDocManager() override;

  virtual void AddDocTemplate(CDocTemplate* documentTemplate);  // takes it over
  virtual POSITION GetFirstDocTemplatePosition() const;
  // Moves the position on; it becomes null after the last template.
  virtual CDocTemplate* GetNextDocTemplate(POSITION& position) const;
  virtual BOOL SaveAllModified();
  virtual void CloseAllDocuments(BOOL endSession);
  virtual int GetOpenDocumentCount();
  virtual BOOL DoPromptFileName(CString& fileName, UINT titleId, DWORD flags, BOOL openDialog,
                                CDocTemplate* documentTemplate);
  virtual CDocument* OpenDocumentFile(LPCSTR fileName);
  virtual void OnFileNew();
  virtual void OnFileOpen();
  virtual BOOL OnDDECommand(LPSTR command);

 protected:
  // Holds untyped pointers, so only CDocTemplate objects may be added, or the casts on the way out
  // go wrong.
  CPtrList m_templateList;
};
