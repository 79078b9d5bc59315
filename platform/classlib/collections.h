// The containers under their usual names.
#pragma once

#include "platform/classlib/array.h"
#include "platform/classlib/list.h"
#include "platform/classlib/map.h"

class CByteArray : public CArray<BYTE, BYTE> {};
class CWordArray : public CArray<WORD, WORD> {};
class CDWordArray : public CArray<DWORD, DWORD> {};
class CUIntArray : public CArray<UINT, UINT> {};
class CPtrArray : public CArray<void*, void*> {};
class CObArray : public CArray<CObject*, CObject*> {};
class CStringArray : public CArray<CString, const CString&> {};

class CPtrList : public CList<void*, void*> {
  using CList::CList;
};
class CObList : public CList<CObject*, CObject*> {
  using CList::CList;
};
class CStringList : public CList<CString, const CString&> {
  using CList::CList;
};

class CMapPtrToPtr : public CMap<void*, void*, void*, void*> {
  using CMap::CMap;
};
class CMapPtrToWord : public CMap<void*, void*, WORD, WORD> {
  using CMap::CMap;
};
class CMapWordToPtr : public CMap<WORD, WORD, void*, void*> {
  using CMap::CMap;
};
class CMapWordToOb : public CMap<WORD, WORD, CObject*, CObject*> {
  using CMap::CMap;
};
class CMapStringToPtr : public CMap<CString, const CString&, void*, void*> {
  using CMap::CMap;
};
class CMapStringToOb : public CMap<CString, const CString&, CObject*, CObject*> {
  using CMap::CMap;
};
class CMapStringToString : public CMap<CString, const CString&, CString, const CString&> {
  using CMap::CMap;
};

// Containers of pointers to one kind of object.
template <class BASE_CLASS, class TYPE>
class CTypedPtrArray : public CArray<TYPE, TYPE> {};
template <class BASE_CLASS, class TYPE>
class CTypedPtrList : public CList<TYPE, TYPE> {
  using CList<TYPE, TYPE>::CList;
};
template <class BASE_CLASS, class KEY, class VALUE>
class CTypedPtrMap : public CMap<KEY, KEY, VALUE, VALUE> {
  using CMap<KEY, KEY, VALUE, VALUE>::CMap;
};
