import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { HeroData } from '../heroes/HeroData';

const SUMS = [
  GameDataConfig.PROPENTY_S_TYPE_P_PSPD,
  GameDataConfig.PROPENTY_S_TYPE_P_P,
  GameDataConfig.PROPENTY_S_TYPE_P_PCOUNT,
];

/** Texts with a troop group's gathering speed, its march speed for gathering and its load. */
export const teamSums = (heroIds: readonly number[]): string[] =>
  SUMS.map((kind) => ComFunConfig.frameValue2(HeroData.getTeamAttr(kind, heroIds)));
