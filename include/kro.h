/*
 * kro compresses and decompresses single video frames.
 *
 * A host calls KRO_Initialize once, creates an encoder or a decoder for one compression ID and one layout of
 * uncompressed frames, passes frames through it, and deletes it:
 *
 *   _KRO_Encoder *encoder = NULL;
 *   uint32_t written;
 *   KRO_Initialize();
 *   int status = KRO_CreateEncoder(1238, DF_COMPONENT_UCHAR, KRO_VOLUME_YCBCR_0, DF_ORDER_CBYCRY,
 *                                  RASTER_MODE_FULL_WIDTH, DF_FIELDS_P_INTERLEAVED, 0, 0, 4, 0, 0, &encoder);
 *   if (status == KRO_SUCCESS)
 *     status = KRO_EncodeFrame(encoder, picture, frame, pictureBytes, frameBytes, &written);
 *   KRO_DeleteEncoder(encoder);
 *
 * Buffers belong to the caller; the library keeps no pointer to them after a call. Any number of instances may be used
 * at the same time, each by one thread at a time. An instance with threads doesn't survive fork.
 *
 * Compression IDs
 *
 *   ID     picture       scan          coding   bits     frame bytes
 *   1235   1920 x 1080   progressive   4:2:2    10        917504
 *   1237   1920 x 1080   progressive   4:2:2     8        606208
 *   1238   1920 x 1080   progressive   4:2:2     8        917504
 *   1241   1920 x 1080   interlaced    4:2:2    10        917504
 *   1242   1920 x 1080   interlaced    4:2:2     8        606208
 *   1243   1920 x 1080   interlaced    4:2:2     8        917504
 *   1244   1920 x 1080   interlaced    4:2:2     8        606208   codes 1440 columns
 *   1250   1280 x 720    progressive   4:2:2    10        458752
 *   1251   1280 x 720    progressive   4:2:2     8        458752
 *   1252   1280 x 720    progressive   4:2:2     8        303104
 *   1253   1920 x 1080   progressive   4:2:2     8        188416
 *   1256   1920 x 1080   progressive   4:4:4    10       1835008
 *   1258   1280 x 720    progressive   4:2:2     8        212992   codes 960 columns
 *   1259   1920 x 1080   progressive   4:2:2     8        417792   codes 1440 columns
 *   1260   1920 x 1080   interlaced    4:2:2     8        417792   codes 1440 columns
 *   1270   any size      progressive   4:4:4    10, 12   1835008   at 1920 x 1080, others in proportion
 *   1271   any size      progressive   4:2:2    10, 12    917504   likewise
 *   1272   any size      progressive   4:2:2     8        917504   likewise
 *   1273   any size      progressive   4:2:2     8        606208   likewise
 *   1274   any size      progressive   4:2:2     8        188416   likewise
 *
 * Any size means 256 x 120 to 65535 x 65535, for 4:2:2 coding with an even width. 12 bits are coded when the component
 * type is DF_COMPONENT_USHORT_2_14 or DF_COMPONENT_USHORT_12_4.
 *
 * Layouts that go with them
 *
 *   IDs               orders                        colour volumes        component types
 *   4:2:2, fixed      YCBYCR, CBYCRY                YCBCR_0, _4           UCHAR, 10_6, 2_14, 10BIT_2_8, V210
 *                     ARGB, BGRA, RGBA, ABGR        RGB_1                 UCHAR, 10_6, 2_14
 *   1256              RGB, BGR and the four above   RGB_1                 UCHAR, 10_6, 2_14, SHORT
 *     decoders also   YCBYCR, CBYCRY                YCBCR_0, _4           UCHAR, 10_6, 2_14, 10BIT_2_8, V210
 *   1270              RGB, BGR and the four above   RGB_1, _3             UCHAR, 10_6, 2_14, 12_4
 *                     YCBCR444                      all but YCBCR_5       likewise
 *                     YCBCR444_ALT                  RGB_1, _3, YCBCR_5    likewise
 *   1271 to 1274      YCBYCR, CBYCRY                YCBCR_0, _2, _4       UCHAR, 10_6, 2_14, V210; 1271 also 12_4
 *                     YCBYCR_ALT, CBYCRY_ALT        YCBCR_5               likewise
 *
 * An uncompressed buffer has the picture's pixels and lines, each divided by the resolution and rounded down, the
 * pixels of 4:2:2 coding to an even number: 1002 x 121 at half resolution is 500 x 60. One field at full resolution has
 * half the lines. A line has 2 samples a pixel in 4:2:2 orders, else one for each component; V210 fills its last group
 * of 6 pixels. Bytes between lines and in the gap are never written, but widened V210 lines are filled up to their row
 * bytes with zeros. Only a decoder's output must be aligned.
 *
 * V210 goes with the two CBYCRY orders only. Decoders write half and quarter resolution as UCHAR only.
 *
 * For work over many generations use the coded colours at the coded depth, unsigned: 10_6, V210 or 10BIT_2_8 in a 4:2:2
 * order with the 10-bit 4:2:2 IDs, for example. Three rasters shift the picture a little each time, because of how they
 * round: UCHAR with the 10-bit IDs, 2_14 with 4:4:4 coding, and 10_6 in an RGB order with 4:2:2 coding.
 *
 * Decoders limit samples to 1..254 at 8 bits, 4..1016 at 10 and 16..4064 at 12. Any code can appear, though,
 *   - with colour volume YCBCR_5 and what counts as it: a value of no volume with a 4:2:2 order, and every value with
 *     order YCBCR444_ALT;
 *   - in rows that are widened from the coded width at half or quarter resolution, whatever the volume.
 */
