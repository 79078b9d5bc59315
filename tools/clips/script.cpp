/*
 * Turns a written description into the characters and frames of a Flash file, or into a WAV of its
 * last sound. Each line goes through readLine(); shapes gather in areas_ until endPart() gives
 * them to the writer and keeps the number it returns under the part's name in characters_. Lines
 * about frames wait in main_ or, between clip and end, in inner_, until arrange() plays them frame
 * by frame into a timeline. A thing must be defined before a show line names it, and flash() and
 * wave() are of use only after read().
 */
#include "tools/clips/script.h"

#include <QFont>
#include <cmath>
#include <fstream>
#include <numbers>

namespace makeclip {

namespace {

[[noreturn]] void fail(const std::string& reason) { throw std::runtime_error(reason); }

template <class Value>
Value next(std::istringstream& words, const char* what) {
  Value value;
  if (!(words >> value)) fail(std::string(what) + " is missing");
  return value;
}

// "20" or, for a change, "20>80"
std::pair<double, double> course(const std::string& text) {
  const std::size_t arrow = text.find('>');
  // stod stops at the arrow, so "20>80" gives 20 here and 80 from the rest, while "20" gives 20
  // twice. Text that is no number throws, and read() adds the place.
  const double from = std::stod(text);
  return {from, arrow == text.npos ? from : std::stod(text.substr(arrow + 1))};
}

// A bell: a tone and two above it, which fade sooner.
void addNote(std::vector<std::int16_t>& samples, double pitch, double milliseconds, double volume) {
  constexpr double rate = FlashWriter::soundRate, attack = 0.005;
  const auto count = static_cast<int>(rate * milliseconds / 1000);
  for (int i = 0; i < count; ++i) {
    const double time = i / rate, left = (count - i) / rate;
    double value = 0;
    // The tones have strengths 1, 1/4 and 1/9, and the third fades three times as fast as the
    // first.
    for (const int overtone : {1, 2, 3})
      value += std::sin(2 * std::numbers::pi * pitch * overtone * time) *
               std::exp(-4 * time * overtone) / (overtone * overtone);
    // The first and last 5 ms, about 110 samples, rise and fall in a straight line; a sudden start
    // or end would click.
    value *= std::min({1.0, time / attack, left / attack});
    // The three tones together reach at most 1.36, so a volume of 150 gives at most 32667 and
    // still fits into 16 bits.
    samples.push_back(static_cast<std::int16_t>(value * volume * 160));
  }
}

// Lowest byte first, as WAV wants it: 22050 is 0x5622 and becomes 22 56 00 00.
std::string bytes(std::uint32_t value, int size = 4) {
  std::string text;
  for (int i = 0; i < size; ++i) text += static_cast<char>(value >> (8 * i));
  return text;
}

}  // namespace

void Script::read(const std::filesystem::path& file) {
  std::ifstream in(file);
  if (!in) fail("cannot read " + file.string());
  int number = 0;
  try {
    for (std::string line; std::getline(in, line);) {
      ++number;
      std::istringstream words(line);
      // On a blank line the stream is already at its end, so good() is false and the line is
      // skipped like a remark.
      if ((words >> std::ws).peek() != '#' && words.good()) readLine(words);
    }
    // No command follows the last part to end it. The main clip is arranged only now because its
    // length, things and events may stand anywhere in the file.
    endPart();
    arrange(main_);
  } catch (const std::exception& error) {
    fail(file.string() + ":" + std::to_string(number) + ": " + error.what());
  }
}

void Script::readLine(std::istringstream& words) {
  const auto command = next<std::string>(words, "a command");
  if (command == "stage") {
    // Braces evaluate from left to right, so the width is read before the height; arguments in
    // round brackets would have no fixed order.
    size_ = {next<int>(words, "the width"), next<int>(words, "the height")};
    rate_ = next<double>(words, "the frames in a second");
    main_.length = next<int>(words, "the length");
    background_ = color(next<std::string>(words, "the background"));
  } else if (command == "part") {
    endPart();
    part_ = next<std::string>(words, "the part's name");
  } else if (command == "clip") {
    endPart();
    // While inner_ has a name, show and frame lines go to it instead of main_.
    inner_.name = next<std::string>(words, "the clip's name");
    inner_.length = next<int>(words, "its length");
  } else if (command == "end") {
    endClip();
  } else if (command == "sound") {
    readSound(words);
  } else if (command == "show") {
    // The part being drawn needs its number first, or find() would not know it.
    endPart();
    readShown(words);
  } else if (command == "frame") {
    Event event;
    event.frame = next<int>(words, "the frame");
    event.action = next<std::string>(words, "what happens");
    // May be absent: "stop" needs no object.
    words >> event.object;
    (inner_.name.empty() ? main_ : inner_).events.push_back(event);
  } else {
    readElement(command, words);
  }
}

QColor Script::color(const std::string& name) const {
  return name[0] == '#' ? QColor(QString::fromStdString(name)) : colors_[name];
}

// --- What is seen and heard ---

void Script::readElement(const std::string& kind, std::istringstream& words) {
  if (part_.empty()) fail("\"" + kind + "\" is neither a command nor in a part");
  if (kind == "icon") return readIcon(next<std::string>(words, "the icon"));
  const auto x = next<double>(words, "x"), y = next<double>(words, "y");
  QPainterPath path;
  // Under Qt's default rule, odd-even, the overlap of two outlines would count as a hole.
  path.setFillRule(Qt::WindingFill);
  if (kind == "circle") {
    const auto radius = next<double>(words, "the radius");
    path.addEllipse(QPointF(x, y), radius, radius);
  } else if (kind == "box") {
    const auto width = next<double>(words, "the width"), height = next<double>(words, "the height"),
               corner = next<double>(words, "the corners' radius");
    path.addRoundedRect(x, y, width, height, corner, corner);
  } else if (kind == "text" || kind == "title") {  // x is the middle
    QFont font("Liberation Sans");
    font.setPixelSize(next<int>(words, "the size"));
    font.setBold(kind == "title");
    const auto ink = next<std::string>(words, "the colour");
    std::string text;
    // The rest of the line with its spaces is the text, which is why size and colour stand before
    // it.
    std::getline(words >> std::ws, text);
    path.addText(0, 0, font, QString::fromStdString(text));
    // The width is known only after drawing at 0. A box from 1 to 41 has its middle at 21, so for
    // x = 100 it moves by 79. y is the baseline.
    path.translate(x - path.boundingRect().center().x(), y);
    areas_.push_back({path, color(ink), {}});
    return;
  } else {
    fail("\"" + kind + "\" is unknown");
  }
  const auto upper = next<std::string>(words, "the colour");
  std::string lower;
  // The second colour is optional; without it the area gets an invalid QColor.
  areas_.push_back({path, color(upper), words >> lower ? color(lower) : QColor()});
}

void Script::readIcon(const std::string& name) {
  const QImage picture(QString::fromStdString((icons_ / (name + ".png")).string()));
  if (picture.isNull()) fail("there is no icon " + name);
  characters_[part_] = writer_.addPicture(picture);
  // With the name gone, endPart() cannot replace the picture by a shape, and another element needs
  // a new part line.
  part_.clear();
}

void Script::endPart() {
  // Does nothing without an open part, so callers need not check. A name used again counts for
  // later show lines only, as earlier ones already hold their number.
  if (!part_.empty() && !areas_.empty()) characters_[part_] = writer_.addShape(areas_);
  part_.clear();
  areas_.clear();
}

void Script::readSound(std::istringstream& words) {
  const auto name = next<std::string>(words, "the sound's name");
  const auto volume = next<double>(words, "the volume");
  sound_.clear();
  double pitch, milliseconds;
  // Reads pairs such as 880:120, which adds 2646 samples, and stops at the first word that does
  // not fit.
  for (char colon; words >> pitch >> colon >> milliseconds;)
    addNote(sound_, pitch, milliseconds, volume);
  if (sound_.empty()) fail("the sound has no notes");
  characters_[name] = writer_.addSound(sound_);
}

std::string Script::wave() const {
  if (sound_.empty()) fail("there is no sound");
  std::string samples;
  for (const std::int16_t sample : sound_) samples += bytes(static_cast<std::uint16_t>(sample), 2);
  constexpr std::uint32_t rate = FlashWriter::soundRate;
  const std::string format =
      bytes(1, 2) + bytes(1, 2) + bytes(rate) + bytes(rate * 2) + bytes(2, 2) + bytes(16, 2);
  // The format takes 16 bytes. The outer size counts from "WAVE" on, so 2205 samples make 4410
  // bytes of data and a body of 4446. Samples of two bytes keep the data even, so no filling byte
  // is needed.
  const std::string body = "WAVEfmt " + bytes(16) + format + "data" +
                           bytes(static_cast<std::uint32_t>(samples.size())) + samples;
  return "RIFF" + bytes(static_cast<std::uint32_t>(body.size())) + body;
}

// --- When and where ---

int Script::find(const std::string& name) const {
  const auto found = characters_.find(name);
  if (found == characters_.end()) fail("there is no \"" + name + "\"");
  return found->second;
}

void Script::readShown(std::istringstream& words) {
  Shown shown;
  shown.character = find(next<std::string>(words, "what to show"));
  char dash;
  // "1-20" is read as number, sign, number; both frames belong to the span.
  if (!(words >> shown.first >> dash >> shown.last)) fail("the frames are missing");
  for (std::string key; words >> key;) {
    if (key == "smooth") {
      shown.isSmooth = true;
      continue;
    }
    const auto value = next<std::string>(words, key.c_str());
    // The pointers lead into the local shown, so the values must be set before it is copied into
    // the list below.
    const std::map<std::string, Course*> known = {{"x", &shown.x},
                                                  {"y", &shown.y},
                                                  {"size", &shown.size},
                                                  {"turn", &shown.turn},
                                                  {"fade", &shown.fade}};
    const auto target = known.find(key);
    if (target == known.end()) fail("\"" + key + "\" is unknown");
    const auto [from, to] = course(value);
    *target->second = {from, to};
  }
  (inner_.name.empty() ? main_ : inner_).shown.push_back(shown);
}

void Script::arrange(Clip& clip) {
  for (int frame = 1; frame <= clip.length; ++frame) {
    int depth = 0;
    for (const Shown& shown : clip.shown) {
      // Counted even for things not in this frame, so each show line keeps one depth throughout,
      // and later lines lie above earlier ones.
      ++depth;
      if (frame == shown.last + 1) clip.frames.remove(depth);
      if (frame < shown.first || frame > shown.last) continue;
      // Runs from 0 to 1: with frames 1-5, frame 2 is at 0.25. A single frame would divide by
      // zero.
      double time =
          shown.last == shown.first ? 0 : double(frame - shown.first) / (shown.last - shown.first);
      // Slow at both ends: 0.25 becomes about 0.16, while 0, 0.5 and 1 stay.
      if (shown.isSmooth) time = time * time * (3 - 2 * time);
      // Qt applies the last step first: size, then turn, then shift. So a thing turns about its
      // own 0, 0 and its shift is not scaled.
      QTransform place;
      place.translate(shown.x.at(time), shown.y.at(time));
      place.rotate(shown.turn.at(time));
      place.scale(shown.size.at(time) / 100, shown.size.at(time) / 100);
      const double alpha = shown.fade.at(time) / 100;
      if (frame == shown.first)
        clip.frames.place(depth, shown.character, place, alpha);
      else
        clip.frames.move(depth, place, alpha);
    }
    // Names of sounds are looked up only here, so a sound may be described after the frame line
    // that starts it.
    for (const auto& [when, action, object] : clip.events) {
      if (when != frame) continue;
      // Descriptions count frames from 1 and goTo() from 0, so "goto 1" leads to the first frame.
      if (action == "stop")
        clip.frames.stop();
      else if (action == "goto")
        clip.frames.goTo(std::stoi(object) - 1);
      else if (action == "sound")
        clip.frames.startSound(find(object));
      else
        fail("\"" + action + "\" is unknown");
    }
    // Closes the frame; what belongs to it must have been added before.
    clip.frames.showFrame();
  }
}

void Script::endClip() {
  endPart();
  if (inner_.name.empty()) fail("no clip has begun");
  // The frames must be complete before the writer takes them. Afterwards the clip is a character
  // like any other, and emptying inner_ sends the next lines to main_ again.
  arrange(inner_);
  characters_[inner_.name] = writer_.addClip(inner_.frames);
  inner_ = {};
}

}  // namespace makeclip
