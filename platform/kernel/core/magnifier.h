// Work on bodies at a size that suits the engine. Its tolerances are lengths: on a body of a thousandth they cost it
// seconds, or the result, and where curved faces of half a kilometre in millimetres meet it looks for hours.
//
//   const Magnifier lens({body});
//   return lens.back(hollow(lens(body), lens(faces), thickness * lens.factor()));
//
// Bodies of a common size are passed on as they are.
#pragma once

#include "image.h"

namespace kel {

class Magnifier
{
public:
  static constexpr double kGoodSize = 16;   // to which small bodies are enlarged
  static constexpr double kHuge = 3e4;      // from which on the engine loses its way with any bent face

  // Bodies smaller than `small` are enlarged, all by the same factor. So are larger ones that a first one so small is worked
  // on with, as far as they allow. Where one is larger than `large` and one is curved they are reduced, as far as the
  // smallest allows.
  explicit Magnifier(const std::vector<TopoDS_Shape>& bodies, double small = 1, double large = kHuge);

  // The body enlarged so that a detail of this size, as the thickness of a wall, stands well above the tolerances; no more
  // than the body allows.
  static Magnifier forDetail(const TopoDS_Shape& body, double detail);

  double factor() const { return m_factor; }

  // The changed form of a body, of an entity of one, or of what holds several together.
  TopoDS_Shape operator()(const TopoDS_Shape& given) const { return m_image(given); }
  std::vector<TopoDS_Shape> operator()(const std::vector<TopoDS_Shape>& given) const { return m_image(given); }

  // The result in its own size, as if the operation had worked on the bodies themselves.
  Outcome back(Outcome result) const { return m_image.back(std::move(result)); }

private:
  Magnifier() = default;
  void resize(const std::vector<TopoDS_Shape>& bodies);

  double m_factor = 1;
  Image m_image;
};

bool isSmaller(const TopoDS_Shape& body, double size);   // by the diagonal of its box

// The tolerances of a body grow with it. This makes them as small again as its gaps allow.
void findTolerancesAnew(const TopoDS_Shape& enlarged);

}   // namespace kel
