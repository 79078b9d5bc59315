#pragma once

#include "suite/accessbook/location.h"
#include "suite/skinframe/dialogs/narration.h"
#include "suite/skinframe/skinframe.h"

class CLocationPage;

// The base of the windows that edit one dialing location: it owns the location and the pages that
// change it, plays each page's clip, and leads from page to page.
class CLocationDialog : public CEDialog {
 public:
  CLocationDialog(UINT templateId, CWnd* parent);
  ~CLocationDialog() override;

  const CLocation& GetLocation() const { return m_location; }
  void SetLocation(const CLocation& location) { m_location = location; }

  virtual void SetTitle(const char* title);
  // The install script names a clip for each place. One that was played before only opens.
  virtual void PlayMedia(const char* place, BOOL played);
  // TRUE: that was all there is to do.
  virtual BOOL OnNext();
  virtual BOOL OnBack();
  virtual BOOL OnFinish();
  virtual CETabPage* GetActivePage();

 protected:
  // For a window with a single page, which the tab control deletes. Its title names the location.
  void ShowOnlyPage(CLocationPage* page);

  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  void OnTimer(UINT_PTR timer);
  void OnDestroy() override;
  void OnHelp();
  DECLARE_MESSAGE_MAP()

  CLocation m_location;
  CETabCtrl m_tabs;

 private:
  void CloseMedia();

  CNarration m_narration;
  CString m_strMediaPlace;
};
