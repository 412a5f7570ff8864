// actionParamNames.h
//
// Names of the parameters and values of the module's actions. They are stored in drawings and compared exactly.
#pragma once

namespace ActionParam {

// Surfaces made from profiles. The names are those of paths, unless marked as values.
inline constexpr wchar_t kExtrudeProfile[] = L"ExtrudeProfile";
inline constexpr wchar_t kExtrusionHeight[] = L"ExtrusionHeight";           // value
inline constexpr wchar_t kExtrusionTaperAngle[] = L"ExtrusionTaperAngle";   // value
inline constexpr wchar_t kRevolveProfile[] = L"RevolveProfile";
inline constexpr wchar_t kRevolvePath[] = L"RevolvePath";
inline constexpr wchar_t kRevolveAngle[] = L"RevolveAngle";   // value
inline constexpr wchar_t kSweepProfile[] = L"SweepProfile";
inline constexpr wchar_t kSweepPath[] = L"SweepPath";
inline constexpr wchar_t kRotationAngle[] = L"RotationAngle";   // value: rotation of the profile before the sweep
inline constexpr wchar_t kScaleFactor[] = L"ScaleFactor";       // value
inline constexpr wchar_t kTwistAngle[] = L"TwistAngle";         // value

// Lofts, networks, blends and patches. A section may be a point. Continuity and bulge are values, one of each for every profile
// that the surface joins.
inline constexpr wchar_t kCrossSection[] = L"CrossSection";
inline constexpr wchar_t kGuideCurve[] = L"GuideCurve";
inline constexpr wchar_t kPathCurve[] = L"PathCurve";   // exists even if the loft has no path
inline constexpr wchar_t kContinuity[] = L"Continuity";
inline constexpr wchar_t kBulge[] = L"Bulge";
inline constexpr wchar_t kBlendStartProfile[] = L"BlendStartProfile";
inline constexpr wchar_t kBlendEndProfile[] = L"BlendEndProfile";
inline constexpr wchar_t kPatchProfile[] = L"PatchProfile";
inline constexpr wchar_t kPatchConstraint[] = L"PatchConstraint";

// Edits
inline constexpr wchar_t kFilletRadius[] = L"FilletRadius";   // value
// Two values: the distance on the base face, then the other one.
inline constexpr wchar_t kChamferDistance[] = L"ChamferDistance";
inline constexpr wchar_t kFilletChamferEdge[] = L"FilletChamferEdge";
inline constexpr wchar_t kInputFace1[] = L"InputFace1";           // face
inline constexpr wchar_t kInputFace2[] = L"InputFace2";           // face
inline constexpr wchar_t kOffsetBody[] = L"OffsetBody";           // body
inline constexpr wchar_t kOffsetDistance[] = L"OffsetDistance";   // value
inline constexpr wchar_t kExtendEdges[] = L"ExtendEdges";
inline constexpr wchar_t kExtendDistance[] = L"ExtendDistance";   // value
inline constexpr wchar_t kTrimmingPath[] = L"TrimmingPath";
inline constexpr wchar_t kTrimmingFace[] = L"TrimmingFace";             // body
inline constexpr wchar_t kSourceCoordSystem[] = L"SourceCoordSystem";   // coordinate system
inline constexpr wchar_t kTargetCoordSystem[] = L"TargetCoordSystem";   // coordinate system

}   // namespace ActionParam
