// Doubly linked lists. A POSITION stays good until its element is removed.
#pragma once

#include "platform/classlib/elements.h"
#include "platform/classlib/exception.h"
#include "platform/classlib/object.h"
#include "platform/classlib/position.h"

template <class TYPE, class ARG_TYPE = const TYPE&>
class CList : public CObject {
 public:
  // A block size has no meaning here.
  explicit CList(int = 10) {}
  CList(const CList& other) : CObject(other) { Append(other); }
  CList& operator=(const CList& other) {
    if (this != &other) {
      RemoveAll();
      Append(other);
    }
    return *this;
  }
  ~CList() override { RemoveAll(); }

  int GetCount() const { return count_; }
  int GetSize() const { return count_; }
  BOOL IsEmpty() const { return count_ == 0; }

  TYPE& GetHead() { return NodeAt(GetHeadPosition())->element; }
  const TYPE& GetHead() const { return NodeAt(GetHeadPosition())->element; }
  TYPE& GetTail() { return NodeAt(GetTailPosition())->element; }
  const TYPE& GetTail() const { return NodeAt(GetTailPosition())->element; }

  POSITION AddHead(ARG_TYPE element) { return InsertBetween(nullptr, head_, element); }
  POSITION AddTail(ARG_TYPE element) { return InsertBetween(tail_, nullptr, element); }
  void AddHead(CList* other) {
    const CList added(*other);
    for (const Node* node = added.tail_; node; node = node->previous) {
      InsertBetween(nullptr, head_, const_cast<TYPE&>(node->element));
    }
  }
  void AddTail(CList* other) { Append(CList(*other)); }
  TYPE RemoveHead() { return Take(GetHeadPosition()); }
  TYPE RemoveTail() { return Take(GetTailPosition()); }
  void RemoveAll() {
    while (head_) delete std::exchange(head_, head_->next);
    tail_ = nullptr;
    count_ = 0;
  }

  POSITION GetHeadPosition() const { return PositionOf(head_); }
  POSITION GetTailPosition() const { return PositionOf(tail_); }
  // The element at the position, which moves on; it is null after the last one.
  TYPE& GetNext(POSITION& position) { return Step(position, &Node::next)->element; }
  const TYPE& GetNext(POSITION& position) const { return Step(position, &Node::next)->element; }
  TYPE& GetPrev(POSITION& position) { return Step(position, &Node::previous)->element; }
  const TYPE& GetPrev(POSITION& position) const { return Step(position, &Node::previous)->element; }
  TYPE& GetAt(POSITION position) { return NodeAt(position)->element; }
  const TYPE& GetAt(POSITION position) const { return NodeAt(position)->element; }
  void SetAt(POSITION position, ARG_TYPE element) { NodeAt(position)->element = element; }
  void RemoveAt(POSITION position) {
    Node* const node = NodeAt(position);
    (node->previous ? node->previous->next : head_) = node->next;
    (node->next ? node->next->previous : tail_) = node->previous;
    --count_;
    delete node;
  }

  POSITION Find(ARG_TYPE wanted, POSITION startAfter = nullptr) const {
    for (Node* node = startAfter ? NodeAt(startAfter)->next : head_; node; node = node->next) {
      if (CompareElements(&node->element, &wanted)) return PositionOf(node);
    }
    return nullptr;
  }
  // Null when there is no such element.
  POSITION FindIndex(int index) const {
    if (index < 0) return nullptr;
    Node* node = head_;
    while (node && index-- > 0) node = node->next;
    return PositionOf(node);
  }

  // The count, then the elements.
  void Serialize(CArchive& archive) override {
    if (archive.IsStoring()) {
      archive.WriteCount(static_cast<DWORD>(count_));
      for (Node* node = head_; node; node = node->next) {
        SerializeElements(archive, &node->element, 1);
      }
      return;
    }
    for (DWORD count = archive.ReadCount(); count > 0; --count) {
      Node* const node = new Node{tail_, nullptr};
      (tail_ ? tail_->next : head_) = node;
      tail_ = node;
      ++count_;
      SerializeElements(archive, &node->element, 1);
    }
  }

 private:
  struct Node {
    Node* previous;
    Node* next;
    TYPE element{};
  };
  static POSITION PositionOf(Node* node) { return reinterpret_cast<POSITION>(node); }
  static Node* NodeAt(POSITION position) {
    if (!position) AfxThrowInvalidArgException();
    return reinterpret_cast<Node*>(position);
  }
  static Node* Step(POSITION& position, Node* Node::*direction) {
    Node* const node = NodeAt(position);
    position = PositionOf(node->*direction);
    return node;
  }
  POSITION InsertBetween(Node* previous, Node* next, ARG_TYPE element) {
    auto node = std::make_unique<Node>(previous, next);
    node->element = element;
    (previous ? previous->next : head_) = node.get();
    (next ? next->previous : tail_) = node.get();
    ++count_;
    return PositionOf(node.release());
  }
  TYPE Take(POSITION position) {
    TYPE element = NodeAt(position)->element;
    RemoveAt(position);
    return element;
  }
  void Append(const CList& other) {
    for (const Node* node = other.head_; node; node = node->next) {
      InsertBetween(tail_, nullptr, const_cast<TYPE&>(node->element));
    }
  }

  Node* head_ = nullptr;
  Node* tail_ = nullptr;
  int count_ = 0;
};
