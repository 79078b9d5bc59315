#include "suite/webpane/browser_component.h"

#include "platform/html/html.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"

CBrowserComponent& CBrowserComponent::Get() {
  static CBrowserComponent component;
  return component;
}

void CBrowserComponent::LoadSettings(const char* profile) {
  if (m_settings.Load(profile) != 0) return;
  ApplyTextSize();
  CRegistry registry;
  int disabled = m_bOutriderDisabled;
  if (basekit::openKey(registry, HKEY_LOCAL_MACHINE, "SOFTWARE\\Quorvanta Network\\5.0\\Browser",
                       CRegistry::permissionRead) &&
      registry.GetValue("Disable Outrider Tab", disabled))
    m_bOutriderDisabled = disabled != 0;
}

void CBrowserComponent::ApplyTextSize() const {
  const CBrowser::FontSize size = m_settings.GetFontSize();
  const bool isKnown = size >= CBrowser::fontSmall && size <= CBrowser::fontLarge;
  platform::html::setTextSize(isKnown ? size : CBrowser::fontMedium);
}

void CBrowserComponent::UseProfileFolders() {
  if (m_settings.GetRootFolder().IsEmpty()) return;
  m_systemSettings.Swap(m_settings.GetCookiesFolder(), m_settings.GetFavoritesFolder());
  m_watcher.Start(m_settings.GetFavoritesFolder());
}

void CBrowserComponent::LeaveProfileFolders() {
  m_systemSettings.Restore();
  m_watcher.Stop();
}
