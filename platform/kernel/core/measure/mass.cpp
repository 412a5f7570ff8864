/*
 * Sums up area, volume and moments of bodies from sample points on their faces, and finds their
 * principal axes. Each sample feeds the skin, and if its face belongs to a solid, also the inside.
 * Sums are taken about the middle of the bodies and moved to the world's origin at the end. The
 * principal axes then come from the second moments about the centre.
 */
#include "mass.h"

#include "../tolerances.h"
#include "shape/integration.h"
#include "shape/shapes.h"

#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <math_Jacobi.hxx>
#include <math_Matrix.hxx>
#include <math_Vector.hxx>

#include <cmath>

namespace kel {
namespace {

gp_Mat product(const gp_XYZ& a, const gp_XYZ& b)
{
  return {a.X() * b.X(), a.X() * b.Y(), a.X() * b.Z(), a.Y() * b.X(), a.Y() * b.Y(),
          a.Y() * b.Z(), a.Z() * b.X(), a.Z() * b.Y(), a.Z() * b.Z()};
}

// An amount with its first and second moments.
struct Moments
{
  double amount = 0;
  gp_XYZ first{0, 0, 0};
  double xx = 0, xy = 0, xz = 0, yy = 0, yz = 0, zz = 0;

  // The three weights serve the moments of degree 0, 1 and 2, which differ for samples that stand
  // for a volume.
  void add(const gp_XYZ& p, double w, double w1, double w2)
  {
    amount += w;
    first += p * w1;
    xx += w2 * p.X() * p.X();
    xy += w2 * p.X() * p.Y();
    xz += w2 * p.X() * p.Z();
    yy += w2 * p.Y() * p.Y();
    yz += w2 * p.Y() * p.Z();
    zz += w2 * p.Z() * p.Z();
  }
  gp_Mat second() const { return {xx, xy, xz, xy, yy, yz, xz, yz, zz}; }
};

}   // namespace

gp_Mat Mass::secondAbout(const gp_Pnt& point) const
{
  // With t for the point, the integral of (x - t)(x - t) is opened into its four products, so no
  // face is sampled again.
  const gp_XYZ to = point.XYZ(), first = centre.XYZ() * amount();
  return second - product(to, first) - product(first, to) + product(to, to) * amount();
}

Mass massOf(const std::vector<TopoDS_Shape>& bodies)
{
  // Near the bodies, so that far from the world's origin no digits are lost.
  Bnd_Box box;
  for (const TopoDS_Shape& body : bodies)
    box.Add(boxOf(body));
  const gp_XYZ origin = box.IsVoid() ? gp_XYZ() : (box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2;

  Moments skin, inside;
  for (const TopoDS_Shape& body : bodies)
  {
    // Faces outside any solid add to the area but bound no volume.
    TopTools_MapOfShape ofSolids;
    for (const TopoDS_Shape& solid : entitiesOf(body, TopAbs_SOLID))
      for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
        ofSolids.Add(face);
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    {
      const bool bounds = ofSolids.Contains(face);
      integrate(TopoDS::Face(face), [&](const gp_Pnt& point, const gp_Vec& normal, double weight) {
        const gp_XYZ p = point.XYZ() - origin;
        const double area = weight * normal.Magnitude();
        skin.add(p, area, area, area);
        if (bounds)
        {
          // A function of degree n, integrated over a solid, is that of the function times p·normal over the skin,
          // divided by n + 3.
          const double through = weight * p.Dot(normal.XYZ());
          // For a unit cube around the origin p·normal is 0.5 on each face of area 1: together 3,
          // and a third of it is the volume 1.
          inside.add(p, through / 3, through / 4, through / 5);
        }
      });
    }
  }

  Mass mass;
  mass.area = skin.amount;
  mass.volume = inside.amount;
  // This must be the same choice as in Mass::amount(), by which secondAbout() multiplies the
  // centre.
  const Moments& counted = mass.volume != 0 ? inside : skin;
  if (counted.amount == 0)
    return mass;
  mass.centre = gp_Pnt(origin + counted.first / counted.amount);
  mass.second = counted.second() + product(origin, counted.first) + product(counted.first, origin) +
                product(origin, origin) * counted.amount;
  return mass;
}

Principal principalOf(const Mass& mass)
{
  const gp_Mat second = mass.secondAbout(mass.centre);
  const double trace = second(1, 1) + second(2, 2) + second(3, 3);
  math_Matrix inertia(1, 3, 1, 3);
  for (int i = 1; i <= 3; i++)
    for (int j = 1; j <= 3; j++)
    {
      // Rounding must not turn the axes of a body that lies along the world's.
      constexpr double kUpright = 1e-10;
      const double product = std::abs(second(i, j)) < kUpright * trace ? 0 : second(i, j);
      // Inertia about an axis is the trace less the second moment along it: 1, 2, 3 on the
      // diagonal give 5, 4, 3.
      inertia(i, j) = i == j ? trace - second(i, j) : -product;
    }
  const math_Jacobi solver(inertia);

  Principal principal;
  double values[3];
  gp_XYZ vectors[3];
  for (int i = 0; i < 3; i++)
  {
    math_Vector vector(1, 3);
    solver.Vector(i + 1, vector);
    values[i] = solver.Value(i + 1);
    vectors[i] = gp_XYZ(vector(1), vector(2), vector(3));
  }
  // The solver's order says nothing of directions, so all six ways to give its vectors to x, y and
  // z are tried. Vectors along y, x, z sum to 1 as they stand and to 3 with the first two swapped.
  // On a tie the earlier order stays.
  int order[3] = {0, 1, 2}, best[3] = {0, 1, 2};
  double bestSum = -1;
  do
  {
    double sum = 0;
    for (int i = 0; i < 3; i++)
      sum += std::abs(vectors[order[i]].Coord(i + 1));
    if (sum > bestSum + kNothing)
    {
      bestSum = sum;
      std::copy_n(order, 3, best);
    }
  } while (std::next_permutation(order, order + 3));
  for (int i = 0; i < 3; i++)
  {
    const gp_XYZ vector = vectors[best[i]];
    principal.moments[i] = values[best[i]];
    principal.axes[i] = gp_Dir(vector.Coord(i + 1) < 0 ? vector.Reversed() : vector);
  }
  // Turning each axis towards its own world axis may leave a left-handed set; the third one gives
  // way.
  if (principal.axes[0].Crossed(principal.axes[1]).Dot(principal.axes[2]) < 0)
    principal.axes[2].Reverse();
  return principal;
}

}   // namespace kel
