/*
 * Turns drawing entities and edge paths into kernel wires, edges and coedges, and makes curves and
 * plain surfaces from bodies. The wire functions build new bodies, whereas the edge functions look
 * up parts of existing bodies or, for edges within blocks, of transformed copies. For those copies
 * the order is fixed: PlacedBodies finds the counterparts, then moves the bodies, and then the
 * lists are filled. Results are appended, so after a failure the lists may hold earlier ones.
 */
#include "profileWires.h"

#include "assocActionBody.h"
#include "assocGeomRef.h"
#include "assocObjectInUse.h"
#include "body/dbImpModelerGeometry.h"
#include "convert/entityConversion.h"
#include "db3dProfileData.h"
#include "dbFaces.h"
#include "dbOpen.h"
#include "dbSpline.h"
#include "helix/dbHelix.h"
#include "kelDraw.h"
#include "kelTopo.h"
#include "region/dbRegion.h"
#include "surfaces/dbImpSurface.h"

#include <algorithm>

using Velt::ErrorStatus;

// --- wires

namespace {

ErrorStatus makeWire(const VxDbEntity* entity, VxArray<void*>& wires, VxArray<EDGE*>& edges)
{
  if (!entity)
    return Velt::InvalidInput;
  ENTITY* const wire = vxdbEntity2KelEntity(entity);
  if (!wire)
    return Velt::KernelFailure;
  // Appended before the edges are read, so a failing query still leaves the caller with the new
  // wire.
  wires.append(wire);
  return VxModeler::Query::getAllWireEdges(static_cast<BODY*>(wire), edges, false);
}

}   // namespace

ErrorStatus vxdbMakeWireBody(VxDbEntity* entity, VxArray<void*>& wires, VxArray<void*>& edges)
{
  VxArray<EDGE*> found;
  const ErrorStatus status = makeWire(entity, wires, found);
  for (EDGE* const edge : found)
    edges.append(edge);
  return status;
}

ErrorStatus vxdbMakeWireList(const VxArray<VxDbEntity*>& entities, VxArray<void*>& wires, VxArray<void*>& edges)
{
  ErrorStatus status = entities.isEmpty() ? Velt::InvalidInput : Velt::Ok;
  for (int i = 0; i < entities.length() && !status; ++i)
    status = vxdbMakeWireBody(entities[i], wires, edges);
  return status;
}

ErrorStatus vxdbMakeWireList(const VxArray<VxDbObjectId>& ids, VxArray<void*>& wires, VxArray<void*>& edges)
{
  ErrorStatus status = ids.isEmpty() ? Velt::InvalidInput : Velt::Ok;
  for (int i = 0; i < ids.length() && !status; ++i)
    if (const VxDbObjectPointer<VxDbEntity> entity(ids[i]); entity)
      status = vxdbMakeWireBody(entity.object(), wires, edges);
  return status;
}

// --- boundaries

namespace {

bool isLineOrArc(const VxDbEntity* entity)
{
  return VxDbLine::cast(entity) || VxDbXline::cast(entity) || VxDbRay::cast(entity) || VxDbArc::cast(entity) ||
         VxDbCircle::cast(entity) || VxDbEllipse::cast(entity) || VxDbHelix::cast(entity);
}

bool isPolyline(const VxDbEntity* entity)
{
  return VxDbPolyline::cast(entity) || VxDb2dPolyline::cast(entity) || VxDb3dPolyline::cast(entity);
}

// Returns a copy that is extended at both ends by twice the parameter range. Null if the spline cannot be copied.
std::unique_ptr<VxDbSpline> lengthened(const VxDbSpline& spline)
{
  std::unique_ptr<VxDbSpline> longer(VxDbSpline::cast(spline.clone()));
  double start = 0, end = 0;
  const bool isBounded = !spline.getStartParam(start) && !spline.getEndParam(end);
  // A range from 0 to 5 gives 10, so the copy runs from -10 to 15. If a bound cannot be read, 100
  // is used instead.
  const double extension = isBounded ? 2 * std::abs(end - start) : 100;
  if (longer)
  {
    longer->extend(end + extension);
    longer->extend(start - extension);
  }
  return longer;
}

}   // namespace

