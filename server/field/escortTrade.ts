import { Setting } from '../../src/core/settings';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import type { Player } from '../core/Player';
import { setting } from '../core/tables';
import { type March } from './March';

// What a player has in the escorts: the quality of his next cart, his used attempts, carts that have arrived and the
// log of raids. Clients receive most of it with `sendTrade`.

const KEPT_LOG_ENTRIES = 50;

type WireCart = Init<Messages['ProtoEscort.EscortMarchInfo']>;

/** A player's progress in the escorts. */
interface Trade {
  /** Quality of the next cart. */
  quality: number;
  /** The qualities of all carts that have arrived, added up. Rewards are given for certain amounts. */
  experience: number;
  /** Amounts of experience whose reward the player has claimed. */
  awards: number[];
  /** Carts that have arrived and whose reward the player has not claimed. */
  arrived: WireCart[];
  log: Init<Messages['ProtoEscort.EscortEventLog']>[];
}

export const tradeOf = (player: Player): Trade =>
  player.slice('escorts', () => ({ quality: 1, experience: 0, awards: [], arrived: [], log: [] }));

export const sendTrade = (context: Context): void =>
  context.push('ProtoEscort_EscortGetBaseEscortInfoReq', { baseInfo: baseInfo(context) });

/** The player's next cart, claimed rewards and used attempts, for his escort window. */
export function baseInfo({
  player,
  now,
}: Pick<Context, 'player' | 'now'>): Init<Messages['ProtoEscort.EscortBaseInfo']> {
  const { quality, experience, awards } = tradeOf(player);
  const { escorts = 0, cartRaids = 0, cartRefreshes = 0 } = dailyCountsOf(player, now);
  return {
    playerUid: player.uid,
    escortNum: escorts,
    kidnapEscortNum: cartRaids,
    escortQuality: quality,
    refreshEscortNum: cartRefreshes,
    escortRewardNum: awards.length,
    escortExp: experience,
    escortRewardStr: awards.join(','),
  };
}

/** The record of a cart for clients, on its way or arrived. */
export function cartRecord({ key, leader, power, setOut, until, cart }: March): WireCart {
  const { uid, quality, raids, rate, hourRate, extra } = cart!;
  const arrival = Math.round(until * 1000);
  return {
    escortUid: uid,
    playerUid: leader.uid,
    playerName: leader.name,
    factionUid: leader.legion,
    escortQuality: quality,
    kidnapEscortNum: raids,
    // The key of a march contains the uids of its heroes.
    ownHeroIdsStr: key,
    power,
    createTime: Math.round(setOut * 1000),
    estimateTime: arrival,
    rewardTime: arrival,
    // Two factors of the reward: `rate` falls with each raid, `hourRate` is 2 in the hours of doubled rewards.
    rewardRate: rate,
    timeRewardRate: hourRate,
    rewardStr: extra,
  };
}

// Attempts

/** How many escorts and raids a player has each day, and how often one cart can be raided. */
export const escortLimits = () => {
  const [escorts, raids, perCart] = setting(Setting.ESCORT_LIMITS).split(',').map(Number);
  return { escorts, raids, perCart };
};

export const raidsLeft = (player: Player, now: number): number =>
  escortLimits().raids - (dailyCountsOf(player, now).cartRaids ?? 0);

/** Uses one of the player's raids of the day. */
export function countRaid(player: Player, now: number): void {
  const counts = dailyCountsOf(player, now);
  counts.cartRaids = (counts.cartRaids ?? 0) + 1;
}

// The log

/** Text ids of the escort log. The first two are for the raider, the others for the owner of the cart. */
export enum EscortText {
  RAID_WON = 1128101,
  RAID_LOST,
  CART_ROBBED,
  CART_DEFENDED,
}

/** Adds a raid to a player's escort log. `goods`: what he has won or lost. */
export function logRaid(player: Player, now: number, languageId: EscortText, opponent: string, goods: string): void {
  const trade = tradeOf(player);
  const hasWon = languageId === EscortText.RAID_WON || languageId === EscortText.CART_DEFENDED;
  const entry = {
    languageId,
    battleResult: hasWon ? 1 : 0,
    // The parameters of the text are separated by commas, so the rewards need another separator.
    content: [opponent, goods.replaceAll(',', ';')].join(','),
    createTime: Math.round(now * 1000),
  };
  trade.log = [entry, ...trade.log].slice(0, KEPT_LOG_ENTRIES);
}
