/*
 * Turns resource files into textures, render targets, sprites, meshes, shaders and materials, and
 * keeps the rules by which these change afterwards. Loaders return null when there is no file and
 * report a faulty one as an error with its name, whereas Texture::decode answers a faulty picture
 * with null. A material fetches its shader and pictures through Resources. A stored picture is
 * first asked for its size alone; recallPixels reads its pixels when they are needed and
 * dropPixels frees them. Textures, meshes and materials raise their version when changed, so that
 * whoever keeps something made from them can tell it is out of date.
 */
#include <algorithm>
#include <sstream>
#include <utility>

#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/PictureData.h"
#include "engine/graphics/Renderer.h"
#include "engine/ui/WorldCover.h"

#include <png.h>
#include <turbojpeg.h>

namespace {

// Without a slash rfind gives npos, and npos + 1 is 0, so the whole path is the name;
// "cars/red/body" gives "body".
std::string baseName(const std::string& path) { return path.substr(path.rfind('/') + 1); }

// Pictures come from players too: sizes are checked before anything is reserved.
bool isSize(std::int64_t width, std::int64_t height, int largest) {
    // The parameters are 64 bits wide so that libpng's unsigned sizes arrive as they are; as int,
    // a huge one could turn negative.
    return width > 0 && height > 0 && width <= largest && height <= largest;
}

// A texture that knows its size but has no pixels yet; the empty vector is what recallPixels looks
// for.
std::shared_ptr<Texture> sized(int width, int height) {
    auto texture = std::make_shared<Texture>();
    texture->width = width, texture->height = height;
    return texture;
}

// Readers of pictures: all of it, or its size alone. Null when damaged or larger.
// Files start with the upper edge, textures with the lower one.
std::shared_ptr<Texture> readPng(std::span<const std::byte> file, int largest, bool all) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    // Frees what libpng holds on each way out, also after a failed header or when only the size
    // was wanted.
    std::unique_ptr<png_image, void (*)(png_image*)> freed(&image, &png_image_free);
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size()) || !isSize(image.width, image.height, largest))
        return nullptr;
    if (!all) return sized(static_cast<int>(image.width), static_cast<int>(image.height));
    // Asks libpng to convert whatever the file holds, palette or grey too, to the 4 bytes per
    // pixel that Texture::create reserves.
    image.format = PNG_FORMAT_RGBA;
    auto texture = Texture::create(static_cast<int>(image.width), static_cast<int>(image.height));
    // A negative row length makes libpng write the rows from the bottom up, though it still gets
    // the start of the buffer. That puts the picture's lower edge into row 0.
    const auto row = static_cast<png_int_32>(image.width * 4);
    return png_image_finish_read(&image, nullptr, texture->pixels.data(), -row, nullptr) ? texture : nullptr;
}

std::shared_ptr<Texture> readJpeg(std::span<const std::byte> file, int largest, bool all) {
    std::unique_ptr<void, int (*)(tjhandle)> reader(tjInitDecompress(), &tjDestroy);
    const auto* bytes = reinterpret_cast<const unsigned char*>(file.data());
    int width = 0, height = 0, sampling = 0, colours = 0;
    if (tjDecompressHeader3(reader.get(), bytes, file.size(), &width, &height, &sampling, &colours) != 0 ||
        !isSize(width, height, largest))
        return nullptr;
    if (!all) return sized(width, height);
    auto texture = Texture::create(width, height);
    // BOTTOMUP puts the lower edge into row 0. STOPONWARNING turns a cut-off file into a failure
    // instead of a half-filled picture, and LIMITSCANS ends progressive files with an absurd
    // number of scans, which would take very long.
    const int flags = TJFLAG_BOTTOMUP | TJFLAG_STOPONWARNING | TJFLAG_LIMITSCANS;
    return tjDecompress2(reader.get(), bytes, file.size(), texture->pixels.data(), width, 0, height, TJPF_RGBA, flags) == 0
               ? texture
               : nullptr;
}

