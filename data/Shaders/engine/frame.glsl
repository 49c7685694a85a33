// What all world shaders of one camera share. Sky and haze colours are as seen on screen, light is linear.
layout(std140) uniform Frame {
    mat4 viewProjection;
    mat4 sunView;       // world -> shadow map, 0..1
    vec4 eyeTime;       // position, scaled time
    vec4 sunDirection;  // towards the sun
    vec4 sunColor;
    vec4 ambientSky;
    vec4 ambientEquator;
    vec4 ambientGround;
    vec4 haze;          // colour, density per metre
    vec4 settings;      // exposure, wetness, size of a texel of the shadow map, strength of mirrored things
    vec4 daylight;      // on things that hold their light in their colours
    vec4 beamPlace;     // headlights: position, 1 / range^2
    vec4 beamWay;       // direction
    vec4 beamColor;     // daylight in the middle of the beam
};
#define time eyeTime.w

// What comes from the sky and the ground. The sky is brighter around the sun: walls in the shade differ.
vec3 ambientLight(vec3 normal) {
    vec3 light = mix(ambientEquator.rgb, normal.y > 0.0 ? ambientSky.rgb : ambientGround.rgb, abs(normal.y));
    return light * (1.0 + 0.3 * dot(normal, sunDirection.xyz));
}
