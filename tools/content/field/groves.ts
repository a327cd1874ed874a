import { seeded } from '../../../src/core/seeded';
import { drawParts } from '../buildings/drawParts';
import { rock } from '../buildings/solids';
import { tree } from '../buildings/things';
import { HAZE, paintScenery, type Scenery } from './scenery';
import { LEAVES, leafyTree } from './wildland';

// The pictures of groups of trees and rocks on the field map.

/** Pixels per unit of the drawings. The pictures of single trees have the same scale. */
const SCALE = 1.18;
const TREE_SCALE = 1.3;
const FIR_SCALE = 1.85;
const NEEDLES = ['#4e7350', '#456a49', '#587c55'];

/** A group of trees and rocks. */
interface Grove extends Scenery {
  trees: number;
  /** The share of firs among the trees. */
  firShare: number;
  rocks?: number;
}

/** Groups of trees and rocks by the names of their pictures. */
export const GROVES: Record<string, Grove> = {
  h10: { width: 400, height: 330, trees: 30, firShare: 0 },
  h11: { width: 400, height: 300, trees: 22, firShare: 0.1 },
  h12: { width: 340, height: 280, trees: 16, firShare: 0 },
  h13: { width: 400, height: 340, trees: 30, firShare: 0.3 },
  h14: { width: 240, height: 220, trees: 8, firShare: 0 },
  h21: { width: 400, height: 330, trees: 32, firShare: 1 },
  h22: { width: 380, height: 300, trees: 24, firShare: 0.9 },
  h23: { width: 320, height: 280, trees: 15, firShare: 1 },
  h24: { width: 400, height: 320, trees: 26, firShare: 0.7 },
  h31: { width: 220, height: 190, trees: 2, firShare: 0.5, rocks: 5 },
  h32: { width: 260, height: 200, trees: 1, firShare: 0, rocks: 7 },
  h33: { width: 200, height: 180, trees: 3, firShare: 0, rocks: 3 },
};

/** Pixels between the foot of a tree and the sides of its picture. */
const TREE_MARGIN = { x: 52, y: 62 };
/** Pixels between the middle of a picture and that of the ground. Trees reach up from the ground, so it lies lower. */
const GROUND_BELOW_MIDDLE = 46;

/** The trees and rocks of a grove at random places in an ellipse, from the farthest to the nearest. */
function placeTreesAndRocks(grove: Grove, random: () => number) {
  const { width, height, trees, firShare, rocks = 0 } = grove;
  const halfWidth = width / 2 - TREE_MARGIN.x;
  const halfHeight = height / 2 - TREE_MARGIN.y;
  const things = Array.from({ length: trees + rocks }, (_, i) => {
    const angle = random() * Math.PI * 2;
    const distance = Math.sqrt(random());
    return {
      x: width / 2 + Math.cos(angle) * distance * halfWidth,
      y: height / 2 + GROUND_BELOW_MIDDLE + Math.sin(angle) * distance * halfHeight,
      size: 0.8 + random() * 0.4,
      isRock: i >= trees,
      isFir: random() < firShare,
      colorShare: random(),
    };
  });
  return things.sort((a, b) => a.y - b.y);
}

/** The position on the plot of a drawing that is seen at x, y of the picture. */
const onPlot = (x: number, y: number): [x: number, y: number] => [y + x / 1.732, y - x / 1.732];

/** Paints the group of trees and rocks `name` of `GROVES`. Near ones cover far ones. */
export async function paintGrove(out: string, path: string, name: string): Promise<void> {
  const grove = GROVES[name];
  const pictureNumber = Number(name.slice(1));
  const random = seeded(pictureNumber * 31);
  const things = placeTreesAndRocks(grove, random).map(({ x, y, size, isRock, isFir, colorShare }) => {
    const place = onPlot(x / SCALE, y / SCALE);
    if (isRock) return rock(...place, 12 * size, 14 * size);
    const colorOf = (colors: string[]) => colors[Math.floor(colorShare * colors.length)];
    return isFir
      ? tree(...place, FIR_SCALE * size, colorOf(NEEDLES))
      : leafyTree(...place, TREE_SCALE * size, colorOf(LEAVES));
  });
  await paintScenery(out, path, grove, `<g transform="scale(${SCALE})">${drawParts(things)}</g>`, HAZE.upright);
}
