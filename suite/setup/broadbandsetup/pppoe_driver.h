// The driver for DSL access over a network card.
#pragma once

#include "platform/classlib/classlib.h"
#include "suite/basekit/programs/bound_library.h"

// One of the computer's network adapters, as the driver's utility library describes it.
struct NetworkAdapter {
  enum Kind { networkCard = 1, dialUpAdapter = 2 };
  int kind = 0;
  char texts[9][100] = {};
  const char* Description() const { return texts[1]; }
  bool IsBound() const { return *texts[3] && *texts[4]; }
};

// Whether the driver and what it needs are there. Its version stands in the registry; about
// adapters its utility library is asked, which comes with the installation medium and may be
// missing.
class PppoeDriver {
 public:
  PppoeDriver();
  ~PppoeDriver();
  PppoeDriver(const PppoeDriver&) = delete;
  PppoeDriver& operator=(const PppoeDriver&) = delete;

  bool Initialize();  // false without the utility library
  bool HasNetworkCard();
  bool HasDialUpNetworking();
  bool IsCurrent() const;
  bool IsOlder() const;
  bool Uninstall();

 private:
  // All take the adapter object first and answer 0 on success.
  struct Functions {
    int (*create)(void**);
    int (*execute)(void*);
    int (*remove)(void*);
    int (*count)(void*, int*);
    int (*start)(void*);
    int (*next)(void*, int*, char*, char*, char*, char*, char*, char*, char*, char*, char*);
    int (*end)(void*);
    int (*findVpn)(void*, int*, char*);
  };

  bool Bind();
  // Calls it for each adapter until it answers true.
  template <class Visit>
  bool FindAdapter(Visit&& visit);
  CString InstalledBuild() const;

  const CString m_strLatestBuild;
  BoundLibrary m_library;
  Functions m_functions{};
  void* m_pAdapters = nullptr;
};
