#include "Common/resampler/CResampler.h"

int CResampler::SetResamplerParameters(const ICodecResampleData_t *data) {
  if (data->filterSet < DF_FILTER_1440_1920 || data->filterSet > DF_FILTER_320_1280) return 3;
  info = *data;
  parametersSet = true;
  return 0;
}
