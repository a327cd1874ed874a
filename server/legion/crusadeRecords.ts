import { isUnderWay } from '../../src/legion/rules';
import type { GameServer } from '../core/GameServer';
import { type Legion, ofLegion, needLegion } from './legions';
import { Context } from '../core/Context';
import { need } from '../core/Refusal';

/** A member's answer to the plan of a crusade. */
export const JOINED = 1;
export const IGNORED = 2;

export interface Crusade {
  uid: number;
  city: number;
  start: number;
  created: number;
  slogan: string;
  /** Uid of the player who has planned the crusade, and his post. */
  leader: number;
  job: number;
  /**
   * Each member's answer to the plan of the crusade (the legion's attack on a city at a fixed hour), and its time, by
   * uid.
   */
  answers: Record<string, { status: number; time: number }>;
  /** When the members were last called during the battle, in server seconds; 0 for never. */
  called: number;
  begun?: boolean;
  /** When the battle ended, in server seconds; 0 before that. */
  ended: number;
  won: boolean;
  /** Events of the battle. `army` is the name of a defeated army, `count` says how often this has happened. */
  log: { text: number; player: number; army: string; count: number; time: number }[];
  results: Record<string, { kills: number; revivals: number }>;
}

export const crusadesOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'crusades', () => ({ next: 1, all: [] as Crusade[] }));

export const isOnCrusade = (server: GameServer, legion: Legion): boolean =>
  crusadesOf(server, legion).all.some(({ start, ended }) => isUnderWay(start, ended, server.now));

/** The player's legion and its crusade with this uid. Refuses the request if there is none. */
export function needCrusade(context: Context, crusadeUid: bigint): [Legion, Crusade] {
  const legion = needLegion(context);
  const crusade = crusadesOf(context.server, legion).all.find(({ uid }) => uid === Number(crusadeUid));
  need(crusade);
  return [legion, crusade];
}
