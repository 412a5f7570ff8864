/*
 * Reads the shape of a NURBS surface from the one spline face in its body, and shows, files and
 * lists the surface with its control points. The queries fetch the face anew through splineFace,
 * so they follow the body as it is at that moment. Whether periodic surfaces are handed out
 * clamped depends on a setting shared by all surfaces and on a mark in the extended data of each.
 * The shown state of the control points is kept in a member and passed on to a display tool of the
 * host; opening, copying, erasing and joining a drawing all adjust one or both.
 */
#include "dbImpNurbSurface.h"

#include "body/entityFromKernel.h"
#include "dbCurves.h"
#include "dbDictionary.h"
#include "dbResbuf.h"
#include "giDraw.h"
#include "giInteract.h"
#include "giMarker.h"
#include "hostHelpers.h"
#include "kelDraw.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "kernel/gatewayGeometry.h"
#include "kernel/kernelRuntime.h"
#include "xdataCodes.h"

using Velt::ErrorStatus;
using VxModeler::Topo::VxKelFace;
using VxModeler::Topo::VxKelSplineFace;

// A body with two faces gives null even if both are splines. The lock ends on return, so use the
// face at once and do not keep it across an edit, which replaces the body.
FACE* VxDbImpNurbSurface::splineFace()
{
  const VxDbKelBodyLockGuard lock(*this);
  VxArray<FACE*> faces;
  const bool isOneFace =
    lock.body() && !VxModeler::Query::getAllFaces(lock.body(), faces, false) && faces.length() == 1;
  return isOneFace && VxKelFace(faces[0]).isSpline() ? faces[0] : nullptr;
}

// --- how callers get periodic surfaces. A surface can be marked for the new form, in which it stays periodic. The mark
// is stored in extended data: the number 100, then 1.

namespace {

// The order matters: the first and last values are the limits that
// vxdbSetPeriodicNurbSurfaceVersion accepts.
enum PeriodicVersion { NoPeriods, PeriodsWhereMarked, AllPeriods };
// Shared by all surfaces. With this initial value, marks are not even looked at.
int periodicVersion = AllPeriods;

const wchar_t* const kMarkApplication = L"VELT_NURBS_DATA";
constexpr Int16 kPeriodicMark = 100;

// Looks for the first 16-bit integer that equals 100 and lets the item after it decide. The pair
// 100, 1 gives true; 100, 0 gives false, and so does a 100 that ends the chain or is followed by
// another type.
bool isMarked(const VxDbObject& surface)
{
  const VxResbufOwner chain(surface.xData(kMarkApplication));
  for (const resbuf* item = chain.get(); item; item = item->next)
    if (const Int16* const mark = item->get<Int16>(); mark && *mark == kPeriodicMark)
    {
      const Int16* const holds = item->next ? item->next->get<Int16>() : nullptr;
      return holds && *holds;
    }
  return false;
}

}   // namespace

// A value out of range, such as -1 or 3, returns false and leaves the setting as it was.
bool vxdbSetPeriodicNurbSurfaceVersion(int version)
{
  if (version < NoPeriods || version > AllPeriods)
    return false;
  periodicVersion = version;
  return true;
}

// The extended data is read only if the setting is PeriodsWhereMarked; the other two settings
// decide alone.
ErrorStatus VxDbImpNurbSurface::usesNewPeriodicForm(bool& isNew)
{
  isNew = periodicVersion == AllPeriods || (periodicVersion == PeriodsWhereMarked && isMarked(*self()));
  return Velt::Ok;
}

bool VxDbImpNurbSurface::returnsClamped()
{
  bool isNew = false;
  usesNewPeriodicForm(isNew);
  return !isNew;
}

ErrorStatus VxDbImpNurbSurface::markNewPeriodicForm()
{
  const VxResbufOwner mark(vxutBuildList(XDataCode::Application, kMarkApplication, XDataCode::Int16, kPeriodicMark,
                                         XDataCode::Int16, Int16(1)));
  // Outside a drawing there is no database in which to register the application name.
  // connectToStub does that later, when the surface joins one.
  if (isResident())
    regAppName(database(), kMarkApplication);
  return setXData(mark.get());
}

// A surface may have been marked, or set to show its control points, before it joins a drawing. Copies do not show
// them.
void VxDbImpNurbSurface::connectToStub(VxDbStub* stub, bool flag)
{
  // The base class goes first, because registering the name below needs the database that the
  // surface is joining.
  VxDbFiledByList::connectToStub(stub, flag);
  if (self()->hasXData(kMarkApplication))
    regAppName(database(), kMarkApplication);
  // A copy whose control points were shown loses them here, and its copy flag is cleared with the
  // same step. The tool is then told the result, as it may not have been told before.
  m_showsHull = m_showsHull && !std::exchange(m_isCopy, false);
  applyCvHullDisplay(m_showsHull);
}

