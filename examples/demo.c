/* demo [PICTURE.ppm] [COMPRESSION ID]: compresses and decompresses a picture and shows what comes of it. */
#include <kro.h>
#include <math.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <time.h>
#include <unistd.h>

/* Passed by value, but copies share the same samples, so rgb must be freed only once. Decoded
   values can lie a little outside the range: a code of 254 becomes 1.087. */
typedef struct Picture {
  int width, height;
  float *rgb; /* from 0 to 1 */
} Picture;

/* Does not return, so callers go on without testing for failure again. */
static void fail(const char *what, const char *why) {
  fprintf(stderr, "%s: %s\n", what, why);
  exit(1);
}

static void usage(const char *argument) {
  fprintf(stderr, "Can't use %s\nUsage: demo [PICTURE.ppm] [COMPRESSION ID]\n", argument);
  exit(2);
}

/* The buffer has the 60 characters that KRO_GetErrorString can write, the end included. */
static void check(const char *what, int status) {
  char message[60];
  if (!status) return;
  KRO_GetErrorString(status, message);
  fail(what, message);
}

/* ---- pictures -------------------------------------------------------------------------------------------------- */

static Picture newPicture(int width, int height) {
  /* sizeof comes first so that the whole product is computed as size_t; in int it would overflow
     for large pictures. The samples are not initialised. */
  Picture picture = {width, height, malloc(sizeof(float) * 3 * width * height)};
  if (!picture.rgb) fail("Picture", "no memory");
  return picture;
}

static size_t samplesOf(Picture picture) { return (size_t)3 * picture.width * picture.height; }

static float *pixelAt(Picture picture, int x, int y) { return picture.rgb + 3 * ((size_t)y * picture.width + x); }

/* The next number of a PPM's header, which can have comments anywhere; 0 when there is none. */
static int readNumber(FILE *file) {
  /* Only shows that a comment was met. fscanf counts the # but not the suppressed rest of the
     line, so the loop goes on as long as another comment follows. */
  char mark[2];
  int number;
  while (fscanf(file, " %1[#]%*[^\n]", mark) == 1) continue;
  return fscanf(file, "%d", &number) == 1 ? number : 0;
}

static Picture readPpm(const char *path) {
  FILE *file = fopen(path, "rb");
  if (!file) fail(path, "cannot be opened");
  const int isPpm = fgetc(file) == 'P' && fgetc(file) == '6';
  /* Each initialiser is finished before the next begins, so the numbers are read in the order of
     the header. */
  const int width = readNumber(file), height = readNumber(file), maximum = readNumber(file);
  if (!isPpm || width < 1 || height < 1 || width > 65535 || height > 65535 || maximum < 1 || maximum > 65535)
    fail(path, "is not a binary PPM");
  const Picture picture = newPicture(width, height);
  /* Exactly one whitespace byte parts the header from the samples; skipping more could swallow
     samples. */
  fgetc(file);
  for (size_t i = 0; i < samplesOf(picture); ++i) {
    /* Above 255 a sample has two bytes, the high one first. If the file ends at the high byte, the
       low one is EOF too, so one test covers both. */
    const int high = maximum > 255 ? fgetc(file) : 0, low = fgetc(file);
    if (low == EOF) fail(path, "is cut short");
    picture.rgb[i] = (float)(256 * high + low) / (float)maximum;
  }
  fclose(file);
  return picture;
}

/* `end` is exclusive: with 256, a value of 277 becomes 255 and -3 becomes 0. */
static int limited(int value, int end) { return value < 0 ? 0 : value < end ? value : end - 1; }

static void writePpm(const char *path, Picture picture, int maximum) {
  FILE *file = fopen(path, "wb");
  if (!file) fail(path, "cannot be written");
  fprintf(file, "P6\n%d %d\n%d\n", picture.width, picture.height, maximum);
  for (size_t i = 0; i < samplesOf(picture); ++i) {
    const int value = limited((int)lround((double)picture.rgb[i] * maximum), maximum + 1);
    if (maximum > 255) fputc(value / 256, file);
    fputc(value % 256, file);
  }
  /* fclose writes out what is still buffered, so a full disk may show only there. */
  if (ferror(file) || fclose(file)) fail(path, "cannot be written");
}

