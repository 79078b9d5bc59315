// A received message before the rules. There may be hundreds of them, so that what they search is
// made ready once.
#pragma once

#include <optional>
#include <string>

#include "suite/postcore/store/message_info.h"

class CMailEngine;

class CFilteredMessage {
 public:
  // The message is open in the engine's cache.
  CFilteredMessage(const CMessageInfo& info, CMailEngine& engine)
      : m_info(info), m_engine(engine) {}

  const CMessageInfo& GetInfo() const { return m_info; }
  CMailEngine& GetEngine() const { return m_engine; }
  bool BodyContains(const CString& text);
  bool HeadersContain(const CString& text);

  // Letter case doesn't matter, nor where the lines of a mail happen to end.
  static bool Contains(const CString& value, const CString& text);

 private:
  const CMessageInfo& m_info;
  CMailEngine& m_engine;
  std::optional<std::string> m_body;
  std::optional<std::string> m_headers;
};
