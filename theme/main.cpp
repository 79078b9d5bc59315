// Draws the pictures of a theme from a list of named colours.
//   drawtheme COLOURS FOLDER
// The folder gets the pictures under the names that a theme of loose files has, the same with two
// dots for each pixel, for screens that are scaled, and theme.rc, from which the theme library is
// made. The setup covers the screen with screen.bmp.
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "platform/windows/painting/gdi.h"
#include "suite/skinframe/theme/system_colors.h"
#include "theme/drawing.h"
#include "theme/pictures.h"

namespace {

// The id is the resource number in theme.rc. It serves twice for each picture, once as BITMAP and
// once as DOTS, so it has to be unique only within the table. The name is both files' name without
// the ending.
struct Picture {
  int id;
  const char* name;
  // Gets only the colours: the scale reaches it through dotsPerPixel, which must be set before
  // each call.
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

// What menus, selections and plain windows are drawn with beside the pictures.
struct SystemColor {
  // Added to firstThemeColor, this gives the number of the colour's string, so the order of the
  // table doesn't matter but no index may occur twice.
  int index;
  // The colour's name in the list. Several indices may share one, as many here do with "face".
  const char* name;
};
constexpr SystemColor systemColors[] = {{COLOR_SCROLLBAR, "face"},
                                        {COLOR_BACKGROUND, "frame-dark"},
                                        {COLOR_ACTIVECAPTION, "frame"},
                                        {COLOR_GRADIENTACTIVECAPTION, "frame-light"},
                                        {COLOR_CAPTIONTEXT, "frame-text"},
                                        {COLOR_INACTIVECAPTION, "idle-frame"},
                                        {COLOR_GRADIENTINACTIVECAPTION, "idle-frame-light"},
                                        {COLOR_INACTIVECAPTIONTEXT, "idle-frame-text"},
                                        {COLOR_ACTIVEBORDER, "face"},
                                        {COLOR_INACTIVEBORDER, "face"},
                                        {COLOR_MENU, "face"},
                                        {COLOR_MENUTEXT, "text"},
                                        {COLOR_WINDOW, "field"},
                                        {COLOR_WINDOWFRAME, "line"},
                                        {COLOR_WINDOWTEXT, "text"},
                                        {COLOR_APPWORKSPACE, "line"},
                                        {COLOR_HIGHLIGHT, "accent"},
                                        {COLOR_HIGHLIGHTTEXT, "frame-text"},
                                        {COLOR_3DFACE, "face"},
                                        {COLOR_3DLIGHT, "face"},
                                        {COLOR_3DSHADOW, "line"},
                                        {COLOR_3DDKSHADOW, "faint-line"},
                                        {COLOR_BTNTEXT, "text"},
                                        {COLOR_GRAYTEXT, "disabled-text"},
                                        {COLOR_HOTLIGHT, "accent-dark"}};

// Makes one string for each system colour, with the colour in Qt's form "#rrggbb", which leaves
// out alpha. COLOR_HIGHLIGHT is 13, so the accent colour stands under firstThemeColor + 13.
std::string systemColorTable(const Colors& colors) {
  std::ostringstream table;
  table << "STRINGTABLE {\n";
  for (const auto& [index, name] : systemColors)
    table << "  " << firstThemeColor + static_cast<UINT>(index) << " \""
          << colors[name].name().toStdString() << "\"\n";
  table << "}\n";
  return table.str();
}

// Qt picks the format by the file's ending, so the caller chooses between .bmp and .png with the
// name alone. A failure comes back only as false; as an exception it ends the whole run.
void save(const QImage& picture, const std::filesystem::path& file) {
  if (!picture.save(QString::fromStdString(file.string())))
    throw std::runtime_error("cannot write " + file.string());
}

// Pictures are written one by one and their lines in theme.rc follow each pair. When one fails,
// the files before it stay in the folder.
void drawTheme(const std::filesystem::path& list, const std::filesystem::path& folder) {
  const Colors colors(list);
  // Must come before the stream is opened, as a stream creates its file but no folder. A folder
  // that exists already is no error.
  std::filesystem::create_directories(folder);
  // If opening fails, nothing is reported here: the stream stays in its failed state, later output
  // does nothing, and the check at the end finds it.
  std::ofstream text(folder / "theme.rc");
  text << "STRINGTABLE {\n  100 \"" << colors.title() << "\"\n}\n" << systemColorTable(colors);
  for (const Picture& picture : pictures) {
    const std::string name = picture.name;
    // Set anew for each picture, as the round before has left it at 2.
    dotsPerPixel = 1;
    save(picture.draw(colors), folder / (name + ".bmp"));
    text << picture.id << " BITMAP \"" << name << ".bmp\"\n";
    // The same function draws again with twice the dots. Its resource may have the same number
    // because its type is another one.
    dotsPerPixel = 2;
    save(picture.draw(colors), folder / (name + ".png"));
    text << picture.id << " DOTS \"" << name << ".png\"\n";
  }
  // The loop ends with 2, but the setup screen is drawn just once, as a plain bitmap, and gets no
  // line in theme.rc.
  dotsPerPixel = 1;
  save(drawSetupScreen(colors), folder / "screen.bmp");
  // Flushing here brings out errors that the destructor would swallow, such as a full disk.
  if (!text.flush()) throw std::runtime_error("cannot write " + folder.string());
}

}  // namespace

// The try block is the whole function: exceptions derived from std::exception, thrown here or in
// what is called, become one line on stderr and the exit code 1.
int main(int argc, char** argv) try {
  // The program's own name counts too, so two arguments make 3.
  if (argc != 3) throw std::runtime_error("usage: drawtheme COLOURS FOLDER");
  drawTheme(argv[1], argv[2]);
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
