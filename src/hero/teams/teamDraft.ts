import type { BanLogic } from './BanLogic';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import type { HeroTeam_Hero } from './HeroTeam_Hero';
import type { HeroTeamParam } from './HeroTeamParam';
import { TEAM_PLACES } from '../../core/teamPlaces';

/** Key of the heroes of all jobs in `m_mapHeroData`. */
export const ALL_JOBS = 0;

/** The team that is being edited in the team window. */
export interface TeamDraft {
  readonly m_param: HeroTeamParam;
  readonly m_banLogic: BanLogic | null;
  readonly m_nMinHeroValue: number;
  readonly m_nMaxHeroValue: number;
  /** The heroes who can be chosen, by job. */
  readonly m_mapHeroData: ReadonlyMap<number, HeroTeam_Hero[]>;
  readonly m_mapHeroPotential: Map<number, number>;
  /** Country that the list shows, 0 for all. */
  readonly m_nListCountIdx: number;
  m_aryRecommendTeam: number[];
  /** Value by which the list is sorted, see `HeroTeam.FilterIdx`. */
  readonly filter: number;
  /** The hero at each of the six positions of the team. */
  readonly board: (HeroDataClass | null)[];
}

export function emptyBoard(): (HeroDataClass | null)[] {
  return Array.from({ length: TEAM_PLACES }, () => null);
}

/** The type of the battle that the team is for. */
export function battleOf({ m_param }: TeamDraft): number {
  return m_param.nFormationID;
}

export function candidatesOf({ m_mapHeroData }: TeamDraft): HeroTeam_Hero[] {
  return m_mapHeroData.get(ALL_JOBS) ?? [];
}

export function placeOf({ board }: TeamDraft, heroId: number): number {
  return board.findIndex((hero) => hero?.id === heroId);
}

export function placedHeroes({ board }: TeamDraft): HeroDataClass[] {
  return board.filter((hero) => hero !== null);
}
