// Tells the person why the suite can't start. It needs neither the suite nor the home folder.
//   tell TEXT
#include <QApplication>
#include <QMessageBox>

int main(int argc, char** argv) {
  QApplication application(argc, argv);
  application.setApplicationName("Quorvanta");
  QMessageBox::warning(nullptr, "Quorvanta 5.0", application.arguments().value(1));
}
