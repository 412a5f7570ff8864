/*
 * Builds the lists of grips for boxes, cylinders, spheres, tori, pyramids and bodies, and turns
 * drags or typed values into new measures. Shapes with dimensions are centred on the origin, and
 * their resizing grips carry GripPull lines that name the lengths they change. GripPull::drag
 * turns an offset in the world into a line length without touching the shape; resize then writes
 * that length into the measures and moves the shape where one end has to stay. GripPull::type does
 * both for typed input.
 */
#include "shapeGrips.h"

#include "gePlane.h"
#include "gripView.h"

#include <cmath>

using Velt::ErrorStatus;

namespace {

// Lengths, drags and typed values smaller than this count as zero.
constexpr double kNothing = 1e-6;
const VxGeVector3d kX(1, 0, 0), kY(0, 1, 0), kZ(0, 0, 1);

ShapeGrip mover(int index, const VxGePoint3d& point, const VxGeVector3d& size = {})
{
  return {index, point, kX, kY, ShapeGrip::Always, false, {}, size};
}

ShapeGrip arrow(int index, const VxGePoint3d& point, const VxGeVector3d& direction, const VxGeVector3d& side,
                ShapeGrip::Shown shown, const GripPull& pull)
{
  return {index, point, direction, side, shown, true, {pull}, {}};
}

// Adds a grip at the top, and one so far below the base that it is not mistaken for the one in the middle of the base.
void addHeightGrips(ShapeGrips& grips, int top, int bottom, GripPull::Lengths height, const VxGeVector3d& aside,
                    double gripLength)
{
  constexpr double kBelow = 2;   // in multiples of the grip size
  // The origin is the middle of the shape, so its ends are half the height away. The two pulls run
  // along the same line in opposite directions, so the end that is pulled is the end of its own
  // line, and the other end is the start.
  const VxGeVector3d half = kZ * (height[0].second / 2);
  const VxGePoint3d upper = VxGePoint3d::kOrigin + aside + half, lower = VxGePoint3d::kOrigin + aside - half;
  grips.push_back(arrow(top, upper, kZ, {}, ShapeGrip::WithAxis, {GripPull::Height, lower, upper, height}));
  // The mark is moved away from the base, but its line still ends there. With a height of 10 and a
  // grip size of 1, the mark is 12 from the top while the line is 10 long.
  grips.push_back(arrow(bottom, lower - kZ * (kBelow * gripLength), -kZ, {}, ShapeGrip::WithAxis,
                        {GripPull::Height, upper, lower, height}));
}

// Distance between the apex of a pointed shape and the grip for its top radius, in multiples of the grip size.
constexpr double kBesidePoint = 3;

}   // namespace

// --- pulling

GripPull::GripPull(Rule rule, const VxGePoint3d& from, const VxGePoint3d& to, const Lengths& lengths)
  : m_rule(rule), m_from(from), m_to(to), m_shares(lengths)
{
  // Later line lengths are multiplied by these ratios to get the shape's lengths back. The line
  // must not have zero length, as it is the divisor.
  for (auto& [which, share] : m_shares)
    share /= length();
}

double GripPull::present(const ShapeMeasures& measures) const
{
  // Works back from the first length to the line, using the measures passed in and not the stored
  // points. The two differ for NewTop, where a top radius of 0 gives 0 here although the stored
  // line has a provisional length.
  const auto& [which, share] = m_shares[0];
  return measures.lengths[size_t(which)] / share;
}

