// Maps. They are walked in the order in which the keys were entered; an entry may be removed
// while walking, once the position has moved past it.
#pragma once

#include <vector>

#include "platform/classlib/elements.h"
#include "platform/classlib/exception.h"
#include "platform/classlib/object.h"
#include "platform/classlib/position.h"

template <class KEY, class ARG_KEY, class VALUE, class ARG_VALUE>
class CMap : public CObject {
 public:
  // A block size has no meaning here.
  explicit CMap(int = 10) {}
  CMap(const CMap& other) : CObject(other) { CopyEntries(other); }
  CMap& operator=(const CMap& other) {
    if (this != &other) {
      RemoveAll();
      CopyEntries(other);
    }
    return *this;
  }
  ~CMap() override { RemoveAll(); }

  int GetCount() const { return count_; }
  int GetSize() const { return count_; }
  BOOL IsEmpty() const { return count_ == 0; }

  BOOL Lookup(ARG_KEY key, VALUE& value) const {
    const Node* const node = FindNode(key);
    if (node) value = node->value;
    return node != nullptr;
  }
  // Enters the key when it is new.
  VALUE& operator[](ARG_KEY key) {
    Node* const node = FindNode(key);
    return (node ? node : Enter(key))->value;
  }
  void SetAt(ARG_KEY key, ARG_VALUE value) { (*this)[key] = value; }
  BOOL RemoveKey(ARG_KEY key) {
    if (buckets_.empty()) return FALSE;
    Node** link = &BucketOf(HashKey<ARG_KEY>(key));
    while (*link && !CompareElements(&(*link)->key, &key)) link = &(*link)->nextInBucket;
    Node* const node = *link;
    if (!node) return FALSE;
    *link = node->nextInBucket;
    (node->previous ? node->previous->next : first_) = node->next;
    (node->next ? node->next->previous : last_) = node->previous;
    --count_;
    delete node;
    return TRUE;
  }
  void RemoveAll() {
    while (first_) delete std::exchange(first_, first_->next);
    last_ = nullptr;
    count_ = 0;
    buckets_.clear();
  }

  POSITION GetStartPosition() const { return reinterpret_cast<POSITION>(first_); }
  void GetNextAssoc(POSITION& position, KEY& key, VALUE& value) const {
    if (!position) AfxThrowInvalidArgException();
    const Node* const node = reinterpret_cast<const Node*>(position);
    key = node->key;
    value = node->value;
    position = reinterpret_cast<POSITION>(node->next);
  }

  // The count, then each key and its value.
  void Serialize(CArchive& archive) override {
    if (archive.IsStoring()) {
      archive.WriteCount(static_cast<DWORD>(count_));
      for (Node* node = first_; node; node = node->next) {
        SerializeElements(archive, &node->key, 1);
        SerializeElements(archive, &node->value, 1);
      }
      return;
    }
    for (DWORD count = archive.ReadCount(); count > 0; --count) {
      KEY key{};
      VALUE value{};
      SerializeElements(archive, &key, 1);
      SerializeElements(archive, &value, 1);
      (*this)[key] = value;
    }
  }

 protected:
  struct Node {
    KEY key{};
    VALUE value{};
    UINT hash = 0;
    Node* nextInBucket = nullptr;
    Node* previous = nullptr;
    Node* next = nullptr;
  };
  Node* FindNode(ARG_KEY key) const {
    if (buckets_.empty()) return nullptr;
    const UINT hash = HashKey<ARG_KEY>(key);
    Node* node = buckets_[hash % buckets_.size()];
    while (node && !(node->hash == hash && CompareElements(&node->key, &key))) {
      node = node->nextInBucket;
    }
    return node;
  }

 private:
  Node*& BucketOf(UINT hash) { return buckets_[hash % buckets_.size()]; }
  Node* Enter(ARG_KEY key) {
    if (static_cast<std::size_t>(count_) >= buckets_.size()) Rehash(buckets_.size() * 2 + 17);
    auto node = std::make_unique<Node>();
    node->key = key;
    node->hash = HashKey<ARG_KEY>(key);
    node->previous = last_;
    node->nextInBucket = std::exchange(BucketOf(node->hash), node.get());
    (last_ ? last_->next : first_) = node.get();
    last_ = node.get();
    ++count_;
    return node.release();
  }
  void Rehash(std::size_t size) {
    buckets_.assign(size, nullptr);
    for (Node* node = first_; node; node = node->next) {
      node->nextInBucket = std::exchange(BucketOf(node->hash), node);
    }
  }
  void CopyEntries(const CMap& other) {
    for (const Node* node = other.first_; node; node = node->next) {
      (*this)[const_cast<KEY&>(node->key)] = node->value;
    }
  }

  std::vector<Node*> buckets_;
  Node* first_ = nullptr;
  Node* last_ = nullptr;
  int count_ = 0;
};
