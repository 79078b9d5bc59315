/*
 * These tests pin down the values that COM calls pass around: counted texts, class numbers,
 * bounded arrays, variants and registry scripts. They compare the exact result codes as well as
 * the contents, since callers branch on the code. In the last test the order counts: the faulty
 * scripts run before the good one, so that the missing key shows they left nothing behind.
 */
#include "platform/com/com.h"
#include "platform/com/registrar.h"
#include "platform/registry/registry.h"

namespace {

TEST(ComValues, TextsCountTheirLengthAndMayHoldZeros) {
  // The 5 counts UTF-8 bytes: one for the letter, one for the zero and three for the euro sign.
  // They become three UTF-16 units; without the length the text would end at the zero.
  const CComBSTR text(std::string_view("a\0€", 5));
  EXPECT_EQ(text.Length(), 3u);
  EXPECT_EQ(text.m_str[2], u'\u20AC');
  EXPECT_EQ(text.text(), std::string("a\0€", 5));
  EXPECT_EQ(SysStringLen(nullptr), 0u);
  EXPECT_EQ(SysAllocString(nullptr), nullptr);
}

TEST(ComValues, ClassNumbersAreReadStrictly) {
  struct Case {
    const char* text;
    HRESULT result;
  };
  for (const auto& [text, result] : {
           Case{"{545bf47d-5a12-11d3-a51a-00105ac69471}", S_OK},
           {"{545BF47D-5A12-11D3-A51A-00105AC69471", CO_E_CLASSSTRING},
           {"{545BF47D-5A12-11D3-A51A-00105AC6947G}", CO_E_CLASSSTRING},
           {"{545BF47D+5A12-11D3-A51A-00105AC69471}", CO_E_CLASSSTRING},
           {"dialhub.Unknown", CO_E_CLASSSTRING},
           {"", CO_E_CLASSSTRING},
       }) {
    CLSID clsid;
    EXPECT_EQ(CLSIDFromString(text, &clsid), result) << text;
    if (result == S_OK) {
      EXPECT_EQ(platform::guidText(clsid), "{545BF47D-5A12-11D3-A51A-00105AC69471}");
    }
  }
}

TEST(ComValues, ArraysKeepTheirBoundsAndElements) {
  // A bound is a count and a lowest index: {2, 1} allows 1 to 2 and {3, -1} allows -1 to 1. So the
  // place {2, 1} is the last corner, and {3, 1} is one too far in the first dimension.
  const SAFEARRAYBOUND bounds[] = {{2, 1}, {3, -1}};
  SAFEARRAY* array = SafeArrayCreate(VT_BSTR, 2, bounds);
  ASSERT_TRUE(array);
  const LONG place[] = {2, 1};
  EXPECT_EQ(SafeArrayPutElement(array, place, static_cast<BSTR>(CComBSTR("corner"))), S_OK);
  CComBSTR text;
  EXPECT_EQ(SafeArrayGetElement(array, place, &text), S_OK);
  EXPECT_EQ(text.text(), "corner");
  const LONG outside[] = {3, 1};
  EXPECT_EQ(SafeArrayGetElement(array, outside, &text), DISP_E_BADINDEX);

  SAFEARRAY* copy = nullptr;
  EXPECT_EQ(SafeArrayCopy(array, &copy), S_OK);
  void* data = nullptr;
  SafeArrayAccessData(array, &data);
  // While its data is being accessed the array refuses to go, so the pointer in hand stays valid
  // until the matching unaccess.
  EXPECT_EQ(SafeArrayDestroy(array), DISP_E_ARRAYISLOCKED);
  SafeArrayUnaccessData(array);
  EXPECT_EQ(SafeArrayDestroy(array), S_OK);
  // The original is gone by now, so the copy must own its texts.
  EXPECT_EQ(SafeArrayGetElement(copy, place, &text), S_OK);
  EXPECT_EQ(text.text(), "corner");
  SafeArrayDestroy(copy);
  EXPECT_FALSE(SafeArrayCreateVector(VT_UI1, 0, 0xFFFFFFFF));
}

TEST(ComValues, VariantsChangeBetweenNumbersAndTexts) {
  CComVariant value("42");
  EXPECT_EQ(value.ChangeType(VT_I4), S_OK);
  EXPECT_EQ(value.lVal, 42);
  EXPECT_EQ(value.ChangeType(VT_BOOL), S_OK);
  EXPECT_EQ(value.boolVal, VARIANT_TRUE);
  EXPECT_EQ(value.ChangeType(VT_BSTR), S_OK);
  EXPECT_EQ(platform::bstrText(value.bstrVal), "True");
  EXPECT_EQ(value.ChangeType(VT_I4), DISP_E_TYPEMISMATCH);
  CComVariant large(70000);
  // VT_I2 ends at 32767. A change that fails leaves the old value and type in place.
  EXPECT_EQ(large.ChangeType(VT_I2), DISP_E_OVERFLOW);
  EXPECT_EQ(large.lVal, 70000);
}

TEST(ComValues, RegistryScriptsChangeNothingWhenTheyAreWrong) {
  const platform::ScriptWords words = {{"MODULE", "C:\\Program Files\\It's here\\a.exe"}};
  // Each faulty script starts with a good key and fails later: at an unknown word, an unknown
  // value type and a missing brace. A reader that wrote as it went would leave "Good" behind.
  EXPECT_EQ(platform::applyRegistryScript("HKCR { Good = s 'x' Bad = s %NONE% }", words, true),
            E_INVALIDARG);
  EXPECT_EQ(platform::applyRegistryScript("HKCR { Good = s 'x' { Bad = q '1' } }", words, true),
            E_INVALIDARG);
  EXPECT_EQ(platform::applyRegistryScript("HKCR { Good = s 'x' ", words, true), E_INVALIDARG);
  HKEY key;
  EXPECT_NE(RegOpenKey(HKEY_CLASSES_ROOT, "Good", &key), 0);
  EXPECT_EQ(platform::applyRegistryScript(
                "HKCR { Good = s '%module%' { val 'A number' = d '&H10' } }", words, true),
            S_OK);
  char text[100];
  LONG size = sizeof text;
  EXPECT_EQ(RegQueryValue(HKEY_CLASSES_ROOT, "Good", text, &size), 0);
  EXPECT_STREQ(text, "C:\\Program Files\\It's here\\a.exe");
}

}  // namespace
