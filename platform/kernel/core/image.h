// Bodies in another size or in a mirror, to be worked on there.
//
//   const Image there({body}, mirror);
//   return there.back(round(there(body), there(edges)));
#pragma once

#include "outcome.h"
#include "roundNumbers.h"

#include <TopTools_DataMapOfShapeShape.hxx>
#include <gp_Trsf.hxx>

#include <optional>

namespace kel {

class Image
{
public:
  Image() = default;   // everything as it is
  Image(const std::vector<TopoDS_Shape>& bodies, const gp_Trsf& way, std::optional<Rounding> = {});

  // What a body has become, an entity of one, or what holds several together.
  TopoDS_Shape operator()(const TopoDS_Shape&) const;
  std::vector<TopoDS_Shape> operator()(const std::vector<TopoDS_Shape>&) const;

  // The result as if the work had been done on the bodies themselves.
  Outcome back(Outcome result) const;

private:
  gp_Trsf m_way;
  TopTools_DataMapOfShapeShape m_images;
};

}   // namespace kel
