// Places bodies where the engine works on them best, runs an operation there, and takes the result back.
//
// Edits, booleans and cuts put a body into its own pose: its largest flat face lies in the xy plane, with its longest edge along x.
// Other operations only move it near the origin (nearOrigin.h). Both scale it to a suitable size (magnifier.h).
//
//   return runInOwnPose(body, faces, [&](const Workpiece& piece) {
//     return offsetFaces(piece.body, piece.parts, piece.length(distance));
//   });
#pragma once

#include "attempts.h"
#include "roundNumbers.h"

#include <TopTools_MapOfShape.hxx>
#include <gp_Trsf.hxx>

#include <cmath>
#include <functional>

namespace kel {

struct Workpiece
{
  TopoDS_Shape body;
  std::vector<TopoDS_Shape> parts;   // entities of the body and other bodies that the operation needs
  gp_Trsf transform;                 // from the place of the given body to that of this one
  // Returns the image of an entity of the bodies, or of a compound of entities.
  std::function<TopoDS_Shape(const TopoDS_Shape&)> image;
  RoundNumbers rounding;

  TopTools_MapOfShape images(const TopTools_MapOfShape& entities) const;

  // Convert the other arguments of the operation to the place and size of the workpiece.
  double length(double given) const { return rounding.of(given * std::abs(transform.ScaleFactor())); }
  gp_Vec path(const gp_Vec& given) const { return rounding.of(given.Transformed(transform).XYZ()); }
  gp_Ax1 axis(const gp_Ax1& given) const { return rounding.of(given.Transformed(transform)); }
  gp_Trsf motion(const gp_Trsf& given) const { return rounding.of(transform * given * transform.Inverted()); }
};

using Work = std::function<Outcome(const Workpiece&)>;

// Runs an edit on the body near the origin, and returns the result as if it had been done in place. With `alwaysAtOneSize`, bodies
// of any size are scaled to the same one, so that approximations are equally good for all.
Outcome runAtGoodSize(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts, const Work& edit,
                      bool alwaysAtOneSize = false);

// Runs an edit on a copy of the body in its own pose, at a size common to all bodies, and with rounded numbers (roundNumbers.h). So
// the result does not depend on where the body stands, whether it is mirrored, or in which unit it was drawn. If the edit meets
// spline, extruded or revolved faces, its result is searched for faces that cross; `mayCross` is false if the edit does this
// itself. The edges in `borders` connect the body with others: if the edit leaves them alone, they come back as the very objects
// that were given.
Outcome runInOwnPose(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts, const Work& edit,
                     bool mayCross = true, const std::vector<TopoDS_Shape>& borders = {});

// Runs an operation on several bodies likewise: a boolean, a cut or a trim. The other bodies are the `parts` of the workpiece. If
// the bodies can only meet in lines, circles and ellipses, the operation is first tried where they stand, which is as good and
// quicker. Faces that it does not reach come back as the very objects that were given. `check` judges the result after it was taken
// back.
Outcome runInCommonPose(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& others, const Work& work,
                        const Check& check = {});

}   // namespace kel
