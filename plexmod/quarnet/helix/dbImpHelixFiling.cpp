// A helix is filed as its spline, followed by its parameters.

#include "dbDxf.h"
#include "dbFiler.h"
#include "dbImpHelix.h"
#include "fileRelease.h"
#include "hostHelpers.h"

using Velt::ErrorStatus;

namespace {

constexpr wchar_t kSectionName[] = L"VxDbHelix";

// Two numbers in front of the parameters, which are ignored when reading.
constexpr UInt32 kFormatVersion = 33, kFormatRevision = 427;

// Drawings of this release with an older maintenance version contain the parameters twice and no spline.
constexpr int kReleaseWithoutSpline = 26, kFirstMaintenanceWithSpline = 12;

bool writtenWithoutSpline(const VxDbDwgFiler& filer)
{
  const FileRelease release(filer);
  return release.version == kReleaseWithoutSpline && release.maintenance < kFirstMaintenanceWithSpline;
}

template<class T>
void take(const resbuf& item, T& value)
{
  if (const VxResPoint* point = item.get<VxResPoint>())
    value.set((*point)[0], (*point)[1], (*point)[2]);
}

void take(const resbuf& item, double& value)
{
  if (const double* number = item.get<double>())
    value = *number;
}

}   // namespace

// --- binary

ErrorStatus VxDbImpHelix::dwgOutFields(VxDbDwgFiler* filer)
{
  const ErrorStatus status = VxDbImpSpline::dwgOutFields(filer);
  return status || filer->filerType() == VxDb::kIdXlateFiler ? status : dwgOutHelixData(filer);
}

ErrorStatus VxDbImpHelix::dwgInFields(VxDbDwgFiler* filer)
{
  if (writtenWithoutSpline(*filer))
  {
    for (const ErrorStatus status : {VxDbImpEntity::dwgInFields(filer), dwgInHelixData(filer), dwgInHelixData(filer)})
      if (status)
        return status;
    return rebuildCurve();
  }
  const ErrorStatus status = VxDbImpSpline::dwgInFields(filer);
  return status || filer->filerType() == VxDb::kIdXlateFiler ? status : dwgInHelixData(filer);
}

ErrorStatus VxDbImpHelix::dwgOutHelixData(VxDbDwgFiler* filer) const
{
  filer->writeUInt32(kFormatVersion);
  filer->writeUInt32(kFormatRevision);
  filer->writePoint3d(m_data.axisPoint);
  filer->writePoint3d(m_data.startPoint);
  filer->writeVector3d(m_data.axisVector);
  filer->writeDouble(m_data.topRadius);
  filer->writeDouble(m_data.turns);
  filer->writeDouble(m_data.turnHeight);
  filer->writeBool(m_data.twist);
  filer->writeUInt8(UInt8(m_data.constrain));
  return filer->filerStatus();
}

ErrorStatus VxDbImpHelix::dwgInHelixData(VxDbDwgFiler* filer)
{
  UInt32 version = 0, revision = 0;
  VxDbHelixData read;
  UInt8 constrain = 0;
  filer->readUInt32(version);
  filer->readUInt32(revision);
  filer->readPoint3d(read.axisPoint);
  filer->readPoint3d(read.startPoint);
  filer->readVector3d(read.axisVector);
  filer->readDouble(read.topRadius);
  filer->readDouble(read.turns);
  filer->readDouble(read.turnHeight);
  filer->readBool(read.twist);
  filer->readUInt8(constrain);
  if (filer->filerStatus())
    return filer->filerStatus();
  read.constrain = constrain;
  m_data = read;
  takeDirectionFromCurve();

  // While the host is in its helix mode, a copy keeps the curve of its source. Otherwise the curve is made from the
  // parameters; if that fails, the curve that was read with the spline is kept.
  const bool keepsCurve =
    filer->filerType() == VxDb::kCopyFiler && hostInternalServices() && hostInternalServices()->helixMode();
  if (!keepsCurve)
    rebuildCurve();
  return Velt::Ok;
}

// --- tagged

ErrorStatus VxDbImpHelix::dxfOutFields(VxDbDxfFiler* filer)
{
  if (isCurvePtrNull())
    rebuildCurve();
  VxDbImpSpline::dxfOutFields(filer);
  filer->writeItem(100, kSectionName);
  if (isCurvePtrNull())
    return Velt::KernelFailure;
  filer->writeUInt32(90, kFormatVersion);
  filer->writeUInt32(91, kFormatRevision);
  filer->writeItem(10, m_data.axisPoint);
  filer->writeItem(11, m_data.startPoint);
  filer->writeItem(12, m_data.axisVector);
  filer->writeItem(40, m_data.topRadius);
  filer->writeItem(41, m_data.turns);
  filer->writeItem(42, m_data.turnHeight);
  filer->writeBool(290, m_data.twist);
  filer->writeItem(280, UInt8(m_data.constrain));
  return filer->filerStatus();
}

// Reads the parameters and keeps the curve that the spline has read. Stops at the first unknown group, which is left to
// the next reader.
ErrorStatus VxDbImpHelix::dxfInFields(VxDbDxfFiler* filer)
{
  const ErrorStatus baseStatus = VxDbImpSpline::dxfInFields(filer);
  if (baseStatus || !filer->atSubclassData(kSectionName))
    return baseStatus ? baseStatus : filer->filerStatus();
  resbuf item;
  ErrorStatus status = Velt::Ok;
  while (!(status = filer->readItem(&item)))
  {
    const Int16* const number = item.get<Int16>();
    switch (item.type)
    {
    case 90:
    case 91: break;
    case 10: take(item, m_data.axisPoint); break;
    case 11: take(item, m_data.startPoint); break;
    case 12: take(item, m_data.axisVector); break;
    case 40: take(item, m_data.topRadius); break;
    case 41: take(item, m_data.turns); break;
    case 42: take(item, m_data.turnHeight); break;
    case 280: m_data.constrain = number ? UInt32(Int32(*number)) : m_data.constrain; break;
    case 290: m_data.twist = number ? *number != 0 : m_data.twist; break;
    default:
      filer->pushBackItem();
      takeDirectionFromCurve();
      return Velt::EndOfObject;
    }
  }
  takeDirectionFromCurve();
  return status == Velt::EndOfObject ? status : Velt::KernelFailure;
}