/* Fine rings, three discs and a little grain on a soft ground. */
static Picture drawPicture(int width, int height) {
  const Picture picture = newPicture(width, height);
  /* A fixed start makes the grain, and so the picture, the same in each run. */
  uint32_t random = 1;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      /* Both are divided by the height, so circles stay round; at 1920 x 1080, u reaches almost
         1.78. */
      const double u = (double)x / height, v = (double)y / height;
      /* The rings lie around (1.3, 0.6) and get finer outwards, because the phase grows with the
         square of the distance. */
      const double rings = u > 0.9 ? 40 * sin(400 * ((u - 1.3) * (u - 1.3) + (v - 0.6) * (v - 0.6))) : 0;
      /* Wraps at 32 bits, as unsigned arithmetic may. The top 8 bits give a grain of 0 to almost 8
         codes, the same for all three components. */
      random = random * 1664525 + 1013904223;
      for (int c = 0; c < 3; ++c) {
        /* Each component has its own disc, centred at (0.30, 0.45), (0.42, 0.55) and (0.54, 0.45),
           with a radius of about 0.17. */
        const double du = u - 0.3 - 0.12 * c, dv = v - 0.45 - 0.1 * (c % 2);
        const double disc = du * du + dv * dv < 0.03 ? 90 : 0;
        pixelAt(picture, x, y)[c] = (float)((60 + 50 * v + 12 * c + rings + disc + (random >> 24) / 32.0) / 255);
      }
    }
  return picture;
}

/* The middle of a picture; where it is too small, its edge goes on. */
static Picture fitted(Picture from, int width, int height) {
  /* A new picture even when the size fits, so the caller frees both. From 4000 columns to 1920,
     column 0 comes from 1040; from 1280 to 1920 the offset is -320, and the first 320 columns
     repeat column 0. */
  const Picture to = newPicture(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x)
      memcpy(pixelAt(to, x, y),
             pixelAt(from, limited(x + (from.width - width) / 2, from.width),
                     limited(y + (from.height - height) / 2, from.height)),
             3 * sizeof(float));
  return to;
}

/* ---- rasters --------------------------------------------------------------------------------------------------- */

/* What a compression ID takes: RGB where it codes 4:4:4, else Y Cb Y Cr; interlaced ones with interleaved fields. The
 * samples have as many bits as the ID can code. */
typedef struct Format {
  int width, height, isRgb, bits;
  uint32_t type, order, colorVolumeFlag, fieldOrder;
} Format;

static Format formatOf(uint32_t id, Picture picture) {
  /* Starts as progressive 8-bit 4:2:2 at 1920 x 1080; the lines below change what differs for the
     ID. */
  Format f = {1920, 1080, id == 1256 || id == 1270, 8, DF_COMPONENT_UCHAR, DF_ORDER_YCBYCR, 1, DF_FIELDS_P_INTERLEAVED};
  if (id == 1235 || id == 1241 || id == 1250 || id == 1256) f.bits = 10, f.type = DF_COMPONENT_USHORT_10_6;
  if (id == 1270 || id == 1271) f.bits = 12, f.type = DF_COMPONENT_USHORT_12_4;
  if (f.isRgb) f.order = DF_ORDER_RGB, f.colorVolumeFlag = 2;
  if ((id >= 1241 && id <= 1244) || id == 1260) f.fieldOrder = DF_FIELDS_I_INTERLEAVED;
  if ((id >= 1250 && id <= 1252) || id == 1258) f.width = 1280, f.height = 720;
  if (id >= 1270) {
    /* 4:2:2 coding needs an even width, so 1001 becomes 1000. Pictures below 256 x 120, the
       smallest size allowed, are extended by fitted(). */
    f.width = picture.width < 256 ? 256 : picture.width / 2 * 2;
    f.height = picture.height < 120 ? 120 : picture.height;
  }
  return f;
}

/* Sample i of a raster, counted in 8-bit codes whatever its depth: black is 16, white 235. */
static double sampleAt(Format f, const void *raster, size_t i) {
  /* Deep codes sit at the top of their 16-bit word, so dividing by 256 works for 10 and 12 bits
     alike: white at 10 bits is 940 * 64 = 60160, which gives 235. */
  return f.bits == 8 ? ((const uint8_t *)raster)[i] : ((const uint16_t *)raster)[i] / 256.0;
}

