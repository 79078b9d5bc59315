// What is known of one file.
#pragma once

#include "suite/sitedrop/items/file_data.h"
#include "suite/skinframe/skinframe.h"

// Describes one file or folder to the user, working from a copy of its data that doesn't change
// while the page exists.
class CFilePropertiesPage : public CEDialog {
 public:
  CFilePropertiesPage(const CFileData& file, BOOL generic, CWnd* owner);
  ~CFilePropertiesPage() override;

 protected:
  BOOL OnInitDialog() override;

 private:
  const CFileData m_file;
  const BOOL m_bGeneric;
  HICON m_hIcon;
};
