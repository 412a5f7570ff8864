// The exported function that writes a body as triangles, for 3D printing.
#include "kelDraw.h"

#include "facets.h"
#include "guarded.h"
#include "runtime.h"

#include "geMatrix.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

using namespace kel;

namespace VxModeler::Facet {
namespace {

// The order of the corners decides which side is outside: the normal follows from them by the
// right-hand rule, so exchanging two corners turns it over.
struct Triangle
{
  VxGePoint3d corners[3];

  VxGeVector3d normal() const
  {
    const VxGeVector3d across = (corners[1] - corners[0]).crossProduct(corners[2] - corners[0]);
    // A triangle without area keeps the zero vector, since dividing by its length would put NaN
    // into the file.
    return across.length() > 0 ? across / across.length() : across;
  }
};

// Appends numbers with a decimal point, whatever the locale of the host.
void appendNumbers(std::string& text, double x, double y, double z)
{
  constexpr int kDigits = 9;   // after the decimal point
  // The longest number, such as -1.234567890e-308, takes 17 characters.
  char buffer[32];
  for (double value : {x, y, z})
  {
    const auto end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::scientific, kDigits).ptr;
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

// True if different corners would become the same point in a binary file. This happens far from the origin, because
// such files store only seven digits.
bool losesCorners(const std::vector<Triangle>& triangles, double chord)
{
  const auto written = [](const VxGePoint3d& point) {
    return std::array<float, 3>{float(point.x), float(point.y), float(point.z)};
  };
  const auto isLost = [&](const VxGePoint3d& one, const VxGePoint3d& other) {
    // Corners no farther apart than the chord may merge. With a chord of 0.1, x = 16777216 and x =
    // 16777216.5 count as lost, because both become the float 16777216.
    return one.distanceTo(other) > chord && written(one) == written(other);
  };
  return std::any_of(triangles.begin(), triangles.end(), [&](const Triangle& triangle) {
    const auto& [a, b, c] = triangle.corners;
    return isLost(a, b) || isLost(b, c) || isLost(c, a);
  });
}

std::string binaryOf(const std::vector<Triangle>& triangles)
{
  constexpr size_t kHeader = 80;
  std::string bytes(kHeader, '\0');
  // Copies the value as it lies in memory, so the type of the argument sets the number of bytes.
  // Without the casts below, a coordinate would take 8 bytes instead of 4 and shift everything
  // after it.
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
    // Ends the record with an empty attribute count. Each triangle takes 12 * 4 + 2 = 50 bytes, so
    // a file of two has 80 + 4 + 100 = 184.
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
  const auto facets = guardedOptional<Facets>("writeStlFile", [&] { return facetsOf(*body, {tolerance, 0}); });
  if (!facets)
  {
    error = kErrorFailed;
    return Velt::KernelFailure;
  }

  // A mirroring matrix turns triangles inside out. Reading their corners as 2, 1, 0 undoes this,
  // and the normals agree because they are computed from the transformed corners.
  const bool mirrored = matrix.det() < 0;
  std::vector<Triangle> triangles;
  for (const FaceFacets& face : facets->faces)
    for (const std::array<int, 3>& corners : face.triangles)
    {
      Triangle triangle;
      for (size_t i = 0; i < 3; ++i)
      {
        // Two steps of indices: a triangle refers to the points of its face, and these refer to
        // the points shared by the body.
        const gp_Pnt& point = facets->points[face.points[corners[mirrored ? 2 - i : i]]];
        triangle.corners[i] = matrix * VxGePoint3d(point.X(), point.Y(), point.Z());
      }
      triangles.push_back(triangle);
    }
  // The corners are already transformed, so the chord must be scaled likewise before the two are
  // compared.
  if (!ascii && losesCorners(triangles, facets->chord * matrix.scale()))
  {
    reportFailure(failure("the body is too far from the origin for a binary file, but not for one of text"));
    return Velt::KernelFailure;
  }
  const std::string bytes = ascii ? textOf(triangles) : binaryOf(triangles);
  // Flushing makes errors of buffered output, such as a full disk, show up here. The file stays
  // open for the caller.
  const bool written = std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size() && std::fflush(file) == 0;
  return written ? Velt::Ok : Velt::CannotWriteFile;
}

}   // namespace VxModeler::Facet
