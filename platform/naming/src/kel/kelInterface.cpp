/*
 * Answers questions about bodies, faces, edges and vertices by asking the kernel's views and
 * queries, and hands the results back as plain pointers in standard vectors. No state is kept
 * between calls. Output lists are replaced, except the list of step ids, which is appended to.
 * Functions that deal with names go through `namesOf` and `setNames`, and those that cover a whole
 * body walk `allEntities`, whose fixed order also serves to match a body with its copy.
 */
#include "entityNames.h"

#include <algorithm>

using namespace VxModeler::Topo;

namespace PersSubentNaming {
namespace KELInterface {
namespace {

template<class Entity, class View>
void copyEntities(const std::vector<View>& views, std::vector<Entity*>* entities)
{
  entities->clear();
  for (const View& view : views)
    entities->push_back(view.entity());
}

void store(const VxGePoint3d& point, double (&place)[3])
{
  place[0] = point.x;
  place[1] = point.y;
  place[2] = point.z;
}

bool isVertex(const ENTITY* entity)
{
  VxGePoint3d point;
  // A body is ruled out first, so it never counts as a vertex, whatever the point query says about
  // it.
  return !VxModeler::Query::isEntityBody(entity) && VxModeler::Query::isEntityPoint(entity, point);
}

}   // namespace

// --- lists of a body ---

void getAllBodyFacesEdgesVertices(const BODY* body, std::vector<FACE*>* faces, std::vector<EDGE*>* edges,
                                  std::vector<VERTEX*>* vertices, bool)
{
  // Each list is optional: a null pointer skips that kind. Labelling before a blend, for example,
  // passes null for the faces.
  if (faces)
    copyEntities(VxKelBody(body).getFaces(), faces);
  if (edges)
    copyEntities(VxKelBody(body).getEdges(), edges);
  if (vertices)
    copyEntities(VxKelBody(body).getVertices(), vertices);
}

void getAllBodyWireEdges(const BODY* body, std::vector<EDGE*>& edges)
{
  VxArray<EDGE*> all;
  VxModeler::Query::getAllWireEdges(body, all, false);
  edges.assign(all.begin(), all.end());
}

ENTITY* getCorrespondingEntityInBodyCopy(const ENTITY* entity, const BODY* copy)
{
  // The original and its copy have the same entities in the same order.
  const std::vector<ENTITY*> originals = allEntities(getOwningBody(entity)), copies = allEntities(copy);
  const size_t place = std::find(originals.begin(), originals.end(), entity) - originals.begin();
  // An entity that is not found has the place `originals.size()`. As both sizes must be equal, the
  // second test then fails: with 10 entities on each side, place 10 is not below 10, and the
  // result is null.
  return originals.size() == copies.size() && place < copies.size() ? copies[place] : nullptr;
}

// Fills two parallel lists, so `reversed[i]` tells whether the profile runs against `edges[i]`.
// Edges of wires come first, then those of the face loops, each in coedge order. `PairedSides`
// compares this list with its own profile and gives up if the order differs.
void getProfileEdgesFromProfileBody(const BODY* profile, std::vector<EDGE*>& edges, std::vector<bool>& reversed)
{
  edges.clear();
  reversed.clear();
  auto appendEdgesOf = [&](const ENTITY* wireOrLoop) {
    std::vector<COEDGE*> coedges;
    VxModeler::Query::getCoedges(wireOrLoop, coedges);
    for (const COEDGE* coedge : coedges)
    {
      edges.push_back(VxKelCoedge(coedge).getEdge().entity());
      reversed.push_back(VxKelCoedge(coedge).isReversed());
    }
  };
  for (const WIRE* wire : VxKelBody(profile).getWires())
    appendEdgesOf(wire);
  for (const VxKelFace& face : VxKelBody(profile).getFaces())
    for (const VxKelLoop& loop : face.getLoops())
      appendEdgesOf(loop.entity());
}

const char* getProfileEdgeIndexAttribName()
{
  return VxModeler::profileEdgeIndexAttribName();
}

// --- kinds ---

BODY* getOwningBody(const ENTITY* entity)
{
  return VxModeler::Query::getOwningBody(entity);
}

EDGE* castToEdge(const ENTITY* entity)
{
  // Null for any other kind lets callers find out what an entity is by trying one cast after the
  // other.
  return VxModeler::Query::isEntityEdge(entity) ? static_cast<EDGE*>(const_cast<ENTITY*>(entity)) : nullptr;
}

VERTEX* castToVertex(const ENTITY* entity)
{
  return isVertex(entity) ? static_cast<VERTEX*>(const_cast<ENTITY*>(entity)) : nullptr;
}

ENTITY* castToEntity(const ENTITY* entity)
{
  return const_cast<ENTITY*>(entity);
}

// --- from part to part ---

void getEdgeVertices(const EDGE* edge, const FACE* face, std::pair<VERTEX*, VERTEX*>& ends)
{
  VxModeler::Query::getEdgeVertices(edge, ends.first, ends.second);
  // Without a face the ends are in the edge's own direction. With one they follow the edge's
  // coedge in that face, so an edge from A to B gives B, A where the coedge is reversed.
  if (face && VxKelEdge(edge).getCoedge(VxKelFace(face)).isReversed())
    std::swap(ends.first, ends.second);
}

void getEdgeStartMidEnd(const EDGE* edge, EdgeStartMidEndPublic& place)
{
  store(VxKelEdge(edge).getStartPoint(), place.start);
  store(VxKelEdge(edge).getMidPoint(), place.mid);
  store(VxKelEdge(edge).getEndPoint(), place.end);
}

void getAllFaceLoops(const FACE* face, std::vector<LOOP*>& loops)
{
  copyEntities(VxKelFace(face).getLoops(), &loops);
}

void getAllFaceEdges(const FACE* face, std::vector<EDGE*>& edges)
{
  VxArray<EDGE*> all;
  VxModeler::Query::getAllFaceEdges(face, all, false);
  edges.assign(all.begin(), all.end());
}

void getAllLoopEdges(const LOOP* loop, std::vector<EDGE*>& edges, bool)
{
  copyEntities(VxKelLoop(loop).getEdges(), &edges);
}

void getAllEdgeFaces(const EDGE* edge, std::vector<FACE*>& faces)
{
  copyEntities(VxKelEdge(edge).getFaces(), &faces);
}

COEDGE* getEdgeCoedgeInFace(const EDGE* edge, const FACE* face)
{
  return VxKelEdge(edge).getCoedge(VxKelFace(face)).entity();
}

FACE* getCoedgeFace(const COEDGE* coedge)
{
  return VxKelCoedge(coedge).getFace().entity();
}

EDGE* getCoedgeEdge(const COEDGE* coedge)
{
  return VxKelCoedge(coedge).getEdge().entity();
}

COEDGE* getNextCoedge(const COEDGE* coedge)
{
  return VxKelCoedge(coedge).getNext().entity();
}

COEDGE* getPrevCoedge(const COEDGE* coedge)
{
  return VxKelCoedge(coedge).getPrev().entity();
}

bool isEdgeBoundary(const EDGE* edge)
{
  std::vector<COEDGE*> coedges;
  // Exactly one coedge is required, so this is narrower than `isFree`, which also accepts an edge
  // without any. A nonzero result of the query gives false.
  return !VxModeler::Query::getCoedges(edge, coedges) && coedges.size() == 1;
}

FACE* getBoundaryEdgeFace(const EDGE* edge)
{
  const std::vector<VxKelFace> faces = VxKelEdge(edge).getFaces();
  return isEdgeBoundary(edge) && !faces.empty() ? faces[0].entity() : nullptr;
}

void getAllVertexFaces(const VERTEX* vertex, std::vector<FACE*>& faces, bool& enclosed)
{
  faces.clear();
  const std::vector<VxKelEdge> edges = VxKelVertex(vertex).getEdges();
  // A vertex without edges is not enclosed. Otherwise it stays enclosed until one of its edges
  // turns out to be free.
  enclosed = !edges.empty();
  for (const VxKelEdge& edge : edges)
  {
    enclosed = enclosed && !isFree(edge.entity());
    // Neighbouring edges at the vertex share faces, so each face is added only once, in the order
    // of first meeting.
    for (const VxKelFace& face : edge.getFaces())
      if (std::find(faces.begin(), faces.end(), face.entity()) == faces.end())
        faces.push_back(face.entity());
  }
}

bool getAllVertexCoedges(const VERTEX* vertex, std::vector<COEDGE*>& starting, std::vector<COEDGE*>& ending)
{
  starting.clear();
  ending.clear();
  std::vector<COEDGE*> coedges;
  VxModeler::Query::getCoedges(vertex, coedges);
  for (COEDGE* coedge : coedges)
  {
    const FACE* face = getCoedgeFace(coedge);
    // Coedges that belong to no face, as in a wire, are left out of both lists.
    if (!face)
      continue;
    std::pair<VERTEX*, VERTEX*> ends;
    getEdgeVertices(getCoedgeEdge(coedge), nullptr, ends);
    // Put the ends in the direction of the coedge, since starting and ending refer to how the loop
    // runs and not to how the edge does.
    if (VxKelCoedge(coedge).isReversed())
      std::swap(ends.first, ends.second);
    if (ends.first == vertex)
      starting.push_back(coedge);
    // This is not an alternative to the test above: a closed edge has the same vertex at both
    // ends, and its coedge goes into both lists.
    if (ends.second == vertex)
      ending.push_back(coedge);
  }
  return !starting.empty() || !ending.empty();
}

// --- names ---

void getAllStepIdsFromBody(const BODY* body, std::vector<uint32_t>& steps)
{
  // A step is added once for each name that has it, so it can occur many times. The name of the
  // body itself is not read, because `allEntities` does not contain the body.
  for (const ENTITY* entity : allEntities(body))
    for (const ExplicitId& name : namesOf(entity))
      steps.push_back(name.step);
}

bool doesBodyHaveSomeExplicitIds(const BODY* body)
{
  const std::vector<ENTITY*> entities = allEntities(body);
  return std::any_of(entities.begin(), entities.end(), [](const ENTITY* entity) { return !namesOf(entity).empty(); });
}

void removeAllExplicitIdsFromBody(BODY* body)
{
  for (ENTITY* entity : allEntities(body))
    setNames(entity, {});
  // The body carries the last running number as a name of its own. If it stayed, `nextOrdinal`
  // would go on counting from it for the same step.
  setNames(body, {});
}

void getExplicitIdsFromEntity(const ENTITY* entity, ExplicitIds& names, bool)
{
  names = namesOf(entity);
}

}   // namespace KELInterface
}   // namespace PersSubentNaming
