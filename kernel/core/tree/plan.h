// What an operation makes of a body, worked out in advance: its parts in body order, and the old faces, edges and vertices from
// which each new one descends. Making the plan may fail, but changes nothing; `commit` then only carries it out.
//
// Descent. An old entity lives on in the shapes that the history calls its modifications, and in itself if the result still has it.
// Histories lose edges beside a blend. Such an edge lives on in the new edge between the faces that descend from its own faces, or
// in the nearest one if there are several.
//
// Order. Nothing depends on addresses, on the pose of the body or on step numbers.
//
//   faces     first those that descend from old faces, in the old order; several parts of one old face are sorted by the
//             position of an inner point on its surface. Then new faces as the operation lists them, then all others by the
//             entities from which they were generated
//   edges     by first appearance, walking faces, loops and coedges, then wires; vertices likewise
//   wires     as built
#pragma once

#include "topology.h"

#include "../faceLoops.h"
#include "../outcome.h"

#include <map>

namespace kel {

// The entities before the operation, in body order: first those of the body that is changed, then those of the tools.
struct OldEntities
{
  OldEntities(const Body& blank, const std::vector<const Body*>& tools);

  std::vector<int> facesAt(const Edge&) const;   // positions in `faces` of all faces at an edge

  const Body& blank;
  std::vector<const Face*> faces;
  std::vector<const Edge*> edges;
  std::vector<const Vertex*> vertices;

private:
  void add(const Body&);

  std::map<const BODY*, int> m_firstFaces;
};

struct Plan
{
  static constexpr int kNone = -1;

  struct Descent
  {
    std::vector<int> parents;   // positions in OldEntities, ascending
    int keeps = kNone;          // the parent whose node it takes over
    int made = kNone;           // position in Outcome::made
  };

  struct Lump
  {
    bool solid;
  };
  struct Shell
  {
    int lump;
    bool closed;
  };
  struct Face
  {
    TopoDS_Face shape;
    int shell;
    Descent descent;
  };
  struct Loop
  {
    int face;
  };
  struct Wire
  {
    bool closed;
  };
  struct Coedge
  {
    int edge;
    int loop;
    int wire;
    bool reversed;
  };   // either `loop` or `wire` is kNone; coedges are listed in the order in which they run
  struct Edge
  {
    TopoDS_Edge shape;
    int start, end;
    Descent descent;
  };
  struct Vertex
  {
    TopoDS_Vertex shape;
    Descent descent;
  };

  struct Source
  {
    TopAbs_ShapeEnum kind;
    int index;
  };

  std::vector<Lump> lumps;
  std::vector<Shell> shells;
  std::vector<Face> faces;
  std::vector<Loop> loops;
  std::vector<Wire> wires;
  std::vector<Coedge> coedges;
  std::vector<Edge> edges;
  std::vector<Vertex> vertices;
  std::vector<std::vector<Source>> sources;   // of each entry of Outcome::made, among the entities of OldEntities
  size_t unexplainedFaces = 0;                // faces that neither history nor `made` accounts for
};

// Plans how an outcome changes a body. Throws if the shape cannot be a body: a loop or a solid does not close, or two parts share a
// face.
Plan planFor(const Outcome&, const OldEntities&);

}   // namespace kel
