// stepNames.h
//
// The steps of a history in the drawing's register of names: every step has a number, and the faces, edges and vertices of
// its body are known by that number for as long as the solid lives. A drawing without a register gives no numbers; then
// histories work all the same.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"
#include "vxArray.h"

#include <functional>

class BODY;
class VxDbAssocPersSubentManager;
class VxDbDatabase;

namespace StepNames {
UInt32 create(VxDbDatabase* drawing);   // 0 where no names are kept
void remove(VxDbDatabase* drawing, UInt32 step);
void restore(VxDbDatabase* drawing, UInt32 step);   // under its old number
// The parts of a body that was just built, before it is placed.
Velt::ErrorStatus nameBody(VxDbDatabase* drawing, UInt32 step, BODY* body);
// The same in a way of its own.
using GiveNames = std::function<void(VxDbAssocPersSubentManager& manager)>;
Velt::ErrorStatus nameBody(VxDbDatabase* drawing, UInt32 step, const GiveNames& giveNames);
// Every part gets a name from the step; those from before stay, for others may refer to it by them.
Velt::ErrorStatus completeNames(VxDbDatabase* drawing, UInt32 step, BODY* body);
// After the bodies of these steps were mirrored. False where no names are kept.
bool mirror(VxDbDatabase* drawing, const VxArray<UInt32>& steps);
}   // namespace StepNames
