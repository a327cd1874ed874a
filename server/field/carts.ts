import { BEST_CART, cargo, hoursOf, rateOf } from '../../src/events/escortRules';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { midnight } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { TEAM_PLACES } from '../../src/core/teamPlaces';
import { cellCentre } from '../../src/fieldmap/grid';
import { MarchKind } from '../../src/fieldmap/rules';
import { wayLength } from '../../src/fieldmap/ways';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Context } from '../core/Context';
import { dailyCountsOf, gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { anyComputerPlayer } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { parseRewards, mergeRewards } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { row, setting } from '../core/tables';
import { CONQUEST, teamOf } from '../heroes/teams';
import { centreOfArea, isPeacefulPixel, placeOfArea, TREASURE, wayTo } from './land';
import { reportAttack } from './log';
import { FightKind, type March, Next, placeAt, Status } from './March';
import {
  groupOwner,
  marchByKey,
  marchesOf,
  marchesOn,
  removeMarch,
  saveMarch,
  showSpoils,
  sendToWatchers,
} from './marches';
import { marchOfComputerPlayer } from './others';
import {
  chase,
  LARGEST_LOSS_OF_WINNER,
  giveUpMarch,
  hurt,
  luck,
  setMarchRules,
  showFight,
  strengthOf,
  walk,
} from './marchSteps';
import { newMarch } from './marchTeams';

// Escorts are teams that bring a cart to another city. Enemies can raid a cart on its way.

type WireCart = Init<Messages['ProtoEscort.EscortMarchInfo']>;

/** Pixels per second. */
const CART_SPEED = 12;
/** Factor of a cart's reward after each raid. */
const REWARD_AFTER_RAID = 0.9;
const KEPT_LINES = 50;
/** Id in `NOTICE` of the message that a cart was robbed. All players who have the treasure map open receive it. */
const ROBBED_NOTICE = 3001;
/** Most carts of computer players at once, and the chance per second that one more sets out. */
const MOST_COMPUTER_CARTS = 15;
const CHANCE_TO_SET_OUT = 0.1;
/** Chance per second that a computer player attacks a certain cart of a player. */
const RAID_CHANCE = 1 / 2400;
/** Written instead of a hero uid when a place in the team is empty. */
const EMPTY_PLACE = -1;

/**
 * Text ids of the escort log. `TOOK` and `REPELLED`: the raider has won or lost. `LOST` and `KEPT`: the cart's owner
 * has lost goods or kept all.
 */
enum EscortText {
  TOOK = 1128101,
  REPELLED,
  LOST,
  KEPT,
}

interface Trade {
  /** Quality of the next cart. */
  quality: number;
  experience: number;
  awards: number[];
  /** Carts that have arrived and whose reward the player has not claimed. */
  arrived: WireCart[];
  log: Init<Messages['ProtoEscort.EscortEventLog']>[];
}

export const tradeOf = (player: Player): Trade =>
  player.slice('escorts', () => ({ quality: 1, experience: 0, awards: [], arrived: [], log: [] }));

export const escortLimits = () => {
  const [escorts, raids, perCart] = setting(Setting.ESCORT_LIMITS).split(',').map(Number);
  return { escorts, raids, perCart };
};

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

export const sendTrade = (context: Context): void =>
  context.push('ProtoEscort_EscortGetBaseEscortInfoReq', { baseInfo: baseInfo(context) });

export const cartsOn = (server: GameServer): March[] => Object.values(marchesOn(server)).filter(({ cart }) => cart);

export const raidsLeft = (player: Player, now: number): number =>
  escortLimits().raids - (dailyCountsOf(player, now).cartRaids ?? 0);

export function cartRecord({ key, leader, power, setOut, until, cart }: March): WireCart {
  const { uid, quality, raids, rate, hourRate, extra } = cart!;
  return {
    escortUid: uid,
    playerUid: leader.uid,
    playerName: leader.name,
    factionUid: leader.legion,
    escortQuality: quality,
    kidnapEscortNum: raids,
    ownHeroIdsStr: key,
    power,
    createTime: Math.round(setOut * 1000),
    estimateTime: Math.round(until * 1000),
    rewardTime: Math.round(until * 1000),
    rewardRate: rate,
    timeRewardRate: hourRate,
    rewardStr: extra,
  };
}

const isDouble = (now: number): boolean =>
  hoursOf(setting(Setting.ESCORT_DOUBLE_HOURS), midnight(now)).some(
    ({ startTime, endTime }) => now >= startTime && now < endTime,
  );

/** Travel times of the carts in milliseconds, the lowest quality first. */
export function marchTimes(): number[] {
  return Array.from({ length: BEST_CART }, (_, i) => {
    const { start, city } = row('EXPRESS', i + 1)!;
    const way = wayTo(centreOfArea(Number(start)), centreOfArea(city)) ?? [];
    return Math.round((wayLength(way) / CART_SPEED) * 1000);
  });
}

/**
 * Sends a cart with these heroes. `uids` are in the order of their places. Returns false if no route leads to its city.
 */
export function sendCart(server: GameServer, owner: Player, uids: readonly string[], quality: number): boolean {
  const { start, city, reward2: extra } = row('EXPRESS', quality)!;
  const places = Array.from({ length: TEAM_PLACES }, (_, place) => uids[place] ?? EMPTY_PLACE).join(',');
  const group = { uid: 0, heroes: places, figures: [0, 0] as [number, number] };
  const { now } = server;
  const march = newMarch(owner, group, placeOfArea(Number(start)), now);
  const today = marchesOf(server, owner).filter(({ cart, setOut }) => cart && gameDay(setOut) === gameDay(now));
  const counter = server.world.slice('carts', () => ({ made: 0 }));
  const target = placeOfArea(city);
  Object.assign(march, {
    key: `${places},${MarchKind.ESCORT}`,
    speed: CART_SPEED,
    cart: {
      uid: ++counter.made,
      quality,
      raids: 0,
      rate: rateOf(setting(Setting.ESCORT_RATES), today.length),
      hourRate: isDouble(now) ? 2 : 1,
      extra,
    },
  });
  return walk(server, march, cellCentre(target.x, target.y), now, { target });
}

/** The reward of a cart that has arrived waits until its owner claims it. */
function arrive(server: GameServer, march: March): void {
  const { leader, cart } = march;
  removeMarch(server, march);
  const owner = isComputerPlayer(leader.uid) ? null : server.playerByUid(leader.uid);
  if (!owner) return;
  const trade = tradeOf(owner);
  trade.arrived.push(cartRecord(march));
  trade.experience += cart!.quality;
  changePlayer(server, owner, sendTrade);
}

/** The cart's reward after the raids so far. */
const rewardOf = ({ quality, extra, rate, hourRate }: NonNullable<March['cart']>) =>
  parseRewards(cargo([row('EXPRESS', quality)!.reward1, extra], rate * hourRate));

/** An enemy has reached a cart and attacks it. The cart moves on even if it is robbed. */
function raid(server: GameServer, raider: March, march: March, now: number): void {
  const cart = march.cart!;
  const player = groupOwner(server, raider);
  if (cart.raids >= escortLimits().perCart || (player && raidsLeft(player, now) < 1)) {
    giveUpMarch(server, raider, now);
    return;
  }
  const raiderStrength = strengthOf(raider) * luck();
  const theirs = strengthOf(march);
  const won = raiderStrength >= theirs;
  hurt(server, raider, won ? (LARGEST_LOSS_OF_WINNER * theirs) / raiderStrength : 1);
  const loot = won ? row('EXPRESS', cart.quality)!.rewards3 : '';
  const before = rewardOf(cart);
  if (won) {
    raider.goods = mergeRewards([raider.goods, loot]);
    cart.raids++;
    cart.rate *= REWARD_AFTER_RAID;
    const textParams = [raider.leader.name, march.leader.name];
    sendToWatchers(server, [TREASURE], 'ProtoChat_ChatPushNoticeReq', { noticeId: ROBBED_NOTICE, textParams });
  }
  if (player) {
    countRaid(player, now);
    logRaid(player, now, won ? EscortText.TOOK : EscortText.REPELLED, won, march.leader.name, loot);
    changePlayer(server, player, (context) => sendRaid(context, march));
  }
  const owner = isComputerPlayer(march.leader.uid) ? null : server.playerByUid(march.leader.uid);
  if (owner) {
    // The owner's log shows by how much the raid has lowered his reward, not what the raider has won.
    const lost = rewardOf(cart).map(({ type, id, count }, i) => `${type}:${id}:${before[i].count - count}`);
    const loss = lost.filter((piece) => !piece.endsWith(':0')).join(',');
    logRaid(owner, now, won ? EscortText.LOST : EscortText.KEPT, !won, raider.leader.name, loss);
    reportAttack(server, raider, march, won ? raider : march, now);
    changePlayer(server, owner, (context) => sendRaid(context, march));
  }
  showFight(server, raider, now, { kind: FightKind.MARCH, won, against: march.key }, Next.GO_HOME);
  if (won) showSpoils(server, raider, loot);
  // This update shows clients the fight. On the server the cart never stops, so its status is reset right afterwards.
  saveMarch(server, march, {
    status: Status.FIGHTS,
    fight: { kind: FightKind.MARCH, won: !won, against: raider.key },
  });
  march.status = Status.MOVES;
  march.fight = null;
}

/** Sends the raider or the cart's owner the cart's new state and the escort log. */
function sendRaid(context: Context, march: March): void {
  sendTrade(context);
  context.push('ProtoEscort_EscortGetAllEscortMarchRouteInfoReq', { escortMarchInfos: [cartRecord(march)] });
  context.push('ProtoEscort_EscortGetEventLogReq', { eventLog: tradeOf(context.player).log });
}

export function countRaid(player: Player, now: number): void {
  const counts = dailyCountsOf(player, now);
  counts.cartRaids = (counts.cartRaids ?? 0) + 1;
}

function logRaid(player: Player, now: number, languageId: EscortText, won: boolean, other: string, loot: string): void {
  const trade = tradeOf(player);
  const line = {
    languageId,
    battleResult: won ? 1 : 0,
    content: [other, loot.replaceAll(',', ';')].join(','),
    createTime: Math.round(now * 1000),
  };
  trade.log = [line, ...trade.log].slice(0, KEPT_LINES);
}

/** An escort has no work at its target and no way home, so `comeHome` and `finish` do the same as `arrive`. */
setMarchRules(MarchKind.ESCORT, { arrive, comeHome: arrive, finish: arrive, caught: raid });

everySecond((server) => {
  const carts = cartsOn(server);
  const others = carts.filter(({ leader }) => isComputerPlayer(leader.uid));
  const computerPlayer =
    others.length < MOST_COMPUTER_CARTS && Math.random() < CHANCE_TO_SET_OUT && anyComputerPlayer(server, Math.random);
  if (computerPlayer && isOpen(computerPlayer, FunctionManageIdx.EVENT_ESCORT)) {
    const team = teamOf(computerPlayer, CONQUEST).split(',');
    const isAway = others.some(({ leader }) => leader.uid === computerPlayer.uid);
    if (!isAway && team[0]) sendCart(server, computerPlayer, team, 1 + Math.floor(BEST_CART * Math.random()));
  }
  for (const march of carts)
    if (
      !isComputerPlayer(march.leader.uid) &&
      march.cart!.raids < escortLimits().perCart &&
      Math.random() < RAID_CHANCE
    )
      sendRaider(server, march);
});

/** Sends the team of a computer player after a cart, unless the team is far too strong. */
function sendRaider(server: GameServer, march: March): void {
  const computerPlayer = anyComputerPlayer(server, Math.random);
  if (!computerPlayer || marchesOf(server, computerPlayer).length || isPeacefulPixel(placeAt(march, server.now)))
    return;
  const raider = marchOfComputerPlayer(computerPlayer, server.now);
  if (raider.team.length && raider.power < 2 * march.power && !marchByKey(server, raider.key))
    chase(server, raider, march, server.now);
}
