/** Maps the elapsed share of the time (0 to 1) to the share of the change (0 to 1). */
export type EaseFn = (t: number) => number;

const BACK = 1.70158;
/**
 * Plays a curve backwards and upside down, so a slow start becomes a slow end: `quadOut` at 0.25
 * gives 1 - 0.75² = 0.4375.
 */
const out =
  (easeIn: EaseFn): EaseFn =>
  (t) =>
    1 - easeIn(1 - t);
/**
 * Each half runs the whole curve at half height, and both meet at 0.5: `quadInOut` at 0.75 gives 1
 * - 0.5² / 2 = 0.875.
 */
const inOut =
  (easeIn: EaseFn): EaseFn =>
  (t) =>
    t < 0.5 ? easeIn(t * 2) / 2 : 1 - easeIn(2 - t * 2) / 2;

const quad: EaseFn = (t) => t * t;
const cubic: EaseFn = (t) => t * t * t;
const quart: EaseFn = (t) => t * t * t * t;
const sine: EaseFn = (t) => 1 - Math.cos((t * Math.PI) / 2);
/**
 * The power alone would give 2^-10 at 0, a small jump at the start.
 */
const expo: EaseFn = (t) => (t === 0 ? 0 : 2 ** (10 * (t - 1)));
const circ: EaseFn = (t) => 1 - Math.sqrt(1 - t * t);
/**
 * Falls below 0 before it rises, to about -0.088 at 0.5, so callers must accept values outside 0
 * to 1.
 */
const back: EaseFn = (t) => t * t * ((BACK + 1) * t - BACK);
const elastic: EaseFn = (t) =>
  t === 0 || t === 1 ? t : -(2 ** (10 * (t - 1))) * Math.sin(((t - 1.075) * 2 * Math.PI) / 0.3);
/**
 * Four parabolas that touch 1 where they meet; the dips between them reach 0.75, 0.9375 and
 * 0.984375.
 */
const bounceOut: EaseFn = (t) => {
  if (t < 1 / 2.75) return 7.5625 * t * t;
  if (t < 2 / 2.75) return 7.5625 * (t - 1.5 / 2.75) ** 2 + 0.75;
  if (t < 2.5 / 2.75) return 7.5625 * (t - 2.25 / 2.75) ** 2 + 0.9375;
  return 7.5625 * (t - 2.625 / 2.75) ** 2 + 0.984375;
};

export const Ease = {
  linear: ((t) => t) as EaseFn,
  quadIn: quad,
  quadOut: out(quad),
  quadInOut: inOut(quad),
  cubicIn: cubic,
  cubicOut: out(cubic),
  cubicInOut: inOut(cubic),
  quartIn: quart,
  quartOut: out(quart),
  quartInOut: inOut(quart),
  sineIn: sine,
  sineOut: out(sine),
  sineInOut: inOut(sine),
  expoIn: expo,
  expoOut: out(expo),
  expoInOut: inOut(expo),
  circIn: circ,
  circOut: out(circ),
  circInOut: inOut(circ),
  backIn: back,
  backOut: out(back),
  backInOut: inOut(back),
  elasticIn: elastic,
  elasticOut: out(elastic),
  elasticInOut: inOut(elastic),
  bounceIn: out(bounceOut),
  bounceOut,
  bounceInOut: inOut(out(bounceOut)),
};

/** Finds an easing function by the name that UI packages use. An unknown name gives the linear one. */
export function easeByName(name: string | undefined): EaseFn {
  return (name && (Ease as Record<string, EaseFn>)[name]) || Ease.linear;
}
