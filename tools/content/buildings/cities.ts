import { COLORS } from '../draw/colors';
import { chance, joined, drawOnWall, type Part, type Parts, range } from './slant';
import { type Axis, beams, box, cityWall, dome, flag, hip, house, rock, round, tower } from './solids';
import { bush, fire, smoke, stakes } from './things';
import { cloth, door, pane, windows } from './walls';
import { drawParts } from './drawParts';

export type CityState = 'whole' | 'burning' | 'ruins';

type Home = [x: number, y: number, roof?: 'thatch' | 'red' | 'blue'];

interface CityPlan {
  /** Half the side of the city's ground. */
  side: number;
  /** Scale of the homes. */
  homeSize?: number;
  /** Position of each home from the middle of the city, and the colour of its roof. */
  homes: Home[];
  chapel?: boolean;
  /** Height of the palisade, or of the stone wall. */
  stakes?: number;
  wall?: number;
  /** Half the side, and the height, of the keep in the middle. */
  keep?: [number, number];
  /** Radius and height of the corner towers. */
  tower?: [number, number];
  /** Whether the corner towers have roofs. */
  roofed?: boolean;
  /** Number of small towers at the keep. */
  wings?: number;
  /** Whether the keep has a golden dome in place of a roof. */
  dome?: boolean;
}

/** The plans by size: hamlet, village, town, stronghold, city, capital. */
const PLANS: CityPlan[] = [
  {
    side: 38,
    homeSize: 1.4,
    homes: [
      [-34, -32],
      [6, -34],
      [-32, 8],
    ],
  },
  {
    side: 44,
    homeSize: 1.2,
    homes: [
      [-42, -36],
      [-10, -44],
      [20, -20],
      [-44, 2],
      [-16, 22],
    ],
    chapel: true,
  },
  {
    side: 44,
    stakes: 18,
    keep: [13, 32],
    homes: [
      [-36, -34],
      [16, -34],
      [-36, 14],
      [12, 16, 'red'],
    ],
  },
  {
    side: 50,
    wall: 20,
    tower: [9, 30],
    keep: [17, 40],
    homes: [
      [-40, -38, 'red'],
      [20, -38, 'red'],
      [-40, 20, 'red'],
      [20, 18, 'red'],
    ],
  },
  {
    side: 57,
    wall: 24,
    tower: [10, 38],
    roofed: true,
    keep: [20, 54],
    wings: 2,
    homes: [
      [-46, -44, 'red'],
      [-16, -48, 'red'],
      [26, -44, 'blue'],
      [-46, -12, 'blue'],
      [-46, 22, 'red'],
      [-14, 28, 'red'],
      [26, 26, 'blue'],
      [28, -10, 'red'],
    ],
  },
  {
    side: 66,
    wall: 27,
    tower: [11, 46],
    roofed: true,
    keep: [25, 78],
    wings: 3,
    dome: true,
    homes: [
      [-54, -52, 'blue'],
      [-22, -56, 'red'],
      [34, -52, 'blue'],
      [-54, -18, 'red'],
      [-54, 24, 'blue'],
      [-22, 36, 'red'],
      [6, 36, 'blue'],
      [36, 34, 'red'],
      [37, 0, 'blue'],
      [37, -28, 'red'],
    ],
  },
];

/** Distance from the middle of a square to its edge in the direction `angle`. The square's corners are cut off. */
const squareReach = (angle: number): number =>
  Math.min(1.16, 1 / Math.max(Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))));

/** 20 degrees. */
const ANGLE_BETWEEN_POINTS = 0.349;

/** The uneven edge of a square of ground, as 18 points "x y" around its middle. */
const edgeOfGround = (radius: number, seed: number): string[] =>
  range(18).map((i) => {
    const angle = i * ANGLE_BETWEEN_POINTS;
    const unevenness = 0.93 + chance(i + seed) * 0.14;
    const reach = radius * unevenness * squareReach(angle);
    return `${(Math.cos(angle) * reach).toFixed(1)} ${(Math.sin(angle) * reach).toFixed(1)}`;
  });