#ifndef KRO_H
#define KRO_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Values of the parameters ------------------------------------------------------------------------------------ */

/* Sample format of the uncompressed buffer. Words are little-endian. */
typedef enum DF_ComponentType_t {
  DF_COMPONENT_UCHAR = 1,            /* 8 bits */
  DF_COMPONENT_UCHAR_10BITIN = 2,    /* not accepted */
  DF_COMPONENT_USHORT_10_6 = 4,      /* 10 bits at the top of a 16-bit word */
  DF_COMPONENT_USHORT_2_14 = 8,      /* signed 16-bit fixed point: black 0, white 16384, neutral chroma 0 */
  DF_COMPONENT_SHORT = 16,           /* 16 bits */
  DF_COMPONENT_FLOAT = 32,           /* not accepted */
  DF_COMPONENT_10BIT_2_8 = 64,       /* 10 bits in two planes: the lower 2 bits, 4 samples a byte, then the upper 8 */
  DF_COMPONENT_V210 = 1024,          /* 3 samples of 10 bits in a 32-bit word: 6 pixels in 16 bytes */
  DF_COMPONENT_USHORT_12_4 = 0x20000 /* 12 bits at the top of a 16-bit word */
} DF_ComponentType_t;

/* Order of the components in memory. The _ALT orders are laid out like those without it and go with colour volume
 * KRO_VOLUME_YCBCR_5. */
typedef enum DF_ColorComponentOrder_t {
  DF_ORDER_YCBYCR = 1, /* 4:2:2, two pixels: Y Cb Y Cr */
  DF_ORDER_CBYCRY = 2, /* 4:2:2, two pixels: Cb Y Cr Y */
  DF_ORDER_ARGB = 4,   /* A is alpha: ignored by encoders, opaque from decoders */
  DF_ORDER_BGRA = 8,
  DF_ORDER_RGB = 64,
  DF_ORDER_BGR = 128,
  DF_ORDER_RGBA = 2048,
  DF_ORDER_ABGR = 4096,
  DF_ORDER_YCBCR444 = 8192, /* 4:4:4: Y Cb Cr */
  DF_ORDER_YCBCR444_ALT = 16384,
  DF_ORDER_YCBYCR_ALT = 32768,
  DF_ORDER_CBYCRY_ALT = 65536
} DF_ColorComponentOrder_t;

