// A writing desk for the tests: an MDI program with letters and sketches. Each command of a letter
// is known to one of the places that hear of commands.
#pragma once

#include <gtest/gtest.h>

#include "platform/windows/manager/test.h"
#include "platform/windows/toolkit/toolkit.h"
#include "tests/support/idle.h"
#include "tests/support/pictures.h"

// The one log of all handlers, in the order they ran. It outlives a test, so clear it before the
// commands that are to be compared.
inline std::vector<std::string>& heard() {
  static std::vector<std::string> all;
  return all;
}

// The last of these is handled nowhere, so that a test has a command that stays grey.
inline constexpr UINT signCommand = 2001, sendCommand = 2002, stampCommand = 2003,
                      weighCommand = 2004, burnCommand = 2005, eatCommand = 2006;

class Letter : public CDocument {
  DECLARE_DYNCREATE(Letter)
 public:
  void Serialize(CArchive& archive) override {
    // The text lives in the edit control of the view, not in the document. So a letter needs a
    // view before it can be loaded or saved, and with several views the first one counts.
    static_cast<CEditView*>(m_viewList.GetHead())->Serialize(archive);
  }
  void OnSend() { heard().push_back("document"); }

 protected:
  DECLARE_MESSAGE_MAP()
};

class LetterView : public CEditView {
  DECLARE_DYNCREATE(LetterView)
 public:
  void OnSign() { heard().push_back("view"); }

 protected:
  DECLARE_MESSAGE_MAP()
};

// Without a message map of its own a sketch adds no handler, which tests use to show that commands
// end unheard.
class Sketch : public CDocument {
  DECLARE_DYNCREATE(Sketch)
};

class SketchView : public CScrollView {
  DECLARE_DYNCREATE(SketchView)
 public:
  void OnInitialUpdate() override {
    // The size has to be known before the base class does its first update. It equals the area
    // that OnDraw fills.
    SetScrollSizes(MM_TEXT, CSize(1000, 800));
    CScrollView::OnInitialUpdate();
  }
  void OnDraw(CDC* context) override {
    context->FillSolidRect(0, 0, 1000, 800, RGB(255, 250, 220));
    context->FillSolidRect(20, 20, 100, 60, RGB(200, 40, 40));
    context->TextOut(30, 100, "A red house");
  }
};

class DeskFrame : public CMDIFrameWnd {
  DECLARE_DYNCREATE(DeskFrame)
 public:
  void OnStamp() { heard().push_back("frame"); }
  CToolBar tools;
  CStatusBar status;
  // Remembers how the caption was last drawn. This can differ from who is active, for instance
  // while a floating bar has the activation.
  BOOL looksActive = FALSE;

 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  BOOL OnNcActivate(BOOL active) override {
    looksActive = active;
    return CMDIFrameWnd::OnNcActivate(active);
  }
  DECLARE_MESSAGE_MAP()
};

class Desk : public CWinApp {
 public:
  // The library is initialised before the templates are made. Each template ties an ID of
  // resources to a document, a child frame and a view, so the order of AddDocTemplate is also the
  // order of the kinds.
  Desk() : CWinApp("Desk") {
    SetRegistryKey("Quorvanta Test");
    AfxWinInit(GetModuleHandle(nullptr), nullptr, const_cast<LPSTR>(""), SW_SHOWNORMAL);
    letters = new CMultiDocTemplate(129, RUNTIME_CLASS(Letter), RUNTIME_CLASS(CMDIChildWnd),
                                    RUNTIME_CLASS(LetterView));
    sketches = new CMultiDocTemplate(130, RUNTIME_CLASS(Sketch), RUNTIME_CLASS(CMDIChildWnd),
                                     RUNTIME_CLASS(SketchView));
    AddDocTemplate(letters);
    AddDocTemplate(sketches);
  }
  ~Desk() override {
    // Null if a test has closed the frame itself. Otherwise the window must go while the library
    // still works, hence before AfxWinTerm.
    if (m_pMainWnd) m_pMainWnd->DestroyWindow();
    AfxWinTerm();
  }
  DeskFrame& open() {
    // Not deleted here: a frame window deletes itself when its window is destroyed.
    auto* const frame = new DeskFrame;
    m_pMainWnd = frame;
    EXPECT_TRUE(frame->LoadFrame(128));
    // A fixed place and size keep the pictures and mouse positions the same from run to run.
    frame->SetWindowPos(nullptr, 40, 40, 640, 440, SWP_NOZORDER);
    frame->ActivateFrame(SW_SHOWNORMAL);
    idle();
    return *frame;
  }
  // Everything that happens between two actions of a person.
  void idle() { ::idle(*this); }
  void OnWeigh() { heard().push_back("program"); }

  CMultiDocTemplate* letters;
  CMultiDocTemplate* sketches;

 protected:
  DECLARE_MESSAGE_MAP()
};

inline CString titleOf(const CWnd* window) {
  CString title;
  window->GetWindowText(title);
  return title;
}

// Takes the frame of the first view, so the document must have one. With two windows on a letter
// this is the older one. Gives null if the frame is no MDI child.
inline CMDIChildWnd* frameOf(CDocument* document) {
  POSITION position = document->GetFirstViewPosition();
  return dynamic_cast<CMDIChildWnd*>(document->GetNextView(position)->GetParentFrame());
}