/**
 * Trodden ground around the middle of a plot: a pale square, and a smaller and darker one on it. `middle` is the place of
 * its middle, from the upper corner of the plot to the right and to the left.
 */
export function clearing(radius: number, color = COLORS.earth, middle = 50): Part {
  const square = (edge: string[], opacity: number) =>
    `<path d="M${edge.join('L')}Z" fill="${color}" stroke="${color}" stroke-width="7" stroke-linejoin="round" opacity="${opacity}"/>`;
  const drawing = square(edgeOfGround(radius, radius), 0.4) + square(edgeOfGround(radius * 0.86, radius + 1), 0.75);
  // The ground is slanted like the top of a wall.
  return { flat: true, points: [], svg: drawOnWall('top', [middle, middle, 0], drawing) };
}

/** What is left of a wall: pieces of different heights. `x` and `y` are its end at the back. */
const brokenWall = (
  x: number,
  y: number,
  length: number,
  axis: Axis,
  height: number,
  color = COLORS.stone,
  thickness = 6,
): Part =>
  joined(
    range(Math.round(length / 7)).map((i) => {
      const remainingHeight =
        height * Math.max(0.16, 0.55 + 0.4 * Math.sin(i * 0.8 + x + y * 2) + 0.24 * (chance(i * 3 + x) - 0.5));
      const [a, b, width, depth] = axis === 'x' ? [x + i * 7, y, 7, thickness] : [x, y + i * 7, thickness, 7];
      return box(a, b, 0, width, depth, remainingHeight, color, {
        smooth: true,
        make: i % 2 && remainingHeight > 9 ? 'brick' : '',
      });
    }),
  );

/** A ruined house: three broken walls and burnt beams. */
const wreck = (x: number, y: number, width: number, depth: number, height: number, color = COLORS.dark): Parts => [
  brokenWall(x, y, width, 'x', height * 1.3, color, 4),
  brokenWall(x, y + 4, depth - 4, 'y', height * 1.2, color, 4),
  brokenWall(x, y + depth, width, 'x', height * 0.5, color, 4),
  beams(
    [
      [
        [x + width * 0.3, y + 5, height],
        [x + width * 0.7, y + depth, 2],
      ],
      [
        [x + width * 0.8, y + 5, height * 0.9],
        [x + width * 0.4, y + depth - 3, 1],
      ],
    ],
    COLORS.char,
    2.4,
  ),
];

const MIDDLE = 50;
/** Distance of the corner towers from the edge of the ground. The walls extend from tower to tower. */
const TOWER_INSET = 4;
const WALL_DEPTH = 6;

/** A tower at a corner of the city or of its keep. */
interface Spire {
  x: number;
  y: number;
  radius: number;
  height: number;
  roof?: string;
  banner?: string;
}

const WING_RADIUS = 7;
/** Place of each side tower, in half widths of the keep from its middle, and height as a share of the keep's. */
const WINGS: [x: number, y: number, height: number][] = [
  [-1, 1, 0.9],
  [1, -1, 1.05],
  [1, 1, 0.62],
];

/** Sizes of the drawings on the walls of a keep. `distance` is that from the left edge of one window to the next one. */
const KEEP_WINDOW = { width: 6, height: 10, distance: 16 };
const KEEP_GATE = { width: 12, height: 16 };
const KEEP_BANNER = { width: 8, height: 16 };

const flamesOnKeep = (half: number, height: number): Parts => [
  fire(MIDDLE + half * 0.6, MIDDLE + half, height + 4, 1.7),
  fire(MIDDLE - half * 0.5, MIDDLE + half, height + 2, 1.3),
];

/**
 * Draws a city in the slanted view, with the banner of its owner. The middle of the city is at 50,50. In a burning city,
 * every second house has burnt out and the others are in flames. Every second tower burns.
 */
class City {
  private readonly plan: CityPlan;
  private readonly ruins: boolean;
  private readonly burning: boolean;
  private readonly stone: string;

