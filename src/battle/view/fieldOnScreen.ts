import { clamp } from '../../engine/clamp';
import { stage } from '../../engine/Stage';
import type { BattleData } from '../sim/BattleData';
import { BattleViewConfig } from './BattleViewConfig';

// How the battlefield fits the screen, and which part of the field is visible there.

/** Height in pixels of the upper part of the interface, with the clock and the health bars of both sides. */
const HEIGHT_OF_BARS = 94;
const SKILL_NAME_HEIGHT = 50;
/** Pixels from the highest place for names of skills down to the feet of a hero whose head is there. */
const HEIGHT_BELOW_SKILL_NAMES = 120;
/** Share of the field's height that stays free below the lowest units. */
const SHARE_BELOW_FEET = 0.05;

/** Rounds a scale up to two decimals. Rounded down, the field would leave a dark strip at the edges of the screen. */
const roundUp = (scale: number): number => Math.ceil(scale * 100) / 100;

/**
 * Scale, position and height of the battlefield on the screen. An upright screen shows the whole field. On other
 * screens the field covers everything, and its edges are cut off.
 */
export function fieldOnScreen({ mapWidth, mapHeight }: BattleData): {
  scale: number;
  x: number;
  y: number;
  height: number;
} {
  const byWidth = roundUp(stage.width / mapWidth);
  const byHeight = roundUp(stage.height / mapHeight);
  const isUpright = stage.width < stage.height;
  const scale = isUpright ? Math.min(byWidth, byHeight) : Math.max(byWidth, byHeight);
  const height = mapHeight * scale;
  return { scale, x: (stage.width - mapWidth * scale) / 2, y: (stage.height - height) / 2, height };
}

/**
 * Stores in `BattleViewConfig` which part of the field is visible, so that units and names of skills stay inside.
 * Called when the size of the screen changes.
 */
export function noteVisiblePart(battle: BattleData): void {
  const { scale, y: fieldTop } = fieldOnScreen(battle);
  BattleViewConfig.SCALE = scale;

  // Names of skills stay below the bars at the top of the interface. On an upright screen, the interface begins at the
  // top of the field. Otherwise the field begins above the screen.
  const interfaceTop = Math.max(fieldTop, 0);
  const interfaceScale = Math.min(stage.width / stage.designWidth, stage.height / stage.designHeight);
  const lowerEdgeOfBars = interfaceTop + HEIGHT_OF_BARS * interfaceScale;
  // In pixels of the field.
  BattleViewConfig.SKILL_NAMES_TOP = (lowerEdgeOfBars - fieldTop) / scale + SKILL_NAME_HEIGHT;

  // The feet of all units stay between `top` and `bottom`. For this, `FLATTENING` moves the units closer together.
  const lowestPlace = lowestPlaceOf(stage.height / (battle.mapHeight * scale));
  BattleViewConfig.FLATTENING = flatteningOf(lowestPlace);
  BattleViewConfig.FEET.top = BattleViewConfig.SKILL_NAMES_TOP + HEIGHT_BELOW_SKILL_NAMES;
  BattleViewConfig.FEET.bottom = lowestPlace * battle.mapHeight;
}

/**
 * The lowest place at which units are visible on a screen that shows `visibleShare` of the field's height. Also a share
 * of this height.
 */
const lowestPlaceOf = (visibleShare: number): number => 0.5 + Math.min(visibleShare, 1) / 2 - SHARE_BELOW_FEET;

/**
 * Vertical factor for the positions of all units (`FLATTENING`) with which the lowest ones are shown at `lowestPlace`.
 * `SPREAD_Y` is the part of the field's height on which units are shown, by its middle and half its length.
 */
function flatteningOf(lowestPlace: number): number {
  const { shownMiddle, shownHalf } = BattleViewConfig.SPREAD_Y;
  return clamp((lowestPlace - shownMiddle) / shownHalf, 0.3, 1);
}
