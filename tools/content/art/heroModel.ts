import type { SkeletonBone } from '../../../src/engine/SkeletonFormat';
import type { Role } from '../figures/cast';
import { Outline, type Point, withOutline } from '../figures/drawing';
import { kinds } from '../figures/equipment';
import { limbsOf, reliefOf } from '../figures/figure';
import { GROUND_Y, type Limb } from '../figures/limbs';
import { heroMovements } from './heroMovements';
import { glow, type Model, type Track } from './Model';

/** First id of a hero. Lower ids are troop types, which have the same kind of model. */
const FIRST_HERO = 1000;
/** Ids above this are monsters. Monsters have different sizes, and are scaled to the same one. */
const FIRST_MONSTER = 90_000;

function scaleOf(id: string, { kind, dress }: Role): number {
  if (Number(id) < FIRST_HERO) return 2.5;
  if (Number(id) > FIRST_MONSTER) return 2.4 / (dress.scale ?? kinds[kind].scale ?? 1);
  // Riders are higher than persons on foot.
  return dress.steed ? 1.85 : 2;
}

/** Side length of the square in which limbs are drawn. The figure stands at `FEET`. */
const ROOM = 640;
const FEET: Point = [320, 560];

const drawLimb = ({ drawing }: Limb, scale: number): string =>
  `<g transform="translate(${FEET[0]} ${FEET[1] - GROUND_Y * scale}) scale(${scale})">${drawing}</g>`;

/** The point of a joint on the stage. The feet of the figure are at 0,0. */
const onStage = ([x, y]: Point, scale: number): Point => [x * scale, (y - GROUND_Y) * scale];

/** Limbs that stand on the ground. All others hang on the hips. */
const ON_GROUND: Limb['name'][] = ['legs', 'tail', 'neck', 'mount', 'mountHead', 'harness', 'nearLeg'];

/**
 * The bones of the limbs, from the back to the front. The cape is behind the legs and the rest of the upper body is in
 * front of them, so the hips have two bones, "back" and "hips", which move together.
 */
function bonesOf(limbs: Limb[], scale: number): SkeletonBone[] {
  const hips = onStage(limbs.find(({ name }) => name === 'body')?.joint ?? [0, GROUND_Y], scale);
  const bones: SkeletonBone[] = [{ name: 'figure' }];
  const arm = limbs.find(({ name }) => name === 'arm');
  for (const { name, joint } of limbs) {
    const [x, y] = onStage(joint, scale);
    if (ON_GROUND.includes(name)) {
      bones.push({ name, parent: 'figure', piece: name, x, y });
      continue;
    }
    const hipBone = name === 'cape' ? 'back' : 'hips';
    if (!bones.some((bone) => bone.name === hipBone))
      bones.push({ name: hipBone, parent: 'figure', x: hips[0], y: hips[1] });
    if (name === 'weapon' && arm) {
      // The weapon turns in the hand, and with the arm.
      const shoulder = onStage(arm.joint, scale);
      bones.push({ name: 'shoulder', parent: 'hips', x: shoulder[0] - hips[0], y: shoulder[1] - hips[1] });
      bones.push({ name, parent: 'shoulder', piece: name, x: x - shoulder[0], y: y - shoulder[1] });
    } else bones.push({ name, parent: hipBone, piece: name, x: x - hips[0], y: y - hips[1] });
  }
  return bones;
}

/** Shifts of a movement count from the usual place of its bone. Tracks of missing bones are left out. */
function tracksFor(bones: SkeletonBone[], { bone: name, property, keys }: Track): Track[] {
  const bone = bones.find((candidate) => candidate.name === name);
  if (!bone) return [];
  const start = property === 'x' || property === 'y' ? (bone[property] ?? 0) : 0;
  return [{ bone: name, property, keys: keys.map(([time, value, ease]) => [time, start + value, ease]) }];
}

/** The model of a hero in windows: a figure that breathes, strikes, cheers, flinches and falls. */
export function heroModel(id: string, role: Role): Model {
  const { kind, dress } = role;
  const scale = scaleOf(id, role);
  const limbs = withOutline(Outline.LARGE_FIGURE, () => limbsOf(kind, dress)).filter(({ drawing }) => drawing);

  const pieces: Model['pieces'] = {
    glow: { size: 200, body: glow('#ffca78') },
    ground: {
      size: 300,
      body: '<ellipse cx="150" cy="150" rx="130" ry="26" fill="#000" opacity=".4"/><ellipse cx="150" cy="150" rx="118" ry="21" fill="none" stroke="#dcb264" stroke-width="3"/>',
    },
  };
  const relief = reliefOf(kind, dress, scale);
  for (const limb of limbs) {
    const [x, y] = onStage(limb.joint, scale);
    const pivot: [number, number] = [(FEET[0] + x) / ROOM, (FEET[1] + y) / ROOM];
    pieces[limb.name] = { size: ROOM, body: drawLimb(limb, scale), relief, pivot };
  }

  const bones: SkeletonBone[] = [
    { name: 'ground', piece: 'ground' },
    { name: 'glow', piece: 'glow', y: -150, scaleX: 1.8, scaleY: 1.8 },
    ...bonesOf(limbs, scale),
  ];
  const hold = dress.hold ?? dress.weapon ?? kinds[kind].weapon ?? 'sword';
  const isPerson = limbs.some(({ name }) => name === 'legs');
  const animations = heroMovements(hold, isPerson, !!kinds[kind].creature).map((animation) => ({
    ...animation,
    tracks: animation.tracks.flatMap((moved) => tracksFor(bones, moved)),
  }));
  return { pieces, bones, animations };
}
