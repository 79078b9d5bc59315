// The engine's store for a group of pages: what scripts run beside them, which files they see,
// their cookies. Lives until the program ends.
#pragma once

#include <QWebEngineProfile>

namespace platform::html {

class EngineProfile : public QWebEngineProfile {
 public:
  // For the pages of the web; follows the user's cookie folder when that changes.
  static EngineProfile& shared();
  // For texts that came from others. Nothing of it is kept, and nothing known elsewhere is sent.
  static EngineProfile& confined();

  // Begins the console messages and prompts of the layer's own scripts.
  static const QString& secret();
  static void setTextSize(int level);

 private:
  explicit EngineProfile(const QString& folder);
  void prepare();
};

}  // namespace platform::html
