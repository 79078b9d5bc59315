/*
 * Runs the timelines of a movie and paints what they have placed. Stage hands each step to its
 * main Scene; a Scene applies the changes of its frames to placed_, makes child Scenes for
 * characters that are timelines themselves, and then follows the frame's actions, which may jump
 * on. The counters in Stage are shared by the whole tree of Scenes, so nested clips use up one
 * common budget.
 */
#include "platform/media/flash/stage.h"

namespace platform::flash {

namespace {

constexpr int deepestScene = 16;

// Textures stay as they are, since drawShape() fades them by opacity. A brush made from a gradient
// starts without a transform, so the old one is carried over.
QBrush changed(const QBrush& brush, const ColorChange& change) {
  if (change.isPlain() || brush.style() == Qt::TexturePattern) return brush;
  if (!brush.gradient()) return change(brush.color());
  QGradient gradient = *brush.gradient();
  QGradientStops stops = gradient.stops();
  for (auto& [at, color] : stops) color = change(color);
  gradient.setStops(stops);
  QBrush result(gradient);
  result.setTransform(brush.transform());
  return result;
}

void drawShape(QPainter& painter, const Shape& shape, const ColorChange& color, int& room) {
  for (const auto& [path, brush, lineWidth] : shape.parts) {
    // Paid before drawing, and the caller sees the negative rest: with 10 left, a path of 12
    // elements leaves -2 and is not drawn, and Scene::draw() ends too.
    if ((room -= path.elementCount()) < 0) return;
    const QBrush paint = changed(brush, color);
    // Pictures only fade.
    const bool isTexture = brush.style() == Qt::TexturePattern;
    painter.setOpacity(isTexture ? std::clamp(color.factor[3], 0.0, 1.0) : 1);
    if (lineWidth == 0) {
      painter.fillPath(path, paint);
    } else {
      painter.strokePath(path, QPen(paint, lineWidth, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    }
  }
}

}  // namespace

Scene::Scene(Stage& stage, const Timeline& frames, int depth)
    : stage_(stage), frames_(frames), depth_(depth) {
  ++stage_.scenes_;
  if (frames_.empty()) return;
  apply(frames_[0], true);
  act(frames_[0].actions);
}

Scene::~Scene() { --stage_.scenes_; }

void Scene::place(const Placement& placement) {
  if (placed_.size() == Stage::mostPlaced && !placed_.contains(placement.depth)) return;
  Placed& placed = placed_[placement.depth];
  // Only another character makes a new scene; a placement that repeats the character moves the
  // clip without starting it over.
  if (placement.character && placed.character != *placement.character) {
    placed.character = *placement.character;
    placed.scene = makeScene(placement.depth, placed.character);
  }
  if (placement.matrix) placed.matrix = *placement.matrix;
  if (placement.color) placed.color = *placement.color;
}

std::unique_ptr<Scene> Scene::makeScene(int depth, int character) {
  // During a replay by goTo(), a clip with the same depth and character is taken over as it runs,
  // before the limits are asked.
  const auto old = before_.find(depth);
  if (old != before_.end() && old->second.character == character)
    return std::move(old->second.scene);
  const auto& characters = stage_.movie().characters;
  const auto found = characters.find(character);
  const auto* const frames =
      found == characters.end() ? nullptr : std::get_if<Timeline>(&found->second);
  if (!frames || depth_ == deepestScene || stage_.scenes_ >= Stage::mostScenes) return nullptr;
  return std::make_unique<Scene>(stage_, *frames, depth_ + 1);
}

void Scene::apply(const Frame& frame, bool withSounds) {
  for (const auto& change : frame.changes) {
    if (++stage_.changes_ > Stage::mostChanges) return;
    if (const auto* const placement = std::get_if<Placement>(&change)) {
      place(*placement);
    } else if (const auto* const removal = std::get_if<Removal>(&change)) {
      placed_.erase(removal->depth);
    } else if (withSounds) {
      const auto& [character, stops] = std::get<SoundStart>(change);
      stage_.hear_(character, stops);
    }
  }
}

void Scene::goTo(int frame) {
  if (frames_.empty()) return;
  frame = std::clamp(frame, 0, static_cast<int>(frames_.size()) - 1);
  int next = frame_ + 1;
  // Frames hold only changes, so the way back replays from the start: 5 to 2 applies 0, 1 and 2,
  // while 5 to 8 applies 6, 7 and 8. Only the frame arrived at starts sounds.
  if (frame <= frame_) {
    before_ = std::exchange(placed_, {});
    next = 0;
  }
  for (; next <= frame; ++next) apply(frames_[static_cast<std::size_t>(next)], next == frame);
  // Clips that were not taken over end here. frame_ must be set before act(), whose actions count
  // from it and may call goTo() again.
  before_.clear();
  frame_ = frame;
  act(frames_[static_cast<std::size_t>(frame)].actions);
}

void Scene::act(const std::vector<Action>& actions) {
  const auto jump = [this](int frame) {
    // goTo() and act() call each other; without this count two frames that jump to one another
    // would never end.
    if (++stage_.jumps_ <= Stage::mostJumps && frame != frame_) goTo(frame);
  };
  for (const auto& [kind, frame] : actions) {
    switch (kind) {
      case Action::play:
        isPlaying_ = true;
        break;
      case Action::stop:
        isPlaying_ = false;
        break;
      case Action::next:
      case Action::previous:
        isPlaying_ = false;
        jump(frame_ + (kind == Action::next ? 1 : -1));
        break;
      case Action::goToFrame:
        isPlaying_ = false;  // a command to play may follow
        jump(frame);
        break;
    }
  }
}

void Scene::advance(bool loops) {
  // Clips step before their parent, so one that the parent's new frame brings in is not stepped in
  // the same call.
  for (auto& [depth, placed] : placed_)
    if (placed.scene) placed.scene->advance(true);
  const int count = static_cast<int>(frames_.size());
  if (!isPlaying_ || count < 2) return;
  if (frame_ + 1 < count) {
    goTo(frame_ + 1);
  } else if (loops) {
    goTo(0);
  } else {
    isPlaying_ = false;
  }
}

void Scene::draw(QPainter& painter, const ColorChange& color, int& room) const {
  for (const auto& [depth, placed] : placed_) {
    if (--room < 0) return;
    const QTransform before = painter.transform();
    painter.setTransform(placed.matrix, true);
    const ColorChange both = color * placed.color;
    if (placed.scene) {
      placed.scene->draw(painter, both, room);
    } else if (const auto found = stage_.movie().characters.find(placed.character);
               found != stage_.movie().characters.end()) {
      if (const auto* const shape = std::get_if<Shape>(&found->second))
        drawShape(painter, *shape, both, room);
    }
    painter.setTransform(before);
  }
}

// main_ has to stay the last member: its constructor applies the first frame and needs the movie,
// the counters and hear_.
Stage::Stage(std::shared_ptr<const Movie> movie, SoundHandler hear)
    : movie_(std::move(movie)), hear_(std::move(hear)), main_(*this, movie_->frames, 0) {}

void Stage::goTo(int frame) {
  jumps_ = changes_ = 0;
  main_.goTo(frame);
}

void Stage::advance(bool loops) {
  jumps_ = changes_ = 0;
  main_.advance(loops);
}

void Stage::draw(QPainter& painter, const QSizeF& room) const {
  const QRectF& stage = movie_->stage;
  // The smaller scale lets both sides fit: a stage of 200 x 100 in a room of 400 x 400 gets min(2,
  // 4) = 2 and starts 100 below the top.
  const double scale = std::min(room.width() / stage.width(), room.height() / stage.height());
  painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
  painter.translate((room.width() - stage.width() * scale) / 2,
                    (room.height() - stage.height() * scale) / 2);
  painter.scale(scale, scale);
  painter.translate(-stage.topLeft());
  int points = mostPoints;
  main_.draw(painter, {}, points);
}

}  // namespace platform::flash
