import { num } from '../../core/num';
import { splitList } from '../../core/splitList';
import type { Messages } from '../../generated/proto/messages';
import type { ShownHero } from '../fillHeroes';

// What the server sends in the contest for the three berths. A berth is a position that a team can take and hold to
// gain points. The berths are called "A", "B" and "C".

/** A berth and its holder. */
export interface ActArenaTargetData {
  /** Letter of the berth. */
  target: string;
  playerUid: number;
  name: string;
  /** Id of the hero shown at the berth; 0 if the berth is free. */
  heroTid: number;
  hps: string;
  /** Time at which the holder took the berth, in milliseconds. */
  winTime: number;
  winCount: number;
  /** Number of the victories in `winCount` that did not raise the holder's fatigue. */
  easyWins: number;
  gs: number;
  lv: number;
  factionPre: string;
  factionName: string;
}

export const readBerth = (berth: Messages['ProtoActivity.ActArenaTargetC']): ActArenaTargetData => ({
  target: berth.target,
  playerUid: num(berth.playerUid),
  name: berth.name,
  heroTid: berth.heroTid,
  hps: berth.hps,
  winTime: num(berth.winTime),
  winCount: berth.winCount,
  easyWins: berth.easyWins,
  gs: num(berth.gs),
  lv: berth.lv,
  factionPre: berth.factionPre,
  factionName: berth.factionName,
});

/** Reports of the attacks on a berth, and the heroes of its holder. */
export interface BerthDetails {
  m_battlerReport: { landId: number; params: string }[];
  m_heroInfo: ShownHero[];
}

/** Reads the heroes of a holder from "id,level,star,rank,quality;…". */
export function readHeroes(text: string): ShownHero[] {
  const heroes = splitList(text, ';').map((hero) => {
    const [id, level, star, rank, heroQuality] = hero.split(',').map(Number);
    return { id, level, star, rank, heroQuality };
  });
  return heroes.filter(({ id }) => id > 0);
}

/** A team on its way to a berth. */
export interface LimitArenaBattleTeam {
  /** "player-team" */
  keyId: string;
  playerUid: number;
  heroId: number;
  target: string;
  from: string;
  /** Time at which the team's trip ends, in milliseconds. Despite the name, it is not the start of the trip. */
  beginTime: number;
}

/** Reads a team that the server reports on its way to a berth (a position to take and hold). */
export function readBattleTeam(team: Messages['ProtoActivity.ActArenaAtkGroupC']): LimitArenaBattleTeam {
  const [berth = '', startingPoint = '', arrival = '0'] = team.infos;
  const playerUid = num(team.playerUid);
  return {
    keyId: `${playerUid}-${team.teamId}`,
    playerUid,
    heroId: team.heroTid,
    target: berth,
    from: startingPoint,
    beginTime: Number(arrival),
  };
}

/** Points that attacker (`a…`) and defender (`f…`) have gained in a fight for a berth. */
export interface FightPoints {
  target: string;
  aPlayerId: number;
  aPoint: number;
  fPlayerId: number;
  fPoint: number;
  /** The holder's victories in a row after this fight. */
  wins: number;
}

/** Reads "berth,attacker,his points,defender,his points". */
export function readAttack(text: string): Omit<FightPoints, 'wins'> {
  const [target, ...values] = text.split(',');
  const [aPlayerId, aPoint, fPlayerId, fPoint] = values.map(Number);
  return { target, aPlayerId, aPoint, fPlayerId, fPoint };
}

/** A place of the ranking. `power` are the player's points. */
export interface RankEntry {
  rank: number;
  name: string;
  power: number;
  playerUid: number;
}

/** Fields of a berth that are not known of the winners of the last contest. */
const WITHOUT_BATTLES = {
  hps: '',
  winTime: 0,
  winCount: 0,
  easyWins: 0,
  gs: 0,
  lv: 0,
  factionPre: '',
  factionName: '',
};

/**
 * Reads the winners of the last contest from "uid,name,hero,points,place;…". Until the next contest begins, each of
 * them is shown in the ranking (`entry`), and at a berth (`berth`).
 */
export const readWinners = (log: string): { entry: RankEntry; berth: ActArenaTargetData }[] =>
  splitList(log, ';').map((winner) => {
    const [uid, name, hero, points, place] = winner.split(',');
    const playerUid = Number(uid);
    return {
      entry: { rank: Number(place), name, power: Number(points), playerUid },
      berth: { ...WITHOUT_BATTLES, target: place, playerUid, name, heroTid: Number(hero) },
    };
  });
