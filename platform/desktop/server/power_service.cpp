// Passes suspend and resume on to every program; they come from the host or from a test.
#include "platform/desktop/server/desktop.h"
#include "platform/desktop/server/host_power.h"
#include "platform/desktop/wire.h"

namespace platform {
namespace {

constexpr std::uint32_t suspended = 4;  // PBT_APMSUSPEND
constexpr std::uint32_t resumed = 7;    // PBT_APMRESUMESUSPEND

class PowerService : public DesktopService {
 public:
  explicit PowerService(Desktop& desktop) : desktop_(desktop) {
    // The callback goes through post, because services run on one thread and take no locks. It
    // holds the desktop, not the service, which is enough for the static tellAll.
    watchHostPower([&desktop](bool sleeps) {
      desktop.post([&desktop, sleeps] { tellAll(desktop, sleeps ? suspended : resumed); });
    });
  }
  // Nothing here has an answer: the reply is dropped and the caller refused.
  void call(ProgramNumber, std::string_view, Reply) override {}
  void notice(ProgramNumber, std::string_view bytes) override {
    WireReader message(bytes);
    const auto event = message.get<std::uint32_t>();
    // The event is passed on as it came, so it isn't limited to the two above.
    if (message.ok()) tellAll(desktop_, event);
  }

 private:
  static void tellAll(Desktop& desktop, std::uint32_t event) {
    desktop.notifyAll(Service::power, WireWriter().put(event).bytes());
  }
  Desktop& desktop_;
};

const ServiceEntry entry(Service::power, [](Desktop& desktop) -> std::unique_ptr<DesktopService> {
  return std::make_unique<PowerService>(desktop);
});

}  // namespace
}  // namespace platform
