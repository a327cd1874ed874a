import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import type { BattleOutcome } from '../../src/battle/sim/runBattle';
import type { BattleSetup, HeroBattleInfo } from '../../src/battle/sim/types';
import { FULL_HEALTH } from '../../src/pve/expedition/expeditionRules';

/** What is left of a hero and of his soldiers, per ten thousand. */
export interface Health {
  hp: number;
  soldierHp: number;
}
export type Wounds = Record<string, Health>;

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;

export function woundHeroes(info: HeroBattleInfo, share: number): void {
  info.props!.hp = Math.ceil((info.props!.maxhp * share) / FULL_HEALTH);
}

/** The own team sets out with the wounds of earlier battles; whoever has fallen stays behind. */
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

/** What is left of one who fought, per ten thousand. */
export const shareLeft = (unit: Side[number] | undefined): number =>
  unit && unit.hp > 0 ? Math.max(1, Math.floor((FULL_HEALTH * unit.hp) / unit.maxhp)) : 0;

export const healthLeft = (side: Side | undefined, kind: number, id: number): number =>
  shareLeft(side?.find((one) => one.type === kind && one.defId === id));

/** Keeps what the battle has left of those who fought in it. Whoever leaves early leaves his heroes behind. */
export function takeWounds({ atkInfos }: BattleSetup, outcome: BattleOutcome | undefined, wounds: Wounds): void {
  const left = (kind: number, id = 0) => healthLeft(outcome?.data.attArr, kind, id);
  for (const { heroInfo, armyInfo } of atkInfos)
    wounds[heroInfo.heroUid!] = {
      hp: left(UNIT_TYPE_HERO, heroInfo.defId),
      soldierHp: left(UNIT_TYPE_SOLDIER, armyInfo?.defId),
    };
}
