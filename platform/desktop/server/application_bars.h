// The bars that programs keep at the edges of the screens. Whoever came first keeps its place;
// the others are told when something moves and ask for theirs again.
#pragma once

#include <array>
#include <optional>
#include <set>
#include <vector>

#include "platform/desktop/bar_protocol.h"
#include "platform/desktop/server/desktop.h"
#include "platform/desktop/wire.h"

namespace platform {

class ApplicationBars : public DesktopService {
 public:
  explicit ApplicationBars(Desktop& desktop) : desktop_(desktop) {}
  void call(ProgramNumber caller, std::string_view request, Reply reply) override;
  void notice(ProgramNumber caller, std::string_view message) override;
  void programGone(ProgramNumber program) override;

 private:
  struct Owner {
    ProgramNumber program;
    std::uint32_t window;
    auto operator<=>(const Owner&) const = default;
  };
  struct Place {
    std::uint32_t edge;
    RECT area;
  };
  struct Bar {
    Owner owner;
    std::uint32_t message;
    std::optional<Place> place;
  };

  std::vector<Bar>::iterator find(const Owner& owner);
  bool add(const Owner& owner, std::uint32_t message);
  void remove(const Owner& owner);
  RECT place(Bar& bar, Place wanted);
  bool holdEdge(const Owner& owner, std::uint32_t edge, bool hold);
  void coversScreen(const Owner& window, bool covers);
  void barsMoved(const Owner& mover);
  void tell(const Bar& bar, std::uint32_t notification, std::uint32_t data);
  WireWriter& listPlaces(WireWriter& target) const;

  Desktop& desktop_;
  std::vector<Bar> bars_;  // in the order of their arrival
  std::array<std::optional<Owner>, edgeCount> edges_;
  std::set<Owner> covering_;
};

}  // namespace platform
