// The pictures of a film, one after another or in any order.
#pragma once

extern "C" {
#include <libswscale/swscale.h>
}

#include "platform/media/codecs.h"
#include "platform/media/codecs/stream.h"

namespace platform::media {

class FilmReader final : public Film {
 public:
  static std::unique_ptr<Film> open(const std::string& file);

  int width() const override { return picture_.width; }
  int height() const override { return picture_.height; }
  int length() const override { return length_; }
  double rate() const override { return rate_; }
  const Picture& frame(int number) override;

 private:
  FilmReader() = default;
  bool readHeader();
  int numberOf(const AVFrame& piece) const;
  void convert(const AVFrame& piece);

  std::unique_ptr<Stream> stream_;
  struct FreeScaler {
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
  };
  std::unique_ptr<SwsContext, FreeScaler> scaler_;
  Picture picture_;
  int length_ = 0;
  double rate_ = 0;
  int shown_ = -1;
  int next_ = 0;  // the frame that is decoded next
};

}  // namespace platform::media
