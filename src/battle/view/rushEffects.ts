import { Tween } from '../../engine/Tween';
import { BattleConfig } from '../sim/BattleConfig';
import { BattleFormula } from '../sim/BattleFormula';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BattleAniBase } from './BattleAniBase';
import { BattleEffectPlay } from './BattleEffectPlay';
import type { EffectLayers } from './FigureWithBuffs';

// The dust that running units raise, and the trails of those that charge.

const RUSH_FADE_MS = 1000;
/** Argument `autoRemove` of `playEffect` for an effect that stays until its `recover` is called. */
const STAYS = false;

/** Shows the dust that a running unit raises. */
export function addRunDust(layers: EffectLayers, ani: BattleAniBase): void {
  const hasDust = ani.dustAni && !ani.dustAni.inrecover;
  if (!hasDust) ani.dustAni = createDust(layers, ani, ani.data!);
  ani.dustAni?.position.set(ani.x, ani.y);
  fadeIn(ani.dustAni);
}

/** The dust has other pictures for each direction, so it is replaced when the unit has turned. */
export function turnDust(layers: EffectLayers, ani: BattleAniBase): void {
  if (!ani.dustAni || ani.dustAni.dir === ani.dir) return;
  ani.dustAni.recover();
  ani.dustAni = createDust(layers, ani, ani.data!);
  ani.dustAni?.position.set(ani.x, ani.y);
}

/** Creates the dust at the feet of a running unit. It stays until it is removed. */
function createDust(
  layers: EffectLayers,
  { x, y, dir }: BattleAniBase,
  { height, type }: BattleUnitData,
): BattleEffectPlay | null {
  const { EFF_RUSH_SHADOW, RUSH_HERO_SHADOW } = BattleConfig;
  const dust = BattleEffectPlay.playEffect(EFF_RUSH_SHADOW, layers, x, y, height, STAYS, dir ?? 0);
  // Heroes raise more dust.
  if (dust && type === BattleConfig.UNIT_TYPE_HERO) dust.scale.set(dust.scale.x * RUSH_HERO_SHADOW, RUSH_HERO_SHADOW);
  return dust;
}

/** Shows the trail of a charging unit. */
export function addRunTailing(layers: EffectLayers, ani: BattleAniBase): void {
  const hasTrail = ani.tailingAni && !ani.tailingAni.inrecover;
  if (!hasTrail) ani.tailingAni = createTrail(layers, ani, ani.data!);
  fadeIn(ani.tailingAni);
}

/** Turns the trail of a charging unit towards its target. */
export function turnTrail(trail: BattleEffectPlay, { x, y }: BattleAniBase, target: BattleAniBase | null): void {
  if (target) trail.angle = (BattleFormula.calAngle(x, y, target.x, target.y) + 360) % 360;
}

function createTrail(
  layers: EffectLayers,
  { x, y, dir }: BattleAniBase,
  { height }: BattleUnitData,
): BattleEffectPlay | null {
  return BattleEffectPlay.playEffect(BattleConfig.EFF_RUSH_ATK, layers, x, y, height, STAYS, dir ?? 0);
}

function fadeIn(effect: BattleEffectPlay | null): void {
  if (!effect) return;
  effect.visible = true;
  effect.alpha = 0;
  Tween.to(effect, { alpha: 1 }, RUSH_FADE_MS);
}

export function fadeOut(effect: BattleEffectPlay | null): void {
  if (effect) Tween.to(effect, { alpha: 0 }, RUSH_FADE_MS);
}
