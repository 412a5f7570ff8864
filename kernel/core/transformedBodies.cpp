/*
 * Carries bodies to another position and brings the result of an operation there back onto the
 * original entities. The constructor of TransformedBodies pairs each body, face, edge and vertex
 * with its image; the call operators look images up, and mapBack runs the same pairs in reverse.
 * UntouchedFinder must be built before the operation, because it records tolerances, curve counts
 * and surfaces of the images, and findIn later compares the result with that record. The set that
 * findIn returns holds images, the form in which mapBack expects its untouched shapes.
 */
#include "transformedBodies.h"

#include "relocation.h"
#include "shape/shapes.h"
#include "tolerances.h"

#include <BRep_Builder.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Plane.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>

namespace kel {

TransformedBodies::TransformedBodies(const std::vector<TopoDS_Shape>& bodies, const gp_Trsf& first,
                                     const gp_Trsf& second, std::optional<RoundNumbers> rounding)
  : m_transform(second * first)
{
  Relocation there(first, second, rounding);
  for (const TopoDS_Shape& body : bodies)
  {
    // The map finds a shape whatever its orientation. So the image of the forward shape is stored,
    // and the lookup composes the requested orientation onto it. If the image of a reversed face
    // were stored, the lookup would turn it twice.
    m_images.Bind(body, there(body.Oriented(TopAbs_FORWARD)));
    for (TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
      for (const TopoDS_Shape& entity : entitiesOf(body, kind))
        m_images.Bind(entity, there(entity.Oriented(TopAbs_FORWARD)));
  }
}

TopoDS_Shape TransformedBodies::operator()(const TopoDS_Shape& given) const
{
  if (const TopoDS_Shape* const image = m_images.Seek(given))
    return image->Composed(given.Orientation());
  // Shape types are numbered from compound down to vertex, so edges and vertices without an image
  // are returned unchanged.
  if (m_images.IsEmpty() || given.IsNull() || given.ShapeType() > TopAbs_WIRE)
    return given;
  // A compound or wire of entities has no image itself, so one is made of their images.
  TopoDS_Shape holder = given.EmptyCopied().Oriented(TopAbs_FORWARD);
  // The parts are read from the forward shape and added to a forward holder, so each keeps its own
  // orientation and that of the whole is applied once, at the end.
  for (TopoDS_Iterator part(given.Oriented(TopAbs_FORWARD)); part.More(); part.Next())
    BRep_Builder().Add(holder, (*this)(part.Value()));
  // An empty copy does not take over this flag, and adding parts does not work it out.
  holder.Closed(given.Closed());
  return holder.Oriented(given.Orientation());
}

std::vector<TopoDS_Shape> TransformedBodies::operator()(const std::vector<TopoDS_Shape>& given) const
{
  std::vector<TopoDS_Shape> images;
  for (const TopoDS_Shape& shape : given)
    images.push_back((*this)(shape));
  return images;
}

TopTools_MapOfShape TransformedBodies::imagesWithCorners(const std::vector<TopoDS_Shape>& edges) const
{
  const std::vector<TopoDS_Shape> images = (*this)(edges);
  TopTools_MapOfShape all = mapOf(images);
  all.Unite(mapOf(entitiesOf(compoundOf(images), TopAbs_VERTEX)));
  return all;
}

Outcome TransformedBodies::mapBack(Outcome result, const TopTools_MapOfShape& untouched) const
{
  if (m_images.IsEmpty() || result.status != Velt::Ok)
    return result;
  Relocation here(m_transform.Inverted());
  for (TopTools_DataMapOfShapeShape::Iterator image(m_images); image.More(); image.Next())
  {
    // Key and value change places: the image is now the source and the original its target.
    here.addImage(image.Value(), image.Key());
    if (untouched.Contains(image.Value()))
      here.addUntouched(image.Value(), image.Key());
  }
  return here(std::move(result));
}

namespace {

// Gives the surface without the face's location. The handle is shared, so equal handles mean the
// very same surface, not just an equal one.
Handle(Geom_Surface) groundOf(const TopoDS_Shape& face)
{
  TopLoc_Location place;
  return BRep_Tool::Surface(TopoDS::Face(face), place);
}

bool isBentAndPlaced(const TopoDS_Shape& face)
{
  TopLoc_Location place;
  return !BRep_Tool::Surface(TopoDS::Face(face), place)->IsKind(STANDARD_TYPE(Geom_Plane)) && !place.IsIdentity();
}

}   // namespace

// A face gets the default state, so it is judged by whether it was recorded and by its edges.
UntouchedFinder::State UntouchedFinder::stateOf(const TopoDS_Shape& shape)
{
  State state;
  if (shape.ShapeType() == TopAbs_VERTEX)
    state.tolerance = BRep_Tool::Tolerance(TopoDS::Vertex(shape));
  else if (const Handle(BRep_TEdge) edge = Handle(BRep_TEdge)::DownCast(shape.TShape()); !edge.IsNull())
  {
    state.tolerance = edge->Tolerance();
    state.curves = edge->Curves().Extent();
  }
  return state;
}

UntouchedFinder::UntouchedFinder(const TransformedBodies& image, double growth)
{
  using Images = TopTools_DataMapOfShapeShape::Iterator;
  for (Images one(image.all()); one.More(); one.Next())
    if (one.Key().ShapeType() >= TopAbs_FACE && one.Key().ShapeType() != TopAbs_WIRE)
    {
      State state = stateOf(one.Value());
      // With growth 2, an original tolerance of 1e-7 covers an image tolerance of 2e-7, but not
      // one of 1e-6. The rounding share keeps exact ties from failing.
      state.isAsWide = stateOf(one.Key()).tolerance * growth >= state.tolerance * (1 - kRounding);
      m_states.Bind(one.Value(), std::move(state));
    }
  // This needs a second pass, since the lookup of an edge throws unless its state is already
  // bound.
  for (Images one(image.all()); one.More(); one.Next())
    if (one.Key().ShapeType() == TopAbs_FACE)
      for (TopExp_Explorer edge(one.Value(), TopAbs_EDGE); edge.More(); edge.Next())
      {
        State& state = m_states(edge.Current());
        state.grounds.push_back(groundOf(one.Value()));
        state.isPlaced |= isBentAndPlaced(one.Key());
      }
}

bool UntouchedFinder::isAsItWas(const TopoDS_Shape& shape) const
{
  // The operation may widen a tolerance or add a curve in place on a shape that is still found
  // under the same key. Exact comparison is right here, because an unchanged value is not
  // recomputed.
  const State* const before = m_states.Seek(shape);
  const State now = stateOf(shape);
  return before && !before->isPlaced && now.tolerance == before->tolerance && now.curves == before->curves;
}

// New faces and edges were made to fit the images. So where a new edge ends at an old vertex, or an old edge has come to lie on
// another surface, the original must have as large a tolerance as the image. An edge or face cannot come back if one of its parts
// cannot.
TopTools_MapOfShape UntouchedFinder::findIn(const TopoDS_Shape& result) const
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(result, TopAbs_FACE), edges = entitiesOf(result, TopAbs_EDGE);
  TopTools_MapOfShape tooNarrow, untouched;
  for (const TopoDS_Shape& face : faces)
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
      if (const State* const state = m_states.Seek(edge.Current());
          state && !state->isAsWide &&
          std::find(state->grounds.begin(), state->grounds.end(), groundOf(face)) == state->grounds.end())
        tooNarrow.Add(edge.Current());
  // This follows the search for narrow edges, because those also pass the demand on to their
  // corners.
  for (const TopoDS_Shape& edge : edges)
    if (!isAsItWas(edge) || tooNarrow.Contains(edge))
      for (TopExp_Explorer corner(edge, TopAbs_VERTEX); corner.More(); corner.Next())
        if (const State* const state = m_states.Seek(corner.Current()); state && !state->isAsWide)
          tooNarrow.Add(corner.Current());

  const auto takeThoseOf = [&](const std::vector<TopoDS_Shape>& shapes, TopAbs_ShapeEnum parts) {
    for (const TopoDS_Shape& shape : shapes)
    {
      bool isUntouched = isAsItWas(shape) && !tooNarrow.Contains(shape);
      for (TopExp_Explorer part(shape, parts); isUntouched && part.More(); part.Next())
        isUntouched = untouched.Contains(part.Current());
      if (isUntouched)
        untouched.Add(shape);
    }
  };
  // Vertices go first, then edges, then faces, since each step looks up its parts among those
  // already accepted. One rejected vertex thus rules out its edges and their faces.
  takeThoseOf(entitiesOf(result, TopAbs_VERTEX), TopAbs_SHAPE);   // vertices have no parts
  takeThoseOf(edges, TopAbs_VERTEX);
  takeThoseOf(faces, TopAbs_EDGE);
  return untouched;
}

}   // namespace kel
