/**
 * What stands on the table of a `StillLife`: GLSL that puts bodies at the point `p`, each with its colour. One unit is about
 * a hand's breadth, the table is at `p.y = 0`, and `time` goes from 0 to 1 in a film.
 */
export const stillLifes: Record<string, string> = {
  boxes: `
    vec3 card = vec3(.78, .63, .46), tape = vec3(.9, .83, .7);
    for (int i = 0; i < 4; i++) {
      vec3 at = vec3[4](vec3(-.85, .55, 0), vec3(.5, .55, .15), vec3(-.3, 1.55, 0), vec3(1.55, .35, .9))[i];
      vec3 size = vec3[4](vec3(.65, .55, .6), vec3(.62, .55, .6), vec3(.55, .45, .5), vec3(.38, .35, .4))[i];
      vec3 q = turned(p - at, float(i) * .35 - .2);
      put(box(q, size, .03), abs(q.z) < .09 && q.y > -size.y * .1 ? tape : card);
    }`,
  gears: `
    float angle = time * 6.2832 / 10.;
    put(gear(p - vec3(-.75, .22, 0), 1.05, 20., angle), vec3(.72, .75, .79));
    put(gear(p - vec3(.98, .22, .2), .62, 12., -angle * 20. / 12. + .18), vec3(.86, .68, .4));
    put(gear(p - vec3(.25, .22, -1.42), .62, 12., -angle * 20. / 12. + .1), vec3(.45, .5, .58));
    put(can(p - vec3(-.75, .3, 0), .2, .3, .04), vec3(.36, .39, .45));`,
  solar: `
    for (int i = 0; i < 2; i++) {
      vec3 q = turned(p - vec3(float(i) * 1.9 - .95, .95, float(i) * -.2), .12);
      q.yz = mat2(.82, -.57, .57, .82) * q.yz;
      vec2 cell = abs(fract(q.xz * 4.) - .5);
      put(box(q, vec3(.86, .04, 1.1), .02), max(abs(q.x) - .8, abs(q.z) - 1.04) > 0. || q.y < 0. ? vec3(.8, .82, .85)
        : max(cell.x, cell.y) > .465 ? vec3(.62, .7, .82) : vec3(.13, .22, .42));
      put(box(p - vec3(float(i) * 1.9 - .95, .5, -.45), vec3(.05, .5, .05), .01), vec3(.7, .72, .75));
    }`,
  containers: `
    for (int i = 0; i < 5; i++) {
      vec3 at = vec3[5](vec3(-.85, .4, 0), vec3(-.75, .4, -1.), vec3(-.7, 1.22, -.1), vec3(1.05, .4, -.3), vec3(1., 1.65, -.3))[i];
      if (i == 4) at.y += .3 * sin(time * 6.2832);
      vec3 tint = vec3[5](vec3(.2, .38, .66), vec3(.8, .48, .24), vec3(.86, .87, .88), vec3(.3, .53, .47), vec3(.73, .27, .24))[i];
      vec3 q = turned(p - at, i > 2 ? 1.4 : 0.);
      put(box(q, vec3(.95, .39, .42), .02) + .012 * sin(q.x * 55.), tint);
      if (i == 4) put(can(p - at - vec3(0, 3.4, 0), .015, 3., .0), vec3(.3));
    }`,
  park: `
    put(box(p, vec3(2.2, .05, 1.7), .04), vec3(.68, .78, .64));
    put(box(p - vec3(0, .01, .25), vec3(2.2, .05, .13), .01), vec3(.82, .83, .84));
    for (int i = 0; i < 8; i++) {
      float x = float(i % 4) - 1.5, back = float(i / 4), tall = vec4(.3, .5, .25, .38)[i % 4] + back * vec4(.35, .5, .3, .15)[i % 4];
      vec3 q = p - vec3(x * 1.02, tall, .85 - back * 1.4);
      put(box(q, vec3(.32, tall, .28), .02), fract(q.y * 5.5) < .45 && abs(q.y) < tall - .07 ? vec3(.5, .64, .76) : vec3(.95, .94, .92));
      put(length(p - vec3(x * 1.02 + .5, .22, .62 - back * .75)) - .14, vec3(.42, .6, .4));
    }`,
  books: `
    for (int i = 0; i < 4; i++) {
      vec3 q = turned(p - vec3(-.3, .16 + float(i) * .32, 0), vec4(.1, -.12, .2, -.05)[i]);
      vec3 cover = vec3[4](vec3(.23, .36, .6), vec3(.83, .7, .46), vec3(.74, .38, .33), vec3(.36, .52, .47))[i];
      float pages = box(q - vec3(.03, 0, .03), vec3(1.05, .11, .72), .01);
      float cut = -box(q - vec3(.2, 0, .2), vec3(1.1, .11, .9), .0);
      put(max(box(q, vec3(1.08, .155, .76), .02), cut), cover);
      put(pages, vec3(.95, .93, .88));
    }
    put(can(p - vec3(-.3, 1.42, 0), .42, .14, .02), vec3(.2, .22, .28));
    put(box(turned(p - vec3(-.3, 1.58, 0), .75), vec3(.62, .025, .62), .01), vec3(.2, .22, .28));
    put(can(p - vec3(1.45, .45, .3), .3, .45, .03), vec3(.88, .89, .9));
    for (int i = 0; i < 3; i++)
      put(can(p - vec3(1.36 + float(i) * .1, 1., .2 + float(i % 2) * .2), .045, .42, .01), vec3[3](vec3(.85, .6, .25), vec3(.3, .45, .7), vec3(.7, .35, .32))[i]);`,
  oranges: `
    for (int i = 0; i < 12; i++) {
      vec3 q = p - vec3(float(i % 4) * .62 - .93, .72 + .12 * sin(float(i) * 2.3), float(i / 4) * .6 - .6);
      put(length(q) - .33, q.y > .3 ? vec3(.45, .5, .25) : vec3(.93, .58, .2));
    }
    put(length(p - vec3(1.75, .33, 1.)) - .33, vec3(.93, .58, .2));
    vec3 q = vec3(abs(p.x), p.y, abs(p.z));
    float slats = min(box(q - vec3(0, .4, 1.), vec3(1.35, .4, .04), .01), box(q - vec3(1.33, .4, 0), vec3(.04, .4, 1.), .01));
    put(max(slats, .05 - abs(fract(p.y * 3.6) - .5) * .28), vec3(.82, .68, .48));`,
  bottles: `
    for (int i = 0; i < 3; i++) {
      float tall = vec3(.85, .62, .45)[i], wide = vec3(.38, .42, .48)[i];
      vec3 q = p - vec3(vec3(-.95, .1, 1.25)[i], tall, vec3(0, .35, -.1)[i]);
      vec3 glass = vec3[3](vec3(.62, .38, .2), vec3(.93, .92, .89), vec3(.42, .58, .52))[i];
      put(can(q, wide, tall, .1), abs(q.y + .1) < tall * .45 && i != 1 ? vec3(.95, .94, .91) : glass);
      put(can(q - vec3(0, tall + .12, 0), wide * .5, .16, .03), vec3(.22, .24, .28));
    }`,
  chip: `
    vec3 q = turned(p, .35);
    vec2 track = abs(fract(q.xz * 7.) - .5);
    bool isGold = track.x < .07 && abs(q.z) > .5 || track.y < .07 && abs(q.x) > .6;
    put(box(q - vec3(0, .1, 0), vec3(1.9, .05, 1.4), .02), isGold ? vec3(.72, .66, .42) : vec3(.14, .36, .32));
    put(box(q - vec3(0, .24, 0), vec3(.56, .1, .5), .02), max(abs(q.x), abs(q.z)) < .36 ? vec3(.74, .76, .79) : vec3(.16, .17, .2));
    for (int i = 0; i < 6; i++) {
      vec3 part = q - vec3(float(i % 3) * .5 - 1.5 + (i > 2 ? 2. : 0.), .3, i > 2 ? -1. : .95);
      if (i % 2 == 0) put(can(part, .14, .2, .03), vec3(.55, .6, .68)); else put(box(part + vec3(0, .08, 0), vec3(.16, .1, .1), .01), vec3(.82, .74, .6));
    }`,
  rolls: `
    for (int i = 0; i < 5; i++) {
      vec3 q = (p - vec3(i < 3 ? float(i) * 1. - 1. : float(i) * 1. - 3.5, i < 3 ? .5 : 1.36, 0)).xzy;
      vec3 cloth = vec3[5](vec3(.3, .42, .62), vec3(.86, .8, .7), vec3(.72, .45, .4), vec3(.55, .65, .58), vec3(.87, .69, .42))[i];
      float r = length(q.xz);
      put(max(can(q, .49, 1.2, .04), .13 - r), abs(q.y) > 1.17 ? cloth * (fract(r * 14.) < .4 ? .78 : 1.) : cloth);
    }`,
  growth: `
    for (int i = 0; i < 4; i++) {
      float tall = .28 + float(i) * .21;
      put(box(p - vec3(float(i) * .72 - 1.3, tall, -.3), vec3(.27, tall, .27), .05), mix(vec3(.7, .78, .92), vec3(.2, .36, .74), float(i) / 3.));
    }
    for (int i = 0; i < 7; i++) {
      vec3 q = p - vec3((i > 4 ? .15 : 1.) + .03 * sin(float(i) * 9.), .07 + float(i > 4 ? i - 5 : i) * .14, .75);
      put(can(q, .33, .062, .02), length(q.xz) < .24 && q.y > .05 ? vec3(.93, .77, .42) : vec3(.85, .67, .32));
    }`,
  booth: `
    put(box(p, vec3(1.9, .06, 1.4), .02), vec3(.28, .42, .7));
    put(box(p - vec3(0, 1.05, -1.3), vec3(1.9, 1., .06), .01), abs(p.y - 1.3) < .28 && abs(p.x + .3) < 1.1 ? vec3(.24, .4, .74) : vec3(.96));
    put(box(p - vec3(-1.84, 1.05, -.4), vec3(.06, 1., .9), .01), vec3(.93));
    put(box(p - vec3(.9, .45, .45), vec3(.6, .42, .26), .04), p.y > .8 ? vec3(.8, .66, .48) : vec3(.97));
    for (int i = 0; i < 2; i++) {
      put(can(p - vec3(-1.1 + float(i) * .8, .4, .2), .05, .38, .01), vec3(.6));
      put(can(p - vec3(-1.1 + float(i) * .8, .78, .2), .27, .04, .02), vec3(.82, .68, .5));
    }`,
  tea: `
    for (int i = 0; i < 2; i++) {
      float tall = vec2(.8, .55)[i];
      vec3 q = p - vec3(vec2(-.95, -.05)[i], tall, vec2(-.2, -.5)[i]);
      put(can(q, .46, tall, .06), q.y > tall - .3 ? vec3(.77, .63, .4) : abs(q.y + .15) < .22 && q.z > .2 && abs(q.x) < .24 ? vec3(.93, .9, .82) : vec3(.2, .34, .3));
    }
    vec3 q = p - vec3(1.05, .62, .35);
    put(max(abs(length(q) - .56) - .035, q.y), vec3(.95, .94, .91));
    put(max(length(q) - .5, q.y + .14), vec3(.74, .5, .24));
    put(can(p - vec3(1.05, .06, .35), .28, .06, .02), vec3(.95, .94, .91));`,
}
