// Reading and writing of lofted surfaces. Binary data contains the numbers of curves before the curves themselves. In tagged data
// the group code of each curve says whether it is a section, a guide or the path, and groups may come in any order.

#include "dbFields.h"
#include "dbImpLoftedSurface.h"
#include "hostHelpers.h"

using Velt::ErrorStatus;

namespace {

constexpr const wchar_t* kClassName = L"VxDbLoftedSurface";
enum Group : Int16 { ClassName = 100, Transform = 40, Section = 90, Guide = 91, Path = 92 };

bool isOfOptions(int group)
{
  return group == 70 || (group >= 41 && group <= 44) || (group >= 290 && group <= 297);
}

void listCurves(VxDbFields& fields, VxArray<OwnEntity>& curves, UInt16 count)
{
  for (int i = 0; i < count && !fields.status(); ++i)
  {
    if (fields.isReading())
      curves.append(OwnEntity());
    curves[i].listFields(fields, 0, 0);
  }
}

// Reads a matrix. `item` holds its first number; the others follow, whatever their group codes. False if one of them is not a
// number: then `item` holds that group.
bool readMatrix(VxDbDxfFiler* filer, resbuf& item, VxGeMatrix3d& matrix)
{
  for (int place = 0; place < 16; ++place)
  {
    if (place > 0 && filer->readItem(&item))
      return false;
    const double* const number = item.get<double>();
    if (!number)
      return false;
    matrix(place / 4, place % 4) = *number;
  }
  return true;
}

}   // namespace

void VxDbImpLoftedSurface::listFields(VxDbFields& fields)
{
  if (!carriesFields(fields.filerType()))
    return;
  fields.beginClass(kClassName);
  fields.value(Transform, m_transform);
  if (fields.dxfFiler())   // written only: dxfInFields reads tagged data
  {
    for (OwnEntity& section : m_inputs.sections)
      section.listFields(fields, Section, Section);
    for (OwnEntity& guide : m_inputs.guides)
      guide.listFields(fields, Guide, Guide);
    if (m_inputs.path)
      m_inputs.path.listFields(fields, Path, Path);
    m_inputs.options.listFields(fields);
    return;
  }
  auto sections = static_cast<UInt16>(m_inputs.sections.length()),
       guides = static_cast<UInt16>(m_inputs.guides.length());
  bool hasPath = static_cast<bool>(m_inputs.path);
  fields.value(0, sections);
  fields.value(0, guides);
  fields.value(0, hasPath);
  m_inputs.options.listFields(fields);
  if (fields.isReading())
  {
    m_inputs.options.readPeriodicXData(*self());
    m_inputs.sections.removeAll();
    m_inputs.guides.removeAll();
    m_inputs.path = OwnEntity();
  }
  listCurves(fields, m_inputs.sections, sections);
  listCurves(fields, m_inputs.guides, guides);
  if (hasPath && !fields.status())
    m_inputs.path.listFields(fields, 0, 0);
  if (fields.isReading() && fields.status())
  {
    m_inputs.sections.removeAll();
    m_inputs.guides.removeAll();
    m_inputs.path = OwnEntity();
  }
}

ErrorStatus VxDbImpLoftedSurface::dxfInFields(VxDbDxfFiler* filer)
{
  constexpr int kUnexpectedGroup = 9004;
  if (VxDbImpSurface::dxfInFields(filer) || !filer->atSubclassData(kClassName))
    return filer->filerStatus();
  LoftInputs read;
  read.options = m_inputs.options;
  VxGeMatrix3d transform = m_transform;
  resbuf item;
  while (!filer->readItem(&item))
  {
    const bool isNextClass = item.type == ClassName;   // some filers do not stop there by themselves
    bool isKnown = true;
    if (item.type == Section || item.type == Guide || item.type == Path)
    {
      const Int32* const classNumber = item.get<Int32>();
      VxDbEntity* entity = nullptr;
      if (const ErrorStatus status =
            dxfInEmbeddedEntity(entity, filer, classNumber ? static_cast<UInt32>(*classNumber) : 0, item.type))
        return status;
      if (item.type == Path)
        read.path = OwnEntity(entity);
      else
        (item.type == Section ? read.sections : read.guides).append(OwnEntity(entity));
    }
    else if (isOfOptions(item.type))
      read.options.listFields(*VxDbFields::readerOfGroup(filer, item));
    else
      isKnown = item.type == Transform && readMatrix(filer, item, transform);
    if (isKnown)
      continue;
    if (filer->filerStatus())
      return filer->filerStatus();
    filer->pushBackItem();
    if (isNextClass)
      break;
    filer->setError(Velt::FilerError, loadResourceString(kUnexpectedGroup).c_str(), item.type);
    return Velt::ForeignGroup;
  }
  m_inputs = std::move(read);
  m_transform = transform;
  return filer->filerStatus();
}

// The periodic option is stored in the extended data, which tagged files contain after the surface's own groups.
ErrorStatus VxDbImpLoftedSurface::postDxfInObjectsFromVersion(VxDbDxfFiler* filer)
{
  m_inputs.options.readPeriodicXData(*self());
  return VxDbImpSurface::postDxfInObjectsFromVersion(filer);
}
