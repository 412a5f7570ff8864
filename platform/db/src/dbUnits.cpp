/*
 * Writes lengths and angles as text in the unit formats of a drawing, and supplies the same
 * formats to the unit text hook. The public functions clamp the precision to 0 to 8, deal with
 * signs and values that are not finite, and leave the layout to the helpers above them. The hook
 * has no drawing to ask, so it reads `followed`, which a VxDbUnitsInTexts object sets for its
 * lifetime and then puts back; such objects must therefore end in the reverse order of their
 * creation.
 */
#include "dbUnits.h"

#include "dbDatabase.h"
#include "dbServices.h"
#include "vxUnitTexts.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

constexpr double kFullTurn = 2 * 3.14159265358979323846, kDegreesInTurn = 360;
constexpr int kInchesInFoot = 12, kMostPlaces = 8;

// A whole number and a fraction in lowest terms, whichever there are.
VxString withFraction(long long parts, long long denominator)
{
  const long long whole = parts / denominator;
  long long numerator = parts % denominator;
  if (!numerator)
    return VxString::format(L"%d", whole);
  // The denominator is a power of two and the numerator is smaller and not zero, so halving both
  // ends in lowest terms. 20 parts of 1/8 give whole 2 and 4/8, which is written as 2 1/2.
  for (; numerator % 2 == 0; numerator /= 2)
    denominator /= 2;
  return whole ? VxString::format(L"%d %d/%d", whole, numerator, denominator)
               : VxString::format(L"%d/%d", numerator, denominator);
}

VxString withFeet(long long feet, const VxString& inches)
{
  return feet ? VxString::format(L"%d'-%s\"", feet, inches) : VxString::format(L"%s\"", inches);
}

VxString positiveLength(double value, int units, int places)
{
  // Greater lengths are written as decimals, because the number of fractions might overflow.
  constexpr double kMostInches = 1e12;
  // The negated comparison also catches NaN, which would pass a plain `>=` test. Units numbered
  // below kDecimal stay as they are.
  if (!(value < kMostInches))
    units = std::min<int>(units, VxDbUnits::kDecimal);
  // For fractions the precision is a power of two: 3 places mean eighths.
  const long long denominator = 1LL << places;
  switch (units)
  {
  case VxDbUnits::kScientific: return VxString::format(L"%.*E", places, value);
  case VxDbUnits::kEngineering: {
    const double step = std::pow(10, -places), rounded = std::round(value / step) * step;
    // Half a step is added because the rounded value may lie a hair below a multiple of 12, and
    // truncation would then lose a foot. With one place, 11.96 rounds to 12.0 and gives 1'-0.0".
    // The max() below removes the tiny negative rest that this can leave.
    const auto feet = static_cast<long long>((rounded + step / 2) / kInchesInFoot);
    return withFeet(feet, VxString::format(L"%.*f", places, std::max(rounded - double(feet * kInchesInFoot), 0.0)));
  }
  case VxDbUnits::kArchitectural: {
    // Rounding to parts comes before the split into feet, so that it can carry: 11.99 in quarters
    // is 48 parts, exactly one foot, and is written as 1'-0" rather than 12".
    const long long parts = std::llround(value * double(denominator)), inFoot = kInchesInFoot * denominator;
    return withFeet(parts / inFoot, withFraction(parts % inFoot, denominator));
  }
  case VxDbUnits::kFractional: return withFraction(std::llround(value * double(denominator)), denominator);
  default: return VxString::format(L"%.*f", places, value);
  }
}

// Formats an angle such as 45d30'15". The precision decides whether minutes, seconds and decimals of seconds are
// written.
VxString minutesAndSeconds(double degrees, int precision)
{
  constexpr int kInMinute = 60, kWithMinutes = 1, kWithSeconds = 3, kWithDecimals = 5;
  const int places = std::max(precision - kWithDecimals + 1, 0);
  // The step is in seconds of arc: 3600 for whole degrees, 60 for minutes, 1 for seconds, and less
  // from precision 5 on, which has one decimal.
  const double step = precision < kWithMinutes   ? kInMinute * kInMinute
                      : precision < kWithSeconds ? kInMinute
                                                 : std::pow(10, -places);
  // The angle is rounded as one number of seconds before it is split, so no part can reach 60:
  // 29.9999 degrees at precision 3 become 108000 seconds, or 30d0'0".
  const double seconds = std::round(std::abs(degrees) * kInMinute * kInMinute / step) * step;
  const auto minutes = static_cast<long long>((seconds + step / 4) / kInMinute);
  // An angle that rounds to zero loses its minus sign.
  VxString text = VxString::format(L"%s%dd", degrees < 0 && seconds > 0 ? L"-" : L"", minutes / kInMinute);
  if (precision >= kWithMinutes)
    text.append(VxString::format(L"%d'", minutes % kInMinute));
  if (precision >= kWithSeconds)
    text.append(VxString::format(L"%.*f\"", places, std::max(seconds - double(minutes * kInMinute), 0.0)));
  return text;
}

