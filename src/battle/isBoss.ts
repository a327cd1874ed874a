import { BattleConfig } from './sim/BattleConfig';

/** Bosses stand among the heroes, but nobody can have them. */
export const isBoss = ({ profession }: { profession?: unknown }): boolean =>
  Number(profession) === BattleConfig.PRO_BOSS;
