import { num } from '../../core/num';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { Messages } from '../../generated/proto/messages';
import { CharData } from '../../player/CharData';
import { copyOf } from '../../proto/codec';
import { RESERVE, type Defender, teamRules } from './towerRules';

export type WireTeam = Messages['ProtoCampaign.TowerForeverObj'];

/** A player's team in the tower, or in the reserve below it. */
export interface TowerTeam {
  playerUid: number;
  /** Number among the player's teams, from 1. */
  index: number;
  name: string;
  /** Short name of the player's legion. */
  brief: string;
  headFrame: string;
  level: number;
  power: number;
  heroInfo: Pick<Messages['ProtoCampaign.HeroInfo'], 'id' | 'level' | 'soldierId' | 'star' | 'heroQuality'>[];
  /** Template id of the team's first hero. */
  first: number;
  /** Uids of the team's heroes by place, separated by commas; -1 for an empty place. */
  heroStr: string;
  /** Layer of the tower, from 1 at the top; `RESERVE` for a team that is not in the tower. */
  layer: number;
  /** Position in the layer, from 1. */
  position: number;
  /** The team's layer before other players moved it while its owner was away. */
  beforeLayer: number;
  /** The player's place in the ranking. */
  ranking: number;
}

export const newTeam = (fields: Partial<TowerTeam>): TowerTeam => ({
  playerUid: 0,
  index: 1,
  name: '',
  brief: '',
  headFrame: '',
  level: 1,
  power: 0,
  heroInfo: [],
  first: 0,
  heroStr: '',
  layer: RESERVE,
  position: 0,
  beforeLayer: 0,
  ranking: 0,
  ...fields,
});

export const readTeam = (team: WireTeam): TowerTeam => ({
  ...copyOf(team),
  playerUid: num(team.playerUid),
  index: num(team.index),
  power: num(team.power),
});

/** Who holds a position: a player's team or the tower's own defender. */
export type Occupant = TowerTeam | Defender;

export const isTeam = (occupant: Occupant): occupant is TowerTeam => 'playerUid' in occupant;

export const isOwnTeam = (occupant: Occupant | null | undefined): occupant is TowerTeam =>
  !!occupant && isTeam(occupant) && occupant.playerUid === CharData.playerUid;

/** For each of a player's teams: the level that unlocks it, and the condition that its heroes must meet. */
export const ownTeamRules = () => teamRules(TemplateReader.getGameConfig(Setting.TOWER_TEAMS));

/** Whether the player's level is too low for one of his teams, which are numbered from 1. */
export const isTeamLocked = (index: number) => CharData.lv < ownTeamRules()[index - 1].level;

/** Condition that the heroes of a team must meet. For a player's team it depends on the team's number. */
export const conditionOf = (occupant: Occupant): string =>
  isTeam(occupant) ? (ownTeamRules()[occupant.index - 1]?.condition ?? '') : occupant.condition;
