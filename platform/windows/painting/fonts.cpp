/*
 * Turns logical fonts into host fonts, measures and draws their signs, and answers the Windows
 * font calls from the result. A LOGFONT is reduced to a Key, and faces are shared by Key through a
 * table behind a lock. A face works out its own measures and those in `ascii_` when it is made;
 * other signs are measured when first asked for, and glyphs are drawn once, when first needed.
 * Without a screen there are widths but no pictures. The calls at the end take the face that suits
 * the scale of the context.
 */
#include "platform/windows/painting/fonts.h"

#include <QFontDatabase>
#include <QFontMetrics>
#include <QGuiApplication>
#include <QImage>
#include <QPainter>
#include <QTextLayout>
#include <cmath>
#include <cstring>

#include "platform/kernel/characters.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"
#include "platform/windows/painting/host_text.h"
#include "platform/windows/painting/signs.h"

namespace platform {

static std::atomic<bool> textIsSmooth = false;

void smoothText(bool on) { textIsSmooth = on; }
bool isTextSmooth() { return textIsSmooth; }

}  // namespace platform

namespace platform::painting {
namespace {

struct Family {
  const char* name;
  double ascent;  // parts of the em height
  double descent;
  double average;  // mean width of the lower-case letters
  double averageBold;
  bool fixed;
  BYTE kind;
};

// For these four the numbers are used in place of what the host measures, so lines are equally
// high with and without a screen.
constexpr Family sans{"Liberation Sans", 0.905, 0.212, 0.441, 0.479, false, FF_SWISS};
constexpr Family serif{"Liberation Serif", 0.891, 0.216, 0.401, 0.427, false, FF_ROMAN};
constexpr Family mono{"Liberation Mono", 0.833, 0.300, 0.6, 0.6, true, FF_MODERN};
constexpr Family narrow{"Liberation Sans Narrow", 0.905, 0.212, 0.362, 0.393, false, FF_SWISS};

// The usual faces and what stands in for them. `listed` ones are offered for choice.
struct FaceName {
  const char* name;
  const Family* family;
  bool listed;
  bool bold;
};
constexpr FaceName faceNames[] = {
    {"Arial", &sans, true, false},
    {"Arial Black", &sans, true, true},
    {"Arial Narrow", &narrow, true, false},
    {"Courier New", &mono, true, false},
    {"MS Sans Serif", &sans, true, false},
    {"Tahoma", &sans, true, false},
    {"Times New Roman", &serif, true, false},
    {"Verdana", &sans, true, false},
    {"Courier", &mono, false, false},
    {"Fixedsys", &mono, false, false},
    {"Helv", &sans, false, false},
    {"Helvetica", &sans, false, false},
    {"Lucida Console", &mono, false, false},
    {"Microsoft Sans Serif", &sans, false, false},
    {"MS Serif", &serif, false, false},
    {"MS Shell Dlg", &sans, false, false},
    {"MS Shell Dlg 2", &sans, false, false},
    {"System", &sans, false, true},
    {"Terminal", &mono, false, false},
    {"Times", &serif, false, false},
    {"Tms Rmn", &serif, false, false},
};

const FaceName* findFaceName(std::string_view name) {
  for (const FaceName& face : faceNames) {
    if (equalIgnoringCase(face.name, name)) return &face;
  }
  return nullptr;
}

const Family* knownFamily(std::string_view hostName) {
  for (const Family* family : {&sans, &serif, &mono, &narrow}) {
    if (hostName == family->name) return family;
  }
  return nullptr;
}

bool hasScreen() { return qobject_cast<QGuiApplication*>(QCoreApplication::instance()); }

// The name may fill the array without a zero at its end, hence strnlen. The view points into
// `font` and mustn't outlive it.
std::string_view faceNameOf(const LOGFONT& font) {
  return {font.lfFaceName, strnlen(font.lfFaceName, LF_FACESIZE)};
}

// Families of the host that no usual face stands for.
QStringList hostFamilies() {
  QStringList names;
  if (!hasScreen()) return names;
  for (const QString& family : QFontDatabase::families()) {
    // Of several makers' fonts of one name each has its maker behind it: "C059 [UKWN]".
    const QString name = family.section(" [", 0, 0);
    if (!name.startsWith("Liberation") && name.size() < LF_FACESIZE && !names.contains(name))
      names << name;
  }
  return names;
}

// Tried in this order: a usual name, a family the host has, and last only the kind of letter asked
// for. An unknown name with FF_ROMAN ends at Liberation Serif.
std::string hostFamily(const LOGFONT& font) {
  const std::string_view name = faceNameOf(font);
  if (const FaceName* face = findFaceName(name)) return face->family->name;
  if (!name.empty()) {
    const QString wanted = hostText(name);
    for (const QString& known : hostFamilies()) {
      if (known.compare(wanted, Qt::CaseInsensitive) == 0) return known.toStdString();
    }
  }
  const int kind = font.lfPitchAndFamily & 0xF0;
  const bool fixed = kind == FF_MODERN || (font.lfPitchAndFamily & 3) == FIXED_PITCH;
  return (fixed ? mono : kind == FF_ROMAN ? serif : sans).name;
}

double advanceOf(const QString& text, const QFontMetricsF& metrics) {
  return text.size() == 1 ? metrics.horizontalAdvance(text[0]) : metrics.horizontalAdvance(text);
}

// In the usual size "i" and "l" have not quite two pixels and a half: with two "will" would run
// together.
int wholePixels(double advance) { return static_cast<int>(std::floor(advance + 0.6)); }

int rounded(double value) { return static_cast<int>(std::lround(value)); }
// The slack catches products that floating point makes a hair too high: 12.0000001 stays 12 and
// doesn't become 13.
int upTo(double value) { return static_cast<int>(std::ceil(value - 0.001)); }

// A height above 0 counts from the highest to the lowest point, below 0 it is the em itself.
int emHeightOf(const LOGFONT& font, const Family& family) {
  constexpr int largest = 2000;
  constexpr int standard = 16;
  const int height = font.lfHeight == 0 ? standard : font.lfHeight;
  if (height < 0) return std::min(largest, -height);
  // Goes down until ascent and descent, each rounded up as in the constructor, fit together. For
  // `sans` and a height of 16, an em of 16 needs 15 + 4, 15 needs 14 + 4, and 14 needs 13 + 3 =
  // 16, so it is 14.
  int em = std::min(largest, height);
  while (em > 1 && upTo(em * family.ascent) + upTo(em * family.descent) > height) --em;
  return em;
}

}  // namespace

// Requests that would look alike get one key: the weight counts only as bold or not, with 600 bold
// and 500 not, and the sign of the width is dropped.
std::shared_ptr<const FontFace> FontFace::find(const LOGFONT& font) {
  const std::string family = hostFamily(font);
  const Family* known = knownFamily(family);
  const FaceName* name = findFaceName(faceNameOf(font));
  const Key key{family, emHeightOf(font, known ? *known : sans), std::abs(font.lfWidth),
                font.lfWeight > 550 || (name && name->bold), font.lfItalic != 0};
  return find(key);
}

std::shared_ptr<const FontFace> FontFace::find(const Key& key) {
  constexpr std::size_t mostFaces = 200;
  // Never freed, so lock and table outlive whatever else is torn down at the end of the program.
  static auto* lock = new std::mutex;
  static auto* faces = new std::map<Key, std::shared_ptr<const FontFace>>;
  const std::lock_guard guard(*lock);
  const auto found = faces->find(key);
  // A full face is replaced in the table by a fresh one. Those who still hold the old one keep it
  // alive through their shared_ptr, and so they do when the table is cleared.
  if (found != faces->end() && !found->second->isFull()) return found->second;
  auto face = std::make_shared<const FontFace>(key);
  // A face made without a screen has no glyphs, so it isn't kept: once there is a screen, the same
  // key gives a real one.
  if (!face->isComplete()) return face;
  if (faces->size() >= mostFaces) faces->clear();
  return faces->insert_or_assign(key, std::move(face)).first->second;
}

FontFace::FontFace(const Key& key) : key_(key), complete_(hasScreen()), em_(key.em) {
  const Family* family = knownFamily(key.family);
  const Family& shape = family ? *family : sans;
  ascent_ = upTo(em_ * shape.ascent);
  descent_ = upTo(em_ * shape.descent);
  average_ = std::max(1, rounded(em_ * (key.bold ? shape.averageBold : shape.average)));
  fixed_ = shape.fixed;
  if (key.width > 0) {
    // Qt takes the stretch in percent of the normal width: with an average of 6, a wanted width of
    // 9 gives 150.
    stretch_ = std::clamp(100 * key.width / average_, 1, 4000);
    average_ = key.width;
  }
  stretch_ = std::min(stretch_ * key.parts, 4000);
  if (!complete_) {
    for (SignShape& letter : ascii_) letter.letters = {{1, letter.advance = average_}};
    widest_ = average_;
    return;
  }
  // font() reads em_ and stretch_, so both have to be settled before the host is asked for its
  // measures.
  const QFontMetricsF metrics(font());
  // For other families of the host the shape of `sans` was only a guess; the real measures replace
  // it.
  if (!family) {
    ascent_ = rounded(metrics.ascent());
    descent_ = rounded(metrics.descent());
    average_ = std::max(1, rounded(metrics.averageCharWidth()));
    fixed_ = QFontInfo(font()).fixedPitch();
  }
  for (std::size_t i = 0; i < ascii_.size(); ++i) {
    // Control characters get the measures of a space.
    const char character = i < ' ' ? ' ' : static_cast<char>(i);
    measure({&character, 1}, metrics, ascii_[i]);
    widest_ = std::max(widest_, ascii_[i].advance);
  }
}

// Letters keep their own widths and only their heights are fitted to the pixels: fitted widths
// would make the distances between them differ.
QFont FontFace::font() const {
  QFont font(QString::fromStdString(key_.family));
  font.setPixelSize(em_);
  font.setBold(key_.bold);
  font.setItalic(key_.italic);
  font.setStretch(stretch_);
  // With kerning the width of a letter would depend on its neighbour, while here each sign is
  // measured and drawn by itself.
  font.setKerning(false);
  font.setHintingPreference(QFont::PreferVerticalHinting);
  font.setStyleStrategy(QFont::PreferAntialias);
  return font;
}

// Fonts of one width draw a mark beside its letter, unless there is one code for both.
static QString joinedText(std::string_view sign) {
  const QString text = hostText(sign);
  // An "e" with a combining acute becomes one "é"; where there is no single code, the mark stays a
  // character of its own.
  return text.size() > 1 ? text.normalized(QString::NormalizationForm_C) : text;
}

QFont FontFace::crispFont() const {
  QFont crisp = font();
  crisp.setStyleStrategy(QFont::NoAntialias);
  return crisp;
}

const std::vector<SignShape::Letter>& FontFace::letters(std::string_view sign) const {
  return shape(sign).letters;
}

// The lock covers both the search and the measuring. The reference is used after the lock is gone,
// so an entry must stay in its place as long as the face lives.
const SignShape& FontFace::otherShape(std::string_view sign) const {
  const std::lock_guard guard(lock_);
  const auto known = signs_.find(sign);
  if (known != signs_.end()) return known->second;
  ++signCount_;
  SignShape& made = signs_[std::string(sign)];
  if (complete_)
    measure(sign, QFontMetricsF(font()), made);
  else
    made.letters = {{static_cast<int>(sign.size()), made.advance = average_}};
  return made;
}

void FontFace::measure(std::string_view sign, const QFontMetricsF& metrics,
                       SignShape& shape) const {
  // The width is 0 but the bytes still count: the sizes in `letters` have to add up to the whole
  // sign.
  if (isUnseen(sign)) {
    shape.letters = {{static_cast<int>(sign.size()), shape.advance = 0}};
    return;
  }
  const QString text = hostText(sign);
  shape.advance = wholePixels(advanceOf(joinedText(sign), metrics));
  if (nextCharacter(sign, 0) == sign.size()) {
    shape.letters = {{static_cast<int>(sign.size()), shape.advance}};
    return;
  }
  // For several characters joined in one sign, the layout tells where the caret stands after each,
  // and the width of the sign is divided at these places.
  QTextLayout joined(text, font());
  joined.beginLayout();
  const QTextLine line = joined.createLine();
  joined.endLayout();
  const double start = line.cursorToX(0), whole = std::abs(line.cursorToX(text.size()) - start);
  int before = 0;
  for (std::size_t at = 0; at < sign.size();) {
    const std::size_t end = nextCharacter(sign, at);
    // The sign is counted in bytes, but cursorToX counts in UTF-16 units.
    const auto place = static_cast<int>(toUtf16(sign.substr(0, end)).size());
    const double part = whole > 0 ? std::abs(line.cursorToX(place) - start) / whole : 1;
    // Places are rounded and not widths, so errors don't add up: 7 pixels in two halves give 4 and
    // 3. `max` keeps a place that runs back from giving a negative width.
    const int after = std::max(before, rounded(part * shape.advance));
    shape.letters.push_back({static_cast<int>(end - at), after - before});
    before = after;
    at = end;
  }
}

// Each pixel is as dark as its parts are together. Coloured pictures have whole pixels already.
static Glyph inWholePixels(const Glyph& fine, int part) {
  if (!fine.mask.colors.empty()) return fine;
  // `before` is how many parts of the first pixel stay empty. The bit mask gives this remainder
  // only while partsOfPixel is a power of two, but then for negative starts too: with 4 parts, -3
  // gives 1, and `left` becomes (-3 - 1) / 4 = -1.
  const int start = part + fine.left, before = start & (partsOfPixel - 1);
  Glyph glyph;
  glyph.left = (start - before) / partsOfPixel;
  glyph.top = fine.top;
  glyph.mask.width = (before + fine.mask.width + partsOfPixel - 1) / partsOfPixel;
  glyph.mask.height = fine.mask.height;
  std::vector<int> sums(static_cast<std::size_t>(glyph.mask.width * glyph.mask.height));
  for (int y = 0; y < fine.mask.height; ++y)
    for (int x = 0; x < fine.mask.width; ++x)
      sums[static_cast<std::size_t>(y * glyph.mask.width + (before + x) / partsOfPixel)] +=
          fine.mask.bits[static_cast<std::size_t>(y * fine.mask.width + x)];
  for (const int sum : sums) glyph.mask.bits.push_back(static_cast<BYTE>(sum / partsOfPixel));
  return glyph;
}

const Glyph& FontFace::glyph(std::string_view sign, bool soft) const {
  const SignShape& letter = shape(sign);
  // When several threads ask for one glyph, one draws it and the others wait. Soft and crisp
  // glyphs have a flag each.
  std::call_once(letter.drawn[soft], [&] {
    const bool isBlank =
        (sign.size() == 1 && static_cast<unsigned char>(sign[0]) <= ' ') || isUnseen(sign);
    // Set first, as blanks and faces without a screen are never drawn but still need their width.
    letter.glyphs[soft].advance = letter.advance;
    if (complete_ && !isBlank) letter.glyphs[soft] = draw(sign, letter.advance, soft);
  });
  return letter.glyphs[soft];
}

const Glyph& FontFace::glyphAt(std::string_view sign, int part) const {
  const SignShape& letter = shape(sign);
  const auto number = static_cast<std::size_t>(part);
  // `part` says how many parts into the pixel the sign begins. glyph() runs inside this call but
  // waits on another flag; on the same one it would wait for itself.
  std::call_once(letter.placed[number],
                 [&] { letter.places[number] = inWholePixels(glyph(sign, true), part); });
  return letter.places[number];
}

QImage FontFace::paint(std::string_view sign, int advance, bool soft, int margin) const {
  const bool isColored = isPicture(sign);
  // Across, the picture is in parts of a pixel, so its margin is too; downwards it is in pixels.
  const int side = margin * key_.parts;
  QImage image(advance + 2 * side, height() + 2 * margin,
               isColored ? QImage::Format_ARGB32_Premultiplied : QImage::Format_Grayscale8);
  image.fill(isColored ? Qt::transparent : Qt::black);
  QPainter painter(&image);
  painter.setFont(soft ? font() : crispFont());
  painter.setPen(Qt::white);
  // Puts the pen on the baseline at (side, margin + ascent_), the point from which draw() counts
  // `left` and `top`.
  painter.translate(side, margin + ascent_);
  painter.drawText(QPoint(0, 0), joinedText(sign));
  return image;
}

Glyph FontFace::draw(std::string_view sign, int advance, bool soft) const {
  const int margin = em_ / 2 + 2;  // slanted and accented letters leave their cell
  const QImage image = paint(sign, advance, soft, margin);
  const bool mayHaveColors = image.format() != QImage::Format_Grayscale8;
  const auto coverage = [&](int x, int y) -> BYTE {
    const int part = mayHaveColors ? qAlpha(image.pixel(x, y)) : image.constScanLine(y)[x];
    return static_cast<BYTE>(soft ? part : part >= 128 ? 255 : 0);
  };
  QRect used;
  bool hasColors = false;
  for (int y = 0; y < image.height(); ++y) {
    for (int x = 0; x < image.width(); ++x) {
      if (!coverage(x, y)) continue;
      used |= QRect(x, y, 1, 1);
      // A letter comes in the white of the pen, a picture in colours of its own.
      const QRgb pixel = image.pixel(x, y);
      // Colours are multiplied by alpha here, so white ink with alpha 128 has a grey of about 128
      // too. Other colours are darker: pure red with alpha 255 has 87. The 15 leaves room for
      // rounding.
      hasColors = hasColors || (mayHaveColors && qGray(pixel) + 15 < qAlpha(pixel));
    }
  }
  Glyph glyph;
  glyph.advance = soft ? rounded(advanceOf(joinedText(sign), QFontMetricsF(font()))) : advance;
  if (hasColors) glyph.advance *= key_.parts;  // they aren't stretched
  glyph.left = used.x() - margin * key_.parts;
  // Counted from the baseline, so it is negative above: with a margin of 9 and an ascent of 13,
  // ink from row 12 on gives -10.
  glyph.top = used.y() - margin - ascent_;
  glyph.mask.width = used.width();
  glyph.mask.height = used.height();
  for (int y = used.top(); y <= used.bottom(); ++y) {
    for (int x = used.left(); x <= used.right(); ++x) {
      glyph.mask.bits.push_back(coverage(x, y));
      if (hasColors) glyph.mask.colors.push_back(image.pixel(x, y) & 0xFFFFFF);
    }
  }
  return glyph;
}

std::shared_ptr<const FontFace> FontFace::inDots() const {
  Key key = key_;
  key.em *= dotsPerPixel();
  key.width *= dotsPerPixel();
  return find(key);
}

// Finer only across, unlike inDots: em and width stay, and the constructor turns the parts into
// stretch.
std::shared_ptr<const FontFace> FontFace::inParts() const {
  Key key = key_;
  key.parts = partsOfPixel;
  return find(key);
}

std::shared_ptr<const FontFace> faceOf(const DeviceContext& context) {
  Font& font = *context.state.font.object;
  const Mapping& mapping = context.state.mapping;
  if (!mapping.scales()) return font.face();
  LOGFONT log = font.log;
  // The sign decides in emHeightOf between the em and the whole height, so it is set aside for the
  // scaling and put back, even where the mapping turns the axis over.
  const int sign = log.lfHeight < 0 ? -1 : 1;
  log.lfHeight = sign * std::max(1, std::abs(mapping.deviceHeight(log.lfHeight)));
  log.lfWidth = std::abs(mapping.deviceWidth(log.lfWidth));
  return FontFace::find(log);
}

}  // namespace platform::painting

