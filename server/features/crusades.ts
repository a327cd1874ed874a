/*
 * Lets legions plan crusades against the greatest cities, and settles them by power and luck. A
 * plan is stored twice: as a `Crusade` with the legion, and as a booking in `city.crusades` by its
 * start time. Members answer until the start; then a check that runs each second finds the crusade
 * through the booking, computes the battle once, and later removes the booking and frees the city.
 * While the city is held, members of the winning legion can fetch a reward. Changes are sent to
 * the members, each with his own answer in it.
 */
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { bookedHours, hasRoom, HIGHEST_GRADE, Side } from '../../src/worldmap/cityRules';
import { attributes, POWER } from '../attributes';
import { type City, cityById, cityRow, everyCity, tellCity } from '../cities';
import { Context } from '../Context';
import { gameDay } from '../daily';
import type { GameServer } from '../GameServer';
import { on } from '../handlers';
import { type Legion, legionByUid, membership, needLegion, ofLegion, onGreeting, tellLegion } from '../legions';
import { isLord } from '../lords/lords';
import type { Player } from '../Player';
import { need } from '../Refusal';
import { give } from '../rewards';
import { everySecond } from '../seconds';
import { numberSetting, row } from '../tables';
import { clearedCities } from './campaign';
import { sendTroopsHome } from './cityBattles';
import { nameOf } from './legion';

/**
 * Answers of a member. The client gets 0 for somebody who has not answered.
 */
const [JOINED, IGNORED] = [1, 2];
const NO_FREE_HOUR = 601805;
/**
 * Texts of the battle log, which the client receives as `languageId`.
 */
const [ARRIVED, BEATEN, FALLEN] = [601777, 601778, 601779] as const;
const SLOGAN_LENGTH = 60;
const HOUR = 3600;
/**
 * Number of crusades that a legion keeps in its list, the newest included.
 */
const MOST_KEPT = 10;
/** What is left of the power of those who win a fight. */
const AFTER_A_FIGHT = 0.85;
/** One group of the garrison against the power that the city asks for. */
const GUARD = 0.3;
/**
 * Chance of each lord in the legion to join a new crusade.
 */
const LORDS_JOIN = 0.4;

/**
 * A crusade as its legion stores it. Times are in server seconds.
 */
interface Crusade {
  /**
   * Made from the legion's uid and a counter: the third crusade of legion 12 is 1,200,003.
   */
  uid: number;
  city: number;
  start: number;
  created: number;
  slogan: string;
  leader: number;
  /**
   * The leader's job when he planned it; a later change of his job does not show here.
   */
  job: number;
  /** By player: the answer, and when. */
  answers: Record<string, { status: number; time: number }>;
  /**
   * When the members were last called, 0 before the first call.
   */
  called: number;
  /** 0 until its battle is over. */
  ended: number;
  /**
   * Says something only once `ended` is set, as it is false until then.
   */
  won: boolean;
  log: { text: number; player: number; army: string; count: number; time: number }[];
  /**
   * By player uid, added up over all that fought for him.
   */
  results: Record<string, { kills: number; revivals: number }>;
}

/**
 * `next` goes up with each crusade and is not lowered when old ones are dropped, so uids do not
 * repeat within a legion.
 */
const crusadesOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'crusades', () => ({ next: 1, all: [] as Crusade[] }));
/** Cities whose first conquest he has been rewarded for. */
const firstsOf = (player: Player) => player.slice('crusades', () => ({ firsts: [] as number[] })).firsts;

/**
 * The crusade as one player sees it. `responseStatus` is his own answer, so the record has to be
 * built separately for each receiver.
 */
function record(server: GameServer, player: Player, crusade: Crusade) {
  return {
    crusadeCityUid: crusade.uid,
    cityId: crusade.city,
    startTime: crusade.start,
    createTime: crusade.created,
    slogan: crusade.slogan,
    responseNum: Object.values(crusade.answers).filter(({ status }) => status === JOINED).length,
    responseStatus: crusade.answers[player.uid]?.status ?? 0,
    crusadeResult: Number(crusade.won),
    battleEndTime: crusade.ended,
    callCollTime: crusade.called,
    factionJobId: crusade.job,
    playerName: nameOf(server, crusade.leader),
  };
}

