// dbColor.h
//
// Colours of entities. VxCmEntityColor is the bare 32-bit value that graphics and kernel pass around; VxCmColor adds
// the names of a colour book entry.
#pragma once

#include "veltStatus.h"
#include "vxString.h"

class VxDbDwgFiler;
class VxDbDxfFiler;

// The low 24 bits are the value, the top byte says what it means.
class VxCmEntityColor
{
public:
  // The method shares a 32-bit word with the value, so these numbers are the top byte of what
  // getRGBM returns. A word taken over by fromRGBM or setRGBM may hold another top byte; then
  // every is... test below returns false.
  enum ColorMethod : UInt8 { kByLayer = 192, kByBlock = 193, kByColor = 194, kByIndex = 195, kNone = 200 };
  static constexpr UInt16 kIndexByBlock = 0;
  static constexpr UInt16 kIndexByLayer = 256;

  constexpr VxCmEntityColor() = default;
  // The mask keeps an oversized value from spilling into the method byte. Red 255, green 128, blue
  // 0 passes through the constructor below and gives 0xC2FF8000, since kByColor is 0xC2.
  constexpr explicit VxCmEntityColor(ColorMethod method, UInt32 value = 0)
    : m_rgbm(UInt32(method) << 24 | (value & 0xFFFFFF))
  {}
  constexpr VxCmEntityColor(UInt8 red, UInt8 green, UInt8 blue)
    : VxCmEntityColor(kByColor, UInt32(red) << 16 | UInt32(green) << 8 | blue)
  {}
  static constexpr VxCmEntityColor fromIndex(UInt16 index)
  {
    // Indexes 256 and 0 turn into methods with value 0, not into kByIndex. Other indexes keep only
    // their low 8 bits, so 257 becomes index 1; callers must check the range first.
    return index == kIndexByLayer   ? VxCmEntityColor(kByLayer)
           : index == kIndexByBlock ? VxCmEntityColor(kByBlock)
                                    : VxCmEntityColor(kByIndex, index & 0xFF);
  }
  static constexpr VxCmEntityColor fromRGBM(UInt32 rgbm)
  {
    VxCmEntityColor color;
    // Takes all 32 bits unchecked, method included, so that getRGBM returns exactly the same word.
    color.m_rgbm = rgbm;
    return color;
  }

  constexpr UInt32 getRGBM() const { return m_rgbm; }
  constexpr void setRGBM(UInt32 rgbm) { m_rgbm = rgbm; }
  constexpr ColorMethod colorMethod() const { return ColorMethod(m_rgbm >> 24); }
  constexpr UInt32 value() const { return m_rgbm & 0xFFFFFF; }
  // The three components mean red, green and blue only for kByColor. With kByIndex, blue() returns
  // the index.
  constexpr UInt8 red() const { return UInt8(m_rgbm >> 16); }
  constexpr UInt8 green() const { return UInt8(m_rgbm >> 8); }
  constexpr UInt8 blue() const { return UInt8(m_rgbm); }

  constexpr bool isByLayer() const { return colorMethod() == kByLayer; }
  constexpr bool isByBlock() const { return colorMethod() == kByBlock; }
  constexpr bool isByColor() const { return colorMethod() == kByColor; }
  constexpr bool isByIndex() const { return colorMethod() == kByIndex; }
  constexpr bool isNone() const { return colorMethod() == kNone; }

  // Returns 0 for "by block" and 256 for "by layer". A true colour has no index and returns 7, the default colour.
  constexpr UInt16 colorIndex() const
  {
    // The result 7 is ambiguous: besides index 7 and true colours, kNone and unknown methods give
    // it too. Test the method before converting back from an index.
    return isByLayer() ? kIndexByLayer : isByBlock() ? kIndexByBlock : isByIndex() ? UInt16(value() & 0xFF) : UInt16(7);
  }

  // Compares the value bits even where the method gives them no meaning: 0xC0000005 and 0xC0000000
  // are both by layer, yet unequal.
  constexpr bool operator==(const VxCmEntityColor& other) const { return m_rgbm == other.m_rgbm; }
  constexpr bool operator!=(const VxCmEntityColor& other) const { return m_rgbm != other.m_rgbm; }

private:
  // The same word as fromIndex(7), 0xC3000007.
  UInt32 m_rgbm = UInt32(kByIndex) << 24 | 7;
};

