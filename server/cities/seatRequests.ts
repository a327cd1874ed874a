import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import type { BattleSetup } from '../../src/battle/sim/types';
import { DAY, HOUR, midnight, MINUTE, startOfGameDay } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { readProps } from '../../src/core/readProps';
import { seeded } from '../../src/core/seeded';
import { Setting } from '../../src/core/settings';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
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
  cityPostsRecord,
  defenceOf,
  guardKey,
  guardTeam,
  keyOf,
  leaveSeat,
  playerTeamText,
  nextRank,
  officeOf,
  officerRecord,
  placeOf,
  postAt,
  renewPay,
  SEAT_BATTLE,
  seatAt,
  seatMessage,
  seatRecord,
  seatsOf,
  secondsServedBy,
  settlePay,
  takeSeat,
  teamText,
  sendOfficer,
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
const NEW_HOLDER_TEXT = 3112;
/** Template of the mail to a player whose post (office in a city) was challenged. */
const CHALLENGED_TEMPLATE = 1006;
const SAVED_TEAMS = 5;
const FULL_HEALTH = 10_000;
/** Health, out of `FULL_HEALTH`, with which fallen defenders fight when all heroes of their team have fallen. */
const HEALTH_OF_FALLEN = 1000;
const SECONDS_TO_HEAL = 1800;
/** Bonus for heroes who fight in a city of their own country: 10 percent more attack. */
const HOME_BONUS = 'atk_1000_0';

/** Whether posts are closed for the night: players can neither challenge for a post nor leave theirs. */
const isResting = (now: number) => isRestHour(Math.floor((now - midnight(now)) / HOUR), setting(Setting.OFFICES_REST));
const everySeat = (): string[] =>
  [...table('CITY').values()].flatMap((city) => postsOf(city).map((_, index) => keyOf(city.id, index)));

on('ProtoCityPos_CityPosCommonReq', ({ type, cityId, index, teams: text }, context) => {
  need(isOpen(context.player, MAP_OFFICER), Text.NOT_OPEN);
  const key = keyOf(cityId, index);
  switch (type) {
    case OfficeAction.ALL:
      return { type, cityInfos: everyCityPostsRecord(context.server), playerInfo: officerRecord(context) };
    case OfficeAction.LOOK:
      need(postAt(key));
      return { ...seatMessage(context.server, key, true), type };
    case OfficeAction.CHALLENGE:
      challenge(context, key, text);
      return { type, cityId, index };
    case OfficeAction.REVIVE:
      reviveHeroes(context, text.split(',').map(Number));
      return { type, playerInfo: officerRecord(context) };
    case OfficeAction.BUY_REVIVALS:
      buyAttempts(context, SEAT_BATTLE, 1);
      sendOfficer(context);
      return { type };
    case OfficeAction.LEAVE: {
      const [city, seat] = resign(context);
      return { type, cityId: city, index: seat };
    }
    case OfficeAction.RISE:
      buyPromotion(context);
      return { type, index: officeOf(context.player).rank };
    case OfficeAction.COLLECT:
      return { type, batResult: collectPay(context) };
    default:
      need(false);
  }
});

function everyCityPostsRecord(server: GameServer) {
  const campaignCities = [...table('CITY').values()].filter(({ id }) => id < 1000);
  return campaignCities.map(({ id }) => cityPostsRecord(server, id));
}

function reviveHeroes(context: Context, heroes: number[]): void {
  const office = officeOf(context.player);
  const ids = [...new Set(heroes)];
  need(ids.length && ids.every((id) => office.fallen.includes(id)));
  useAttempts(context, SEAT_BATTLE, ids.length);
  office.fallen = office.fallen.filter((id) => !ids.includes(id));
}

/** Removes the player from his post. Returns the city and the index of that post. */
function resign({ server, player, now }: Context): ReturnType<typeof placeOf> {
  const { seat } = officeOf(player);
  need(seat, Text.HAS_CHANGED);
  need(!isResting(now), Text.POSTS_REST);
  leaveSeat(server, player, now);
  return placeOf(seat);
}

/** Gives the player all pay that he has earned, and returns it. */
function collectPay(context: Context): string {
  const { server, player, now } = context;
  const office = officeOf(player);
  if (office.seat) {
    settlePay(server, office.seat, now);
    context.push('ProtoCityPos_CityPosCommonReq', seatMessage(server, office.seat));
  }
  const earned = office.aside;
  need(earned, Text.NOT_REACHED);
  office.aside = '';
  give(context, earned);
  sendOfficer(context);
  return earned;
}

// Promotion of officers to higher ranks

