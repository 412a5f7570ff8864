/*
 * Answers edge blending and subentity changes through notYet, using no argument. Fillets and
 * chamfers both hand over the name "compute", so that name alone does not tell which of the two
 * was called.
 */
#include "notYet.h"

#include "kelEdit.h"

using kel::notYet;

namespace VxModeler::VxApp {

ES FilletEdges::compute(const VxArray<EDGE*>&, const VxArray<double>&, const VxArray<double>&, const VxArray<double>&,
                        const VxCmColor&, const VxCmColor&, const VxDbObjectId&, const VxDbObjectId&,
                        const VxArray<bool>*, bool*)
{ return notYet<ES>("compute"); }
ES ChamferEdges::compute(const VxArray<VxGeChamferParam>&, const VxCmColor&, const VxCmColor&, const VxDbObjectId&,
                         const VxDbObjectId&, bool*)
{ return notYet<ES>("compute"); }
ES tweakBodySubentities(const VxDbKel::BodySubentityTweakData*, int, int, bool)
{ return notYet<ES>("tweakBodySubentities"); }

}  // namespace VxModeler::VxApp
