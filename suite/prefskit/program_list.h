// The list of installed programs that a user chooses from.
#pragma once

#include "platform/windows/framework/framework.h"

// Fills a combo box with the names and icons of programs. The page that has the box owns it.
class CProgramList {
 public:
  void Attach(CWnd& box);
  // Only a program that is installed, and whose icon can be shown.
  void Add(const char* name, const CString& program);
  void AddAlways(const char* name, const CString& program = {});

  void Select(const CString& name);  // the first one when it isn't listed
  CString GetSelected() const;

 private:
  void Insert(const char* name, HICON icon);

  CComboBoxEx m_box;
  CImageList m_icons;
};

// Asks for a file, beginning with the one in the field, and puts it there. The filter is a string
// with "%" between its parts. False: the user has chosen none.
bool browseForFile(CWnd& page, int fieldId, UINT filterId, const char* extension);

// Begins where the host has its programs when the field is empty.
bool browseForProgram(CWnd& page, int fieldId, UINT filterId);
// Whether the field names a program that is there. One of the host may be called as people know it,
// "/usr/bin/evolution"; the field then gets the path that it has here.
bool namesProgram(CWnd& page, int fieldId);
