#include "suite/postview/mailbox/folder_tree_state.h"

#include <functional>

#include "suite/basekit/basekit.h"

static const char countName[] = "NextID";

static CString getParentKey() {
  return "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles\\" +
         CProfileReg::GetDefaultProfileName();
}
static CString getStateKey() { return getParentKey() + "\\MailFolderTreeCtrlState"; }

// Each item before its children, these before its next sibling; with its place in that order.
static DWORD forEachItem(CTreeCtrl& tree, HTREEITEM first, DWORD place,
                         const std::function<void(HTREEITEM, const CString&)>& work) {
  for (HTREEITEM item = first; item; item = tree.GetNextSiblingItem(item)) {
    CString name;
    name.Format("%lu", place++);
    work(item, name);
    place = forEachItem(tree, tree.GetChildItem(item), place, work);
  }
  return place;
}

void SaveExpansionState(CTreeCtrl& tree) {
  CRegistryTransaction transaction;
  CRegistry registry;
  if (CProfileReg::GetDefaultProfileName().IsEmpty() ||
      !registry.Connect(CRegistry::keyLocalMachine)) {
    return;
  }
  registry.DeleteKey(getStateKey());
  if (!registry.CreateKey(getStateKey())) return;
  const DWORD count =
      forEachItem(tree, tree.GetRootItem(), 0, [&](HTREEITEM item, const CString& name) {
        registry.SetValue(name, DWORD{tree.GetItemState(item, TVIS_EXPANDED) & TVIS_EXPANDED});
      });
  registry.SetValue(countName, count);
  transaction.commitIfPossible();
}

void RestoreExpansionState(CTreeCtrl& tree) {
  CRegistry registry;
  DWORD count = 0;
  if (!registry.Connect(CRegistry::keyLocalMachine) || !registry.OpenKey(getStateKey()) ||
      !registry.GetValue(countName, count) || count != tree.GetCount()) {
    return;
  }
  forEachItem(tree, tree.GetRootItem(), 0, [&](HTREEITEM item, const CString& name) {
    DWORD state = 0;
    if (registry.GetValue(name, state)) tree.SetItemState(item, state, TVIS_EXPANDED);
  });
}
