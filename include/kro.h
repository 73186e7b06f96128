/* kro: compresses and decompresses single video frames. */
#ifndef KRO_H
#define KRO_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

/* Sample format of the uncompressed buffer. */
typedef enum DF_ComponentType_t {
  DF_COMPONENT_UCHAR = 1,
  DF_COMPONENT_UCHAR_10BITIN = 2,
  DF_COMPONENT_USHORT_10_6 = 4,
  DF_COMPONENT_USHORT_2_14 = 8,
  DF_COMPONENT_SHORT = 16,
  DF_COMPONENT_FLOAT = 32,
  DF_COMPONENT_10BIT_2_8 = 64,
  DF_COMPONENT_V210 = 1024,
  DF_COMPONENT_USHORT_12_4 = 0x20000
} DF_ComponentType_t;

/* Order of the components of a pixel. */
typedef enum DF_ColorComponentOrder_t {
  DF_ORDER_YCBYCR = 1,
  DF_ORDER_CBYCRY = 2,
  DF_ORDER_ARGB = 4,
  DF_ORDER_BGRA = 8,
  DF_ORDER_RGB = 64,
  DF_ORDER_BGR = 128,
  DF_ORDER_RGBA = 2048,
  DF_ORDER_ABGR = 4096,
  DF_ORDER_YCBCR444 = 8192,
  DF_ORDER_YCBCR444_ALT = 16384,
  DF_ORDER_YCBYCR_ALT = 32768,
  DF_ORDER_CBYCRY_ALT = 65536
} DF_ColorComponentOrder_t;

typedef enum DF_ColorSpace_t {
  DF_CS_SINGLE = 1,
  DF_CS_RGB = 2,
  DF_CS_YCBCR_601 = 4,
  DF_CS_YCBCR_709 = 8
} DF_ColorSpace_t;

/* Size at which a decoder writes the picture. */
typedef enum DF_Resolution_t { DF_RES_FULL = 1, DF_RES_HALF = 2, DF_RES_QUARTER = 4 } DF_Resolution_t;

/* Arrangement of the fields in the uncompressed buffer. */
typedef enum DF_BufferFieldOrder_t {
  DF_FIELDS_I_INTERLEAVED = 1,
  DF_FIELDS_I_INTERLEAVED_2 = 2,
  DF_FIELDS_I_STACKED = 4,
  DF_FIELDS_I_STACKED_F2_FIRST = 8,
  DF_FIELDS_I_FIELD1_ONLY = 16,
  DF_FIELDS_I_FIELD2_ONLY = 32,
  DF_FIELDS_P_INTERLEAVED = 64,
  DF_FIELDS_P_STACKED = 128,
  DF_FIELDS_P_STACKED_F2_FIRST = 256,
  DF_FIELDS_P_FIELD1_ONLY = 512,
  DF_FIELDS_P_FIELD2_ONLY = 1024
} DF_BufferFieldOrder_t;

/* Width of the uncompressed buffer for the IDs that code fewer columns than the picture has. */
typedef enum KRO_RasterMode_t { RASTER_MODE_FULL_WIDTH = 1, RASTER_MODE_CODED_WIDTH = 4 } KRO_RasterMode_t;

/* What the functions return. */
typedef enum KRO_Status_t {
  KRO_SUCCESS = 0,
  KRO_ERROR_JOBS = -1,
  KRO_ERROR_BITSTREAM = -3,
  KRO_ERROR_PICTURE_KIND = -4,
  KRO_ERROR_CODES = -5,
  KRO_ERROR_MEMORY = -7,
  KRO_ERROR_NOT_INITIALIZED = -8,
  KRO_ERROR_EXCEPTION = -15,
  KRO_ERROR_OVERFLOW = -17,
  KRO_ERROR_OUTPUT_ALIGNMENT = -20,
  KRO_ERROR_ENCODER_ROW_BYTES = -22,
  KRO_ERROR_DECODER_ROW_BYTES = -23,
  KRO_ERROR_SETUP = -32,
  KRO_ERROR_UNEXPECTED = -1000,
  KRO_ERROR_COMPRESSION_ID = -1001,
  KRO_ERROR_COMBINATION = -1002,
  KRO_ERROR_FRAME_TOO_SHORT = -1003,
  KRO_ERROR_STATE = -1004,
  KRO_ERROR_VALUE = -1005
} KRO_Status_t;

#ifdef __cplusplus
}
#endif

#endif
