// Growing arrays. An index outside an array throws a CInvalidArgException, and reading one from
// a damaged file never allocates more than the file could hold.
#pragma once

#include <memory>
#include <utility>

#include "platform/classlib/elements.h"
#include "platform/classlib/exception.h"
#include "platform/classlib/object.h"

template <class TYPE, class ARG_TYPE = const TYPE&>
class CArray : public CObject {
 public:
  CArray() = default;
  CArray(const CArray& other) : CObject(other) { Append(other); }
  CArray(CArray&& other) noexcept { Swap(other); }
  CArray& operator=(const CArray& other) {
    if (this != &other) Copy(other);
    return *this;
  }
  CArray& operator=(CArray&& other) noexcept {
    Swap(other);
    return *this;
  }
  ~CArray() override { Clear(); }

  int GetSize() const { return size_; }
  int GetCount() const { return size_; }
  bool IsEmpty() const { return size_ == 0; }
  // New elements are default ones. A growth step of its own isn't needed.
  void SetSize(int size, int = -1) {
    if (size < 0) AfxThrowInvalidArgException();
    Reserve(size);
    while (size_ < size) std::construct_at(data_ + size_), ++size_;
    while (size_ > size) std::destroy_at(data_ + --size_);
  }
  void RemoveAll() { Clear(); }

  const TYPE& GetAt(int index) const { return data_[Checked(index)]; }
  TYPE& GetAt(int index) { return data_[Checked(index)]; }
  const TYPE& operator[](int index) const { return data_[Checked(index)]; }
  TYPE& operator[](int index) { return data_[Checked(index)]; }
  void SetAt(int index, ARG_TYPE element) { data_[Checked(index)] = element; }
  const TYPE* GetData() const { return data_; }
  TYPE* GetData() { return data_; }
  const TYPE* begin() const { return data_; }
  const TYPE* end() const { return data_ + size_; }
  TYPE* begin() { return data_; }
  TYPE* end() { return data_ + size_; }

  int Add(ARG_TYPE element) {
    InsertAt(size_, element);
    return size_ - 1;
  }
  int Append(const CArray& other) {
    const int first = size_;
    const int count = other.size_;  // it may be this array
    SetSize(first + count);
    for (int i = 0; i < count; ++i) data_[first + i] = other.data_[i];
    return first;
  }
  void Copy(const CArray& other) {
    if (this == &other) return;
    SetSize(other.size_);
    for (int i = 0; i < size_; ++i) data_[i] = other.data_[i];
  }

  // Past the end the array grows up to the index.
  void InsertAt(int index, ARG_TYPE element, int count = 1) {
    if (index < 0 || count < 0) AfxThrowInvalidArgException();
    // The element may lie in this very array.
    TYPE added{};
    added = element;
    MakeRoom(index, count);
    for (int i = 0; i < count; ++i) data_[index + i] = added;
  }
  void InsertAt(int index, const CArray* other) {
    const CArray added(*other);
    MakeRoom(index, added.size_);
    for (int i = 0; i < added.size_; ++i) data_[index + i] = added.data_[i];
  }
  void RemoveAt(int index, int count = 1) {
    if (index < 0 || count < 0 || count > size_ - index) AfxThrowInvalidArgException();
    if (count == 0) return;
    for (int i = index; i + count < size_; ++i) Move(data_[i + count], data_[i]);
    SetSize(size_ - count);
  }

  // The count, then the elements.
  void Serialize(CArchive& archive) override {
    if (archive.IsStoring()) {
      archive.WriteCount(static_cast<DWORD>(size_));
    } else {
      const DWORD count = archive.ReadCount();
      if (count > 0x7FFFFFFF) AfxThrowArchiveException(CArchiveException::badIndex);
      archive.RequireLeft(count);  // each takes a byte at least
      SetSize(static_cast<int>(count));
    }
    SerializeElements(archive, data_, size_);
  }

 private:
  int Checked(int index) const {
    if (index < 0 || index >= size_) AfxThrowInvalidArgException();
    return index;
  }
  // Some element classes can only be assigned from an object that has a name.
  static void Move(TYPE& from, TYPE& to) {
    if constexpr (std::is_move_assignable_v<TYPE>) {
      to = std::move(from);
    } else {
      to = from;
    }
  }
  void Clear() {
    std::destroy_n(data_, size_);
    std::allocator<TYPE>().deallocate(data_, static_cast<std::size_t>(capacity_));
    data_ = nullptr;
    size_ = capacity_ = 0;
  }
  void Swap(CArray& other) {
    std::swap(data_, other.data_);
    std::swap(size_, other.size_);
    std::swap(capacity_, other.capacity_);
  }
  void Reserve(int size) {
    if (size > capacity_) {
      constexpr int largest = 0x7FFFFFFF;
      const int grown = capacity_ > largest / 2 ? largest : capacity_ * 2;
      Reallocate(std::max(size, grown));
    }
  }
  void Reallocate(int capacity) {
    TYPE* const data = std::allocator<TYPE>().allocate(static_cast<std::size_t>(capacity));
    for (int i = 0; i < size_; ++i) {
      if constexpr (std::is_move_constructible_v<TYPE>) {
        std::construct_at(data + i, std::move(data_[i]));
      } else {
        std::construct_at(data + i);
        Move(data_[i], data[i]);
      }
    }
    const int size = size_;
    Clear();
    data_ = data;
    size_ = size;
    capacity_ = capacity;
  }
  void MakeRoom(int index, int count) {
    if (index < 0) AfxThrowInvalidArgException();
    const int behind = size_ - index;
    SetSize(std::max(index, size_) + count);
    for (int i = behind - 1; i >= 0; --i) Move(data_[index + i], data_[index + count + i]);
  }

  TYPE* data_ = nullptr;
  int size_ = 0;
  int capacity_ = 0;
};
