// What a body becomes by an operation, worked out in advance: its parts in body order, and for each face, edge and
// vertex which old ones it descends from. Making the plan may fail and changes nothing; `commit` then only assigns.
//
// Descent. An old entity lives on in the shapes that the history calls its modifications, and in itself when the result
// still has it. Histories lose edges beside a blend; such an edge lives on in the new edge between the successors of its
// own faces, the nearest one when there are several.
//
// Order. Nothing depends on addresses, on the pose of the body or on step numbers.
//
//   faces     those that descend from old ones take the old order, the parts of one face by a point inside on the old
//             surface; then the new ones as the operation lists them; then any others by what they were generated from
//   edges     by first appearance, walking faces, loops and coedges, then wires; vertices likewise
//   wires     as built
#pragma once

#include "topology.h"

#include "../faceLoops.h"
#include "../outcome.h"

#include <map>

namespace kel {

// The entities that the operation started from, in body order: those of the body it changes first.
struct Before
{
  Before(const Body& blank, const std::vector<const Body*>& tools);

  std::vector<int> facesAt(const Edge&) const;   // their positions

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
    std::vector<int> parents;   // positions in Before, ascending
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
  };   // loop or wire is kNone; in the order they run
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
  std::vector<std::vector<Source>> sources;   // of each entry of Outcome::made, among the entities of Before
  size_t strangers = 0;                       // faces that neither history nor `made` accounts for
};

// Throws when the shape cannot be a body: a boundary or a solid that does not close, a face that two parts share.
Plan planFor(const Outcome&, const Before&);

}   // namespace kel
