// Offset surfaces of faces.
#pragma once

#include <Geom_Surface.hxx>
#include <Geom_SweptSurface.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pln.hxx>

namespace kel {

// Returns the surface for a flat face in the given plane, whose axis points out of the solid.
Handle(Geom_Surface) flatSurface(const TopoDS_Face&, const gp_Pln&);

Handle(Geom_Surface) bareSurface(const TopoDS_Face&);   // the face's surface without its trimming

// Returns the surface that another outline makes when it is extruded or revolved in the same way. Null without an outline.
Handle(Geom_Surface) sweptLike(const Handle(Geom_SweptSurface) &, const Handle(Geom_Curve) & outline);

// Returns the offset surface of a face. Null for a spline surface, and for a round face that would have no radius left.
Handle(Geom_Surface) offsetSurface(const TopoDS_Face&, double distance);

// Offsets an extruded or revolved surface by offsetting its outline. Null if the outline cannot be offset, or does not lie in one
// plane with the axis of revolution.
Handle(Geom_Surface) offsetSweptSurface(const Handle(Geom_SweptSurface) &, double distance);

// Converts an offset surface of an extruded or revolved one to such a surface itself, which is easier to work with. The parameters
// stay the same. Null for other surfaces.
Handle(Geom_Surface) asSwept(const Handle(Geom_Surface) &);

// Returns the offset surface of a face on a spline surface. It extends beyond the edges of the face, because the faces around it
// may have moved as well. Null for other faces.
Handle(Geom_Surface) offsetSpline(const TopoDS_Face&, double distance);

}   // namespace kel
