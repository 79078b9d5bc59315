// The files of one folder as a list.
#pragma once

#include "platform/windows/framework/framework.h"

class EXPORTED CFileListCtrl : public CListCtrl {
  DECLARE_DYNAMIC(CFileListCtrl)

 public:
  enum ShowFieldType { showName = 1 };

  CFileListCtrl() = default;

  virtual void Initialize(ShowFieldType type);
  // Shows the files of the folder that match the pattern, such as "*.url".
  virtual void Scan(const char* folder, const char* pattern, BOOL showExtension);
  virtual void ScanDirectory();  // the same ones again
  // The small pictures: 2 is a file.
  virtual void RetrieveImageList();

  CString GetCurrentDir() { return m_strFolder; }

 protected:
  CImageList m_ImageList;
  CString m_strFolder;
  CString m_strPattern;
  BOOL m_bShowExtension = TRUE;

 private:
  void MakeRoomForScrollBar();
};
