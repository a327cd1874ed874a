/*
 * Draws headgear as strings of SVG shapes, looked up by name and coloured from the wearer's
 * clothes. The constants at the top are shared pieces, such as a dome, its rim and a feather,
 * which many entries stack and then decorate. SVG paints in the order of the string, so what sits
 * behind the head or under the metal comes first, and rims, gems and nose guards come late. Some
 * entries call others through `hats` when they are drawn, so a change to `circlet`, `band`,
 * `beads` or `turban` also alters the headgear built on it.
 */
import { BONE, GOLD, INK, shade, times } from '../draw/ink';
import { at, fluff, gem, line, part, type Part, tint } from './parts';

/**
 * The lower front edge of a dome, from 772,352 back to 198,408. It starts with `C` and no `M`, so
 * the path before it must end at 772,352. The rim follows the same curve, which is why the two fit
 * without a gap.
 */
const edge = 'C560 292 320 330 198 408',
  dome = `M198 408 C170 190 300 88 490 88 C690 88 810 210 772 352 ${edge}Z`;
/**
 * A white gleam on the left and a dark shade on the right, both fitted to `dome`. They depend on
 * no colour, so one string serves for each helmet that uses it.
 */
const light =
  tint('M250 310 C260 195 340 130 450 122 C370 165 320 220 312 300Z', 0.5, '#fff') +
  tint('M600 105 C740 140 806 230 772 352 L690 328 C712 240 680 160 600 105Z');
/**
 * The lower side is `edge` drawn in the other direction, and the upper side runs 54 to 58 units
 * above it at the ends. Drawn after a dome, the band hides the dome's lower edge.
 */
const rim = (colour: string) => part('M198 408 C320 330 560 292 772 352 L776 298 C560 238 310 272 190 350Z', colour);
/**
 * The plain metal dome with its light. Pieces that should seem to come out from under it have to
 * be drawn before it.
 */
const helm: Part = (colours) => part(dome, colours.metal) + light;
/**
 * The far plate is darker, at 0.7 against 0.85 for the near one. Callers draw the plates before
 * `helm`, so that the dome overlaps their upper ends: the near plate starts at y 395, while the
 * dome reaches 408 there.
 */
const cheeks: Part = (colours) =>
  part('M200 395 L212 610 C240 700 300 745 362 735 C330 640 318 500 345 350Z', shade(colours.metal, 0.85)) +
  part('M770 345 C790 460 785 580 752 660 L738 340Z', shade(colours.metal, 0.7));
/**
 * The root is at 0,0 and the tip at about y -260, so that `at` turns the feather around its root
 * and places it by that point.
 */
const feather = (colour: string) =>
  part('M0 0 C-50 -80 -40 -190 10 -260 C60 -180 60 -80 0 0Z', colour) + line('M0 0 Q8 -110 8 -200', INK, 6);
/**
 * One outline runs over the outside of the cloth and back along the inside, which leaves the face
 * open without a second contour. Hood, wimple and cloth all start from it.
 */
const shawl =
  'M70 950 C60 560 110 40 500 24 C880 30 930 500 915 940 Q820 1040 640 1030 C720 820 760 700 766 560 C790 330 700 215 500 240 C270 290 270 700 400 1040 Q210 1060 70 950Z';
// An eastern helmet.
const shell: Part = (colours) =>
  part(
    'M205 395 L30 590 C80 700 200 710 290 650 L310 390Z M768 348 L900 520 C880 600 810 610 752 570 L738 345Z',
    colours.team,
  ) +
  line('M150 460 L290 500 M95 530 L290 580 M780 430 L835 440 M770 500 L880 510', colours.trim, 14) +
  helm(colours) +
  line('M420 95 Q340 200 350 320 M570 95 Q580 200 560 300', INK, 7) +
  part('M190 415 C320 325 570 285 790 350 L810 395 C590 335 340 365 200 450Z', colours.trim);
