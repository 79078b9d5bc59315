// The products that the provider offers at sign-up, and their hand-over from the program that
// chose them to the one that registers the account.
#pragma once

#include "platform/classlib/classlib.h"

// One product: 13 text fields, read from a line such as "ITEM=A1|NAME=Basic|DEFAULT=yes".
class EXPORTED CProductData : public CStringArray {
 public:
  enum Field {
    fieldItem,
    fieldName,
    fieldRecurring,
    fieldSetup,
    fieldOneTime,
    fieldShipping,
    fieldTax,
    fieldMultiples,
    fieldExclusive,
    fieldDefault,
    fieldType,
    fieldDescription,
    fieldRegistrationNumber,
    fieldCount
  };

  CProductData() = default;
  explicit CProductData(const char* line) { Init(line); }

  // A line without any known tag is taken by position, behind 13 empty fields.
  void Init(const char* line);

  BOOL IsExclusive() const;
  BOOL IsDefault() const;
  // Whether more than one may be ordered.
  BOOL IsMultiples() const;
  // -1 when only one may be ordered.
  int GetQuantity() const;

 protected:
  static int FindTag(const char* tag);

 private:
  CString FieldText(Field field) const;
};

// The chosen products, kept between programs in "ohprod.dta" in the temporary folder.
class EXPORTED CProductList : public CArray<CProductData, CProductData&> {
 public:
  // 0, or 259 after the last product.
  LONG GetNext(CProductData& product);
  void Save();
  // Adds the stored products to the list. FALSE when there are none; a malformed file throws.
  BOOL Load();

  using CArray<CProductData, CProductData&>::Serialize;
  // 1 loads, everything else saves.
  BOOL Serialize(unsigned int mode);

 protected:
  void m_ResetCounter() { m_dwPosition = 0; }
  static CString m_GetArchiveName();

 private:
  DWORD m_dwPosition = 0;
};
