// The surfaces of faces that have moved along their normals.
#pragma once

#include <Geom_Surface.hxx>
#include <Geom_SweptSurface.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pln.hxx>

namespace kel {

// A plane for a flat face, its axis pointing out of the solid.
Handle(Geom_Surface) flatSurface(const TopoDS_Face&, const gp_Pln&);

Handle(Geom_Surface) bareSurface(const TopoDS_Face&);   // all of one of which a face knows a part

// What another outline sweeps over in the same way. Null for none.
Handle(Geom_Surface) sweptLike(const Handle(Geom_SweptSurface) &, const Handle(Geom_Curve) & outline);

// Null for surfaces of other kinds, and for round ones that would have no radius left.
Handle(Geom_Surface) offsetSurface(const TopoDS_Face&, double distance);

// What the outline's parallel sweeps over in the same way. Null where none follows that.
Handle(Geom_Surface) parallelSwept(const Handle(Geom_SweptSurface) &, double distance);

// A surface at a distance from an extruded or turned one is such a surface itself, and easier to work with. With the same
// parameters; null for others.
Handle(Geom_Surface) asSwept(const Handle(Geom_Surface) &);

// For splines. It goes on beyond the face's borders, to where the faces around may have moved.
Handle(Geom_Surface) offsetSpline(const TopoDS_Face&, double distance);

}   // namespace kel