ErrorStatus vxdbMakeWireListForExtendBoundary(const VxArray<VxDbEntity*>& entities, VxArray<void*>& wires,
                                              VxArray<void*>& extendableEdges, VxArray<void*>& fixedEdges,
                                              bool lengthenSplines)
{
  if (entities.isEmpty())
    return Velt::InvalidInput;
  // An entity of a kind not handled below adds nothing, and a failure to make one wire does not
  // end the loop.
  for (VxDbEntity* const entity : entities)
  {
    const VxDbSpline* const spline = VxDbSpline::cast(entity);
    // Tested before splines, so a helix goes here and is never lengthened.
    if (isLineOrArc(entity))
      vxdbMakeWireBody(entity, wires, extendableEdges);
    else if (spline)
    {
      const std::unique_ptr<VxDbSpline> longer = lengthenSplines ? lengthened(*spline) : nullptr;
      // The spline itself is used if no lengthening is wanted or the copy failed. The copy is
      // deleted at the end of this block, once its wire is made.
      vxdbMakeWireBody(longer ? longer.get() : entity, wires, extendableEdges);
    }
    else if (isPolyline(entity))
    {
      // The profile data gets a copy, so that destroying this temporary leaves the entity alone.
      const bool isClosed = VxDb3dProfileData(entity, true).isClosed(VxGeContext::gTol);
      VxArray<EDGE*> edges;
      makeWire(entity, wires, edges);
      // Of the four edges of an open polyline, 0 and 3 can be extended, and 1 and 2 are fixed. A
      // single edge can be extended. A closed polyline has no free end, so all its edges are
      // fixed.
      for (int i = 0; i < edges.length(); ++i)
        (isClosed || (i > 0 && i < edges.length() - 1) ? fixedEdges : extendableEdges).append(edges[i]);
    }
    else if (VxDbRegion::cast(entity) || VxDbMline::cast(entity))
    {
      VxDbVoidPtrArray pieces;
      entity->explode(pieces);
      for (void* const piece : pieces)
      {
        // The pieces are new entities, and each is deleted once its wire is made.
        const std::unique_ptr<VxDbEntity> owner(static_cast<VxDbEntity*>(piece));
        vxdbMakeWireBody(owner.get(), wires, VxDbRegion::cast(entity) ? fixedEdges : extendableEdges);
      }
    }
  }
  return Velt::Ok;
}

// --- edges of bodies

