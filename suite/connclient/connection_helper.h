// Whether the computer is on line.
#pragma once

#include <atomic>

#include "platform/kernel/types.h"

// Two answers of the connection manager, each asked for once and then remembered by this program.
// Whoever hears of a change of the connection sets the state here, so that nobody need ask again.
class CConnectionHelper {
 public:
  static constexpr int unknown = 255;

  // 1 or 0; `unknown`, which counts as connected, when the connection manager never answered.
  static int IsConnectedToNetwork(BOOL refresh);
  // Whether a dial-up connection is what connects it.
  static int IsDialupConnection(BOOL refresh);
  // Asked anew and not remembered. Without an answer: no.
  static bool IsConnectedNow();

  static inline std::atomic<int> m_nConnectedState = unknown;
  static inline std::atomic<int> m_nDialupState = unknown;
};