// --- control points, weights, knots and evaluation

namespace {

VxGeKnotVector toKnots(const VxArray<double>& knots)
{
  return VxGeKnotVector(knots.length(), knots.asArrayPtr());
}

}   // namespace

// False also if the kernel cannot deliver the numbers. Callers choose the clamped form, because
// the control points and knots they get must match the indices they use.
bool VxDbImpNurbSurface::readNumbers(VxModeler::Geom::VxNurbsSurfaceData& data, bool clamped)
{
  FACE* const face = splineFace();
  return face && VxKelSplineFace(face).getNurbsData(data, clamped);
}

// Reads everything into a local structure first, so the caller's variables keep their values if
// reading fails.
ErrorStatus VxDbImpNurbSurface::getNurbsData(int& uDegree, int& vDegree, bool& rational, int& uCount, int& vCount,
                                             Points& points, Numbers& weights, VxGeKnotVector& uKnots,
                                             VxGeKnotVector& vKnots)
{
  VxModeler::Geom::VxNurbsSurfaceData data;
  if (!readNumbers(data, returnsClamped()))
    return Velt::KernelFailure;
  uDegree = data.uDegree;
  vDegree = data.vDegree;
  rational = data.rational;
  uCount = data.uCount;
  vCount = data.vCount;
  points = data.points;
  weights = data.weights;
  uKnots = toKnots(data.uKnots);
  vKnots = toKnots(data.vKnots);
  return Velt::Ok;
}

ErrorStatus VxDbImpNurbSurface::getControlPoints(int& uCount, int& vCount, Points& points, bool clamped)
{
  VxModeler::Geom::VxNurbsSurfaceData data;
  if (!readNumbers(data, clamped))
    return Velt::KernelFailure;
  uCount = data.uCount;
  vCount = data.vCount;
  points = data.points;
  return Velt::Ok;
}

ErrorStatus VxDbImpNurbSurface::getKnots(Direction direction, VxGeKnotVector& knots)
{
  VxModeler::Geom::VxNurbsSurfaceData data;
  if (!readNumbers(data, returnsClamped()))
    return Velt::KernelFailure;
  knots = toKnots(direction == U ? data.uKnots : data.vKnots);
  return Velt::Ok;
}

// The two errors differ: KernelFailure means that there is no spline face, InvalidInput that the
// face gave no control point for these indices.
ErrorStatus VxDbImpNurbSurface::getControlPointAt(int u, int v, VxGePoint3d& point, bool clamped)
{
  double weight = 0;
  FACE* const face = splineFace();
  if (!face)
    return Velt::KernelFailure;
  return VxKelSplineFace(face).getControlPoint(u, v, clamped, point, weight) ? Velt::Ok : Velt::InvalidInput;
}

// Has no parameter for the clamped form. The indices are those of the points that getNurbsData
// returns under the current setting.
ErrorStatus VxDbImpNurbSurface::getWeight(int u, int v, double& weight)
{
  VxGePoint3d point;
  FACE* const face = splineFace();
  if (!face)
    return Velt::KernelFailure;
  return VxKelSplineFace(face).getControlPoint(u, v, returnsClamped(), point, weight) ? Velt::Ok : Velt::InvalidInput;
}

ErrorStatus VxDbImpNurbSurface::evaluate(double u, double v, int order, VxGePoint3d& point,
                                         VxArray<VxGeVector3d>& derivatives)
{
  std::vector<VxGeVector3d> found;
  FACE* const face = splineFace();
  // A negative result is the failure here, not a nonzero one. The caller's derivatives are
  // replaced only after success.
  if (!face || VxKelFace(face).evaluate(u, v, point, &found, order) < 0)
    return Velt::KernelFailure;
  derivatives.removeAll();
  for (const VxGeVector3d& derivative : found)
    derivatives.append(derivative);
  return Velt::Ok;
}

ErrorStatus VxDbImpNurbSurface::isC1ContinuousInU(bool& isSmooth)
{
  FACE* const face = splineFace();
  if (!face)
    return Velt::KernelFailure;
  isSmooth = VxKelFace(face).isC1ContinuousInU();
  return Velt::Ok;
}

ErrorStatus VxDbImpNurbSurface::isC1ContinuousInV(bool& isSmooth)
{
  FACE* const face = splineFace();
  if (!face)
    return Velt::KernelFailure;
  isSmooth = VxKelFace(face).isC1ContinuousInV();
  return Velt::Ok;
}

