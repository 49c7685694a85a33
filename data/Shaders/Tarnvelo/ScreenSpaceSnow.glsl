// Whitens what faces upwards, as told by the depth of the image.
// property _CamToWorldX 1 0 0 0
// property _CamToWorldY 0 1 0 0
// property _CamToWorldZ 0 0 1 0
// property _Lens 1 1 0.3 1000
// property _SnowColor 1 1 1 1
// property _BottomThreshold 0
// property _TopThreshold 1
// property _SnowTexScale 0.1
// texture _MainTex
// texture _SnowTex
// texture _CameraDepthTexture
vec3 placeAt(vec2 uv) { // as the camera sees it, in metres
    vec2 rim = 0.5 / vec2(textureSize(_CameraDepthTexture, 0));
    uv = clamp(uv, rim, 1.0 - rim);
    float depth = sample_CameraDepthTexture(uv).r * 2.0 - 1.0;
    float metres = 2.0 * _Lens.z * _Lens.w / (_Lens.w + _Lens.z - depth * (_Lens.w - _Lens.z));
    return vec3((uv * 2.0 - 1.0) * _Lens.xy, 1.0) * metres;
}
// Of two ways along the surface the one that crosses no edge; beyond the image there is none.
vec3 nearer(vec3 a, vec3 b) { return dot(b, b) == 0.0 || (dot(a, a) > 0.0 && abs(a.z) < abs(b.z)) ? a : b; }
vec4 image(vec2 uv) {
    vec4 color = sample_MainTex(uv);
    vec2 pixel = 1.0 / vec2(textureSize(_CameraDepthTexture, 0));
    vec3 place = placeAt(uv);
    vec3 right = nearer(placeAt(uv + vec2(pixel.x, 0.0)) - place, place - placeAt(uv - vec2(pixel.x, 0.0)));
    vec3 up = nearer(placeAt(uv + vec2(0.0, pixel.y)) - place, place - placeAt(uv - vec2(0.0, pixel.y)));
    vec3 normal = normalize(cross(up, right)); // towards the camera
    // The matrix leads from the world to the camera: its rows, turned into columns, lead back.
    mat3 back = mat3(_CamToWorldX.xyz, _CamToWorldY.xyz, _CamToWorldZ.xyz);
    vec3 world = back * (place - vec3(_CamToWorldX.w, _CamToWorldY.w, _CamToWorldZ.w));
    float cover = smoothstep(_BottomThreshold.x, _TopThreshold.x, (back * normal).y) * step(place.z, _Lens.w * 0.99);
    return vec4(mix(color.rgb, _SnowColor.rgb * sample_SnowTex(world.xz * _SnowTexScale.x).rgb, cover), 1.0);
}
