// Writes Flash files: drawings, pictures, sounds and what happens in each frame.
#pragma once

#include <QColor>
#include <QImage>
#include <QPainterPath>
#include <QTransform>
#include <string>
#include <vector>

namespace makeclip {

// An area of one colour or, with two, of a gradient from above to below.
struct Area {
  QPainterPath path;
  QColor upper;
  QColor lower;
};

class FlashWriter {
 public:
  // One timeline; frames begin when showFrame has ended the one before.
  class Timeline {
   public:
    void place(int depth, int character, const QTransform& matrix, double alpha);
    void move(int depth, const QTransform& matrix, double alpha);
    void remove(int depth);
    void startSound(int character);
    void stop();
    void goTo(int frame);  // from 0; goes on playing
    void showFrame();

   private:
    friend class FlashWriter;
    void act(const std::string& actions);
    std::string tags_;
    int frames_ = 0;
  };

  // Each gives the character's number.
  int addShape(const std::vector<Area>& areas);
  int addPicture(const QImage& picture);                   // its middle is at 0, 0
  int addSound(const std::vector<std::int16_t>& samples);  // soundRate of them in a second
  int addClip(const Timeline& timeline);
  std::string file(const Timeline& main, QSize size, double rate, const QColor& background) const;

  static constexpr int soundRate = 22050;

 private:
  std::string tags_;
  int last_ = 0;
};

}  // namespace makeclip
