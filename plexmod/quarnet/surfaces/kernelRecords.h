// kernelRecords.h
//
// The kernel knows no class of the module: options, profiles and trims reach it as its own plain records. Whoever hands
// one over turns it here.
#pragma once

#include "kelTypes.h"

#include <deque>

class VxDbBlendOptions;
class VxDbImpSweepOptions;
class VxDbLoftProfileData;
class VxDbSurfaceTrimInfo;
struct VxDbImpLoftOptions;

void toKernel(const VxDbImpSweepOptions& record, VxModeler::SweepParams& params);
void toKernel(const VxDbImpLoftOptions& record, VxModeler::LoftParams& params);
void toKernel(const VxDbBlendOptions& options, VxModeler::BlendParams& params);
// By the kernel entity that the profile has been given; InvalidInput without one.
Velt::ErrorStatus toKernel(const VxDbLoftProfileData& profile, VxModeler::LoftSection& section);
// Tools stay those of the trims. InvalidInput for a trim without one.
Velt::ErrorStatus toKernel(const VxArray<VxDbSurfaceTrimInfo>& trims, VxArray<VxModeler::TrimRecord>& records);

// Sections and guides of a loft, for as long as the kernel reads them.
class KernelSections
{
public:
  Velt::ErrorStatus take(const VxArray<VxDbLoftProfileData*>& profiles);
  const VxArray<VxModeler::LoftSection*>& pointers() const { return m_pointers; }

private:
  std::deque<VxModeler::LoftSection> m_sections;
  VxArray<VxModeler::LoftSection*> m_pointers;
};
