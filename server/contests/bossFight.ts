import { BossActivityID } from '../../src/events/boss/bossRules';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import type { DeepReadonly } from '../core/Slices';

// The world boss, which all players attack together. The rewards depend on each player's damage. This file has the
// state of the fight, and `bossCourse` runs it.

export interface Box {
  uid: number;
  time: number;
  reward: string;
}

export interface BossFight {
  kind: BossActivityID;
  /**
   * All three times are in server seconds. From `end` to `closes` players can still look at the result and claim
   * rewards.
   */
  start: number;
  end: number;
  closes: number;
  boss: number;
  /** Id of the hero whose picture clients show for the boss. */
  figure: number;
  life: number;
  hurt: number;
  killer: number;
  isPaid: boolean;
  /** Whether unclaimed rewards have been mailed. */
  isCleared?: boolean;
  damages: Record<string, number>;
  /** Damage per second of all players together in the last fight, by kind of boss. */
  pace?: Record<number, number>;
  /**
   * Gold that each player has spent on attack bonuses since his last attack, by uid. It is refunded if he cannot attack
   * again.
   */
  unused?: Record<string, number>;
  boxes: Box[];
  chat: { uid: number; text: string; time: number }[];
}

/** Clients show the boss of row `id` with the picture of the hero `FIGURE_ID_BASE + id`. */
export const FIGURE_ID_BASE = 90_000;
/**
 * If the boss would fall later than after this share of the fight, computer players attack more often: players get
 * reward boxes only if the boss falls.
 */
const LATEST_FALL = 0.95;

export const noFight = (): BossFight => ({
  kind: BossActivityID.WMAPBoss,
  start: 0,
  end: 0,
  closes: 0,
  boss: 1001,
  figure: FIGURE_ID_BASE + 1001,
  life: 1,
  hurt: 0,
  killer: 0,
  isPaid: true,
  isCleared: true,
  damages: {},
  unused: {},
  boxes: [],
  chat: [],
});

export const fightOf = (server: GameServer): DeepReadonly<BossFight> => server.world.look('worldBoss', noFight);
export const changeFight = (server: GameServer): BossFight => server.world.slice('worldBoss', noFight);

export const isFought = ({ start, end, killer }: DeepReadonly<BossFight>, now: number): boolean =>
  start > 0 && now >= start && now < end && !killer;

/**
 * Whether so few players attack that the boss would survive. Computer players then attack more often, in the second
 * half of the fight.
 */
export function isBehind({ start, end, life, hurt }: DeepReadonly<BossFight>, now: number): boolean {
  const passed = (now - start) / (end - start);
  return passed > 0.5 && hurt / life < passed / LATEST_FALL;
}

/** The player's bonuses, revivals and claimed rewards in the present fight. */
export function bossStateOf(server: GameServer, player: Player) {
  const { start } = fightOf(server);
  const newState = () => ({ start, buffs: 0, reviveAt: 0, revives: 0, taken: [] as number[] });
  const state = player.slice('worldBoss', newState);
  return state.start === start ? state : Object.assign(state, newState());
}

// Players who have the boss window open

const watching = new WeakSet<Player>();
export const watch = (player: Player): void => void watching.add(player);
/** Connections of the players who have the boss window open. */
export const watchers = (server: GameServer) =>
  [...server.everyone].filter(({ player }) => player && watching.has(player));
export const otherWatchers = (server: GameServer, player: Player) =>
  watchers(server).filter((connection) => connection.player !== player);
