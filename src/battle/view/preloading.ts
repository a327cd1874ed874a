import { ResConfig } from '../../core/ResConfig';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { isPlayerDefender } from './sides';

// The files that are loaded before a battle is shown: its ground and the first animations of its units.

interface LoadEntry {
  url: string;
  type: 'image' | 'atlas';
}

const { UNIT_BEHAVIOR_RUN: RUN, UNIT_BEHAVIOR_STAND: STAND, DIR_UP_RIGHT, DIR_BOTTOM_LEFT } = BattleConfig;

/** Files that are loaded before the battle is shown: its ground, and the units as they stand or run in. */
export function getPreLoadResArr(battle: BattleData): LoadEntry[] {
  const { attArr: attackers, defArr: defenders, addIsAtk: areAttackersRunningIn } = battle;
  const ground = getBgResArr(battle.mapId, battle.mapWidth, battle.mapHeight).flat();
  // The side that runs in needs both animations. Animations that are missing here are loaded during the battle.
  const attackerAnimations = areAttackersRunningIn ? [RUN, STAND] : [RUN];
  const defenderAnimations = areAttackersRunningIn ? [STAND] : [STAND, RUN];
  const areDefendersBlue = isPlayerDefender(battle);
  return [
    ...ground.map((url): LoadEntry => ({ url, type: 'image' })),
    ...attackers.flatMap((unit) => unitFiles(unit, !areDefendersBlue, attackerAnimations, DIR_UP_RIGHT)),
    ...defenders.flatMap((unit) => unitFiles(unit, areDefendersBlue, defenderAnimations, DIR_BOTTOM_LEFT)),
    { url: ResConfig.getEffectUrl('battlestart'), type: 'atlas' },
  ];
}

/** Returns the addresses of the background pictures, row by row. */
export function getBgResArr(mapId: number, width: number, height: number): string[][] {
  const columns = Math.ceil(width / BattleConfig.BG_IMG_UNIT_WIDTH);
  const rows = Math.ceil(height / BattleConfig.BG_IMG_UNIT_HEIGHT);
  return Array.from({ length: rows }, (_, r) =>
    Array.from({ length: columns }, (__, c) => `res/bg/BattleMap/${mapId}/${mapId}_${r}x${c}.jpg`),
  );
}

/**
 * Returns the kind of a unit's animation. Heroes and soldiers wear the colour of their side: blue (`isBlue`) or red.
 */
export function getAniType(type: number, isBlue = true): string {
  if (type === BattleConfig.UNIT_TYPE_MOUNT) return ResConfig.ANI_HORSE;
  if (!isBlue) return ResConfig.ANI_ENEMY;
  return type === BattleConfig.UNIT_TYPE_SOLDIER ? ResConfig.ANI_ARMY : ResConfig.ANI_HERO;
}

/** Files of a unit's animations in one direction. */
const unitFiles = ({ defId, type }: BattleUnitData, isBlue: boolean, behaviors: number[], dir: number): LoadEntry[] =>
  behaviors.map((behavior) => ({
    url: ResConfig.getAniUrl(defId, behavior, dir, getAniType(type, isBlue)),
    type: 'atlas',
  }));
