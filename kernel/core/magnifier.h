// Lets operations work on bodies at a size that suits the engine, whose tolerances are absolute lengths. With a body of size 0.001
// it takes seconds or fails, and it may take hours to intersect curved faces of size 500,000.
//
//   const Magnifier lens({body});
//   return lens.mapBack(hollow(lens(body), lens(faces), thickness * lens.factor()));
//
// Bodies of ordinary size are passed on as they are.
#pragma once

#include "transformedBodies.h"

namespace kel {

class Magnifier
{
public:
  static constexpr double kGoodSize = 16;   // size to which small bodies are enlarged
  static constexpr double kHuge = 3e4;      // size from which on the engine fails with curved faces

  // Chooses one factor for all bodies. They are enlarged if all are smaller than `small`, or if the first one is; then only as far
  // as the largest allows. They are reduced if any is larger than `large` and any is curved, as far as the smallest allows.
  explicit Magnifier(const std::vector<TopoDS_Shape>& bodies, double small = 1, double large = kHuge);

  // Enlarges the body so that a detail of this size, such as the thickness of a wall, is well above the tolerances, but no more
  // than the size of the body allows.
  static Magnifier forDetail(const TopoDS_Shape& body, double detail);

  double factor() const { return m_factor; }

  // Returns the resized image of a body, of an entity of a body, or of a compound of these.
  TopoDS_Shape operator()(const TopoDS_Shape& given) const { return m_image(given); }
  std::vector<TopoDS_Shape> operator()(const std::vector<TopoDS_Shape>& given) const { return m_image(given); }

  // Returns the result in its original size, as if the operation had worked on the bodies themselves.
  Outcome mapBack(Outcome result) const { return m_image.mapBack(std::move(result)); }

private:
  Magnifier() = default;
  void resize(const std::vector<TopoDS_Shape>& bodies);

  double m_factor = 1;
  TransformedBodies m_image;
};

bool isSmaller(const TopoDS_Shape& body, double size);   // by the diagonal of its box

// Recalculates the tolerances of an enlarged body, which have grown with it, to be as small as its gaps allow.
void recalculateTolerances(const TopoDS_Shape& enlarged);

}   // namespace kel
