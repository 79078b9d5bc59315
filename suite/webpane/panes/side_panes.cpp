#include "suite/webpane/panes/side_panes.h"

#include "suite/skinframe/shared_strings.h"
#include "suite/webpane/browser_component.h"
#include "suite/webpane/favorites/favorites_view.h"
#include "suite/webpane/panes/outrider_view.h"
#include "suite/webpane/panes/search_view.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/texts.h"

namespace {

bool insertPane(CTabbedControlBar& bar, CRuntimeClass* pane, int index, UINT labelId, UINT iconId) {
  CCustom3DTabWnd& tabs = *bar.GetTabControl();
  const CString label = textOf(labelId);
  if (bar.GetView(pane) || !tabs.InsertTab(pane, index, label)) return false;
  tabs.SetTabIcon(index, iconId);
  return true;
}

CTabbedControlBar* sideBar() {
  return dynamic_cast<CTabbedControlBar*>(
      CWnd::FromHandlePermanent(CBrowserComponent::Get().m_hSideBar));
}

CWnd* findPane(CRuntimeClass* pane) {
  CTabbedControlBar* const bar = sideBar();
  return bar ? bar->GetView(pane) : nullptr;
}

void showBar(CTabbedControlBar& bar, BOOL show) {
  if (auto* const main = dynamic_cast<CFrameWnd*>(AfxGetMainWnd()))
    main->ShowControlBar(&bar, show, FALSE);
}

}  // namespace

int addSidePanes(CTabbedControlBar& bar) {
  if (BrowserSettings().GetRestrictBrowse()) return 0;
  int added = 0;
  added += insertPane(bar, RUNTIME_CLASS(CFavoritesView), bar.GetTabControl()->GetTabCount(),
                      IDS_FAVORITES, IDI_FAVORITES);
  if (!CBrowserComponent::Get().m_bOutriderDisabled)
    added += insertPane(bar, RUNTIME_CLASS(CChannelsView), 0, IDS_OUTRIDER, IDI_OUTRIDER_TAB);
  added +=
      insertPane(bar, RUNTIME_CLASS(CSearchView), std::max(0, added - 1), IDS_SEARCH, IDI_SEARCH);
  return added;
}

void removeSidePane(CTabbedControlBar& bar, CRuntimeClass* pane) {
  CWnd* const window = bar.GetView(pane);
  if (!window) return;
  bar.GetTabControl()->RemoveTab(window);
  window->DestroyWindow();
}

void refreshSidePanes() {
  CTabbedControlBar* const bar = sideBar();
  if (!bar) return;
  if (BrowserSettings().GetClient(0) == "Quorvanta Browser" &&
      !BrowserSettings().GetRestrictBrowse()) {
    if (addSidePanes(*bar) > 0) bar->GetTabControl()->ActivateTab(0);
  } else {
    for (CRuntimeClass* const pane :
         {RUNTIME_CLASS(CFavoritesView), RUNTIME_CLASS(CChannelsView), RUNTIME_CLASS(CSearchView)})
      removeSidePane(*bar, pane);
  }
}

CFavoritesView* GetFavoritesView() {
  return dynamic_cast<CFavoritesView*>(findPane(RUNTIME_CLASS(CFavoritesView)));
}
CChannelsView* GetOutriderView() {
  return dynamic_cast<CChannelsView*>(findPane(RUNTIME_CLASS(CChannelsView)));
}
CSearchView* GetSearchView() {
  return dynamic_cast<CSearchView*>(findPane(RUNTIME_CLASS(CSearchView)));
}

bool isSidePaneShown(CRuntimeClass* pane) {
  CTabbedControlBar* const bar = sideBar();
  const CWnd* const active = bar && bar->IsVisible() ? bar->GetActiveView() : nullptr;
  return active && active->IsKindOf(pane);
}

void toggleSidePane(CRuntimeClass* pane) {
  CTabbedControlBar* const bar = sideBar();
  if (!bar) return;
  const CWnd* const active = bar->GetActiveView();
  if (active && active->IsKindOf(pane)) return showBar(*bar, !bar->IsVisible());
  if (!bar->GetView(pane)) addSidePanes(*bar);
  if (!bar->GetView(pane)) return;
  if (!bar->IsVisible()) showBar(*bar, TRUE);
  bar->SetActiveView(pane);
}
