// Two rows of spectators on a flat card. uv: metres along and up.
// unlit
// twosided
float scatter(vec2 cell) {
    vec3 q = fract(vec3(cell.xyx) * 0.1031);
    q += dot(q, q.yzx + 33.33);
    return fract((q.x + q.y) * q.z);
}
void surface(inout Surface s) {
    for (int row = 0; row < 2; ++row) {
        float r = float(row), along = s.uv.x / 0.62 + 0.5 * r + 40.0 * r, who = floor(along), dice = scatter(vec2(who, 3.0 + r));
        if (dice < 0.12) continue;
        float x = (fract(along) - 0.5) * 0.62, jump = 0.16 * abs(sin(time * (3.5 + 2.0 * dice) + dice * 40.0)) * step(0.45, scatter(vec2(who, 9.0)));
        float y = (s.uv.y - 0.5 * r - jump) / (0.88 + 0.2 * dice);
        vec3 shirt = 0.25 + 0.7 * vec3(scatter(vec2(who, 1.0)), scatter(vec2(who, 2.0)), scatter(vec2(who, 5.0)));
        float arm = dice > 0.5 ? abs(abs(x) - 0.22 - 0.06 * (y - 1.4)) : 9.0;
        if (length(vec2(x, y - 1.62)) < 0.125) s.color *= mix(vec3(0.86, 0.64, 0.5), vec3(0.42, 0.27, 0.2), scatter(vec2(who, 7.0)));
        else if ((abs(x) < 0.21 && y > 0.82 && y < 1.48) || (arm < 0.05 && y > 1.3 && y < 1.95)) s.color *= shirt;
        else if (abs(abs(x) - 0.09) < 0.075 && y > -0.6 && y <= 0.82) s.color *= vec3(0.16, 0.18, 0.26) + 0.2 * dice;
        else continue;
        s.alpha = 1.0;
        return;
    }
    discard;
}