/* Colour volume of the samples. It is recorded in every frame, where KRO_GetInfoFromCompressedFrame finds it. It also
 * bears on whether decoders write the lowest and highest codes, which serial links reserve: see the top of this file.
 * Values that stand for no volume are accepted wherever the order is, but for encoders of 1256.
 * Order YCBCR444 with RGB_1 or RGB_3 is recorded as YCBCR_4, YCBCR444_ALT always as YCBCR_5. */
typedef enum KRO_ColorVolumeFlag_t {
  KRO_VOLUME_YCBCR_0 = 1,
  KRO_VOLUME_RGB_1 = 2,
  KRO_VOLUME_YCBCR_2 = 4,
  KRO_VOLUME_RGB_3 = 8,
  KRO_VOLUME_YCBCR_4 = 16,
  KRO_VOLUME_YCBCR_5 = 32
} KRO_ColorVolumeFlag_t;

/* Colour space of a raster. It follows from the component order, so no function takes it. */
typedef enum DF_ColorSpace_t {
  DF_CS_SINGLE = 1,
  DF_CS_RGB = 2,
  DF_CS_YCBCR_601 = 4,
  DF_CS_YCBCR_709 = 8
} DF_ColorSpace_t;

/* Width of the uncompressed buffer for the IDs that code fewer columns than the picture has. */
typedef enum KRO_RasterMode_t {
  RASTER_MODE_FULL_WIDTH = 1, /* the picture's width; lines are resampled. Every value but 4 counts as this one. */
  RASTER_MODE_CODED_WIDTH = 4 /* the coded width */
} KRO_RasterMode_t;

/* Size at which a decoder writes the picture. */
typedef enum DF_Resolution_t {
  DF_RES_FULL = 1,
  DF_RES_HALF = 2,   /* half the width and height */
  DF_RES_QUARTER = 4 /* a quarter of both */
} DF_Resolution_t;

/* Arrangement of the fields in the uncompressed buffer. Those with I go with interlaced IDs, those with P with the
 * others. */
typedef enum DF_BufferFieldOrder_t {
  DF_FIELDS_I_INTERLEAVED = 1,        /* full resolution: the lines of both fields in turn */
  DF_FIELDS_I_INTERLEAVED_2 = 2,      /* not accepted */
  DF_FIELDS_I_STACKED = 4,            /* full resolution: first field, gap, second field */
  DF_FIELDS_I_STACKED_F2_FIRST = 8,   /* not accepted */
  DF_FIELDS_I_FIELD1_ONLY = 16,       /* decoders, any resolution: the first field alone */
  DF_FIELDS_I_FIELD2_ONLY = 32,       /* decoders, any resolution: the second field alone */
  DF_FIELDS_P_INTERLEAVED = 64,       /* full resolution: the whole frame */
  DF_FIELDS_P_STACKED = 128,          /* not accepted */
  DF_FIELDS_P_STACKED_F2_FIRST = 256, /* not accepted */
  DF_FIELDS_P_FIELD1_ONLY = 512,      /* decoders, half and quarter resolution: the frame, from its lines 0, 2, ... */
  DF_FIELDS_P_FIELD2_ONLY = 1024      /* likewise, from its lines 1, 3, ... */
} DF_BufferFieldOrder_t;

/* What KRO_GetInfoFromCompressedFrame says of the scan. */
typedef enum KRO_Scan_t { KRO_SCAN_INTERLACED = 1, KRO_SCAN_PROGRESSIVE = 2 } KRO_Scan_t;

