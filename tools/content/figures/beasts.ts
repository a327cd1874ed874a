import { join, part, path, type Piece, type Point, shade, stroke, tone, turn } from './drawing';
import type { Dress } from './equipment';
import { GROUND_Y, type Limb } from './limbs';
import { type Pose } from './poses';
import { type Beast, beasts } from './beastShapes';
import { Bend, reach } from './reach';
import { type Foot, foot } from './walking';

// The four-legged beasts on battlefields and maps. `beast` draws one in a pose, as a list of its limbs.

/** A leg of a beast. `lead` is the share of a whole step by which the leg is ahead of the others. */
interface Leg {
  isFront: boolean;
  isFar: boolean;
  lead: number;
}
const NEAR_LEGS: Leg[] = [
  { isFront: false, isFar: false, lead: 0 },
  { isFront: true, isFar: false, lead: 0.75 },
];
const FAR_LEGS: Leg[] = [
  { isFront: false, isFar: true, lead: 0.5 },
  { isFront: true, isFar: true, lead: 0.25 },
];
/** Heights of the upper end of a leg, and of an ankle on the ground. */
const HIP_Y = 11;
const ANKLE_Y = 36;

/** The foot of a beast. While the beast walks, each leg is ahead of the others by its `lead`, a share of a step. */
function footOf({ isFront, lead }: Leg, joints: Pose, phase: number, walks: boolean): Foot {
  if (walks) return foot(phase + lead, { stride: 10, lift: 7 });
  return { ahead: isFront ? 2 : -1, up: joints.hop, toeDown: 0 };
}

/** How far the legs of each side are ahead of the places in `Beast.hips`. */
const FAR_LEG_SHIFT = 3;
const NEAR_LEG_SHIFT = -2;
/** The ankle rises by this for each degree by which the toes point down. */
const ANKLE_RISE = 0.08;

function hipXOf({ hips: [rearX, frontX] }: Beast, { isFront, isFar }: Leg): number {
  return (isFront ? frontX : rearX) + (isFar ? FAR_LEG_SHIFT : NEAR_LEG_SHIFT);
}

/** Where the tip of a hoof or paw is, from the ankle. */
const TIP_OF_HOOF: Point = [2.5, 1.5];

/** A leg with its hoof or paw. The legs of the far side are darker. */
function drawBeastLeg(beast: Beast, leg: Leg, joints: Pose, phase: number, walks: boolean): Piece[] {
  const { coat, dark, boneLength, legWidth } = beast;
  const { ahead, up, toeDown } = footOf(leg, joints, phase, walks);
  const hipX = hipXOf(beast, leg);
  const riseByToes = Math.max(0, toeDown) * ANKLE_RISE;
  const ankleY = ANKLE_Y - up - riseByToes;
  const bend = leg.isFront ? Bend.AHEAD : Bend.BACK;
  const [hip, knee, ankle] = reach([hipX, HIP_Y], [hipX + ahead, ankleY], boneLength, bend);
  const tipOfHoof: Point = [ankle[0] + TIP_OF_HOOF[0], ankle[1] + TIP_OF_HOOF[1]];
  return [
    [path([hip, knee, ankle]), leg.isFar ? shade(coat, 0.66) : coat, legWidth],
    [path([ankle, tipOfHoof]), dark, legWidth],
  ];
}

/** The cloth under the saddle. Mounts of the highest rank have one that covers the whole body. */
function saddlecloth({ rank, team, trim }: Dress): string {
  if (rank > 2)
    return (
      part('M-27 -2 C-18 -9 10 -7 22 -4 L25 18 L16 22 L8 18 L-2 23 L-12 18 L-20 23 L-29 18Z', team) +
      stroke('M-27 15 L-20 19 L-12 14 L-2 19 L8 14 L16 18 L24 14', trim, 2.4)
    );
  return part('M-13 -7 H9 L11 11 L-2 15 L-15 11Z', team) + stroke('M-13 8 L-2 11 L9 8', trim, 2.4);
}

const saddle = (): string => part('M-11 -8 Q-3 -4 7 -9 L8 -3 Q-2 1 -12 -3Z', '#5b3c22');
const BRIDLE = stroke('M34 -29.5 L41.5 -14 M38.6 -8.6 L44.6 -17.4', '#5b3c22', 1.8);
const REINS = stroke('M41 -9 Q24 -2 10 -8', '#5b3c22', 2);
const BELLY_SHADE = tone('M-26 10 C-10 14 10 10 27 6 C26 16 18 18 8 15 C-4 16 -20 20 -25 15Z', '#000', 0.18);

/** Degrees by which a beast lowers its head. While it walks, it nods twice in each round. */
function headAngle(joints: Pose, phase: number, walks: boolean): number {
  const nod = walks ? 3 * Math.sin(phase * 4 * Math.PI) : joints.head * 0.6;
  return joints.lean * 0.5 + nod;
}

const NECK_JOINT: Point = [14, 4];
const TAIL_JOINT: Point = [-25, 0];

/**
 * Draws a beast without its rider at one moment of a move (`phase`, from 0 to 1), from the back to the front. The ground
 * is at y = 40.
 */
export function beast(name: string, joints: Pose, phase: number, walks: boolean, dress: Dress): Limb[] {
  const { hide: coatColour } = dress;
  // Mane, tail and hooves are of a darker shade.
  const look = { ...beasts[name], ...(coatColour ? { coat: coatColour, dark: shade(coatColour, 0.45) } : {}) };
  const drawLegs = (legs: Leg[]) => legs.flatMap((leg) => drawBeastLeg(look, leg, joints, phase, walks));
  const onHead = (drawing: string) => turn(headAngle(joints, phase, walks), ...NECK_JOINT, drawing);
  // The tail of a ram is of wool, like its coat.
  const tailColour = name === 'ram' ? look.coat : look.dark;
  const tail = turn(dress.sway * 0.8, ...TAIL_JOINT, part(look.tail, tailColour));
  const neck = onHead(part(look.neck, look.coat));
  const bodyWithNearLegs = join(...drawLegs(NEAR_LEGS), [look.body, look.coat]);
  // The neck is drawn again without its outline, to cover the line between body and neck.
  const neckWithoutOutline = `<path d="${look.neck}" fill="${look.coat}"/>`;
  const head = onHead(
    neckWithoutOutline + (look.mane && part(look.mane, look.dark)) + look.face() + (dress.rider ? BRIDLE : ''),
  );
  const hasCloth = (name === 'horse' || name === 'ram') && dress.rank > 0;
  const harness = (hasCloth ? saddlecloth(dress) : '') + (dress.rider ? saddle() + REINS : '');
  return [
    { name: 'tail', drawing: tail, joint: TAIL_JOINT },
    { name: 'neck', drawing: neck, joint: NECK_JOINT },
    { name: 'mount', drawing: join(...drawLegs(FAR_LEGS)) + bodyWithNearLegs, joint: [0, GROUND_Y] },
    { name: 'mountHead', drawing: head, joint: NECK_JOINT },
    { name: 'harness', drawing: BELLY_SHADE + harness, joint: [0, GROUND_Y] },
  ];
}
