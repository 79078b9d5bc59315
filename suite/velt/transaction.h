// One transaction with the registration server, step by step.
#pragma once

#include <optional>
#include <vector>

#include "suite/velt/account_exchange.h"
#include "suite/velt/list_download.h"

// Knows what an action consists of. One thread at a time uses it; only Stop is for others too.
class CTransaction {
 public:
  using Step = LONG (*)(CTransaction& transaction);

  CTransaction(const ServerClient& client, bool encrypted, const CProfile& profile);

  // 0, or why the transaction ends; the message may tell more, or ask the user something.
  LONG RunStep();
  // False after the last step.
  bool Advance() { return ++m_step < m_steps.size(); }
  std::size_t GetStep() const { return m_step; }
  // What to tell the user before the present step; 0: nothing new.
  UINT GetProgressText() const;
  // Goes to the server before the step is run again.
  void Answer(bool yes) { m_answer = yes; }
  void Close(LONG result) { m_session.Close(result); }
  void Stop() { m_lines.Stop(); }

  ServerMessage& GetMessage() { return m_session.m_message; }
  const ServerClient& GetClient() const { return m_client; }

 private:
  friend struct TransactionSteps;

  const ServerClient m_client;
  const bool m_encrypted;
  CProfile m_profile;
  CLineConnection m_lines;
  CServerSession m_session;
  CAccountExchange m_account;
  CListDownload m_lists;
  const std::vector<Step> m_steps;
  std::size_t m_step = 0;
  std::optional<bool> m_answer;
};
