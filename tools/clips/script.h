// The description of a clip, as README.md beside the clips explains it.
#pragma once

#include <filesystem>
#include <map>
#include <sstream>

#include "theme/colors.h"
#include "tools/clips/flash_writer.h"

namespace makeclip {

// Reads a description line by line. Throws what is wrong with it.
class Script {
 public:
  Script(const Colors& colors, std::filesystem::path icons)
      : colors_(colors), icons_(std::move(icons)) {}
  void read(const std::filesystem::path& file);

  std::string flash() const { return writer_.file(main_.frames, size_, rate_, background_); }
  // The last sound alone, as a WAV file.
  std::string wave() const;

 private:
  // What becomes of a thing from its first frame to its last.
  struct Course {
    double from;
    double to;
    double at(double time) const { return from + (to - from) * time; }
  };
  struct Shown {
    int character = 0;
    int first = 0;
    int last = 0;
    Course x{0, 0}, y{0, 0}, size{100, 100}, turn{0, 0}, fade{100, 100};
    bool isSmooth = false;  // slow at both ends
  };
  struct Event {
    int frame = 0;
    std::string action;
    std::string object;
  };
  struct Clip {
    std::string name;
    int length = 0;
    std::vector<Shown> shown;
    std::vector<Event> events;
    FlashWriter::Timeline frames;
  };

  void readLine(std::istringstream& words);
  void readElement(const std::string& kind, std::istringstream& words);
  void readIcon(const std::string& name);
  void readSound(std::istringstream& words);
  void readShown(std::istringstream& words);
  QColor color(const std::string& name) const;
  void endPart();
  void arrange(Clip& clip);
  void endClip();
  int find(const std::string& name) const;

  const Colors& colors_;
  const std::filesystem::path icons_;
  FlashWriter writer_;
  QSize size_{320, 240};
  double rate_ = 15;
  QColor background_ = Qt::white;
  std::map<std::string, int> characters_;
  std::vector<std::int16_t> sound_;
  std::string part_;  // the one being drawn
  std::vector<Area> areas_;
  Clip main_;
  Clip inner_;
};

}  // namespace makeclip