std::shared_ptr<Texture> readPicture(std::span<const std::byte> file, int largest, bool all) {
    // The signature is 8 bytes long, so the size is tested before they are read. Whatever isn't a
    // PNG goes to the JPEG reader, which refuses it by its header if it isn't one either.
    const bool png = file.size() > 8 && png_sig_cmp(reinterpret_cast<png_const_bytep>(file.data()), 0, 8) == 0;
    return (png ? readPng : readJpeg)(file, largest, all);
}

// Pixels a side. A full picture of this size takes 8192 * 8192 * 4 bytes, which is 256 MiB.
constexpr int kLargest = 8192;

// One of the game's own. Those in its own form have their mipmaps behind the pixels, for the renderer.
std::shared_ptr<Texture> readStored(const ResourceBytes& file, bool all) try {
    std::shared_ptr<Texture> texture;
    if (file.file.ends_with(".pic")) {
        PictureData picture = (all ? PictureData::decode : PictureData::decodeSize)(file.bytes);
        texture = sized(picture.width, picture.height);
        texture->pixels = std::move(picture.pixels);
        // The vector gets longer than width * height * 4 here. The picture itself stays at the
        // front, so code that counts rows from 0 to height, such as scaled(), reads it unchanged.
        texture->pixels.insert(texture->pixels.end(), picture.mipmaps.begin(), picture.mipmaps.end());
    } else if (texture = readPicture(file.bytes, kLargest, all); !texture)
        throw std::runtime_error("not a picture that can be read");
    return texture;
} catch (const std::runtime_error& fault) {
    // The readers don't know which file they work on, so its name is added here, for both forms of
    // picture.
    throw DataError(file.file + ": " + fault.what());
}

} // namespace

// --- textures

std::shared_ptr<Texture> Texture::create(int width, int height, Format format, std::vector<std::uint8_t> pixels) {
    auto texture = std::make_shared<Texture>();
    texture->width = std::max(width, 1);
    texture->height = std::max(height, 1);
    texture->format = format;
    texture->pixels = std::move(pixels);
    // Missing pixels are filled with 0 and surplus ones cut off, so the vector always fits the
    // size. The factors are widened before multiplying: 30000 * 30000 * 4 would overflow an int.
    texture->pixels.resize(static_cast<std::size_t>(texture->width) * static_cast<std::size_t>(texture->height) *
                           (format == Format::RGBA ? 4 : 1));
    // Marks all rows as changed, since no renderer has seen any of them.
    texture->lastChanged = texture->height;
    return texture;
}

std::shared_ptr<Texture> Texture::decode(std::span<const std::byte> file, int largestSide) {
    return readPicture(file, largestSide, true);
}

void Texture::dropPixels() const {
    // Only an untouched picture may go: once changedRows has raised the version, the file can't
    // bring the pixels back. Swapping with an empty vector gives the memory back, which clear()
    // would not.
    if (stored && version == 1) std::vector<std::uint8_t>().swap(pixels);
}

void Texture::recallPixels() const {
    // Decodes the whole file anew and takes the pixels out of the passing texture. As load() asked
    // only for the size, damage further into the file can first show here, as a DataError.
    if (pixels.empty() && stored) pixels = std::move(readStored(*stored, true)->pixels);
}

std::shared_ptr<Texture> Texture::load(const std::string& path) {
    for (const char* extension : {".pic", ".png", ".jpg"})
        if (const auto file = Resources::read(path + extension)) {
            // The size is enough for laying out sprites and materials; decoding waits for
            // recallPixels, which needs `stored` set below.
            auto texture = readStored(*file, false);
            texture->name = baseName(path);
            texture->stored = std::make_shared<ResourceBytes>(*file);
            return texture;
        }
    if (!Resources::read(path + ".target.json")) return nullptr;
    return Resources::load<RenderTexture>(path);
}

