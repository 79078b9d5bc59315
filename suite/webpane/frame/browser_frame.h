// The window around a page.
#pragma once

#include "suite/skinframe/skinframe.h"
#include "suite/webpane/frame/address_bar.h"
#include "suite/webpane/frame/favorites_popup.h"
#include "suite/webprefs/browser.h"

class CBrowserView;

// What all browser windows show; it lives as long as one of them does, and so do the addresses that
// were visited.
struct SharedFrameParts {
  SharedFrameParts();
  ~SharedFrameParts();
  SharedFrameParts(const SharedFrameParts&) = delete;
  SharedFrameParts& operator=(const SharedFrameParts&) = delete;
  static std::shared_ptr<SharedFrameParts> Get();

  HICON openPadlock;
  HICON closedPadlock;
  CImageList menuImages;
  CFavoritesPopup favorites;
};

// A frame with the buttons and the address above the page, and below it what the page does. It adds
// its own items to the shell's menu while it is the active one.
class CBrowserChildWnd : public CBaseMDIChildWnd {
  DECLARE_DYNCREATE(CBrowserChildWnd)
 public:
  // --- How the page gets on; null: no news of its address
  void NavigationStarted(const char* address);
  void NavigationFinished(const char* address);
  void ShowProgress(LONG progress, LONG maximum);
  void ShowAddress(const CString& address);  // with the padlock that belongs to it
  void ShowStatusText(const CString& text);  // empty: the address of a page that is complete
  void UpdateTitleAndWindowMenu();

  // --- How it looks
  void HideTools();  // the address stays
  // For a page that wants to be so large. `plain`: whatever room there is.
  void SizeToContent(int width, int height, bool plain, bool keepMaximized);
  void ApplySettings(const CBrowser& settings);  // before they replace the ones before
  void LoadNewProfile(const char* profile) override;
  void ShowToolBar() override;

  void GetMessageString(UINT id, CString& text) const override;  // the page's address at rest

  CString GetPageWindowName();
  CBrowserView* GetBrowserView() const;
  void KeepTypedAddress(const CString& address);  // in all windows, and at once for good
  void ClearAddressList();                        // what is in the field stays

 protected:
  CBrowserChildWnd();
  using CBaseMDIChildWnd::ShowControlBar;
  BOOL OnCreateClient(LPCREATESTRUCT description, CCreateContext* context) override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  BOOL CreateToolBar(LPCREATESTRUCT description) override;
  BOOL CreateStatusBar(LPCREATESTRUCT description) override;
  BOOL ModifyMDISpecificMenu(BOOL activate) override;

  void OnMDIActivate(BOOL activate, CWnd* activated, CWnd* deactivated) override;
  void OnSize(UINT type, int width, int height) override;
  void OnDestroy() override;
  void OnContextMenu(CWnd* window, CPoint screen) override;
  void OnDrawItem(int id, LPDRAWITEMSTRUCT item) override;
  void OnMeasureItem(int id, LPMEASUREITEMSTRUCT item) override;
  LRESULT OnNavigateRequest(WPARAM wParam, LPARAM request);
  LRESULT OnFavoritesChanged(WPARAM, LPARAM);

  // Address
  void OnGoToTypedAddress();
  void OnAddressChosen();
  void OnFileOpen();
  void OnFileSave() {}  // a page has no file of its own
  void OnSendLink();
  // Clipboard: of the address field while it has the focus, else of the page
  void OnEditCut();
  void OnEditCopy();
  void OnEditPaste();
  void OnSelectAll();
  void OnUpdateEditCut(CCmdUI* item);
  void OnUpdateEditCopy(CCmdUI* item);
  void OnUpdateEditPaste(CCmdUI* item);
  void OnUpdateAlways(CCmdUI* item) { item->Enable(); }
  // Favourites
  void OnToolDropDown(NMHDR* notice, LRESULT* result);
  void OnAddFavorite();
  void OnOrganizeFavorites();
  // Side panes and traces
  void OnSearchPane();
  void OnFavoritesPane();
  void OnUpdateSearchPane(CCmdUI* item);
  void OnUpdateFavoritesPane(CCmdUI* item);
  void OnClearHistory();
  void OnDeleteTemporaryFiles();
  // Tool bar
  void OnTextLabels();
  void OnSmallToolBar() { SetSmallToolBar(TRUE); }
  void OnLargeToolBar() { SetSmallToolBar(FALSE); }
  void OnViewToolBar();
  DECLARE_MESSAGE_MAP()

 private:
  struct Look;
  const Look& GetLook() const;
  bool AddToolButtons();
  bool AddAddressBar();
  void AddBands();
  void LoadToolImages();
  void ApplyLook();
  void SetSmallToolBar(BOOL small);
  void LayoutAddressBar();
  void ShowToolBarMenu(CPoint screen);
  void OpenFavorite(const CString& path);
  CEdit* FocusedAddress();  // null: the focus is elsewhere
  std::vector<CBrowserChildWnd*> GetBrowserFrames() const;
  void TrackAnimation(bool busy);
  void GiveRoomBack();

  std::shared_ptr<SharedFrameParts> m_shared = SharedFrameParts::Get();
  CAnimateCtrl m_wndAnimation;
  CURLComboBox m_wndAddressBox;
  CCustomToolBar m_wndAddressBar;
  CCustomProgressCtrl m_wndProgress;
  CString GetRestText() const;
  CString m_strPageAddress;
  bool m_bBusy = false;
  bool m_bHasOwnSize = false;    // as its page wished
  bool m_bTookRoom = false;      // with it, from a window as large as the shell
  bool m_bAddedRefresh = false;  // the shell's own menu has none
};
