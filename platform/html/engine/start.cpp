// The library's one entry: makes a page, and starts the engine for the first.
#include <unistd.h>

#include <QCoreApplication>
#include <QLoggingCategory>
#include <QOpenGLContext>
#include <QQuickWindow>

#include "platform/html/engine/engine_page.h"
#include "platform/html/engine/engine_profile.h"
#include "platform/html/engine/local_files.h"
#include "platform/kernel/system.h"

QT_BEGIN_NAMESPACE
Q_GUI_EXPORT void qt_gl_set_global_share_context(QOpenGLContext* context);
QT_END_NAMESPACE

namespace {

// Pages are drawn into pictures of their windows, so no graphics card is asked. The engine still
// expects what a program would have prepared before the toolkit's start.
void startEngine() {
  if (geteuid() == 0) SetEnvironmentVariable("QTWEBENGINE_DISABLE_SANDBOX", "1");
  // Qt 6.4 adds this itself, in a way that other threads may not survive.
  SetEnvironmentVariable("force_s3tc_enable", "true");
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
