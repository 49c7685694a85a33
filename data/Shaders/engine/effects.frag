// The camera's image on its way to the window.
// SPARING is for the software rasteriser, where each look at a picture counts, and one that blends four texels twice.
in vec2 uv;
out vec4 result;
uniform sampler2D image;
uniform sampler2D glow;
uniform vec4 blur;    // amount, centre
uniform vec4 filterBy; // colour, amount
uniform vec4 amounts; // grayscale, bloom, lens dirt, noise
uniform vec2 size;    // of the window in pixels
uniform float now;

float grayOf(vec3 c) { return dot(c, vec3(0.3, 0.59, 0.11)); }

#ifdef SPARING
#define look(picture, at) texelFetch(picture, ivec2((at) * vec2(textureSize(picture, 0))), 0)
const int kLooks = 6;
#else
#define look(picture, at) texture(picture, at)
const int kLooks = 9;
#endif

// Blends along edges: steps of slanted lines become slopes. Pixels are drawn in squares of four: each looks outwards, and
// together they know the edge's way.
vec3 smoothed(vec2 at) {
    vec2 texel = 1.0 / vec2(textureSize(image, 0));
    vec2 outwards = fract((gl_FragCoord.xy - vec2(0.0, size.y)) * 0.5) * 4.0 - 2.0; // the squares begin at the top
    float light = grayOf(texture(image, at + outwards * texel * 0.3).rgb);
    vec2 along = vec2(-dFdy(light), dFdx(light)), steep = abs(along);
    along *= texel * 0.8 / (max(steep.x, steep.y) + light * 0.08 + 0.01);
    return 0.5 * (texture(image, at - along).rgb + texture(image, at + along).rgb);
}

// Towards the centre; neighbours look at places in between, so that thin things smear instead of showing many times.
vec3 blurred(vec2 at) {
    vec2 way = blur.yz - at;
    way *= blur.x * min(dot(way, way) * 4.0, 1.0) / float(kLooks);
    at += way * fract(dot(gl_FragCoord.xy, vec2(0.5, 0.25)));
    vec3 sum = vec3(0.0);
    for (int i = 0; i < kLooks; ++i) sum += look(image, at + way * float(i)).rgb;
    return sum / float(kLooks);
}

void main() {
    vec2 at = uv;
#ifdef NOISE
    float line = floor(uv.y * 180.0);
    float jump = step(0.75, hash(vec2(line, floor(now * 24.0)))) * (hash(vec2(line, now)) - 0.5);
    at.x = clamp(at.x + jump * 0.06 * amounts.w, 0.0, 0.999);
#endif
#if defined(BLUR)
    vec3 c = blurred(at);
#elif defined(SMOOTH)
    vec3 c = smoothed(at);
#else
    vec3 c = texture(image, at).rgb;
#endif
#ifdef BLOOM
#ifdef SPARING // neighbours look at different texels, and the eye blends them
    vec2 scatter = fract(gl_FragCoord.xy * mat2(0.7549, 0.5698, 0.5, 0.25)) - 0.5;
    at = clamp(at + scatter / vec2(textureSize(glow, 0)), 0.0, 0.999);
#endif
    vec4 light = look(glow, at);
    c += light.rgb * (amounts.y + light.a * amounts.z);
#endif
#ifdef TONE
    float gray = grayOf(c);
    c = mix(c, vec3(gray), amounts.x);
    c = mix(c, mix(c, filterBy.rgb * gray * 1.4, 0.75), filterBy.w);
#endif
#ifdef NOISE
    c += (hash(gl_FragCoord.xy + fract(now) * 91.0) - 0.5) * 0.35 * amounts.w;
    c *= 1.0 - 0.25 * amounts.w * step(0.5, fract(uv.y * size.y * 0.25));
#endif
    result = vec4(c, 1.0);
}