/* What the functions return. Each function names the codes that it has; KRO_GetErrorString has their texts. */
typedef enum KRO_Status_t {
  KRO_SUCCESS = 0,
  KRO_ERROR_JOBS = -1,               /* the worker threads could not do their work */
  KRO_ERROR_BITSTREAM = -3,          /* the frame's header doesn't fit the configuration, or is damaged */
  KRO_ERROR_PICTURE_KIND = -4,       /* the frame's header names no known kind of picture */
  KRO_ERROR_CODES = -5,              /* the frame's data are damaged */
  KRO_ERROR_MEMORY = -7,             /* memory has run out */
  KRO_ERROR_NOT_INITIALIZED = -8,    /* the frame has another compression ID than the decoder */
  KRO_ERROR_EXCEPTION = -15,         /* an unexpected failure in a worker thread */
  KRO_ERROR_OVERFLOW = -17,          /* the picture does not fit into the frame's bytes */
  KRO_ERROR_OUTPUT_ALIGNMENT = -20,  /* the picture's address is not a multiple of 16 */
  KRO_ERROR_ENCODER_ROW_BYTES = -22, /* the row bytes are not a multiple of 16 */
  KRO_ERROR_DECODER_ROW_BYTES = -23, /* likewise */
  KRO_ERROR_SETUP = -32,             /* the gap is not a multiple of 16, or the combination is not offered */
  KRO_ERROR_BIT_COST = -33,          /* as KRO_ERROR_OVERFLOW */
  KRO_ERROR_UNEXPECTED = -1000,      /* an unexpected failure, such as memory that has run out */
  KRO_ERROR_COMPRESSION_ID = -1001,  /* not in the table above */
  KRO_ERROR_COMBINATION = -1002,     /* the colour volume or the fields don't go with the other parameters */
  KRO_ERROR_FRAME_TOO_SHORT = -1003,
  KRO_ERROR_STATE = -1004, /* KRO_Initialize is missing, or the instance's last configuration failed */
  KRO_ERROR_VALUE = -1005  /* a null pointer, a buffer that is too small, or parameters that no buffer can have */
} KRO_Status_t;

/* ---- Library ----------------------------------------------------------------------------------------------------- */

/* To be called once before any instance is created and before a second thread uses the library; more calls do nothing.
 * Returns KRO_SUCCESS, or KRO_ERROR_UNEXPECTED when the processor lacks SSE4.1. */
int KRO_Initialize(void);

/* Does nothing: the library holds nothing that must be given back. */
void KRO_Finalize(void);

/* Writes the version's four numbers and a letter for the kind of build. Null pointers are skipped. */
void KRO_GetVersion(uint32_t *major, uint32_t *minor, uint32_t *patch, uint32_t *build, char *kind);

/* Writes the text of a status, with its end at most 60 characters, into the caller's buffer. */
void KRO_GetErrorString(int errorCode, char *message);

/* ---- Sizes and headers. These functions need neither KRO_Initialize nor an instance. ----------------------------- */

/* Returns the bytes of a compressed frame, or 0 for an unknown ID or 2^31 bytes and more. `width` and `height` count
 * only for the IDs of any size. */
int KRO_GetCompressedBufferSize(uint32_t compressionID, uint32_t width, uint32_t height);

/* Returns the bytes of an uncompressed buffer, the gap included, or 0 when no configuration can have it: the layout
 * does not go with the ID, rows are shorter than their pixels, or it has 2^31 bytes or more. The parameters are those
 * of KRO_CreateDecoder; encoders have DF_RES_FULL. */
int KRO_GetUncompressedBufferSize(uint32_t compressionID, uint32_t componentType, uint32_t componentOrder,
                                  uint32_t rasterMode, uint32_t resolution, uint32_t bufferFieldOrder,
                                  uint32_t rowBytes, uint32_t interFieldGap, uint32_t width, uint32_t height);