std::shared_ptr<Texture> Texture::white() {
    // One texture shared by all callers: writing to its pixels would change it for everybody.
    static auto texture = create(1, 1, Format::RGBA, {255, 255, 255, 255});
    return texture;
}

void Texture::changedRows(int from, int to) {
    from = maths::clamp(from, 0, height);
    to = maths::clamp(to, 0, height);
    // The range runs from the first row up to but without the last, so first >= last means that
    // nothing is waiting. Otherwise the two are joined with all between them: rows 2 to 5 and then
    // 10 to 12 become 2 to 12.
    if (firstChanged >= lastChanged)
        firstChanged = from, lastChanged = to;
    else
        firstChanged = std::min(firstChanged, from), lastChanged = std::max(lastChanged, to);
    ++version;
}

std::shared_ptr<Texture> Texture::scaled(int newWidth, int newHeight) const {
    // The pixels may have been dropped after the renderer took them.
    recallPixels();
    auto result = create(newWidth, newHeight, format);
    result->name = name;
    int channels = format == Format::RGBA ? 4 : 1;
    for (int y = 0; y < result->height; ++y) // mean of the pixels that fall into each new one
        for (int x = 0; x < result->width; ++x) {
            // Neighbours share their border, so no pixel is left out or counted twice when
            // shrinking: 5 columns into 2 give 0 to 1 and 2 to 4. When enlarging, 2 into 4, the
            // first would run from 0 to 0; the max makes it one pixel wide and keeps the division
            // below from dividing by 0.
            int x0 = x * width / result->width, x1 = std::max(x0 + 1, (x + 1) * width / result->width);
            int y0 = y * height / result->height, y1 = std::max(y0 + 1, (y + 1) * height / result->height);
            for (int c = 0; c < channels; ++c) {
                int sum = 0;
                for (int sy = y0; sy < y1; ++sy)
                    for (int sx = x0; sx < x1; ++sx) sum += pixels[static_cast<std::size_t>((sy * width + sx) * channels + c)];
                result->pixels[static_cast<std::size_t>((y * result->width + x) * channels + c)] =
                    static_cast<std::uint8_t>(sum / ((x1 - x0) * (y1 - y0)));
            }
        }
    return result;
}

std::shared_ptr<RenderTexture> RenderTexture::create(int width, int height, Kind kind) {
    auto texture = std::make_shared<RenderTexture>();
    texture->width = std::max(width, 1);
    texture->height = std::max(height, 1);
    texture->kind = kind;
    // Without repeating, the opposite edge doesn't bleed in at the border. `pixels` stays empty
    // here; readBack() is there to fill it.
    texture->repeats = texture->mipmaps = false;
    return texture;
}

std::shared_ptr<RenderTexture> RenderTexture::load(const std::string& path) {
    auto data = Resources::loadData(path + ".target");
    if (!data) return nullptr;
    // A side that the file leaves out stays 256: a width of 512 alone gives 512 x 256.
    int size[2] = {256, 256};
    for (const DataNode& item : data->items) {
        if (item.name == "width")
            fields::read(size[0], item, {});
        else if (item.name == "height")
            fields::read(size[1], item, {});
        else
            item.fail("a render target has a width and a height, no '" + item.name + "'");
    }
    auto texture = create(size[0], size[1]);
    texture->name = baseName(path);
    return texture;
}

bool RenderTexture::readBack() { return Renderer::current() && Renderer::current()->readBack(*this); }

std::shared_ptr<Sprite> Sprite::create(std::shared_ptr<Texture> texture, Vec2 pivot) {
    if (!texture) return nullptr;
    auto sprite = std::make_shared<Sprite>();
    sprite->name = texture->name;
    // Size and name are taken before the move below, which leaves `texture` null.
    sprite->region = {0, 0, static_cast<float>(texture->width), static_cast<float>(texture->height)};
    sprite->texture = std::move(texture);
    sprite->pivot = pivot;
    return sprite;
}

