#include "kro/decoder/KRODecoder.h"

#include "kro/status.h"

int KRODecoder::set_io_types(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op) {
  return setup(comp, uncomp, op, 1, requestedRowBytes, requestedInterFieldGap);
}

bool KRODecoder::configure_existing_resources() { return true; }
void KRODecoder::set_num_resources(unsigned long) {}
bool KRODecoder::configure_invalid_resources() { return true; }

int KRODecoder::decode_frame(const void *, void *, unsigned, unsigned) { return KRO_ERROR_OPERATION; }
