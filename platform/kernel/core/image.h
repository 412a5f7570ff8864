// Bodies in another size or in a mirror, to be worked on there.
//
//   const Image there({body}, mirror);
//   return there.back(round(there(body), there(edges)));
#pragma once

#include "outcome.h"
#include "roundNumbers.h"

#include <Geom_Surface.hxx>
#include <NCollection_DataMap.hxx>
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
        std::optional<RoundNumbers>);   // in two steps, see relocation.h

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

// Which parts of bodies the work on their image has left alone, so that those can come back as the very shapes that were given.
//
// A copy is the same but for its last digits and its tolerances. That is enough for its picture to be made anew, and where its
// borders touch, for the engine to think otherwise of them.
//
// Only for work that leaves the curves of its operands as they are, as booleans and cuts do.
class Untouched
{
public:
  // Before the work. `growth` is how much larger the image is.
  Untouched(const Image&, double growth);

  // Images of faces, edges and corners that are as they were, and as given would fit all that the result has beside them.
  TopTools_MapOfShape in(const TopoDS_Shape& result) const;

private:
  struct State
  {
    double tolerance = 0;
    int curves = 0;                              // of an edge, in space and on surfaces
    bool isAsWide = false;                       // the given one bridges all that its image does
    bool isPlaced = false;                       // an edge of a bent face that has a placement: new faces have none
    std::vector<Handle(Geom_Surface)> grounds;   // of the faces of an edge
  };
  static State stateOf(const TopoDS_Shape&);
  bool isAsItWas(const TopoDS_Shape&) const;

  NCollection_DataMap<TopoDS_Shape, State, TopTools_ShapeMapHasher> m_states;
};

}   // namespace kel
