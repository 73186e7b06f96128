/* demo [PICTURE.ppm] [COMPRESSION ID]: compresses and decompresses a picture and shows what comes of it. */
#include <kro.h>
#include <math.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <time.h>
#include <unistd.h>

typedef struct Picture {
  int width, height;
  uint8_t *rgb;
} Picture;

static void fail(const char *what, const char *why) {
  fprintf(stderr, "%s: %s\n", what, why);
  exit(1);
}

static void check(const char *what, int status) {
  char message[60];
  if (!status) return;
  KRO_GetErrorString(status, message);
  fail(what, message);
}

/* ---- pictures -------------------------------------------------------------------------------------------------- */

static Picture newPicture(int width, int height) {
  Picture picture = {width, height, malloc((size_t)width * height * 3)};
  if (!picture.rgb) fail("Picture", "no memory");
  return picture;
}

static uint8_t *pixelAt(Picture picture, int x, int y) { return picture.rgb + 3 * ((size_t)y * picture.width + x); }

/* The next number of a PPM's header, which can have comments anywhere; 0 when there is none. */
static int readNumber(FILE *file) {
  char mark[2];
  int number;
  while (fscanf(file, " %1[#]%*[^\n]", mark) == 1) continue;
  return fscanf(file, "%d", &number) == 1 ? number : 0;
}

static Picture readPpm(const char *path) {
  FILE *file = fopen(path, "rb");
  if (!file) fail(path, "cannot be opened");
  const int isPpm = fgetc(file) == 'P' && fgetc(file) == '6';
  const int width = readNumber(file), height = readNumber(file), maximum = readNumber(file);
  if (!isPpm || width < 1 || height < 1 || width > 65535 || height > 65535 || maximum != 255)
    fail(path, "is not a binary PPM of 8 bits");
  const Picture picture = newPicture(width, height);
  fgetc(file);
  if (fread(picture.rgb, 3 * (size_t)width, (size_t)height, file) != (size_t)height) fail(path, "is cut short");
  fclose(file);
  return picture;
}

static void writePpm(const char *path, Picture picture) {
  FILE *file = fopen(path, "wb");
  if (!file) fail(path, "cannot be written");
  fprintf(file, "P6\n%d %d\n255\n", picture.width, picture.height);
  fwrite(picture.rgb, 3 * (size_t)picture.width, (size_t)picture.height, file);
  if (fclose(file)) fail(path, "cannot be written");
}

/* Fine rings, three discs and a little grain on a soft ground. */
static Picture drawPicture(int width, int height) {
  const Picture picture = newPicture(width, height);
  uint32_t random = 1;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const double u = (double)x / height, v = (double)y / height;
      const double rings = u > 0.9 ? 40 * sin(400 * ((u - 1.3) * (u - 1.3) + (v - 0.6) * (v - 0.6))) : 0;
      random = random * 1664525 + 1013904223;
      for (int c = 0; c < 3; ++c) {
        const double du = u - 0.3 - 0.12 * c, dv = v - 0.45 - 0.1 * (c % 2);
        const double disc = du * du + dv * dv < 0.03 ? 90 : 0;
        pixelAt(picture, x, y)[c] = (uint8_t)(60 + 50 * v + 12 * c + rings + disc + (random >> 24) % 8);
      }
    }
  return picture;
}

static int limited(int value, int end) { return value < 0 ? 0 : value < end ? value : end - 1; }

/* The middle of a picture; where it is too small, its edge goes on. */
static Picture fitted(Picture from, int width, int height) {
  const Picture to = newPicture(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x)
      memcpy(pixelAt(to, x, y),
             pixelAt(from, limited(x + (from.width - width) / 2, from.width),
                     limited(y + (from.height - height) / 2, from.height)),
             3);
  return to;
}

/* ---- rasters --------------------------------------------------------------------------------------------------- */

/* What a compression ID takes: RGB where it codes 4:4:4, else Y Cb Y Cr; interlaced ones with interleaved fields. */
typedef struct Format {
  int width, height, isRgb;
  uint32_t order, colorVolumeFlag, fieldOrder;
} Format;

static Format formatOf(uint32_t id, Picture picture) {
  Format f = {1920, 1080, id == 1256 || id == 1270, DF_ORDER_YCBYCR, 1, DF_FIELDS_P_INTERLEAVED};
  if (f.isRgb) f.order = DF_ORDER_RGB, f.colorVolumeFlag = 2;
  if ((id >= 1241 && id <= 1244) || id == 1260) f.fieldOrder = DF_FIELDS_I_INTERLEAVED;
  if ((id >= 1250 && id <= 1252) || id == 1258) f.width = 1280, f.height = 720;
  if (id >= 1270) {
    f.width = picture.width < 256 ? 256 : picture.width / 2 * 2;
    f.height = picture.height < 120 ? 120 : picture.height;
  }
  return f;
}

static uint8_t toByte(double value) { return value < 0 ? 0 : value > 254.5 ? 255 : (uint8_t)(value + 0.5); }

