// A page on its way to the disk, with the folder of its pictures. Both take their places once they
// are whole; what was there before stays until then.
#pragma once

#include <QTemporaryDir>
#include <memory>

#include "platform/html/engine/saved_files.h"

namespace platform::html {

// Behind a page's name: the folder with what was saved with it.
inline constexpr char savedFilesEnd[] = "_FILES";

class SavedPage {
 public:
  explicit SavedPage(const QString& target);
  const QString& target() const { return target_; }
  QString draft() const;  // where the engine writes it
  // That the engine leaves out: rules that style sheets import, and files of the disk.
  void setImports(const QString& rules) { imports_ = rules; }
  void bringFiles(const QUrl& page, SavedFiles::Belongs belongs);
  bool finish(bool isWhole);  // false: there is no new page

 private:
  bool complete() const;
  bool hadRoom() const;
  bool takePlace() const;

  const QString target_;
  QTemporaryDir folder_;
  QString imports_;
  std::shared_ptr<SavedFiles> files_;
};

}  // namespace platform::html
