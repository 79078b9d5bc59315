// A folder of links: the toolbar's root, and the folders on it.
#pragma once

#include <vector>

#include "suite/dockbar/links/link.h"

// Owns its links. In the root all folders stand first.
class CABarLinkFolder : public CABarLink {
 public:
  static constexpr int mostLinks = 32;  // besides folders
  static constexpr int mostFolders = 16;

  int GetKindCode() const override { return kindFolder; }
  UINT GetKindTextId() const override;
  // The bar opens folders itself; here is only what an empty one says.
  BOOL Open(CWnd* owner) override;

  int Count() const { return static_cast<int>(m_links.size()); }
  int CountFolders() const;
  CABarLink* GetLink(int position) const;  // null out of range
  int Find(const CABarLink& link) const;   // -1: not here
  // Whether one more of this kind has room.
  bool HasRoom(const CABarLink& link) const;
  // At the end for -1; its place, -1 when there is no room.
  int Add(std::unique_ptr<CABarLink> link, int position = -1);
  void Move(int from, int to);  // the link is at `to` afterwards
  std::unique_ptr<CABarLink> Take(int position);
  void Remove(int position) { Take(position); }

 protected:
  UINT GetDefaultIconId() const override;

 private:
  std::vector<std::unique_ptr<CABarLink>> m_links;
};