/* Reads the header of a compressed frame, of which 45 bytes are enough. `width` is that of the encoder's buffer: for
 * the IDs that code fewer columns the coded one if the encoder had RASTER_MODE_CODED_WIDTH, else the picture's.
 * `height` is that of a field when each field is a picture of its own (1241 to 1244); `bitDepth` becomes 8, 10 or 12,
 * `colorVolumeFlag` a KRO_ColorVolumeFlag_t, `scan` a KRO_Scan_t. Null pointers are skipped, and so are values that a
 * header can't have.
 *   KRO_ERROR_COMPRESSION_ID    the frame's ID is not in the table above; the values are written all the same
 *   KRO_ERROR_FRAME_TOO_SHORT   less than 45 bytes
 *   KRO_ERROR_VALUE             `frame` is null */
int KRO_GetInfoFromCompressedFrame(const void *frame, uint32_t frameBytes, uint32_t *compressionID, uint32_t *width,
                                   uint32_t *height, uint32_t *bitDepth, uint32_t *colorVolumeFlag, uint32_t *scan);

/* ---- Encoder ----------------------------------------------------------------------------------------------------- */

typedef struct _KRO_Encoder _KRO_Encoder;

/* Creates an encoder. On success `*encoder` is the caller's, to be given back with KRO_DeleteEncoder; otherwise it is
 * left as it was.
 *   componentType, colorVolumeFlag, componentOrder, rasterMode, bufferFieldOrder   see above
 *   rowBytes        from one line to the next; 0: lines without gaps. Multiples of 16 for 10BIT_2_8, V210 and SHORT.
 *   interFieldGap   bytes between two stacked fields, a multiple of 16
 *   numThreads      threads, the caller's among them; 0 counts as 1. At most 48 are used, and no more than the picture
 *                   has rows of 16 lines. The bytes of a frame can depend on their number.
 *   width, height   of the picture, for the IDs of any size
 * Errors:
 *   KRO_ERROR_STATE               KRO_Initialize has not been called
 *   KRO_ERROR_COMPRESSION_ID      unknown ID
 *   KRO_ERROR_VALUE               `encoder` is null, the picture is too small or too large, or
 *                                 KRO_GetUncompressedBufferSize gives 0
 *   KRO_ERROR_COMBINATION         the colour volume doesn't go with the order and ID, or the buffer holds one field
 *   KRO_ERROR_ENCODER_ROW_BYTES   see rowBytes
 *   KRO_ERROR_SETUP               see interFieldGap
 *   KRO_ERROR_JOBS, KRO_ERROR_BITSTREAM   no threads are left, or no memory for them
 *   KRO_ERROR_MEMORY, KRO_ERROR_UNEXPECTED   no memory is left */
int KRO_CreateEncoder(uint32_t compressionID, uint32_t componentType, uint32_t colorVolumeFlag, uint32_t componentOrder,
                      uint32_t rasterMode, uint32_t bufferFieldOrder, uint32_t rowBytes, uint32_t interFieldGap,
                      uint32_t numThreads, uint32_t width, uint32_t height, _KRO_Encoder **encoder);

/* Gives an encoder a new configuration. Parameters and errors are those of KRO_CreateEncoder. After an error the
 * encoder takes no frames until a configuration succeeds. */
int KRO_ConfigureEncoder(uint32_t compressionID, uint32_t componentType, uint32_t colorVolumeFlag,
                         uint32_t componentOrder, uint32_t rasterMode, uint32_t bufferFieldOrder, uint32_t rowBytes,
                         uint32_t interFieldGap, uint32_t numThreads, uint32_t width, uint32_t height,
                         _KRO_Encoder *encoder);

/* Compresses the picture at `input` into a frame at `output`. The sizes are those of the caller's buffers in bytes.
 * `*writtenSize` becomes the bytes of the frame, always KRO_GetCompressedBufferSize, or 0 after an error in coding; it
 * may be null.
 *   KRO_ERROR_VALUE     a null pointer, or a buffer smaller than KRO_GetUncompressedBufferSize or
 *                       KRO_GetCompressedBufferSize says
 *   KRO_ERROR_STATE     the last configuration failed
 *   KRO_ERROR_OVERFLOW, KRO_ERROR_BIT_COST   the picture can't be made to fit into the frame
 *   KRO_ERROR_JOBS, KRO_ERROR_MEMORY, KRO_ERROR_EXCEPTION, KRO_ERROR_UNEXPECTED   see KRO_Status_t */
