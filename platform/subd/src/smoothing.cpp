/*
 * Subdivides a mesh by the Catmull-Clark rules, with creases that may fade out over the levels.
 * The constructor works out the connectivity of each level once, as a chain of stages in which
 * each is derived from the one before. positions() then runs smooth() through these stages, so new
 * vertex positions need no new connectivity. The remaining methods rely on the fixed numbering of
 * the stages to relate smooth faces and edges to those of the start mesh.
 */
#include "smoothing.h"

namespace {

// Each level uses up one unit of sharpness: 2.5 becomes 1.5, then 0.5, then 0.
double sharpnessAfterLevel(double sharpness)
{
  return std::max(sharpness - 1.0, 0.0);
}

}   // namespace

SdSmoothing::SdSmoothing(const SdTopology& topology, const VxArray<double>& creases, int levels)
  : m_edges(topology.edges())
{
  m_stages.push_back(stageOf(topology, creases));
  // The face sizes must follow the vertices directly, because the middle of a face becomes a
  // vertex with as many edges as the face has corners. These numbers do not change on later
  // levels, so one list serves all of them.
  for (int vertex = 0; vertex < topology.vertexCount(); ++vertex)
    m_valences.push_back(topology.cornersAtVertex(vertex).size());
  for (int face = 0; face < topology.faceCount(); ++face)
    m_valences.push_back(topology.loop(face).size());
  for (int level = 0; level < levels; ++level)
    m_stages.push_back(stageAfter(m_stages.back()));
}

SdSmoothing::Stage SdSmoothing::stageOf(const SdTopology& topology, const VxArray<double>& creases)
{
  Stage stage;
  stage.vertexCount = topology.vertexCount();
  stage.faceCount = topology.faceCount();
  stage.edgeCount = topology.edgeCount();
  // The extra entry at the end gives every face an end, the start of the next one.
  for (int face = 0; face <= stage.faceCount; ++face)
    stage.faceStart.push_back(topology.firstCorner(face));
  for (int corner = 0; corner < topology.cornerCount(); ++corner)
  {
    stage.corners.push_back(topology.vertexAt(corner));
    // A half-edge is twice the edge number, plus 1 if the face runs against the direction of the
    // edge. Halving it gives the edge, and flipping the lowest bit gives the opposite direction.
    stage.halfEdges.push_back(2 * topology.edgeAt(corner) + !topology.runsForward(corner));
  }
  for (int edge = 0; edge < stage.edgeCount; ++edge)
  {
    // This also treats invalid values from files as smooth.
    const bool isCrease = creases[edge] == SdCrease::always || creases[edge] > SdCrease::none;
    // Edges with one face count as border, and so do those with none or more than two.
    const bool isBorder = topology.cornersAtEdge(edge).size() != 2;
    if (isCrease || isBorder)
      stage.sharpEdges.push_back({edge, topology.edges()[edge].first, topology.edges()[edge].second,
                                  isCrease ? creases[edge] : SdCrease::none, isBorder});
  }
  stage.sharpVertices = sharpVerticesOf(stage);
  return stage;
}