namespace {

// Copies of bodies within blocks, transformed to where the blocks show them. Counterparts of faces and edges are found
// before the transformation, because a mirrored body has its parts in another order.
class PlacedBodies
{
public:
  ENTITY* counterpartOf(const ENTITY* part, const VxDbFullSubentPath& path)
  {
    const BODY* const body = part ? VxModeler::Query::getOwningBody(part) : nullptr;
    const VxDbCompoundObjectId place(path.objectIds());
    if (!body)
      return nullptr;
    // Edges and faces of one body in one place share a copy, so they still belong together. The
    // same body shown by two block references gets two copies.
    auto known = std::find_if(m_copies.begin(), m_copies.end(),
                              [&](const Copy& one) { return one.original == body && one.place == place; });
    if (known == m_copies.end())
      known = m_copies.insert(known, {body, place, copyOf(body)});
    // This relies on the copy numbering its parts like the original. The returned pointer stays
    // valid when m_copies grows, because a Copy holds its body through a pointer.
    const VxDbSubentId id = VxModeler::BodySubentIds(body).kelSubentId(part);
    return VxModeler::BodySubentIds(known->body.get()).kelSubentPtr(id);
  }
  ErrorStatus moveTo(BodiesInPlace& bodies)
  {
    for (Copy& one : m_copies)
    {
      VxGeMatrix3d place;
      if (const ErrorStatus status = one.place.getTransform(place))
        return status;
      if (!one.body || !VxModeler::Base::transformBody(one.body.get(), place))
        return Velt::KernelFailure;
      // Ownership passes on after the transformation, so a body that fails stays with m_copies,
      // while those before it are already in `bodies`.
      bodies.emplace_back(one.body.release(), DeleteKelEntity());
    }
    return Velt::Ok;
  }

private:
  struct Copy
  {
    const BODY* original;
    VxDbCompoundObjectId place;
    KelOwner<BODY> body;
  };
  std::vector<Copy> m_copies;
};

struct EdgeOfFace
{
  ENTITY* edge = nullptr;
  const ENTITY* face = nullptr;
};

ErrorStatus findEdge(const VxDbFullSubentPath& path, const VxDbFullSubentPath* facePath, PlacedBodies* copies,
                     EdgeOfFace& found)
{
  if (path.objectIds().isEmpty() || path.subentId().type() != VxDb::kEdgeSubentType)
    return Velt::InvalidInput;
  const VxDbAssocObjectInUse source(path.leafId());
  if (source.status())
    return source.status();
  if (!source.as<VxDbEntity>())
    return Velt::WrongClass;
  VxDbImpModelerGeometry* const owner = VxDbImpModelerGeometry::getImpModelerGeometry(source.object());
  // An entity without modeler geometry is no error here; both pointers in `found` stay null, and
  // it adds nothing to the lists.
  if (!owner)
    return Velt::Ok;
  const auto find = [&](const VxDbSubentId& id) {
    ENTITY* const part = owner->internalSubentPtr(id);
    // A path with a single id is not within a block, so the original part is already in place.
    return copies && path.objectIds().length() > 1 ? copies->counterpartOf(part, path) : part;
  };
  found.edge = find(path.subentId());
  found.face = facePath ? find(facePath->subentId()) : nullptr;
  return Velt::Ok;
}

// If `bodies` is null, edges within blocks are not copied: the lists then have the edges of the original bodies. After
// a failure, the lists have the edges found before.
ErrorStatus makeEdgeList(const VxArray<VxDbFullSubentPath>& edgePaths, const VxArray<VxDbFullSubentPath>& facePaths,
                         VxArray<void*>& edges, VxArray<void*>& coedges, BodiesInPlace* bodies)
{
  // Faces are matched to edges by index, so with any other count all faces are ignored.
  const bool hasFaces = facePaths.length() == edgePaths.length();
  PlacedBodies copies;
  std::vector<EdgeOfFace> all(size_t(edgePaths.length()));
  ErrorStatus status = edgePaths.isEmpty() ? Velt::InvalidInput : Velt::Ok;
  for (int i = 0; i < edgePaths.length() && !status; ++i)
    status = findEdge(edgePaths[i], hasFaces ? &facePaths[i] : nullptr, bodies ? &copies : nullptr, all[size_t(i)]);
  // Moved even if the search failed, because `all` may point into copies that would be deleted
  // with `copies` on return. If the move itself fails, the lists are left as they were for the
  // same reason.
  if (bodies)
    if (const ErrorStatus moved = copies.moveTo(*bodies))
      return moved;
  for (const EdgeOfFace& one : all)
  {
    COEDGE* const coedge =
      VxModeler::Topo::VxKelEdge(one.edge).getCoedge(VxModeler::Topo::VxKelFace(one.face)).entity();
    if (one.edge)
      edges.append(one.edge);
    // Null entries are skipped, so `coedges` can be shorter than `edges`, and the indices of the
    // two need not agree.
    if (coedge)
      coedges.append(coedge);
  }
  return status;
}

}   // namespace