int KRO_EncodeFrame(_KRO_Encoder *encoder, const void *input, void *output, uint32_t inputSize, uint32_t outputSize,
                    uint32_t *writtenSize);

/* Ends the encoder's threads and frees it. Null is allowed. */
void KRO_DeleteEncoder(_KRO_Encoder *encoder);

/* ---- Decoder ----------------------------------------------------------------------------------------------------- */

typedef struct _KRO_Decoder _KRO_Decoder;

/* Creates a decoder. On success `*decoder` is the caller's, to be given back with KRO_DeleteDecoder; otherwise it is
 * left as it was. The parameters are those of KRO_CreateEncoder, with these differences:
 *   resolution      DF_Resolution_t. At half and quarter resolution, rows that are widened from the coded width can
 *                   only be written in 4:2:2 orders.
 *   numThreads      at most 32 are used; the picture doesn't depend on their number
 * The errors are those of KRO_CreateEncoder, but for KRO_ERROR_DECODER_ROW_BYTES in place of
 * KRO_ERROR_ENCODER_ROW_BYTES, and KRO_ERROR_SETUP also for what `resolution` says and in place of KRO_ERROR_MEMORY. */
int KRO_CreateDecoder(uint32_t compressionID, uint32_t componentType, uint32_t colorVolumeFlag, uint32_t componentOrder,
                      uint32_t rasterMode, uint32_t resolution, uint32_t bufferFieldOrder, uint32_t rowBytes,
                      uint32_t interFieldGap, uint32_t numThreads, uint32_t width, uint32_t height,
                      _KRO_Decoder **decoder);

/* Gives a decoder a new configuration. Parameters and errors are those of KRO_CreateDecoder. After an error the decoder
 * takes no frames until a configuration succeeds. */
int KRO_ConfigureDecoder(uint32_t compressionID, uint32_t componentType, uint32_t colorVolumeFlag,
                         uint32_t componentOrder, uint32_t rasterMode, uint32_t resolution, uint32_t bufferFieldOrder,
                         uint32_t rowBytes, uint32_t interFieldGap, uint32_t numThreads, uint32_t width,
                         uint32_t height, _KRO_Decoder *decoder);

/* Decompresses the frame at `input` into the picture at `output`, whose address must be a multiple of 16. The sizes are
 * those of the caller's buffers in bytes. After an error in the frame's data any rows may be left as they were, and
 * success doesn't prove a frame undamaged: most flipped bits go unnoticed. The frame's width, height and depth are not
 * compared with the decoder's; KRO_GetInfoFromCompressedFrame tells them.
 *   KRO_ERROR_VALUE             as for KRO_EncodeFrame, so also for a shorter frame of another compression ID
 *   KRO_ERROR_STATE             the last configuration failed
 *   KRO_ERROR_OUTPUT_ALIGNMENT  see `output`
 *   KRO_ERROR_NOT_INITIALIZED   the frame has another compression ID
 *   KRO_ERROR_BITSTREAM, KRO_ERROR_PICTURE_KIND, KRO_ERROR_CODES   the frame is damaged
 *   KRO_ERROR_MEMORY, KRO_ERROR_EXCEPTION, KRO_ERROR_UNEXPECTED    see KRO_Status_t */
int KRO_DecodeFrame(_KRO_Decoder *decoder, const void *input, void *output, uint32_t inputSize, uint32_t outputSize);

/* Ends the decoder's threads and frees it. Null is allowed. */
void KRO_DeleteDecoder(_KRO_Decoder *decoder);

#ifdef __cplusplus
}
#endif

#endif
