/*
 * Maps bodies and their faces, edges and vertices to moved counterparts, and carries a result
 * worked out on these back to where the bodies were. The constructor fills one map from given
 * shape to image; the call operators read it, and back() walks it in reverse under the inverse of
 * the combined motion. A default-made object has an empty map, so shapes and results pass through
 * it unchanged.
 */
#include "image.h"

#include "relocation.h"
#include "shape/shapes.h"

#include <BRep_Builder.hxx>
#include <TopoDS_Iterator.hxx>

namespace kel {

Image::Image(const std::vector<TopoDS_Shape>& bodies, const gp_Trsf& first, const gp_Trsf& second,
             std::optional<Rounding> rounding)
  : m_way(second * first)
{
  Relocation there(first, second, rounding);
  for (const TopoDS_Shape& body : bodies)
  {
    // Images are made from the forward form and the map's keys ignore orientation, so one entry
    // serves a shape whichever way round it is asked for.
    m_images.Bind(body, there(body.Oriented(TopAbs_FORWARD)));
    for (TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
      for (const TopoDS_Shape& entity : entitiesOf(body, kind))
        m_images.Bind(entity, there(entity.Oriented(TopAbs_FORWARD)));
  }
}

TopoDS_Shape Image::operator()(const TopoDS_Shape& given) const
{
  // Composed, not set: an image that is itself reversed and is asked for with a reversed shape
  // comes out forward.
  if (const TopoDS_Shape* const image = m_images.Seek(given))
    return image->Composed(given.Orientation());
  if (m_images.IsEmpty() || given.IsNull() || given.ShapeType() > TopAbs_WIRE)
    return given;
  // What holds parts of the bodies together is no part of them itself.
  TopoDS_Shape holder = given.EmptyCopied().Oriented(TopAbs_FORWARD);
  for (TopoDS_Iterator part(given.Oriented(TopAbs_FORWARD)); part.More(); part.Next())
    BRep_Builder().Add(holder, (*this)(part.Value()));
  holder.Closed(given.Closed());
  return holder.Oriented(given.Orientation());
}

std::vector<TopoDS_Shape> Image::operator()(const std::vector<TopoDS_Shape>& given) const
{
  std::vector<TopoDS_Shape> images;
  for (const TopoDS_Shape& shape : given)
    images.push_back((*this)(shape));
  return images;
}

TopTools_MapOfShape Image::withCorners(const std::vector<TopoDS_Shape>& edges) const
{
  const std::vector<TopoDS_Shape> images = (*this)(edges);
  TopTools_MapOfShape all = mapOf(images);
  all.Unite(mapOf(entitiesOf(compoundOf(images), TopAbs_VERTEX)));
  return all;
}

Outcome Image::back(Outcome result, const TopTools_MapOfShape& untouched) const
{
  if (m_images.IsEmpty() || result.status != Velt::Ok)
    return result;
  Relocation here(m_way.Inverted());
  for (TopTools_DataMapOfShapeShape::Iterator image(m_images); image.More(); image.Next())
  {
    here.knows(image.Value(), image.Key());
    if (untouched.Contains(image.Value()))
      here.keeps(image.Value(), image.Key());
  }
  return here(std::move(result));
}

}   // namespace kel
