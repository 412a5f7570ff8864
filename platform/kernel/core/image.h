// Bodies in another size or in a mirror, to be worked on there.
//
//   const Image there({body}, mirror);
//   return there.back(round(there(body), there(edges)));
#pragma once

#include "outcome.h"
#include "roundNumbers.h"

#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <gp_Trsf.hxx>

#include <optional>

namespace kel {

class Image
{
public:
  Image() = default;   // everything as it is
  Image(const std::vector<TopoDS_Shape>& bodies, const gp_Trsf& way) : Image(bodies, {}, way, {}) {}
  Image(const std::vector<TopoDS_Shape>& bodies, const gp_Trsf& first, const gp_Trsf& second,
        std::optional<Rounding>);   // in two steps, see relocation.h

  // What a body has become, an entity of one, or what holds several together.
  TopoDS_Shape operator()(const TopoDS_Shape&) const;
  std::vector<TopoDS_Shape> operator()(const std::vector<TopoDS_Shape>&) const;
  TopTools_MapOfShape withCorners(const std::vector<TopoDS_Shape>& edges) const;

  // The result as if the work had been done on the bodies themselves.
  // The images in `untouched` come back as the very shapes that were given, all others as copies.
  Outcome back(Outcome result, const TopTools_MapOfShape& untouched = TopTools_MapOfShape()) const;

  const TopTools_DataMapOfShapeShape& all() const { return m_images; }   // by what was given

private:
  gp_Trsf m_way;
  TopTools_DataMapOfShapeShape m_images;
};

}   // namespace kel
