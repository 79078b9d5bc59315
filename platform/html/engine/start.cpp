// The library's one entry: makes a page, and starts the engine for the first.
#include <unistd.h>

#include <QCoreApplication>
#include <QLoggingCategory>
#include <QOpenGLContext>
#include <QQuickWindow>

#include "platform/html/engine/engine_page.h"
#include "platform/html/engine/engine_profile.h"
#include "platform/html/engine/local_files.h"
#include "platform/internet/known_hosts.h"
#include "platform/kernel/system.h"

QT_BEGIN_NAMESPACE
Q_GUI_EXPORT void qt_gl_set_global_share_context(QOpenGLContext* context);
QT_END_NAMESPACE

namespace {

// What lies on the disk or came by mail may use servers of the web, but none that only this
// computer and its neighbours reach, except for a provider's that plays here.
void keepDevicesFromFiles() {
  const std::string name = "QTWEBENGINE_CHROMIUM_FLAGS";
  std::string flags =
      " --enable-features=BlockInsecurePrivateNetworkRequestsFromUnknown,"
      "BlockInsecurePrivateNetworkRequestsForNavigations --ip-address-space-overrides=";
  for (const std::string& place : platform::knownPlaces()) flags += place + "=public,";
  flags.pop_back();
  const char* const given = getenv(name.c_str());
  const std::string known = given ? given : "";
  if (!known.ends_with(flags))  // by the program that has started this one
    SetEnvironmentVariable(name.c_str(), (known + flags).c_str());
}

// Pages are drawn into pictures of their windows, so no graphics card is asked. The engine still
// expects what a program would have prepared before the toolkit's start.
void startEngine() {
  if (geteuid() == 0) SetEnvironmentVariable("QTWEBENGINE_DISABLE_SANDBOX", "1");
  // Qt 6.4 adds this itself, in a way that other threads may not survive.
  SetEnvironmentVariable("force_s3tc_enable", "true");
  keepDevicesFromFiles();
  static auto* const unused = new QOpenGLContext;  // must outlive the toolkit
  qt_gl_set_global_share_context(unused);
  QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
  QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
  platform::html::registerLocalSchemes();
  QLoggingCategory::setFilterRules("qt.webenginecontext*=false");
  platform::html::EngineProfile::shared();
}

}  // namespace

extern "C" platform::html::Page* quorvantaMakePage(std::shared_ptr<platform::html::PageHost> host) {
  static std::once_flag started;
  std::call_once(started, startEngine);
  return new platform::html::EnginePage(std::move(host));
}