  constructor(
    private readonly size: number,
    private readonly banner: string,
    state: CityState,
  ) {
    this.plan = PLANS[size - 1];
    this.ruins = state === 'ruins';
    this.burning = state === 'burning';
    this.stone = this.ruins ? '#c0b498' : this.burning ? '#bfae98' : COLORS.stone;
  }

  /** The home with the number `i`. Its place is given from the middle of the city. */
  private home([x, y, roof = 'thatch']: Home, i: number): Parts {
    const size = this.plan.homeSize ?? 1;
    const left = MIDDLE + x;
    const back = MIDDLE + y;
    if (this.ruins) return wreck(left, back, 17 * size, 15 * size, 11 * size);
    const isBurntOut = this.burning && i % 2 === 1;
    const isInFlames = this.burning && i % 2 === 0;
    const [width, depth, height] = [18 * size, 15 * size, 12 * size];
    const doorAndWindow = door(3 * size, 6 * size, 9 * size) + pane(11 * size, 4 * size, 4 * size, 5 * size);
    return [
      house(left, back, width, depth, height, {
        roof: isBurntOut ? COLORS.char : COLORS[roof],
        left: doorAndWindow,
      }),
      isInFlames && fire(left + width / 2, back + 8 * size, 18 * size, 1.15 * size),
    ];
  }

  /** The tower with the number `i`, at a corner of the city or of its keep. The first tower is lower than the others. */
  private spire(i: number, spire: Spire): Parts {
    if (this.ruins) return this.ruinedSpire(i, spire);
    const { x, y, radius, height, roof, banner } = spire;
    const isBurning = this.burning && i % 2 === 1;
    const towerHeight = i === 0 ? height * 0.6 : height;
    return [
      tower(x, y, 0, radius, towerHeight, this.stone, isBurning ? COLORS.char : roof, banner),
      isBurning && fire(x, y, height + 8, 1.1),
    ];
  }

  /** The lower part of a tower, with a fallen stone beside it. */
  private ruinedSpire(i: number, { x, y, radius, height }: Spire): Parts {
    const remainingHeight = height * (0.35 + chance(i + x) * 0.4);
    return [
      round(x, y, 0, radius * 1.1, radius, remainingHeight, this.stone, { top: COLORS.char }),
      rock(x + radius, y + radius, 4, 4, this.stone),
    ];
  }

  /** Length of the wall or palisade on each side of the city. */
  private get wallLength(): number {
    return 2 * (this.plan.side - TOWER_INSET);
  }

  /**
   * A side of the stone wall or of the palisade around the city, from its end at the back. Villages have neither. The
   * gate is in the middle of the side.
   */
  private wallOf(x: number, y: number, axis: Axis, { hasGate = false } = {}): Parts {
    const { wall: wallHeight, stakes: palisadeHeight } = this.plan;
    if (wallHeight) return this.stoneWall(x, y, axis, wallHeight, hasGate);
    return palisadeHeight ? this.palisade(x, y, axis, palisadeHeight, hasGate) : [];
  }

  /** A stone wall. Its gate has a banner on both sides. In a ruined city, nothing is left of the gate. */
  private stoneWall(x: number, y: number, axis: Axis, height: number, hasGate: boolean): Parts {
    const length = this.wallLength;
    if (this.ruins) return brokenWall(x, y, length - 10, axis, height, this.stone);
    const middle = length / 2;
    const bannerAt = (u: number) => cloth(u - 4, height - 1, this.banner, 8, 15);
    const gateWithBanners = door(middle - 9, 18, height * 0.82) + bannerAt(middle - 19) + bannerAt(middle + 19);
    return cityWall(x, y, length, axis, height, this.stone, hasGate ? { left: gateWithBanners } : {});
  }

  /** A palisade. Its gate is a gap between two parts. */
  private palisade(x: number, y: number, axis: Axis, height: number, hasGate: boolean): Parts {
    const { side } = this.plan;
    if (this.ruins) return stakes(x, y, this.wallLength, axis, 5, COLORS.char);
    if (!hasGate) return stakes(x, y, this.wallLength, axis, height);
    return [stakes(x, y, side - 14, axis, height), stakes(x + side + 6, y, side - 14, axis, height)];
  }

