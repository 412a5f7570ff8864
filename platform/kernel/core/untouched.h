// Which parts of bodies the work on their image has left alone, so that those can come back as the very shapes that were given.
//
// A copy is the same but for its last digits and its tolerances. That is enough for its picture to be made anew, and where its
// borders touch, for the engine to think otherwise of them.
//
// Only for work that leaves the curves of its operands as they are, as booleans and cuts do.
#pragma once

#include "image.h"

#include <Geom_Surface.hxx>
#include <NCollection_DataMap.hxx>

namespace kel {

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
