// Makes a module's icons and bitmap strips from the installed icon theme.
//   makeicons LIST FOLDER
// The build does it for a module with `ICONS icons.txt` (suite_module, module_image); its resource
// text takes the pictures in with #include "icons.rc", after the file that numbers the ids.
//
// The list has a line for each resource. An indented line goes on with the one above.
//   IDI_MAILBOX: internet-mail             an icon (16 to 64 pixels)
//   IDB_FOLDERS 16x16: folder - user-trash a strip of three cells, the second one empty
//   IDB_TOOLS 34x24 hot=IDB_TOOLS_HOT disabled=IDB_TOOLS_GRAY: go-previous go-next
//                                          three strips; the largest icon that fits is centred
//   IDA_BUSY 32x32 film=200: applications-internet
//                                          a film of so many pictures: a spark goes round the icon
// Each strip also comes with two dots for each pixel, for screens that are scaled.
// More options of strips: mask=#00FF00 (magenta if missing), icon=16 (its size), on=#FFFFFF (the
// ground that soft edges melt into; the face of dialogs if missing).
// `folder+emblem-favorite` puts an emblem on an icon. A name with a dot is a picture of the
// module's own, beside the list. All names: ls /usr/share/icons/Tango/32x32/*
#include <QGuiApplication>
#include <QPainter>
#include <cstdio>
#include <fstream>

#include "tools/icons/film.h"
#include "tools/icons/flat_pictures.h"
#include "tools/icons/icon_source.h"

namespace {

using namespace makeicons;

QImage drawStrip(const Entry& entry, IconSource& source, State state, int dots = 1) {
  const int width = entry.cell.width() * dots, height = entry.cell.height() * dots;
  const int size = entry.iconSize * dots;
  QImage strip(width * static_cast<int>(entry.drawings.size()), height, QImage::Format_ARGB32);
  strip.fill(Qt::transparent);
  QPainter painter(&strip);
  int x = 0;
  for (const Drawing& drawing : entry.drawings) {
    const QPoint corner(x + (width - size) / 2, (height - size) / 2);
    painter.drawImage(corner, source.draw(drawing, size));
    x += width;
  }
  painter.end();
  return flatten(strip, entry, state);
}

class Module {
 public:
  Module(const std::filesystem::path& list, std::filesystem::path folder)
      : source_("/usr/share/icons/Tango", list.parent_path()),
        list_(list),
        folder_(std::move(folder)) {}

  void add(const Entry& entry) {
    if (entry.cell.isEmpty()) {
      std::vector<QImage> sizes;
      for (const int size : {16, 24, 32, 48, 64})
        sizes.push_back(source_.draw(entry.drawings[0], size));
      writeIcon(folder_ / (entry.id + ".ico"), sizes);
      text_ += entry.id + " ICON \"" + entry.id + ".ico\"\n";
      return;
    }
    if (entry.pictures) {
      writeFilm(folder_ / (entry.id + ".avi"), source_.draw(entry.drawings[0], entry.iconSize),
                entry);
      text_ += entry.id + " AVI \"" + entry.id + ".avi\"\n";
      return;
    }
    for (const auto& [id, state] : {std::pair(entry.id, State::normal),
                                    {entry.hotId, State::hot},
                                    {entry.disabledId, State::disabled}}) {
      if (id.empty()) continue;
      save(drawStrip(entry, source_, state), id + ".bmp");
      text_ += id + " BITMAP \"" + id + ".bmp\"\n";
      save(drawStrip(entry, source_, state, 2), id + ".png");
      text_ += id + " DOTS \"" + id + ".png\"\n";
    }
  }
  void finish() const {
    std::ofstream text(folder_ / "icons.rc");
    // What was read, for the build, to which a list of nothing would count as out of date.
    std::ofstream files(folder_ / "icons.rc.d");
    files << (folder_ / "icons.rc").string() << ": " << list_.string();
    for (const std::filesystem::path& file : source_.ownFiles()) files << " " << file.string();
    if (!(text << text_).flush() || !(files << "\n").flush())
      throw std::runtime_error("cannot write " + folder_.string());
  }

 private:
  void save(const QImage& picture, const std::string& name) const {
    const auto file = folder_ / name;
    if (!picture.save(QString::fromStdString(file.string())))
      throw std::runtime_error("cannot write " + file.string());
  }

  IconSource source_;
  std::filesystem::path list_;
  std::filesystem::path folder_;
  std::string text_;
};

}  // namespace

int main(int argc, char** argv) try {
  if (argc != 3) throw std::runtime_error("usage: makeicons LIST FOLDER");
  qputenv("QT_QPA_PLATFORM", "offscreen");
  qputenv("QT_LOGGING_RULES", "default.warning=false");  // of a host without a session
  const QGuiApplication fonts(argc, argv);               // some drawings contain letters
  std::filesystem::create_directories(argv[2]);
  Module module(argv[1], argv[2]);
  for (const Entry& entry : readIconList(argv[1])) module.add(entry);
  module.finish();
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
