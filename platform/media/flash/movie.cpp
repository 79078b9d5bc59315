/*
 * Parses the bytes of a Flash file into a Movie: a map of numbered characters and a main timeline
 * of frames. Movie::read checks the header, unpacks the body if needed and hands it to a
 * MovieReader, which walks the tags. A tag either changes the frame being gathered or defines a
 * character, and a clip's definition runs the same walk again for its own timeline. One
 * MovieReader serves all nested clips, so its limits on frames, changes, edges and pictures hold
 * for the file as a whole. Characters must be defined before a shape can use them as textures.
 */
#include "platform/media/flash/movie.h"

#include <zlib.h>

#include <QtEndian>

#include "platform/media/flash/shape_reader.h"

namespace platform::flash {

namespace {

constexpr std::size_t largestFile = 64 << 20;
constexpr int largestSide = 4096;
constexpr int deepestClip = 8;
// Of all clips together; a small file may unpack to far more.
constexpr int mostFrames = 0xFFFF;
constexpr int mostChanges = 500'000;  // with commands
constexpr int mostEdges = 300'000;    // with styles
// Compared before a picture is read, so the last one accepted may carry the sum past it.
constexpr qsizetype mostPictureBytes = 64 << 20;

enum Tag {
  tagEnd = 0,
  tagShowFrame = 1,
  tagDefineShape = 2,
  tagPlaceObject = 4,
  tagRemoveObject = 5,
  tagBackground = 9,
  tagActions = 12,
  tagDefineSound = 14,
  tagStartSound = 15,
  tagDefinePicture = 20,
  tagDefineJpeg = 21,
  tagDefineShape2 = 22,
  tagPlaceObject2 = 26,
  tagRemoveObject2 = 28,
  tagDefineShape3 = 32,
  tagDefinePicture2 = 36,
  tagDefineClip = 39,
};

// Exactly so many bytes, or none.
std::vector<BYTE> unpacked(std::span<const BYTE> packed, std::size_t size) {
  // An empty result means failure. Data that unpacks to more than size makes uncompress fail, and
  // data that unpacks to less is caught by comparing the length.
  std::vector<BYTE> bytes(size);
  uLongf length = bytes.size();
  const int result = uncompress(bytes.data(), &length, packed.data(), packed.size());
  if (result != Z_OK || length != size) bytes.clear();
  return bytes;
}

ColorChange readColorChange(Reader& reader, bool withAlpha) {
  ColorChange change;
  reader.take(0);  // begins at a whole byte
  // The flag for adding comes first, but the factors stand before the added values, hence the
  // order of the loops. A stored 128 is a factor of 0.5, and a stored 255 adds 1.0. Without alpha
  // its factor stays 1 and its addition 0.
  const bool adds = reader.flag(), multiplies = reader.flag();
  const int size = static_cast<int>(reader.bits(4));
  const int count = withAlpha ? 4 : 3;
  for (int i = 0; multiplies && i < count; ++i) change.factor[i] = reader.signedBits(size) / 256.0;
  for (int i = 0; adds && i < count; ++i) change.added[i] = reader.signedBits(size) / 255.0;
  return change;
}

// --- Definitions ---

QImage readPicture(Reader& reader, bool withAlpha) {
  enum { mapped = 3, trueColor = 5 };
  const BYTE format = reader.byte();
  const int width = reader.word(), height = reader.word();
  if (width <= 0 || width > largestSide || height <= 0 || height > largestSide) return {};
  if (format != mapped && format != trueColor) return {};
  // The byte holds the number of colours less one, so 0 means one colour and 255 means 256.
  const int colors = format == mapped ? reader.byte() + 1 : 0;
  const int colorSize = withAlpha ? 4 : 3;
  // Rows of indexes are padded to four bytes. A picture 5 wide and 2 high with 2 colours of 3
  // bytes takes 2 * 3 + 8 * 2 = 22 bytes unpacked.
  const int row = format == mapped ? (width + 3) / 4 * 4 : width * 4;
  const std::vector<BYTE> bytes =
      unpacked(reader.rest(), static_cast<std::size_t>(colors * colorSize) +
                                  static_cast<std::size_t>(row) * static_cast<std::size_t>(height));
  if (bytes.empty()) return {};
  const BYTE* const pixels = bytes.data() + colors * colorSize;
  // The values are stored without being multiplied by alpha here, so the format treats the file's
  // colours as already multiplied.
  QImage picture(width, height, QImage::Format_ARGB32_Premultiplied);
  for (int y = 0; y < height; ++y) {
    auto* const line = reinterpret_cast<QRgb*>(picture.scanLine(y));
    for (int x = 0; x < width; ++x) {
      const BYTE* pixel = pixels + y * row + x * 4;
      if (format == mapped) {
        // An index behind the colour table takes the last colour, which keeps the read inside the
        // table.
        const BYTE* const color =
            bytes.data() + std::min<int>(pixels[y * row + x], colors - 1) * colorSize;
        line[x] = qRgba(color[0], color[1], color[2], withAlpha ? color[3] : 255);
      } else {
        // The first of the four bytes is alpha, or ignored where the tag has none.
        line[x] = qRgba(pixel[1], pixel[2], pixel[3], withAlpha ? pixel[0] : 255);
      }
    }
  }
  return picture;
}

QImage readJpeg(Reader& reader) {
  std::span<const BYTE> bytes = reader.rest();
  // An end marker followed by a start marker; the real picture begins behind these four bytes.
  constexpr BYTE emptyPicture[] = {0xFF, 0xD9, 0xFF, 0xD8};  // some programs begin with one
  if (bytes.size() > 4 && std::ranges::equal(bytes.first(4), emptyPicture))
    bytes = bytes.subspan(4);
  const QImage picture = QImage::fromData(bytes.data(), static_cast<int>(bytes.size()));
  // A picture that can't be decoded has width 0 and passes through as a null image.
  return picture.width() > largestSide || picture.height() > largestSide ? QImage() : picture;
}

// Brought into the form of a file, which the player of sounds understands.
SoundData readSound(Reader& reader) {
  enum { native = 0, mp3 = 2, littleEndian = 3 };
  // Four bits of kind, two of rate and two flags make up one byte, so the whole numbers behind
  // them begin in the right place.
  const DWORD kind = reader.bits(4), rate = reader.bits(2);
  const WORD bytesEach = reader.flag() ? 2 : 1, channels = reader.flag() ? 2 : 1;
  reader.number(4);
  // MP3 data has one more word before its frames. The frames can stand as a file by themselves, so
  // they get no header.
  if (kind == mp3) reader.word();
  const std::span<const BYTE> samples = reader.rest();
  if (kind == mp3) return {{samples.begin(), samples.end()}};
  if (kind != native && kind != littleEndian) return {};
  struct {
    char riff[4] = {'R', 'I', 'F', 'F'};
    DWORD size = 0;
    char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    DWORD formatSize = 16;
    WORD format = 1, channels = 0;
    DWORD rate = 0, bytesInSecond = 0;
    WORD bytesAtOnce = 0, bits = 0;
    char data[4] = {'d', 'a', 't', 'a'};
    DWORD length = 0;
  } header;
  // The struct is copied byte by byte into the file, so padding between its fields would spoil the
  // header.
  static_assert(sizeof header == 44);
  header.channels = channels;
  header.bytesAtOnce = static_cast<WORD>(bytesEach * channels);
  header.bits = static_cast<WORD>(bytesEach * 8);
  // Halves 44100 for each step below 3: rate 3 is 44100, 2 is 22050, 1 is 11025 and 0 is 5512.
  header.rate = 44100u >> (3 - rate);
  header.bytesInSecond = header.rate * header.bytesAtOnce;
  header.length = static_cast<DWORD>(samples.size());
  // This size counts what follows its own field, so the first 8 bytes are left out: 1000 bytes of
  // samples give 1036.
  header.size = header.length + sizeof header - 8;
  const auto* const start = reinterpret_cast<const BYTE*>(&header);
  SoundData sound{{start, start + sizeof header}};
  sound.file.insert(sound.file.end(), samples.begin(), samples.end());
  return sound;
}

// --- Frames ---

Placement readOldPlacement(Reader& reader) {
  Placement placement;
  placement.character = reader.word();
  placement.depth = reader.word();
  placement.matrix = reader.matrix();
  // This older tag has no flag for a colour change; bytes left behind the matrix mean there is
  // one.
  if (!reader.atEnd()) placement.color = readColorChange(reader, false);
  return placement;
}

Placement readPlacement(Reader& reader) {
  enum { hasCharacter = 2, hasMatrix = 4, hasColor = 8 };
  // The flags tell which fields are there, and those must be read in this order. Other bits aren't
  // looked at; whatever the body still holds is dropped with it.
  const BYTE flags = reader.byte();
  Placement placement;
  placement.depth = reader.word();
  if (flags & hasCharacter) placement.character = reader.word();
  if (flags & hasMatrix) placement.matrix = reader.matrix();
  if (flags & hasColor) placement.color = readColorChange(reader, true);
  return placement;
}

// Behind a command that isn't known nobody can tell what is meant.
void readActions(Reader& reader, std::vector<Action>& actions, int& room) {
  // A zero ends the list, and so does the end of the data, since byte() gives 0 there. Each
  // command uses up room, which is the movie's changesLeft_. An unknown command ends the reading
  // but keeps those before it.
  for (BYTE code; room > 0 && (code = reader.byte()) != 0; --room) {
    // Commands from 0x80 on carry a length and that many bytes. Taking them out as a whole puts
    // the reader at the next command however many of them are used.
    Reader parameters(code >= 0x80 ? reader.take(reader.word()) : std::span<const BYTE>());
    switch (code) {
      case 0x04:
        actions.push_back({Action::next});
        break;
      case 0x05:
        actions.push_back({Action::previous});
        break;
      case 0x06:
        actions.push_back({Action::play});
        break;
      case 0x07:
        actions.push_back({Action::stop});
        break;
      case 0x81:
        actions.push_back({Action::goToFrame, parameters.word()});
        break;
      default:
        return;
    }
  }
}

// Holds what is left of the limits while the tags are read. It must be the same object for a movie
// and its clips, or nesting would multiply the limits.
class MovieReader {
 public:
  explicit MovieReader(Movie& movie) : movie_(movie) {}

