// The containers under their usual names.
#pragma once

#include "platform/classlib/array.h"
#include "platform/classlib/list.h"
#include "platform/classlib/map.h"

class CByteArray : public CArray<BYTE, BYTE> {};
class CDWordArray : public CArray<DWORD, DWORD> {};
class CObArray : public CArray<CObject*, CObject*> {};
class CStringArray : public CArray<CString, const CString&> {};

class CPtrList : public CList<void*, void*> {
  using CList::CList;
};
class CStringList : public CList<CString, const CString&> {
  using CList::CList;
};

class CMapStringToString : public CMap<CString, const CString&, CString, const CString&> {
  using CMap::CMap;
};