const list = ({ server, player }: Context, legion: Legion) => ({
  crusadeCityInfos: crusadesOf(server, legion).all.map((crusade) => record(server, player, crusade)),
  firstCityIds: firstsOf(player),
});

onGreeting((context, legion) => context.push('ProtoFactionCrusadeCity_CrusadeGetCityInfoReq', list(context, legion)));
// A player without a legion gets an empty answer instead of a refusal.
on('ProtoFactionCrusadeCity_CrusadeGetCityInfoReq', (_request, context) => {
  const legion = legionByUid(context.server, membership(context.player).legion);
  return legion ? list(context, legion) : {};
});

/**
 * Sends to each member a record built with his own context, because his answer is part of it.
 */
function tell(server: GameServer, legion: Legion, crusade: Crusade): void {
  tellLegion(server, legion, (context) =>
    context.push('ProtoFactionCrusadeCity_CrusadeUpdateReq', {
      crusadeCityInfo: record(server, context.player, crusade),
    }),
  );
}

/**
 * Searches only the player's own legion, so crusades of others are refused as unknown. The uid
 * arrives as a bigint and is stored as a number.
 */
function find(context: Context, uid: bigint): [Legion, Crusade] {
  const legion = needLegion(context);
  const crusade = crusadesOf(context.server, legion).all.find((one) => one.uid === Number(uid));
  need(crusade);
  return [legion, crusade];
}

// Planning

on('ProtoFactionCrusadeCity_CrusadeCreateReq', ({ cityId, startTime, slogan }, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context, 'Crusade');
  const own = crusadesOf(server, legion);
  const city = cityById(server, cityId);
  const start = Number(startTime);
  // Only cities above `HIGHEST_GRADE` can be the target, and the planner himself must have cleared
  // enough cities of the campaign.
  need(city && cityRow(cityId).cityType > HIGHEST_GRADE && clearedCities(player) >= cityRow(cityId).preCity);
  // The daily limit goes by the day of planning, not by the day of the battle.
  const today = own.all.filter(({ created }) => gameDay(created) === gameDay(now));
  need(today.length < numberSetting(Setting.CRUSADES_A_DAY), Text.NO_CRUSADES_LEFT);
  need(legion.level >= cityRow(cityId).factionlv, Text.LEGION_LEVEL_TOO_LOW);
  // The start must be a full hour in the future, less than 48 hours away. At 36,000 the first
  // possible start is 39,600 and the last 205,200.
  need(start > now && start % HOUR === 0 && start < now + 2 * 24 * HOUR, Text.HOUR_IS_OVER);
  const length = numberSetting(Setting.CRUSADE_SECONDS);
  // A legion cannot plan the same city again until the time of its earlier crusade there is over,
  // even if the battle is already decided.
  const isPlanned = own.all.some((one) => one.city === cityId && one.start + length > now);
  // The second condition looks at the bookings of all legions for this city, which must leave the
  // whole length free.
  need(!isPlanned && hasRoom(bookedHours(city.crusades, length), start, length), NO_FREE_HOUR);
  // The planner counts as joined from the beginning.
  const crusade: Crusade = {
    uid: legion.uid * 100_000 + own.next++,
    city: cityId,
    start,
    created: Math.floor(now),
    slogan: slogan.trim().slice(0, SLOGAN_LENGTH),
    leader: player.uid,
    job: legion.members[player.uid].job,
    answers: { [player.uid]: { status: JOINED, time: Math.floor(now) } },
    called: 0,
    ended: 0,
    won: false,
    log: [],
    results: {},
  };
  // Lords follow whoever leads them.
  for (const uid of Object.keys(legion.members).map(Number))
    if (isLord(uid) && Math.random() < LORDS_JOIN) crusade.answers[uid] = { status: JOINED, time: Math.floor(now) };
  // Keeps the last nine and adds the new one, so the oldest drops out at the eleventh.
  own.all = [...own.all.slice(1 - MOST_KEPT), crusade];
  // The check that runs each second starts from this entry. Without it the battle would never be
  // computed.
  city.crusades[start] = legion.uid;
  tellCity(server, city);
  tell(server, legion, crusade);
});