using namespace platform::painting;

HFONT CreateFontIndirect(const LOGFONT* font) {
  if (!font) return {};
  LOGFONT log = *font;
  log.lfFaceName[LF_FACESIZE - 1] = 0;
  return HFONT(addGdiObject(std::make_shared<Font>(log)));
}

HFONT CreateFont(int height, int width, int escapement, int orientation, int weight, DWORD italic,
                 DWORD underline, DWORD strikeOut, DWORD charSet, DWORD outPrecision,
                 DWORD clipPrecision, DWORD quality, DWORD pitchAndFamily, LPCSTR face) {
  LOGFONT log{};
  log.lfHeight = height;
  log.lfWidth = width;
  log.lfEscapement = escapement;
  log.lfOrientation = orientation;
  log.lfWeight = weight;
  // Only zero or not zero counts; a plain cast to BYTE would turn 256 into 0.
  log.lfItalic = italic != 0;
  log.lfUnderline = underline != 0;
  log.lfStrikeOut = strikeOut != 0;
  log.lfCharSet = static_cast<BYTE>(charSet);
  log.lfOutPrecision = static_cast<BYTE>(outPrecision);
  log.lfClipPrecision = static_cast<BYTE>(clipPrecision);
  log.lfQuality = static_cast<BYTE>(quality);
  log.lfPitchAndFamily = static_cast<BYTE>(pitchAndFamily);
  if (face) std::strncpy(log.lfFaceName, face, LF_FACESIZE - 1);
  return CreateFontIndirect(&log);
}

