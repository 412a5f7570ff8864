// dbUnits.h
//
// Lengths and angles as users read them. The units are those of the drawing's settings LUNITS and AUNITS, the precision
// is that of LUPREC and AUPREC. Unknown units count as decimal.
#pragma once

#include "vxString.h"

class VxDbDatabase;
struct VxDbGlobals;

namespace VxDbUnits {

enum Linear { kScientific = 1, kDecimal, kEngineering, kArchitectural, kFractional };
enum Angular { kDegrees, kDegreesMinutesSeconds, kGrads, kRadians, kSurveyors };

VxString length(double value, int units, int precision);
VxString angle(double radians, int units, int precision);

}   // namespace VxDbUnits

// While an object of this class exists, lengths and angles in texts have the units of a drawing, or those of the host
// if the drawing is null.
class VxDbUnitsInTexts
{
public:
  explicit VxDbUnitsInTexts(VxDbDatabase* drawing);
  ~VxDbUnitsInTexts();
  VxDbUnitsInTexts(const VxDbUnitsInTexts&) = delete;
  VxDbUnitsInTexts& operator=(const VxDbUnitsInTexts&) = delete;

private:
  VxDbGlobals* m_before = nullptr;
};