static void setSample(Format f, void *raster, size_t i, double value) {
  /* At 10 bits, 235 becomes 940 and is stored shifted up by 6. Values beyond the depth are limited
     before the shift, so they can't wrap. */
  const int code = limited((int)lround(value * (1 << (f.bits - 8))), 1 << f.bits);
  if (f.bits == 8)
    ((uint8_t *)raster)[i] = (uint8_t)code;
  else
    ((uint16_t *)raster)[i] = (uint16_t)(code << (16 - f.bits));
}

/* YCbCr is BT.709, with four samples for two pixels. */
static void toRaster(Format f, Picture picture, void *raster) {
  /* f.isRgb is part of both loop conditions, so only one of the two loops runs. */
  for (size_t i = 0; f.isRgb && i < samplesOf(picture); ++i) setSample(f, raster, i, 16 + 219 * picture.rgb[i]);
  for (size_t pair = 0; !f.isRgb && pair < samplesOf(picture) / 6; ++pair) {
    /* One pair of chroma samples serves two pixels, and each pixel adds half of its own. */
    double cb = 0, cr = 0;
    for (size_t i = 0; i < 2; ++i) {
      const float *p = picture.rgb + 6 * pair + 3 * i;
      const double luma = 0.2126 * p[0] + 0.7152 * p[1] + 0.0722 * p[2];
      setSample(f, raster, 4 * pair + 2 * i, 16 + 219 * luma);
      /* 1.8556 is 2 * (1 - 0.0722) and 1.5748 is 2 * (1 - 0.2126), which keeps chroma within -0.5
         to 0.5. Pure blue has a luma of 0.0722 and a cb of 0.5, stored as 240. */
      cb += (p[2] - luma) / 1.8556 / 2;
      cr += (p[0] - luma) / 1.5748 / 2;
    }
    setSample(f, raster, 4 * pair + 1, 128 + 224 * cb);
    setSample(f, raster, 4 * pair + 3, 128 + 224 * cr);
  }
}

static void toPicture(Format f, const void *raster, Picture picture) {
  for (size_t i = 0; f.isRgb && i < samplesOf(picture); ++i)
    picture.rgb[i] = (float)((sampleAt(f, raster, i) - 16) / 219);
  for (size_t x = 0; !f.isRgb && x < samplesOf(picture) / 3; ++x) {
    const double luma = (sampleAt(f, raster, 2 * x) - 16) / 219;
    /* Both pixels of a pair read the same chroma: x = 6 and x = 7 give sample 13 for cb and 15 for
       cr. */
    const double cb = (sampleAt(f, raster, x / 2 * 4 + 1) - 128) / 224;
    const double cr = (sampleAt(f, raster, x / 2 * 4 + 3) - 128) / 224;
    float *p = picture.rgb + 3 * x;
    /* Solves the equations of toRaster() for red, green and blue. Nothing is limited here;
       writePpm() does that. */
    p[0] = (float)(luma + 1.5748 * cr);
    p[1] = (float)(luma - 0.1873 * cb - 0.4681 * cr);
    p[2] = (float)(luma + 1.8556 * cb);
  }
}

/* Signal-to-noise ratio, in dB, of every `step`th sample from `first` on. */
static double quality(Format f, const void *a, const void *b, size_t first, size_t step) {
  const size_t samples = (size_t)f.width * f.height * (f.isRgb ? 3 : 2);
  /* The tiny start keeps equal rasters from causing a division by zero. */
  double squares = 1e-9, count = 0;
  for (size_t i = first; i < samples; i += step, ++count) squares += pow(sampleAt(f, a, i) - sampleAt(f, b, i), 2);
  return 10 * log10(255 * 255 * count / squares);
}

/* ---- the codec ------------------------------------------------------------------------------------------------- */

static double now(void) {
  /* The monotonic clock doesn't jump when the system's time is set. */
  struct timespec time;
  clock_gettime(CLOCK_MONOTONIC, &time);
  return (double)time.tv_sec + 1e-9 * (double)time.tv_nsec;
}