on('ProtoFactionCrusadeCity_CrusadeResponseReq', ({ crusadeCityUid, status }, context) => {
  const [legion, crusade] = find(context, crusadeCityUid);
  // Answers can be changed as often as the player likes, but only before the start.
  need((status === JOINED || status === IGNORED) && !crusade.ended && context.now < crusade.start);
  crusade.answers[context.player.uid] = { status, time: Math.floor(context.now) };
  tell(context.server, legion, crusade);
});

/** Calls the members again while it fights. */
on('ProtoFactionCrusadeCity_CrusadeCallReq', ({ crusadeCityUid }, context) => {
  const { now } = context;
  needLegion(context, 'Crusade');
  const [legion, crusade] = find(context, crusadeCityUid);
  // `called` is 0 at first, so the first call does not have to wait for the pause.
  need(!crusade.ended && now >= crusade.start && now >= crusade.called + numberSetting(Setting.CRUSADE_CALL_PAUSE));
  crusade.called = Math.floor(now);
  tell(context.server, legion, crusade);
});

on('ProtoFactionCrusadeCity_CrusadeGetDetailReq', ({ crusadeCityUid }, context) => {
  const { server, player } = context;
  const [, crusade] = find(context, crusadeCityUid);
  // The fields that all three lists below share. Uids come as strings from object keys and as
  // numbers from the log.
  const of = (uid: number | string) => ({
    crusadeCityUid: crusade.uid,
    cityId: crusade.city,
    playerUid: BigInt(uid),
    playerName: nameOf(server, Number(uid)),
  });
  return {
    crusadeCityInfos: record(server, player, crusade),
    responseCrusadeInfo: Object.entries(crusade.answers)
      .filter(([, { status }]) => status === JOINED)
      .map(([uid, { time }]) => ({ ...of(uid), responseTime: time })),
    crusadeCityBattleInfo: crusade.log.map((entry) => ({
      ...of(entry.player),
      languageId: entry.text,
      armyName: entry.army,
      armyNum: entry.count,
      battleTime: entry.time,
    })),
    crusadeCityBattleResultInfo: Object.entries(crusade.results).map(([uid, { kills, revivals }]) => ({
      ...of(uid),
      killArmyNum: kills,
      reviveTimes: revivals,
    })),
  };
});

// The battle: whoever has joined fights with his own heroes, and armies from the barracks help.

function fight(server: GameServer, crusade: Crusade, city: City): void {
  const { defNum, power_show, name } = cityRow(city.id);
  // The whole battle is computed at once, so all its log entries have the same time.
  const time = Math.floor(server.now);
  const armies = city.troops.filter(({ side }) => side === Side.ATTACK);
  // Players who joined but can no longer be found are left out, as their power is needed. It is
  // the power they have now, not when they answered.
  const joined = Object.keys(crusade.answers)
    .map(Number)
    .filter((uid) => crusade.answers[uid].status === JOINED && server.playerByUid(uid))
    .map((uid) => ({ player: uid, power: attributes(server.playerByUid(uid)!)[POWER] }));
  // One pool of guards for all: the fighters come one after another, each meeting what the one
  // before has left.
  let guards = defNum;
  for (const { player, power } of [...joined, ...armies]) {
    // Somebody can fight with his heroes and also have armies here, so his results are added up
    // instead of replaced.
    const result = (crusade.results[player] ??= { kills: 0, revivals: 0 });
    crusade.log.push({ text: ARRIVED, player, army: '', count: 1, time });
    let [left, kills] = [power, 0];
    // Goes on until he loses or no guard is left. With 300 left against a `power_show` of 1000, a
    // guard counts 300 and the chance is one half; after a win he has 255 and the chance is about
    // 46 percent.
    while (guards && Math.random() * (left + power_show * GUARD) < left) {
      guards--;
      kills++;
      left *= AFTER_A_FIGHT;
    }
    result.kills += kills;
    if (kills) crusade.log.push({ text: BEATEN, player, army: name, count: kills, time });
    // Guards that are still there mean that he lost his last fight.
    if (guards) crusade.log.push({ text: FALLEN, player, army: '', count: 0, time });
  }
  crusade.won = guards === 0;
}