  /** The large tower in the middle of the city. `half` is half its width. */
  private keep(half: number, height: number): Parts {
    if (this.ruins) return this.ruinedKeep(half, height);
    return [this.wallsOfKeep(half, height), this.roofOfKeep(half, height), this.burning && flamesOnKeep(half, height)];
  }

  private ruinedKeep(half: number, height: number): Parts {
    const corner = MIDDLE - half;
    const width = 2 * half;
    return [
      wreck(corner, corner, width, width, height * 0.7, this.stone),
      smoke(MIDDLE, MIDDLE, height * 0.4, '#8d8580'),
    ];
  }

  /** Four walls with windows. The left one has the gate, and the right one the banner of the owner. */
  private wallsOfKeep(half: number, height: number): Part {
    const corner = MIDDLE - half;
    const width = 2 * half;
    // A city with a palisade has no stone buildings.
    const isWooden = !!this.plan.stakes;
    /** The left edge of a drawing of this width in the middle of a wall. */
    const centred = (drawingWidth: number) => half - drawingWidth / 2;
    const { width: windowWidth, height: windowHeight, distance } = KEEP_WINDOW;
    const twoWindows = windows(2, centred(distance + windowWidth), distance, height - 16, windowWidth, windowHeight);
    const gate = door(centred(KEEP_GATE.width), KEEP_GATE.width, KEEP_GATE.height);
    const banner = cloth(centred(KEEP_BANNER.width), height - 20, this.banner, KEEP_BANNER.width, KEEP_BANNER.height);
    return box(corner, corner, 0, width, width, height, isWooden ? COLORS.wood : this.stone, {
      make: isWooden ? 'plank' : 'brick',
      eave: true,
      left: gate + twoWindows,
      right: twoWindows + banner,
    });
  }

  /** A roof with four slopes, or the dome of a capital, with the flag of the owner. */
  private roofOfKeep(half: number, height: number): Parts {
    if (this.plan.dome) return this.domeOfKeep(half, height);
    const { banner, burning } = this;
    const corner = MIDDLE - half;
    const width = 2 * half;
    return [
      hip(corner, corner, height, width, width, half * 1.25, burning ? COLORS.char : banner),
      flag(MIDDLE, MIDDLE, height + half * 1.2, banner, 26, 1.4),
    ];
  }

  /** From the bottom to the top: a square platform, a ring of stone, the dome, and the flag of the owner. */
  private domeOfKeep(half: number, height: number): Parts {
    const { stone, banner, burning } = this;
    const corner = MIDDLE - half - 2;
    const width = 2 * half + 4;
    const ringRadius = half * 0.8;
    const domeRadius = half * 0.76;
    return [
      box(corner, corner, height, width, width, 4, stone),
      round(MIDDLE, MIDDLE, height + 4, ringRadius, ringRadius, 7, stone),
      dome(MIDDLE, MIDDLE, height + 11, domeRadius, burning ? COLORS.char : COLORS.gold),
      flag(MIDDLE, MIDDLE, height + 10 + domeRadius, banner, 28, 1.5),
    ];
  }

  private chapel(): Parts {
    if (this.ruins) return wreck(42, 40, 14, 14, 22);
    return [
      box(44, 42, 0, 13, 13, 28, COLORS.plaster, { eave: true, left: pane(4, 15, 5, 8) + door(3.5, 6, 9) }),
      hip(44, 42, 28, 13, 13, 20, this.banner),
      flag(50.5, 48.5, 47, this.banner, 20, 1.3),
    ];
  }

  /** The four sides of the wall or palisade, and the towers at its corners. */
  private fortifications(): Parts {
    const { side } = this.plan;
    const back = MIDDLE - side;
    const front = MIDDLE + side - WALL_DEPTH;
    const firstTower = back + TOWER_INSET;
    const upperRight = this.wallOf(firstTower, back, 'x');
    const upperLeft = this.wallOf(back, firstTower, 'y');
    const lowerLeft = this.wallOf(firstTower, front, 'x', { hasGate: true });
    const lowerRight = this.wallOf(front, firstTower, 'y');
    return [upperRight, upperLeft, lowerLeft, lowerRight, this.cornerTowers()];
  }

