/*
 * Decodes the video stream of a file into a single picture_, which frame hands out by reference
 * and later calls overwrite. It reads forward from next_ and has the Stream seek only for a frame
 * before shown_. Numbers of frames come from the timestamps of the decoded pieces.
 */
#include "platform/media/codecs/film_reader.h"

#include <algorithm>
#include <cmath>
#include <fstream>

namespace platform::media {

namespace {

constexpr int largestSide = 4096;
constexpr double slowest = 0.1, fastest = 100;  // frames in a second

}  // namespace

std::unique_ptr<Film> FilmReader::open(const std::string& file) {
  std::unique_ptr<FilmReader> film(new FilmReader);
  film->stream_ =
      Stream::open(std::make_unique<std::ifstream>(file, std::ios::binary), AVMEDIA_TYPE_VIDEO);
  if (!film->stream_ || !film->readHeader()) return nullptr;
  return film;
}

bool FilmReader::readHeader() {
  const AVStream& info = stream_->info();
  picture_.width = info.codecpar->width;
  picture_.height = info.codecpar->height;
  rate_ = av_q2d(info.avg_frame_rate.num ? info.avg_frame_rate : info.r_frame_rate);
  // Written as a negation so that a rate that is not a number, as from 0/0, is refused too.
  if (picture_.width <= 0 || picture_.width > largestSide || picture_.height <= 0 ||
      picture_.height > largestSide || !(rate_ >= slowest && rate_ <= fastest)) {
    return false;
  }
  const double seconds = static_cast<double>(info.duration) * av_q2d(info.time_base);
  // Without a count of frames the duration has to do: 10 seconds at 25 frames make 250. An unknown
  // duration is negative, becomes 0 and is refused below.
  const double frames =
      info.nb_frames > 0 ? static_cast<double>(info.nb_frames) : std::round(seconds * rate_);
  length_ = static_cast<int>(std::clamp(frames, 0.0, 1e9));
  picture_.pixels.assign(
      static_cast<std::size_t>(picture_.width) * static_cast<std::size_t>(picture_.height) * 4, 0);
  return length_ > 0;
}

int FilmReader::numberOf(const AVFrame& piece) const {
  // A piece without a timestamp counts as the one that was expected.
  if (piece.best_effort_timestamp == AV_NOPTS_VALUE) return next_;
  const double seconds =
      static_cast<double>(piece.best_effort_timestamp) * av_q2d(stream_->info().time_base);
  return static_cast<int>(std::lround(std::clamp(seconds * rate_, 0.0, 1e9)));
}

const Picture& FilmReader::frame(int number) {
  number = std::clamp(number, 0, length_ - 1);
  if (number < shown_) {
    // From frames to the units of the stream: frame 50 at 25 a second is 2 seconds, or 2000 units
    // of 1/1000. The seek may end earlier, so the loop below decodes up to the number.
    stream_->seek(std::llround(number / rate_ / av_q2d(stream_->info().time_base)));
    shown_ = -1;
    next_ = 0;
  }
  // Films build one picture on the one before.
  while (next_ <= number) {
    const AVFrame* const piece = stream_->next();
    // At the end of the stream the last picture stays.
    if (!piece) break;
    next_ = numberOf(*piece) + 1;
    convert(*piece);
  }
  shown_ = number;
  return picture_;
}

void FilmReader::convert(const AVFrame& piece) {
  // The library reuses the old scaler or frees it, so scaler_ must let go of it first. A piece may
  // differ in size or format from the one before.
  scaler_.reset(sws_getCachedContext(
      scaler_.release(), piece.width, piece.height, static_cast<AVPixelFormat>(piece.format),
      picture_.width, picture_.height, AV_PIX_FMT_BGR0, SWS_POINT, nullptr, nullptr, nullptr));
  if (!scaler_) return;
  std::uint8_t* const rows[] = {picture_.pixels.data()};
  const int sizes[] = {picture_.width * 4};
  sws_scale(scaler_.get(), piece.data, piece.linesize, 0, piece.height, rows, sizes);
}

}  // namespace platform::media
