/*
 * Looks the host variable up once, at first use, and keeps the pointer for later calls. While its
 * value is 0, `passesSolidCheck` succeeds without asking the kernel.
 */
#include "solidCheck.h"

#include "kelSolid.h"
#include "rxVariables.h"

using Velt::ErrorStatus;

namespace {

VxRxVariable* solidCheck()
{
  static VxRxVariable* const variable = VxRxVariablesDictionary::get()->getVariable(L"SOLIDCHECK");
  return variable;
}

}   // namespace

Int16 getSolidCheckValue()
{
  return VxRxVariablesDictionary::getInt16(solidCheck(), 1);
}
ErrorStatus setSolidCheckValue(Int16 value)
{
  return VxRxVariablesDictionary::setInt16(solidCheck(), value);
}

bool passesSolidCheck(const BODY* body)
{
  constexpr int kThorough = 70;
  return getSolidCheckValue() == 0 || VxModeler::Repair::checkEntity(body, kThorough);
}
