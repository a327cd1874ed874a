import type { BoneProperty, SkeletonAnimation } from '../../../src/engine/SkeletonFormat';
import { type Track, track } from './Model';

// The movements of the animated heroes in windows. `heroMovements` returns those of a figure: it
// stands and breathes, strikes, cheers, is hit and dies. Each movement turns or shifts groups of bones.

/** The bones that a movement turns or shifts together. */
const GROUPS = {
  glow: ['glow'],
  figure: ['figure'],
  hips: ['back', 'hips'],
  chest: ['body'],
  head: ['head', 'beard'],
  arm: ['shoulder', 'arm', 'hand'],
  weapon: ['weapon'],
  farArm: ['farArm', 'shield', 'bow'],
  cape: ['cape'],
  tail: ['tail'],
  neck: ['neck', 'mountHead'],
};
type Group = keyof typeof GROUPS;
type Ease = Track['keys'][number][2];

const tracksOf = (group: Group, property: BoneProperty, keys: Track['keys']): Track[] =>
  GROUPS[group].map((bone) => track(bone, property, ...keys));

const BREATH_MS = 2800;

/** A soft swing to and fro with each breath. `delay` is the share of a breath by which it begins later than others. */
function swing(group: Group, property: BoneProperty, middle: number, width: number, delay = 0): Track[] {
  const steps = 12;
  const keys = Array.from({ length: steps + 1 }, (_, i): [number, number] => {
    const angle = 2 * Math.PI * (i / steps - delay);
    return [Math.round((i / steps) * BREATH_MS), Number((middle + width * Math.sin(angle)).toFixed(3))];
  });
  return tracksOf(group, property, keys);
}

/** Legs or horse stand still, while body, head, arms and cape move one after the other. */
const breathing = (): Track[] => [
  ...swing('hips', 'y', 0, 1.6),
  ...swing('chest', 'scaleY', 1, 0.012, 0.5),
  ...swing('farArm', 'rotation', 0, 1.5, 0.1),
  ...swing('head', 'rotation', 0, 1.5, 0.14),
  ...swing('arm', 'rotation', 0, 1.8, 0.2),
  ...swing('cape', 'rotation', 1, 2.4, 0.3),
  ...swing('tail', 'rotation', 0, 6, 0.1),
  ...swing('neck', 'rotation', 0, 1.8, 0.4),
];

/**
 * What groups of bones do in a movement: angles in degrees, clockwise, and distances in pixels. There is one value for
 * each time of the movement. With the times `[190, 300]`, `'arm rotation': [42, -16]` turns the arm to 42 degrees in
 * 190 milliseconds, then to -16 degrees until 300, and back to 0 until the end of the movement. One more value is the
 * place at the end, if the bone does not return.
 */
type Changes = Partial<Record<`${Group} ${BoneProperty}`, number[]>>;

const GLOW_ALPHA = 0.5;
function restingValue(property: BoneProperty): number {
  if (property === 'alpha') return GLOW_ALPHA;
  return property === 'scaleX' || property === 'scaleY' ? 1 : 0;
}

/**
 * Creates a movement. `eases` has the course of each change: one for each of `times`, at which the changes end, and one
 * for the return until the end of the movement.
 */
function movement(name: string, duration: number, times: number[], eases: Ease[], changes: Changes): SkeletonAnimation {
  const tracks = Object.entries(changes).flatMap(([changed, values]) => {
    const [group, property] = changed.split(' ') as [Group, BoneProperty];
    const atRest = restingValue(property);
    const valueAt = [atRest, ...values];
    const keys = [0, ...times, duration].map((time, i): Track['keys'][number] => [
      time,
      valueAt[i] ?? atRest,
      eases[i],
    ]);
    return tracksOf(group, property, keys);
  });
  return { name, duration, tracks };
}

const LUNGE: Changes = { 'figure x': [-8, 36, 34], 'hips rotation': [-9, 11, 13], 'head rotation': [6, -6, -6] };
/**
 * Blows by the way in which the weapon is held. The three values belong to the times of `attack`: drawn back, the blow,
 * and shortly after it.
 */