namespace {

void fillMetrics(const FontFace& face, const LOGFONT& log, TEXTMETRIC& metrics) {
  metrics = {};
  metrics.tmHeight = face.height();
  metrics.tmAscent = face.ascent();
  metrics.tmDescent = face.descent();
  metrics.tmInternalLeading = face.height() - face.emHeight();
  metrics.tmAveCharWidth = face.averageWidth();
  metrics.tmMaxCharWidth = face.widest();
  metrics.tmWeight = log.lfWeight == FW_DONTCARE ? FW_NORMAL : log.lfWeight;
  metrics.tmDigitizedAspectX = metrics.tmDigitizedAspectY = 96;
  metrics.tmFirstChar = 0x20;
  metrics.tmLastChar = 0xFF;
  metrics.tmDefaultChar = '?';
  metrics.tmBreakChar = ' ';
  metrics.tmItalic = log.lfItalic;
  metrics.tmUnderlined = log.lfUnderline;
  metrics.tmStruckOut = log.lfStrikeOut;
  // TMPF_FIXED_PITCH means the opposite of its name: it is set for fonts whose letters differ in
  // width.
  metrics.tmPitchAndFamily =
      static_cast<BYTE>(TMPF_VECTOR | TMPF_TRUETYPE | (face.isFixed() ? FF_MODERN : FF_SWISS) |
                        (face.isFixed() ? 0 : TMPF_FIXED_PITCH));
}

// The height of 0 asks for the standard size, and its measures are written into the same LOGFONT
// before the callback sees it.
int tellFamily(const std::string& name, FONTENUMPROC callback, LPARAM data) {
  ENUMLOGFONT font{};
  std::strncpy(font.elfLogFont.lfFaceName, name.c_str(), LF_FACESIZE - 1);
  std::strncpy(font.elfFullName, name.c_str(), LF_FULLFACESIZE - 1);
  std::strncpy(font.elfStyle, "Regular", LF_FACESIZE - 1);
  font.elfLogFont.lfWeight = FW_NORMAL;
  TEXTMETRIC metrics;
  const auto face = FontFace::find(font.elfLogFont);
  fillMetrics(*face, font.elfLogFont, metrics);
  font.elfLogFont.lfHeight = metrics.tmHeight;
  font.elfLogFont.lfWidth = metrics.tmAveCharWidth;
  font.elfLogFont.lfPitchAndFamily = static_cast<BYTE>(
      (metrics.tmPitchAndFamily & 0xF0) | (face->isFixed() ? FIXED_PITCH : VARIABLE_PITCH));
  return callback(&font.elfLogFont, &metrics, TRUETYPE_FONTTYPE, data);
}

}  // namespace

