import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { HeroData } from '../heroes/HeroData';

const SUMS = [
  GameDataConfig.PROPENTY_S_TYPE_P_PSPD,
  GameDataConfig.PROPENTY_S_TYPE_P_P,
  GameDataConfig.PROPENTY_S_TYPE_P_PCOUNT,
];

/** How fast a troop group marches, what it carries and how many soldiers it has. */
export const teamSums = (heroIds: readonly number[]): string[] =>
  SUMS.map((kind) => ComFunConfig.frameValue2(HeroData.getTeamAttr(kind, heroIds)));
