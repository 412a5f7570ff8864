/*
 * Reports what a body consists of, lists its faces, edges and vertices, and reads and writes
 * attributes attached to entities. Single questions are passed to the kernel through callKernel,
 * while the VxKelBody, VxKelFace and VxKelLoop views are used where parts have to be counted or
 * walked through. Most lists take an `append` flag that decides whether earlier entries stay.
 * Attribute functions mostly return nothing, so the caller sees only what was written to the
 * output. Colors and materials are collected face by face into two parallel lists.
 */
#include "gatewayTopology.h"

#include "dbDatabase.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelMeasure.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "kernelCall.h"

namespace VxApp = VxModeler::VxApp;
namespace Query = VxModeler::Query;
using namespace VxModeler::Topo;

namespace VxDbKel {

// --- kinds and counts

bool getBodyInfo(const BODY* body, BodyInfo& info)
{
  if (!body || !modelerIsLoaded())
    return false;
  const VxKelBody view(body);
  const std::vector<VxKelLump> lumps = view.getLumps();
  const std::vector<VxKelLoop> loops = view.getLoops();
  info.lumps = lumps.size();
  // Shells, and coedges further down, are summed onto the value already in `info`, while the other
  // counts are assigned. Both must be zero on entry.
  for (const VxKelLump& lump : lumps)
    info.shells += static_cast<UInt64>(lump.getShellCount());
  info.wires = view.getWires().size();
  info.faces = static_cast<UInt64>(view.getFaceCount());
  info.loops = loops.size();
  // Each loop counts its own coedges, so an edge between two faces counts twice. A plain box has 6
  // loops of 4 coedges, which makes 24 coedges for its 12 edges.
  for (const VxKelLoop& loop : loops)
    info.coedges += static_cast<UInt64>(loop.getCoedgeCount());
  info.edges = static_cast<UInt64>(view.getEdgeCount());
  info.closedSolid = view.isClosedSolid();
  info.sheet = view.isSheetBody();
  info.wire = view.isWireBody();
  info.mixed = view.isMixedBody();
  info.manifold = Query::isManifoldEntity(body);
  return true;
}

int getLumpsCount(const BODY* body)
{
  return callKernel([&] { return static_cast<int>(VxKelBody(body).getLumps().size()); });
}

bool isRegion(const BODY* body)
{
  return callKernel([&] { return Query::isEntityRegion(body); });
}

bool isEntityFace(const ENTITY* entity)
{
  return callKernel([&] { return Query::isEntityFace(entity); });
}

bool isDegenerate(const ENTITY* entity, bool flag)
{
  return callKernel([&] { return Query::isDegenerate(entity, flag); });
}

bool isClosedSolid(const BODY* body)
{
  return callKernel([&] { return VxKelBody(body).isClosedSolid(); });
}

bool isSingleFace(const BODY* body)
{
  // A body without faces, such as a wire, has a count of 0 and gives false.
  return callKernel([&] { return VxKelBody(body).getFaceCount() == 1; });
}

bool isFaceMultiLoop(const FACE* face)
{
  // A face with an outer boundary and one hole has two loops and gives true.
  return callKernel([&] { return VxKelFace(face).getLoops().size() > 1; });
}

bool areIdenticalBodies(const BODY* first, const BODY* second)
{
  return callKernel([&] { return VxApp::areIdenticalBodies(first, second); });
}

// Ok means that the check has run, not that the entity is sound; that answer is in `valid`. With a
// null entity `valid` is not written, so test the status first.
ES checkEntity(const ENTITY* entity, bool& valid, bool quick)
{
  constexpr int kQuickLevel = 30, kFullLevel = 70;
  if (!entity)
    return Velt::NullBody;
  return callKernel([&] {
    valid = VxModeler::Repair::checkEntity(entity, quick ? kQuickLevel : kFullLevel);
    return Velt::Ok;
  });
}

// --- parts

ES getAllFaces(const BODY* body, VxArray<FACE*>& faces, bool append)
{
  return callKernel([&] { return Query::getAllFaces(body, faces, append); });
}

ES getAllEdges(const BODY* body, VxArray<EDGE*>& edges, bool append)
{
  return callKernel([&] { return Query::getAllEdges(body, edges, append); });
}

ES getAllVertices(const BODY* body, VxArray<VERTEX*>& vertices, bool append)
{
  // The kernel returns vertex views and the caller wants VERTEX pointers, so the result is
  // collected here first. `found` starts empty, and it is the test below that makes `append` work
  // for the caller's list.
  std::vector<VxKelVertex> found;
  if (const ES status = callKernel([&] { return Query::getAllVertices(body, found, append); }))
    return status;
  // Cleared only after the kernel has succeeded, so a failure leaves the caller's vertices as they
  // were.
  if (!append)
    vertices.removeAll();
  for (const VxKelVertex& vertex : found)
    vertices.append(vertex.entity());
  return Velt::Ok;
}

ES getAllFaceEdges(const BODY* body, VxArray<EDGE*>& edges, bool append)
{
  return callKernel([&] { return Query::getAllFaceEdges(body, edges, append); });
}

ES getAllFaceEdges(const FACE* face, VxArray<EDGE*>& edges, bool append)
{
  return callKernel([&] { return Query::getAllFaceEdges(face, edges, append); });
}

ES getAllWireEdges(const BODY* body, VxArray<EDGE*>& edges, bool append)
{
  return callKernel([&] { return Query::getAllWireEdges(body, edges, append); });
}

ES getAllEdgeFaces(const EDGE* edge, VxArray<FACE*>& faces, bool append)
{
  return callKernel([&] { return Query::getAllEdgeFaces(edge, faces, append); });
}

ES getAllFaceLoopEdges(const FACE* face, EDGE* edge, VxArray<EDGE*>& edges, bool append)
{
  return callKernel([&] { return Query::getAllFaceLoopEdges(face, edge, edges, append); });
}

ES getAllLoopsEdges(const BODY* body, VxArray<int>& loopsPerFace, VxArray<int>& edgesPerLoop,
                    VxArray<int>& edgesPerFace, VxArray<EDGE*>& edges)
{
  return callKernel([&] { return Query::getAllLoopsEdges(body, loopsPerFace, edgesPerLoop, edgesPerFace, edges); });
}

ES getRealEdges(const ENTITY* entity, VxArray<EDGE*>& edges)
{
  // Comes before the null test, so the list is empty after every failure.
  edges.removeAll();
  if (!entity)
    return Velt::NullBody;
  std::vector<EDGE*> found;
  const ES status = callKernel([&] { return VxApp::getEdgesFiltered(entity, found, false, true); });
  if (!status)
    for (EDGE* edge : found)
      edges.append(edge);
  return status;
}

// The list is both input and result: the kernel works on the caller's own array.
ES orderWireEdges(VxArray<EDGE*>& edges)
{
  return callKernel([&] { return Query::orderWireEdges(edges); });
}

void getBodyEdgesOnPlane(const BODY* body, const VxGePlane* plane, VxArray<EDGE*>& edges)
{
  callKernel([&] { VxModeler::Geom::getBodyEdgesOnPlane(body, plane, edges); });
}

void getSweepBodyEndcapFaces(const BODY* body, FACE* caps[2])
{
  // There is no status, and `caps` is not initialised here. Set both pointers to null before the
  // call to be able to tell whether a face was found.
  callKernel([&] { VxApp::getSweepBodyEndcapFaces(body, caps); });
}

ES getSmoothEdgeChain(const EDGE* edge, VxArray<EDGE*>& chain)
{
  return callKernel([&] { return VxApp::getSmoothEdgeChain(edge, chain); });
}

// --- attributes of entities

void attachIntAttribToEntity(ENTITY* entity, const char* name, Int64 value)
{
  callKernel([&] { VxApp::attachIntAttribToEntity(entity, name, value); });
}

void getIntAttribsFromEntity(const ENTITY* entity, const char* name, VxArray<Int64>& values)
{
  callKernel([&] { VxApp::getIntAttribsFromEntity(entity, name, values); });
}

void removeIntAttribsFromEntity(ENTITY* entity, const char* name)
{
  callKernel([&] { VxApp::removeIntAttribsFromEntity(entity, name); });
}

void removeIntAttribsFromBody(BODY* body, const char* name)
{
  callKernel([&] { VxApp::removeIntAttribsFromBody(body, name); });
}

void findEntitiesWithIntAttrib(const BODY* body, const char* name, Int64 value, VxArray<ENTITY*>& entities)
{
  callKernel([&] { VxApp::findEntitiesWithIntAttrib(body, name, value, entities); });
}

void findEntitiesWithIntAttribs(const BODY* body, const char* name, const VxArray<Int64>& values,
                                VxArray<VxArray<ENTITY*>>& entities)
{
  callKernel([&] { VxApp::findEntitiesWithIntAttribs(body, name, values, entities); });
}

namespace {

template<class Text>
void getCustomAttributes(const ENTITY* entity, Text& text)
{
  // With associative persistence off, `text` stays as it was and the caller is not told. Without
  // host services the attributes are read.
  if (hostAppServices() && hostAppServices()->associativePersistenceOff())
    return;
  callKernel([&] { VxModeler::Attrib::getCustomAttributesfromEntity(entity, text); });
}

// False if the face has no material, or one that the database does not know.
bool findMaterial(const ENTITY* face, VxDbDatabase& db, VxDbObjectId& id)
{
  VxDbHandle handle;
  // Both calls return a nonzero status on failure. The order is needed because the lookup in the
  // database uses the handle that getMaterial fills in.
  if (getMaterial(face, handle) || db.getVxDbObjectId(id, false, handle))
  {
    // Gives the caller a null id that it can add to its list as a placeholder.
    id.setNull();
    return false;
  }
  return true;
}

}   // namespace

void getAllCustomAttributesfromEntity(const ENTITY* entity, std::ostream& text)
{
  getCustomAttributes(entity, text);
}
void getAllCustomAttributesfromEntity(const ENTITY* entity, std::string& text)
{
  getCustomAttributes(entity, text);
}

ES getAllFaceColorsMaterials(const BODY* body, VxDbDatabase* db, VxArray<VxCmEntityColor>& colors,
                             VxArray<VxDbObjectId>& materials)
{
  if (!body)
    return Velt::InvalidInput;
  // Both lists get one entry per face, in the order of getFaces, so that an index means the same
  // face in each. A list in which no face has a value is emptied at the end. For six faces of
  // which only the third has a color, `colors` has six entries, five of them kNone, and
  // `materials` is empty.
  return callKernel([&] {
    colors.removeAll();
    materials.removeAll();
    bool anyColor = false, anyMaterial = false;
    for (const VxKelFace& face : VxKelBody(body).getFaces())
    {
      VxCmEntityColor color;
      const bool colored = getColor(face.entity(), color) == Velt::Ok;
      colors.append(colored ? color : VxCmEntityColor(VxCmEntityColor::kNone));
      anyColor = anyColor || colored;

      VxDbObjectId material;
      // findMaterial must stand to the left of the ||. With anyMaterial first, the lookup would be
      // skipped after the first hit and later faces would get null ids. Without a database every
      // id is null.
      anyMaterial = (db && findMaterial(face.entity(), *db, material)) || anyMaterial;
      materials.append(material);
    }
    // An empty list tells the caller that no face has a color, without a search through
    // placeholders.
    if (!anyColor)
      colors.removeAll();
    if (!anyMaterial)
      materials.removeAll();
    return Velt::Ok;
  });
}

}   // namespace VxDbKel