ErrorStatus GripPull::drag(const VxGeMatrix3d& place, const VxGePoint3d& grip, const VxGeVector3d& offset, int flags,
                           double& result) const
{
  const VxGeVector3d along = axis(place);
  const double dragged = along.dotProduct(offset);
  double made = length();
  if (flags & GripMove::Exact || !isMeasuredOnScreen())
  {
    if (canBeZero() && std::fabs(dragged) < kNothing)
      return Velt::InvalidInput;
    // If the drag ends at a point that was picked in the drawing, the line now ends there. Otherwise, the drag is added
    // to the present length.
    if (flags & (GripMove::Snapped | GripMove::Tracked))
      made = along.dotProduct(grip - place * m_from);
    else if (m_rule == NewTop)
      made = 0;
    // In an exact drag of the lower height grip, with a height of 10 and the mark at 12, pulling
    // outwards by 3 gives 12 + 3 = 15 if the point was picked, so that the base lands on it, and
    // 10 + 3 = 13 otherwise.
    made += dragged;
  }
  else
  {
    double factor = 1;
    if (const ErrorStatus status =
          gripDragScaleFactor(place * m_from, place * m_to, offset, factor, m_rule == Height, canBeZero()))
      return status;
    made *= factor;
    // The line of a pointed shape is provisional, so a factor of 1 or less means that the grip was
    // not pulled outwards. With a line of 3, a factor of 1.5 gives a length of 4.5.
    if (m_rule == NewTop && factor <= 1)
      return Velt::InvalidInput;
  }

  // These limits apply to both ways of measuring. If a line of 10 ends up at -2, Side falls back
  // to 10, Corner refuses the drag, and Height passes -2 on to become a mirrored shape.
  switch (m_rule)
  {
  case Corner:
    if (made < kNothing)
      return Velt::InvalidInput;
    break;
  case Top:
  case NewTop:
    if (made < -kNothing || (m_rule == NewTop && dragged <= 0))
      return Velt::InvalidInput;
    // Turns a remainder just below zero into a radius that is not negative.
    made = std::fabs(made);
    break;
  case Height:
    if (std::fabs(made) < kNothing)
      made = length();
    break;
  default:
    if (made < kNothing)
      made = length();
  }
  // Written last, so a refused drag leaves the caller's value as it was.
  result = made;
  return Velt::Ok;
}

void GripPull::resize(ShapeMeasures& measures, double length) const
{
  // To keep one end in place, the middle moves by half the change. This has to come before the
  // lengths are written, because present reads them. If a height of 10 is pulled from the top to
  // -4, the move is (-4 - 10) / 2 = -7: the shape then spans -9 to -5, and the old base at -5 has
  // stayed.
  if (otherEndStays())
    measures.place.preMultBy(
      VxGeMatrix3d::translation(axis(measures.place) * ((length - std::fabs(present(measures))) / 2)));
  for (const auto& [which, share] : m_shares)
    measures.lengths[size_t(which)] = share * std::fabs(length);
  // The mirroring follows the move because it reverses the axis along which the move is made.
  // Multiplying on the right makes it act in the shape's own coordinates, about its middle.
  if (length < 0)
    measures.place.postMultBy(VxGeMatrix3d::mirroring(VxGePlane(VxGePoint3d::kOrigin, kZ)));
}

ErrorStatus GripPull::type(ShapeMeasures& measures, double value, bool isChange, const VxGeVector3d& offset,
                           int flags) const
{
  const VxGeMatrix3d& place = measures.place;
  // The projection of the offset remains in use if the measurement on the screen fails.
  double dragged = axis(place).dotProduct(offset), factor = 1;
  // Use the distance that the user has seen on the screen.
  if (!(flags & GripMove::Exact) && isMeasuredOnScreen() &&
      !gripDragScaleFactor(place * m_from, place * m_to, offset, factor, true, true))
    dragged = (factor - 1) * length();
  if (!isChange)
  {
    if (value < (canBeZero() ? 0 : kNothing))
      return Velt::InvalidInput;
    // The typed length has no sign, so the drag supplies it: with a height of 10, a drag of -14
    // and a typed 6 give a mirrored shape of height 6.
    resize(measures, m_rule == Height && length() + dragged < 0 ? -value : value);
    return Velt::Ok;
  }
  // Only sides and heights accept negative changes. For the other lengths, the direction of the drag is the sign.
  const bool hasSign = m_rule == Side || m_rule == Height;
  // With a side of 10 that is dragged inwards, typing 3 or -3 gives 7. A typed change cannot
  // mirror a shape, because a result below zero is refused.
  const double made = present(measures) + (dragged < -kNothing && value > 0 ? -value : value);
  if (std::fabs(value) < kNothing || (value < 0 && !hasSign) || made < (canBeZero() ? 0 : kNothing))
    return Velt::InvalidInput;
  resize(measures, made);
  return Velt::Ok;
}

// --- shapes. The indices of lengths are those in the list of the shape

