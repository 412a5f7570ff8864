#include "stepNames.h"

UInt32 StepNames::create(VxDbDatabase*)
{
  return 0;
}
void StepNames::remove(VxDbDatabase*, UInt32)
{}
void StepNames::restore(VxDbDatabase*, UInt32)
{}
Velt::ErrorStatus StepNames::nameBody(VxDbDatabase*, UInt32, BODY*)
{
  return Velt::Ok;
}
Velt::ErrorStatus StepNames::completeNames(VxDbDatabase*, UInt32, BODY*)
{
  return Velt::Ok;
}