/** Promotes the player if he fulfils the conditions of the next rank and pays for it. */
function buyPromotion(context: Context): void {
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

function missionProgress(server: GameServer, player: Player, rank: number) {
  const { missions, goals } = row('CITYOFFICERLEVEL', rank)!;
  const asked = goals.split('|').map(Number);
  const { won } = officeOf(player);
  return missions.split('|').map((kind, i) => {
    const value =
      Number(kind) === TIME_IN_OFFICE
        ? MINUTE * Math.floor(secondsServedBy(server, player) / MINUTE)
        : Number(kind) === POSTS_WON
          ? Object.values(won).reduce((sum, times) => sum + times, 0)
          : (deedCountsOf(player)[kind] ?? 0);
    return { value, isDone: value >= asked[i] };
  });
}

const lastSentProgress = new WeakMap<Player, string>();

function sendProgress(context: Context): void {
  const { server, player } = context;
  const next = nextRank(officeOf(player).rank);
  if (!isOpen(player, MAP_OFFICER)) return;
  const proc = next ? missionProgress(server, player, next.id) : [];
  const { won } = officeOf(player);
  const text = JSON.stringify([next?.id, proc, won]);
  if (lastSentProgress.get(player) === text) return;
  lastSentProgress.set(player, text);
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
  lastSentProgress.delete(context.player);
  sendProgress(context);
});
afterEachAnswer(sendProgress);

/**
 * Product type of the gift packs that belong to some ranks. Each pack is sold once. An order stays valid if the player
 * is promoted before he pays for it.
 */