// Formats a surveyor's bearing: the angle from north or south towards east or west.
VxString bearing(double degrees, int precision)
{
  constexpr double kQuarter = kDegreesInTurn / 4;
  // Brings an angle of either sign into one turn: -30 becomes 330.
  const double turned = degrees - std::floor(degrees / kDegreesInTurn) * kDegreesInTurn;
  // Folds the lower half onto the upper one, which leaves the side to `fromEast` and the pole to
  // `turned`. For 210 degrees `fromEast` is 150 and `fromPole` is 60, so the bearing runs from S
  // by 60d to W.
  const double fromEast = std::abs(turned > 2 * kQuarter ? kDegreesInTurn - turned : turned);   // 0 to 180
  const double fromPole = std::abs(kQuarter - fromEast);
  const wchar_t* const pole = turned <= 2 * kQuarter ? L"N" : L"S";
  const wchar_t* const side = fromEast < kQuarter ? L"E" : L"W";
  const VxString between = minutesAndSeconds(fromPole, precision);
  // Texts are compared instead of numbers, so that the short forms follow the rounding: at
  // precision 0, 89.8 degrees is 0d from north and is written as N alone.
  if (between == minutesAndSeconds(0, precision))
    return pole;
  return between == minutesAndSeconds(kQuarter, precision) ? VxString(side)
                                                           : VxString::format(L"%s %s %s", pole, between, side);
}

VxDbGlobals* followed = nullptr;   // the drawing or host whose units are used in texts at present

template<bool isAngle>
VxString inTexts(double value)
{
  // Outside all VxDbUnitsInTexts scopes the units of the host are followed for this one call. The
  // object goes away after the result has been made, which sets `followed` back to null.
  std::optional<VxDbUnitsInTexts> ofHost;
  if (!followed)
    ofHost.emplace(nullptr);
  return isAngle ? VxDbUnits::angle(value, followed->angularUnits, followed->angularPrecision)
                 : VxDbUnits::length(value, followed->linearUnits, followed->linearPrecision);
}

// The hook is installed as a side effect of initialising this constant; the comma expression
// merely provides a value for it.
[[maybe_unused]] const bool kTexts = (vxSetUnitTexts(inTexts<false>, inTexts<true>), true);

}   // namespace

VxString VxDbUnits::length(double value, int units, int precision)
{
  const int places = std::clamp(precision, 0, kMostPlaces);
  if (!(value < 0))
    return positiveLength(value, units, places);
  const VxString text = positiveLength(-value, units, places);
  // A negative value that rounds to zero is written without a sign: -0.001 with two decimal places
  // gives 0.00, not -0.00.
  return text == positiveLength(0, units, places) ? text : VxString::format(L"-%s", text);
}

VxString VxDbUnits::angle(double radians, int units, int precision)
{
  constexpr double kDegreesInGrad = 0.9;
  const int places = std::clamp(precision, 0, kMostPlaces);
  const double degrees = radians / kFullTurn * kDegreesInTurn;
  // Minutes and bearings convert to whole numbers, which is undefined for infinity and NaN, so
  // these are written as plain degrees.
  if (!std::isfinite(radians))
    units = kDegrees;
  switch (units)
  {
  case kDegreesMinutesSeconds: return minutesAndSeconds(degrees, places);
  case kGrads: return VxString::format(L"%.*fg", places, degrees / kDegreesInGrad);
  case kRadians: return VxString::format(L"%.*fr", places, radians);
  case kSurveyors: return bearing(degrees, places);
  default: return VxString::format(L"%.*f", places, degrees);
  }
}

VxDbUnitsInTexts::VxDbUnitsInTexts(VxDbDatabase* drawing) : m_before(followed)
{
  followed = drawing ? drawing->globals() : hostServicesGlobals();
  // The units are copied when the scope begins. Globals without a database keep the units they
  // already hold.
  const VxDbDatabase* const units = followed->database;
  if (!units)
    return;
  followed->linearUnits = units->lunits();
  followed->linearPrecision = units->luprec();
  followed->angularUnits = units->aunits();
  followed->angularPrecision = units->auprec();
}

VxDbUnitsInTexts::~VxDbUnitsInTexts()
{
  followed = m_before;
}