std::shared_ptr<Sprite> Sprite::load(const std::string& path) {
    // Without a .sprite file the picture files are looked for first, because Texture::load would
    // also accept a render target of that name. A .sprite file may name one.
    auto data = Resources::loadData(path + ".sprite");
    if (!data)
        return Resources::read(path + ".pic") || Resources::read(path + ".png") || Resources::read(path + ".jpg")
                   ? create(Resources::load<Texture>(path))
                   : nullptr;
    const DataNode* from = data->find("texture");
    // Starts from the whole texture, so a file that gives only a border keeps the full region and
    // a centred pivot.
    auto sprite = create(Resources::load<Texture>(from ? from->text : path));
    if (!sprite) return nullptr;
    sprite->name = baseName(path);
    for (const DataNode& item : data->items) {
        if (item.name == "border")
            fields::read(sprite->border, item, {});
        else if (item.name == "pivot")
            fields::read(sprite->pivot, item, {});
        else if (item.name == "region")
            fields::read(sprite->region, item, {});
        else if (item.name != "texture")
            item.fail("a sprite has texture, region, border and pivot, no '" + item.name + "'");
    }
    return sprite;
}

Rect Sprite::uv() const {
    if (!texture) return {0, 0, 1, 1};
    auto w = static_cast<float>(texture->width), h = static_cast<float>(texture->height);
    // A region of 64 x 128 at x = 64 in a texture of 256 x 128 gives x 0.25, y 0, width 0.25,
    // height 1.
    return {region.x / w, region.y / h, region.width / w, region.height / h};
}

// --- meshes

std::shared_ptr<Mesh> Mesh::create(MeshData data) {
    auto mesh = std::make_shared<Mesh>();
    mesh->data = std::move(data);
    // Computes the bounds, which would otherwise stay at 0.
    mesh->changed();
    return mesh;
}

std::shared_ptr<Mesh> Mesh::load(const std::string& path) {
    std::vector<Color> paint;
    auto bytes = Resources::read(path + ".mesh");
    try {
        if (!bytes) {
            bytes = Resources::read(path + ".paint");
            // A .paint file holds colours and names the mesh that wears them. Until the assignment
            // `bytes` is still the .paint file, so a fault in decoding it is reported under its
            // name; afterwards faults carry the mesh's.
            if (bytes) bytes = Resources::read(MeshData::decodePaint(bytes->bytes, paint) + ".mesh");
            if (!bytes) return nullptr;
        }
        MeshData data = MeshData::decode(bytes->bytes);
        // Colours belong to vertices by their index, so a mesh exported anew with another vertex
        // count can't take the old paint. The catch below puts the mesh's file name in front.
        if (!paint.empty() && paint.size() != data.positions.size()) throw std::runtime_error("does not fit " + path + ".paint");
        if (!paint.empty()) data.colors = std::move(paint);
        auto mesh = create(std::move(data));
        mesh->name = baseName(path);
        return mesh;
    } catch (const std::runtime_error& fault) {
        throw DataError(bytes->file + ": " + fault.what());
    }
}

void Mesh::changed() {
    minimum = data.minimum();
    maximum = data.maximum();
    ++version;
}

// --- shaders and materials

const Shader::Property* Shader::find(std::string_view property) const {
    // The pointer leads into `properties` and holds only until that vector changes.
    for (const Property& p : properties)
        if (p.name == property) return &p;
    return nullptr;
}

