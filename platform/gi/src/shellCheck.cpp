/*
 * Checks recorded geometry for contradictions and appends a sentence for each finding, without
 * changing or rejecting the record. For a shell, the face list is read first, because the counts
 * of faces and edges found there decide how long the attached arrays must be. Points and render
 * buffers are checked on their own.
 */
#include "shellCheck.h"

#include <cmath>
#include <cstdlib>

namespace {
struct Parts
{
  int faces = 0;   // without holes
  int edges = 0;   // one for each side of a face or hole
};

// False if the face list does not fit the shell. The parts are then incomplete.
bool readFaceList(const VxGiRecord& shell, Parts& parts, std::vector<VxString>& complaints)
{
  const std::vector<int>& list = shell.faceList;
  for (size_t at = 0; at < list.size();)
  {
    // A face is a count followed by that many point indices, and a negative count marks a hole.
    // The list 4, 0, 1, 2, 3, -3, 4, 5, 6 gives one face and 4 + 3 = 7 edges. The wider type keeps
    // the absolute value of the smallest int from overflowing.
    const Int64 corners = std::llabs(list[at]);
    if (corners == 0)
      return complaints.push_back(VxString::format(L"a face without corners at %d of the face list", int(at))), false;
    if (list[at] > 0)
      ++parts.faces;
    else if (!parts.faces)
      return complaints.push_back(L"a hole before any face"), false;
    // The rest of the list includes the count itself, so it must be longer than the number of
    // corners. This must precede the loop, which reads that many entries.
    if (UInt64(corners) >= list.size() - at)
      return complaints.push_back(
               VxString::format(L"a face of %d corners runs over the end of the face list", int(corners))),
             false;
    for (size_t i = at + 1; i <= at + size_t(corners); ++i)
      if (list[i] < 0 || size_t(list[i]) >= shell.points.size())
        return complaints.push_back(
                 VxString::format(L"corner %d of a shell of %d points", list[i], int(shell.points.size()))),
               false;
    parts.edges += int(corners);
    at += size_t(corners) + 1;
  }
  return true;
}
}   // namespace

void complainOfPoints(const std::vector<VxGePoint3d>& points, std::vector<VxString>& complaints)
{
  // Stops at the first bad point, so a call adds at most one complaint.
  for (const VxGePoint3d& point : points)
    if (!std::isfinite(point.x) || !std::isfinite(point.y) || !std::isfinite(point.z))
      return complaints.push_back(L"a point that is not finite");
}

void complainOfShell(const VxGiRecord& shell, std::vector<VxString>& complaints)
{
  Parts parts;
  // With incomplete counts the comparisons below would only add misleading complaints.
  if (!readFaceList(shell, parts, complaints))
    return;
  const struct
  {
    const wchar_t* what;
    int length, needed;
  } arrays[] = {
    {L"markers of faces", shell.faces.markers.length(), parts.faces},
    {L"colours of faces", shell.faces.trueColors.length(), parts.faces},
    {L"materials of faces", shell.faces.materials.length(), parts.faces},
    {L"mappers of faces", shell.faces.mappers.length(), parts.faces},
    {L"normals of faces", shell.faces.normals.length(), parts.faces},
    {L"markers of edges", shell.edges.markers.length(), parts.edges},
    {L"colours of edges", shell.edges.trueColors.length(), parts.edges},
    {L"visibilities of edges", shell.edges.visibilities.length(), parts.edges},
    {L"normals of vertices", shell.vertices.normals.length(), int(shell.points.size())},
    {L"mapping coordinates of vertices", shell.vertices.mappingCoords.length(), int(shell.points.size())},
    {L"colours of vertices", shell.vertices.trueColors.length(), int(shell.points.size())},
  };
  for (const auto& array : arrays)
    if (array.length && array.length != array.needed)
      complaints.push_back(VxString::format(L"%d %s where there are %d", array.length, array.what, array.needed));
}

void complainOfBuffer(const VxGiRenderBuffer& buffer, std::vector<VxString>& complaints)
{
  constexpr int kNumbersOfVertex = 6, kCornersOfTriangle = 3;
  if (buffer.vertices().length() % kNumbersOfVertex)
    complaints.push_back(L"a buffer that ends within a vertex");
  if (buffer.indices().length() % kCornersOfTriangle)
    complaints.push_back(L"a buffer that ends within a triangle");
  // Counts whole vertices only: 14 numbers make two, so index 2 is already out of range.
  const UInt32 vertexCount = UInt32(buffer.vertices().length() / kNumbersOfVertex);
  for (const UInt32 index : buffer.indices())
    if (index >= vertexCount)
      return complaints.push_back(VxString::format(L"corner %u of a buffer of %u vertices", index, vertexCount));
}
