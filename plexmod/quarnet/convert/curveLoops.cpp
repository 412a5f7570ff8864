#include "curveLoops.h"

#include "angles.h"
#include "geUtil.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace {

constexpr double kCloseness = 1e-7;   // tolerance for angles and curvatures

void eraseFrom(std::vector<int>& edges, int edge)
{
  edges.erase(std::find(edges.begin(), edges.end(), edge));
}

}   // namespace

size_t CurveLoops::CellHash::operator()(const Cell& cell) const
{
  size_t hash = 0;
  for (const double coordinate : cell)
    hash = hash * 1000003 ^ std::hash<double>()(coordinate);
  return hash;
}

CurveLoops::Cell CurveLoops::cellAt(const VxGePoint3d& point) const
{
  const double size = 50 * gridReach();
  return {std::floor(point.x / size), std::floor(point.y / size), std::floor(point.z / size)};
}

// May visit a vertex more than once.
template<class Visit>
void CurveLoops::visitNear(const VxGePoint3d& point, Visit visit) const
{
  const double reach = gridReach();
  for (const double x : {-reach, reach})
    for (const double y : {-reach, reach})
      for (const double z : {-reach, reach})
        if (const auto cell = m_cells.find(cellAt(point + VxGeVector3d(x, y, z))); cell != m_cells.end())
          std::for_each(cell->second.begin(), cell->second.end(), visit);
}

// Returns the first vertex at this point, or adds one.
int CurveLoops::vertexAt(const VxGePoint3d& point)
{
  const int next = static_cast<int>(m_vertices.size());
  int found = next;
  visitNear(point, [&](int vertex) {
    if (vertex < found && fuzzeqpt(m_vertices[vertex].point, point))
      found = vertex;
  });
  if (found == next)
  {
    m_vertices.push_back({point, {}, {}, -1});
    m_cells[cellAt(point)].push_back(next);
  }
  return found;
}

bool CurveLoops::add(const End& start, const End& end)
{
  const int from = vertexAt(start.point), to = vertexAt(end.point);
  if (from == to)
    return false;
  const int edge = static_cast<int>(m_edges.size());
  m_ends.insert(m_ends.end(), {start, end});
  m_edges.insert(m_edges.end(), {{from, to, -1, false}, {to, from, -1, false}});
  for (const int direction : {edge, edge + 1})
  {
    m_vertices[m_edges[direction].start].leaving.push_back(direction);
    m_vertices[m_edges[direction].end].arriving.push_back(direction);
  }
  return true;
}

void CurveLoops::remove(int edge)
{
  eraseFrom(m_vertices[m_edges[edge].start].leaving, edge);
  eraseFrom(m_vertices[m_edges[edge].end].arriving, edge);
  m_edges[edge].gone = true;
}

// True if only one curve ends at the vertex.
bool CurveLoops::isDeadEnd(int vertex) const
{
  const std::vector<int>&arriving = m_vertices[vertex].arriving, &leaving = m_vertices[vertex].leaving;
  return arriving.size() == 1 && leaving.size() == 1 && arriving[0] == (leaving[0] ^ 1);
}

// Joins each vertex at which only one curve ends to the nearest vertex within reach, but not to the other end of that curve.
void CurveLoops::joinLooseEnds()
{
  for (int loose = 0; loose < static_cast<int>(m_vertices.size()); ++loose)
  {
    if (!isDeadEnd(loose))
      continue;
    const int edge = m_vertices[loose].leaving[0];
    double least = m_reach;
    int nearest = -1;
    visitNear(m_vertices[loose].point, [&](int vertex) {
      const double distance = m_vertices[vertex].point.distanceTo(m_vertices[loose].point);
      if (vertex == loose || vertex == m_edges[edge].end || m_vertices[vertex].leaving.empty() || distance > least)
        return;
      least = distance;
      nearest = vertex;
    });
    if (nearest < 0)
      continue;
    m_edges[edge].start = m_edges[edge ^ 1].end = nearest;
    m_vertices[nearest].leaving.push_back(std::exchange(m_vertices[loose].leaving, {})[0]);
    m_vertices[nearest].arriving.push_back(std::exchange(m_vertices[loose].arriving, {})[0]);
  }
}

