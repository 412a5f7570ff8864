// The faces of a body cut into small triangles that are filed by their place: the ground on which faces that cross are
// sought.
//
// Nothing here has to fit together. A facet knows how far the surface may be from it, and the surface itself answers
// what lies where; so triangles may gape and may reach over the borders of their face.
#pragma once

#include "../mesh/meshing.h"
#include "faceReach.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BVH_BoxSet.hxx>
#include <Bnd_Box.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_Vec.hxx>

#include <array>
#include <deque>
#include <optional>
#include <vector>

namespace kel {

// One face as part of a skin.
class Skin
{
public:
  struct Place
  {
    double u, v;
    gp_Pnt point;
    gp_Vec du, dv, normal;   // the normal has length 1, or 0 at a pole and where there is no surface
  };

  // Borders are exact to `least` at best.
  Skin(const TopoDS_Face& face, double least);

  Place at(double u, double v) const;
  Place moved(const Place& from, const gp_Pnt& to) const;   // where the tangent plane at the place has that point
  // How far along a direction a place beyond the ends of the surface is to go until it lies within them; 0 for any other.
  double wayBack(const Place&, const gp_Vec& along) const;
  gp_Pnt pointAt(const gp_Pnt2d& place) const { return m_surface.Value(place.X(), place.Y()); }

  bool isFlat() const { return m_surface.GetType() == GeomAbs_Plane; }
  bool mayCrossItself() const { return kel::mayCrossItself(m_surface); }
  std::vector<double> spans(bool u) const;   // values of u, or else of v, between which the surface is smooth

  // Inside the loops, and farther from them than their tolerance explains where surfaces meet at an angle of that sine.
  bool holds(const Place&, double sine);
  size_t countBorders() const { return m_borderCount; }

private:
  struct Border
  {
    struct Chord
    {
      double first, last;   // on the curve
      gp_Pnt from, to;
      double stray;   // the border is at most so far away
    };
    Border(const TopoDS_Edge&, double least);
    bool endsNear(const gp_Pnt&, double distance) const;
    bool passes(const gp_Pnt&, double distance) const;

    BRepAdaptor_Curve curve;
    std::vector<Chord> chords;
    Bnd_Box box;
    double tolerance, endTolerance;
  };
  std::deque<Border>& borders();

  TopoDS_Face m_face;
  size_t m_borderCount;
  double m_least;
  BRepAdaptor_Surface m_surface;
  std::deque<Border> m_borders;   // these two are made when first asked for
  std::optional<BRepTopAdaptor_FClass2d> m_loops;
};

struct Facet
{
  struct Corner
  {
    gp_Pnt2d place;
    gp_Pnt point;
  };

  Skin* skin;
  std::array<Corner, 3> corners;
  gp_Vec normal;
  double size, area;   // the longest side; twice the area
  double stray;        // the surface is at most so far away

  Skin::Place placeOf(const gp_Pnt&) const;   // of a point in the facet, on the surface
};

class SkinFacets : public BVH_BoxSet<double, 3, Facet>
{
public:
  // Of some faces of a body of that size; for the margin see crossesItself.
  SkinFacets(const std::vector<TopoDS_Shape>& faces, double size, double margin);

private:
  void addFlat(const ShapeMesh&, const FaceFacets&, Skin&);
  void addCell(Skin&, double u0, double u1, double v0, double v1, int depth);
  void addFacet(Skin&, const std::array<Facet::Corner, 3>&, double stray);

  double m_chord;
  std::deque<Skin> m_skins;
};

}   // namespace kel
