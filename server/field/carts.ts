import { BEST_CART, cargo, hoursOf, rateOf } from '../../src/events/escortRules';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { midnight } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { cellCentre } from '../../src/fieldmap/grid';
import { MarchKind, FightKind } from '../../src/fieldmap/rules';
import { wayLength } from '../../src/fieldmap/ways';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Context } from '../core/Context';
import { dailyCountsOf, gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { anyComputerPlayer } from '../lords/computerPlayers';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { parseRewards, mergeRewards } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { row, setting } from '../core/tables';
import { CONQUEST, teamOf } from '../heroes/teams';
import { centreOfArea, isPeacefulPixel, placeOfArea, TREASURE, wayTo } from './land';
import { reportAttack } from './log';
import { type March, Next, placeAt, Status } from './March';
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
import { LARGEST_LOSS_OF_WINNER, hurt, luck, showFight, strengthOf, ALL_HEALTH } from './marchFights';
import { chase, giveUpMarch, walk } from './marchWays';
import { setMarchRules } from './marchRules';
import { newMarch, placesOfHeroes, USUAL_LOOK } from './marchTeams';

// Escorts are teams that bring a cart to another city. `sendCart` sends an escort on its way, and `arrive` is called
// when it has reached the city: the reward then waits until the owner claims it. Enemies can raid a cart on its way
// (`attackCart`).

type WireCart = Init<Messages['ProtoEscort.EscortMarchInfo']>;

/** Pixels per second. */
const CART_SPEED = 12;
/** Factor of a cart's reward after each raid. */
const REWARD_AFTER_RAID = 0.9;
const KEPT_LOG_ENTRIES = 50;
/** Id in `NOTICE` of the message that a cart was robbed. All players who have the treasure map open receive it. */
const ROBBED_NOTICE = 3001;
/** Most carts of computer players at once, and the chance per second that one more sets out. */
const MOST_COMPUTER_CARTS = 15;
const CHANCE_TO_SET_OUT = 0.1;
/** Chance per second that a computer player attacks a certain cart of a player. */
const RAID_CHANCE = 1 / 2400;

/** Text ids of the escort log. The first two are for the raider, the others for the owner of the cart. */
enum EscortText {
  RAID_WON = 1128101,
  RAID_LOST,
  CART_ROBBED,
  CART_DEFENDED,
}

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

/** How many escorts and raids a player has each day, and how often one cart can be raided. */
export const escortLimits = () => {
  const [escorts, raids, perCart] = setting(Setting.ESCORT_LIMITS).split(',').map(Number);
  return { escorts, raids, perCart };
};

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

export const sendTrade = (context: Context): void =>
  context.push('ProtoEscort_EscortGetBaseEscortInfoReq', { baseInfo: baseInfo(context) });

export const cartsOn = (server: GameServer): March[] => Object.values(marchesOn(server)).filter(({ cart }) => cart);

export const raidsLeft = (player: Player, now: number): number =>
  escortLimits().raids - (dailyCountsOf(player, now).cartRaids ?? 0);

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

/** Whether a cart that sets out now brings double rewards. */
const isDoubleHour = (now: number): boolean =>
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
 * Sends a cart with these heroes to the city of its quality. `heroUids` are in the order of their places. Returns false
 * if no route leads to the city.
 */
export function sendCart(server: GameServer, owner: Player, heroUids: readonly string[], quality: number): boolean {
  const { now } = server;
  const { start, city } = row('EXPRESS', quality)!;
  const heroes = placesOfHeroes(heroUids);
  const escort = newMarch(owner, { uid: 0, heroes, figures: USUAL_LOOK }, placeOfArea(Number(start)), now);
  Object.assign(escort, {
    // The last part of the key makes the march an escort.
    key: `${heroes},${MarchKind.ESCORT}`,
    speed: CART_SPEED,
    cart: newCart(server, owner, quality, now),
  });
  const target = placeOfArea(city);
  return walk(server, escort, cellCentre(target.x, target.y), now, { target });
}

/** A cart that sets out now. Each of the owner's carts of today that is still on the road raises its reward. */
function newCart(server: GameServer, owner: Player, quality: number, now: number): NonNullable<March['cart']> {
  const cartsOnTheRoad = marchesOf(server, owner).filter(
    ({ cart, setOut }) => cart && gameDay(setOut) === gameDay(now),
  );
  const counter = server.world.slice('carts', () => ({ made: 0 }));
  return {
    uid: ++counter.made,
    quality,
    raids: 0,
    rate: rateOf(setting(Setting.ESCORT_RATES), cartsOnTheRoad.length),
    hourRate: isDoubleHour(now) ? 2 : 1,
    extra: row('EXPRESS', quality)!.reward2,
  };
}

/** An escort has brought its cart to the city. The reward waits until the owner claims it. */
function arrive(server: GameServer, escort: March): void {
  const { leader, cart } = escort;
  removeMarch(server, escort);
  const owner = isComputerPlayer(leader.uid) ? null : server.playerByUid(leader.uid);
  if (!owner) return;
  const trade = tradeOf(owner);
  trade.arrived.push(cartRecord(escort));
  trade.experience += cart!.quality;
  changePlayer(server, owner, sendTrade);
}

/** An enemy has reached a cart and attacks it. The cart moves on even if it is robbed. */
function attackCart(server: GameServer, raider: March, escort: March, now: number): void {
  const cart = escort.cart!;
  const player = groupOwner(server, raider);
  // During the march, other players may have raided the cart, or this player may have raided another cart.
  const canRaid = cart.raids < escortLimits().perCart && (!player || raidsLeft(player, now) >= 1);
  if (!canRaid) {
    giveUpMarch(server, raider, now);
    return;
  }
  const raiderStrength = strengthOf(raider) * luck();
  const guardStrength = strengthOf(escort);
  const isRobbed = raiderStrength >= guardStrength;
  const healthLost = isRobbed ? (LARGEST_LOSS_OF_WINNER * guardStrength) / raiderStrength : ALL_HEALTH;
  hurt(server, raider, healthLost);

  const rewardBefore = rewardOf(cart);
  const loot = isRobbed ? row('EXPRESS', cart.quality)!.rewards3 : '';
  if (isRobbed) {
    raider.goods = mergeRewards([raider.goods, loot]);
    cart.raids++;
    // Lowers the reward of the cart's owner.
    cart.rate *= REWARD_AFTER_RAID;
    const textParams = [raider.leader.name, escort.leader.name];
    sendToWatchers(server, [TREASURE], 'ProtoChat_ChatPushNoticeReq', { noticeId: ROBBED_NOTICE, textParams });
  }
  reportRaid(server, { raider, escort, isRobbed, loot, loss: lossOf(rewardBefore, rewardOf(cart)) }, now);

  const kind = FightKind.MARCH;
  showFight(server, raider, now, { kind, won: isRobbed, against: escort.key }, Next.GO_HOME);
  if (isRobbed) showSpoils(server, raider, loot);
  // This update shows clients the fight. On the server the cart never stops, so its status is reset right afterwards.
  saveMarch(server, escort, { status: Status.FIGHTS, fight: { kind, won: !isRobbed, against: raider.key } });
  escort.status = Status.MOVES;
  escort.fight = null;
}

/** The cart's reward after the raids so far. */
const rewardOf = ({ quality, extra, rate, hourRate }: NonNullable<March['cart']>) =>
  parseRewards(cargo([row('EXPRESS', quality)!.reward1, extra], rate * hourRate));

/** What is missing in a reward compared with the same reward before, as a reward text. */
function lossOf(before: ReturnType<typeof rewardOf>, after: ReturnType<typeof rewardOf>): string {
  return after
    .map(({ type, id, count }, i) => ({ type, id, lost: before[i].count - count }))
    .filter(({ lost }) => lost)
    .map(({ type, id, lost }) => `${type}:${id}:${lost}`)
    .join(',');
}

/** The result of a raid on a cart. */
interface Raid {
  raider: March;
  escort: March;
  isRobbed: boolean;
  /** What the raider has won. */
  loot: string;
  /** The amount by which the raid has lowered the reward of the cart's owner. */
  loss: string;
}

/** Reports a raid to the raider and to the cart's owner in their escort logs, unless they are computer players. */
function reportRaid(server: GameServer, { raider, escort, isRobbed, loot, loss }: Raid, now: number): void {
  const player = groupOwner(server, raider);
  if (player) {
    countRaid(player, now);
    logRaid(player, now, isRobbed ? EscortText.RAID_WON : EscortText.RAID_LOST, escort.leader.name, loot);
    changePlayer(server, player, (context) => sendRaid(context, escort));
  }

  const { uid } = escort.leader;
  const owner = isComputerPlayer(uid) ? null : server.playerByUid(uid);
  if (owner) {
    logRaid(owner, now, isRobbed ? EscortText.CART_ROBBED : EscortText.CART_DEFENDED, raider.leader.name, loss);
    // The owner also gets a report of the fight.
    reportAttack(server, raider, escort, isRobbed ? raider : escort, now);
    changePlayer(server, owner, (context) => sendRaid(context, escort));
  }
}

/** Sends the raider or the cart's owner the cart's new state and the escort log. */
function sendRaid(context: Context, escort: March): void {
  sendTrade(context);
  context.push('ProtoEscort_EscortGetAllEscortMarchRouteInfoReq', { escortMarchInfos: [cartRecord(escort)] });
  context.push('ProtoEscort_EscortGetEventLogReq', { eventLog: tradeOf(context.player).log });
}

/** Uses one of the player's raids of the day. */
export function countRaid(player: Player, now: number): void {
  const counts = dailyCountsOf(player, now);
  counts.cartRaids = (counts.cartRaids ?? 0) + 1;
}

/** Adds a raid to a player's escort log. `goods`: what he has won or lost. */
function logRaid(player: Player, now: number, languageId: EscortText, opponent: string, goods: string): void {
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

/** An escort has no work at its target and no way home, so `comeHome` and `finish` do the same as `arrive`. */
setMarchRules(MarchKind.ESCORT, { arrive, comeHome: arrive, finish: arrive, caught: attackCart });

everySecond((server) => {
  const carts = cartsOn(server);
  sendComputerCart(server, carts);
  for (const escort of carts) {
    const canBeRaided = !isComputerPlayer(escort.leader.uid) && escort.cart!.raids < escortLimits().perCart;
    if (canBeRaided && Math.random() < RAID_CHANCE) sendRaider(server, escort);
  }
});

/** From time to time a computer player sends a cart. */
function sendComputerCart(server: GameServer, carts: March[]): void {
  const computerCarts = carts.filter(({ leader }) => isComputerPlayer(leader.uid));
  if (computerCarts.length >= MOST_COMPUTER_CARTS || Math.random() >= CHANCE_TO_SET_OUT) return;
  const computerPlayer = anyComputerPlayer(server, Math.random);
  if (!computerPlayer || !isOpen(computerPlayer, FunctionManageIdx.EVENT_ESCORT)) return;
  const heroUids = teamOf(computerPlayer, CONQUEST).split(',');
  const hasCart = computerCarts.some(({ leader }) => leader.uid === computerPlayer.uid);
  if (hasCart || !heroUids[0]) return;
  const randomQuality = 1 + Math.floor(BEST_CART * Math.random());
  sendCart(server, computerPlayer, heroUids, randomQuality);
}

/** Sends the team of a computer player after a cart, unless the team is far too strong. */
function sendRaider(server: GameServer, escort: March): void {
  const computerPlayer = anyComputerPlayer(server, Math.random);
  const isInPeace = isPeacefulPixel(placeAt(escort, server.now));
  if (!computerPlayer || marchesOf(server, computerPlayer).length || isInPeace) return;
  const raider = marchOfComputerPlayer(computerPlayer, server.now);
  const isFair = raider.power < 2 * escort.power;
  if (raider.team.length && isFair && !marchByKey(server, raider.key)) chase(server, raider, escort, server.now);
}