/** Headgear on a field of 980 x 980. The skull reaches from 225,145 to 740,760, and the face looks to the right. */
export const hats: Record<string, Part> = {
  none: () => '',
  // The loose ends come first, so that the band covers the place where they are tied. `warGodOf`
  // refers to this and other plain headgear by name, and as the keys are mere strings, the
  // compiler does not notice when one is renamed.
  band: (colours) =>
    part('M215 335 L80 420 L110 450 L60 520 L230 400Z', colours.trim) +
    part('M212 385 C330 300 570 270 764 325 L768 262 C570 205 320 240 206 322Z', colours.trim),
  circlet: (colours) =>
    part('M210 378 C330 305 570 268 764 322 L766 288 C570 232 320 268 206 338Z', GOLD) +
    gem(600, 272, colours.team, 34),
  // The crescent comes after the circlet and slightly overlaps its gem: the gem's top is at 272 -
  // 34 * 1.3 = 227.8, and the crescent reaches down to 235.
  moon: (colours) =>
    hats.circlet(colours) +
    part(
      'M600 235 C480 215 450 80 520 -20 C520 80 560 130 610 135 C670 130 715 75 710 -25 C780 70 740 220 600 235Z',
      '#f6efcf',
    ),
  crown: () =>
    part(
      'M198 375 L150 120 L285 225 L345 45 L462 190 L560 5 L655 185 L790 60 L776 318 C560 255 320 290 198 375Z',
      GOLD,
    ) +
    tint('M200 355 L165 160 L250 240 L300 300Z', 0.45, '#fff') +
    gem(345, 245, '#b8342c') +
    gem(560, 205, '#3c8fd0', 32) +
    gem(715, 225, '#b8342c'),
  // The cloth hangs behind the crown, so it comes first. The pearls follow the curve of the
  // crown's lower edge by way of a table: the first is at y 338 and the fourth at 338 - 66 = 272.
  // Such a table needs one number for each repetition, since a missing one would put NaN into the
  // SVG.
  oasis: (colours) =>
    part('M170 420 C60 600 40 800 90 980 Q220 1070 350 1020 C250 820 240 600 260 380Z', colours.team) +
    part(
      'M200 375 L190 220 C270 200 300 150 330 70 C380 150 430 170 480 160 C530 120 560 40 580 -60 C620 40 650 120 690 150 C730 150 770 130 800 90 L776 318 C560 255 320 290 200 375Z',
      GOLD,
    ) +
    tint('M215 350 L208 245 C250 230 290 200 310 170 L320 295Z', 0.45, '#fff') +
    gem(585, 170, '#2fa08a', 40) +
    times(6, (i) => `<circle cx="${250 + i * 98}" cy="${338 - [0, 38, 60, 66, 58, 40][i]}" r="15" fill="#fff6dc"/>`),
  tower: (colours) =>
    part(
      'M200 385 C150 230 135 90 185 0 C380 -62 640 -58 790 10 C830 110 800 230 772 345 C560 285 320 320 200 385Z',
      colours.team,
    ) +
    line('M170 130 C350 40 620 30 806 110 M184 262 C350 160 620 150 800 228', GOLD, 32) +
    line('M182 10 C370 -56 650 -52 794 18', GOLD, 18) +
    rim(GOLD) +
    gem(600, 262, '#b8342c', 34),
  // The ribs draw closer together towards the bottom: the first runs from x 230 to 265 and the
  // last from 740 to 697. The sine lifts their tops along the curved upper edge, from y 20 at the
  // left to about -30 in the middle.
  tiara: (colours) =>
    part('M205 395 L165 40 C350 -50 650 -70 820 20 L772 350 C560 290 320 325 205 395Z', GOLD) +
    times(7, (i) => line(`M${230 + i * 85} ${20 - Math.sin(i / 2) * 50} L${265 + i * 72} 300`, INK, 8)) +
    tint('M215 330 L185 50 L260 10 L295 290Z', 0.4, '#fff') +
    rim(colours.team) +
    times(5, (i) => `<circle cx="${290 + i * 105}" cy="${330 - [0, 30, 42, 38, 20][i]}" r="15" fill="${GOLD}"/>`),
  kettle: (colours) =>
    helm(colours) +
    part(
      'M70 420 C230 270 680 215 915 335 C880 385 810 388 770 375 C560 305 330 345 215 425 C160 445 100 445 70 420Z',
      shade(colours.metal, 0.85),
    ),
  // A dome with a peak at 500,20 in place of the round one. It still ends in `edge`, so `rim` fits
  // it. The nose guard comes last because it hangs down over the rim.
  nasal: (colours) =>
    part('M198 408 C170 190 330 130 500 20 C680 130 810 210 772 352 ' + edge + 'Z', colours.metal) +
    light +
    rim(shade(colours.metal, 0.75)) +
    part('M590 260 L640 262 L650 520 L622 545 L596 520Z', shade(colours.metal, 0.9)),
  // The plume and cheek plates lie behind the helmet. The raised visor lies over it, and its slits
  // are drawn last.
  knight: (colours) =>
    part('M420 120 C330 -60 130 -110 30 60 C0 180 60 300 40 400 C150 330 150 190 250 170Z', colours.team) +
    line('M330 90 C220 0 110 50 90 250', INK, 7) +
    cheeks(colours) +
    helm(colours) +
    part(
      'M240 330 C250 160 440 60 640 90 C780 120 860 200 850 270 C650 190 420 210 240 330Z',
      shade(colours.metal, 1.12),
    ) +
    line('M420 190 L700 145 M440 230 L740 185', INK, 13),
  // The crest stands behind the helmet, which covers its inner parts.
  crest: (colours) =>
    part(
      'M150 330 C60 40 330 -66 520 -60 C760 -60 900 100 850 290 L760 250 C760 120 640 60 500 60 C340 60 240 160 250 330Z',
      colours.team,
    ) +
    times(9, (i) => {
      // Angles from 198 to 342 degrees in steps of 18. As y grows downwards in SVG, these lie in
      // the upper half of the circle.
      const a = ((198 + i * 18) * Math.PI) / 180;
      // Each stroke runs from an inner ellipse to an outer one. For i = 4 the angle is 270
      // degrees, so it goes from 500,50 straight up to 500,-18, within the crest.
      return line(
        `M${500 + 270 * Math.cos(a)} ${290 + 240 * Math.sin(a)} L${500 + 320 * Math.cos(a)} ${290 + 308 * Math.sin(a)}`,
        INK,
        7,
      );
    }) +
    cheeks(colours) +
    helm(colours) +
    rim(colours.trim),
  brush: (colours) =>
    part(
      'M760 130 C700 -60 430 -120 250 -20 C90 70 60 330 100 560 L190 520 C170 330 210 170 330 120 C480 60 620 80 700 190Z',
      colours.team,
    ) +
    cheeks(colours) +
    helm(colours) +
    line('M470 300 Q600 200 760 300', INK, 10) +
    part('M590 280 L640 280 L648 500 L620 530 L598 500Z', colours.metal),
  // Both horns are one path, drawn before the helmet so that the dome covers their bases. The
  // wings below do the opposite and lie on top of the metal.
  horns: (colours) =>
    part(
      'M240 320 C70 310 10 130 80 -30 C110 110 190 180 310 180Z M730 270 C880 260 960 100 900 -40 C860 90 790 140 680 150Z',
      BONE,
    ) +
    line('M95 130 L150 90 M150 210 L200 160 M885 120 L835 80 M830 205 L785 155', INK, 7) +
    helm(colours) +
    rim(shade(colours.metal, 0.7)),
  wings: (colours) =>
    helm(colours) +
    rim(GOLD) +
    part(
      'M255 350 C110 300 20 130 40 -90 C110 -40 140 0 165 50 C170 10 185 -10 205 -25 C250 80 330 190 345 310Z M735 310 C850 250 930 110 930 -70 C870 -30 830 20 810 70 C745 140 690 210 690 290Z',
      '#fbfaf4',
    ) +
    line('M90 40 C130 160 200 250 280 310 M170 70 C200 160 250 230 310 290 M890 40 C860 140 800 220 730 280', INK, 7),
  hood: (colours) =>
    part(shawl, colours.team) +
    line('M345 930 C235 640 250 290 500 215 C690 195 800 290 790 520', shade(colours.team, 0.6), 22) +
    line('M210 800 C160 560 190 260 330 150', INK, 7),
  // Odd rows of mail start 20 units further right than even ones, at x 210 instead of 190, so that
  // the rings are staggered.
  coif: (colours) =>
    part(
      'M110 950 C150 560 150 80 490 82 C820 85 830 500 870 940 Q790 1030 640 1020 C720 820 760 700 764 560 C780 350 690 262 500 280 C290 310 290 700 400 1030 Q220 1040 110 950Z',
      colours.metal,
    ) +
    times(7, (i) => line(`M${190 + (i % 2) * 20} ${420 + i * 70} q25 32 50 0 t50 0`, INK, 7)) +
    line(
      'M260 230 q25 30 50 0 t50 0 t50 0 t50 0 t50 0 t50 0 t50 0 t50 0 M330 165 q25 30 50 0 t50 0 t50 0 t50 0 t50 0',
      INK,
      7,
    ),
  // `part` puts the colour between quotes as it stands, so the text after `#fbf7ea` closes `fill`
  // and adds a `fill-rule` attribute. With evenodd, the second contour of the path becomes the
  // opening for the face. This relies on `part` not escaping its colour.
  wimple: (colours) =>
    part(shawl, colours.team) +
    part(
      'M400 1040 C240 700 240 300 500 240 C720 210 800 340 770 560 C760 720 740 820 640 1030Z M560 790 C690 780 732 690 735 560 C750 380 690 295 500 312 C330 335 310 560 370 670 C420 740 480 785 560 790Z',
      '#fbf7ea" fill-rule="evenodd',
    ) +
    line('M440 870 Q560 930 690 860 M430 950 Q550 1000 665 945', INK, 6),
  eboshi: (colours) =>
    line('M300 300 C330 560 430 780 570 800 M740 300 C770 560 730 740 640 790', colours.trim, 15) +
    part(
      'M262 292 C200 70 300 -100 520 -95 C720 -90 740 40 640 110 C710 150 750 210 752 292 C590 250 420 255 262 292Z',
      '#34323c',
    ) +
    line('M330 60 C420 130 540 140 640 110', INK, 9) +
    tint('M300 230 C270 90 340 -30 450 -60 C380 20 350 120 360 225Z', 0.25, '#fff') +
    line('M262 292 C420 255 590 250 752 292', colours.trim, 26),
  wrap: (colours) =>
    part(
      'M205 388 C90 200 170 10 400 10 C430 -110 640 -120 690 -20 C860 -10 890 210 772 348 C560 288 320 322 205 388Z',
      colours.trim,
    ) +
    tint('M690 -20 C860 -10 890 210 772 348 L690 328 C760 200 740 80 690 -20Z', 0.15) +
    line('M400 10 C480 60 600 50 690 -20 M190 300 C330 130 480 60 560 40 M205 388 C380 230 620 180 800 250', INK, 9) +
    line('M200 330 C360 190 600 130 806 190', colours.team, 26),
  // `beads` also brings the circlet. It comes last because its beads cover the foot of the column
  // near y 240: the fifth has its centre at y 252 and a radius of 24, so it reaches up to 228.
  column: (colours) =>
    part(
      'M405 240 L388 70 C360 40 352 0 376 -32 C470 -58 620 -58 694 -32 C718 0 710 40 682 70 L650 235Z',
      colours.team,
    ) +
    line('M390 66 C470 42 600 42 680 66', GOLD, 20) +
    gem(535, 125, '#4fb0b0', 32) +
    hats.beads(colours),
  turban: (colours) =>
    part('M185 405 C90 230 190 30 500 20 C820 20 890 210 790 358 C560 288 320 328 185 405Z', colours.trim) +
    tint('M640 40 C860 100 870 240 790 358 L700 330 C760 230 730 120 640 40Z', 0.15) +
    line('M170 330 C330 150 600 90 810 170 M185 395 C380 210 640 180 822 270 M200 170 C360 60 560 40 700 60', INK, 9),
  // The feathers are rooted at y 130, well below the turban's top at about 20, so the turban has
  // to come after them to hide the roots.
  jewel: (colours) =>
    at(560, 130, -14, feather('#fbf7ea'), 0.9) +
    at(640, 130, 16, feather(colours.team), 0.9) +
    hats.turban(colours) +
    gem(610, 215, colours.team, 44),
  // The cord is drawn twice along the same path, 52 wide in ink and then 30 in colour, which
  // leaves an outline of 11 on each side.
  cloth: (colours) =>
    part(shawl, colours.trim) +
    times(6, (i) => line(`M${150 - i * 3} ${420 + i * 85} l90 30`, colours.team, 16)) +
    line('M160 300 C330 160 680 140 838 265', INK, 52) +
    line('M160 300 C330 160 680 140 838 265', colours.team, 30),
  // The stripes on the side cloths grow longer further down, as the cloth widens: on the left they
  // start at x 165 and end up starting at 110. The dome comes after them, and `light` after the
  // dome's own stripes, so that these are shaded too.
  nemes: (colours) =>
    part(
      'M195 400 C120 560 70 760 110 960 H330 C300 760 300 560 330 350Z M770 345 C850 520 890 740 860 960 H690 C750 760 760 560 735 345Z',
      GOLD,
    ) +
    times(
      6,
      (i) =>
        line(`M${165 - i * 11} ${490 + i * 80} H${300}`, colours.team, 30) +
        line(`M${765} ${490 + i * 80} H${812 + i * 8}`, colours.team, 30),
    ) +
    part(dome, GOLD) +
    line('M220 260 C360 130 620 110 770 220 M280 170 C400 90 580 80 690 130', colours.team, 30) +
    light +
    rim(GOLD) +
    part('M580 300 C540 200 570 130 610 110 C660 130 680 200 640 300Z', '#3c9a8c'),
  kabuto: (colours) =>
    shell(colours) +
    part(
      'M590 285 C420 250 330 110 375 -58 C420 70 510 130 600 140 C690 130 780 60 795 -62 C870 90 790 250 590 285Z',
      GOLD,
    ) +
    gem(596, 215, colours.team, 32),
  // All branches are drawn in ink first and in gold afterwards, so no outline cuts across the gold
  // where they meet. `as const` keeps each pair a tuple; otherwise `k` and `w` would both be typed
  // as string or number and would not fit `line`. The shell then covers the roots of the antlers.
  stag: (colours) =>
    (
      [
        [INK, 52],
        [GOLD, 30],
      ] as const
    )
      .map(([k, w]) =>
        line(
          'M540 230 C430 190 330 120 290 -60 M400 150 C330 150 230 130 170 50 M340 70 C390 40 410 0 410 -60 M650 225 C760 180 830 110 860 -70 M780 140 C850 140 910 110 950 40 M825 60 C780 30 760 0 755 -60',
          k,
          w,
        ),
      )
      .join('') +
    shell(colours) +
    `<circle cx="596" cy="225" r="52" fill="${GOLD}"/>`,
  jingasa: (colours) =>
    part('M30 420 C180 240 380 90 510 70 C660 90 850 200 960 345 C700 275 300 300 30 420Z', colours.metal) +
    tint('M150 330 C300 190 420 130 500 110 C440 180 380 250 370 320Z', 0.3, '#fff') +
    `<circle cx="590" cy="215" r="42" fill="${colours.trim}"/>`,
  straw: (colours) =>
    part('M-10 440 C160 210 370 30 520 -10 C680 40 880 190 990 350 C700 270 280 300 -10 440Z', colours.hat) +
    line('M520 0 L240 345 M520 0 L420 312 M520 0 L610 300 M520 0 L800 305 M110 330 C320 210 700 190 890 260', INK, 7),
  // The side flaps come first, so that the cap covers their inner ends.
  scholar: (colours) =>
    part(
      'M225 255 L-5 170 C-40 230 -10 290 40 290 L225 335Z M770 240 L965 130 C1000 190 985 240 950 255 L772 310Z',
      shade(colours.team, 0.7),
    ) +
    part(
      `M205 395 C185 250 240 200 300 180 C280 40 400 -10 510 -10 C640 -10 730 50 715 170 C780 200 800 270 772 350 ${edge}Z`,
      '#34323c',
    ) +
    line('M300 180 C420 120 600 110 715 170', GOLD, 14) +
    gem(560, 240, '#58b08c', 30),
  topknot: (colours) =>
    line('M270 70 L660 20', INK, 34) +
    line('M270 70 L660 20', GOLD, 16) +
    part('M370 160 L345 0 L415 45 L455 -70 L505 35 L575 -20 L560 145 C500 160 430 165 370 160Z', GOLD) +
    gem(460, 85, colours.team, 28),
  // Each petal is an ellipse centred 42 above the origin, so turning it in steps of 72 degrees
  // sets five of them around 330,210. The small gold circle hides the place where they meet.
  pins: (colours) =>
    line('M330 190 L120 60 M350 160 L210 -20', INK, 26) +
    line('M330 190 L120 60 M350 160 L210 -20', GOLD, 12) +
    times(5, (i) => at(330, 210, i * 72, `<ellipse cy="-42" rx="30" ry="40" fill="${colours.trim}"/>`)) +
    `<circle cx="330" cy="210" r="20" fill="${GOLD}"/><circle cx="115" cy="58" r="26" fill="${colours.team}"/><circle cx="205" cy="-25" r="26" fill="${colours.team}"/>`,
  // The fur comes last to cover the lower edge of the cap. The final two points lie below the
  // others, so the trim hangs down at the side of the head.
  fur: (colours) =>
    part('M210 330 C190 120 330 -10 500 -60 C680 -10 800 120 780 300Z', colours.team) +
    line('M500 -50 C470 60 470 160 480 260', INK, 8) +
    fluff(
      62,
      colours.trim,
      [195, 365],
      [275, 315],
      [365, 280],
      [460, 262],
      [555, 255],
      [650, 262],
      [740, 290],
      [800, 330],
      [190, 450],
      [205, 535],
    ),
  // A row of beads on the circlet, and two strings hanging at the side. The second string is
  // shifted down by 22, half the distance between beads, so that the two interlock.
  beads: (colours) =>
    hats.circlet(colours) +
    times(9, (i) => {
      // The table raises the middle of the row to follow the circlet. For i = 4, x is 495 and y is
      // 370 - 78 = 292, and the bead is drawn 40 higher, at 252.
      const x = 235 + i * 65,
        y = 370 - [0, 32, 55, 70, 78, 80, 74, 60, 42][i];
      return `<circle cx="${x}" cy="${y - 40}" r="24" fill="${i % 2 ? '#d8483a' : '#4fb0b0'}"/>`;
    }) +
    [200, 235]
      .map((x, j) =>
        times(
          6,
          (i) => `<circle cx="${x - j * 4}" cy="${410 + i * 44 + j * 22}" r="17" fill="${i % 2 ? GOLD : '#d8483a'}"/>`,
        ),
      )
      .join(''),
  // Nine feathers fan out from -80 to 80 degrees around 490,300. The inner `at` moves each root 40
  // units away from that point before the outer one turns it, so the feathers do not all start
  // from one spot.
  plumes: (colours) =>
    times(9, (i) =>
      at(490, 300, -80 + i * 20, at(0, -40, 0, feather([colours.team, colours.trim, '#e9c33f'][i % 3]), 1.35)),
    ) +
    part('M206 395 C330 310 570 275 768 330 L774 240 C570 185 320 220 198 312Z', GOLD) +
    times(6, (i) => gem(262 + i * 95, [330, 285, 258, 248, 252, 275][i], '#2f9c86', 22)),
  plume3: (colours) =>
    times(3, (i) => at(300, 240, -50 + i * 24, feather([colours.team, '#fbf7ea', colours.trim][i]), 1.2)) +
    hats.band(colours),
  // Without `spots` the last piece is an empty string, because a bare undefined would end up as
  // text in the SVG.
  pelt: (colours) =>
    part(
      'M190 560 C100 250 180 110 310 70 L270 -90 L430 15 C520 0 610 10 680 50 L800 -70 L790 130 C860 220 860 320 800 420 L752 345 L715 385 L668 320 L610 372 L560 312 L490 368 L440 322 L375 405 L330 360 L280 560Z',
      colours.trim,
    ) +
    tint('M320 20 L320 60 L380 30Z M770 -10 L730 60 L770 90Z', 0.45) +
    part('M420 170 L510 200 L430 215Z M720 165 L630 195 L710 210Z', '#ffd84a') +
    part('M540 245 C570 225 610 225 635 243 L590 290Z', INK) +
    (colours.spots
      ? [
          [330, 180],
          [390, 110],
          [480, 90],
          [600, 90],
          [700, 110],
          [260, 300],
          [350, 270],
          [770, 250],
        ]
          .map(([x, y]) => `<ellipse cx="${x}" cy="${y}" rx="24" ry="17" fill="#6b3f1c" stroke="none"/>`)
          .join('')
      : ''),
  // The first six leaves lean left by 55 degrees and the other four lean right by 40, so they part
  // near the front. `warGodOf` uses this key in place of plain headgear.
  laurel: () =>
    times(10, (i) =>
      at(
        225 + i * 56,
        [365, 330, 300, 280, 268, 262, 264, 270, 285, 305][i],
        i < 6 ? -55 : 40,
        `<ellipse rx="24" ry="58" fill="${i % 2 ? '#6fae4f' : '#4e8f44'}"/>`,
      ),
    ),
  // The feather is tucked behind the crown, and the brim comes last because it covers the crown's
  // lower edge.
  hat: (colours) =>
    at(300, 230, -42, feather(colours.trim), 1.35) +
    part('M230 330 C230 150 330 70 500 80 C670 60 770 150 765 290Z', colours.team) +
    line('M228 300 C400 230 620 215 768 270', colours.trim, 34) +
    part(
      'M60 360 C230 280 700 190 950 300 C900 380 820 385 770 365 C560 300 330 345 215 425 C140 430 80 410 60 360Z',
      colours.team,
    ),
  cap: (colours) =>
    part(
      `M198 408 C170 190 300 70 440 30 C560 -30 760 -20 800 90 C800 180 720 190 660 150 C760 200 800 270 772 352 ${edge}Z`,
      colours.team,
    ) +
    light +
    rim(colours.trim),
  fez: (colours) =>
    part('M255 330 L300 60 C420 20 600 15 690 50 L748 290 C580 255 380 275 255 330Z', colours.team) +
    line('M495 40 C330 0 220 90 215 260', INK, 18) +
    line('M495 40 C330 0 220 90 215 260', GOLD, 8) +
    part('M195 250 H238 L246 350 H186Z', GOLD),
  // This path starts at 198,420, but `edge` ends at 198,408, so `Z` closes the remaining 12 units
  // with a short straight line.
  scarf: (colours) =>
    part(`M198 420 C160 190 300 84 490 84 C690 84 815 210 774 352 ${edge}Z`, colours.trim) +
    part('M205 380 L60 480 L110 520 L80 620 L250 440Z', colours.trim) +
    times(
      7,
      (i) =>
        `<circle cx="${270 + i * 75}" cy="${[290, 215, 170, 150, 165, 190, 260][i]}" r="15" fill="${colours.team}" stroke="none"/>`,
    ),
};
