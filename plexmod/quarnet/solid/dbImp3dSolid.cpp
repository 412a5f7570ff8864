#include "dbImp3dSolid.h"

#include "kelBase.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "rxVariables.h"

using Velt::ErrorStatus;

namespace {

VxRxVariable* solidCheck()
{
  static VxRxVariable* const variable = VxRxVariablesDictionary::get()->getVariable(L"SOLIDCHECK");
  return variable;
}

bool isClosedSolid(const BODY* body)
{
  return body && VxModeler::Topo::VxKelBody(body).isClosedSolid();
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
  constexpr int thorough = 70;
  return getSolidCheckValue() == 0 || VxModeler::Repair::checkEntity(body, thorough);
}

ErrorStatus VxDbImp3dSolid::setKELBody(BODY* body, bool)
{
  return internalSetBody(body, false);
}

// The first body of a solid may come from the history that it has.
ErrorStatus VxDbImp3dSolid::internalSetBody(BODY* body, bool keepHistory)
{
  if (!isClosedSolid(body))
    return Velt::InvalidInput;
  const bool hadBody = !isNull();
  assertWriteEnabled(hadBody, hadBody);
  if (hadBody && !keepHistory)
    stopRecordingAndPurgeHistory();
  setBody(KelOwner<BODY>(body));
  return Velt::Ok;
}

ErrorStatus VxDbImp3dSolid::installCreatedBody(BODY* body)
{
  const ErrorStatus status = body ? setKELBody(body) : Velt::KernelFailure;
  if (status)
    VxModeler::Base::deleteEntity(body);
  else
    setNamingCheckMark();
  return status;
}

ErrorStatus VxDbImp3dSolid::area(double& area)
{
  area = 0;
  const VxDbKelBodyLockGuard lock(*this);
  return lock.body() && !isClosedSolid(lock.body()) ? Velt::InvalidInput : VxDbImpModelerGeometry::area(area);
}
