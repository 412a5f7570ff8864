// Transformed copies of bodies, for operations that work better at another size, in another place or in a mirror. If `there` holds
// the copies:
//
//   return there.mapBack(round(there(body), there(edges)));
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

class TransformedBodies
{
public:
  TransformedBodies() = default;   // leaves everything as it is
  TransformedBodies(const std::vector<TopoDS_Shape>& bodies, const gp_Trsf& transform)
    : TransformedBodies(bodies, {}, transform, {})
  {}
  TransformedBodies(const std::vector<TopoDS_Shape>& bodies, const gp_Trsf& first, const gp_Trsf& second,
                    std::optional<RoundNumbers>);   // in two steps, see relocation.h

  // Returns the image of a body, of an entity of one, or of a compound of these.
  TopoDS_Shape operator()(const TopoDS_Shape&) const;
  std::vector<TopoDS_Shape> operator()(const std::vector<TopoDS_Shape>&) const;
  TopTools_MapOfShape imagesWithCorners(const std::vector<TopoDS_Shape>& edges) const;

  // Takes back a result, as if the operation had been done on the bodies themselves. Images in `untouched` come back as the very
  // objects that were given, all others as copies.
  Outcome mapBack(Outcome result, const TopTools_MapOfShape& untouched = TopTools_MapOfShape()) const;

  const TopTools_DataMapOfShapeShape& all() const { return m_images; }   // the images, with the given shapes as keys

private:
  gp_Trsf m_transform;
  TopTools_DataMapOfShapeShape m_images;
};

// Finds the parts of bodies that an operation on their image has left alone, so that these can come back as the very objects that
// were given.
//
// A copy differs in its last digits and in its tolerances. So it would have to be drawn again, and where its loops touch, the
// engine might judge it differently.
//
// Only for operations that leave the curves of their operands as they are, such as booleans and cuts.
class UntouchedFinder
{
public:
  // To be made before the operation. `growth` is the scale factor of the image.
  UntouchedFinder(const TransformedBodies&, double growth);

  // Returns the images of those unchanged faces, edges and vertices whose originals fit together with everything beside them in the
  // result.
  TopTools_MapOfShape findIn(const TopoDS_Shape& result) const;

private:
  struct State
  {
    double tolerance = 0;
    int curves = 0;          // number of an edge's curves, in space and on surfaces
    bool isAsWide = false;   // the tolerance of the original is as large as that of the image
    bool isPlaced = false;   // the edge belongs to a curved face whose surface has a location; new faces have none
    std::vector<Handle(Geom_Surface)> grounds;   // surfaces of the faces at an edge
  };
  static State stateOf(const TopoDS_Shape&);
  bool isAsItWas(const TopoDS_Shape&) const;

  NCollection_DataMap<TopoDS_Shape, State, TopTools_ShapeMapHasher> m_states;
};

}   // namespace kel
