#include "suite/dockbar/bar_status.h"

#include <array>
#include <cstring>

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dockbar/links/link_storage.h"

namespace {

// The numbers as an earlier version stored them, in one value.
enum OlderField {
  olderDockable,
  olderAutoHide,
  olderDockSide,
  olderHidden,
  olderX,
  olderY,
  olderLayout,
  olderButtonSize = 8,
  olderAlwaysOnTop,
  olderStartWithWindows,
  olderFieldCount
};

}  // namespace

void CABarStatus::Load() {
  m_position = {GetSystemMetrics(SM_CXSCREEN) / 2, 20};
  CRegistry key;
  if (!basekit::openKey(key, HKEY_LOCAL_MACHINE, toolBarStatusKey)) {
    LoadOlderForm();
    Save();
    return;
  }
  key.GetValue("Dockable", m_bDockable);
  key.GetValue("AutoHide", m_bAutoHide);
  key.GetValue("DockSide", m_nDockSide);
  key.GetValue("Layout", m_nLayout);
  key.GetValue("ButtonSize", m_bLargeButtons);
  key.GetValue("AlwaysOnTop", m_bAlwaysOnTop);
  key.GetValue("TipOfTheDay", m_dwTipOfTheDay);
  key.GetValue("WinStart", m_bStartWithWindows);
  DWORD position = 0;
  if (key.GetValue("Position", position)) m_position = CPoint(static_cast<LPARAM>(position));
  if (m_nDockSide < floating || m_nDockSide > bottom) m_nDockSide = floating;
}

bool CABarStatus::LoadOlderForm() {
  CByteArray record;
  std::array<int, olderFieldCount> fields;
  if (!basekit::readValue(HKEY_LOCAL_MACHINE, toolBarKey, "Status", record) ||
      record.GetSize() < static_cast<int>(sizeof fields))
    return false;
  std::memcpy(fields.data(), record.GetData(), sizeof fields);
  m_bDockable = fields[olderDockable];
  m_bAutoHide = fields[olderAutoHide];
  m_nDockSide = std::clamp<int>(fields[olderDockSide], floating, bottom);
  m_bHidden = fields[olderHidden];
  m_position = CPoint(fields[olderX], fields[olderY]);
  m_nLayout = fields[olderLayout];
  m_bLargeButtons = fields[olderButtonSize];
  m_bAlwaysOnTop = fields[olderAlwaysOnTop];
  m_bStartWithWindows = fields[olderStartWithWindows];
  return true;
}

bool CABarStatus::Save() const {
  CRegistryTransaction saving;
  if (!isSuiteThere()) return true;
  CRegistry key;
  if (!basekit::createKey(key, HKEY_LOCAL_MACHINE, toolBarStatusKey)) return false;
  const auto position = static_cast<DWORD>(
      MAKELONG(static_cast<WORD>(m_position.x), static_cast<WORD>(m_position.y)));
  key.SetValue("Dockable", m_bDockable);
  key.SetValue("AutoHide", m_bAutoHide);
  key.SetValue("DockSide", m_nDockSide);
  key.SetValue("Position", position);
  key.SetValue("Layout", m_nLayout);
  key.SetValue("ButtonSize", m_bLargeButtons);
  key.SetValue("AlwaysOnTop", m_bAlwaysOnTop);
  key.SetValue("TipOfTheDay", m_dwTipOfTheDay);
  key.SetValue("WinStart", m_bStartWithWindows);
  return saving.commit() == 0;
}