const RANK_PACKS = 6;
onSale(RANK_PACKS, (context, product) => {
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

// Challenges for posts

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
  const office = officeOf(player);
  const [afterVictory, afterDefeat, allowed] = setting(Setting.OFFICE_BREAKS).split(',').map(Number);
  need(office.restsUntil - now <= allowed, Text.TEAMS_MUST_REST);
  const [numbers, holder] = text.split('|');
  const { uid } = seatAt(server, key);
  need(Number(holder) === (uid || -1), NEW_HOLDER_TEXT);
  need(uid !== player.uid);
  const sent = sentTeams(player, numbers.split(',').map(Number));
  need(sent.length === teamsFor(post), Text.NO_TEAM);
  const { isWon, outcome } = fightForPost(server, player, key, sent, now);
  context.pushAfter('ProtoCityPos_CityPosCommonReq', outcome);
  office.restsUntil = Math.max(now, office.restsUntil) + (isWon ? afterVictory : afterDefeat);
  countChallenge(context, MAP_OFFICER, 1, 'fight');
  if (isWon) countChallenge(context, MAP_OFFICER);
  sendOfficer(context);
}

/** Returns the player's saved teams. Refuses empty teams, heroes in several teams and fallen heroes. */
function sentTeams(player: Player, numbers: number[]): string[] {
  const sent = numbers.map(
    (number) => (number >= 1 && number <= SAVED_TEAMS && teamsOf(player)[1000 * SEAT_BATTLE + number]) || '',
  );
  const uids = sent.map((team) => team.split(',').filter((uid) => Number(uid) > 0));
  const heroUids = uids.flat();
  need(uids.every((team) => team.length) && new Set(heroUids).size === heroUids.length, Text.NO_TEAM);
  need(
    heroUids.every((uid) => heroesOf(player)[uid]),
    Text.NO_TEAM,
  );
  need(!heroUids.some((uid) => officeOf(player).fallen.includes(heroesOf(player)[uid].id)), Text.TOO_MANY_FALLEN);
  return sent;
}

/**
 * Lets each team fight the defending team with the same number. A challenger who wins more than half of the fights
 * takes the post.
 */
function fightForPost(server: GameServer, attacker: Player, key: string, sent: string[], now: number) {
  const seat = seatAt(server, key);
  const holder = seat.uid ? server.playerByUid(seat.uid) : null;
  const fallen = new Set(officeOf(attacker).fallen);
  if (seat.healed <= now) seat.wounds = {};
  const fights = sent.map((team, number) => fightTeam(server, attacker, team, key, number, now, fallen));
  seat.healed = now + SECONDS_TO_HEAL;
  const isWon = isPostWon(fights);
  const head = [
    attacker.uid,
    withoutSeparators(profileOf(attacker).name),
    seat.uid,
    holder ? withoutSeparators(profileOf(holder).name) : seatRecord(server, key).name,
    Math.floor(now * 1000),
    0,
  ];
  const report = [head.join(), ...fights.map(({ text }) => text)].join(';');
  if (!isComputerPlayer(attacker.uid)) officeOf(attacker).fallen = [...fallen];
  for (const one of [attacker, holder]) if (one && !isComputerPlayer(one.uid)) officeOf(one).reports.push(report);
  if (isWon) {
    const { won } = officeOf(attacker);
    const post = postAt(key)!.id;
    won[post] = (won[post] ?? 0) + 1;
    takeSeat(server, key, attacker, sent, now);
  }
  const outcome = { ...seatMessage(server, key, true), type: OfficeAction.OUTCOME, batResult: report };
  if (holder && !isComputerPlayer(holder.uid)) {
    changePlayer(server, holder, (context) => {
      sendOfficer(context);
      context.push('ProtoCityPos_CityPosCommonReq', outcome);
    });
    sendReport(server, holder, attacker, key, isWon, fights.at(-1)?.reportId ?? 0);
  }
  return { isWon, outcome };
}

/** Runs the fight of one team. Adds the attacker's fallen heroes to `fallen`, and the defenders' wounds to the post. */
function fightTeam(
  server: GameServer,
  attacker: Player,
  team: string,
  key: string,
  number: number,
  now: number,
  fallen: Set<number>,
) {
  const seat = seatAt(server, key);
  const holder = seat.uid ? server.playerByUid(seat.uid) : null;
  const setup = prepareFight(server, attacker, team, key, number, now);
  const { star, data } = simulateBattle(setup);
  for (const { heroInfo } of setup.atkInfos)
    if (!healthLeft(data.attArr, BattleConfig.UNIT_TYPE_HERO, heroInfo.defId)) fallen.add(heroInfo.defId);
  for (const { pos, heroInfo } of setup.defInfos) {
    const wounded = holder ? heroInfo.heroUid! : guardKey(number, pos);
    seat.wounds[wounded] = healthLeft(data.defArr, BattleConfig.UNIT_TYPE_HERO, heroInfo.defId);
  }
  const isWon = star > 0;
  const reportId = keepBattle(server, setup);
  const text = [playerTeamText(attacker, team), teamText(server, key, number), Number(isWon), reportId].join();
  return { isWon, reportId, text };
}

/** Sends the holder of a challenged post a mail about the challenge, whether he has kept or lost the post. */
function sendReport(
  server: GameServer,
  holder: Player,
  attacker: Player,
  key: string,
  isWon: boolean,
  reportId: number,
): void {
  const { name } = row('CITY', placeOf(key)[0])!;
  sendMail(server, holder, {
    kind: MailKind.REPORT,
    template: CHALLENGED_TEMPLATE,
    title: name,
    text: [profileOf(attacker).name, name, profileOf(isWon ? attacker : holder).name].map(withoutSeparators).join(),
    sender: translate('Your captains'),
    report: reportId,
  });
}

/** Removes the characters that separate the fields of a report. */
const withoutSeparators = (name: string) => name.replace(/[,;|]/g, ' ');

function prepareFight(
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
    : siegeOf(attacker, team, guardTeam(key, number), SEAT_BATTLE, number);
  const health = ({ pos, heroInfo }: BattleSetup['defInfos'][number]) =>
    seat.wounds[holder ? heroInfo.heroUid! : guardKey(number, pos)] ?? FULL_HEALTH;
  const standing = setup.defInfos.filter((one) => health(one) > 0);
  for (const one of setup.defInfos) woundHeroes(one.heroInfo, health(one) || HEALTH_OF_FALLEN);
  if (standing.length) setup.defInfos = standing;
  const defence = defenceOf(server, key, now);
  const country = row('CITY', placeOf(key)[0])!.cid;
  for (const { heroInfo } of setup.defInfos) strengthen(heroInfo.props!, defence);
  for (const { heroInfo } of [...setup.atkInfos, ...setup.defInfos])
    if (row('HERO', heroInfo.defId)?.country === country) strengthen(heroInfo.props!, HOME_BONUS);
  return setup;
}

function strengthen(props: Record<string, number>, by: string): void {
  for (const { key, share, flat } of readProps(by)) props[key] = Math.round(props[key] * (1 + share / 10_000) + flat);
}

// End of terms, pay of officers, and favoured cities

everySecond(function* (server) {
  const now = Math.floor(server.now);
  const seats = seatsOf(server);
  if (!seats.isSettled && server.lords && computerPlayersReady(server)) yield* takeFirstPosts(server);
  if (seats.day !== gameDay(now)) {
    // After a stop of several days, the first missed day needs its favoured cities too: officers may have earned pay on
    // that day. No term lasts beyond it, so later missed days do not matter.
    if (seats.day && seats.day + 1 < gameDay(now)) drawFavours(server, seats.day + 1);
    drawFavours(server, gameDay(now));
  }
  if (now % MINUTE) return;
  for (const [key, seat] of Object.entries(seats.all)) {
    yield;
    const holder = seat.uid ? server.playerByUid(seat.uid) : null;
    if (!holder) continue;
    if (now >= seat.since + postAt(key)!.time) leaveSeat(server, holder, now);
    else renewPay(server, key);
  }
});

/** Chooses today's favoured cities at random. Their officers receive the pay of another post in addition. */
function drawFavours(server: GameServer, day: number): void {
  const seats = seatsOf(server);
  const random = seeded(day);
  const cities = [...table('CITY').values()].filter((city) => city.officerid).map(({ id }) => id);
  const before = seats.favours;
  seats.day = day;
  seats.favours = {};
  for (let i = numberSetting(Setting.FAVOURED_CITIES); i > 0; i--)
    seats.favours[cities.splice(Math.floor(random() * cities.length), 1)[0]] = 101 + Math.floor(random() * 3);
  const changed = new Set([...Object.keys(before), ...Object.keys(seats.favours)].map(Number));
  for (const key of Object.keys(seats.all))
    if (changed.has(placeOf(key)[0])) renewPay(server, key, startOfGameDay(day));
  for (const cityId of changed)
    server.pushToAll('ProtoCityPos_CityPosCommonReq', {
      type: OfficeAction.FAVOUR_CHANGED,
      cityId,
      grace: seats.favours[cityId] ?? 0,
    });
}

// Computer players hold posts too. The posts of watchmen are left to new players.

const WATCHMAN = 9;
/** Number of computer players that are compared for each post when a world starts. */
const CANDIDATES_PER_POST = 15;
/** Share of the posts that computer players hold when a world starts. */
const SHARE_HELD_AT_START = 0.7;
/** Number of challenges that all computer players together make in a day. */
const CHALLENGES_PER_DAY = 250;
/** Number of posts that a computer player compares before a challenge. */
const POSTS_COMPARED = 8;

const isForComputerPlayers = (key: string) => postType(postAt(key)!.id) !== WATCHMAN;
/** Posts that computer players of this level may hold. */
const seatsForLevel = memoize((level: number) =>
  everySeat().filter((key) => isForComputerPlayers(key) && row('CITY', placeOf(key)[0])!.openlv <= level),
);
const guardPower = (key: string) =>
  postAt(key)!
    .npc.split(',')
    .reduce((sum, power) => sum + Number(power), 0);

/** Divides the best heroes among `count` teams, the strongest heroes first. */
function divideIntoTeams(best: ReturnType<typeof heroesByPower>, count: number): string[] {
  const size = Math.min(MAX_TEAM_HEROES, Math.max(1, Math.floor(best.length / count)));
  return Array.from({ length: count }, (_, i) =>
    best
      .slice(i * size, (i + 1) * size)
      .map(({ hero }) => hero.uid)
      .join(),
  );
}

function* takeFirstPosts(server: GameServer): Steps {
  seatsOf(server).isSettled = true;
  const random = seeded(Math.floor(server.openedAt));
  for (const key of everySeat()) {
    yield;
    if (!isForComputerPlayers(key) || random() > SHARE_HELD_AT_START) continue;
    const [strength] = postAt(key)!.npc.split(',').map(Number);
    const distance = (lord: Player) => Math.abs(Math.log(attributesOf(lord)[POWER] / strength));
    const [lord] = Array.from({ length: CANDIDATES_PER_POST }, () =>
      computerPlayerAt(server, Math.floor(random() * server.lords)),
    )
      .filter((one) => !officeOf(one).seat && isOpen(one, MAP_OFFICER))
      .sort((a, b) => distance(a) - distance(b));
    const since = server.now - random() * 0.6 * postAt(key)!.time;
    if (lord) takeSeat(server, key, lord, divideIntoTeams(heroesByPower(lord), teamsFor(postAt(key)!)), since);
  }
}

addHabit(DAY, (lord, { server, now, random }) => {
  if (random() * countComputerPlayers(server) > CHALLENGES_PER_DAY || !isOpen(lord, MAP_OFFICER) || isResting(now))
    return;
  if (officeOf(lord).seat) return;
  const seats = seatsForLevel(attributesOf(lord)[LEVEL]);
  const candidates = Array.from({ length: POSTS_COMPARED }, () => seats[Math.floor(random() * seats.length)]);
  let sortedHeroes: ReturnType<typeof heroesByPower> | undefined;
  const best = () => (sortedHeroes ??= heroesByPower(lord));
  // Prefer the best post that the computer player can win.
  for (const key of candidates.sort((a, b) => guardPower(b) - guardPower(a))) {
    const { uid } = seatAt(server, key);
    const count = teamsFor(postAt(key)!);
    const holder = uid ? server.playerByUid(uid) : null;
    const luck = 0.7 + 0.6 * random();
    const isTooStrong = holder
      ? attributesOf(lord)[POWER] * luck < attributesOf(holder)[POWER]
      : best()
          .slice(0, count * MAX_TEAM_HEROES)
          .reduce((sum, { power }) => sum + power, 0) *
          luck <
        guardPower(key);
    if (isTooStrong) continue;
    const sent = divideIntoTeams(best(), count);
    if (holder && !isComputerPlayer(uid)) fightForPost(server, lord, key, sent, now);
    else takeSeat(server, key, lord, sent, now);
    return;
  }
});
