import { num } from '../../core/num';
import { TemplateReader } from '../../core/TemplateReader';
import type { Messages } from '../../generated/proto/messages';

export interface ArenaHero {
  id: number;
  level: number;
  soldierId: number;
  star: number;
  heroQuality: number;
}

/** An arena opponent, with the data that the main window shows of him. */
export interface RefreshUser {
  playerUid: number;
  ranking: number;
  name: string;
  level: number;
  power: number;
  /** Id of the hero whose picture is shown. */
  first: number;
  heroInfo: ArenaHero[];
  /** Place of an opponent from another arena stage (league). */
  rank: number;
  headFrame: string;
}

const VACANT_TEXT = 702286;
const GUARD_POWER = 5555;
const GUARD_LEVEL = 11;
const GUARDS = [1001, 1002, 1003, 1004, 1005];

export const arenaHeroes = (heroes: Messages['ProtoCampaign.HeroInfo'][]): ArenaHero[] =>
  heroes.map(({ id, level, soldierId, star, heroQuality }) => ({ id, level, soldierId, star, heroQuality }));

export const refreshUser = (user: Messages['ProtoCampaign.RefreshUser']): RefreshUser => ({
  playerUid: num(user.playerUid),
  ranking: user.ranking,
  name: user.name,
  level: user.level,
  power: num(user.power),
  first: user.first,
  heroInfo: arenaHeroes(user.heroInfo),
  rank: user.rank,
  headFrame: user.headFrame,
});

/** Placeholder for an opponent that the server has not sent. */
export const vacantPlace = (): RefreshUser => ({
  playerUid: 0,
  ranking: 0,
  name: TemplateReader.getLanguageById(VACANT_TEXT),
  level: 1,
  power: GUARD_POWER,
  first: GUARDS[0],
  heroInfo: GUARDS.map((id) => ({ id, level: GUARD_LEVEL, soldierId: 0, star: 0, heroQuality: 0 })),
  rank: 0,
  headFrame: '',
});
