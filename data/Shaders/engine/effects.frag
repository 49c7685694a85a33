// The camera's image on its way to the window.
in vec2 at;
out vec4 result;
uniform sampler2D image;
uniform sampler2D glow;
uniform vec4 blur;    // amount, centre
uniform vec4 filterBy; // colour, amount
uniform vec4 amounts; // grayscale, bloom, lens dirt, noise
uniform vec2 size;    // of the window in pixels
uniform float now;

float grayOf(vec3 c) { return dot(c, vec3(0.3, 0.59, 0.11)); }
float brightness(vec2 uv) { return grayOf(texture(image, uv).rgb); }

void main() {
    vec2 uv = at * 0.5 + 0.5;
#ifdef NOISE
    float line = floor(uv.y * 180.0);
    float jump = step(0.75, hash(vec2(line, floor(now * 24.0)))) * (hash(vec2(line, now)) - 0.5);
    uv.x += jump * 0.06 * amounts.w;
#endif
    vec3 c = texture(image, uv).rgb;
#ifdef SMOOTH
    // Blends along edges: steps of slanted lines become slopes. The brightness around the pixel tells the edge's way.
    vec2 pixel = 1.0 / vec2(textureSize(image, 0));
    float a = brightness(uv + vec2(-0.5, 0.5) * pixel), b = brightness(uv + vec2(0.5, 0.5) * pixel);
    float d = brightness(uv + vec2(-0.5, -0.5) * pixel), e = brightness(uv + vec2(0.5, -0.5) * pixel);
    float low = min(min(a, b), min(d, e)), high = max(max(a, b), max(d, e));
    vec2 along = vec2(d + e - a - b, a + d - b - e), steep = abs(along);
    along = clamp(along / (min(steep.x, steep.y) + (a + b + d + e) * 0.03 + 0.004), -2.5, 2.5) * pixel;
    vec3 near = 0.5 * (texture(image, uv - along * 0.17).rgb + texture(image, uv + along * 0.17).rgb);
    vec3 wide = 0.5 * near + 0.25 * (texture(image, uv - along * 0.5).rgb + texture(image, uv + along * 0.5).rgb);
    float reached = grayOf(wide); // beyond both sides of the edge: something else lies there
    c = reached < low || reached > high ? near : wide;
#endif
#ifdef BLUR // towards the centre; neighbours look at places in between, so that thin things smear instead of showing many times
    vec2 way = blur.yz - uv;
    int looks = blur.x > 0.1 ? 8 : 4;
    way *= blur.x * min(dot(way, way) * 4.0, 1.0) / float(looks);
    vec2 from = uv + way * fract(dot(gl_FragCoord.xy, vec2(0.5, 0.25)));
    vec3 smeared = c;
    for (int i = 0; i < looks; ++i) smeared += texture(image, from += way).rgb;
    c = mix(c, smeared / float(looks + 1), min(length(way * size) * 0.3, 1.0)); // hardly any: smoothed edges stay
#endif
#ifdef BLOOM
    vec4 light = texture(glow, uv);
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
