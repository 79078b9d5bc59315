// One stream of a media file, decoded piece by piece.
#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <istream>
#include <memory>

namespace platform::media {

template <auto freeIt>
struct Free {
  template <class Record>
  void operator()(Record* record) const {
    freeIt(&record);
  }
};

class Stream {
 public:
  // Null for a file without such a stream, or of a kind that clips don't have.
  static std::unique_ptr<Stream> open(std::unique_ptr<std::istream> source, AVMediaType kind);
  ~Stream();
  Stream(const Stream&) = delete;
  Stream& operator=(const Stream&) = delete;

  const AVStream& info() const { return *format_->streams[index_]; }
  const AVCodecContext& decoder() const { return *decoder_; }

  // The next piece, null behind the last one. What can't be read is passed over.
  const AVFrame* next();
  // To the last place from which pieces can be decoded, not after the time.
  void seek(std::int64_t time);

 private:
  Stream() = default;
  bool openFormat(std::unique_ptr<std::istream> source);
  bool openDecoder(AVMediaType kind);

  std::unique_ptr<std::istream> source_;
  std::unique_ptr<AVIOContext, Free<avio_context_free>> reader_;
  std::unique_ptr<AVFormatContext, Free<avformat_close_input>> format_;
  std::unique_ptr<AVCodecContext, Free<avcodec_free_context>> decoder_;
  std::unique_ptr<AVPacket, Free<av_packet_free>> packet_{av_packet_alloc()};
  std::unique_ptr<AVFrame, Free<av_frame_free>> frame_{av_frame_alloc()};
  int index_ = 0;
  bool drained_ = false;
};

}  // namespace platform::media
