/*
 * Cuts spline faces that wind further than one turn by hooking into the engine's division of
 * shapes. The engine asks the cutter for split values of each surface; the cutter measures how far
 * the surface turns in both directions and adds values where that is too much.
 */
#include "windings.h"

#include <Geom_BSplineSurface.hxx>
#include <ShapeUpgrade_FaceDivide.hxx>
#include <ShapeUpgrade_ShapeDivide.hxx>
#include <ShapeUpgrade_SplitSurface.hxx>
#include <TColStd_HSequenceOfReal.hxx>
#include <gp_Vec.hxx>

#include <cmath>

namespace kel {
namespace {

class Cutter : public ShapeUpgrade_SplitSurface
{
public:
  void Compute(bool segment) override
  {
    // The base class goes first, since it fills the split values that are extended here.
    ShapeUpgrade_SplitSurface::Compute(segment);
    if (Handle(Geom_BSplineSurface)::DownCast(mySurface).IsNull())
      return;
    cut(true, *myUSplitValues);
    cut(false, *myVSplitValues);
  }

private:
  // A ring closes after one turn; what goes on winds.
  void cut(bool alongU, TColStd_SequenceOfReal& bounds) const
  {
    constexpr int kSamples = 400;
    constexpr double kWinding = 2.2 * M_PI, kPiece = 0.7 * M_PI;
    // More than two bounds mean that the surface is being split this way already.
    if (bounds.Length() != 2)
      return;
    const double first = bounds.First(), length = bounds.Last() - first;
    const double across = alongU ? (myVSplitValues->First() + myVSplitValues->Last()) / 2
                                 : (myUSplitValues->First() + myUSplitValues->Last()) / 2;
    // Adds up the angles between successive tangents along the middle of the surface. A ring comes
    // to 2 pi and stays whole; a spring of three turns comes to 6 pi and gets 9 pieces.
    double turned = 0;
    gp_Vec before;
    for (int i = 0; i <= kSamples; i++)
    {
      const double t = first + length * i / kSamples;
      gp_Pnt point;
      gp_Vec du, dv;
      mySurface->D1(alongU ? t : across, alongU ? across : t, point, du, dv);
      const gp_Vec way = alongU ? du : dv;
      if (way.Magnitude() <= gp::Resolution())
        continue;
      if (i > 0 && before.Magnitude() > gp::Resolution())
        turned += before.Angle(way);
      before = way;
    }
    const int pieces = turned > kWinding ? int(std::ceil(turned / kPiece)) : 1;
    // Inserted before the last bound, the values stay in ascending order.
    for (int i = 1; i < pieces; i++)
      bounds.InsertBefore(bounds.Length(), first + length * i / pieces);
  }
};

}   // namespace

TopoDS_Shape withWindingsCut(const TopoDS_Shape& shape)
{
  const Handle(ShapeUpgrade_FaceDivide) faces = new ShapeUpgrade_FaceDivide;
  faces->SetSplitSurfaceTool(new Cutter);
  ShapeUpgrade_ShapeDivide division(shape);
  division.SetSplitFaceTool(faces);
  return division.Perform() ? division.Result() : shape;
}

}   // namespace kel
