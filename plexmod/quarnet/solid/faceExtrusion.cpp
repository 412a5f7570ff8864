/*
 * Adds or subtracts volumes grown from faces, in two passes. The first copies each face and
 * extrudes the copy along its normal, or sweeps it along a wire made from the path, once that wire
 * has been turned and moved to suit the face. The second merges the volumes one after another into
 * the body within a single rollback scope, so a failure also undoes the merges before it. Each
 * volume is kept together with its original face, because the merge needs both.
 */
#include "faceExtrusion.h"

#include "body/bodyMerging.h"
#include "dbImp3dSolid.h"
#include "kelBase.h"
#include "kelEdit.h"
#include "kelEntities.h"
#include "kelMeasure.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "kernel/gatewayTopology.h"

using Velt::ErrorStatus;
namespace Topo = VxModeler::Topo;

namespace {

// The ends of a path, and its direction at the start. The edges of a reversed wire keep their own directions.
struct PathEnds
{
  VxGePoint3d start, end;
  VxGeVector3d leaving;

  // False if the edges cannot be found. In a reversed wire, an edge from A to B is followed from B
  // to A, so its end point is the start of the path and its negated end tangent is the direction
  // there.
  bool read(BODY* path, bool isReversed)
  {
    EDGE *first = nullptr, *last = nullptr;
    if (VxModeler::KelUtils::getWireEntityEdges(path, first, last))
      return false;
    const Topo::VxKelEdge from(first), to(last);
    start = isReversed ? from.getEndPoint() : from.getStartPoint();
    end = isReversed ? to.getStartPoint() : to.getEndPoint();
    leaving = isReversed ? -from.getEndTangent() : from.getStartTangent();
    return true;
  }
};

// Reverses and moves the path so that it starts on the face.
bool alignSweepPathToFace(FACE* profile, BODY* path)
{
  const double resolution = VxModeler::Query::resabs();
  const Topo::VxKelFace face(profile);
  VxGePoint3d centroid;
  VxGeVector3d normal;
  PathEnds ends;
  if (Topo::VxKelBody(path).getWires().size() != 1 || !ends.read(path, false) || !face.getPlanarFaceNormal(normal) ||
      !VxModeler::Analyze::centroid(profile, centroid, 0.001))
    return false;
  // If the start is 8 from the centroid and the end is 3, the path is reversed. A closed path is
  // left alone, because rounding alone would decide between its ends. The ends must be read again,
  // as the old values belong to the other direction.
  if (ends.start.distanceTo(centroid) > ends.end.distanceTo(centroid) && ends.end.distanceTo(ends.start) > resolution &&
      (!VxModeler::Base::reverseBody(path) || !ends.read(path, true)))
    return false;
  // A path that leaves within the plane of the face would not lift the profile out of it.
  if (normal.isPerpendicularTo(ends.leaving))
    return false;
  VxGePlane plane;
  // Only the distance to the plane counts. With a face in z = 0 and its centroid at (1,1,0), a
  // path from (4,1,0) stays, while one from (4,1,5) is moved by (-3,0,-5).
  return (face.getPlane(plane) && std::abs(plane.signedDistanceTo(ends.start)) < resolution) ||
         VxModeler::Base::transformEntity(path, VxGeMatrix3d::translation(centroid - ends.start));
}

class FaceExtrusion
{
public:
  FaceExtrusion(double height, double taper, const VxDbEntity* path) : m_height(height), m_taper(taper), m_path(path) {}