class VxCmColor
{
public:
  VxCmColor() = default;   // index 7
  // Implicit on purpose of use: fromIndex below returns through it. The names stay empty, so
  // assigning a bare colour to a VxCmColor drops its book entry.
  VxCmColor(const VxCmEntityColor& color) : m_color(color) {}
  VxCmColor(const VxCmEntityColor& color, const wchar_t* bookName, const wchar_t* colorName)
    : m_color(color), m_bookName(bookName), m_colorName(colorName)
  {}
  static VxCmColor fromIndex(UInt16 index) { return VxCmEntityColor::fromIndex(index); }

  const VxCmEntityColor& entityColor() const { return m_color; }
  VxCmEntityColor::ColorMethod colorMethod() const { return m_color.colorMethod(); }
  UInt16 colorIndex() const { return m_color.colorIndex(); }
  bool isByLayer() const { return m_color.isByLayer(); }
  bool isByBlock() const { return m_color.isByBlock(); }
  bool isByColor() const { return m_color.isByColor(); }

  const VxString& bookName() const { return m_bookName; }
  const VxString& colorName() const { return m_colorName; }
  bool hasBookName() const { return !m_bookName.isEmpty(); }

  // Velt::OutOfRange above 256.
  Velt::ErrorStatus setColorIndex(UInt16 index);

  bool operator==(const VxCmColor& other) const
  {
    // Two colours that look the same but come from different book entries are unequal.
    return m_color == other.m_color && m_bookName == other.m_bookName && m_colorName == other.m_colorName;
  }
  bool operator!=(const VxCmColor& other) const { return !(*this == other); }

  Velt::ErrorStatus dwgOut(VxDbDwgFiler* filer) const;
  Velt::ErrorStatus dwgIn(VxDbDwgFiler* filer);
  Velt::ErrorStatus dwgOutAsTrueColor(VxDbDwgFiler* filer) const;   // the 32-bit value alone, without names
  Velt::ErrorStatus dwgInAsTrueColor(VxDbDwgFiler* filer);

  // Groups 62, 420 and 430, each increased by the offset. Call dxfIn after reading group 62 from the filer; it stops
  // before the first group that does not belong to the colour.
  Velt::ErrorStatus dxfOut(VxDbDxfFiler* filer, int offset = 0) const;
  // The offset must be the one used for writing; with 1, the groups are 63, 421 and 431.
  Velt::ErrorStatus dxfIn(VxDbDxfFiler* filer, int offset = 0);

private:
  VxCmEntityColor m_color;
  VxString m_bookName;
  VxString m_colorName;
};

// Alpha stays 255 unless the method is kByAlpha. Equality relies on this, because it compares the
// serialized words.
class VxCmTransparency
{
public:
  // These numbers are serialized, and serializeIn takes kByAlpha as the highest valid one.
  enum Method : UInt8 { kByLayer = 0, kByBlock = 1, kByAlpha = 2 };

  constexpr VxCmTransparency() = default;   // by layer
  constexpr explicit VxCmTransparency(UInt8 alpha) : m_method(kByAlpha), m_alpha(alpha) {}
  constexpr explicit VxCmTransparency(Method method) : m_method(method) {}

  constexpr Method method() const { return m_method; }
  constexpr UInt8 alpha() const { return m_alpha; }   // 0 clear, 255 solid

  // Alpha 128 gives 0x02000080. By layer gives 0x000000FF, not 0, because the unused alpha is
  // written too.
  constexpr UInt32 serializeOut() const { return UInt32(m_method) << 24 | m_alpha; }
  constexpr void serializeIn(UInt32 value)
  {
    const UInt32 method = value >> 24;
    // The range is checked before the cast, so an unknown method such as 5 becomes by layer.
    m_method = method <= kByAlpha ? Method(method) : kByLayer;
    // Uses the method just set, so it must come second. A stored 0 thus reads as by layer with
    // alpha 255, equal to a default object; bits 8 to 23 are ignored.
    m_alpha = m_method == kByAlpha ? UInt8(value) : UInt8(255);
  }

  constexpr bool operator==(const VxCmTransparency& other) const { return serializeOut() == other.serializeOut(); }
  constexpr bool operator!=(const VxCmTransparency& other) const { return !(*this == other); }

private:
  Method m_method = kByLayer;
  UInt8 m_alpha = 255;
};