const BLOWS: Record<string, Changes> = {
  // The arm swings over the shoulder in a whole circle, and the weapon turns against it. Both end at 360 degrees, which
  // looks like 0: otherwise they would turn all the way back.
  sword: {
    ...LUNGE,
    'arm rotation': [150, 285, 325, 360],
    'weapon rotation': [-170, -180, -180, -360],
    'cape rotation': [-6, 14, 18],
  },
  spear: {
    ...LUNGE,
    'arm rotation': [42, -16, -14],
    'weapon rotation': [24, 78, 76],
    'farArm rotation': [42, -16, -14],
    'cape rotation': [-6, 14, 18],
  },
  staff: {
    ...LUNGE,
    'arm rotation': [-44, -18, -10],
    'weapon rotation': [30, 50, 44],
    'farArm rotation': [-20, -60, -50],
    'cape rotation': [-4, 12, 14],
  },
  bow: {
    'hips rotation': [-7, -4, 0],
    'farArm rotation': [-10, -12, -4],
    'arm x': [-22, -30, -6],
    'head rotation': [4, 2, 0],
    'cape rotation': [4, 8, 6],
  },
  gun: {
    'figure x': [0, -10, -8],
    'hips rotation': [2, -10, -7],
    'arm rotation': [-8, -14, -10],
    'farArm rotation': [-8, -14, -10],
    'cape rotation': [2, 10, 6],
  },
  bite: { 'figure x': [-18, 52, 44], 'figure rotation': [-4, 5, 2], 'neck rotation': [-14, 16, 12] },
};
BLOWS.axe = BLOWS.club = BLOWS.sword;
BLOWS.lance = { ...BLOWS.spear, 'weapon rotation': [16, 68, 66] };

const BLOW_MS = 300;

/** A jump with the weapon raised. The four values belong to the times of `win`. */
const CHEER: Changes = {
  'figure y': [0, -44, 0, 0],
  'figure scaleY': [0.93, 1.03, 1, 0.95],
  'head rotation': [4, -8, -8, -4],
  'farArm rotation': [0, -34, -34, -20],
  'cape rotation': [0, -8, 16, 10],
  'glow alpha': [0.5, 1, 0.8, 0.6],
};
const RAISED_SWORD: Changes = { 'arm rotation': [0, -150, -150, -100], 'weapon rotation': [0, 160, 160, 110] };
const RAISED_SHAFT: Changes = { 'arm rotation': [0, -50, -50, -30], 'weapon rotation': [0, 40, 40, 25] };

/** The feet slip forwards, so that the body comes to lie in the middle of the hero's place. */
const FALL_ON_BACK: Changes = {
  'figure rotation': [-30, -86, -80, -86],
  'figure x': [25, 105, 112, 115],
  'figure y': [-4, -30, -34, -30],
  'arm rotation': [-60, -50, -20, -24],
  'head rotation': [14, 4, -6, 0],
  'glow alpha': [0.3, 0, 0, 0],
};
/** Beasts collapse: on their backs, half of them would be in the ground. */
const COLLAPSE: Changes = {
  'figure rotation': [-2, -9, -6, -7],
  'figure scaleY': [0.96, 0.7, 0.76, 0.72],
  'neck rotation': [-16, 10, 18, 22],
  'glow alpha': [0.3, 0, 0, 0],
};

/**
 * The movements of a large figure, the usual one first. `hold` is a key in `BLOWS`. A creature is a single piece, which
 * can only stretch.
 */
export function heroMovements(hold: string, isPerson: boolean, isCreature: boolean): SkeletonAnimation[] {
  const blow = BLOWS[hold] ?? BLOWS.sword;
  const raised = blow === BLOWS.sword ? RAISED_SWORD : RAISED_SHAFT;
  const body = isCreature ? swing('figure', 'scaleY', 1.012, 0.012) : breathing();
  return [
    { name: 'stand', duration: BREATH_MS, tracks: [...body, ...swing('glow', 'alpha', 0.7, 0.2)] },
    {
      ...movement('attack', 760, [190, BLOW_MS, 430], ['quadOut', 'quadIn', 'quadOut', 'sineInOut'], {
        ...blow,
        'glow alpha': [0.6, 1, 0.9],
      }),
      labels: [{ name: 'hit', time: BLOW_MS }],
    },
    movement('win', 900, [120, 350, 600, 680], ['quadOut', 'quadOut', 'quadIn', 'quadOut', 'sineInOut'], {
      ...CHEER,
      ...raised,
    }),
    dying(isPerson ? FALL_ON_BACK : COLLAPSE),
    movement('hit', 360, [90], ['quadOut', 'sineInOut'], {
      'figure x': [-14],
      'hips rotation': [-9],
      'head rotation': [-12],
      'neck rotation': [-12],
      'arm rotation': [16],
    }),
  ];
}

/** The last value is repeated for the end of the movement, so that the figure stays in its last pose. */
function dying(fall: Changes): SkeletonAnimation {
  const changes = Object.fromEntries(
    Object.entries(fall).map(([changed, values]) => [changed, [...values, values.at(-1)!]]),
  );
  return movement('dead', 800, [200, 440, 540, 640], ['quadIn', 'linear', 'quadOut', 'quadIn'], changes);
}
