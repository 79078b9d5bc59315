// This program's end of an object that lives in another program or on another thread: counts
// its users and makes a proxy for each interface that they ask for. When the last one lets go,
// the other side is told.
#pragma once

#include "platform/com/exports.h"
#include "platform/com/interfaces.h"

namespace platform {

class RemoteObject final : public IUnknown, public RemoteCaller {
 public:
  // Asks a program for a new object of a class that it serves. `error` tells whether it could be
  // reached; the result is the object's or the factory's own.
  static HRESULT create(ProgramNumber program, REFCLSID clsid, REFIID iid, void** object,
                        CallError& error);

  HRESULT QueryInterface(REFIID iid, void** object) override;
  ULONG AddRef() override { return ++references_; }
  ULONG Release() override;

  IUnknown& identity() override { return *this; }
  HRESULT call(REFIID iid, std::uint32_t method, std::string_view arguments,
               std::string& results) override;

 private:
  struct Facet {
    std::unique_ptr<IUnknown> proxy;
    void* pointer = nullptr;
  };
  RemoteObject(ProgramNumber program, std::uint32_t number) : program_(program), number_(number) {}
  ~RemoteObject() override;
  void* facet(REFIID iid, bool make);

  const ProgramNumber program_;
  const std::uint32_t number_;
  std::atomic<ULONG> references_ = 1;
  std::mutex lock_;
  std::map<IID, Facet> facets_;
};

}  // namespace platform