SdSmoothing::Stage SdSmoothing::stageAfter(const Stage& stage)
{
  const int cornerCount = int(stage.corners.size());
  Stage next;
  // Old vertices keep their numbers; the middles of faces and edges are added behind them. A cube
  // with 8 vertices, 6 faces, 12 edges and 24 corners gets 26 vertices, 24 faces and 48 edges.
  next.vertexCount = stage.middleOfEdge(stage.edgeCount);
  next.faceCount = cornerCount;
  // Edge e is split into 2e at its first end and 2e + 1 at its second. Behind these comes one
  // inner edge per corner, from the middle of the edge leaving that corner to the middle of the
  // face.
  next.edgeCount = 2 * stage.edgeCount + cornerCount;
  next.corners.resize(4 * size_t(cornerCount));
  next.halfEdges.resize(4 * size_t(cornerCount));
  int* corners = next.corners.data();
  int* halfEdges = next.halfEdges.data();
  for (int face = 0; face < stage.faceCount; ++face)
  {
    const int first = stage.firstCorner(face), end = stage.firstCorner(face + 1);
    for (int corner = first, previous = end - 1; corner < end; previous = corner++)
    {
      const int leaving = stage.halfEdges[corner], arriving = stage.halfEdges[previous];
      const int newCorners[] = {stage.corners[corner], stage.middleOfEdge(leaving / 2), stage.middleOfFace(face),
                                stage.middleOfEdge(arriving / 2)};
      // Each half runs from the old vertex to the middle, so the half of the leaving edge is 2 *
      // leaving. The arriving edge must be turned round first: arriving 6 is edge 3 forwards, its
      // opposite is 7, and 2 * 7 + 1 = 15 is edge 7 run backwards from the middle to the corner.
      // Both neighbours of an inner edge derive the same number for it.
      const int newHalfEdges[] = {2 * leaving, 2 * (2 * stage.edgeCount + corner),
                                  2 * (2 * stage.edgeCount + previous) + 1, 2 * (arriving ^ 1) + 1};
      // Each part of a quadrilateral has the old corner at its old index, so all four parts begin with the same side.
      const int place = end - first == 4 ? corner - first : 0;
      for (int i = 0; i < 4; ++i)
      {
        corners[(i + place) % 4] = newCorners[i];
        halfEdges[(i + place) % 4] = newHalfEdges[i];
      }
      corners += 4;
      halfEdges += 4;
    }
  }

  for (const SharpEdge& edge : stage.sharpEdges)
  {
    // Both halves inherit what is left of the crease. Once it is used up, the edge is dropped from
    // the list, but a border edge stays.
    const double crease = edge.crease == SdCrease::always ? edge.crease : sharpnessAfterLevel(edge.crease);
    if (crease == SdCrease::none && !edge.isBorder)
      continue;
    const int middle = stage.middleOfEdge(edge.edge);
    next.sharpEdges.push_back({2 * edge.edge, edge.first, middle, crease, edge.isBorder});
    next.sharpEdges.push_back({2 * edge.edge + 1, edge.second, middle, crease, edge.isBorder});
  }
  next.sharpVertices = sharpVerticesOf(next);
  return next;
}

// Finds the rules for vertices with sharp edges. Two such edges are a crease through the vertex, more hold it in its
// place, a single one has no effect. If fewer edges are still sharp after this level, the rules for both numbers are
// mixed: the sharper the ending edges still are, the more the present rule counts.
std::vector<SdSmoothing::SharpVertex> SdSmoothing::sharpVerticesOf(const Stage& stage)
{
  struct Edges
  {
    int vertex = 0;
    int count = 0;       // sharp edges at the vertex now
    int remaining = 0;   // those that are still sharp after this level
    int ends[2] = {0, 0};
    int remainingEnds[2] = {0, 0};
    double leftOfEnding = 0.0;
  };
  std::vector<Edges> vertices;
  // Gives the place of a vertex in the list of those with sharp edges, -1 if it has none so far.
  std::vector<int> placeOf(stage.sharpEdges.empty() ? 0 : stage.vertexCount, -1);
  const auto note = [&](int vertex, int end, double sharpness) {
    if (placeOf[vertex] < 0)
    {
      placeOf[vertex] = int(vertices.size());
      vertices.push_back({vertex});
    }
    Edges& edges = vertices[placeOf[vertex]];
    // Only the rule for two edges needs their far ends, so further ends are counted but not
    // stored.
    if (edges.count < 2)
      edges.ends[edges.count] = end;
    ++edges.count;
    // An edge with a sharpness of 1 or less ends with this level.
    if (sharpnessAfterLevel(sharpness) > 0.0)
    {
      if (edges.remaining < 2)
        edges.remainingEnds[edges.remaining] = end;
      ++edges.remaining;
    }
    else
      edges.leftOfEnding += sharpness;
  };
  for (const SharpEdge& edge : stage.sharpEdges)
  {
    note(edge.first, edge.second, edge.sharpness());
    note(edge.second, edge.first, edge.sharpness());
  }

  std::vector<SharpVertex> sharp;
  sharp.reserve(vertices.size());
  for (const Edges& edges : vertices)
  {
    SharpVertex vertex;
    vertex.vertex = edges.vertex;
    // The weights of the rules add up to 1. Rules are mixed only if their kinds differ, so at most
    // one of them has two edges and sets creaseEnds.
    const auto addRule = [&vertex](int count, const int(&ends)[2], double weight) {
      if (count == 2)
        std::copy(ends, ends + 2, vertex.creaseEnds);
      (count < 2 ? vertex.smooth : count == 2 ? vertex.alongCrease : vertex.still) += weight;
    };
    // Up to one edge, two edges, and three or more are the three kinds of vertex. Going from 4
    // edges to 3 changes nothing, so the present rule keeps its full weight.
    const bool stays = std::min(std::max(edges.count, 1), 3) == std::min(std::max(edges.remaining, 1), 3);
    // If the kind changes, at least one edge ends, so the divisor is not 0. With three sharp edges
    // of which one ends at 0.4, the vertex is held by 0.4 and follows the crease of the other two
    // by 0.6.
    const double now = stays ? 1.0 : std::min(edges.leftOfEnding / (edges.count - edges.remaining), 1.0);
    if (now < 1.0)
      addRule(edges.remaining, edges.remainingEnds, 1.0 - now);
    addRule(edges.count, edges.ends, now);
    // A vertex with the smooth rule alone needs no correction and is left out.
    if (vertex.smooth < 1.0)
      sharp.push_back(vertex);
  }
  return sharp;
}

