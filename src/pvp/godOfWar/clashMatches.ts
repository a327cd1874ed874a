import { DAY } from '../../core/day';
import { CharData } from '../../player/CharData';
import { copyOf } from '../../proto/codec';
import type { Reply } from '../../proto/Proto';
import type { EnemyHero } from './GodOfWarMatchEndCom';

const SECONDS_KEPT = 30 * DAY;

/** One fight of a match, between two teams. */
export interface Fight {
  /** Id under which the fight can be replayed; "" or "0" if it has not taken place. */
  reportId: string;
  /** 1 if the attacker won. */
  winValid: number;
  battleIndex: number;
  atkHeroInfo: EnemyHero[];
  defHeroInfo: EnemyHero[];
}

/** Report of a match in the God of War contest, or of a challenge for a city office. */
export interface ClashMatch {
  reports: Fight[];
  /** Time of the match, in milliseconds. */
  battleTime: number;
  /** Change of the player's score, above 0 if he won. For a city office: 1 if he won, otherwise 0. */
  integral: number;
  /** Name and uid of the opponent. */
  name: string;
  uid: number;
  /** 1 if the player was the attacker. */
  isAtk: number;
}

export const isWon = ({ integral }: ClashMatch): boolean => integral > 0;

/** The God of War matches of the last 30 days. */
export function recentMatches(list: Reply<'ProtoClash_ClashGetClashReportInfoReq'>['reportList']): ClashMatch[] {
  return list
    .map((match) => ({ ...copyOf(match), battleTime: Number(match.battleTime) }))
    .filter(({ battleTime }) => CharData.time - battleTime / 1000 < SECONDS_KEPT);
}
