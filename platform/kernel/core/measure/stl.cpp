// Bodies as triangles for printing.
#include "kelDraw.h"

#include "facets.h"
#include "guarded.h"
#include "runtime.h"

#include "geMatrix.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

using namespace kel;

namespace VxModeler::Facet {
namespace {

// Turns a body into triangles, carries them through the caller's matrix and writes them as text or
// binary STL. Corners stay in double precision until the very end, so that a body far from the
// origin can first be moved nearer without loss. The whole output is built in memory and then
// written in one go.
struct Triangle
{
  VxGePoint3d corners[3];

  // Follows the order of the corners by the right-hand rule. A triangle without area gives a zero
  // vector, as dividing by its length would yield no numbers.
  VxGeVector3d normal() const
  {
    const VxGeVector3d across = (corners[1] - corners[0]).crossProduct(corners[2] - corners[0]);
    return across.length() > 0 ? across / across.length() : across;
  }
};

constexpr int kTextDigits = 9;   // behind the point

// Point as decimal sign whatever the host's language.
void appendNumbers(std::string& text, double x, double y, double z)
{
  // The longest number takes 17 characters: sign, digit, point, nine digits, and an exponent of up
  // to five. 12.5 becomes 1.250000000e+01.
  char buffer[32];
  for (double value : {x, y, z})
  {
    const auto end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::scientific, kTextDigits).ptr;
    text.append(1, ' ').append(buffer, end);
  }
}

std::string textOf(const std::vector<Triangle>& triangles)
{
  std::string text = "solid body\n";
  for (const Triangle& triangle : triangles)
  {
    const VxGeVector3d normal = triangle.normal();
    text += "  facet normal";
    appendNumbers(text, normal.x, normal.y, normal.z);
    text += "\n    outer loop\n";
    for (const VxGePoint3d& corner : triangle.corners)
    {
      text += "      vertex";
      appendNumbers(text, corner.x, corner.y, corner.z);
      text += '\n';
    }
    text += "    endloop\n  endfacet\n";
  }
  return text += "endsolid body\n";
}

// Numbers in files have few digits, binary ones seven. Far from the origin these would tear a body to pieces. It is moved
// nearer then, by round numbers, so that those around it go the same way.
void bringIntoReach(std::vector<Triangle>& triangles, double chord, bool ascii)
{
  VxGePoint3d low(INFINITY, INFINITY, INFINITY), high(-INFINITY, -INFINITY, -INFINITY);
  for (const Triangle& triangle : triangles)
    for (const VxGePoint3d& corner : triangle.corners)
    {
      low = {std::min(low.x, corner.x), std::min(low.y, corner.y), std::min(low.z, corner.z)};
      high = {std::max(high.x, corner.x), std::max(high.y, corner.y), std::max(high.z, corner.z)};
    }
  // Rounding grows with distance. A million away, a float is off by about 0.12: too much for a
  // chord of 0.01, but no reason to move for one of 0.2.
  const double farthest = std::max(low.asVector().length(), high.asVector().length());
  const double rounding = ascii ? std::pow(10, -kTextDigits) : double(std::numeric_limits<float>::epsilon());
  if (triangles.empty() || farthest * rounding < chord)
    return;
  // A power of ten, at least ten times the size of the body. For a size of 30 it is 1000, so a
  // lowest x of 1000400 is moved by 1000000 and becomes 400.
  const double step = std::pow(10, std::ceil(std::log10((high - low).length())) + 1);
  const auto round = [&](double value) { return step * std::round(value / step); };
  const VxGeVector3d way(round(low.x), round(low.y), round(low.z));
  for (Triangle& triangle : triangles)
    for (VxGePoint3d& corner : triangle.corners)
      corner -= way;
}

// Each triangle takes 50 bytes: twelve floats and a 16-bit number. They are appended one by one
// because a struct would be padded. Two triangles make 80 + 4 + 100 = 184 bytes, in the byte order
// of the host.
std::string binaryOf(const std::vector<Triangle>& triangles)
{
  constexpr size_t kHeader = 80;
  std::string bytes(kHeader, '\0');
  const auto append = [&](const auto& value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof value); };
  append(uint32_t(triangles.size()));
  for (const Triangle& triangle : triangles)
  {
    const VxGeVector3d normal = triangle.normal();
    for (double value : {normal.x, normal.y, normal.z})
      append(float(value));
    for (const VxGePoint3d& corner : triangle.corners)
      for (double value : {corner.x, corner.y, corner.z})
        append(float(value));
    append(uint16_t(0));
  }
  return bytes;
}

}   // namespace

Velt::ErrorStatus writeStlFile(const BODY* entity, const VxGeMatrix3d& matrix, FILE* file, bool ascii, double tolerance,
                               int& error)
{
  const Body* body = asBody(entity);
  if (!body)
    return Velt::NullBody;
  if (!file || !std::isfinite(tolerance))
    return Velt::InvalidInput;
  const auto facets = guarded("writeStlFile", std::optional<Facets>(), [&] {
    return std::optional<Facets>(facetsOf(*body, {tolerance, 0}));
  });
  if (!facets)
  {
    // `error` is set on this path alone; the other returns leave it as it was.
    error = kErrorFailed;
    return Velt::KernelFailure;
  }

  // A mirroring matrix reverses the sense of every triangle. Taking the corners as 2, 1, 0
  // restores it, and the normals with it.
  const bool mirrored = matrix.det() < 0;
  std::vector<Triangle> triangles;
  for (const FaceFacets& face : facets->faces)
    for (const std::array<int, 3>& corners : face.triangles)
    {
      Triangle triangle;
      for (size_t i = 0; i < 3; i++)
      {
        const gp_Pnt& point = facets->points[size_t(face.points[size_t(corners[mirrored ? 2 - i : i])])];
        triangle.corners[i] = matrix * VxGePoint3d(point.X(), point.Y(), point.Z());
      }
      triangles.push_back(triangle);
    }
  // The chord was measured before the matrix, so it must be scaled like the corners.
  bringIntoReach(triangles, facets->chord * matrix.scale(), ascii);
  const std::string bytes = ascii ? textOf(triangles) : binaryOf(triangles);
  // Flushing brings out errors that buffering would hide. The file stays open for the caller.
  const bool written = std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size() && std::fflush(file) == 0;
  return written ? Velt::Ok : Velt::CannotWriteFile;
}

}   // namespace VxModeler::Facet
