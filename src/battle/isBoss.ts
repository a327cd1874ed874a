import { BattleConfig } from './sim/BattleConfig';

/** Bosses are rows of the hero table, but players cannot own them. */
export const isBoss = ({ profession }: { profession?: unknown }): boolean =>
  Number(profession) === BattleConfig.PRO_BOSS;
