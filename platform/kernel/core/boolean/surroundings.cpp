#include "surroundings.h"

#include "../shape/shapes.h"

#include <BRep_Builder.hxx>

#include <algorithm>

namespace kel {

namespace {

// The face without most of its holes, when it has many: the outline and the holes near by are left.
TopoDS_Shape withHolesNear(const Bnd_Box& place, const TopoDS_Shape& face)
{
  constexpr size_t kMany = 12;
  const std::vector<TopoDS_Shape> wires = entitiesOf(face, TopAbs_WIRE);
  if (wires.size() <= kMany)
    return face;
  std::vector<Bnd_Box> boxes;
  for (const TopoDS_Shape& wire : wires)
    boxes.push_back(boxOf(wire));
  const auto outline = std::max_element(boxes.begin(), boxes.end(), [](const Bnd_Box& one, const Bnd_Box& other) {
    return one.SquareExtent() < other.SquareExtent();
  });
  const BRep_Builder builder;
  TopoDS_Shape rest = face.EmptyCopied();
  for (size_t i = 0; i < wires.size(); i++)
    if (&boxes[i] == &*outline || !boxes[i].IsOut(place))
      builder.Add(rest, wires[i]);
  return rest;
}

}   // namespace

TopoDS_Shape partNear(const Bnd_Box& place, const TopoDS_Shape& body)
{
  std::vector<TopoDS_Shape> faces;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (!boxOf(face).IsOut(place))
      faces.push_back(withHolesNear(place, face));
  return compoundOf(faces);
}

}   // namespace kel
