// Which program serves which COM class, and who waits for one that is being started.
#pragma once

#include <vector>

#include "platform/desktop/server/desktop.h"
#include "platform/desktop/wire.h"

namespace platform {

class ClassTable : public DesktopService {
 public:
  void call(ProgramNumber caller, std::string_view request, Reply reply) override;
  void notice(ProgramNumber caller, std::string_view message) override;
  void programGone(ProgramNumber program) override;

 private:
  struct Served {
    GUID clsid;
    ProgramNumber program;
    std::uint32_t cookie;
    bool singleUse;
  };
  struct Start {
    ProgramNumber starter;
    std::vector<Reply> waiting;
  };

  void find(ProgramNumber caller, const GUID& clsid, bool mayStart, const Reply& reply);
  // False: nobody serves it.
  bool answerFrom(const GUID& clsid, const Reply& reply);
  void startFailed(const GUID& clsid);

  std::vector<Served> served_;
  std::map<GUID, Start> starts_;
};

}  // namespace platform
