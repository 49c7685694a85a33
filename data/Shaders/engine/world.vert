layout(location = 0) in vec3 inPosition;
layout(location = 1) in vec4 inNormal;
layout(location = 2) in vec2 inUv;
layout(location = 3) in vec4 inColor;
uniform mat4 world;
out vec2 uv;
out vec4 tint;
out vec3 place;
#ifdef LIT
out vec3 normal;
#ifndef MIRRORS
out vec3 ambient;
out vec3 sunlight;
#endif
#endif

void main() {
    vec4 p = world * vec4(inPosition, 1.0);
    place = p.xyz;
    uv = inUv;
    tint = inColor;
    gl_Position = viewProjection * p;
#ifdef LIT
    normal = normalize(mat3(world) * inNormal.xyz);
#ifndef MIRRORS
    ambient = mix(ambientEquator.rgb, normal.y > 0.0 ? ambientSky.rgb : ambientGround.rgb, abs(normal.y));
    sunlight = sunColor.rgb * max(dot(normal, sunDirection.xyz), 0.0);
#endif
#endif
}