function end(server: GameServer, legion: Legion, crusade: Crusade): void {
  const city = cityById(server, crusade.city)!;
  // The battle reads the armies from `city.troops`, so they can be sent home only afterwards.
  fight(server, crusade, city);
  sendTroopsHome(server, city);
  crusade.ended = Math.floor(server.now);
  // Most kills first; with equal kills the order of the results stays. The entry is read only
  // after a victory.
  const best = Object.entries(crusade.results).sort(([, a], [, b]) => b.kills - a.kills)[0];
  // The empty list of rewarded players opens the reward for the legion.
  if (crusade.won) city.freed = { legion: legion.uid, player: Number(best[0]), rewarded: [] };
  tellCity(server, city);
  tell(server, legion, crusade);
}

// Each booking passes two moments: `battle` seconds after its start the fight is computed, and
// `held` seconds after it the booking ends.
everySecond((server) => {
  const { now } = server;
  const battle = numberSetting(Setting.CRUSADE_BATTLE_SECONDS);
  const held = numberSetting(Setting.CRUSADE_SECONDS);
  for (const city of everyCity(server))
    for (const [start, uid] of Object.entries(city.crusades)) {
      // If the legion no longer exists, there is no battle and the booking is removed right away.
      const legion = legionByUid(server, uid);
      const crusade =
        legion && crusadesOf(server, legion).all.find((one) => one.start === Number(start) && one.city === city.id);
      // `ended` keeps the battle from being computed twice. This comes before the removal below,
      // so a battle that is overdue is still decided first.
      if (legion && crusade && !crusade.ended && now >= crusade.start + battle) end(server, legion, crusade);
      if (legion && now < Number(start) + held) continue;
      // The city belongs to nobody again.
      delete city.crusades[start];
      // Only the legion of this booking loses the city; a victory of another legion stays.
      if (city.freed?.legion === uid) city.freed = null;
      tellCity(server, city);
    }
});

/** Whoever belongs to the legion that has freed the city is rewarded once. */
on('ProtoFaction_FactionGetCityResetAwardReq', ({ cityId }, context) => {
  const { server, player } = context;
  const legion = needLegion(context);
  const city = cityById(server, cityId);
  const template = row('CITY', cityId);
  // Belonging to the legion is enough, joining the crusade is not required. Each player is
  // rewarded once per victory.
  need(city?.freed && template && city.freed.legion === legion.uid && !city.freed.rewarded.includes(player.uid));
  const firsts = firstsOf(player);
  // Has to be read before the city is added to the list, or the first conquest would not be
  // recognised.
  const isFirst = !firsts.includes(cityId);
  city.freed.rewarded.push(player.uid);
  if (isFirst) firsts.push(cityId);
  // Joins the usual reward and, the first time, the extra one. Empty strings are dropped so that
  // no stray comma is left.
  give(context, [template.award, isFirst ? template.rewards_first : ''].filter(Boolean).join(','));
  // The list is built after `firsts` has changed, so the client learns that this city is no longer
  // a first conquest.
  context.pushAfter('ProtoFactionCrusadeCity_CrusadeGetCityInfoReq', list(context, legion));
  return { cityId };
});
