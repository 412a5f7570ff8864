// Where modelling works on a body: not where it stands, but where the engine does it well. Edits, booleans and cuts lay
// the body as its own faces say (`OwnPose`); other work only brings it near the origin (nearOrigin.h). Both
// choose a size that suits (magnifier.h).
//
//   return inOwnPose(body, faces, [&](const Workpiece& piece) {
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
  std::vector<TopoDS_Shape> parts;                          // the entities and other bodies that the edit is about
  gp_Trsf there;                                            // from where the body stands
  std::function<TopoDS_Shape(const TopoDS_Shape&)> image;   // of any entity of the bodies, or of what holds several
  RoundNumbers rounding;

  TopTools_MapOfShape images(const TopTools_MapOfShape& entities) const;

  // What the edit is given besides, as it is there.
  double length(double given) const { return rounding.of(given * std::abs(there.ScaleFactor())); }
  gp_Vec path(const gp_Vec& given) const { return rounding.of(given.Transformed(there).XYZ()); }
  gp_Ax1 axis(const gp_Ax1& given) const { return rounding.of(given.Transformed(there)); }
  gp_Trsf motion(const gp_Trsf& given) const { return rounding.of(there * given * there.Inverted()); }
};

using Work = std::function<Outcome(const Workpiece&)>;

// The result as if the edit had worked on the body itself. Where only an approximation can be made, one that is as good in any
// size is made at one size.
Outcome onWorkpiece(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts, const Work& edit,
                    bool alwaysAtOneSize = false);

// The same on a body that lies as its own faces say, has the size that all have in common, and round numbers; see `OwnPose`
// and roundNumbers.h. So an edit comes out alike wherever the body stands, also in a mirror and in any unit. Among faces of
// free form all of the result is searched for faces that cross, unless the edit does so itself. The edit works on a copy. Of what
// it leaves alone, `borders` come back as the very edges that were given: those by which a body hangs together with others.
Outcome inOwnPose(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& parts, const Work& edit,
                  bool mayCross = true, const std::vector<TopoDS_Shape>& borders = {});

// The same for work on a body together with others, which are its `parts` there: booleans, cuts, trims. Bodies of planes and
// cylinders, or of many balls, that can only meet in lines, circles and ellipses are worked on where they stand first. That is as
// good, and quicker. Faces that the work does not reach stay the very same (`Untouched`). `check` judges the result in its own size.
Outcome whereTheyMeet(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& others, const Work& work,
                      const Check& check = {});

}   // namespace kel