ShapeGrips gripsOfBox(double length, double width, double height, double topAt, double gripLength)
{
  enum { Length, Width, Height };
  const VxGePoint3d base = VxGePoint3d::kOrigin - kZ * (height / 2);
  const GripPull::Lengths along{{Length, length}}, across{{Width, width}};
  ShapeGrips grips{mover(0, base, kZ * height)};

  constexpr int kCorners[][2] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
  for (const auto& [right, back] : kCorners)
  {
    // These vectors span the whole length and width, so subtracting one from a corner gives the
    // neighbouring corner, where the pull starts. In a box of 10 by 4, the corner at (5, -2) has
    // pulls that start at (-5, -2) and (5, 2).
    const VxGeVector3d toSide = kX * (right * length), toBack = kY * (back * width);
    const VxGePoint3d corner = base + (toSide + toBack) * 0.5;
    std::vector<GripPull> pulls{{GripPull::Corner, corner - toSide, corner, along},
                                {GripPull::Corner, corner - toBack, corner, across}};
    if (back > 0)   // at the back corners, the width comes first
      std::swap(pulls[0], pulls[1]);
    // The mover is already in the list, so its size numbers the corners from 1 to 4. A grip added
    // before this loop would shift them.
    grips.push_back({int(grips.size()), corner, kX, kY, ShapeGrip::WithBase, false, pulls, {}});
  }
  const auto addSide = [&](int index, const VxGeVector3d& out, const VxGeVector3d& side,
                           const GripPull::Lengths& size) {
    const VxGeVector3d half = out * (size[0].second / 2);
    grips.push_back(
      arrow(index, base + half, out, side, ShapeGrip::WithBase, {GripPull::Side, base - half, base + half, size}));
  };
  addSide(7, -kX, kY, along);
  addSide(8, kX, kY, along);
  addSide(9, -kY, kX, across);
  addSide(10, kY, kX, across);
  addHeightGrips(grips, 5, 6, {{Height, height}}, kX * topAt, gripLength);
  return grips;
}

ShapeGrips gripsOfCylinder(double height, double xRadius, double yRadius, double topXRadius, bool hasTop,
                           double gripLength)
{
  enum { Height, XRadius, YRadius, TopXRadius };
  const auto areSame = [](double a, double b) { return std::fabs(a - b) <= VxGeContext::gTol.equalPoint(); };
  const VxGePoint3d base = VxGePoint3d::kOrigin - kZ * (height / 2), top = VxGePoint3d::kOrigin + kZ * (height / 2);
  // The first entry gives the line its length in addRadius, and the others follow in proportion.
  // If the three radii are 4, an arrow at the base changes them together. With 4 and 2 at the base
  // and 4 at the top, the X arrows change the X and top radii, and the Y arrows just the Y radius.
  GripPull::Lengths alongX{{XRadius, xRadius}}, alongY{{YRadius, yRadius}};
  if (areSame(xRadius, yRadius))   // a circular base stays circular
  {
    alongX.emplace_back(YRadius, yRadius);
    alongY.emplace_back(XRadius, xRadius);
  }
  if (areSame(xRadius, topXRadius))   // a cylinder stays a cylinder
  {
    alongX.emplace_back(TopXRadius, topXRadius);
    if (areSame(xRadius, yRadius))
      alongY.emplace_back(TopXRadius, topXRadius);
  }

  ShapeGrips grips{mover(0, base)};
  const auto addRadius = [&](int index, const VxGeVector3d& out, const VxGeVector3d& side,
                             const GripPull::Lengths& radii) {
    const VxGePoint3d point = base + out * radii[0].second;
    grips.push_back(arrow(index, point, out, side, ShapeGrip::WithBase, {GripPull::Radius, base, point, radii}));
  };
  addRadius(3, -kX, kY, alongX);
  addRadius(4, kX, kY, alongX);
  addRadius(5, -kY, kX, alongY);
  addRadius(6, kY, kX, alongY);
  addHeightGrips(grips, 1, 2, {{Height, height}}, {}, gripLength);
  if (!hasTop)
    return grips;
  // At an apex the line would have no length, hence no direction and no ratio. A provisional one
  // replaces it: with a grip size of 1, it starts 3 below the apex and runs 3 outwards.
  const bool isPointed = std::fabs(topXRadius) < kNothing;
  const double radius = isPointed ? kBesidePoint * gripLength : topXRadius;
  const VxGePoint3d centre = isPointed ? top - kZ * radius : top;
  grips.push_back(
    arrow(7, centre - kX * radius, -kX, kY, ShapeGrip::Always,
          {isPointed ? GripPull::NewTop : GripPull::Top, centre, centre - kX * radius, {{TopXRadius, radius}}}));
  return grips;
}

