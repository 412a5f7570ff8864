// Reading and writing of sections. In a file, the section's own data does not say whether it is a slice, and how thick.
// That is saved as extended data, with values that show whether another program has changed the section since.

#include "dbDictionary.h"
#include "dbImpSection.h"
#include "dbResbuf.h"
#include "xdataCodes.h"

#include <memory>

using Velt::ErrorStatus;

namespace {

// Moves a section's data to and from drawing files, the undo log and copies. listFields() handles
// reading and writing with one ordered list of fields, while dxfInFields() sorts DXF items by
// their group code and passes the plain values to the same listValues(). Undo and copy carry the
// slice mark and thickness as ordinary fields. For files, writeSliceXData() stores them before
// saving, and readSliceXData() accepts the mark after loading if the shape still agrees with it.
constexpr wchar_t kClassName[] = L"VxDbSection";
constexpr wchar_t kSliceData[] = L"IsSlice", kThicknessData[] = L"ThicknessDepth";

// Returns the item's value if the item has this code, otherwise null.
template<class T>
const T* valueIn(const resbuf* item, int code)
{
  // A null item gives null, so callers can follow a chain of items that ends early.
  return item && item->type == code ? item->get<T>() : nullptr;
}

bool areEqualLengths(double a, double b)
{
  return std::fabs(a - b) <= SectionShape::kSmallest;
}

}   // namespace

void VxDbImpSection::listValues(VxDbFields& fields)
{
  const bool isFile = fields.filerType() == VxDb::kFileFiler;
  // The transient flag is left out of files but kept for undo and copies. The local copy is needed
  // because the member must keep that flag while a file is written.
  UInt32 flags = isFile ? m_sectionFlags & ~UInt32(kTransient) : m_sectionFlags;
  fields.value(90, m_state);
  fields.value(91, flags);
  fields.value(1, m_name);
  fields.value(10, m_vertical);
  fields.value(40, m_topHeight);
  fields.value(41, m_bottomHeight);
  fields.valueAs<Int16>(70, m_transparency);
  fields.trueColor(62, m_fillColor);
  if (!fields.isReading())
    return;
  m_sectionFlags = flags;
  // Also runs for each DXF item that ends up here; managers look for a change of the count, not
  // for its size.
  ++nameReadCount;
}

void VxDbImpSection::listFields(VxDbFields& fields)
{
  fields.beginClass(kClassName);
  listValues(fields);

  const bool isWhole = !isBounded() || m_vertices.length() >= 4;   // a bounded section may have no back line yet
  VxGePoint3dArray line, back;
  if (!fields.isReading())
  {
    // An incomplete bounded section files all its vertices as the line, so that none is lost.
    if (isWhole)
      getSectionLinePoints(line);
    else
      line = m_vertices;
    getBackLinePoints(back, false);
  }
  fields.list(92, 11, line);
  fields.list(93, 12, back);
  VxDbObjectId settings = m_settings.id();
  fields.value(360, settings);
  // A filer that is no DWG filer counts as a file too. Reading and writing must decide this alike,
  // or the two extra fields below would shift the data.
  const bool isFile = fields.filerType() == VxDb::kFileFiler || !fields.dwgFiler();
  if (!isFile)
  {
    fields.value(0, m_isSlice);
    fields.value(0, m_thickness);
  }
  // After a failed read the old vertices, back line and settings stay in place.
  if (!fields.isReading() || fields.status())
    return;

  m_vertices = line;
  // A bounded section keeps its back line at the end of m_vertices: two line points and two back
  // points become four vertices. Otherwise the back line has its own array.
  m_backLine = isBounded() ? VxGePoint3dArray() : back;
  if (isBounded())
    m_vertices.append(back);
  takeSettings(settings);
  if (isFile)
    readSliceXData();
  else if (fields.filerType() == VxDb::kCopyFiler)
    updateIndicatorVisualStyle();
}

// Takes over the settings whose id was read. A copy reads no id, because the settings belong to its source, and keeps
// its own settings.
void VxDbImpSection::takeSettings(const VxDbObjectId& id)
{
  if (!id.isNull())
    m_settings.set(id);
}

