/*
 * Reads the offered applications from a script into one flat list, where each application is
 * followed by its basket, and keeps the registry record of a run's unfinished work. The list is
 * built once and then only read. The record is one value per application name, holding its state
 * and a mark for a try that has begun.
 */
#include "suite/setup/appsetup/application_list.h"

#include <algorithm>

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"

ApplicationList::ApplicationList(CSetupCfg& script) {
  CEntryList<CCapsuleEntry> entries;
  script.GetCapsules(entries);
  Applications invisible;
  Applications* target = nullptr;  // null: the basket of an application that isn't there
  for (POSITION position = entries.GetHeadPosition(); position;) {
    const CCapsuleEntry& entry = entries.GetNext(position);
    // An entry at the very head counts as an application even if marked for a basket, as there is
    // none before it to go along with.
    if (!entry.GetInBasket() || &entry == &entries.GetHead()) {
      const bool there = FileExists(entry.GetVerifyFile());
      target = !there ? nullptr : entry.GetVisible() ? &m_all : &invisible;
    } else if (!FileExists(entry.GetVerifyFile())) {
      // Only this entry is dropped; the rest of the basket still follows its application.
      continue;
    }
    if (target) target->push_back(entry);
  }
  // Must be read before the invisible ones are appended.
  m_bHasVisible = !m_all.empty();
  m_all.insert(m_all.end(), invisible.begin(), invisible.end());
}

bool ApplicationList::HasRanked(BYTE rank) const {
  return std::any_of(m_all.begin(), m_all.end(),
                     [=](const CCapsuleEntry& each) { return each.GetCheckState() == rank; });
}

Applications ApplicationList::BasketOf(std::size_t index) const {
  Applications basket;
  for (std::size_t next = index + 1; next < m_all.size() && m_all[next].GetInBasket(); ++next)
    basket.push_back(m_all[next]);
  return basket;
}

Applications ApplicationList::Default() const {
  Applications chosen;
  bool taken = false;
  for (const CCapsuleEntry& each : m_all) {
    // Decided at each application and kept for its basket: a visible optional one with two basket
    // entries adds nothing, a recommended one adds all three.
    if (!each.GetInBasket())
      taken = each.GetCheckState() != applicationOptional || !each.GetVisible();
    if (taken) chosen.push_back(each);
  }
  return chosen;
}

static constexpr char pendingKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components\\IAppStatus";

bool PendingApplications::Exist() {
  CRegistry registry;
  return basekit::openKey(registry, HKEY_LOCAL_MACHINE, pendingKey, CRegistry::permissionRead);
}

void PendingApplications::Begin() {
  CRegistry registry;
  basekit::createKey(registry, HKEY_LOCAL_MACHINE, pendingKey);
}

void PendingApplications::Add(const char* name, DWORD state) {
  basekit::noteValue(HKEY_LOCAL_MACHINE, pendingKey, name, state);
}

DWORD PendingApplications::StateOf(const char* name) {
  return basekit::readNumber(pendingKey, name);
}

void PendingApplications::Try(const char* name) {
  constexpr DWORD wasTried = 0x100;  // beside the state
  const DWORD state = StateOf(name);
  // State 2 becomes 0x102 at the first try. The second try finds the mark and removes the entry
  // before the installer runs, so a third start no longer finds it.
  if (state & wasTried)
    Done(name);
  else
    Add(name, state | wasTried);
}

void PendingApplications::Done(const char* name) {
  basekit::deleteValue(HKEY_LOCAL_MACHINE, pendingKey, name);
}

void PendingApplications::End() {
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.DeleteKey(pendingKey);
}
