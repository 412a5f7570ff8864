// Round surfaces that begin and end where it does not matter.
#pragma once

#include <Geom_Surface.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Shape.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_Torus.hxx>

#include <optional>
#include <vector>

namespace kel {

// Where around u none of the faces is, on a surface that closes there. None for any other surface, and when they go all around.
std::optional<double> gapBetween(const std::vector<TopoDS_Shape>& faces, const Handle(Geom_Surface) &);

// The same around v, where rings close around their tube.
std::optional<double> gapAroundTube(const std::vector<TopoDS_Shape>& faces, const Handle(Geom_Surface) &);

// Whether faces on a ring go around it both ways, with openings or without.
bool areAllAround(const std::vector<TopoDS_Shape>& faces, const Handle(Geom_Surface) &);

// Where such a ring can begin: lines both ways lead from there past all openings. None when there is no such place.
std::optional<gp_Pnt2d> placeBesideOpenings(const std::vector<TopoDS_Shape>& faces, const TopTools_MapOfShape& seams);

// The same surface, with its seam at this place around u. Null when it closes in a corner.
Handle(Geom_Surface) withSeamAt(const Handle(Geom_Surface) &, double place);

// The same around v. Places keep their numbers, up to whole rounds, of which a ring has any number.
Handle(Geom_Surface) withTubeBegunAt(const Handle(Geom_Surface) &, double place);

// A ring, or the part of one between two angles around its tube, as an arc that turns about the axis. That may begin anywhere,
// while the surface of a ring always begins at its widest; and the tube may reach over the axis.
Handle(Geom_Surface) turnedArc(const gp_Torus& ring, double tube, double first, double last);

}   // namespace kel