  ErrorStatus draw(FACE* face, KelOwner<BODY>& volume) const
  {
    if (!Topo::VxKelFace(face).isPlanar())
      return Velt::NotPlanar;
    ENTITY* copy = nullptr;
    // The sweeper works on a copy, so that the solid's own face is still there for the merge.
    if (!VxModeler::Base::copyWithoutOwner(face, copy))
      return Velt::KernelFailure;
    const KelOwner<ENTITY> profile(copy);
    VxModeler::Create::VxSweeper sweeper;
    FACE* const flat = static_cast<FACE*>(copy);
    const ErrorStatus status = m_path ? sweep(sweeper, flat) : extrude(sweeper, flat);
    if (status)
      return status;
    volume.reset(sweeper.getSweptBody());
    return VxDbKel::isClosedSolid(volume.get()) ? Velt::Ok : Velt::InvalidInput;
  }

private:
  ErrorStatus extrude(VxModeler::Create::VxSweeper& sweeper, FACE* profile) const
  {
    VxGeVector3d normal;
    // The result needs no check, since draw() has already refused faces that are not planar. A
    // height of -5 with the normal (0,0,1) gives the vector (0,0,-5).
    Topo::VxKelFace(profile).getPlanarFaceNormal(normal);
    sweeper.setDraftAngle(-m_taper);   // for a sweeper, a positive draft widens the volume
    return report(sweeper, sweeper.extrudePlanarFace(profile, normal * m_height));
  }

  ErrorStatus sweep(VxModeler::Create::VxSweeper& sweeper, FACE* profile) const
  {
    BODY* wire = nullptr;
    if (const ErrorStatus status = VxModeler::KelUtils::getWireForCurveEntity(m_path, wire))
      return status;
    // Owns the wire until the sweep is done. Alignment changes this wire, not the path entity.
    const KelOwner<BODY> path(wire);
    if (!alignSweepPathToFace(profile, wire))
      return Velt::KernelFailure;
    return report(sweeper, sweeper.perpendicularSweep(profile, wire, 0));
  }

  static ErrorStatus report(const VxModeler::Create::VxSweeper& sweeper, bool isDone)
  {
    if (isDone)
      return Velt::Ok;
    VxModeler::KelUtils::showError(sweeper.getLastError());
    return Velt::KernelFailure;
  }

  double m_height, m_taper;
  const VxDbEntity* m_path;
};

}   // namespace

ErrorStatus VxDbKel::extrudeFaces(VxDb3dSolid* solid, int count, VxDbSubentId* const* ids, double height, double taper,
                                  const VxDbEntity* path)
{
  if (!solid)
    return Velt::InvalidInput;
  auto& own = *solid->imp();
  own.assertWriteEnabled();
  // Make all volumes before the first merge, because merging renumbers and changes the faces.
  const FaceExtrusion extrusion(height, taper, path);
  std::vector<std::pair<FACE*, KelOwner<BODY>>> volumes;
  // This is also the result if there are no ids at all.
  ErrorStatus status = Velt::KernelFailure;
  for (int i = 0; i < count; ++i)
  {
    FACE* const face = own.faceAt(ids[i]);
    // Unlike a face that cannot be extruded, an id without a face ends the whole call. Nothing has
    // been changed by then.
    if (!face)
      return Velt::KernelFailure;
    KelOwner<BODY> volume;
    status = extrusion.draw(face, volume);
    if (!status)
      volumes.emplace_back(face, std::move(volume));
  }
  if (volumes.empty())
    return status;

  const CurrentLook look(own);
  status = own.changeBody([&](BODY*& body) {
    // Every return before keep() takes back the merges made so far.
    VxModeler::AutoKelRollback untilMerged(true);
    for (auto& [face, volume] : volumes)
    {
      if (!body)
        break;   // the whole body has been subtracted
      // With a path, the height plays no part: the volume is subtracted if it overlaps the body,
      // which already includes the volumes merged before. Without one, the sign decides.
      bool isInside = path ? VxModeler::Analyze::interferesWith(body, volume.get()) : height < 0;
      if (path && !isInside)
      {
        // The kernel also returns false if it cannot tell, so intersect copies to be sure.
        KelOwner<BODY> common;
        if (const ErrorStatus untold = intersectBodyCopies(body, volume.get(), common))
          return untold;
        isInside = common && !Topo::VxKelBody(common.get()).isEmpty();
      }
      if (VxModeler::VxApp::mergeSweptVolume(body, face, inOut(volume), isInside))
        return Velt::KernelFailure;
    }
    giveLookToFaces(body, own, look);
    untilMerged.keep();
    return Velt::Ok;
  });
  if (status)
    return status;
  // Reached only after a successful merge, so a failed call keeps the history.
  own.stopRecordingAndPurgeHistory();
  own.shapeEdited();
  look.giveTo(own);
  return Velt::Ok;
}