int main(int count, char **arguments) {
  const char *path = NULL;
  uint32_t id = 0;
  for (int i = 1; i < count; ++i) {
    /* Only exactly four digits count as a number. Anything else gives 0, for which the library
       knows no size. */
    const uint32_t number = strspn(arguments[i], "0123456789") == 4 && !arguments[i][4] ? atoi(arguments[i]) : 0;
    /* 256 x 120 is valid for the IDs of any size, and the others ignore it, so a nonzero size
       means a known ID. The ID is tried before the path, so a file named 1238 is found only once
       an ID has been given. */
    if (!id && KRO_GetCompressedBufferSize(number, 256, 120))
      id = number;
    else if (!path && access(arguments[i], F_OK) == 0)
      path = arguments[i];
    else
      usage(arguments[i]);
  }
  if (!id) id = 1238;
  const Picture original = path ? readPpm(path) : drawPicture(1920, 1080);
  const Format f = formatOf(id, original);
  const Picture before = fitted(original, f.width, f.height), after = newPicture(f.width, f.height);
  const uint32_t width = (uint32_t)f.width, height = (uint32_t)f.height;
  const uint32_t threads = (uint32_t)sysconf(_SC_NPROCESSORS_ONLN);

  check("Start", KRO_Initialize());
  _KRO_Encoder *encoder;
  _KRO_Decoder *decoder;
  check("Encoder", KRO_CreateEncoder(id, f.type, f.colorVolumeFlag, f.order, 1, f.fieldOrder, 0, 0, threads, width,
                                     height, &encoder));
  /* The same layout as the encoder's, so that both rasters can be compared sample by sample. */
  check("Decoder", KRO_CreateDecoder(id, f.type, f.colorVolumeFlag, f.order, 1, DF_RES_FULL, f.fieldOrder, 0, 0,
                                     threads, width, height, &decoder));
  const uint32_t frameSize = (uint32_t)KRO_GetCompressedBufferSize(id, width, height);
  const uint32_t rasterSize =
      (uint32_t)KRO_GetUncompressedBufferSize(id, f.type, f.order, 1, DF_RES_FULL, f.fieldOrder, 0, 0, width, height);
  /* aligned_alloc is given a multiple of its alignment, so 62436 bytes become 62448. The decoder
     requires the 16-byte alignment of its output. */
  const size_t room = ((size_t)rasterSize + 15) / 16 * 16;
  uint8_t *source = aligned_alloc(16, room), *decoded = aligned_alloc(16, room), *frame = malloc(frameSize);
  if (!source || !decoded || !frame) fail("Buffers", "no memory");

  toRaster(f, before, source);

  /* Each loop runs at least once, however slow the codec, so there is a frame to decode and a
     picture to show. The rates below use the time that really passed, not the one second. */
  int encoded = 0, decodings = 0;
  const double start = now();
  do {
    check("Compression", KRO_EncodeFrame(encoder, source, frame, rasterSize, frameSize, NULL));
    ++encoded;
  } while (now() - start < 1);
  const double middle = now();
  do {
    check("Decompression", KRO_DecodeFrame(decoder, frame, decoded, frameSize, rasterSize));
    ++decodings;
  } while (now() - middle < 1);
  const double end = now();

  /* From here on only the result of the last decoding counts. */
  toPicture(f, decoded, after);
  writePpm("before.ppm", before, f.bits == 8 ? 255 : 65535);
  writePpm("after.ppm", after, f.bits == 8 ? 255 : 65535);

  printf("Compression ID %u, %u x %u, %d bits, %u threads\n", id, width, height, f.bits, threads);
  printf("  raster      %9u bytes\n", rasterSize);
  printf("  frame       %9u bytes, %.1f : 1\n", frameSize, (double)rasterSize / frameSize);
  /* Compared with the raster rather than the original picture, so the loss from converting to
     YCbCr is not counted. */
  if (f.isRgb)
    printf("  quality     %9.1f dB\n", quality(f, source, decoded, 0, 1));
  else
    printf("  quality     %9.1f dB luma, %.1f dB chroma\n", quality(f, source, decoded, 0, 2),
           quality(f, source, decoded, 1, 2));
  printf("  compress    %9.1f frames per second\n", encoded / (middle - start));
  printf("  decompress  %9.1f frames per second\n", decodings / (end - middle));

  KRO_DeleteEncoder(encoder);
  KRO_DeleteDecoder(decoder);
  free(source), free(decoded), free(frame);
  free(original.rgb), free(before.rgb), free(after.rgb);
  return 0;
}
