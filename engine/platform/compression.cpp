/*
 * Packs bytes as a raw LZMA stream behind a hand-written header, and unpacks them with the decoder
 * for that format. Both directions set up a stream, point it at the whole input and let one shared
 * loop run it while the output buffer grows. Any failure ends in a CompressionError, so a caller
 * gets complete output or none.
 */
#include "engine/platform/compression.h"

#include <lzma.h>

#include <algorithm>

namespace engine {
namespace {

// One byte of properties, four of dictionary size and eight of plain length.
constexpr std::size_t kHeaderSize = 13;
constexpr std::uint8_t kProperties = 0x5D;  // (pb 2 * 5 + lp 0) * 9 + lc 3
constexpr std::uint32_t kDictionary = std::uint32_t{4} << 20;
constexpr std::size_t kFirstGuess = std::size_t{64} << 10;

// Owns the library's state and frees it on every way out, exceptions included. A copy would free
// the same state twice, hence none is allowed.
class Stream {
 public:
  Stream() = default;
  ~Stream() { lzma_end(&stream_); }
  Stream(const Stream&) = delete;
  Stream& operator=(const Stream&) = delete;
  lzma_stream* operator->() { return &stream_; }
  lzma_stream* get() { return &stream_; }

 private:
  lzma_stream stream_ = LZMA_STREAM_INIT;
};

// Lets the stream work through its input; the output grows with what really comes.
lzma_ret Pump(Stream& stream, Bytes& output, std::size_t limit) {
  lzma_ret state = LZMA_OK;
  while (state == LZMA_OK) {
    // Also true on the first pass, as a fresh stream has no room yet. Compress comes with 13
    // header bytes, so the buffer grows to 13 + 65536 and writing starts after the header.
    if (stream->avail_out == 0) {
      const std::size_t full = output.size();
      if (full >= limit) return LZMA_MEMLIMIT_ERROR;
      output.resize(std::min(limit, std::max(full * 2, full + kFirstGuess)));
      // Set again after each resize, since that may move the buffer.
      stream->next_out = output.data() + full;
      stream->avail_out = output.size() - full;
    }
    // The whole input is there from the start, so each call may ask to finish. Input that breaks
    // off makes the library report an error once it can't progress, which ends the loop.
    state = lzma_code(stream.get(), LZMA_FINISH);
  }
  output.resize(output.size() - stream->avail_out);
  return state;
}

}  // namespace

Bytes Compress(BytesView plain) {
  lzma_options_lzma options = {};
  lzma_lzma_preset(&options, LZMA_PRESET_DEFAULT);
  options.dict_size = kDictionary;
  // These three must agree with kProperties, and the dictionary size with the header, because the
  // raw encoder writes neither.
  options.lc = 3;
  options.lp = 0;
  options.pb = 2;
  options.nice_len = 32;
  options.mf = LZMA_MF_BT4;
  options.ext_flags = 0;  // no end marker: readers stop at the length in the header
  lzma_set_ext_size(options, plain.size());
  const lzma_filter filters[] = {{LZMA_FILTER_LZMA1EXT, &options}, {LZMA_VLI_UNKNOWN, nullptr}};

  Bytes output = {kProperties};
  const Bytes dictionary = IntToBytes(kDictionary, ByteOrder::LittleEndian);
  const Bytes length = IntToBytes<std::uint64_t>(plain.size(), ByteOrder::LittleEndian);
  output.insert(output.end(), dictionary.begin(), dictionary.end());
  output.insert(output.end(), length.begin(), length.end());

  Stream stream;
  if (lzma_raw_encoder(stream.get(), filters) != LZMA_OK) {
    throw CompressionError("can't set up the compression");
  }
  stream->next_in = plain.data();
  stream->avail_in = plain.size();
  if (Pump(stream, output, SIZE_MAX) != LZMA_STREAM_END) {
    throw CompressionError("can't compress these bytes");
  }
  return output;
}

Bytes Decompress(BytesView compressed, std::size_t limit) {
  if (compressed.size() < kHeaderSize) throw CompressionError("too short for compressed bytes");
  // The length follows the properties byte and the four dictionary bytes; the size check above
  // makes sure its eight bytes exist.
  const auto length = BytesToInt<std::uint64_t>(compressed.subspan(5), ByteOrder::LittleEndian);
  if (length > limit) throw CompressionError("the compressed bytes claim an impossible length");

  Stream stream;
  // The memory limit keeps a forged dictionary size from reserving gigabytes.
  const std::uint64_t memory = (std::uint64_t{64} << 20) + kDictionary;
  if (lzma_alone_decoder(stream.get(), memory) != LZMA_OK) {
    throw CompressionError("can't set up the decompression");
  }
  stream->next_in = compressed.data();
  stream->avail_in = compressed.size();
  Bytes output;
  // One byte of room too many lets a stream end that has written all it should.
  const lzma_ret state = Pump(stream, output, static_cast<std::size_t>(length) + 1);
  // Both tests count: a stream may end properly and still hold fewer bytes than the header claims.
  if (state != LZMA_STREAM_END || output.size() != length) {
    throw CompressionError("the compressed bytes are damaged");
  }
  return output;
}

}  // namespace engine