  /** The towers at the corners of the city, if it has any. Those at the right and at the left bear the banner. */
  private cornerTowers(): Parts {
    const { plan, banner } = this;
    if (!plan.tower) return [];
    const [radius, height] = plan.tower;
    const roofColor = plan.roofed ? banner : undefined;
    const near = MIDDLE + plan.side - TOWER_INSET;
    const far = MIDDLE - plan.side + TOWER_INSET;
    const backTower = { x: far, y: far };
    const rightTower = { x: near, y: far, banner };
    const leftTower = { x: far, y: near, banner };
    const frontTower = { x: near, y: near };
    return [backTower, rightTower, leftTower, frontTower].map((tower, i) =>
      this.spire(i, { ...tower, radius, height, roof: roofColor }),
    );
  }

  /** The small towers around the keep, which is `keepHeight` high and twice `half` wide. */
  private wings(half: number, keepHeight: number): Parts {
    return WINGS.slice(0, this.plan.wings ?? 0).map(([x, y, share], i) =>
      this.spire(i, {
        x: MIDDLE + x * half,
        y: MIDDLE + y * half,
        radius: WING_RADIUS,
        height: keepHeight * share,
        roof: this.banner,
      }),
    );
  }

  private well(): Parts {
    return round(68, 70, 0, 6, 6, 6, COLORS.stone, { top: '#5f8fae' });
  }

  /** Smoke over a burning city, or the plants that grow in a ruined one. */
  private traces(keepHeight: number): Parts {
    return [this.burning && this.smokeOverCity(keepHeight), this.ruins && this.plantsInRuins()];
  }

  private smokeOverCity(keepHeight: number): Parts {
    const { side } = this.plan;
    const overKeep = smoke(40, 38, keepHeight + 12, '#51454a', 1.8);
    const atLeft = smoke(MIDDLE - side * 0.5, MIDDLE + side * 0.2, 26, '#51454a', 1.3);
    const atRight = smoke(MIDDLE + side * 0.5, MIDDLE - side * 0.3, 28, '#6b5d5e', 1.3);
    return [overKeep, atLeft, atRight];
  }

  private plantsInRuins(): Parts {
    const far = MIDDLE - this.plan.side;
    const near = MIDDLE + this.plan.side;
    const bushAtLeft = bush(far + 14, near - 14, 0.8);
    const bushInFront = bush(near - 12, near - 20, 0.9);
    const bushBeforeWall = bush(MIDDLE, near + 2, 0.7);
    const stoneBeforeWall = rock(near - 20, near + 2, 5, 5, this.stone);
    return [bushAtLeft, bushInFront, bushBeforeWall, stoneBeforeWall];
  }

  private get groundColor(): string {
    if (this.ruins) return '#8f8468';
    return this.burning ? '#8d6f50' : COLORS.earth;
  }

  /** All parts of the city, for `drawParts`. */
  parts(): Parts {
    const { plan, size } = this;
    const isHamlet = size === 1;
    const isVillage = size === 2;
    const [, keepHeight = 0] = plan.keep ?? [];
    return [
      clearing(plan.side + 5, this.groundColor),
      plan.homes.map((home, i) => this.home(home, i)),
      this.fortifications(),
      plan.keep && [this.keep(...plan.keep), this.wings(...plan.keep)],
      plan.chapel && this.chapel(),
      (isHamlet || isVillage) && this.well(),
      isHamlet && !this.ruins && this.flagOnGround(),
      this.traces(keepHeight),
    ];
  }

  /** A hamlet has no keep or chapel that could bear the flag. */
  private flagOnGround(): Parts {
    return flag(MIDDLE, 46, 0, this.banner, 46, 1.4);
  }
}

/** Draws a city of size 1 to 6. Half the side of its ground is `citySide(size)`. */
export const drawCity = (size: number, banner: string, state: CityState = 'whole'): string =>
  drawParts(new City(size, banner, state).parts());
export const citySide = (size: number): number => PLANS[size - 1].side;