ErrorStatus VxDbImpSection::dxfInFields(VxDbDxfFiler* filer)
{
  beginChange();
  if (VxDbImpEntity::dxfInFields(filer) || !filer->atSubclassData(kClassName))
    return filer->filerStatus();
  // Points are appended one by one below, so old ones must go first.
  m_vertices.removeAll();
  m_backLine.removeAll();
  resbuf item;
  while (!filer->readItem(&item))
    switch (item.type)
    {
    case 11:
    case 12:
      // isBounded() decides where a back point goes, so the values it rests on must come before
      // the points, as listFields() writes them.
      if (const VxResPoint* const point = item.get<VxResPoint>())
        (item.type == 11 || isBounded() ? m_vertices : m_backLine)
          .append(VxGePoint3d((*point)[0], (*point)[1], (*point)[2]));
      break;
    case 92:
    case 93: break;   // the counts are not needed
    case 360: takeSettings(filer->objectId(item)); break;
    default: listValues(*VxDbFields::readerOfGroup(filer, item));
    }
  return filer->filerStatus();
}

// --- slices in files

void VxDbImpSection::readSliceXData()
{
  m_isSlice = false;
  if (!isResident())
    return;
  const VxResbufOwner slice(self()->xData(kSliceData)), thickness(self()->xData(kThicknessData));
  // The first item of each list is the application name; the values start at the next one.
  const resbuf* const first = slice ? slice->next : nullptr;
  const auto* const isSliceThere = valueIn<Int16>(first, XDataCode::Int16);
  const auto* const looksAlongNormal = valueIn<Int16>(first ? first->next : nullptr, XDataCode::Int16);
  const auto* const depth = valueIn<double>(thickness ? thickness->next : nullptr, XDataCode::Real);
  if (depth)
    m_thickness = *depth;
  if (isSliceThere && *isSliceThere && looksAlongNormal && depth && m_state == VxDbSection::kBoundary &&
      m_vertices.length() == 4)
  {
    const double side = m_vertices[0].distanceTo(m_vertices[3]);
    // With a thickness of 2, both sides must still be 2 long and the viewing side unchanged. If
    // another program stretched one side to 3, the section stays a plain boundary, but the
    // thickness that was read is kept.
    m_isSlice = (*looksAlongNormal != 0) == isViewDirectionNormal() && areEqualLengths(side, m_thickness) &&
                areEqualLengths(side, m_vertices[1].distanceTo(m_vertices[2]));
  }
  // Replaces a missing, tiny or NaN thickness.
  if (!(m_thickness > kSmallest))
    setDefaultThicknessDepth();
}

ErrorStatus VxDbImpSection::writeSliceXData()
{
  if (!isResident())
    return Velt::Ok;
  const VxDbWriteAccessGuard access(self(), true, true);
  if (access.status())
    return access.status();
  // Extended data needs a registered application name, so this comes before setXData().
  for (const wchar_t* const name : {kSliceData, kThicknessData})
    regAppName(database(), name);
  // Written for sections that are no slices too, so that a zero replaces an older mark.
  const VxResbufOwner slice(vxutBuildList(XDataCode::Application, kSliceData, XDataCode::Int16, isSlice(),
                                          XDataCode::Int16, isViewDirectionNormal()));
  const VxResbufOwner thickness(vxutBuildList(XDataCode::Application, kThicknessData, XDataCode::Real, m_thickness));
  const ErrorStatus status = setXData(slice.get());
  return status ? status : setXData(thickness.get());
}

ErrorStatus VxDbImpSection::decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                             VxDbObjectId& replacementId, bool& exchangeXData)
{
  const ErrorStatus status = VxDbFiledByList::decomposeForSave(version, replacement, replacementId, exchangeXData);
  // The data is written just before saving, and not at all if the base class reports an error.
  return status ? status : writeSliceXData();
}

ErrorStatus VxDbImpSection::preDecomposeToCurrentVersion(bool& changed)
{
  const ErrorStatus status = VxDbFiledByList::preDecomposeToCurrentVersion(changed);
  return status ? status : writeSliceXData();
}

// In DXF files the extended data comes last.
ErrorStatus VxDbImpSection::preRecomposeFromCurrentVersion(bool& changed)
{
  // Reading again is harmless, because the mark is worked out anew from the data and the vertices.
  readSliceXData();
  return VxDbFiledByList::preRecomposeFromCurrentVersion(changed);
}

ErrorStatus VxDbImpSection::postDxfInObjectsFromVersion(VxDbDxfFiler* filer)
{
  readSliceXData();
  return VxDbFiledByList::postDxfInObjectsFromVersion(filer);
}