  Timeline readTimeline(Reader& reader, int depth = 0) {
    Timeline frames;
    Frame frame;
    while (!reader.atEnd()) {
      const WORD head = reader.word();
      // The upper ten bits are the tag and the lower six the size: 0x0243 is tag 9 with 3 bytes. A
      // size of 0x3F says that the real one follows in four bytes.
      const int tag = head >> 6;
      std::size_t size = head & 0x3F;
      if (size == 0x3F) size = reader.number(4);
      // A reader of its own keeps a tag from reading into the next, and leaves the outer one at
      // the next tag whatever the body holds.
      Reader body(reader.take(size));
      // A tag cut off by the end of the data is dropped, and so are changes not yet closed by a
      // tagShowFrame. When a limit is hit inside a clip, the timelines around it stop at their
      // next tag too.
      if (tag == tagEnd || !reader.ok() || frameCount_ == mostFrames || changesLeft_ == 0) break;
      // The count is above zero once raised, so the second half of the condition just does the
      // counting.
      if (tag == tagShowFrame && ++frameCount_)
        frames.push_back(std::exchange(frame, Frame()));
      else if (--changesLeft_; !readChange(tag, body, frame))
        readDefinition(tag, body, depth);
    }
    return frames;
  }

 private:
  bool readChange(int tag, Reader& reader, Frame& frame) {
    switch (tag) {
      case tagPlaceObject:
        frame.changes.emplace_back(readOldPlacement(reader));
        return true;
      case tagPlaceObject2:
        frame.changes.emplace_back(readPlacement(reader));
        return true;
      case tagRemoveObject:
        // The character's number comes first and isn't needed: a depth is enough to remove what is
        // there.
        reader.word();
        frame.changes.emplace_back(Removal{reader.word()});
        return true;
      case tagRemoveObject2:
        frame.changes.emplace_back(Removal{reader.word()});
        return true;
      case tagStartSound: {
        constexpr BYTE syncStop = 0x20;
        const int sound = reader.word();
        frame.changes.emplace_back(SoundStart{sound, (reader.byte() & syncStop) != 0});
        return true;
      }
      case tagActions:
        readActions(reader, frame.actions, changesLeft_);
        return true;
      default:
        return false;
    }
  }