std::shared_ptr<Shader> Shader::load(const std::string& name) {
    auto bytes = Resources::read("Shaders/" + name + ".glsl");
    if (!bytes) return nullptr;
    auto shader = std::make_shared<Shader>();
    shader->name = name;
    shader->source = bytes->text();
    shader->moves = shader->source.find("time") != std::string::npos; // a comment that has the word only costs some frames
    std::istringstream lines(shader->source);
    std::string line;
    // Only the unbroken run of // lines at the top is read; an empty line ends it. Lines that
    // start with an unknown word are skipped, so plain remarks may stand among them, but not ones
    // that begin with a keyword such as "blend".
    for (int number = 1; std::getline(lines, line) && line.starts_with("//"); ++number) {
        std::istringstream words(line.substr(2));
        std::string word, value;
        words >> word;
        auto fail = [&](const std::string& what) { throw DataError(bytes->file + ":" + std::to_string(number) + ": " + what); };
        if (word == "property" || word == "texture") {
            Property property;
            words >> property.name;
            if (property.name.empty()) fail("'" + word + "' needs a name");
            property.isTexture = word == "texture";
            // Takes up to four numbers and leaves the rest 0: "property _Glossiness 0.5" gives
            // (0.5, 0, 0, 0).
            for (int i = 0; i < 4 && words >> property.value[i];) ++i;
            shader->properties.push_back(property);
        } else if (word == "blend") {
            words >> value;
            if (value == "alpha")
                shader->blend = Blend::Alpha;
            else if (value == "additive")
                shader->blend = Blend::Additive;
            else if (value == "multiply")
                shader->blend = Blend::Multiply;
            else
                fail("blend is alpha, additive or multiply, not '" + value + "'");
            // Something seen through must not hide what is drawn after it behind it.
            shader->writesDepth = false;
            // Added, not assigned, as "queue" does too: "blend alpha" and "queue 5" give 105 in
            // either order.
            shader->queue += 100;
        } else if (word == "twosided")
            shader->twoSided = true;
        else if (word == "unlit")
            shader->lit = false;
        else if (word == "interface")
            shader->forInterface = true;
        else if (word == "nodepth")
            shader->testsDepth = shader->writesDepth = false;
        else if (word == "queue") {
            int queue = 0;
            words >> queue;
            shader->queue += queue;
        }
    }
    return shader;
}

std::shared_ptr<Material> Material::create(const std::string& shader) {
    auto material = std::make_shared<Material>();
    if (!material->setShader(shader)) return nullptr;
    return material;
}

namespace {
std::vector<std::weak_ptr<Material>>& loadedMaterials() {
    // Weak, so that waiting in this list keeps no material alive; takeLoaded passes over those
    // that are gone.
    static std::vector<std::weak_ptr<Material>> list;
    return list;
}
} // namespace

std::vector<std::shared_ptr<Material>> Material::takeLoaded() {
    std::vector<std::shared_ptr<Material>> materials;
    // The list is emptied before the loop, so each loaded material is handed out once.
    for (const std::weak_ptr<Material>& loaded : std::exchange(loadedMaterials(), {}))
        if (auto material = loaded.lock()) materials.push_back(std::move(material));
    return materials;
}

