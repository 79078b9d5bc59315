// The objects of this program that others hold, and the calls that come for them. Everything
// that touches an object runs on the thread that made it, as part of its message handling.
#pragma once

#include <map>
#include <mutex>
#include <set>

#include "platform/com/pointers.h"
#include "platform/desktop/channel.h"
#include "platform/desktop/wire.h"

namespace platform {

// Stands for another thread of this program, whatever its number.
inline constexpr ProgramNumber thisProgram = 0xFFFFFFFF;

class Exports {
 public:
  static Exports& instance();
  // A request of another program, or of another thread of this one.
  void handle(ProgramNumber caller, std::string_view request, Answer answer);

 private:
  struct Object {
    CComPtr<IUnknown> object;
    DWORD thread = 0;
    std::map<ProgramNumber, int> holders;
  };
  using Objects = std::map<std::uint32_t, Object>;

  Exports();
  void create(ProgramNumber caller, WireReader& request, Answer answer);
  void callObject(ProgramNumber caller, WireReader& request, bool query, Answer answer);
  // On the object's own thread.
  std::uint32_t hold(ProgramNumber caller, IUnknown* object);
  // The object only on its own thread; no thread: the caller holds none of this number.
  std::pair<CComPtr<IUnknown>, DWORD> find(ProgramNumber caller, std::uint32_t number);
  void release(ProgramNumber caller, std::uint32_t number);
  void programGone(ProgramNumber program);
  void threadEnds();
  // The last reference goes on the object's own thread.
  static void letGo(Object object);

  std::mutex lock_;
  Objects objects_;
  std::uint32_t lastNumber_ = 0;
  std::set<ProgramNumber> gone_;
};

}  // namespace platform