  void readDefinition(int tag, Reader& reader, int depth) {
    if (tag == tagBackground) {
      // There is one background for the movie, so a later tag replaces an earlier one, even from
      // within a clip.
      movie_.background = readColor(reader, false);
      return;
    }
    // Reads the part behind the character's number, so it must be called after that number was
    // read. Nothing is returned for an unknown tag or one over a limit.
    const auto character = [&]() -> std::optional<Character> {
      switch (tag) {
        case tagDefineShape:
        case tagDefineShape2:
        case tagDefineShape3:
          // The bounds are read just to get past them.
          reader.rectangle();
          return readShape(reader,
                           tag == tagDefineShape    ? 1
                           : tag == tagDefineShape2 ? 2
                                                    : 3,
                           movie_.characters, edgesLeft_);
        case tagDefineSound:
          return readSound(reader);
        case tagDefinePicture:
        case tagDefinePicture2:
          if (pictureBytes_ >= mostPictureBytes) return std::nullopt;
          return readPicture(reader, tag == tagDefinePicture2);
        case tagDefineJpeg:
          if (pictureBytes_ >= mostPictureBytes) return std::nullopt;
          return readJpeg(reader);
        case tagDefineClip:
          reader.word();  // how many frames it says to have
          // The main timeline has depth 0, so clips are read down to depth 8 and deeper ones are
          // left out.
          if (depth < deepestClip) return readTimeline(reader, depth + 1);
          return std::nullopt;
        default:
          return std::nullopt;
      }
    };
    const int number = reader.word();
    auto made = character();
    if (!made) return;
    if (const auto* const picture = std::get_if<QImage>(&*made))
      pictureBytes_ += picture->sizeInBytes();
    // emplace keeps the character that is already there, so the first definition of a number wins.
    movie_.characters.emplace(number, std::move(*made));
  }

