// smoothing.h
//
// Catmull-Clark subdivision on plain arrays. One level turns a mesh with V vertices, F faces and E edges into one with V + F + E
// vertices: the old ones, then one for each face, then one for each edge. Its faces are quadrilaterals, one for each corner of the
// old faces. So no search is needed: what a face or an edge becomes follows from its number.
//
// A half-edge is an edge together with the end at which it starts. Its number is twice that of the edge, plus one if it runs
// against the edge. At the next level, the half of the edge at that end has this number, and runs in the same direction. The other
// new edges lead from the middle of an edge to the middle of a face; that of corner c has the number 2E + c.
#pragma once

#include "topology.h"

class SdSmoothing
{
public:
  // An edge that is not smooth: it has a crease, or it does not have exactly two faces and therefore is always sharp.
  struct SharpEdge
  {
    int edge = 0;
    int first = 0;
    int second = 0;
    double crease = SdCrease::none;   // as set by the user, less one for each level
    bool isBorder = false;

    double sharpness() const { return isBorder || crease == SdCrease::always ? INFINITY : crease; }
  };

  // Prepares everything that does not depend on positions.
  SdSmoothing(const SdTopology& topology, const VxArray<double>& creases, int levels);

  int levels() const { return int(m_stages.size()) - 1; }
  int faceCount() const { return m_stages.back().faceCount; }
  const std::vector<SharpEdge>& sharpEdges() const { return m_stages.back().sharpEdges; }

  // Return the faces of the last level, and the positions of its vertices for given positions at the first level. Memory that
  // `result` has is used again, because new memory costs more than the computation.
  VxArray<int> faceList() const;
  void positions(const VxArray<VxGePoint3d>& start, VxArray<VxGePoint3d>& result) const;

  SdIndices loop(int smoothFace) const;

  int faceCountAtStart() const { return m_stages.front().faceCount; }
  int edgeCountAtStart() const { return m_edges.length(); }
  // Return what faces and edges of the first level have become. A face has become those from firstFaceOf(face) up to
  // firstFaceOf(face + 1), without the latter.
  int firstFaceOf(int face) const;
  int faceAtStart(int smoothFace) const;
  std::vector<int> chain(int edge) const;   // the vertices along it
  int middleOfFace(int face) const { return m_stages.front().middleOfFace(face); }
  int middleOfEdge(int edge) const { return m_stages.front().middleOfEdge(edge); }

private:
  // The weights of three rules by which a vertex with sharp edges moves: as a smooth one, along a crease, or not at all.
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
    std::vector<int> faceStart;   // the first corner of each face, and one more; empty when all have four
    std::vector<int> corners;     // the vertex at each corner
    std::vector<int> halfEdges;   // the half-edge that starts at each corner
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
  // Number of corners at vertices of the first level and at middles of its faces; four at all others.
  std::vector<int> m_valences;
};
