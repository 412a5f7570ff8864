/*
 * Builds patch surfaces that fill a boundary, optionally guided by constraint curves. The public
 * functions collect their arguments in a PatchInput, and createPatchBody turns these into two
 * KernelCurves, one for the boundary and one for the constraints, and calls the kernel. The body
 * then becomes a new surface or replaces that of an existing one. The KernelCurves must live until
 * the kernel is done, since the groups it reads point into them.
 */
#include "patchSurfaces.h"

#include "body/entityFromKernel.h"
#include "convert/entityConversion.h"
#include "hostHelpers.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "kernel/kernelRuntime.h"
#include "surfaces/dbImpSurface.h"
#include "surfaces/profiles/db3dProfileData.h"
#include "surfaces/profiles/profileWires.h"

#include <algorithm>
#include <utility>

using Velt::ErrorStatus;

namespace {

bool isCancelledByUser()
{
  VxDbHostApplicationServices* const host = hostAppServices();
  return host && host->userBreak(true);
}

// Edges take precedence over curveIds, and these over curves. Continuity and bulge take effect
// only with edges, because takeCurves does not pass them on.
struct PatchInput
{
  VxArray<VxDbFullSubentPath> edges, faces;   // if empty, the curves are used
  VxArray<VxDbObjectId> curveIds;             // if empty, `curves` is used
  VxArray<VxDbEntity*> curves;
  VxArray<VxDbObjectId> constraintIds;
  VxArray<VxDbEntity*> constraints;
  int continuity = 0;
  double bulge = 0;
};

// The boundary or the constraints as the kernel reads them. Owns the wires that were made for this.
class KernelCurves
{
public:
  ~KernelCurves()
  {
    for (BODY* const wire : m_group.wires)
      DeleteKelEntity()(wire);
  }

  // Ignores entities that cannot be converted. If the boundary is open without them, the patch fails later.
  void takeCurves(const VxArray<VxDbObjectId>& ids, const VxArray<VxDbEntity*>& entities)
  {
    VxArray<void*> wires, edges;
    ids.isEmpty() ? vxdbMakeWireList(entities, wires, edges) : vxdbMakeWireList(ids, wires, edges);
    append(m_group.wires, wires);
    append(m_group.edges, edges);
  }
  // The group gets pointers to edges inside existing bodies or inside copies kept in m_bodies, so
  // unlike wires they are not deleted one by one.
  void takeEdges(const PatchInput& input)
  {
    VxArray<void*> edges, coedges;
    makeEdgeListInPlace(input.edges, input.faces, edges, coedges, m_bodies);
    append(m_group.edges, edges);
    append(m_group.coedges, coedges);
    m_group.continuity = input.continuity;
    m_group.bulge = input.bulge;
  }

  bool hasEdges() const { return !m_group.edges.empty(); }
  // Returns no group at all if nothing was taken, so that absent constraints do not reach the
  // kernel as an empty group. The pointer is valid only as long as this object.
  VxArray<VxModeler::PatchGroup*> groups()
  {
    VxArray<VxModeler::PatchGroup*> groups;
    if (hasEdges() || !m_group.wires.empty())
      groups.append(&m_group);
    return groups;
  }
  // Hands the boundary over to the caller. Edges within blocks belong to copies of their bodies that are deleted with
  // this object, so they are replaced by wires.
  void handOver(VxArray<ENTITY*>& entities)
  {
    entities.removeAll();
    // Edges are handed over only if there are no wires. One that is not copied still belongs to
    // its body, so the caller must not delete it. A copied edge that cannot be converted is left
    // out.
    if (m_group.wires.empty())
      for (EDGE* const edge : m_group.edges)
        if (ENTITY* const lasting = isCopied(edge) ? vxdbEntity2KelEntity(entityOf(edge).get()) : edge)
          entities.append(lasting);
    // Emptying the list keeps the destructor from deleting the wires that the caller now has.
    for (BODY* const wire : std::exchange(m_group.wires, {}))
      entities.append(wire);
  }

private:
  bool isCopied(const EDGE* edge) const
  {
    const ENTITY* const body = VxModeler::Query::getOwningBody(edge);
    return std::any_of(m_bodies.begin(), m_bodies.end(), [&](const auto& copy) { return copy.get() == body; });
  }
  // The cast from void* checks nothing, so found must hold pointers of exactly the type Entity.
  template<class Entity>
  static void append(std::vector<Entity*>& to, const VxArray<void*>& found)
  {
    for (void* const entity : found)
      to.push_back(static_cast<Entity*>(entity));
  }

