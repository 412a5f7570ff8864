// The faces of a body as small triangles in a search tree, to find faces that cross.
//
// The triangles need not fit together: there may be gaps between them, and they may reach over the borders of their face. Each
// knows how far the surface may be from it, and the rest is computed on the surface itself.
#pragma once

#include "../mesh/meshing.h"
#include "faceReach.h"
#include "quickSpline.h"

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

// A face that may cross others.
class SearchedFace
{
public:
  struct Place
  {
    double u, v;
    gp_Pnt point;
    gp_Vec du, dv, normal;   // the normal has length 1, or 0 at a pole and where there is no surface
  };

  // Borders are assumed to be inaccurate by at least `leastTolerance`.
  SearchedFace(const TopoDS_Face& face, double leastTolerance);

  Place placeAt(double u, double v) const;
  // One step towards the projection of a point: along the tangent plane at `from`.
  Place stepTowards(const Place& from, const gp_Pnt& to) const;
  // Returns how far a place beyond the ends of the surface has to move along a direction to lie within them; 0 if it does already.
  double distanceIntoRange(const Place&, const gp_Vec& along) const;
  gp_Pnt pointAt(const gp_Pnt2d& place) const { return m_surface.Value(place.X(), place.Y()); }

  bool isFlat() const { return m_surface.GetType() == GeomAbs_Plane; }
  bool mayCrossItself() const { return kel::mayCrossItself(m_surface); }
  std::vector<double> spans(bool u) const;   // values of u, or else of v, between which the surface is smooth

  // True if a place lies inside the loops, and farther from them than their inaccuracy can explain. Where two surfaces cross at a
  // small angle, an inaccurate border is farther from their true crossing; `sine` is that of this angle.
  bool isWellInside(const Place&, double sine);
  size_t countBorders() const { return m_borderCount; }

private:
  struct Border
  {
    struct Chord
    {
      double first, last;   // parameters on the curve
      gp_Pnt from, to;
      double maxDeviation;   // largest distance between border and chord
    };
    Border(const TopoDS_Edge&, double leastTolerance);
    bool endsNear(const gp_Pnt&, double distance) const;
    bool passesNear(const gp_Pnt&, double distance) const;

    BRepAdaptor_Curve curve;
    std::vector<Chord> chords;
    Bnd_Box box;
    double tolerance, endTolerance;
  };
  std::deque<Border>& borders();

  TopoDS_Face m_face;
  size_t m_borderCount;
  double m_leastTolerance;
  BRepAdaptor_Surface m_surface;
  std::deque<Border> m_borders;   // this and the next are created on first use
  std::optional<BRepTopAdaptor_FClass2d> m_loops;
};

struct Facet
{
  struct Corner
  {
    gp_Pnt2d place;
    gp_Pnt point;
  };

  SearchedFace* face;
  std::array<Corner, 3> corners;
  gp_Vec normal;
  double longestSide, doubleArea;
  double maxDeviation;   // largest distance between surface and facet

  SearchedFace::Place placeOf(const gp_Pnt&) const;   // place on the surface for a point in the facet
};

class FacetTree : public BVH_BoxSet<double, 3, Facet>
{
public:
  // `size` is that of the whole body. For `margin` see crossesItself.
  FacetTree(const std::vector<TopoDS_Shape>& faces, double size, double margin);

private:
  void addPlaneFace(const ShapeMesh&, const FaceFacets&, SearchedFace&);
  void addCell(SearchedFace&, double u0, double u1, double v0, double v1, int depth);
  void addFacet(SearchedFace&, const std::array<Facet::Corner, 3>&, double maxDeviation);
  gp_Pnt pointOf(const SearchedFace&, const gp_Pnt2d& place) const;

  double m_chord;
  std::deque<SearchedFace> m_searched;
  std::optional<QuickSpline> m_spline;   // the surface of the face whose cells are being added
};

}   // namespace kel
