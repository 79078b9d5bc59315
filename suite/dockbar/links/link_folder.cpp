#include "suite/dockbar/links/link_folder.h"

#include "suite/dockbar/resource.h"
#include "suite/skinframe/skinframe.h"

UINT CABarLinkFolder::GetKindTextId() const { return IDS_KIND_FOLDER; }
UINT CABarLinkFolder::GetDefaultIconId() const { return IDI_FOLDER; }

BOOL CABarLinkFolder::Open(CWnd* owner) {
  if (Count() > 0) return TRUE;
  EMessageBox(owner,
              "The folder is empty.  You can drag files and shortcuts onto the folder to fill it.",
              toolBarCaption);
  return FALSE;
}

int CABarLinkFolder::CountFolders() const {
  return static_cast<int>(std::count_if(m_links.begin(), m_links.end(),
                                        [](const auto& link) { return link->IsFolder(); }));
}

CABarLink* CABarLinkFolder::GetLink(int position) const {
  return position >= 0 && position < Count() ? m_links[static_cast<std::size_t>(position)].get()
                                             : nullptr;
}

int CABarLinkFolder::Find(const CABarLink& link) const {
  for (int i = 0; i < Count(); ++i)
    if (GetLink(i) == &link) return i;
  return -1;
}

bool CABarLinkFolder::HasRoom(const CABarLink& link) const {
  return link.IsFolder() ? CountFolders() < mostFolders : Count() - CountFolders() < mostLinks;
}

int CABarLinkFolder::Add(std::unique_ptr<CABarLink> link, int position) {
  if (!HasRoom(*link)) return -1;
  const int first = link->IsFolder() ? 0 : CountFolders();
  const int end = link->IsFolder() ? CountFolders() : Count();
  const int place = position < 0 ? end : std::clamp(position, first, end);
  m_links.insert(m_links.begin() + place, std::move(link));
  return place;
}

void CABarLinkFolder::Move(int from, int to) {
  if (!GetLink(from) || !GetLink(to) || from == to) return;
  auto link = Take(from);
  m_links.insert(m_links.begin() + to, std::move(link));
}

std::unique_ptr<CABarLink> CABarLinkFolder::Take(int position) {
  if (!GetLink(position)) return nullptr;
  auto link = std::move(m_links[static_cast<std::size_t>(position)]);
  m_links.erase(m_links.begin() + position);
  return link;
}