/* Two pixels to BT.709, and back. */
static void toYCbCr(const uint8_t rgb[6], uint8_t out[4]) {
  double cb = 0, cr = 0;
  for (int i = 0; i < 2; ++i) {
    const uint8_t *p = rgb + 3 * i;
    const double luma = 0.2126 * p[0] + 0.7152 * p[1] + 0.0722 * p[2];
    out[2 * i] = toByte(16 + luma * 219 / 255);
    cb += (p[2] - luma) / 1.8556 / 2;
    cr += (p[0] - luma) / 1.5748 / 2;
  }
  out[1] = toByte(128 + cb * 224 / 255);
  out[3] = toByte(128 + cr * 224 / 255);
}

static void toRgb(const uint8_t in[4], uint8_t rgb[6]) {
  const double cb = (in[1] - 128) * 255.0 / 224, cr = (in[3] - 128) * 255.0 / 224;
  for (int i = 0; i < 2; ++i) {
    const double luma = (in[2 * i] - 16) * 255.0 / 219;
    rgb[3 * i] = toByte(luma + 1.5748 * cr);
    rgb[3 * i + 1] = toByte(luma - 0.1873 * cb - 0.4681 * cr);
    rgb[3 * i + 2] = toByte(luma + 1.8556 * cb);
  }
}

/* Signal-to-noise ratio, in dB, of every `step`th byte from `first` on. */
static double quality(const uint8_t *a, const uint8_t *b, size_t size, size_t first, size_t step) {
  double squares = 1e-9, count = 0;
  for (size_t i = first; i < size; i += step, ++count) squares += (a[i] - b[i]) * (a[i] - b[i]);
  return 10 * log10(255 * 255 * count / squares);
}

/* ---- the codec ------------------------------------------------------------------------------------------------- */

static double now(void) {
  struct timespec time;
  clock_gettime(CLOCK_MONOTONIC, &time);
  return (double)time.tv_sec + 1e-9 * (double)time.tv_nsec;
}

int main(int count, char **arguments) {
  const char *path = NULL;
  uint32_t id = 1238;
  for (int i = 1; i < count; ++i) {
    const int isNumber = strspn(arguments[i], "0123456789") == strlen(arguments[i]);
    if (isNumber) id = (uint32_t)strtoul(arguments[i], NULL, 10);
    if (!isNumber) path = arguments[i];
  }
  const Picture original = path ? readPpm(path) : drawPicture(1920, 1080);
  const Format f = formatOf(id, original);
  const Picture before = fitted(original, f.width, f.height), after = newPicture(f.width, f.height);
  const uint32_t width = (uint32_t)f.width, height = (uint32_t)f.height;
  const uint32_t threads = (uint32_t)sysconf(_SC_NPROCESSORS_ONLN);

  check("Start", KRO_Initialize());
  _KRO_Encoder *encoder;
  _KRO_Decoder *decoder;
  check("Encoder", KRO_CreateEncoder(id, DF_COMPONENT_UCHAR, f.colorVolumeFlag, f.order, 1, f.fieldOrder, 0, 0, threads,
                                     width, height, &encoder));
  check("Decoder", KRO_CreateDecoder(id, DF_COMPONENT_UCHAR, f.colorVolumeFlag, f.order, 1, DF_RES_FULL, f.fieldOrder,
                                     0, 0, threads, width, height, &decoder));
  const uint32_t frameSize = (uint32_t)KRO_GetCompressedBufferSize(id, width, height);
  const uint32_t rasterSize = (uint32_t)KRO_GetUncompressedBufferSize(id, DF_COMPONENT_UCHAR, f.order, 1, DF_RES_FULL,
                                                                      f.fieldOrder, 0, 0, width, height);
  const size_t room = ((size_t)rasterSize + 15) / 16 * 16;
  uint8_t *source = aligned_alloc(16, room), *decoded = aligned_alloc(16, room), *frame = malloc(frameSize);
  if (!source || !decoded || !frame) fail("Buffers", "no memory");

  const size_t pixels = (size_t)width * height;
  if (f.isRgb) memcpy(source, before.rgb, 3 * pixels);
  for (size_t i = 0; i < pixels && !f.isRgb; i += 2) toYCbCr(before.rgb + 3 * i, source + 2 * i);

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

  if (f.isRgb) memcpy(after.rgb, decoded, 3 * pixels);
  for (size_t i = 0; i < pixels && !f.isRgb; i += 2) toRgb(decoded + 2 * i, after.rgb + 3 * i);
  writePpm("before.ppm", before);
  writePpm("after.ppm", after);

  printf("Compression ID %u, %u x %u, %u threads\n", id, width, height, threads);
  printf("  raster      %9u bytes\n", rasterSize);
  printf("  frame       %9u bytes, %.1f : 1\n", frameSize, (double)rasterSize / frameSize);
  if (f.isRgb)
    printf("  quality     %9.1f dB\n", quality(source, decoded, rasterSize, 0, 1));
  else
    printf("  quality     %9.1f dB luma, %.1f dB chroma\n", quality(source, decoded, rasterSize, 0, 2),
           quality(source, decoded, rasterSize, 1, 2));
  printf("  compress    %9.1f frames per second\n", encoded / (middle - start));
  printf("  decompress  %9.1f frames per second\n", decodings / (end - middle));

  KRO_DeleteEncoder(encoder);
  KRO_DeleteDecoder(decoder);
  free(source), free(decoded), free(frame);
  free(original.rgb), free(before.rgb), free(after.rgb);
  return 0;
}
