// Round surfaces that begin and end where it does not matter.
#pragma once

#include <Geom_Surface.hxx>
#include <TopoDS_Shape.hxx>
#include <gp_Torus.hxx>

#include <vector>

namespace kel {

// A round surface, or a spline that closes around u, turned in itself, so that its seam runs where none of the faces is: there it
// would divide them. Any other surface, and one that the faces go all around, as it is.
Handle(Geom_Surface) withSeamAside(const Handle(Geom_Surface) &, const std::vector<TopoDS_Shape>& faces);

// A round surface turned so that its seam runs at this angle.
Handle(Geom_Surface) withSeamAt(const Handle(Geom_Surface) &, double angle);

// A ring, or the part of one between two angles around its tube, as an arc that turns about the axis. That may begin anywhere,
// while the surface of a ring always begins at its widest; and the tube may reach over the axis.
Handle(Geom_Surface) turnedArc(const gp_Torus& ring, double tube, double first, double last);

}   // namespace kel