VxArray<int> SdSmoothing::faceList() const
{
  const Stage& last = m_stages.back();
  // Each face takes one entry for its number of corners, followed by its vertices.
  VxArray<int> list(int(last.corners.size()) + last.faceCount);
  for (int face = 0; face < last.faceCount; ++face)
  {
    list.append(loop(face).size());
    for (int vertex : loop(face))
      list.append(vertex);
  }
  return list;
}

// Returns a view into the last stage, which is valid only as long as this object keeps its stages.
SdIndices SdSmoothing::loop(int smoothFace) const
{
  const Stage& last = m_stages.back();
  return {last.corners.data() + last.firstCorner(smoothFace), last.corners.data() + last.firstCorner(smoothFace + 1)};
}

void SdSmoothing::positions(const VxArray<VxGePoint3d>& start, VxArray<VxGePoint3d>& result) const
{
  VxArray<VxGePoint3d> between[2];
  const VxArray<VxGePoint3d>* points = &start;
  for (int level = 0; level < levels(); ++level)
  {
    // The two buffers take turns, so a level never writes to the array it reads. With three
    // levels, the points go through between[0] and between[1] into the result. With a single
    // level, start and result must be different arrays, because smooth() clears the result before
    // it reads the points.
    VxArray<VxGePoint3d>& next = level + 1 < levels() ? between[level % 2] : result;
    smooth(m_stages[level], *points, next);
    points = &next;
  }
  if (levels() == 0)
    result = start;
}

