// The classes of jobs that the engine can make.
#pragma once

#include <memory>

#include "access/job_kinds.h"

class CTAOriginJob;

namespace vyr::ulmex {

// Null for a kind that has no class here.
std::shared_ptr<CTAOriginJob> makeJob(JobKind kind);

}  // namespace vyr::ulmex
