#include "platform/html/engine/engine_profile.h"

#include <QCoreApplication>
#include <QFile>
#include <QRandomGenerator>
#include <QWebEnginePage>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>

#include "platform/html/engine/local_files.h"

namespace platform::html {

namespace {

std::vector<std::unique_ptr<EngineProfile>>& profiles() {
  static auto& all = *new std::vector<std::unique_ptr<EngineProfile>>;
  return all;
}

// The engine ends with the toolkit, and everything that it made must have gone by then.
void closeAll() {
  for (const auto& profile : profiles()) qDeleteAll(profile->findChildren<QWebEnginePage*>());
  profiles().clear();
}

QString scriptText(const QString& name) {
  QFile file(":/html/" + name);
  file.open(QIODevice::ReadOnly);
  return QString::fromUtf8(file.readAll()).replace("%SECRET%", EngineProfile::secret());
}

QWebEngineScript script(const QString& name, quint32 world) {
  QWebEngineScript made;
  made.setName(name);
  made.setSourceCode(scriptText(name));
  made.setWorldId(world);
  made.setInjectionPoint(QWebEngineScript::DocumentCreation);
  made.setRunsOnSubFrames(true);
  return made;
}

constexpr int middleSize = 2;
int& textSize() {
  static int level = middleSize;
  return level;
}
void applyTextSize(QWebEngineSettings& settings) {
  constexpr int sizes[] = {11, 13, 16, 20, 24}, fixedSizes[] = {9, 11, 13, 16, 20};
  settings.setFontSize(QWebEngineSettings::DefaultFontSize, sizes[textSize()]);
  settings.setFontSize(QWebEngineSettings::DefaultFixedFontSize, fixedSizes[textSize()]);
}

}  // namespace

EngineProfile::EngineProfile(const QString&) {
  static std::once_flag once;
  std::call_once(once, [] { qAddPostRoutine(closeAll); });
  prepare();
}

void EngineProfile::prepare() {
  scripts()->insert(script("page_script.js", QWebEngineScript::ApplicationWorld));
  scripts()->insert(script("window_script.js", QWebEngineScript::MainWorld));
  auto* const files = new LocalFiles(this);
  for (const QByteArray& scheme : localSchemes()) installUrlSchemeHandler(scheme, files);
  QWebEngineSettings& set = *settings();
  set.setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
  set.setAttribute(QWebEngineSettings::PluginsEnabled, false);
  set.setAttribute(QWebEngineSettings::PdfViewerEnabled, false);
  set.setAttribute(QWebEngineSettings::FocusOnNavigationEnabled, false);
  set.setAttribute(QWebEngineSettings::ScrollAnimatorEnabled, false);
  set.setAttribute(QWebEngineSettings::LocalContentCanAccessRemoteUrls, true);
  set.setDefaultTextEncoding("windows-1252");
  applyTextSize(set);
}

EngineProfile& EngineProfile::shared() {
  static EngineProfile* profile = [] {
    profiles().emplace_back(new EngineProfile("x"));
    return profiles().back().get();
  }();
  return *profile;
}

EngineProfile& EngineProfile::confined() {
  static EngineProfile* profile = [] {
    profiles().emplace_back(new EngineProfile({}));
    return profiles().back().get();
  }();
  return *profile;
}

const QString& EngineProfile::secret() {
  static const QString text = QString::number(QRandomGenerator::system()->generate64(), 36) +
                              QString::number(QRandomGenerator::system()->generate64(), 36) + ":";
  return text;
}

void EngineProfile::setTextSize(int level) {
  textSize() = std::clamp(level, 0, 4);
  for (const auto& profile : profiles()) applyTextSize(*profile->settings());
}

}  // namespace platform::html