void SdSmoothing::smooth(const Stage& stage, const VxArray<VxGePoint3d>& points, VxArray<VxGePoint3d>& result) const
{
  result.setLogicalLength(stage.middleOfEdge(stage.edgeCount));
  // The faces add their shares to the vertices and edge middles, so these must begin at zero.
  std::fill(result.begin(), result.end(), VxGePoint3d::kOrigin);

  // Adds the contribution of a face to its vertices and edges: its centre, and half of the contribution of its edges,
  // because the adjacent face adds the other half.
  const auto spread = [&](int face, const int* corners, const int* halfEdges, int count) {
    VxGeVector3d sum;
    for (int i = 0; i < count; ++i)
      sum += points[corners[i]].asVector();
    const VxGeVector3d middle = sum / count;
    result[stage.middleOfFace(face)] = VxGePoint3d::kOrigin + middle;
    for (int i = 0, before = count - 1; i < count; before = i++)
    {
      const VxGePoint3d& next = points[corners[i + 1 < count ? i + 1 : 0]];
      // Each neighbour along an edge between two faces is added half by each of them. After all n
      // faces, the vertex holds the sum of their centres plus the sum of its n neighbours.
      result[corners[i]] += middle + (points[corners[before]].asVector() + next.asVector()) * 0.5;
      result[stage.middleOfEdge(halfEdges[i] / 2)] += middle + (points[corners[i]].asVector() + next.asVector()) * 0.5;
    }
  };
  for (int face = 0; face < stage.faceCount; ++face)
  {
    const int first = stage.firstCorner(face);
    spread(face, &stage.corners[first], &stage.halfEdges[first], stage.firstCorner(face + 1) - first);
  }

  for (int vertex = 0; vertex < stage.vertexCount; ++vertex)
  {
    // Vertices beyond the list were made in the middle of an edge and have four edges.
    const double valence = vertex < int(m_valences.size()) ? m_valences[vertex] : 4;
    // A vertex with fewer than two faces keeps its place: a loose one, or a corner of the border, which is moved below.
    const VxGeVector3d kept = points[vertex].asVector();
    // Dividing the sum by the valence gives the mean centre plus the mean neighbour. With a
    // valence of 4, the old position counts one half, and both means count a quarter each.
    result[vertex] = VxGePoint3d::kOrigin +
                     (valence < 2 ? kept : (kept * (valence - 2) + result[vertex].asVector() / valence) / valence);
  }
  for (int edge = 0; edge < stage.edgeCount; ++edge)
  {
    VxGePoint3d& middle = result[stage.middleOfEdge(edge)];
    // Two faces have added their centres and, together, both ends of the edge, which makes four
    // points to average.
    middle = VxGePoint3d::kOrigin + middle.asVector() * 0.25;
  }

  for (const SharpEdge& edge : stage.sharpEdges)
  {
    VxGePoint3d& middle = result[stage.middleOfEdge(edge.edge)];
    const VxGePoint3d straight = points[edge.first] + (points[edge.second] - points[edge.first]) * 0.5;
    // A sharpness below 1 blends both positions, so 0.5 puts the middle halfway between them. From
    // 1 on, the straight middle is taken as it is.
    const double share = std::min(edge.sharpness(), 1.0);
    middle = share < 1.0 ? middle + (straight - middle) * share : straight;
  }
  for (const SharpVertex& sharp : stage.sharpVertices)
  {
    const VxGeVector3d kept = points[sharp.vertex].asVector();
    // The old positions are read here, not those already written to the result. Along a crease,
    // the vertex counts three quarters and each of the two crease ends an eighth.
    const VxGeVector3d ends = points[sharp.creaseEnds[0]].asVector() + points[sharp.creaseEnds[1]].asVector();
    result[sharp.vertex] = VxGePoint3d::kOrigin + result[sharp.vertex].asVector() * sharp.smooth +
                           (kept * 0.75 + ends * 0.125) * sharp.alongCrease + kept * sharp.still;
  }
}

int SdSmoothing::firstFaceOf(int face) const
{
  // The first level makes one face per corner, in the order of the corners, and each further level
  // turns a face into four consecutive ones. With three levels, a face whose first corner is 12
  // begins at 12 * 16 = 192.
  return levels() > 0 ? m_stages[0].faceStart[face] << 2 * (levels() - 1) : face;
}

int SdSmoothing::faceAtStart(int smoothFace) const
{
  if (levels() == 0)
    return smoothFace;
  const std::vector<int>& start = m_stages[0].faceStart;
  // Undoes the shift of firstFaceOf() to find the corner, then the last face that starts at or
  // before it. With three levels, smooth face 80 belongs to corner 5, and with the starts 0, 4, 7
  // this lies in face 1.
  const int corner = smoothFace >> 2 * (levels() - 1);
  return int(std::upper_bound(start.begin(), start.end(), corner) - start.begin()) - 1;
}

// Returns the vertices on an edge of the start mesh after all levels, from its first end to its
// second. Each level doubles the number of parts, so three levels give 8 parts and 9 vertices.
std::vector<int> SdSmoothing::chain(int edge) const
{
  std::vector<int> vertices{m_edges[edge].first, m_edges[edge].second};
  std::vector<int> halfEdges{2 * edge};   // from each vertex to the next
  for (int level = 0; level < levels(); ++level)
  {
    std::vector<int> nextVertices, nextHalfEdges;
    for (size_t i = 0; i < halfEdges.size(); ++i)
    {
      nextVertices.push_back(vertices[i]);
      nextVertices.push_back(m_stages[level].middleOfEdge(halfEdges[i] / 2));
      // The halves are numbered as in stageAfter(). Half-edge 0 becomes 0 and 3, where 3 is edge 1
      // run backwards, from the middle to the second end.
      nextHalfEdges.push_back(2 * halfEdges[i]);
      nextHalfEdges.push_back(2 * (halfEdges[i] ^ 1) + 1);
    }
    nextVertices.push_back(vertices.back());
    vertices = std::move(nextVertices);
    halfEdges = std::move(nextHalfEdges);
  }
  return vertices;
}
