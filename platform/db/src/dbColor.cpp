/*
 * Checks colour indices and files colours in two forms. The DWG form is one packed number followed
 * by the book and colour names, read back in the same order. The DXF form is an index group,
 * followed where needed by a true colour group and a name group, all shifted by the caller's
 * offset.
 */
#include "dbColor.h"

#include "dbDxf.h"

#include <cwchar>

Velt::ErrorStatus VxCmColor::setColorIndex(UInt16 index)
{
  // kIndexByLayer itself is allowed, and a refused index leaves the colour as it was.
  if (index > VxCmEntityColor::kIndexByLayer)
    return Velt::OutOfRange;
  *this = fromIndex(index);
  return Velt::Ok;
}

// --- filing

Velt::ErrorStatus VxCmColor::dwgOutAsTrueColor(VxDbDwgFiler* filer) const
{
  return filer->writeUInt32(m_color.getRGBM());
}

Velt::ErrorStatus VxCmColor::dwgInAsTrueColor(VxDbDwgFiler* filer)
{
  UInt32 rgbm = 0;
  const Velt::ErrorStatus status = filer->readUInt32(rgbm);
  // Replaces the whole object, so names must be read after this and not before.
  if (status == Velt::Ok)
    *this = VxCmEntityColor::fromRGBM(rgbm);
  return status;
}

Velt::ErrorStatus VxCmColor::dwgOut(VxDbDwgFiler* filer) const
{
  dwgOutAsTrueColor(filer);
  filer->writeString(m_bookName);
  return filer->writeString(m_colorName);
}

Velt::ErrorStatus VxCmColor::dwgIn(VxDbDwgFiler* filer)
{
  // Reading into a separate colour keeps this one unchanged if the last read fails.
  VxCmColor color;
  color.dwgInAsTrueColor(filer);
  filer->readString(color.m_bookName);
  const Velt::ErrorStatus status = filer->readString(color.m_colorName);
  if (status == Velt::Ok)
    *this = color;
  return status;
}

namespace {
constexpr int kIndexCode = 62, kTrueColorCode = 420, kNameCode = 430;
constexpr wchar_t kNameSeparator = L'$';   // between book and colour
}   // namespace

Velt::ErrorStatus VxCmColor::dxfOut(VxDbDxfFiler* filer, int offset) const
{
  // The index goes out for every colour, so a reader that ignores the later groups still gets one.
  // With offset 1 the codes are 63, 421 and 431.
  filer->writeInt16(kIndexCode + offset, Int16(colorIndex()));
  if (isByColor())
    filer->writeUInt32(kTrueColorCode + offset, m_color.value());
  if (hasBookName())
    filer->writeItem(kNameCode + offset, VxString(m_bookName).append(kNameSeparator).append(m_colorName));
  return filer->filerStatus();
}

Velt::ErrorStatus VxCmColor::dxfIn(VxDbDxfFiler* filer, int offset)
{
  resbuf item;
  filer->pushBackItem();   // the caller has seen the index
  // A negative number becomes a large unsigned one, -1 for example 65535, and whatever lies above
  // kIndexByLayer is read as ByLayer.
  Int16 index = 0;
  if (const Velt::ErrorStatus status = VxDbDxfUtils::readInt16(filer, index, kIndexCode + offset))
    return status;
  *this = fromIndex(UInt16(index) <= VxCmEntityColor::kIndexByLayer ? UInt16(index) : VxCmEntityColor::kIndexByLayer);

  while (filer->readItem(&item) == Velt::Ok)
  {
    const Int32* value = item.get<Int32>();
    const VxString* name = item.get<VxString>();
    if (item.type == kTrueColorCode + offset && value)
      m_color = VxCmEntityColor(VxCmEntityColor::kByColor, UInt32(*value));
    else if (item.type == kNameCode + offset && name)
    {
      // The text "BOOK$RED" gives the book "BOOK" and the colour "RED"; without a separator the
      // whole text is the colour name and the book is empty.
      const wchar_t* text = name->c_str();
      const wchar_t* separator = wcschr(text, kNameSeparator);
      m_bookName = separator ? VxString(text, int(separator - text)) : VxString();
      m_colorName = separator ? separator + 1 : text;
    }
    else
    {
      // This group belongs to the caller, who gets it with the next read.
      filer->pushBackItem();
      break;
    }
  }
  return filer->filerStatus();
}
