/*
 * Plays a Sound through a QAudioSink, which fetches its samples from a QIODevice. SoundOutput
 * itself only queues the start and the stop with postToScreen. Both jobs hold the Device, so it
 * outlives a SoundOutput that goes before they have run.
 */
#include "platform/media/codecs/sound_output.h"

#include <QAudioDevice>
#include <QAudioSink>
#include <QIODevice>
#include <QMediaDevices>

#include "platform/windows/manager/host/screen.h"

namespace platform::media {

namespace {

class Samples final : public QIODevice {
 public:
  explicit Samples(std::unique_ptr<Sound> sound) : sound_(std::move(sound)) { open(ReadOnly); }

 protected:
  qint64 readData(char* data, qint64 size) override {
    auto* const samples = reinterpret_cast<std::int16_t*>(data);
    // Qt counts in bytes, a Sound in single samples of two bytes: 4096 bytes ask for 2048 samples.
    return static_cast<qint64>(sound_->read({samples, static_cast<std::size_t>(size) / 2}) * 2);
  }
  qint64 writeData(const char*, qint64) override { return -1; }

 private:
  const std::unique_ptr<Sound> sound_;
};

QAudioFormat format() {
  QAudioFormat wanted;
  wanted.setSampleRate(soundRate);
  wanted.setChannelCount(2);
  wanted.setSampleFormat(QAudioFormat::Int16);
  return wanted;
}

}  // namespace

struct SoundOutput::Device {
  std::unique_ptr<Samples> samples;
  std::unique_ptr<QAudioSink> sink;

  void start(std::unique_ptr<Sound> sound) {
    // Nothing is made then, and the sound is released on return.
    if (!hasSoundDevice()) return;
    samples = std::make_unique<Samples>(std::move(sound));
    sink = std::make_unique<QAudioSink>(QMediaDevices::defaultAudioOutput(), format());
    sink->start(samples.get());
  }
  void stop() {
    // The sink goes first, since it reads from samples.
    sink.reset();
    samples.reset();
  }
};

SoundOutput::SoundOutput(std::unique_ptr<Sound> sound) : device_(std::make_shared<Device>()) {
  // A queued job must be copyable.
  postToScreen([device = device_, sound = std::make_shared<std::unique_ptr<Sound>>(
                                      std::move(sound))] { device->start(std::move(*sound)); });
}

SoundOutput::~SoundOutput() {
  // The job holds the Device and not this object, which is gone when it runs.
  postToScreen([device = device_] { device->stop(); });
}

bool hasSoundDevice() { return !QMediaDevices::audioOutputs().isEmpty(); }

}  // namespace platform::media
