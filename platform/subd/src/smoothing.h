// smoothing.h
//
// The rules of Catmull and Clark on plain arrays. One level makes of a mesh with V vertices, F faces and E edges one
// whose vertices are the V old ones, then one for each face, then one for each edge; and whose faces are quadrilaterals,
// one for each corner of the old ones. So nothing needs to be searched for: what became of a face or an edge follows
// from its number.
//
// A direction is an edge together with the end it leaves from: twice the number of the edge, plus one when it runs
// against the edge. At the next level the half of the old edge at that end has the number of the direction and runs the
// same way. The other new edges lead from the middle of an edge to the middle of a face; that of corner c is 2E + c.
#pragma once

#include "topology.h"

class SdSmoothing
{
public:
  // An edge that is not simply smooth: one with a crease, or one without exactly two faces, which stays sharp.
  struct SharpEdge
  {
    int edge = 0;
    int first = 0;
    int second = 0;
    double crease = SdCrease::none;   // as the user knows it, less what the levels took away
    bool isBorder = false;

    double sharpness() const { return isBorder || crease == SdCrease::always ? INFINITY : crease; }
  };

  // Prepares everything that does not depend on positions.
  SdSmoothing(const SdTopology& topology, const VxArray<double>& creases, int levels);

  int levels() const { return int(m_stages.size()) - 1; }
  int faceCount() const { return m_stages.back().faceCount; }
  const std::vector<SharpEdge>& sharpEdges() const { return m_stages.back().sharpEdges; }

  // The faces of the last level, and where its vertices are for given positions of the first. Room that the array has
  // is used again: new memory costs more than the smoothing.
  VxArray<int> faceList() const;
  void positions(const VxArray<VxGePoint3d>& start, VxArray<VxGePoint3d>& result) const;

  SdIndices loop(int smoothFace) const;

  int faceCountAtStart() const { return m_stages.front().faceCount; }
  int edgeCountAtStart() const { return m_edges.length(); }
  // What became of the parts of the first level. The faces of one face lie between its first and that of the next face.
  int firstFaceOf(int face) const;
  int faceAtStart(int smoothFace) const;
  std::vector<int> chain(int edge) const;   // the vertices along it
  int middleOfFace(int face) const { return m_stages.front().middleOfFace(face); }
  int middleOfEdge(int edge) const { return m_stages.front().middleOfEdge(edge); }

private:
  // How a vertex with sharp edges moves: a mixture of three rules.
  struct SharpVertex
  {
    int vertex = 0;
    double smooth = 0.0;
    double alongCrease = 0.0;
    double still = 0.0;
    int creaseEnds[2] = {0, 0};
  };

  struct Stage
  {
    int vertexCount = 0;
    int faceCount = 0;
    int edgeCount = 0;
    std::vector<int> faceStart;    // the first corner of each face, and one more; empty when all have four
    std::vector<int> corners;      // the vertices there
    std::vector<int> directions;   // in which the corners are left
    std::vector<SharpEdge> sharpEdges;
    std::vector<SharpVertex> sharpVertices;

    int firstCorner(int face) const { return faceStart.empty() ? 4 * face : faceStart[face]; }
    int middleOfFace(int face) const { return vertexCount + face; }
    int middleOfEdge(int edge) const { return vertexCount + faceCount + edge; }
  };

  static Stage stageOf(const SdTopology& topology, const VxArray<double>& creases);
  static Stage stageAfter(const Stage& stage);
  static std::vector<SharpVertex> sharpVerticesOf(const Stage& stage);
  void smooth(const Stage& stage, const VxArray<VxGePoint3d>& points, VxArray<VxGePoint3d>& result) const;

  VxArray<ZqSdEdge> m_edges;     // of the first level
  std::vector<Stage> m_stages;   // one for each level, the first one included
  std::vector<int> m_valences;   // corners at the vertices of the second level; all later vertices have four
};