// Returns the curves on the surface along which U or V has the given value.
ErrorStatus VxDbImpNurbSurface::getIsolines(Direction across, double param, VxArray<VxDbCurve*>& curves)
{
  FACE* const face = splineFace();
  if (!face)
    return Velt::KernelFailure;
  VxArray<void*> edges;
  if (const ErrorStatus status =
        across == U ? VxDbKel::getIsoCurvesAtU(face, param, edges) : VxDbKel::getIsoCurvesAtV(face, param, edges))
    return status;
  for (void* const edge : edges)
  {
    // Frees the edge at the end of each pass, whether or not a curve came out of it.
    const KelOwner<ENTITY> owner(static_cast<ENTITY*>(edge));
    std::unique_ptr<VxDbEntity> made = entityOf(owner.get());
    // Ownership is released only once the entity is known to be a curve. Anything else is
    // destroyed with made, and the caller owns the curves in the array.
    if (VxDbCurve* const curve = VxDbCurve::cast(made.get()))
    {
      made.release();
      curves.append(curve);
    }
  }
  return Velt::Ok;
}

// --- filing. Drawings never show control points when they are opened.

void VxDbImpNurbSurface::listFields(VxDbFields& fields)
{
  enum Code { Reserved = 170, ShowsHull = 290, FirstPoint = 10 };
  if (!fields.beginClass(L"VxDbNurbSurface"))
    return;
  fields.value(Reserved, m_reserved);
  const VxDb::FilerType type = fields.filerType();
  if (!carriesFields(type))
    return;
  // Read into a local variable first, so that a value from a drawing file or DXF is consumed but
  // does not show the control points. Other filers restore the state as it was written.
  bool showsHull = m_showsHull;
  fields.value(ShowsHull, showsHull);
  if (fields.isReading())
    m_showsHull = showsHull && type != VxDb::kFileFiler && !fields.dxfFiler();
  for (int i = 0; i < 4; ++i)
    fields.value(FirstPoint + i, m_reservedPoints[i]);
}

ErrorStatus VxDbImpNurbSurface::dwgInFields(VxDbDwgFiler* filer)
{
  const ErrorStatus status = VxDbFiledByList::dwgInFields(filer);
  // Reading sets the member directly, without setCvHullDisplay, so the tool must be told
  // separately.
  if (!status)
    applyCvHullDisplay(m_showsHull);
  return status;
}

// Reads the groups in any order.
ErrorStatus VxDbImpNurbSurface::dxfInFields(VxDbDxfFiler* filer)
{
  if (const ErrorStatus status = VxDbImpSurface::dxfInFields(filer))
    return status;
  if (!filer->atSubclassData(L"VxDbNurbSurface"))
    return filer->filerStatus();
  resbuf item;
  while (!filer->readItem(&item))
  {
    // These are the group codes that listFields uses: 170, 290 and the four points from 10 to 13.
    const bool isOwn = item.type == 170 || item.type == 290 || (item.type >= 10 && item.type <= 13);
    if (!isOwn)
    {
      // The group belongs to whatever follows, so it is put back for the next reader.
      filer->pushBackItem();
      break;
    }
    // Runs the whole field list for this one group, which is why the order of the groups in the
    // file does not matter.
    listFields(*VxDbFields::readerOfGroup(filer, item));
  }
  return filer->filerStatus();
}

// --- copies do not show their control points

ErrorStatus VxDbImpNurbSurface::copyFrom(const VxRxObject* source)
{
  if (source == self())
    return Velt::Ok;
  if (!VxDbNurbSurface::cast(source))
    return Velt::InvalidInput;
  if (const ErrorStatus status = VxDbFiledByList::copyFrom(source))
    return status;
  // The base class may have copied the shown state from the source. If it did not, this call
  // changes nothing.
  setCvHullDisplay(false);
  return Velt::Ok;
}

ErrorStatus VxDbImpNurbSurface::deepClone(VxDbObject* owner, VxDbObject*& clone, VxDbIdMapping& mapping, bool primary)
{
  const ErrorStatus status = VxDbFiledByList::deepClone(owner, clone, mapping, primary);
  if (VxDbNurbSurface* const copy = status ? nullptr : VxDbNurbSurface::cast(clone))
    copy->imp()->setCvHullDisplay(false);
  return status;
}

ErrorStatus VxDbImpNurbSurface::subErase(bool erasing)
{
  // The member keeps its value while the surface is erased, so undoing the erasure shows the
  // control points again.
  const ErrorStatus status = VxDbFiledByList::subErase(erasing);
  if (!status && m_showsHull)
    applyCvHullDisplay(!erasing);
  return status;
}

// --- the hull of control points

VxDbSubentId VxDbImpNurbSurface::controlPointId(int u, int v)
{
  // Packs u into the low 8 bits and v into the next 8, then adds 1 so that index 0 stays unused.
  // Point (3, 2) gets 1 + 3 + 512 = 516, and so does (259, 2).
  return VxDbSubentId(VxDb::kVertexSubentType, 1 + u % 256 + 256 * (v % 256));
}

