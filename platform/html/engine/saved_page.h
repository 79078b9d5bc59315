// A page on its way to the disk, with the folder of its pictures. Both take their places once they
// are whole; what was there before stays until then.
#pragma once

#include <QTemporaryDir>
#include <string>

namespace platform::html {

// Behind a page's name: the folder with what was saved with it.
inline constexpr char savedFilesEnd[] = "_FILES";

class SavedPage {
 public:
  explicit SavedPage(const QString& target);
  const QString& target() const { return target_; }
  QString draft() const;      // where the engine writes it
  bool finish(bool isWhole);  // false: there is no new page

 private:
  bool hadRoom() const;
  bool takePlace() const;

  const QString target_;
  QTemporaryDir folder_;
};

}  // namespace platform::html
