import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { heroRows } from '../heroes/heroes';
import { isComputerPlayer } from '../core/uids';
import { existingPlayer, type Player } from '../core/Player';
import { need } from '../core/Refusal';
import { existingRow, row, type Row } from '../core/tables';
import type { DeepReadonly } from '../core/Slices';

// The rooms in which players meet for a joint assault, and who may fight there. `jointAssaultMessages` has what clients
// receive of them.

export const ASSAULT = BattleType.COMBAT_TYPE_FB_DW;

export const { INSTANCE_DW } = FunctionManageIdx;

// What is saved

export interface Member {
  uid: number;
  /**
   * Whether the member has joined as an assistant. An assistant needs no attempt, but uses up one of the day's assists
   * and gets the smaller reward.
   */
  assists: boolean;
  /** When the member joined, in server seconds. */
  since: number;
  /** Whether the player has beaten the boss. For computer players, `hasWon` computes it. */
  won: boolean;
}

/** A team that fights the boss of a stage. */
export interface Room {
  uid: number;
  /** Id of the stage. */
  pass: number;
  password: string;
  /** The first member leads the team. */
  members: Member[];
  /** Texts of all members, as they were last sent to the room. When a text changes, the room is sent again. */
  told: string;
}

/** The players whom an invitation reaches: all of the server, or those of the legion. */
export const TO_WORLD = 1;
export const TO_LEGION = 2;

/** A player's progress in the joint assaults. */
interface Assault {
  /** The highest stage that the player has won. */
  passed: number;
  /** Ids of the stages in which the player offers to assist. */
  offers: number[];
  /** When the player can invite others again, by `TO_WORLD` and `TO_LEGION`. */
  invitedAt: Record<number, number>;
}

interface Rooms {
  last: number;
  all?: Record<string, Room>;
}

const SLICE = 'assaultRooms';

const noRooms = (): Rooms => ({ last: 0 });

/** The rooms, for changes that are saved. `lookAtRooms` only reads them. */
export const roomsOf = (server: GameServer) => (server.world.slice(SLICE, noRooms).all ??= {});

export const lookAtRooms = ({ world }: GameServer): DeepReadonly<Room>[] =>
  Object.values(world.look(SLICE, noRooms).all ?? {});

export const roomWith = ({ server, player }: Pick<Context, 'server' | 'player'>) =>
  Object.values(roomsOf(server)).find(({ members }) => members.some(({ uid }) => uid === player.uid));

export const jointAssaultOf = (player: Player): Assault =>
  player.slice('jointAssault', () => ({ passed: 0, offers: [], invitedAt: {} }));

export function newRoom(server: GameServer, pass: number, password: string, members: Member[]): Room {
  const room = { uid: ++server.world.slice(SLICE, noRooms).last, pass, password, members, told: '' };
  return (roomsOf(server)[room.uid] = room);
}

export const newMember = (uid: number, since: number, assists = false): Member => ({
  uid,
  assists,
  since,
  won: false,
});

// Who may fight

/** Returns a stage of the joint assaults if the player may fight there. */
export function needStage({ player }: Context, id: number): Row<'FB_TEAM_WORD'> {
  const stage = row('FB_TEAM_WORD', id);
  need(stage && isOpen(player, INSTANCE_DW), Text.NOT_OPEN);
  const { passed } = jointAssaultOf(player);
  need(id <= passed + 1, Text.STAGES_BEFORE_FIRST);
  need(attributesOf(player)[LEVEL] >= stage.userLv || id <= passed);
  return stage;
}

/** Whether a player is strong enough to assist in a stage: he needs its level and half of its power. */
export function canHelp(player: Player, stage: number): boolean {
  const { userLv: neededLevel, power_show: bossPower } = existingRow('FB_TEAM_WORD', stage);
  const { [LEVEL]: level, [POWER]: power } = attributesOf(player);
  return level >= neededLevel && 2 * power >= bossPower;
}

export const ASSISTS_A_DAY = 3;
export const ASSISTS_COUNTER = 'assists';

export const assistsLeft = ({ player, now }: Context) =>
  ASSISTS_A_DAY - (dailyCountsOf(player, now)[ASSISTS_COUNTER] ?? 0);

/**
 * Seconds until a computer player in a room has won its battle. `hasWon` adds up to 29 seconds, depending on the uid.
 */
const SECONDS_UNTIL_FOUGHT = 20;
/** A computer player beats a boss with up to this many times his power. */
const MOST_BOSS_POWER = 1.5;

/** Whether a member has beaten the boss. A computer player does so after some seconds, if he is strong enough. */
export function hasWon(server: GameServer, { pass: stage }: DeepReadonly<Room>, member: DeepReadonly<Member>): boolean {
  if (!isComputerPlayer(member.uid)) return member.won;
  const power = attributesOf(existingPlayer(server, member.uid))[POWER];
  const isOver = server.now - member.since > SECONDS_UNTIL_FOUGHT + (member.uid % 30);
  return isOver && MOST_BOSS_POWER * power > existingRow('FB_TEAM_WORD', stage).power_show;
}

/** Hero who leads the enemies of a stage, the same for all players. */
export const chiefOf = (pass: number) => heroRows()[(pass * 17 + 5) % heroRows().length].id;
