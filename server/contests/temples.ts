import { BattleType } from '../../src/core/BattleType';
import { rankScores } from '../core/ranked';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { closesAt, templeOfDay, TEMPLES } from '../../src/pvp/pantheon/pantheonRules';
import { type Victories } from './victories';
import { seasonNumber, weekStart } from '../core/weekly';
import { attributesOf, LEVEL } from '../player/attributes';
import { portraitOf } from '../player/frames';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { legionOf } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import { existingPlayer, type Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { numberSetting } from '../core/tables';

// The temples of a season, their rankings, and what each player has done in them.

export const BATTLE = BattleType.COMBAT_TYPE_PANTHEON;
export const FIRST_SCORE = 100;

const RANKS_SHOWN = 20;

export interface Temple {
  scores: Record<string, number>;
  /** When each player reached his score, in server seconds. */
  since?: Record<string, number>;
  victories?: Victories;
  worships: number;
  isSettled: boolean;
}

interface Season {
  temples: Temple[];
}

export const freshTemples = (): Temple[] =>
  Array.from({ length: TEMPLES }, () => ({ scores: {}, worships: 0, isSettled: false }));
export const seasonOf = (server: GameServer) =>
  server.world.slice<Season>('pantheon', () => ({ temples: freshTemples() }));

export const openTemple = ({ now }: { now: number }) => templeOfDay(weekStart(now), now);
export const isEnded = ({ now }: { now: number }, temple: number) =>
  now >= closesAt(weekStart(now), temple, numberSetting(Setting.TEMPLE_CLOSES));
export const mayEnter = (player: Player) => isOpen(player, FunctionManageIdx.HOME_PANTHEON);

export function ranking(server: GameServer, temple: number) {
  const { scores, since } = seasonOf(server).temples[temple - 1];
  return rankScores(scores, since);
}

export function setScore({ now }: { now: number }, temple: Temple, uid: number, score: number): void {
  temple.scores[uid] = Math.max(0, score);
  (temple.since ??= {})[uid] = now;
}

interface Visitor {
  season: number;
  worshipped: number[];
  /** Uid of the opponent who was found for the next battle, 0 for none. */
  match: number;
  /** The opponent's team as the player has seen it. */
  theirs?: string;
  /**
   * Power of the strongest team that the player could have sent into his last battle, by the rule that decides which
   * heroes a temple admits.
   */
  strengths?: Record<string, number>;
}

/** The player's state in the present season of the pantheon. */
export function visitorOf(player: Player, server: GameServer) {
  const season = seasonNumber(server);
  const visitor = player.slice<Visitor>('pantheon', () => ({ season: 0, worshipped: [], match: 0 }));
  const isNewSeason = visitor.season !== season;
  if (isNewSeason) Object.assign(visitor, { season, worshipped: [], match: 0, theirs: undefined, strengths: {} });
  return visitor;
}

/**
 * Scores and places in all temples of this season, for all players and the best computer players. With `onlyUid` only
 * those of this player, which change with each of his battles.
 */
export function rankRows(server: GameServer, onlyUid?: number): Init<Messages['ProtoTemple.TemplePlayerRankInfo']>[] {
  const isSent = (uid: number, place: number) => {
    if (onlyUid) return uid === onlyUid;
    return !isComputerPlayer(uid) || place <= RANKS_SHOWN;
  };
  const scoresByUid = new Map<number, Init<Messages['ProtoTemple.TempleScoreInfo']>[]>();
  for (let temple = 1; temple <= openTemple(server); temple++)
    for (const [i, [uid, score]] of ranking(server, temple).entries()) {
      const place = i + 1;
      if (!isSent(uid, place)) continue;
      scoresByUid.set(uid, [...(scoresByUid.get(uid) ?? []), { templeId: temple, score, rank: place }]);
    }

  return [...scoresByUid].map(([uid, infos]) => {
    const player = existingPlayer(server, uid);
    return {
      playerUid: uid,
      playerLv: attributesOf(player)[LEVEL],
      icon: portraitOf(player, server.now),
      name: profileOf(player).name,
      factionUid: legionOf({ server, player })?.uid ?? 0,
      infos,
    };
  });
}