static std::shared_ptr<Material> readMaterial(const std::string& path) {
    auto bytes = Resources::read(path + ".mat");
    if (!bytes) return nullptr;
    DataNode data = DataNode::parseJson(bytes->text(), bytes->file);
    std::string shader(data.textOf("shader", "lit"));
    auto material = Material::create(shader);
    // Points at the "shader" entry, or at the whole file when the default "lit" was taken.
    if (!material) (data.find("shader") ? data.find("shader") : &data)->fail("there is no shader '" + shader + "'");
    material->name = baseName(path);
    static const std::map<std::string, std::string, std::less<>> kShort = {{"color", "_Color"},
                                                                           {"texture", "_MainTex"},
                                                                           {"metallic", "_Metallic"},
                                                                           {"smoothness", "_Glossiness"},
                                                                           {"emission", "_EmissionColor"}};
    for (const DataNode& item : data.items) {
        if (item.name == "shader") continue;
        bool scale = item.name.ends_with(".scale"); // "texture.scale": [x, y] or [x, y, offset x, offset y]
        // ".scale" has 6 characters: "texture.scale" becomes "texture", then "_MainTex" by the
        // table.
        std::string property = scale ? item.name.substr(0, item.name.size() - 6) : item.name;
        if (auto found = kShort.find(property); found != kShort.end()) property = found->second;
        // Compares the name as written, so "_Color" in a file still reaches the tint.
        if (item.name == "color" && material->has("_Color0")) property = "_Color0"; // of the paint; _Color tints all of it
        const Shader::Property* known = material->shader()->find(property);
        // The setters ignore unknown properties in silence; in a file that would hide a misspelt
        // name.
        if (!known) item.fail("the shader '" + shader + "' has no '" + item.name + "'");
        if (scale) {
            Vec4 v(1, 1, 0, 0);
            if (item.items.size() == 4)
                fields::read(v, item, {});
            else {
                // Two numbers are the scale alone: [2, 3] gives (2, 3, 0, 0), with no offset.
                Vec2 two;
                fields::read(two, item, {});
                v = {two.x, two.y, 0, 0};
            }
            material->setTextureScale(property, {v.x, v.y}, {v.z, v.w});
        } else if (known->isTexture) {
            auto texture = Resources::load<Texture>(item.text);
            if (!texture) item.fail("there is no picture '" + item.text + "'");
            material->setTexture(property, texture);
        } else {
            // Text without a leading '#' fills x alone: 0.9 gives (0.9, 0, 0, 0), the form that
            // setFloat writes and getFloat reads.
            Vec4 v(0);
            if (item.kind == DataNode::Kind::Text && !item.text.starts_with('#'))
                fields::read(v.x, item, {});
            else
                fields::read(v, item, {});
            material->setVector(property, v);
        }
    }
    return material;
}

std::shared_ptr<Material> Material::load(const std::string& path) {
    auto material = readMaterial(path);
    // Only materials from files are listed; those from create() and copy() are not.
    if (material) loadedMaterials().push_back(material);
    return material;
}

bool Material::setShader(const std::string& name) {
    auto shader = Resources::load<Shader>(name);
    if (!shader) return false;
    // `values_` is left alone. Values that the new shader doesn't know stay stored but read as
    // nothing, and count again after a change back.
    shader_ = std::move(shader);
    ++version;
    return true;
}

bool Material::has(std::string_view property) const { return shader_ && shader_->find(property); }

// All setters go through here: an unknown property gives null and leaves the version as it is; a
// known one raises it, even if the same value is set again, and gets an entry if it had none.
Material::Value* Material::edit(std::string_view property) {
    if (!has(property)) return nullptr;
    ++version;
    return &values_[std::string(property)];
}

void Material::setVector(std::string_view property, Vec4 value) {
    // isSet tells a vector that was given from an entry that only a texture or scale created;
    // getVector answers the latter with the shader's default, not with 0.
    if (Value* v = edit(property)) v->vector = value, v->isSet = true;
}
void Material::setTexture(std::string_view property, std::shared_ptr<Texture> texture) {
    if (Value* v = edit(property)) v->texture = std::move(texture);
}
void Material::setTextureScale(std::string_view property, Vec2 scale, Vec2 offset) {
    if (Value* v = edit(property)) v->scale = {scale, offset};
}

Vec4 Material::getVector(std::string_view property) const {
    const Shader::Property* known = shader_ ? shader_->find(property) : nullptr;
    if (!known) return Vec4(0);
    auto found = values_.find(property);
    return found != values_.end() && found->second.isSet ? found->second.vector : known->value;
}
std::shared_ptr<Texture> Material::getTexture(std::string_view property) const {
    auto found = values_.find(property);
    // has() is asked as well, because the entry may stem from an earlier shader.
    return found != values_.end() && has(property) ? found->second.texture : nullptr;
}
Vec4 Material::getTextureScale(std::string_view property) const {
    auto found = values_.find(property);
    return found != values_.end() && has(property) ? found->second.scale : Vec4(1, 1, 0, 0);
}
