import { MINUTE } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { onBasicBonus } from '../player/bonuses';
import type { Context } from '../core/Context';
import { deedCountsOf } from '../tasks/deeds';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { afterEachReply, onLogin } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, pay } from '../player/rewards';
import { nextRank, officeOf } from './seats';
import { renewPay, secondsServedBy } from './seatPay';
import { existingRow, row } from '../core/tables';
import { sendHeroProps } from '../heroes/heroUpdates';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
// Loading these files registers what happens to posts each second, and the sale of the packs for ranks.
import './seatSeconds';
import './rankPacks';

// How officers in cities rise to higher ranks. For each rank, the table `CITYOFFICERLEVEL` lists missions and a price.
// When the missions are done, the player can buy his promotion (`buyPromotion`). The client receives his progress after
// each login and whenever it changes.

/** Promotes the player if he fulfils the conditions of the next rank and pays for it. */
export function buyPromotion(context: Context): void {
  const { server, player } = context;
  const next = nextRank(officeOf(player).rank);
  need(next && missionProgress(server, player, next.id).every(({ isDone }) => isDone), Text.CONDITIONS_NOT_MET);
  pay(context, next.cost);
  promote(context);
}

/** Raises the player to the next rank and gives him its reward. */
export function promote(context: Context): void {
  const { server, player } = context;
  const office = officeOf(player);
  const next = nextRank(office.rank);
  need(next);
  office.rank = next.id;
  give(context, next.firstReward);
  // The rank gives attribute bonuses to all heroes, and raises the pay for a post.
  sendHeroProps(context, Object.values(heroesOf(player)));
  if (office.seat) renewPay(server, office.seat);
}

onBasicBonus((player) => row('CITYOFFICERLEVEL', officeOf(player).rank)?.prop ?? '');

/**
 * Kinds of missions for the next rank: the player's time in office, and the number of posts that he has won. For all
 * other kinds `deedCountsOf` returns the progress.
 */
const TIME_IN_OFFICE = 131;
const POSTS_WON = 136;

/** The player's progress in the missions that he must fulfil for a rank, in the order of the table. */
function missionProgress(server: GameServer, player: Player, rank: number) {
  const { missions, goals: goalsText } = existingRow('CITYOFFICERLEVEL', rank);
  const goals = goalsText.split('|').map(Number);
  return missions.split('|').map((kind, i) => {
    const value = progressIn(server, player, Number(kind));
    return { value, isDone: value >= goals[i] };
  });
}

/** The player's progress in a mission for the next rank. */
function progressIn(server: GameServer, player: Player, kind: number): number {
  // In whole minutes, since every change is sent to the client.
  if (kind === TIME_IN_OFFICE) return MINUTE * Math.floor(secondsServedBy(server, player) / MINUTE);
  if (kind === POSTS_WON) return Object.values(officeOf(player).won).reduce((sum, times) => sum + times, 0);
  return deedCountsOf(player)[kind] ?? 0;
}

/** Sends the posts that a player has won, and his progress in the missions for the next rank, if they have changed. */
function sendProgress(context: Context): void {
  const { server, player } = context;
  const { rank, won: postsWon } = officeOf(player);
  if (!isOpen(player, FunctionManageIdx.MAP_OFFICER)) return;
  const next = nextRank(rank);
  const missions = next ? missionProgress(server, player, next.id) : [];
  // `s`: whether the mission is done, `p`: progress.
  const missionRecords = missions.map(({ value, isDone }) => ({ unit: { s: Number(isDone), p: value } }));
  const message = {
    scdata: { [POSTS_WON]: { scdata: { ...postsWon } } },
    funcMiss: { CityOfficerLevel: { miss: next ? { [next.id]: { proc: missionRecords } } : {} } },
  };
  const text = JSON.stringify(message);
  if (lastSentProgress.get(player) === text) return;
  lastSentProgress.set(player, text);
  context.pushAfter('ProtoPlayer_PlayerAccumulateReq', message);
}

/** The last message of `sendProgress` to each player, as JSON. */
const lastSentProgress = new WeakMap<Player, string>();

onLogin((context) => {
  lastSentProgress.delete(context.player);
  sendProgress(context);
});

afterEachReply(sendProgress);