void CurveLoops::prune(int vertex)
{
  while (isDeadEnd(vertex))
  {
    const int edge = m_vertices[vertex].leaving[0];
    vertex = m_edges[edge].end;
    remove(edge);
    remove(edge ^ 1);
  }
}

int CurveLoops::nextEdge(int arriving) const
{
  const End& end = m_ends[arriving ^ 1];
  const VxGeVector3d x = end.tangent, y = m_normal.crossProduct(x);
  const auto angleOf = [&](int edge) {
    const End& start = m_ends[edge];
    double angle = std::atan2(y.dotProduct(start.tangent), x.dotProduct(start.tangent));
    if (angle < 0)
      angle += kFullTurn;
    if (angle > kCloseness && kFullTurn - angle > kCloseness)
      return angle;
    // The edge leaves in the direction that the tracer has come from, so the tangents do not tell on which side of the arriving
    // curve it lies. The curvatures do.
    return y.dotProduct(start.curvature) > y.dotProduct(end.curvature) - kCloseness ? 0.0 : kFullTurn;
  };

  std::vector<std::pair<double, int>> ways;
  for (const int edge : m_vertices[m_edges[arriving].end].leaving)
    if (!m_edges[edge].gone && edge != (arriving ^ 1))
      ways.emplace_back(angleOf(edge), edge);
  const auto byAngle = [](const auto& a, const auto& b) { return a.first < b.first; };
  const auto leftmost = std::max_element(ways.begin(), ways.end(), byAngle);
  if (leftmost == ways.end())
    return -1;
  // Of several edges that leave in the same direction, take the one that curves most to the left.
  const VxGeVector3d left = m_normal.crossProduct(m_ends[leftmost->second].tangent);
  int best = -1;
  for (const auto& [angle, edge] : ways)
    if (leftmost->first - angle <= kCloseness &&
        (best < 0 || m_ends[edge].curvature.dotProduct(left) > m_ends[best].curvature.dotProduct(left)))
      best = edge;
  return best;
}

// Follows edges until it reaches a vertex for the second time, and returns only the closed part of the path. The edges of that part
// remain marked as gone. False at a dead end.
bool CurveLoops::traceFrom(int first, std::vector<int>& path)
{
  const auto place = [this](int edge) -> int& { return m_vertices[m_edges[edge].start].place; };
  bool isClosed = false;
  for (int edge = first; edge >= 0 && !isClosed; edge = isClosed ? edge : nextEdge(edge))
  {
    place(edge) = static_cast<int>(path.size());
    m_edges[edge].gone = true;
    path.push_back(edge);
    isClosed = m_vertices[m_edges[edge].end].place >= 0;
  }
  const int start = isClosed ? m_vertices[m_edges[path.back()].end].place : 0;
  for (const int edge : path)
    place(edge) = -1;
  for (int i = 0; i < start; ++i)
    m_edges[path[i]].gone = false;
  path.erase(path.begin(), path.begin() + start);
  return isClosed;
}

bool CurveLoops::retracesAnother(const std::vector<int>& path) const
{
  const int other = m_edges[path[0] ^ 1].loop;
  return other >= 0 && std::all_of(path.begin(), path.end(), [&](int edge) { return m_edges[edge ^ 1].loop == other; });
}

bool CurveLoops::trace(std::vector<Loop>& loops)
{
  joinLooseEnds();
  for (size_t vertex = 0; vertex < m_vertices.size(); ++vertex)
    prune(static_cast<int>(vertex));
  int loopNumber = 0;
  for (size_t first = 0; first < m_edges.size(); ++first)
    while (!m_edges[first].gone)
    {
      std::vector<int> path;
      if (!traceFrom(static_cast<int>(first), path))
        return false;
      if (!retracesAnother(path))
      {
        Loop& loop = loops.emplace_back();
        for (const int edge : path)
        {
          m_edges[edge].loop = loopNumber;
          loop.push_back({edge / 2, edge % 2 == 1});
        }
        ++loopNumber;
      }
      for (const int edge : path)
        remove(edge);
      for (const int edge : path)
        prune(m_edges[edge].start);
    }
  return true;
}
