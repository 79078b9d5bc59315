// The shell's tool bar: the components' buttons, and behind them the shell's own.
#pragma once

#include <array>

#include "suite/browser/component.h"
#include "suite/skinframe/frames/custom_bars.h"

class CDocumentComponents;

class CMainToolBar : public CCustomToolBar {
 public:
  // False: the bar can't be made.
  bool Create(CFrameWnd* frame, const CDocumentComponents& components, BOOL hasChat);
  // The size of the buttons and whether they have texts.
  void SetLook(BOOL small, BOOL textLabels);
  // FALSE: there is no such button.
  BOOL ShowButton(UINT command, BOOL show);

 private:
  // The six strips: hot, normal and disabled buttons, first the large ones.
  static constexpr std::size_t stripCount = 6;
  using Strips = std::array<HBITMAP, stripCount>;
  struct Source {
    Strips strips;
    CSize large;
    CSize small;
    std::vector<shell::ToolBarButton> buttons;
  };

  void AddComponents(const CDocumentComponents& components);
  void AddOwnButtons(BOOL hasChat);
  void Add(const Source& source);

  std::array<CImageList, stripCount> m_images;
  std::vector<shell::ToolBarButton> m_buttons;  // each has the image of its own place
};