ErrorStatus vxdbMakeEdgeList(const VxArray<VxDbFullSubentPath>& edgePaths, const VxArray<VxDbFullSubentPath>& facePaths,
                             VxArray<void*>& edges, VxArray<void*>& coedges)
{
  return makeEdgeList(edgePaths, facePaths, edges, coedges, nullptr);
}

// The edges and coedges may point into `copies`, which therefore has to live as long as they are
// used.
ErrorStatus makeEdgeListInPlace(const VxArray<VxDbFullSubentPath>& edgePaths,
                                const VxArray<VxDbFullSubentPath>& facePaths, VxArray<void*>& edges,
                                VxArray<void*>& coedges, BodiesInPlace& copies)
{
  return makeEdgeList(edgePaths, facePaths, edges, coedges, &copies);
}

ErrorStatus vxdbGetDefaultFaceIdPath(const VxDbFullSubentPath& edgePath, VxDbFullSubentPath& facePath)
{
  if (edgePath.objectIds().isEmpty() || edgePath.subentId().type() != VxDb::kEdgeSubentType)
    return Velt::InvalidInput;
  const VxDbAssocObjectInUse source(edgePath.leafId());
  if (source.status())
    return source.status();
  const VxDbEntity* const entity = source.as<VxDbEntity>();
  if (!entity)
    return Velt::WrongClass;
  EDGE* edge = nullptr;
  VxArray<FACE*> faces;
  // An edge that bounds no face has no default; otherwise the first face found is taken.
  if (VxDb3dProfileData::getEdgeFromSubent(entity, edgePath, edge) ||
      VxModeler::Query::getAllEdgeFaces(edge, faces, false) || faces.isEmpty())
    return Velt::InvalidInput;
  // The object ids of the edge are kept, so the face is the one in the same block reference.
  facePath = {edgePath.objectIds(), VxDbImpModelerGeometry::getImpModelerGeometry(entity)->kelSubentId(faces[0])};
  return Velt::Ok;
}

ErrorStatus vxdbExtractCurveFromEdge(const VxDbFullSubentPath& edgePath, VxDbEntity*& curve)
{
  const bool isEdge = !edgePath.objectIds().isEmpty() && edgePath.subentId().type() == VxDb::kEdgeSubentType;
  // The caller owns the new entity. On failure `curve` is overwritten with null.
  curve = isEdge ? VxDbEdgeRef(edgePath).createEntity() : nullptr;
  return curve ? Velt::Ok : Velt::InvalidInput;
}

// --- surfaces

ErrorStatus vxdbConvertToSurface(VxDbSurface* source, VxDbSurface*& newSurface)
{
  if (!source)
    return Velt::NoObject;
  static const wchar_t* const kindsWithMaking[] = {L"VxDbLoftedSurface",   L"VxDbExtrudedSurface", L"VxDbSweptSurface",
                                                   L"VxDbRevolvedSurface", L"VxDbNurbSurface",     L"VxDbPlaneSurface"};
  const bool isOneOfThem =
    std::any_of(std::begin(kindsWithMaking), std::end(kindsWithMaking), [&](const wchar_t* name) {
      // The class is looked up by name at run time; one that is not registered gives null and does
      // not match.
      const VxRxClass* const kind = vxrxFindVxRxClass(name);
      return kind && source->isKindOf(kind);
    });
  // The body is copied for the listed kinds alone, so the one null test below covers both a wrong
  // kind and a failed copy.
  KelOwner<BODY> body(isOneOfThem ? source->KELBodyCopy(false) : nullptr);
  if (!body)
    return Velt::InvalidInput;
  // release() hands the new surface to the caller; the failures above leave `newSurface`
  // untouched.
  newSurface = VxDbImpSurface::plainSurfaceOf(std::move(body)).release();
  return Velt::Ok;
}

VxDbObjectId vxdbGetActionBodyId(const VxDbObject* object)
{
  return object ? VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(object, true, false) : VxDbObjectId();
}
