// The address books of AOL's users, as a source.
#include "suite/import/aol/aol_converter.h"
#include "suite/import/shared/converter_library.h"

namespace {

constexpr char mailDomain[] = "@aol.com";

class CAOLAddressBook5 : public CAolConverter {
 public:
  HRESULT EnumSources(DWORD flags, ConverterCallback callback, void* context) override {
    if (!callback) return E_INVALIDARG;
    if (!(flags & converterSource)) return ERROR_NOT_SUPPORTED;
    if (GetVersion()[0] != '5' || !HasData()) return S_FALSE;
    offerAolConverter<CAOLAddressBook5>(callback, context);
    return S_OK;
  }
  HRESULT GetInfo(ConverterInfo* info) override { return DescribeAol(info, kindAddresses, "5.0"); }

 private:
  // Among themselves AOL's users write to bare screen names.
  bool ReadEntry(const CAol5UserFile& file, unsigned index, Fields& fields) override {
    const CAol5DataEntry& entry = file.DataEntry(index);
    CString& address = fields[addressEMail];
    if (entry.Code() == CAol5DataEntry::person) entry.Email(address);
    if (address.IsEmpty()) return false;
    if (address.Find('@') < 0) address += mailDomain;
    entry.FirstName(fields[addressFirstName]);
    entry.LastName(fields[addressLastName]);
    entry.Notes(fields[addressNotes]);
    fields[addressDisplayName] = fields[addressFirstName] + " " + fields[addressLastName];
    return true;
  }
  bool IsWorthwhile(const Fields& fields) const override {
    return fields[addressDisplayName] != " ";
  }
};

}  // namespace

CONVERTER_LIBRARY(CAOLAddressBook5, "{EADDC260-4E7C-11D4-BBFC-00105AC69477}")
