// The names of files that the person is warned of before one that came by mail is opened or saved.
#pragma once

#include "platform/windows/framework/framework.h"

class CAttachmentFilterList {
 public:
  // Null: that of the default profile. A list that can't be read warns of nothing.
  explicit CAttachmentFilterList(const char* path = nullptr);

  bool Matches(const char* fileName) const;

 private:
  void AddLine(CString line);

  CStringArray m_names;
  CStringArray m_extensions;
  CStringArray m_prefixes;
};

// False: the person was warned and doesn't want it.
bool ConfirmOpenAttachment(const char* fileName, CWnd* parent);
