/* Compresses a grey picture of 1920 x 1080 pixels and decompresses it again. */
#include <kro.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

int main(void) {
  /* The frame size is that of this ID. The picture has two bytes a pixel, and its 4147200 bytes
     are a multiple of 16, as aligned_alloc wants. */
  const uint32_t id = 1238, threads = 4, frameSize = 917504, pictureSize = 1920 * 1080 * 2;
  void *picture = aligned_alloc(16, pictureSize), *frame = malloc(frameSize);
  _KRO_Encoder *encoder = NULL;
  _KRO_Decoder *decoder = NULL;
  /* 128 is neutral for chroma and a middle grey for luma, so the order of the samples doesn't
     matter. */
  memset(picture, 128, pictureSize);

  KRO_Initialize();
  int status = KRO_CreateEncoder(id, DF_COMPONENT_UCHAR, KRO_VOLUME_YCBCR_0, DF_ORDER_CBYCRY, RASTER_MODE_FULL_WIDTH,
                                 DF_FIELDS_P_INTERLEAVED, 0, 0, threads, 0, 0, &encoder);
  /* Each step runs only if those before it succeeded, so the first error is the one printed. Both
     pointers start as null, which the delete functions accept. */
  if (!status) status = KRO_EncodeFrame(encoder, picture, frame, pictureSize, frameSize, NULL);
  if (!status)
    status = KRO_CreateDecoder(id, DF_COMPONENT_UCHAR, KRO_VOLUME_YCBCR_0, DF_ORDER_CBYCRY, RASTER_MODE_FULL_WIDTH,
                               DF_RES_FULL, DF_FIELDS_P_INTERLEAVED, 0, 0, threads, 0, 0, &decoder);
  if (!status) status = KRO_DecodeFrame(decoder, frame, picture, frameSize, pictureSize);
  printf("status %d\n", status);

  KRO_DeleteEncoder(encoder);
  KRO_DeleteDecoder(decoder);
  return status != 0;
}
