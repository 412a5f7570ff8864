/*
 * Answers questions about the topology of a body through the kernel wrappers: which edges a
 * profile has, in what order and direction, and which faces meet at a vertex. Results from an
 * earlier call are cleared first.
 */
#include "kelAttribs.h"
#include "kelTopo.h"
#include "namingKel.h"

#include <algorithm>

using namespace VxModeler::Topo;

namespace PersSubentNaming {
namespace KELInterface {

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
  // Edges of wires come before those of face loops. Both lists grow together, so reversed[i]
  // belongs to edges[i].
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
    // An edge with fewer than two coedges settles that the vertex is not enclosed, but the loop
    // goes on to collect the remaining faces.
    enclosed = enclosed && coedges.size() > 1;
    for (const VxKelFace& face : edge.getFaces())
      if (std::find(faces.begin(), faces.end(), face.entity()) == faces.end())
        faces.push_back(face.entity());
  }
}

} // namespace KELInterface
} // namespace PersSubentNaming
