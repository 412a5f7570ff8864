// Closed surfaces with their seam moved to where it divides no face.
#pragma once

#include <Geom_Surface.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Shape.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_Torus.hxx>

#include <optional>
#include <vector>

namespace kel {

// Returns a value of u that none of the faces covers, on a surface that is closed in u. Nothing for other surfaces, or if the faces
// go all around.
std::optional<double> uncoveredU(const std::vector<TopoDS_Shape>& faces, const Handle(Geom_Surface) &);

// Does the same for v, in which a torus closes around its tube.
std::optional<double> uncoveredV(const std::vector<TopoDS_Shape>& faces, const Handle(Geom_Surface) &);

// True if faces on a surface that is closed in u and v, such as a torus, go all around in both directions. They may have openings.
bool goAroundInUAndV(const std::vector<TopoDS_Shape>& faces, const Handle(Geom_Surface) &);

// Returns the parameters at which both seams of a surface that is closed in u and v can lie without meeting an opening. Nothing if
// there are none.
std::optional<gp_Pnt2d> placeBesideOpenings(const std::vector<TopoDS_Shape>& faces, const TopTools_MapOfShape& seams);

// Returns the same surface with its seam at this value of u. Null if that is impossible, for example because the surface has a kink
// at its present seam.
Handle(Geom_Surface) withSeamAtU(const Handle(Geom_Surface) &, double place);

// Does the same for v. Points keep their values of v, up to whole periods. So a torus, which is periodic, stays as it is.
Handle(Geom_Surface) withSeamAtV(const Handle(Geom_Surface) &, double place);

// Returns a torus, or its part between two angles around the tube, as a surface of revolution. This can have its seam at any angle,
// while a torus always begins at its largest radius. `tube` is the radius of the tube, which may even reach beyond the axis.
Handle(Geom_Surface) torusAsRevolution(const gp_Torus& torus, double tube, double first, double last);

}   // namespace kel
