// The end of the host's session. Its session manager lets the windows ask the person, who may go
// on; a signal or the last word of the session manager ends the program in order, and without a
// screen it ends at once. Lives on the screen thread, as long as the program's windows.
#pragma once

#include <QObject>

class QSessionManager;

namespace platform {

class HostSession : public QObject {
 public:
  HostSession();
  ~HostSession() override;

 protected:
  bool eventFilter(QObject* application, QEvent* event) override;

 private:
  static void askWindows(QSessionManager& host);
  void end();
  void watchSignals();
  void watchHost();

  bool ending_ = false;
  int bell_ = -1;  // rings when nobody need watch the host any more
  std::thread hostWatch_;
};

}  // namespace platform
