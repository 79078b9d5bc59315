// Draws the pictures of a theme from a list of named colours.
//   drawtheme COLOURS FOLDER
// The folder gets the pictures under the names that a theme of loose files has, and theme.rc, from
// which the theme library is made.
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "theme/pictures.h"

namespace {

struct Picture {
  int id;
  const char* name;
  QImage (*draw)(const Colors&);
};
// There are no watermarks: a window's ground stays plain below its texts.
constexpr Picture pictures[] = {{201, "captionbar", drawCaptionBar},
                                {202, "d_border", drawDialogBorder},
                                {203, "t_btn", drawTabs},
                                {204, "p_btn", drawPushButtons},
                                {205, "p_border", drawPageBorder},
                                {206, "t_scrl_l", drawScrollLeft},
                                {207, "t_scrl_r", drawScrollRight},
                                {208, "l_box", drawListBox},
                                {211, "hslider", drawHorizontalSlider},
                                {212, "vslider", drawVerticalSlider},
                                {213, "c_btn", drawCheckBoxes},
                                {214, "r_btn", drawRadioButtons},
                                {221, "uparrow", drawUpArrows},
                                {222, "dnarrow", drawDownArrows}};

void drawTheme(const std::filesystem::path& list, const std::filesystem::path& folder) {
  const Colors colors(list);
  std::filesystem::create_directories(folder);
  std::ofstream text(folder / "theme.rc");
  text << "STRINGTABLE {\n  100 \"" << colors.title() << "\"\n}\n";
  for (const Picture& picture : pictures) {
    const std::string file = std::string(picture.name) + ".bmp";
    if (!picture.draw(colors).save(QString::fromStdString((folder / file).string())))
      throw std::runtime_error("cannot write " + file);
    text << picture.id << " BITMAP \"" << file << "\"\n";
  }
  if (!text.flush()) throw std::runtime_error("cannot write " + folder.string());
}

}  // namespace

int main(int argc, char** argv) try {
  if (argc != 3) throw std::runtime_error("usage: drawtheme COLOURS FOLDER");
  drawTheme(argv[1], argv[2]);
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