  Movie& movie_;
  int frameCount_ = 0;
  int changesLeft_ = mostChanges;
  int edgesLeft_ = mostEdges;
  qsizetype pictureBytes_ = 0;
};

}  // namespace

QColor ColorChange::operator()(const QColor& color) const {
  const double parts[] = {color.redF(), color.greenF(), color.blueF(), color.alphaF()};
  double changed[4];
  // Clamped after adding, so a factor of 2 and an addition of -0.5 turn 0.6 into 0.7.
  for (int i = 0; i < 4; ++i) changed[i] = std::clamp(parts[i] * factor[i] + added[i], 0.0, 1.0);
  return QColor::fromRgbF(static_cast<float>(changed[0]), static_cast<float>(changed[1]),
                          static_cast<float>(changed[2]), static_cast<float>(changed[3]));
}

ColorChange ColorChange::operator*(const ColorChange& inner) const {
  ColorChange both;
  for (int i = 0; i < 4; ++i) {
    both.factor[i] = factor[i] * inner.factor[i];
    // The inner addition passes through the outer factor. With inner 0.5 and 0.2 and outer 0.5 and
    // 0.1 the result is factor 0.25 and addition 0.2. Nothing is clamped between the two changes.
    both.added[i] = factor[i] * inner.added[i] + added[i];
  }
  return both;
}

std::optional<Movie> Movie::read(std::span<const BYTE> file) {
  constexpr std::size_t headerSize = 8;
  if (file.size() < headerSize || file[1] != 'W' || file[2] != 'S') return std::nullopt;
  // Declared out here because body looks into it until the tags are read.
  std::vector<BYTE> plain;
  std::span<const BYTE> body = file.subspan(headerSize);
  if (file[0] == 'C') {
    // The stated size includes the 8 bytes of the header, which are not packed. If unpacking fails
    // the body is empty, and the check of reader.ok() below refuses the file.
    const std::size_t size = qFromLittleEndian<quint32>(file.data() + 4);
    if (size < headerSize || size > largestFile) return std::nullopt;
    plain = unpacked(body, size - headerSize);
    body = plain;
  } else if (file[0] != 'F') {
    return std::nullopt;
  }
  Reader reader(body);
  Movie movie;
  movie.stage = reader.rectangle();
  // The word holds 256ths: 0x0C00 is 12 frames a second. The lower bound also keeps a rate of 0
  // from users that divide by it.
  movie.rate = std::clamp(reader.word() / 256.0, 1.0, 60.0);
  reader.word();  // how many frames it says to have
  // Also refuses a stage whose right or bottom edge lies before its left or top, as its width or
  // height is negative.
  const bool isSound = reader.ok() && movie.stage.width() >= 1 && movie.stage.height() >= 1 &&
                       movie.stage.width() <= largestSide && movie.stage.height() <= largestSide;
  if (!isSound) return std::nullopt;
  movie.frames = MovieReader(movie).readTimeline(reader);
  if (movie.frames.empty()) return std::nullopt;
  return movie;
}

}  // namespace platform::flash
