// Work on small bodies at a greater size. The engine's tolerances are lengths: on a body of a thousandth they cost it
// seconds, or the result.
//
//   const Magnifier lens({body});
//   return lens.back(hollow(lens(body), lens(faces), thickness * lens.factor()));
//
// Bodies of a common size are passed on as they are.
#pragma once

#include "outcome.h"

#include <TopTools_DataMapOfShapeShape.hxx>

namespace kel {

class Magnifier
{
public:
  // Bodies smaller than `small` are enlarged, all by the same factor.
  explicit Magnifier(const std::vector<TopoDS_Shape>& bodies, double small = 1);

  double factor() const { return m_factor; }

  // The enlarged form of a body, or of an entity of one.
  TopoDS_Shape operator()(const TopoDS_Shape&) const;
  std::vector<TopoDS_Shape> operator()(const std::vector<TopoDS_Shape>&) const;

  // The result in its own size, as if the operation had worked on the bodies themselves.
  Outcome back(Outcome result) const;

private:
  double m_factor = 1;
  Handle(BRepTools_History) m_history;
  TopTools_DataMapOfShapeShape m_enlarged, m_given;
};

}   // namespace kel
