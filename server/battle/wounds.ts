import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import type { BattleOutcome } from '../../src/battle/sim/runBattle';
import type { BattleSetup, HeroBattleInfo } from '../../src/battle/sim/types';
import { FULL_HEALTH } from '../../src/pve/expedition/expeditionRules';

/** Remaining health of a hero and of his soldiers, per ten thousand. */
export interface Health {
  hp: number;
  soldierHp: number;
}
export type Wounds = Record<string, Health>;

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;

export function woundHeroes(info: HeroBattleInfo, share: number): void {
  info.props!.hp = Math.ceil((info.props!.maxhp * share) / FULL_HEALTH);
}

/**
 * Gives the attackers of a new battle the wounds of their earlier battles, and removes heroes who have fallen. `wounds`
 * holds the remaining health by the hero's uid. Heroes without an entry are unhurt.
 */
export function withWounds(setup: BattleSetup, wounds: Wounds): BattleSetup {
  setup.atkInfos = setup.atkInfos.filter(({ heroInfo, armyInfo }) => {
    const health = wounds[heroInfo.heroUid!];
    if (!health) return true;
    woundHeroes(heroInfo, health.hp);
    if (armyInfo) woundHeroes(armyInfo, health.soldierHp);
    return health.hp > 0;
  });
  return setup;
}

type Side = BattleOutcome['data']['attArr'];

/** Remaining health of a fighter, per ten thousand. A survivor has at least 1. */
export const shareLeft = (unit: Side[number] | undefined): number =>
  unit && unit.hp > 0 ? Math.max(1, Math.floor((FULL_HEALTH * unit.hp) / unit.maxhp)) : 0;

export const healthLeft = (side: Side | undefined, kind: number, id: number): number =>
  shareLeft(side?.find((one) => one.type === kind && one.defId === id));

/**
 * Saves the remaining health of all attackers. Without an `outcome` the player has left the battle early, and all of
 * them have fallen.
 */
export function takeWounds({ atkInfos }: BattleSetup, outcome: BattleOutcome | undefined, wounds: Wounds): void {
  const healthOf = (kind: number, id = 0) => healthLeft(outcome?.data.attArr, kind, id);
  for (const { heroInfo, armyInfo } of atkInfos)
    wounds[heroInfo.heroUid!] = {
      hp: healthOf(UNIT_TYPE_HERO, heroInfo.defId),
      soldierHp: healthOf(UNIT_TYPE_SOLDIER, armyInfo?.defId),
    };
}
