layout(location = 0) in vec3 inPosition;
layout(location = 1) in vec4 inNormal;
layout(location = 2) in vec2 inUv;
layout(location = 3) in vec4 inColor;
uniform mat4 world;
out vec2 uv;
out vec4 tint;
out vec3 place;
out float clear; // share that haze leaves
#ifdef BEAM
out vec3 inBeam; // metres to the right, up and ahead of the headlights
#endif
#ifdef LIT
out vec3 normal;
#ifndef MIRRORS
out vec3 ambient; // with the sun's, where nothing can cast a shadow
#ifdef SHADOWS
out vec3 sunlight;
#endif
#endif
#endif

void main() {
    vec4 p = world * vec4(inPosition, 1.0);
    place = p.xyz;
    uv = inUv;
    tint = inColor;
    gl_Position = viewProjection * p;
    clear = exp2(-distance(eyeTime.xyz, place) * haze.w);
#ifdef BEAM
    vec3 to = place - beamPlace.xyz, right = normalize(cross(vec3(0.0, 1.0, 0.0), beamWay.xyz));
    inBeam = vec3(dot(to, right), dot(to, cross(beamWay.xyz, right)), dot(to, beamWay.xyz));
#endif
#ifdef LIT
    normal = normalize(mat3(world) * inNormal.xyz);
#ifndef MIRRORS
    ambient = ambientLight(normal);
    vec3 sun = sunColor.rgb * max(dot(normal, sunDirection.xyz), 0.0);
#ifdef SHADOWS
    sunlight = sun;
#else
    ambient += sun;
#endif
#endif
#endif
}
