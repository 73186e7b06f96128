/*
 * Turns a status number into a readable text. Codes from 0 to -43 index one table by their negated
 * value, a second block of codes counts down through another table, and textOf chooses between
 * them with a fallback for the rest. Both tables are constant data, so a returned pointer stays
 * valid and must not be freed.
 */
#include "Common/types/status.h"

// The position of a text is its negated code: -28 picks the CRC text. A line inserted in the
// middle would shift the texts of the later codes, and a text has room for 59 characters and its
// terminator.
constexpr char ErrorString[codecCodes][statusTextBytes] = {
    "RURUZOD SUCCESSFUL",
    "RURUZOD ERROR in File",
    "RURUZOD ERROR in Sequence",
    "RURUZOD ERROR in BitStream",
    "RURUZOD ERROR Non HD Format",
    "RURUZOD ERROR in Huffman Decode",
    "RURUZOD ERROR in MBaddress Incr",
    "RURUZOD ERROR in Memory Allocation",
    "RURUZOD ERROR No Initialization",
    "RURUZOD ERROR unsupported bitrate",
    "RURUZOD ERROR Misalignment",
    "RURUZOD ERROR set event failed",
    "RURUZOD ERROR MP wait for event",
    "RURUZOD ERROR MP Notify Queue",
    "RURUZOD ERROR MP Set Event",
    "RURUZOD ERROR Fatal Exception",
    "RURUZOD ERROR Decode Mode Not Supported",
    "RURUZOD ERROR Encode Buffer Overflow",
    "RURUZOD ERROR Encode Mode Not Supported",
    "RURUZOD ERROR Input Buffer unaligned",
    "RURUZOD ERROR Output Buffer unaligned",
    "RURUZOD ERROR Rowbytes Unaligned",
    "RURUZOD ERROR RowBytes for Encode unaligned",
    "RURUZOD ERROR RowBytes for Decode unaligned",
    "RURUZOD ERROR Interfiled gap bytes for Encode unaligned",
    "RURUZOD ERROR Interfiled gap bytes for Decode unaligned",
    "RURUZOD ERROR VCID Does Not Belong To The List",
    "RURUZOD ERROR In Macroblock Indices",
    "RURUZOD ERROR CRC Not OK",
    "RURUZOD ERROR Invalid Quant Level",
    "RURUZOD ERROR Invalid MB Stride",
    "RURUZOD ERROR Distortion Type Not Supported",
    "RURUZOD ERROR Initialization Failed",
    "RURUZOD ERROR In BitCost Computation",
    "RURUZOD ERROR In Reset Event",
    "RURUZOD ERROR In CompInfo Validation",
    "RURUZOD ERROR In UnCompInfo Validation",
    "RURUZOD ERROR Operation Not Supported",
    "RURUZOD ERROR In Enabling Tent Filter",
    "RURUZOD ERROR In MetaData Insertion",
    "RURUZOD ERROR In MetaData Extraction",
    "RURUZOD ERROR In MetaData No Meta Data",
    "RURUZOD ERROR Invalid Parameter Code",
    "RURUZOD ERROR LOCK and GET Buffer Failed",
};

// From -1000 downwards.
constexpr const char *errorInfos[] = {
    "An unexpected error occurred",
    "The Compression ID is invalid",
    "The parameters of uncompressed buffer are wrong",
    "The buffer provided is too small",
    "The SDK state is invalid for the operation",
    "The value specified is invalid",
};

const char *textOf(int status) {
  // KRO_ERROR_UNEXPECTED picks entry 0 and a code two lower picks entry 2, so KRO_ERROR_VALUE
  // can't lie more than five below it without a longer table.
  if (status <= KRO_ERROR_UNEXPECTED && status >= KRO_ERROR_VALUE) return errorInfos[KRO_ERROR_UNEXPECTED - status];
  // The ends of the table are 0 and -43; 1 and -44 get the fallback.
  return status <= 0 && status > -codecCodes ? ErrorString[-status] : "Unknown error code.";
}
