// Any bytes as a Flash movie: it is read, played for a while and drawn.
#include "platform/media/flash/stage.h"

using namespace platform::flash;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  auto movie = Movie::read({data, size});
  if (!movie) return 0;
  Stage stage(std::make_shared<const Movie>(std::move(*movie)), [](int, bool) {});
  QImage picture(64, 48, QImage::Format_RGB32);
  picture.fill(stage.movie().background);
  for (int i = 0; i < 8; ++i) {
    stage.advance(true);
    QPainter painter(&picture);
    stage.draw(painter, picture.size());
  }
  stage.goTo(1);
  return 0;
}
