#include <gtest/gtest.h>

#include "kro.h"
#include "reference/config.h"

namespace {

std::string describe(const model::Config &c, bool encoder) {
  std::ostringstream text;
  text << (encoder ? "encoder " : "decoder ") << c.id << " type " << c.componentType << " flag " << c.colorVolumeFlag
       << " order " << c.componentOrder << " mode " << c.rasterMode << " resolution " << c.resolution << " fields "
       << c.fieldOrder << " row bytes " << c.rowBytes << " gap " << c.interFieldGap << ", " << c.width << " x "
       << c.height;
  return text.str();
}

int configure(const model::Config &c, _KRO_Encoder *encoder) {
  return KRO_ConfigureEncoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.fieldOrder,
                              c.rowBytes, c.interFieldGap, 0, c.width, c.height, encoder);
}
int configure(const model::Config &c, _KRO_Decoder *decoder) {
  return KRO_ConfigureDecoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.resolution,
                              c.fieldOrder, c.rowBytes, c.interFieldGap, 0, c.width, c.height, decoder);
}
int sizeOf(const model::Config &c) {
  return KRO_GetUncompressedBufferSize(c.id, c.componentType, c.componentOrder, c.rasterMode, c.resolution,
                                       c.fieldOrder, c.rowBytes, c.interFieldGap, c.width, c.height);
}

}  // namespace
