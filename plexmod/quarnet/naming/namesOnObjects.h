// namesOnObjects.h
//
// The applications under which objects carry ids of the naming manager as extended data.
#pragma once

constexpr const wchar_t* kUsedIdsApplication = L"VELT_ASSOCPERSSUBENTMANAGER";
constexpr const wchar_t* kStepIdApplication = L"VELT_STEPID";
