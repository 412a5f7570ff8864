#include "image.h"

#include "shape/shapes.h"
#include "transformed.h"

#include <BRep_Builder.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS_Iterator.hxx>

namespace kel {

Image::Image(const std::vector<TopoDS_Shape>& bodies, const gp_Trsf& way) : m_way(way), m_history(new BRepTools_History)
{
  for (const TopoDS_Shape& body : bodies)
  {
    const Outcome image = transformed(body, way);
    if (image.status != Velt::Ok)
      throw Standard_Failure(image.why.c_str());
    m_images.Bind(body, image.shape);
    m_history->Merge(image.history);
    for (TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
      for (const TopoDS_Shape& entity : entitiesOf(body, kind))
      {
        const TopTools_ListOfShape& now = image.history->Modified(entity);
        if (now.IsEmpty())
          continue;
        m_images.Bind(entity, now.First());
        m_given.Bind(now.First(), entity);
      }
  }
}

TopoDS_Shape Image::operator()(const TopoDS_Shape& given) const
{
  if (const TopoDS_Shape* const image = m_images.Seek(given))
    return image->Oriented(given.Orientation());
  if (m_history.IsNull() || given.IsNull() || given.ShapeType() > TopAbs_WIRE)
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

Outcome Image::back(Outcome result) const
{
  if (m_history.IsNull() || result.status != Velt::Ok || result.shape.IsNull())
    return result;
  for (Made& made : result.made)
    for (TopoDS_Shape& source : made.sources)
      if (const TopoDS_Shape* given = m_given.Seek(source))
        source = *given;
  Outcome there;
  there.history = m_history;
  there.sameEntities = true;
  Outcome here = transformed(result.shape, m_way.Inverted());
  return then(then(std::move(there), std::move(result)), std::move(here));
}

}   // namespace kel
