// Surfaces saved in drawings for earlier releases. A kind of surface that the release does not know is replaced by a plain
// surface with the same body. What the original was made from is stored with it, in sections of its extension dictionary:
//
//   the kind of surface; a checksum of the body; the fields of the kind: group 90 with their length, groups 310 with the bytes
//
// Extended data holds four points, which are transformed together with the surface and so tell how it was moved. When this
// release reads the drawing, it restores the original surface, unless the body was changed in the meantime: then the
// surface stays a plain one.

#include "dbDictionary.h"
#include "dbImpSurface.h"
#include "dbMemoryFiler.h"
#include "dbResbuf.h"
#include "kelSave.h"
#include "kernel/gateway.h"
#include "lofts/dbLoftedSurface.h"
#include "nurbs/dbNurbSurface.h"
#include "opmx/bodyStream.h"
#include "opmx/bodyText.h"
#include "options/dbLoftOptions.h"
#include "profiles/dbLoftProfile.h"
#include "profiles/profileChecks.h"
#include "sweeps/dbExtrudedSurface.h"
#include "sweeps/dbRevolvedSurface.h"
#include "sweeps/dbSweptSurface.h"
#include "vxText.h"
#include "xdataCodes.h"

#include <cmath>

using Velt::ErrorStatus;
using VxModeler::Debug::EntityDiffType;