ShapeGrips gripsOfSphere(double radius)
{
  const VxGePoint3d& centre = VxGePoint3d::kOrigin;
  ShapeGrips grips{mover(1, centre)};
  // The mover of a sphere has index 1, so the arrows get 2 to 5.
  for (const VxGeVector3d& out : {kX, -kX, kY, -kY})
    grips.push_back(arrow(int(grips.size()) + 1, centre + out * radius, out, out.isParallelTo(kX) ? kY : kX,
                          ShapeGrip::WithBase, {GripPull::Scaled, centre, centre + out * radius, {{0, radius}}}));
  return grips;
}

ShapeGrips gripsOfTorus(double majorRadius, double minorRadius)
{
  enum { Major, Minor };
  const VxGePoint3d& centre = VxGePoint3d::kOrigin;
  const VxGePoint3d tube = centre - kX * std::fabs(majorRadius);
  ShapeGrips grips{mover(0, centre)};
  for (const VxGeVector3d& out : {-kX, kX, -kZ, kZ})
    grips.push_back(arrow(int(grips.size()), tube + out * minorRadius, out, out.isParallelTo(kX) ? kZ : kX,
                          ShapeGrip::WithAxis,
                          {GripPull::Scaled, tube, tube + out * minorRadius, {{Minor, minorRadius}}}));
  // The line has the absolute radius as its length, while the pull receives the signed one. A
  // major radius of -3 thus has the ratio -1, and a drag to 4 stores -4, so the sign survives.
  grips.push_back(
    arrow(5, tube, -kX, kZ, ShapeGrip::WithAxis, {GripPull::Scaled, centre, tube, {{Major, majorRadius}}}));
  return grips;
}

ShapeGrips gripsOfPyramid(double height, int sides, double radius, double topRadius, double gripLength)
{
  enum { Height, Radius, TopRadius };
  const VxGePoint3d base = VxGePoint3d::kOrigin - kZ * (height / 2), top = VxGePoint3d::kOrigin + kZ * (height / 2);
  const auto toCorner = [&](int which) {
    // The half step puts corners 0 and 1 on both sides of the X axis, so the first edge faces
    // along X. With four sides, the corners are at -45, 45, 135 and 225 degrees.
    const double angle = (2 * which - 1) * M_PI / sides;
    return kX * std::cos(angle) + kY * std::sin(angle);
  };
  ShapeGrips grips{mover(0, base)};
  for (int i = 0; i < sides; ++i)
  {
    const VxGePoint3d corner = base + toCorner(i) * radius;
    // toEdge is shorter than 1, about 0.707 for a square. The arrow's line measures the distance
    // to the edge, and the ratio converts it to the radius at the corners: a radius of 10 has a
    // line of 7.07, and pulling that to 14.14 gives 20.
    const VxGeVector3d toEdge = (toCorner(i) + toCorner(i + 1)) * 0.5, edge = toCorner(i + 1) - toCorner(i);
    const VxGePoint3d middle = base + toEdge * radius;
    // The corners share index 4 and the edges index 3, so an index does not identify a single grip
    // here.
    grips.push_back(
      {4, corner, kX, kY, ShapeGrip::WithBase, false, {{GripPull::Scaled, base, corner, {{Radius, radius}}}}, {}});
    grips.push_back(arrow(3, middle, toEdge.normal(), edge.normal(), ShapeGrip::WithBase,
                          {GripPull::Scaled, base, middle, {{Radius, radius}}}));
  }
  // The grip for the top radius is above the edge opposite to the first one.
  const VxGeVector3d toEdge = (toCorner(sides / 2) + toCorner(sides / 2 + 1)) * 0.5;
  const VxGeVector3d edge = toCorner(sides / 2 + 1) - toCorner(sides / 2);
  const bool isPointed = std::fabs(topRadius) < kNothing;
  // The division puts the mark 3 grip sizes from the axis for any number of sides. For a square
  // and a grip size of 1, toCorners is 4.24 and the line is 3 long.
  const double toCorners = isPointed ? kBesidePoint * gripLength / toEdge.length() : topRadius;
  const VxGePoint3d centre = isPointed ? top - kZ * (kBesidePoint * gripLength) : top;
  const VxGePoint3d point = centre + toEdge * toCorners;
  grips.push_back(arrow(5, point, toEdge.normal(), edge.normal(), ShapeGrip::WithBase,
                        {isPointed ? GripPull::NewTop : GripPull::Top, centre, point, {{TopRadius, toCorners}}}));
  addHeightGrips(grips, 1, 2, {{Height, height}}, {}, gripLength);
  return grips;
}

ShapeGrips gripsOfBody(const VxGePoint3d& base)
{
  return {mover(0, base)};
}