// Without a name the listed faces are told; with one, unlisted names such as "Helv" are found as
// well. The result is the last answer of the callback, or 1 if nothing matched, and an answer of 0
// ends the round.
int EnumFontFamilies(HDC, LPCSTR family, FONTENUMPROC callback, LPARAM data) {
  if (!callback) return 0;
  std::vector<std::string> names;
  for (const FaceName& face : faceNames) {
    if (family ? platform::equalIgnoringCase(face.name, family) : face.listed)
      names.push_back(face.name);
  }
  for (const QString& host : hostFamilies()) {
    const std::string name = host.toStdString();
    if (!family || platform::equalIgnoringCase(name, family)) names.push_back(name);
  }
  int result = 1;
  for (const std::string& name : names) {
    result = tellFamily(name, callback, data);
    if (result == 0) break;
  }
  return result;
}

// The face is measured in device pixels. Its sizes go back to logical units without a sign, as a
// mapping may turn an axis over.
BOOL GetTextMetrics(HDC handle, LPTEXTMETRIC metrics) {
  const auto context = findContext(handle);
  if (!context || !metrics) return FALSE;
  fillMetrics(*faceOf(*context), context->state.font.object->log, *metrics);
  const Mapping& mapping = context->state.mapping;
  for (LONG* height :
       {&metrics->tmHeight, &metrics->tmAscent, &metrics->tmDescent, &metrics->tmInternalLeading}) {
    *height = std::abs(mapping.logicalHeight(*height));
  }
  for (LONG* width : {&metrics->tmAveCharWidth, &metrics->tmMaxCharWidth}) {
    *width = std::abs(mapping.logicalWidth(*width));
  }
  return TRUE;
}

// Without a buffer the answer is the size needed, with the zero; with one it is the number of
// bytes copied, without it. For "Arial" and enough room that is 6 and 5.
int GetTextFace(HDC handle, int size, LPSTR face) {
  const auto context = findContext(handle);
  if (!context) return 0;
  std::string_view name = faceNameOf(context->state.font.object->log);
  if (name.empty()) name = "Arial";
  if (!face) return static_cast<int>(name.size()) + 1;
  if (size <= 0) return 0;
  name = platform::cutToSize(name, static_cast<std::size_t>(size) - 1);
  face[name.copy(face, name.size())] = 0;
  return static_cast<int>(name.size());
}
