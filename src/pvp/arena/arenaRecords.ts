import type { ArenaHero } from './RefreshUser';

/** A place in the ranking of an arena stage (league); `id` is 0 when the place is vacant. */
export interface RankedPlayer {
  id: number;
  name: string;
  power: number;
  /** The place, twice. In the server's messages, `rank` is the stage (league) instead. */
  ranking: number;
  rank: number;
  headFrame: string;
  level: number;
  heroInfo: ArenaHero[];
}

export interface PeakReport {
  attackName: string;
  defenseName: string;
  result: boolean;
  reportId: number;
  attackHeroInfo: ArenaHero[];
  defenseHeroInfo: ArenaHero[];
  attackPower: number;
  defensePower: number;
  /** Time of the battle, in milliseconds. */
  battTime: number;
  attackRanking: number;
  defenseRanking: number;
}
