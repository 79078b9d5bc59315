/*
 * Lets FFmpeg read from a std::istream and decodes one stream of the file. open prepares the
 * format first and then the decoder, which needs the stream's parameters. After that next moves
 * packets from the format to the decoder until a frame comes out, and seek sets both to another
 * place.
 */
#include "platform/media/codecs/stream.h"

namespace platform::media {

namespace {

constexpr int bufferSize = 1 << 16;
constexpr char kinds[] = "avi,wav,mp3";  // others would only widen what a hostile file can reach
constexpr std::int64_t mostPixels = 4096 * 4096;

std::istream& streamOf(void* source) { return *static_cast<std::istream*>(source); }

int readBytes(void* source, std::uint8_t* buffer, int size) {
  std::istream& stream = streamOf(source);
  // An earlier read may have reached the end, and a stream in that state would refuse to read
  // again.
  stream.clear();
  stream.read(reinterpret_cast<char*>(buffer), size);
  const auto count = static_cast<int>(stream.gcount());
  return count > 0 ? count : AVERROR_EOF;
}

std::int64_t seekBytes(void* source, std::int64_t place, int from) {
  std::istream& stream = streamOf(source);
  stream.clear();
  // Here the library asks for the size and doesn't want to move, so the place is restored.
  if (from & AVSEEK_SIZE) {
    const auto before = stream.tellg();
    stream.seekg(0, std::ios::end);
    const std::int64_t size = stream.tellg();
    stream.seekg(before);
    return size;
  }
  constexpr std::ios::seekdir directions[] = {std::ios::beg, std::ios::cur, std::ios::end};
  stream.seekg(place, directions[from & 3]);
  return stream ? static_cast<std::int64_t>(stream.tellg()) : -1;
}

}  // namespace

std::unique_ptr<Stream> Stream::open(std::unique_ptr<std::istream> source, AVMediaType kind) {
  av_log_set_level(AV_LOG_QUIET);
  std::unique_ptr<Stream> stream(new Stream);
  // A file that couldn't be opened is refused here.
  if (!*source || !stream->openFormat(std::move(source)) || !stream->openDecoder(kind))
    return nullptr;
  return stream;
}

Stream::~Stream() {
  format_.reset();  // reads to its end
  // The context doesn't free its buffer. It is taken from there because the library may have
  // replaced the one that openFormat allocated.
  if (reader_) av_freep(&reader_->buffer);
}

bool Stream::openFormat(std::unique_ptr<std::istream> source) {
  source_ = std::move(source);
  auto* const buffer = static_cast<unsigned char*>(av_malloc(bufferSize));
  reader_.reset(
      avio_alloc_context(buffer, bufferSize, 0, source_.get(), readBytes, nullptr, seekBytes));
  AVFormatContext* format = avformat_alloc_context();
  format->pb = reader_.get();
  format->format_whitelist = av_strdup(kinds);
  // Until this succeeds format is a bare pointer, or format_ would free it a second time.
  if (avformat_open_input(&format, nullptr, nullptr, nullptr) < 0) return false;  // frees it
  format_.reset(format);
  return avformat_find_stream_info(format, nullptr) >= 0;
}

bool Stream::openDecoder(AVMediaType kind) {
  const AVCodec* codec = nullptr;
  index_ = av_find_best_stream(format_.get(), kind, -1, -1, &codec, 0);
  if (index_ < 0 || !codec) return false;
  // Packets of the other streams are of no use here, so the format may skip them.
  for (unsigned i = 0; i < format_->nb_streams; ++i)
    if (static_cast<int>(i) != index_) format_->streams[i]->discard = AVDISCARD_ALL;
  decoder_.reset(avcodec_alloc_context3(codec));
  decoder_->thread_count = 1;
  decoder_->max_pixels = mostPixels;
  return avcodec_parameters_to_context(decoder_.get(), info().codecpar) >= 0 &&
         avcodec_open2(decoder_.get(), codec, nullptr) >= 0;
}

// The frame belongs to the Stream and is overwritten by the next call.
const AVFrame* Stream::next() {
  for (;;) {
    const int received = avcodec_receive_frame(decoder_.get(), frame_.get());
    if (received == 0) return frame_.get();
    if (received == AVERROR_EOF || drained_) return nullptr;
    if (av_read_frame(format_.get(), packet_.get()) < 0) {
      // An error in reading counts as the end. The empty packet makes the decoder give out the
      // frames that it still holds, and drained_ keeps the loop from reading on.
      drained_ = true;
      avcodec_send_packet(decoder_.get(), nullptr);
    } else {
      if (packet_->stream_index == index_) avcodec_send_packet(decoder_.get(), packet_.get());
      av_packet_unref(packet_.get());
    }
  }
}

void Stream::seek(std::int64_t time) {
  // Where the format can't find the time, it goes back to the start of the file.
  if (av_seek_frame(format_.get(), index_, time, AVSEEK_FLAG_BACKWARD) < 0)
    av_seek_frame(format_.get(), index_, 0, AVSEEK_FLAG_BYTE);
  // Drops frames from the old place and makes a decoder that was drained take packets again.
  avcodec_flush_buffers(decoder_.get());
  drained_ = false;
}

}  // namespace platform::media