  VxModeler::PatchGroup m_group;
  BodiesInPlace m_bodies;
};

ErrorStatus createPatchBody(const PatchInput& input, KelOwner<BODY>& body, VxArray<ENTITY*>* handedOver = nullptr)
{
  if (isCancelledByUser())
    return Velt::Cancelled;
  if (!kernelReady())
    return Velt::KernelFailure;
  KernelCurves boundary, constraints;
  input.edges.isEmpty() ? boundary.takeCurves(input.curveIds, input.curves) : boundary.takeEdges(input);
  // Curves that could not be converted were skipped without an error, so a boundary of which
  // nothing is left is caught here.
  if (!boundary.hasEdges())
    return Velt::InvalidInput;
  constraints.takeCurves(input.constraintIds, input.constraints);
  // Asks again because reading the curves may take a while, and the kernel call has yet to start.
  if (isCancelledByUser())
    return Velt::Cancelled;
  const ErrorStatus status =
    VxModeler::VxApp::patchSurface(inOut(body), boundary.groups(), constraints.groups(), false);
  // This has to happen before the return, which destroys boundary together with its wires and
  // copied bodies. On failure the caller's list is not touched.
  if (!status && handedOver)
    boundary.handOver(*handedOver);
  return status;
}

ErrorStatus createPatch(const PatchInput& input, VxDbSurface*& surface)
{
  KelOwner<BODY> body;
  const ErrorStatus status = createPatchBody(input, body);
  // On failure, or if the kernel made no body, surface keeps the value it came with.
  if (!status && body)
    surface = VxDbImpSurface::plainSurfaceOf(std::move(body)).release();
  return status;
}

}   // namespace

ErrorStatus vxdbCreatePatchSurface(const VxArray<VxDbFullSubentPath>& edges, const VxArray<VxDbFullSubentPath>& faces,
                                   const VxArray<VxDbObjectId>& constraints, int continuity, double bulge,
                                   VxDbSurface*& surface)
{
  PatchInput input;
  input.edges = edges;
  input.faces = faces;
  input.constraintIds = constraints;
  input.continuity = continuity;
  input.bulge = bulge;
  return createPatch(input, surface);
}

ErrorStatus vxdbCreatePatchSurface(const VxArray<VxDbObjectId>& curves, const VxArray<VxDbObjectId>& constraints,
                                   VxDbSurface*& surface)
{
  PatchInput input;
  input.curveIds = curves;
  input.constraintIds = constraints;
  return createPatch(input, surface);
}

ErrorStatus vxdbUpdatePatchSurface(const VxDb3dProfileData* profile, const VxArray<VxDbEntity*>& curves,
                                   const VxArray<VxDbEntity*>& constraints, int continuity, double bulge,
                                   VxDbSurface* surface, VxArray<ENTITY*>* boundary)
{
  if (!surface || (!profile && curves.isEmpty()))
    return Velt::InvalidInput;
  PatchInput input;
  // A profile that is not made of subentities adds nothing here, and the curves are used. If there
  // are none either, createPatchBody finds no edges and returns InvalidInput.
  if (profile && profile->isSubent())
  {
    input.edges = profile->getSubentPathArray();
    input.faces = profile->getFaceSubentPathArray();
  }
  input.curves = curves;
  input.constraints = constraints;
  input.continuity = continuity;
  input.bulge = bulge;
  KelOwner<BODY> body;
  if (const ErrorStatus status = createPatchBody(input, body, boundary))
    return status;
  return surface->imp()->setRebuiltBody(std::move(body));
}
