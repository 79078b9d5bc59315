#pragma once

#include <memory>
#include <vector>

#include "suite/import/aol/aol_reader.h"
#include "suite/import/shared/converter_base.h"

// A source that goes through the data of all AOL users whose screen names are selected.
class CAolConverter : public CConverterBase<> {
 public:
  HRESULT Next(ConverterEntry** entry) override;
  HRESULT Reset() override;

 protected:
  using Fields = std::array<CString, addressFieldCount>;

  static CString GetVersion();  // "0": there is no AOL
  // Whether somebody has an entry that is worth an import.
  bool HasData();
  HRESULT DescribeAol(ConverterInfo* info, ConverterKind kind, const char* version) const;

 private:
  virtual void BeginFile(const CAol5UserFile&) {}
  // False: the entry is none of this converter's.
  virtual bool ReadEntry(const CAol5UserFile& file, unsigned index, Fields& fields) = 0;
  virtual bool IsWorthwhile(const Fields& fields) const = 0;
  bool ReadNext(Fields& fields);

  std::vector<std::unique_ptr<CAol5UserFile>> m_files;
  std::size_t m_nFile = 0;
  unsigned m_nEntry = 0;
};

template <class Converter>
void offerAolConverter(ConverterCallback callback, void* context) {
  offerConverter<Converter>(converterSource, callback, context, [](Converter& converter) {
    CString folder;
    CAol5UserFile::GetPath(folder);
    return converter.Open(folder) == S_OK;
  });
}
