// The tool bar above a message that is written as a page. Its buttons are commands of the view; the
// lists of fonts and sizes it serves itself.
#pragma once

#include "suite/skinframe/skinframe.h"

class CHtmlBodyEditor;

class CFormatBar : public CCustomToolBar {
 public:
  static constexpr UINT id = 7012;

  explicit CFormatBar(CHtmlBodyEditor& editor) : m_editor(editor) {}

  bool Create(CWnd* parent);
  int LayOut(int width);  // in as many rows as it takes; gives their height
  // The font and size where the caret is.
  void ShowFont();

 protected:
  void OnFontSelected();
  void OnSizeSelected();
  DECLARE_MESSAGE_MAP()

 private:
  bool CreateList(CComboBox& list, UINT command, int width);

  CHtmlBodyEditor& m_editor;
  CFont m_font;
  CComboBox m_fonts;
  CComboBox m_sizes;
};
