// Makes a clip from its description.
//   makeclip COLOURS ICONS DESCRIPTION CLIP.swf|CLIP.wav
// COLOURS is a theme's list of named colours, ICONS a folder of pictures.
#include <QGuiApplication>
#include <clocale>
#include <cstdio>
#include <fstream>

#include "tools/clips/script.h"

int main(int argc, char** argv) try {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  const QGuiApplication application(argc, argv);  // for the fonts
  std::setlocale(LC_ALL, "C");                    // numbers have their point in every country
  if (argc != 5) throw std::runtime_error("usage: makeclip COLOURS ICONS DESCRIPTION CLIP");
  const Colors colors(argv[1]);
  makeclip::Script script(colors, argv[2]);
  script.read(argv[3]);
  const std::filesystem::path target = argv[4];
  std::ofstream file(target, std::ios::binary);
  file << (target.extension() == ".wav" ? script.wave() : script.flash());
  if (!file.flush()) throw std::runtime_error("cannot write " + target.string());
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
