#include "suite/update/patchcore/client/account.h"

#include "suite/basekit/lasting.h"
#include "suite/profilestore/profile.h"

namespace {

// Numbers have their highest byte first.
class RecordWriter {
 public:
  void Add(const char* name, const CString& value) {
    const std::string_view nameText = name;
    Number(m_entries, nameText.size(), 2);
    m_entries += nameText;
    Number(m_entries, value.view().size(), 4);
    Number(m_entries, value.IsEmpty() ? 0 : m_values.size(), 4);
    m_values += value.view();
    ++m_count;
  }
  std::string Take() const {
    std::string record;
    Number(record, m_count, 4);
    return record + m_entries + m_values;
  }

 private:
  static void Number(std::string& target, std::size_t value, int bytes) {
    for (int shift = 8 * (bytes - 1); shift >= 0; shift -= 8)
      target += static_cast<char>(value >> shift);
  }

  std::size_t m_count = 0;
  std::string m_entries;
  std::string m_values;
};

bool loadAccount(CProfile& account) { return account.Load(CProfile::GetDefault()) == 0; }

CCriticalSection& attemptsLock() {
  static basekit::Lasting<CCriticalSection> lock;  // workers may outlive static objects
  return lock.object;
}

}  // namespace

std::string makeLoginRecord() {
  CProfile account;
  if (!loadAccount(account)) return {};
  RecordWriter record;
  record.Add("Q5.0 patchtray", "");
  record.Add("UserName",
             account.GetSTR(CProfile::AccessID) + "@" + account.GetSTR(CProfile::Domain));
  record.Add("Password", account.GetSTR(CProfile::PW1, TRUE));
  record.Add("CompID", account.GetSTR(CProfile::ComputerID));
  record.Add("ProfileName", account.GetName());
  return record.Take();
}

CString getCredentials() {
  CProfile account;
  if (!loadAccount(account)) return {};
  return account.GetSTR(CProfile::EmailAddress) + ":" + account.GetSTR(CProfile::PW2, TRUE);
}

DWORD getAttempts() {
  const CSingleLock lock(&attemptsLock(), TRUE);
  CProfile account;
  return loadAccount(account) ? account.GetDWORD(CProfile::AccountCnt) : 0;
}

static void changeAttempts(DWORD (*change)(DWORD)) {
  const CSingleLock lock(&attemptsLock(), TRUE);
  CProfile account;
  if (!loadAccount(account)) return;
  const DWORD before = account.GetDWORD(CProfile::AccountCnt), after = change(before);
  if (after == before) return;
  account.SetDWORD(CProfile::AccountCnt, after);
  static_cast<void>(account.Save());  // one try more or less
}

void forgetAttempts() {
  changeAttempts([](DWORD) -> DWORD { return 0; });
}
void countAttempt() {
  changeAttempts([](DWORD count) { return count + 1; });
}
