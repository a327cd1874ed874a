import { BattleType } from '../../src/core/BattleType';
import { teamHeroes, heroInfo, legionMark } from '../battle/contestants';
import { attributesOf, POWER, LEVEL } from '../player/attributes';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { powerOf } from '../heroes/heroPower';
import { portraitOf } from '../player/frames';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { UNRANKED } from '../../src/pvp/arena/arenaRules';
import { placeOf } from './ladder';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { profileOf } from '../player/profile';

// Players in the arena as clients show them.

export const { COMBAT_TYPE_JJC: ATTACK, COMBAT_TYPE_JJCDEF: DEFENCE } = BattleType;

export const mayEnter = (player: Player) => isOpen(player, FunctionManageIdx.HOME_ARENA);

/** The power with which the arena shows a player: that of his defence team, except in reports of his attacks. */
export const shownPower = (player: Player, team = DEFENCE) =>
  isComputerPlayer(player.uid) ? attributesOf(player)[POWER] : powerOf(player, teamHeroes(player, team));

/** An opponent for the client. He has the place and the power of his defence team in the ranking of `stage`. */
export function userRecord(
  server: GameServer,
  player: Player,
  stage: number,
): Init<Messages['ProtoCampaign.RefreshUser']> {
  const place = placeOf(server, stage, player.uid) || UNRANKED;
  return {
    playerUid: player.uid,
    ranking: place,
    name: profileOf(player).name,
    level: attributesOf(player)[LEVEL],
    power: shownPower(player),
    first: profileOf(player).icon,
    heroInfo: heroInfo(player, DEFENCE),
    // Clients read the place of a player from another stage here.
    rank: place,
    headFrame: portraitOf(player, server.now),
    ...legionMark(server, player),
  };
}

/** A row of the arena's ranking for the client. */
export function rankRecord(
  server: GameServer,
  player: Player,
  place: number,
): Init<Messages['ProtoCampaign.ArenaRankUser']> {
  return {
    playerUid: player.uid,
    ranking: place,
    name: profileOf(player).name,
    power: shownPower(player),
    icon: profileOf(player).icon,
    headFrame: portraitOf(player, server.now),
    heroInfo: heroInfo(player, DEFENCE),
    level: attributesOf(player)[LEVEL],
  };
}
