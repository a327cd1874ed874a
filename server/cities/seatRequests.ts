import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import type { BattleSetup } from '../../src/battle/sim/types';
import { DAY, HOUR, midnight, MINUTE, morningOf } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { readProps } from '../../src/core/readProps';
import { seeded } from '../../src/core/seeded';
import { Setting } from '../../src/core/settings';
import { MOST_HEROES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { isPostWon, isRestHour, OfficeAction, postsOf, postType, teamsFor } from '../../src/worldmap/seatRules';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import { buyAttempts, useAttempts } from '../modes/attempts';
import { keepBattle } from '../battle/battleReports';
import { duelOf, simulateBattle, siegeOf } from '../battle/battles';
import { onBasicBonus } from '../player/bonuses';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { deedCountsOf } from '../tasks/deeds';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { afterEachAnswer, on, onLogin } from '../core/handlers';
import { heroesByPower, heroesOf } from '../heroes/heroes';
import { countComputerPlayers, computerPlayerAt, addHabit } from '../lords/lords';
import { computerPlayersReady } from '../lords/presence';
import { isComputerPlayer } from '../core/uids';
import { MailKind, sendMail } from '../social/mails';
import { onSale } from '../shop/payments';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { give, pay } from '../player/rewards';
import {
  cityRecord,
  defenceOf,
  guardKey,
  guards,
  keyOf,
  leaveSeat,
  lordsTeam,
  nextRank,
  officeOf,
  officerRecord,
  placeOf,
  postAt,
  renewPay,
  SEAT_BATTLE,
  seatAt,
  seatNews,
  seatRecord,
  seatsOf,
  servedBy,
  settlePay,
  takeSeat,
  teamText,
  tellOfficer,
} from './seats';
import { everySecond, type Steps } from '../core/seconds';
import { signsOf } from '../player/signs';
import { memoize, numberSetting, row, setting, table } from '../core/tables';
import { teamsOf } from '../heroes/teams';
import { healthLeft, woundHeroes } from '../battle/wounds';
import { countClearedCities } from '../campaign/campaign';
import { countChallenge } from '../tasks/challengeTasks';
import { sendHeroProps } from '../heroes/heroRequests';
import { translate } from '../core/translation';

const { MAP_OFFICER } = FunctionManageIdx;
const NEW_HOLDER = 3112;
/** Template of the mail to a holder whose post was challenged. */
const FOUGHT_FOR = 1006;
const SAVED_TEAMS = 5;
const HEALTH = 10_000;
/** Health of heroes who have to fight because all heroes of their team have fallen. */
const LAST_BREATH = 1000;
const HEALS_IN = 1800;
/** Bonus for heroes who fight in a city of their own country. */
const AT_HOME = 'atk_1000_0';

/** Whether it is night for the posts: they can neither be challenged nor left. */
const isResting = (now: number) => isRestHour(Math.floor((now - midnight(now)) / HOUR), setting(Setting.OFFICES_REST));
const everyPlace = (): string[] =>
  [...table('CITY').values()].flatMap((city) => postsOf(city).map((_, index) => keyOf(city.id, index)));

on('ProtoCityPos_CityPosCommonReq', ({ type, cityId, index, teams: text }, context) => {
  const { server, player, now } = context;
  need(isOpen(player, MAP_OFFICER), Text.NOT_OPEN);
  const own = officeOf(player);
  const key = keyOf(cityId, index);
  switch (type) {
    case OfficeAction.ALL: {
      const chain = [...table('CITY').values()].filter(({ id }) => id < 1000);
      return { type, cityInfos: chain.map(({ id }) => cityRecord(server, id)), playerInfo: officerRecord(context) };
    }
    case OfficeAction.LOOK:
      need(postAt(key));
      return { ...seatNews(server, key, true), type };
    case OfficeAction.CHALLENGE:
      challenge(context, key, text);
      return { type, cityId, index };
    case OfficeAction.REVIVE: {
      const ids = [...new Set(text.split(',').map(Number))];
      need(ids.length && ids.every((id) => own.fallen.includes(id)));
      useAttempts(context, SEAT_BATTLE, ids.length);
      own.fallen = own.fallen.filter((id) => !ids.includes(id));
      return { type, playerInfo: officerRecord(context) };
    }
    case OfficeAction.BUY_REVIVALS:
      buyAttempts(context, SEAT_BATTLE, 1);
      tellOfficer(context);
      return { type };
    case OfficeAction.LEAVE: {
      need(own.seat, Text.HAS_CHANGED);
      need(!isResting(now), Text.POSTS_REST);
      const [city, seat] = placeOf(own.seat);
      leaveSeat(server, player, now);
      return { type, cityId: city, index: seat };
    }
    case OfficeAction.RISE: {
      const next = nextRank(own.rank);
      need(next && progress(server, player, next.id).every(({ isDone }) => isDone), Text.CONDITIONS_NOT_MET);
      pay(context, next.cost);
      rise(context);
      return { type, index: own.rank };
    }
    case OfficeAction.COLLECT: {
      if (own.seat) {
        settlePay(server, own.seat, now);
        context.push('ProtoCityPos_CityPosCommonReq', seatNews(server, own.seat));
      }
      const batResult = own.aside;
      need(batResult, Text.NOT_REACHED);
      own.aside = '';
      give(context, batResult);
      tellOfficer(context);
      return { type, batResult };
    }
    default:
      need(false);
  }
});

// Ranks

/** Raises the player to the next rank and gives him its reward. */
export function rise(context: Context): void {
  const { server, player } = context;
  const own = officeOf(player);
  const next = nextRank(own.rank);
  need(next);
  own.rank = next.id;
  give(context, next.firstReward);
  sendHeroProps(context, Object.values(heroesOf(player)));
  if (own.seat) renewPay(server, own.seat);
}

onBasicBonus((player) => row('CITYOFFICERLEVEL', officeOf(player).rank)?.prop ?? '');

/** Kinds of missions for the next rank. All other kinds are deeds. */
const IN_OFFICE = 131;
const POSTS_WON = 136;

function progress(server: GameServer, player: Player, rank: number) {
  const { missions, goals } = row('CITYOFFICERLEVEL', rank)!;
  const asked = goals.split('|').map(Number);
  const { won } = officeOf(player);
  return missions.split('|').map((kind, i) => {
    const value =
      Number(kind) === IN_OFFICE
        ? MINUTE * Math.floor(servedBy(server, player) / MINUTE)
        : Number(kind) === POSTS_WON
          ? Object.values(won).reduce((sum, times) => sum + times, 0)
          : (deedCountsOf(player)[kind] ?? 0);
    return { value, isDone: value >= asked[i] };
  });
}

const told = new WeakMap<Player, string>();

function tellProgress(context: Context): void {
  const { server, player } = context;
  const next = nextRank(officeOf(player).rank);
  if (!isOpen(player, MAP_OFFICER)) return;
  const proc = next ? progress(server, player, next.id) : [];
  const { won } = officeOf(player);
  const text = JSON.stringify([next?.id, proc, won]);
  if (told.get(player) === text) return;
  told.set(player, text);
  context.pushAfter('ProtoPlayer_PlayerAccumulateReq', {
    scdata: { [POSTS_WON]: { scdata: { ...won } } },
    funcMiss: {
      CityOfficerLevel: {
        miss: next
          ? { [next.id]: { proc: proc.map(({ value, isDone }) => ({ unit: { s: Number(isDone), p: value } })) } }
          : {},
      },
    },
  });
}

onLogin((context) => {
  told.delete(context.player);
  tellProgress(context);
});
afterEachAnswer(tellProgress);

/**
 * Some ranks have a pack that is sold once. A player who has ordered it receives it even if he is promoted before he
 * pays.
 */
const PACKS = 6;
onSale(PACKS, (context, product) => {
  const rank = [...table('CITYOFFICERLEVEL').values()].find(({ rechargeid }) => rechargeid === product.id);
  const signs = signsOf(context);
  const sign = `cityPos_${rank?.id}`;
  need(rank && !signs[sign], Text.BOUGHT);
  return {
    name: translate('Pack of the {s1}', rank.name),
    closed: officeOf(context.player).rank === rank.id ? undefined : Text.HAS_CHANGED,
    credit() {
      signs[sign] = String(Math.floor(context.now * 1000));
      give(context, rank.GiftRewards);
      context.push('ProtoPlayer_PlayerGetComRwdSignReq', { cover: 1, signMap: { [sign]: signs[sign] } });
    },
  };
});

// Challenges

/**
 * `text` is "team,team,…|holder": the numbers of the saved teams, and the uid of the holder that the player sees (-1
 * for guards).
 */
function challenge(context: Context, key: string, text: string): void {
  const { server, player, now } = context;
  const post = postAt(key);
  need(post);
  need(placeOf(key)[0] <= countClearedCities(player), Text.CLEAR_CITY_FIRST);
  need(!isResting(now), Text.POSTS_REST);
  const own = officeOf(player);
  const [afterVictory, afterDefeat, allowed] = setting(Setting.OFFICE_BREAKS).split(',').map(Number);
  need(own.restsUntil - now <= allowed, Text.TEAMS_MUST_REST);
  const [numbers, holder] = text.split('|');
  const { uid } = seatAt(server, key);
  need(Number(holder) === (uid || -1), NEW_HOLDER);
  need(uid !== player.uid);
  const sent = sentTeams(player, numbers.split(',').map(Number));
  need(sent.length === teamsFor(post), Text.NO_TEAM);
  const { isWon, outcome } = contest(server, player, key, sent, now);
  context.pushAfter('ProtoCityPos_CityPosCommonReq', outcome);
  own.restsUntil = Math.max(now, own.restsUntil) + (isWon ? afterVictory : afterDefeat);
  countChallenge(context, MAP_OFFICER, 1, 'fight');
  if (isWon) countChallenge(context, MAP_OFFICER);
  tellOfficer(context);
}

/** Returns the player's saved teams. Refuses empty teams, heroes in several teams and fallen heroes. */
function sentTeams(player: Player, numbers: number[]): string[] {
  const sent = numbers.map(
    (number) => (number >= 1 && number <= SAVED_TEAMS && teamsOf(player)[1000 * SEAT_BATTLE + number]) || '',
  );
  const uids = sent.map((team) => team.split(',').filter((uid) => Number(uid) > 0));
  const all = uids.flat();
  need(uids.every((team) => team.length) && new Set(all).size === all.length, Text.NO_TEAM);
  need(
    all.every((uid) => heroesOf(player)[uid]),
    Text.NO_TEAM,
  );
  need(!all.some((uid) => officeOf(player).fallen.includes(heroesOf(player)[uid].id)), Text.TOO_MANY_FALLEN);
  return sent;
}

/**
 * Lets each team fight the defending team with the same number. A challenger who wins more than half of the fights
 * takes the post.
 */
function contest(server: GameServer, attacker: Player, key: string, sent: string[], now: number) {
  const seat = seatAt(server, key);
  const holder = seat.uid ? server.playerByUid(seat.uid) : null;
  const fallen = new Set(officeOf(attacker).fallen);
  if (seat.healed <= now) seat.wounds = {};
  const lines: string[] = [];
  let kept = 0;
  const fights = sent.map((team, number) => {
    const setup = setUp(server, attacker, team, key, number, now);
    const { star, data } = simulateBattle(setup);
    for (const { heroInfo } of setup.atkInfos)
      if (!healthLeft(data.attArr, BattleConfig.UNIT_TYPE_HERO, heroInfo.defId)) fallen.add(heroInfo.defId);
    for (const { pos, heroInfo } of setup.defInfos) {
      const wounded = holder ? heroInfo.heroUid! : guardKey(number, pos);
      seat.wounds[wounded] = healthLeft(data.defArr, BattleConfig.UNIT_TYPE_HERO, heroInfo.defId);
    }
    const isWon = star > 0;
    kept = keepBattle(server, setup);
    lines.push([lordsTeam(attacker, team), teamText(server, key, number), Number(isWon), kept].join());
    return { isWon };
  });
  seat.healed = now + HEALS_IN;
  const isWon = isPostWon(fights);
  const head = [
    attacker.uid,
    plain(profileOf(attacker).name),
    seat.uid,
    holder ? plain(profileOf(holder).name) : seatRecord(server, key).name,
    Math.floor(now * 1000),
    0,
  ];
  const report = [head.join(), ...lines].join(';');
  if (!isComputerPlayer(attacker.uid)) officeOf(attacker).fallen = [...fallen];
  for (const one of [attacker, holder]) if (one && !isComputerPlayer(one.uid)) officeOf(one).reports.push(report);
  if (isWon) {
    const { won } = officeOf(attacker);
    const post = postAt(key)!.id;
    won[post] = (won[post] ?? 0) + 1;
    takeSeat(server, key, attacker, sent, now);
  }
  const outcome = { ...seatNews(server, key, true), type: OfficeAction.OUTCOME, batResult: report };
  if (holder && !isComputerPlayer(holder.uid)) {
    changePlayer(server, holder, (context) => {
      tellOfficer(context);
      context.push('ProtoCityPos_CityPosCommonReq', outcome);
    });
    const { name } = row('CITY', placeOf(key)[0])!;
    sendMail(server, holder, {
      kind: MailKind.REPORT,
      template: FOUGHT_FOR,
      title: name,
      text: [profileOf(attacker).name, name, profileOf(isWon ? attacker : holder).name].map(plain).join(),
      sender: translate('Your captains'),
      report: kept,
    });
  }
  return { isWon, outcome };
}

/** Removes the characters that separate the fields of a report. */
const plain = (name: string) => name.replace(/[,;|]/g, ' ');

function setUp(
  server: GameServer,
  attacker: Player,
  team: string,
  key: string,
  number: number,
  now: number,
): BattleSetup {
  const seat = seatAt(server, key);
  const holder = seat.uid ? server.playerByUid(seat.uid) : null;
  const setup = holder
    ? duelOf(attacker, team, holder, seat.teams[number], SEAT_BATTLE, number)
    : siegeOf(attacker, team, guards(key, number), SEAT_BATTLE, number);
  const health = ({ pos, heroInfo }: BattleSetup['defInfos'][number]) =>
    seat.wounds[holder ? heroInfo.heroUid! : guardKey(number, pos)] ?? HEALTH;
  const standing = setup.defInfos.filter((one) => health(one) > 0);
  for (const one of setup.defInfos) woundHeroes(one.heroInfo, health(one) || LAST_BREATH);
  if (standing.length) setup.defInfos = standing;
  const defence = defenceOf(server, key, now);
  const country = row('CITY', placeOf(key)[0])!.cid;
  for (const { heroInfo } of setup.defInfos) strengthen(heroInfo.props!, defence);
  for (const { heroInfo } of [...setup.atkInfos, ...setup.defInfos])
    if (row('HERO', heroInfo.defId)?.country === country) strengthen(heroInfo.props!, AT_HOME);
  return setup;
}

function strengthen(props: Record<string, number>, by: string): void {
  for (const { key, share, flat } of readProps(by)) props[key] = Math.round(props[key] * (1 + share / 10_000) + flat);
}

// Terms, pay and favoured cities

everySecond(function* (server) {
  const now = Math.floor(server.now);
  const own = seatsOf(server);
  if (!own.isSettled && server.lords && computerPlayersReady(server)) yield* settle(server);
  if (own.day !== gameDay(now)) {
    // After a longer stop only the first missed day matters for the pay: no term lasts beyond that day.
    if (own.day && own.day + 1 < gameDay(now)) favour(server, own.day + 1);
    favour(server, gameDay(now));
  }
  if (now % MINUTE) return;
  for (const [key, seat] of Object.entries(own.all)) {
    yield;
    const holder = seat.uid ? server.playerByUid(seat.uid) : null;
    if (!holder) continue;
    if (now >= seat.since + postAt(key)!.time) leaveSeat(server, holder, now);
    else renewPay(server, key);
  }
});

/** Draws the cities that are favoured today. Their officers receive the pay of another post in addition. */
function favour(server: GameServer, day: number): void {
  const own = seatsOf(server);
  const random = seeded(day);
  const cities = [...table('CITY').values()].filter((city) => city.officerid).map(({ id }) => id);
  const before = own.favours;
  own.day = day;
  own.favours = {};
  for (let i = numberSetting(Setting.FAVOURED_CITIES); i > 0; i--)
    own.favours[cities.splice(Math.floor(random() * cities.length), 1)[0]] = 101 + Math.floor(random() * 3);
  const changed = new Set([...Object.keys(before), ...Object.keys(own.favours)].map(Number));
  for (const key of Object.keys(own.all)) if (changed.has(placeOf(key)[0])) renewPay(server, key, morningOf(day));
  for (const cityId of changed)
    server.pushToAll('ProtoCityPos_CityPosCommonReq', {
      type: OfficeAction.FAVOUR_CHANGED,
      cityId,
      grace: own.favours[cityId] ?? 0,
    });
}

// Computer players hold posts too. The posts of watchmen are left to new players.

const WATCHMAN = 9;
/** Computer players that are compared for each post when a world starts. */
const KNOWN_LORDS = 15;
/** Share of the posts that computer players hold when a world starts. */
const HELD_AT_FIRST = 0.7;
/** Number of challenges that all computer players together make in a day. */
const CHALLENGES = 250;
/** Posts that a computer player compares before a challenge. */
const LOOKS_AT = 8;

const isForLords = (key: string) => postType(postAt(key)!.id) !== WATCHMAN;
/** Posts that computer players of this level may hold. */
const placesAt = memoize((level: number) =>
  everyPlace().filter((key) => isForLords(key) && row('CITY', placeOf(key)[0])!.openlv <= level),
);
const guardPower = (key: string) =>
  postAt(key)!
    .npc.split(',')
    .reduce((sum, power) => sum + Number(power), 0);

/** Divides the best heroes among `count` teams, the strongest heroes first. */
function lineUp(best: ReturnType<typeof heroesByPower>, count: number): string[] {
  const size = Math.min(MOST_HEROES, Math.max(1, Math.floor(best.length / count)));
  return Array.from({ length: count }, (_, i) =>
    best
      .slice(i * size, (i + 1) * size)
      .map(({ hero }) => hero.uid)
      .join(),
  );
}

function* settle(server: GameServer): Steps {
  seatsOf(server).isSettled = true;
  const random = seeded(Math.floor(server.openedAt));
  for (const key of everyPlace()) {
    yield;
    if (!isForLords(key) || random() > HELD_AT_FIRST) continue;
    const [strength] = postAt(key)!.npc.split(',').map(Number);
    const distance = (lord: Player) => Math.abs(Math.log(attributesOf(lord)[POWER] / strength));
    const [lord] = Array.from({ length: KNOWN_LORDS }, () =>
      computerPlayerAt(server, Math.floor(random() * server.lords)),
    )
      .filter((one) => !officeOf(one).seat && isOpen(one, MAP_OFFICER))
      .sort((a, b) => distance(a) - distance(b));
    const since = server.now - random() * 0.6 * postAt(key)!.time;
    if (lord) takeSeat(server, key, lord, lineUp(heroesByPower(lord), teamsFor(postAt(key)!)), since);
  }
}

addHabit(DAY, (lord, { server, now, random }) => {
  if (random() * countComputerPlayers(server) > CHALLENGES || !isOpen(lord, MAP_OFFICER) || isResting(now)) return;
  if (officeOf(lord).seat) return;
  const places = placesAt(attributesOf(lord)[LEVEL]);
  const seen = Array.from({ length: LOOKS_AT }, () => places[Math.floor(random() * places.length)]);
  let known: ReturnType<typeof heroesByPower> | undefined;
  const best = () => (known ??= heroesByPower(lord));
  // Prefer the best post that the computer player can win.
  for (const key of seen.sort((a, b) => guardPower(b) - guardPower(a))) {
    const { uid } = seatAt(server, key);
    const count = teamsFor(postAt(key)!);
    const holder = uid ? server.playerByUid(uid) : null;
    const luck = 0.7 + 0.6 * random();
    const isTooStrong = holder
      ? attributesOf(lord)[POWER] * luck < attributesOf(holder)[POWER]
      : best()
          .slice(0, count * MOST_HEROES)
          .reduce((sum, { power }) => sum + power, 0) *
          luck <
        guardPower(key);
    if (isTooStrong) continue;
    const sent = lineUp(best(), count);
    if (holder && !isComputerPlayer(uid)) contest(server, lord, key, sent, now);
    else takeSeat(server, key, lord, sent, now);
    return;
  }
});