void VxDbImpNurbSurface::controlPointOf(const VxDbSubentId& id, int& u, int& v)
{
  // Reverses controlPointId: 516 gives place 515, so u is 515 % 256 = 3 and v is 515 / 256 = 2.
  // Index 0, which names no control point, gives -1 for both.
  const Int64 place = Int64(id.index()) - 1;
  u = place < 0 ? -1 : int(place % 256);
  v = place < 0 ? -1 : int(place / 256 % 256);
}

void VxDbImpNurbSurface::setCvHullDisplay(bool on)
{
  // A call that changes nothing needs no write access and does not mark the geometry as modified.
  if (on == m_showsHull)
    return;
  assertWriteEnabled();
  setFlags(kGeometryModified);
  m_showsHull = on;
  applyCvHullDisplay(on);
}

// Only tells the tool and leaves the member alone, so reading, erasing and joining a drawing can
// use it without recording a change.
void VxDbImpNurbSurface::applyCvHullDisplay(bool on)
{
  VxDbEntManipTool* tool = nullptr;
  if (!vxdbGetManipTool(self(), VxDbEntManipTool::kControlFrame, tool, on))
    tool->show(on);
}

bool VxDbImpNurbSurface::worldDraw(VxGiWorldDraw* draw)
{
  if (!kernelReady())
    return VxDbFiledByList::worldDraw(draw);
  // The setting outlives this call, so the former value is put back after the base class has
  // drawn.
  const bool before = VxModeler::Draw::disableDrawingVertexMarkers(true);
  const bool isDone = VxDbFiledByList::worldDraw(draw);
  VxModeler::Draw::disableDrawingVertexMarkers(before);
  if (m_showsHull)
    drawHull(*draw);
  return isDone;
}

// Draws the control points for selection only: a tool of the host displays them.
void VxDbImpNurbSurface::drawHull(VxGiWorldDraw& draw)
{
  int uCount = 0, vCount = 0;
  Points points;
  // Not clamped, so that the markers carry the same indices that subentPtr uses to find a point
  // again.
  if (getControlPoints(uCount, vCount, points, false))
    return;
  std::vector<Int64> markers;
  // Markers are matched to points by position, so V must run fastest, as in the array of points.
  // With three points in V, the marker of (1, 2) has position 1 * 3 + 2 = 5.
  for (int u = 0; u < uCount; ++u)
    for (int v = 0; v < vCount; ++v)
      markers.push_back(SolidGsMarker::indexToVertexMarker(UInt32(controlPointId(u, v).index()), 0));
  VxGiSubEntityTraits& traits = draw.subEntityTraits();
  const bool before = traits.isSelectionGeometry();
  traits.setSelectionGeometry(true);
  draw.geometry().points(points.length(), points.asArrayPtr(), nullptr, nullptr, markers.data());
  traits.setSelectionGeometry(before);
}

ENTITY* VxDbImpNurbSurface::kelSubentPtr(const VxDbSubentId& id)
{
  // While the control points are shown, a vertex id means one of them and not a vertex of the
  // body, so there is no kernel entity to return.
  const bool isControlPoint = m_showsHull && id.type() == VxDb::kVertexSubentType;
  return isControlPoint ? nullptr : VxDbFiledByList::kelSubentPtr(id);
}

VxDbEntity* VxDbImpNurbSurface::subentPtr(const VxDbFullSubentPath& path)
{
  const VxDbSubentId id = path.subentId();
  if (id.type() == VxDb::kFaceSubentType || id.type() == VxDb::kEdgeSubentType)
    return VxDbFiledByList::subentPtr(path);
  if (id.type() != VxDb::kVertexSubentType)
    return nullptr;
  // A control point is no entity of its own, so the caller gets a new point at its position and
  // owns it.
  int u = 0, v = 0;
  VxGePoint3d point;
  controlPointOf(id, u, v);
  return getControlPointAt(u, v, point, false) ? nullptr : new VxDbPoint(point);
}

// --- texts for the user

void VxDbImpNurbSurface::list()
{
  enum TextId { HullShown = 15767, HullHidden = 15768, UPoints = 15769, VPoints = 15770, UDegree = 15771, VDegree };
  listSurfaceCommon();
  printText(m_showsHull ? HullShown : HullHidden, L"");
  FACE* const entity = splineFace();
  // Without a spline face the listing ends here, before the counts, the degrees and the
  // associativity.
  if (!entity)
    return;
  const VxKelSplineFace face(entity);
  printText(UPoints, L"", face.getNumberOfControlPointsInU());
  printText(VPoints, L"", face.getNumberOfControlPointsInV());
  printText(UDegree, L"", face.degreeU());
  printText(VDegree, L"", face.degreeV());
  listAssociativity();
}
