// A movie at work: which frame it and the clips in it have reached, and what is seen then.
#pragma once

#include <QPainter>
#include <functional>
#include <memory>

#include "platform/media/flash/movie.h"

namespace platform::flash {

class Stage;

// One timeline that runs. The clips that are placed in it run on their own.
class Scene {
 public:
  Scene(Stage& stage, const Timeline& frames, int depth);
  ~Scene();

  int frame() const { return frame_; }
  bool isPlaying() const { return isPlaying_; }
  void setPlaying(bool playing) { isPlaying_ = playing; }
  void goTo(int frame);
  void advance(bool loops);
  // `room` counts down with what is drawn; where it ends, the picture does.
  void draw(QPainter& painter, const ColorChange& color, int& room) const;

 private:
  struct Placed {
    int character = -1;
    QTransform matrix;
    ColorChange color;
    std::unique_ptr<Scene> scene;
  };
  void apply(const Frame& frame, bool withSounds);
  void place(const Placement& placement);
  std::unique_ptr<Scene> makeScene(int depth, int character);
  void act(const std::vector<Action>& actions);

  Stage& stage_;
  const Timeline& frames_;
  const int depth_;
  int frame_ = 0;
  bool isPlaying_ = true;
  std::map<int, Placed> placed_;
  std::map<int, Placed> before_;  // while it goes back: clips that are there again go on
};

class Stage {
 public:
  using SoundHandler = std::function<void(int character, bool stops)>;

  Stage(std::shared_ptr<const Movie> movie, SoundHandler hear);

  const Movie& movie() const { return *movie_; }
  int frame() const { return main_.frame(); }
  bool isPlaying() const { return main_.isPlaying(); }

  void setPlaying(bool playing) { main_.setPlaying(playing); }
  void goTo(int frame);
  void advance(bool loops);
  // As large as fits, in the middle.
  void draw(QPainter& painter, const QSizeF& room) const;

 private:
  friend class Scene;
  // A file may want more than any computer has.
  static constexpr int mostScenes = 1000, mostJumps = 20;
  static constexpr std::size_t mostPlaced = 1000;  // in one scene
  static constexpr int mostChanges = 200'000;      // in one step
  static constexpr int mostPoints = 200'000;       // in one picture

  const std::shared_ptr<const Movie> movie_;
  const SoundHandler hear_;
  int scenes_ = 0;
  int jumps_ = 0;  // in this step
  int changes_ = 0;
  Scene main_;
};

}  // namespace platform::flash
