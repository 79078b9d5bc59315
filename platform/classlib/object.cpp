#include "platform/classlib/object.h"

#include <algorithm>
#include <mutex>
#include <string_view>
#include <vector>

namespace {

// Filled by static objects of every module, so made at first use and never destroyed.
struct ClassTable {
  std::mutex lock;
  std::vector<CRuntimeClass*> classes;
};

ClassTable& classTable() {
  static ClassTable& table = *new ClassTable;
  return table;
}

}  // namespace

CRuntimeClass CObject::classCObject = {"CObject", static_cast<int>(sizeof(CObject)), 0xFFFF,
                                       nullptr, nullptr};

CRuntimeClass* CObject::GetRuntimeClass() const { return &classCObject; }

BOOL CObject::IsKindOf(const CRuntimeClass* runtimeClass) const {
  return GetRuntimeClass()->IsDerivedFrom(runtimeClass);
}

CObject* CRuntimeClass::CreateObject() const {
  return m_pfnCreateObject ? m_pfnCreateObject() : nullptr;
}

CObject* CRuntimeClass::CreateObject(LPCSTR className) {
  const CRuntimeClass* const runtimeClass = FromName(className);
  return runtimeClass ? runtimeClass->CreateObject() : nullptr;
}

BOOL CRuntimeClass::IsDerivedFrom(const CRuntimeClass* base) const {
  for (const CRuntimeClass* next = this; next; next = next->m_pBaseClass) {
    if (next == base) return TRUE;
  }
  return FALSE;
}

CRuntimeClass* CRuntimeClass::FromName(LPCSTR className) {
  ClassTable& table = classTable();
  const std::lock_guard lock(table.lock);
  const auto found =
      std::find_if(table.classes.rbegin(), table.classes.rend(), [&](const CRuntimeClass* known) {
        return std::string_view(known->m_lpszClassName) == className;
      });
  return found == table.classes.rend() ? nullptr : *found;
}

namespace platform {

RuntimeClassEntry::RuntimeClassEntry(CRuntimeClass* runtimeClass) : runtimeClass_(runtimeClass) {
  ClassTable& table = classTable();
  const std::lock_guard lock(table.lock);
  table.classes.push_back(runtimeClass);
}

RuntimeClassEntry::~RuntimeClassEntry() {
  ClassTable& table = classTable();
  const std::lock_guard lock(table.lock);
  std::erase(table.classes, runtimeClass_);
}

}  // namespace platform
