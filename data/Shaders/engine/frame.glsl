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
};
#define time eyeTime.w
