/*
 * Decodes the audio stream of a file and converts it to 16-bit stereo at soundRate. Converted
 * samples wait in decoded_, and taken_ tells how many of them read has handed out. When they are
 * used up, decodeMore replaces them with those of the next piece.
 */
#include "platform/media/codecs/sound_reader.h"

#include <algorithm>
#include <cmath>

namespace platform::media {

std::unique_ptr<Sound> SoundReader::open(std::unique_ptr<std::istream> source) {
  std::unique_ptr<SoundReader> sound(new SoundReader);
  sound->stream_ = Stream::open(std::move(source), AVMEDIA_TYPE_AUDIO);
  if (!sound->stream_ || !sound->prepare()) return nullptr;
  return sound;
}

bool SoundReader::prepare() {
  const AVStream& info = stream_->info();
  const AVCodecContext& decoder = stream_->decoder();
  const double seconds = static_cast<double>(info.duration) * av_q2d(info.time_base);
  // An unknown duration is negative and gives a length of 0; the sound can still be read.
  length_ = static_cast<DWORD>(std::clamp(std::round(seconds * 1000), 0.0, 1e9));
  AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
  AVChannelLayout own = decoder.ch_layout;
  // Some files tell only the number of channels. The converter needs to know which they are, so
  // the usual layout for that number is taken.
  if (own.order == AV_CHANNEL_ORDER_UNSPEC) av_channel_layout_default(&own, own.nb_channels);
  SwrContext* converter = nullptr;
  swr_alloc_set_opts2(&converter, &stereo, AV_SAMPLE_FMT_S16, soundRate, &own, decoder.sample_fmt,
                      decoder.sample_rate, 0, nullptr);
  converter_.reset(converter);
  return converter && swr_init(converter) >= 0;
}

void SoundReader::seek(DWORD milliseconds) {
  stream_->seek(std::llround(milliseconds / 1000.0 / av_q2d(stream_->info().time_base)));
  swr_init(converter_.get());  // forgets what it holds
  // Samples from before the seek would otherwise be heard first.
  decoded_.clear();
  taken_ = 0;
}

// Fills the whole span unless the sound ends. A piece that is larger than the rest of the span is
// handed out over several calls.
std::size_t SoundReader::read(std::span<std::int16_t> samples) {
  std::size_t filled = 0;
  while (filled < samples.size() && (taken_ < decoded_.size() || decodeMore())) {
    const std::size_t count = std::min(samples.size() - filled, decoded_.size() - taken_);
    std::copy_n(decoded_.begin() + static_cast<std::ptrdiff_t>(taken_), count,
                samples.begin() + static_cast<std::ptrdiff_t>(filled));
    filled += count;
    taken_ += count;
  }
  return filled;
}

// False at the end.
bool SoundReader::decodeMore() {
  taken_ = 0;
  decoded_.clear();
  while (const AVFrame* const piece = stream_->next()) {
    // An upper bound for each channel, hence twice as many values: room for 1200 makes 2400.
    const int room = swr_get_out_samples(converter_.get(), piece->nb_samples);
    if (room <= 0) continue;
    decoded_.resize(static_cast<std::size_t>(room) * 2);
    auto* target = reinterpret_cast<std::uint8_t*>(decoded_.data());
    const int count =
        swr_convert(converter_.get(), &target, room,
                    const_cast<const std::uint8_t**>(piece->extended_data), piece->nb_samples);
    // Cut down to what really came. A failed conversion is negative, counts as nothing, and the
    // loop goes on to the next piece.
    decoded_.resize(static_cast<std::size_t>(std::max(count, 0)) * 2);
    if (!decoded_.empty()) return true;
  }
  return false;
}

}  // namespace platform::media
