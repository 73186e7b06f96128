/* A host written in C: calls every function once. Returns the line of the first wrong answer, or 0. */
#include <string.h>

#include "kro.h"

/* Leaves the calling function with the line number, so it fits only functions that return an
   integer. Lines count from 1, which keeps 0 free for success. */
#define EXPECT(condition) \
  if (!(condition)) return __LINE__

int runHost(void) {
  uint32_t numbers[4], info[6], written;
  char letter, text[60];
  EXPECT(KRO_Initialize() == KRO_SUCCESS);
  /* Initialising again must succeed as well. */
  EXPECT(KRO_Initialize() == KRO_SUCCESS);
  KRO_GetVersion(&numbers[0], &numbers[1], &numbers[2], &numbers[3], &letter);
  EXPECT(numbers[0] == 2 && numbers[1] == 1 && numbers[2] == 0 && numbers[3] == 9 && letter == 'r');
  KRO_GetErrorString(KRO_ERROR_BITSTREAM, text);
  EXPECT(strcmp(text, "RURUZOD ERROR in BitStream") == 0);

  const uint32_t frameBytes = (uint32_t)KRO_GetCompressedBufferSize(1274, 256, 120);
  const uint32_t pictureBytes =
      (uint32_t)KRO_GetUncompressedBufferSize(1274, DF_COMPONENT_UCHAR, DF_ORDER_CBYCRY, RASTER_MODE_FULL_WIDTH,
                                              DF_RES_FULL, DF_FIELDS_P_INTERLEAVED, 0, 0, 256, 120);
  /* With 0 row bytes the rows lie without padding, so 256 x 120 pixels of 2 bytes make 61440. */
  EXPECT(frameBytes == 8192 && pictureBytes == 256 * 120 * 2);

  _KRO_Encoder *encoder = NULL;
  _KRO_Decoder *decoder = NULL;
  EXPECT(KRO_CreateEncoder(1274, DF_COMPONENT_UCHAR, KRO_VOLUME_YCBCR_0, DF_ORDER_CBYCRY, RASTER_MODE_FULL_WIDTH,
                           DF_FIELDS_P_INTERLEAVED, 0, 0, 2, 256, 120, &encoder) == KRO_SUCCESS);
  EXPECT(KRO_CreateDecoder(1274, DF_COMPONENT_UCHAR, KRO_VOLUME_YCBCR_0, DF_ORDER_CBYCRY, RASTER_MODE_FULL_WIDTH,
                           DF_RES_FULL, DF_FIELDS_P_INTERLEAVED, 0, 0, 2, 256, 120, &decoder) == KRO_SUCCESS);
  /* Same settings as at creation but with 1 thread instead of 2, so an existing instance has to
     take a new thread count. */
  EXPECT(KRO_ConfigureEncoder(1274, DF_COMPONENT_UCHAR, KRO_VOLUME_YCBCR_0, DF_ORDER_CBYCRY, RASTER_MODE_FULL_WIDTH,
                              DF_FIELDS_P_INTERLEAVED, 0, 0, 1, 256, 120, encoder) == KRO_SUCCESS);
  EXPECT(KRO_ConfigureDecoder(1274, DF_COMPONENT_UCHAR, KRO_VOLUME_YCBCR_0, DF_ORDER_CBYCRY, RASTER_MODE_FULL_WIDTH,
                              DF_RES_FULL, DF_FIELDS_P_INTERLEAVED, 0, 0, 1, 256, 120, decoder) == KRO_SUCCESS);

  /* Single bytes will do as buffers: a size of 1 is below both the 8192 bytes of a frame and the
     61440 of a picture, so the calls have to refuse. */
  char picture, frame;
  EXPECT(KRO_EncodeFrame(encoder, &picture, &frame, 1, 1, &written) == KRO_ERROR_VALUE);
  EXPECT(KRO_DecodeFrame(decoder, &frame, &picture, 1, 1) == KRO_ERROR_VALUE);
  EXPECT(KRO_GetInfoFromCompressedFrame(&frame, 1, &info[0], &info[1], &info[2], &info[3], &info[4], &info[5]) ==
         KRO_ERROR_FRAME_TOO_SHORT);

  /* The instances go first, while the library is still initialised. */
  KRO_DeleteEncoder(encoder);
  KRO_DeleteDecoder(decoder);
  KRO_Finalize();
  return 0;
}
