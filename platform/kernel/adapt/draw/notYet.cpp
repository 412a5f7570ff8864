/*
 * Answers the flat drawing operations by passing their names to notYet and returning its result,
 * without using any argument. The signatures are the same as those in flatten.cpp, so a program
 * can link only one of the two files.
 */
#include "notYet.h"

#include "kelDraw.h"

using kel::notYet;

namespace VxModeler::VxApp {

ES flattenAHL(VxDbDatabase*, const VxArray<const BODY*>&, const VxArray<int>&, const VxArray<VxGeMatrix3d>&,
              const VxGeVector3d&, bool, bool, const VxGePlane&, bool, bool, VxArray<VxDbEntity*>&, bool,
              VxArray<VxDbEntity*>&, std::map<VxDbEntity*, int>*)
{ return notYet<ES>("flattenAHL"); }
ES tangentialEdgesAHL(VxDbDatabase*, const VxArray<BODY*>&, const VxGeVector3d&, bool, bool, const VxGePlane&,
                      VxArray<VxDbEntity*>&)
{ return notYet<ES>("tangentialEdgesAHL"); }
ES solprofAHL(VxDbDatabase*, const VxArray<BODY*>&, const VxGeVector3d&, bool, bool, bool, bool, const VxGePlane&,
              const VxDbObjectId&, const VxDbObjectId&, VxArray<VxDbObjectId>&, VxArray<VxDbObjectId>&)
{ return notYet<ES>("solprofAHL"); }

}  // namespace VxModeler::VxApp
