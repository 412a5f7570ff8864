/*
 * Cleans a face list in two passes. The first turns each face into a loop of its own, strips
 * repeated corners and drops what is left too small or was seen before. The second walks from face
 * to face across shared edges and finds which loops run against the first one of their piece. The
 * topology for that walk is built from the cleaned loops, so its face numbers are the indices into
 * them.
 */
#include "meshRepair.h"

#include <map>

namespace {

using Loop = std::vector<int>;

std::vector<Loop> simpleLoops(const VxArray<int>& faceList, unsigned& repairs)
{
  std::vector<Loop> loops;
  std::map<std::vector<int>, int> known;   // by their vertices in ascending order
  for (int at = 0; at < faceList.length(); at += faceList[at] + 1)
  {
    const int* first = faceList.asArrayPtr() + at + 1;
    Loop loop(first, first + faceList[at]);
    // For the face 1 1 2 3 1, this leaves 1 2 3 1 and the loop below takes off the last 1, so two
    // repairs are counted. A face that falls below three corners is dropped without a further
    // count.
    loop.erase(std::unique(loop.begin(), loop.end()), loop.end());
    while (loop.size() > 1 && loop.front() == loop.back())
      loop.pop_back();
    repairs += unsigned(faceList[at] - loop.size());
    if (loop.size() < 3)
      continue;
    std::vector<int> vertices = loop;
    // Sorting makes the key independent of the first corner and the direction: 1 2 3 and 3 2 1 are
    // the same face, and the earlier one stays.
    std::sort(vertices.begin(), vertices.end());
    if (known.emplace(std::move(vertices), 0).second)
      loops.push_back(std::move(loop));
    else
      ++repairs;
  }
  return loops;
}

VxArray<int> toFaceList(const std::vector<Loop>& loops)
{
  VxArray<int> list;
  for (const Loop& loop : loops)
  {
    list.append(int(loop.size()));
    for (int vertex : loop)
      list.append(vertex);
  }
  return list;
}

// Returns for each face whether its orientation differs from that of the first face in its connected piece. Pieces end
// at edges with more than two faces, because nothing tells which of these belong together.
std::vector<char> facesToTurn(const SdTopology& topology)
{
  std::vector<char> visited(topology.faceCount()), turn(topology.faceCount());
  std::vector<int> waiting;
  for (int start = 0; start < topology.faceCount(); ++start)
  {
    if (visited[start])
      continue;
    visited[start] = true;
    waiting.push_back(start);
    while (!waiting.empty())
    {
      const int face = waiting.back();
      waiting.pop_back();
      for (int edge : topology.edgesOfFace(face))
      {
        const SdIndices corners = topology.cornersAtEdge(edge);
        if (corners.size() != 2)
          continue;
        const int other =
          topology.faceOf(corners[0]) == face ? topology.faceOf(corners[1]) : topology.faceOf(corners[0]);
        if (visited[other])
          continue;
        visited[other] = true;
        // Neighbours with equal orientation run along their common edge in opposite directions. If
        // both run the same way, exactly one of them must be turned.
        turn[other] = turn[face] ^ (topology.runsForward(corners[0]) == topology.runsForward(corners[1]));
        waiting.push_back(other);
      }
    }
  }
  return turn;
}

}   // namespace

VxArray<int> sdRepairedFaces(int vertexCount, const VxArray<int>& faceList, unsigned& repairs)
{
  std::vector<Loop> loops = simpleLoops(faceList, repairs);
  const std::vector<char> turn = facesToTurn(SdTopology(vertexCount, toFaceList(loops)));
  for (size_t face = 0; face < loops.size(); ++face)
    if (turn[face])
    {
      // The first corner keeps its place: 1 2 3 4 becomes 1 4 3 2.
      std::reverse(loops[face].begin() + 1, loops[face].end());
      ++repairs;
    }
  return toFaceList(loops);
}
