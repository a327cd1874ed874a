import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Reply } from '../../src/proto/Proto';
import { TEAMS } from '../../src/pvp/limitArena/limitArenaRules';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { type Holder, contestOf } from './ringContest';

// The three teams of each player in the contest for the rings. A team is free, on its way, at a ring, or resting after
// a defeat. What it does now is stored as three times (`teamTimes`).

/** The player's teams and claimed rewards in the present contest. He keeps his teams from contest to contest. */
export function contenderOf(player: Player, server: GameServer) {
  const { start } = contestOf(server);
  const resetFields = () => ({
    start,
    // When each team has begun its rest, trip or stay: all teams are free.
    times: Array.from({ length: TEAMS }, () => teamTimes()),
    claimed: [] as number[],
  });
  const contender = player.slice('limitArena', () => ({ ...resetFields(), teams: ['', '', ''] }));
  const isNewContest = contender.start !== start;
  if (isNewContest) Object.assign(contender, resetFields());
  return contender;
}

/**
 * What a team does now, as its player's client receives it: the start of its rest, of its trip and of its stay at a
 * ring, in milliseconds. All are 0 if the team is free. The arguments are in seconds.
 */
export const teamTimes = ({ rest = 0, trip = 0, stay = 0 } = {}): number[] =>
  [rest, trip, stay].map((seconds) => Math.floor(seconds * 1000));

/** Saves what a team does now, and sends it to its player. The teams of computer players need no rest. */
export function setTeamTimes(server: GameServer, { uid, team }: Pick<Holder, 'uid' | 'team'>, times: number[]): void {
  const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  if (!player) return;
  contenderOf(player, server).times[team - 1] = times;
  sendTo(server, player, 'ProtoActivity_ActArenaMyGroupUpReq', { myGroupC: teamRecord(player, server, team) });
}

/** A team must rest after it has lost or left a ring. */
export const restTeam = (server: GameServer, team: Pick<Holder, 'uid' | 'team'>): void =>
  setTeamTimes(server, team, teamTimes({ rest: server.now }));

export const freeTeam = (server: GameServer, team: Pick<Holder, 'uid' | 'team'>): void =>
  setTeamTimes(server, team, teamTimes());

export const teamRecord = (
  player: Player,
  server: GameServer,
  teamId: number,
): Init<Messages['ProtoActivity.ActArenaMyGroupC']> => {
  const contender = contenderOf(player, server);
  return { teamId, teamstr: contender.teams[teamId - 1], times: contender.times[teamId - 1] };
};

/** Sends a push to one player, if he is online. */
export function sendTo<N extends Parameters<GameServer['pushTo']>[1]>(
  server: GameServer,
  player: Player,
  name: N,
  body: Init<Reply<N>>,
): void {
  const ownConnections = [...server.everyone].filter((connection) => connection.player === player);
  server.pushTo(ownConnections, name, body);
}
