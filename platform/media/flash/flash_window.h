// The window of the Flash control: the movie, its time, its sounds and its picture.
#pragma once

#include "platform/media/codecs.h"
#include "platform/media/flash/stage.h"
#include "platform/messages/messages.h"

namespace platform::flash {

class FlashWindow {
 public:
  static LPCSTR windowClass();
  static std::shared_ptr<FlashWindow> of(HWND window);

  explicit FlashWindow(HWND window) : window_(window) {}

  // An empty movie where there is none. Begins to play.
  void load(const std::string& path);
  const std::string& path() const { return path_; }
  int length() const;
  int frame() const { return stage_ ? stage_->frame() : 0; }
  bool isPlaying() const { return stage_ && runs_ && stage_->isPlaying(); }
  void play();
  void stop();  // all of it, with the clips inside and the sounds
  void goTo(int frame);

  bool loops = true;
  void setBackground(std::optional<QColor> color);
  std::optional<QColor> background() const { return background_; }

  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  void hear(int character, bool stops);
  void step();
  void paint(HDC context);

  const HWND window_;
  std::string path_;
  std::shared_ptr<const Movie> movie_;
  std::unique_ptr<Stage> stage_;
  std::map<int, std::unique_ptr<media::Output>> sounds_;
  std::optional<QColor> background_;  // in place of the movie's
  bool runs_ = false;
  DWORD started_ = 0;
  DWORD steps_ = 0;  // since then
};

}  // namespace platform::flash