namespace {

constexpr const wchar_t *kTypeSection = L"VeltBrepkDecomposedType", *kCheckSumSection = L"VeltBrepkDecomposedChecksum",
                        *kPlaceApplication = L"VELT_SURFACE_XFORM";

enum GroupCode { LengthCode = 90, ChunkCode = 310 };
constexpr UInt32 kMostInChunk = 127;
constexpr int kDataVersion = 29, kDataMaintenance = 226;

// Classes of the surfaces that are replaced. The code of a kind is its position here, from 1.
const wchar_t* const kDerivedClasses[] = {L"VxDbNurbSurface",     L"VxDbSweptSurface",  L"VxDbRevolvedSurface",
                                          L"VxDbExtrudedSurface", L"VxDbLoftedSurface", L"VxDbLoftedSurface",
                                          L"VxDbLoftedSurface",   L"VxDbLoftedSurface", L"VxDbLoftedSurface"};

std::unique_ptr<VxDbSurface> newSurfaceOfKind(Int32 code)
{
  VxRxClass* const kind =
    code >= 1 && code <= Int32(std::size(kDerivedClasses)) ? vxrxFindVxRxClass(kDerivedClasses[code - 1]) : nullptr;
  std::unique_ptr<VxRxObject> made(kind ? kind->create() : nullptr);
  VxDbSurface* const surface = VxDbSurface::cast(made.get());
  if (surface)
    made.release();
  return std::unique_ptr<VxDbSurface>(surface);
}

VxResbufOwner yankSection(VxDbObject& object, const wchar_t* name)
{
  resbuf* chain = nullptr;
  VxXrecRoundTrip::yankSection(&object, name, chain);
  return VxResbufOwner(chain);
}

// --- the surface's own data as a section

VxResbufOwner sectionOf(const std::vector<UInt8>& bytes)
{
  VxResbufBuilder section;
  section.add(LengthCode, Int32(bytes.size()));
  for (size_t from = 0; from < bytes.size(); from += kMostInChunk)
  {
    vds_binary chunk;
    chunk.length = int(std::min<size_t>(kMostInChunk, bytes.size() - from));
    chunk.bytes = reinterpret_cast<const char*>(bytes.data()) + from;
    section.add(ChunkCode, chunk);
  }
  return VxResbufOwner(section.take());
}

// False if bytes are missing or the section contains any other group.
bool readSection(const resbuf* section, std::vector<UInt8>& bytes)
{
  const Int32* const length = section && section->type == LengthCode ? section->get<Int32>() : nullptr;
  if (!length)
    return false;
  for (const resbuf* item = section->next; item; item = item->next)
  {
    const auto* const chunk = item->type == ChunkCode ? item->get<VxResBytes>() : nullptr;
    if (!chunk)
      return false;
    bytes.insert(bytes.end(), chunk->begin(), chunk->end());
  }
  return Int64(*length) == Int64(bytes.size());
}

// --- its position, marked by four points

const VxGePoint3d kPlaces[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

ErrorStatus markPlace(VxDbObject& surface)
{
  VxResbufBuilder chain;
  chain.add(XDataCode::Application, kPlaceApplication);
  for (const VxGePoint3d& place : kPlaces)
    chain.add(XDataCode::Place, place);
  const VxResbufOwner data(chain.take());
  regAppName(surface.database(), kPlaceApplication);
  return surface.setXData(data.get());
}

// How the surface was moved since its place was marked; the identity without marks.
VxGeMatrix3d moveSinceMark(const VxDbObject& surface)
{
  const VxResbufOwner data(surface.xData(kPlaceApplication));
  std::vector<VxGePoint3d> points;
  for (const resbuf* item = data.get(); item; item = item->next)
    if (const VxResPoint* const point = item->type == XDataCode::Place ? item->get<VxResPoint>() : nullptr)
      points.emplace_back((*point)[0], (*point)[1], (*point)[2]);
  VxGeMatrix3d move;
  if (points.size() >= std::size(kPlaces))
    move.setToAlignCoordSys(kPlaces[0], VxGeVector3d::kXAxis, VxGeVector3d::kYAxis, VxGeVector3d::kZAxis, points[0],
                            points[1] - points[0], points[2] - points[0], points[3] - points[0]);
  return move;
}

}   // namespace

// --- for the earlier release

// Returns 0 for surfaces that earlier releases know. These have planar profiles; lofts among them are not periodic and have
// no continuity to neighbouring faces.
Int32 VxDbImpSurface::decompositionType() const
{
  enum Kind { Nurbs = 1, Swept, Revolved, Extruded, BentLoft, SmoothLoft, PeriodicLoft, Blend, Network };
  const VxDbSurface* const own = publicSelf();
  const auto isBent = [](VxDbEntity* profile) { return profile && !isFlat(profile); };
  if (VxDbNurbSurface::cast(own))
    return Nurbs;
  if (const VxDbExtrudedSurface* const surface = VxDbExtrudedSurface::cast(own))
    return isBent(surface->getSweepEntity()) ? Extruded : 0;
  if (const VxDbSweptSurface* const surface = VxDbSweptSurface::cast(own))
    return isBent(surface->getSweepEntity()) ? Swept : 0;
  if (const VxDbRevolvedSurface* const surface = VxDbRevolvedSurface::cast(own))
    return isBent(surface->getRevolveEntity()) ? Revolved : 0;
  const VxDbLoftedSurface* const loft = VxDbLoftedSurface::cast(own);
  if (!loft)
    return 0;
  if (const VxDbLoftedSurface::LoftSurfaceType type = loft->loftSurfaceType(); type != VxDbLoftedSurface::kLoftSurf)
    return type == VxDbLoftedSurface::kLoftBlendSurf ? Blend : Network;
  VxDbLoftOptions options;
  loft->getLoftOptions(options);
  if (options.periodic())
    return PeriodicLoft;
  const int sections = loft->numCrossSections();
  if (isBent(loft->getCrossSection(0)) || isBent(loft->getCrossSection(sections - 1)))
    return BentLoft;
  for (const bool ofSections : {true, false})
    for (int i = 0; i < (ofSections ? sections : loft->numGuideCurves()); ++i)
    {
      const std::unique_ptr<VxDbLoftProfile> profile(ofSections ? loft->crossSection(i) : loft->guide(i));
      if (profile && profile->isSubent() && (profile->continuity() || std::abs(profile->magnitude()) > 1e-6))
        return SmoothLoft;
    }
  return 0;
}

ErrorStatus VxDbImpSurface::decomposeForEarlierRelease(const VxDb::VxDbDwgVersion& version)
{
  const Int32 code = decompositionType();
  if (code == 0)
    return Velt::NotApplicable;
  if (!database())
    return Velt::NoDatabase;
  VxDbMemoryDwgFiler filer(database());
  filer.setDwgVersion(VxDb::VxDbDwgVersion(kDataVersion), kDataMaintenance);
  m_isPacking = true;
  ErrorStatus status = publicSelf()->dwgOutFields(&filer);
  m_isPacking = false;
  if (!status)
    status = upgradeOpen();
  if (status)
    return status;

  std::unique_ptr<VxDbSurface> plain = plainCopy();
  std::string checkSum;
  {
    const VxDbKelBodyLockGuard lock(*plain->imp());
    if (BODY* const body = const_cast<BODY*>(lock.body()))
    {
      VxDbKel::approximateForSave(body, vxdbGetModelerDwgVer(version, self()));
      checkSum = VxModeler::Debug::getEntityCheckSum(*body);
    }
  }
  VxDbSurface* const own = publicSelf();
  const VxResbufOwner section = sectionOf(filer.buffer().bytes());
  status = VxXrecRoundTrip::putSection(own, modelerTypeDataName(UInt32(code)), section.get());
  if (!status)
    status = VxXrecRoundTrip::putSectionInt32(own, kTypeSection, code);
  if (!status)
    status = VxXrecRoundTrip::putSectionStr(own, kCheckSumSection, vxFromUtf8(checkSum.c_str()).c_str());
  if (!status)
    status = markPlace(*own);
  if (!status)
    status = own->handOverTo(plain.get(), true, true);
  if (status)
  {
    for (const wchar_t* const name : {kTypeSection, kCheckSumSection, modelerTypeDataName(UInt32(code))})
      yankSection(*own, name);
    downgradeOpen();
    return status;
  }
  return plain.release()->downgradeOpen();
}

// --- reading. If the sections are damaged, the surface stays a plain one.

// Reads the fields of the surface's kind.
ErrorStatus VxDbImpSurface::readPackedData(const std::vector<UInt8>& bytes, VxDbDatabase* drawing)
{
  VxDbMemoryDwgFiler filer(drawing);
  filer.setDwgVersion(VxDb::VxDbDwgVersion(kDataVersion), kDataMaintenance);
  filer.buffer().writeBits(bytes.data(), UInt32(bytes.size()));
  filer.seek(0, 0);
  m_isPacking = true;
  const ErrorStatus status = publicSelf()->dwgInFields(&filer);
  m_isPacking = false;
  return status;
}

ErrorStatus VxDbImpSurface::recomposeFromPlainSurface()
{
  if (self()->isA() != VxDbSurface::desc() || !isResident() || extensionDictionary().isNull())
    return Velt::Ok;
  VxDbSurface* const own = publicSelf();
  Int32 code = -1;
  VxString checkSum;
  const ErrorStatus found = VxXrecRoundTrip::yankSectionInt32(own, kTypeSection, code);
  if (found == VxXrecRoundTrip::kNoDictionary || found == VxXrecRoundTrip::kNoSection)
    return Velt::Ok;
  const bool hasCheckSum = !VxXrecRoundTrip::yankSectionStr(own, kCheckSumSection, checkSum);
  const VxResbufOwner section = yankSection(*own, modelerTypeDataName(UInt32(code)));
  if (found)
    return Velt::NoRecord;
  std::unique_ptr<VxDbSurface> derived = newSurfaceOfKind(code);
  if (!derived)
    return Velt::WrongKind;

  // The comparison can mistake a small change of the shape for a move. So the body is moved back and compared again: this time the
  // result is `same` only if the shape has not changed.
  const VxGeMatrix3d move = moveSinceMark(*own);
  KelOwner<BODY> body = copyBody();
  bool isMoved = false;
  if (body && hasCheckSum)
  {
    const std::string before = vxToUtf8(checkSum.c_str());
    EntityDiffType difference = EntityDiffType::changed;
    VxModeler::Debug::areSameEntities(*body, before, difference);
    isMoved = difference == EntityDiffType::moved && move.isUniScaledOrtho();
    if (isMoved && VxModeler::Base::transformBody(body.get(), move.inverse()))
      VxModeler::Debug::areSameEntities(*body, before, difference);
    if (difference != EntityDiffType::same)
      return Velt::Ok;
  }

  // Some inputs are stored in extended data, and the fields need them while they are read. So these are copied first.
  VxDbImpSurface& imp = *derived->imp();
  std::vector<UInt8> bytes;
  derived->setPropertiesFrom(own, true);
  if (const VxResbufOwner data(own->xData()); data)
    imp.setXData(data.get());
  if (!readSection(section.get(), bytes) || imp.readPackedData(bytes, database()))
    return Velt::Ok;
  if (body)
    imp.setBody(std::move(body));
  if (isMoved)
  {
    if (derived->transformBy(move))
      return Velt::Ok;
    imp.setBody(copyBody());   // the present body, without the rounding errors of the two moves
  }
  const ErrorStatus status = own->handOverTo(derived.get(), true, true);
  if (!status)
    derived.release();
  return status;
}

ErrorStatus VxDbImpSurface::preRecomposeFromCurrentVersion(bool& changed)
{
  if (const ErrorStatus status = VxDbImpModelerGeometry::preRecomposeFromCurrentVersion(changed))
    return status;
  return recomposeFromPlainSurface();
}
