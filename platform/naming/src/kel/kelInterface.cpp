#include "kelAttribs.h"
#include "kelTopo.h"
#include "namingKel.h"

#include <algorithm>

using namespace VxModeler::Topo;

namespace PersSubentNaming {
namespace KELInterface {
namespace {

template<class F>
void forEachNamed(const BODY* body, F action)
{
  VxArray<FACE*> faces;
  VxArray<EDGE*> edges;
  std::vector<VxKelVertex> vertices;
  VxModeler::Query::getAllFaces(body, faces, false);
  VxModeler::Query::getAllEdges(body, edges, false);
  VxModeler::Query::getAllVertices(body, vertices, false);
  for (FACE* face : faces)
    action(face);
  for (EDGE* edge : edges)
    action(edge);
  for (const VxKelVertex& vertex : vertices)
    action(vertex.entity());
}

}   // namespace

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

void getAllVertexFaces(const VERTEX* vertex, std::vector<FACE*>& faces, bool& enclosed)
{
  faces.clear();
  const std::vector<VxKelEdge> edges = VxKelVertex(vertex).getEdges();
  enclosed = !edges.empty();
  for (const VxKelEdge& edge : edges)
  {
    std::vector<COEDGE*> coedges;
    VxModeler::Query::getCoedges(edge.entity(), coedges);
    enclosed = enclosed && coedges.size() > 1;
    for (const VxKelFace& face : edge.getFaces())
      if (std::find(faces.begin(), faces.end(), face.entity()) == faces.end())
        faces.push_back(face.entity());
  }
}

bool isEdgeBoundary(const EDGE* edge)
{
  std::vector<COEDGE*> coedges;
  return !VxModeler::Query::getCoedges(edge, coedges) && coedges.size() == 1;
}

FACE* getBoundaryEdgeFace(const EDGE* edge)
{
  const std::vector<VxKelFace> faces = VxKelEdge(edge).getFaces();
  return isEdgeBoundary(edge) && !faces.empty() ? faces[0].entity() : nullptr;
}

void getAllStepIdsFromBody(const BODY* body, std::vector<uint32_t>& steps)
{
  forEachNamed(body, [&steps](const ENTITY* entity) {
    std::vector<VxModeler::NamingId> names;
    VxModeler::getNamingIds(entity, names);
    for (const VxModeler::NamingId& name : names)
      steps.push_back(name.step);
  });
}

void removeAllExplicitIdsFromBody(BODY* body)
{
  forEachNamed(body, [](ENTITY* entity) { VxModeler::setNamingIds(entity, {}); });
}

}   // namespace KELInterface
}   // namespace PersSubentNaming
