import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import type { BattleSetup } from '../../src/battle/sim/types';
import { DAY, HOUR, midnight, MINUTE, startOfGameDay } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { readProps } from '../../src/core/readProps';
import { seeded } from '../../src/core/seeded';
import { Setting } from '../../src/core/settings';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { clamp } from '../../src/engine/clamp';
import type { Reply } from '../../src/proto/Proto';
import type { Init } from '../../src/proto/codec';
import {
  WATCHMAN,
  isPostWon,
  isRestHour,
  OfficeAction,
  postsOf,
  postType,
  teamsFor,
} from '../../src/worldmap/seatRules';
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
  seatsOf,
  secondsServedBy,
  settlePay,
  takeSeat,
  teamText,
  sendOfficer,
  GUARD_NAME,
  FULL_HEALTH,
  holderOf,
} from './seats';
import { everySecond, type Steps } from '../core/seconds';
import { signsOf } from '../player/signs';
import { memoize, numberSetting, row, type Row, setting, table } from '../core/tables';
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
/** Health, out of `FULL_HEALTH`, with which fallen defenders fight when all heroes of their team have fallen. */
const HEALTH_OF_FALLEN = 1000;
const SECONDS_TO_HEAL = 1800;
/** Bonus for heroes who fight in a city of their own country: 10 percent more attack. */
const HOME_BONUS = 'atk_1000_0';

/** Whether posts are closed for the night: players can neither challenge for a post nor leave theirs. */
const isResting = (now: number) => isRestHour(Math.floor((now - midnight(now)) / HOUR), setting(Setting.OFFICES_REST));
/** Keys of all posts in all cities. */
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
      return { ...seatMessage(context.server, key, { withTeams: true }), type };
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

/** Revives heroes that have fallen in challenges for posts. Each of them uses one of the day's revivals. */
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
    // Adds what the player has earned in his present post to `aside`.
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
  const { missions, goals: goalsText } = row('CITYOFFICERLEVEL', rank)!;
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

const lastSentProgress = new WeakMap<Player, string>();

/** The message with the posts that a player has won, and his progress in the missions for the next rank. */
function progressMessage(server: GameServer, player: Player, { rank, won: postsWon }: ReturnType<typeof officeOf>) {
  const next = nextRank(rank);
  const missions = next ? { [next.id]: { proc: missionRecords(server, player, next.id) } } : {};
  return {
    scdata: { [POSTS_WON]: { scdata: { ...postsWon } } },
    funcMiss: { CityOfficerLevel: { miss: missions } },
  };
}

/** Sends the player's progress towards the next rank to his client, if it has changed. */
function sendProgress(context: Context): void {
  const { server, player } = context;
  const office = officeOf(player);
  if (!isOpen(player, MAP_OFFICER)) return;
  const message = progressMessage(server, player, office);
  const text = JSON.stringify(message);
  if (lastSentProgress.get(player) === text) return;
  lastSentProgress.set(player, text);
  context.pushAfter('ProtoPlayer_PlayerAccumulateReq', message);
}

/** The missions for a rank, for the player's client. `s`: whether the mission is done, `p`: progress. */
const missionRecords = (server: GameServer, player: Player, rank: number) =>
  missionProgress(server, player, rank).map(({ value, isDone }) => ({ unit: { s: Number(isDone), p: value } }));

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
 * Seconds by which a challenge prolongs the rest of the player's teams. `longest` is the longest rest with which they
 * can still fight.
 */
function restTimes() {
  const [afterVictory, afterDefeat, longest] = setting(Setting.OFFICE_BREAKS).split(',').map(Number);
  return { afterVictory, afterDefeat, longest };
}

/** Refuses a challenge in a city that the player has not reached, and while the posts or his teams rest. */
function needReadyForChallenge({ player, now }: Context, postKey: string): void {
  need(placeOf(postKey)[0] <= countClearedCities(player), Text.CLEAR_CITY_FIRST);
  need(!isResting(now), Text.POSTS_REST);
  need(officeOf(player).restsUntil - now <= restTimes().longest, Text.TEAMS_MUST_REST);
}

/**
 * Challenges the holder of a post, or its guards. `text` is "team,team,…|holder": the numbers of the saved teams, and
 * the uid of the holder that the player sees (-1 for guards).
 */
function challenge(context: Context, postKey: string, text: string): void {
  const { server, player, now } = context;
  const post = postAt(postKey);
  need(post);
  needReadyForChallenge(context, postKey);
  const [teamNumbers, shownHolder] = text.split('|');
  const { uid: holder } = seatAt(server, postKey);
  need(Number(shownHolder) === (holder || -1), NEW_HOLDER_TEXT);
  need(holder !== player.uid);
  const teams = savedTeams(player, teamNumbers.split(',').map(Number));
  need(teams.length === teamsFor(post), Text.NO_TEAM);
  const { isWon, outcome } = fightForPost({ server, attacker: player, postKey, now }, teams);
  context.pushAfter('ProtoCityPos_CityPosCommonReq', outcome);
  prolongRest(player, now, isWon);
  countForTasks(context, isWon);
  sendOfficer(context);
}

/** Lets the player's teams rest after a challenge. */
function prolongRest(player: Player, now: number, isWon: boolean): void {
  const office = officeOf(player);
  const { afterVictory, afterDefeat } = restTimes();
  office.restsUntil = Math.max(now, office.restsUntil) + (isWon ? afterVictory : afterDefeat);
}

/** Counts a challenge for the player's tasks. Some of them are for challenges, others for victories. */
function countForTasks(context: Context, isWon: boolean): void {
  countChallenge(context, MAP_OFFICER, 1, 'fight');
  if (isWon) countChallenge(context, MAP_OFFICER, 1, 'win');
}

/** Key in `teamsOf` of a team for these battles: the type of battle, followed by three digits for the team's number. */
const savedTeamKey = (number: number) => 1000 * SEAT_BATTLE + number;

/** The player's saved teams with these numbers. Refuses numbers without a team, and teams that cannot fight. */
function savedTeams(player: Player, numbers: number[]): string[] {
  need(
    numbers.every((number) => number >= 1 && number <= SAVED_TEAMS),
    Text.NO_TEAM,
  );
  const teams = numbers.map((number) => teamsOf(player)[savedTeamKey(number)] || '');
  needReadyHeroes(player, teams);
  return teams;
}

/** Refuses empty teams, heroes in several teams and fallen heroes. */
function needReadyHeroes(player: Player, teams: string[]): void {
  const uidsByTeam = teams.map((team) => team.split(',').filter((uid) => Number(uid) > 0));
  const uids = uidsByTeam.flat();
  const heroes = heroesOf(player);
  const hasEmptyTeam = uidsByTeam.some((team) => !team.length);
  const hasRepeatedHero = new Set(uids).size < uids.length;
  need(!hasEmptyTeam && !hasRepeatedHero && uids.every((uid) => heroes[uid]), Text.NO_TEAM);
  need(!uids.some((uid) => officeOf(player).fallen.includes(heroes[uid].id)), Text.TOO_MANY_FALLEN);
}

/** A player, the attacker, challenges the holder of a post. */
interface Challenge {
  server: GameServer;
  attacker: Player;
  postKey: string;
  now: number;
}

/**
 * Lets each team fight the defending team with the same number. Fallen heroes of the challenger cannot fight again, and
 * the defenders keep their wounds for a while.
 */
function fightAllTeams(challenge: Challenge, teams: string[]) {
  const { server, attacker, postKey, now } = challenge;
  const seat = seatAt(server, postKey);
  const areDefendersHealed = seat.healed <= now;
  if (areDefendersHealed) seat.wounds = {};
  const fights = teams.map((team, teamNumber) => fightTeam(challenge, team, teamNumber));
  // The time at which the defenders' wounds will be healed.
  seat.healed = now + SECONDS_TO_HEAL;
  // Computer players always fight with all their heroes.
  if (!isComputerPlayer(attacker.uid)) addFallenHeroes(attacker, fights);
  return fights;
}

/** Saves which heroes the challenger has lost in these fights. */
function addFallenHeroes(attacker: Player, fights: { fallenHeroes: number[] }[]): void {
  const office = officeOf(attacker);
  const newlyFallen = fights.flatMap(({ fallenHeroes }) => fallenHeroes);
  office.fallen = [...new Set([...office.fallen, ...newlyFallen])];
}

/** Whether this is a real player, and not a computer player or (`null`) the guards of a post. */
const isRealPlayer = (player: Player | null): player is Player => !!player && !isComputerPlayer(player.uid);

/**
 * Fights for a post. A challenger who wins more than half of the fights takes it. Both players get a report. Returns the
 * message about the outcome, which the previous holder has already received.
 */
function fightForPost(challenge: Challenge, teams: string[]) {
  const { server, attacker, postKey } = challenge;
  const previousHolder = holderOf(server, seatAt(server, postKey));
  const fights = fightAllTeams(challenge, teams);
  const isWon = isPostWon(fights);
  const reportText = [reportHead(challenge, previousHolder), ...fights.map(({ text }) => text)].join(';');
  for (const player of [attacker, previousHolder].filter(isRealPlayer)) officeOf(player).reports.push(reportText);
  if (isWon) winPost(challenge, teams);
  const postAfterFight = seatMessage(server, postKey, { withTeams: true });
  const outcome = { ...postAfterFight, type: OfficeAction.OUTCOME, batResult: reportText };
  if (isRealPlayer(previousHolder)) {
    sendOutcome(server, previousHolder, outcome);
    mailReport(challenge, previousHolder, { isWon, reportId: fights.at(-1)?.reportId ?? 0 });
  }
  return { isWon, outcome };
}

/** Sends the outcome of a challenge to the player who held the post, with his changed record as an officer. */
function sendOutcome(server: GameServer, holder: Player, outcome: Init<Reply<'ProtoCityPos_CityPosCommonReq'>>): void {
  changePlayer(server, holder, (context) => {
    sendOfficer(context);
    context.push('ProtoCityPos_CityPosCommonReq', outcome);
  });
}

/** First part of the report about a challenge: "attacker,name,holder,name,milliseconds,0". */
function reportHead({ server, attacker, postKey, now }: Challenge, holder: Player | null): string {
  const holderName = holder ? withoutSeparators(profileOf(holder).name) : GUARD_NAME;
  const attackerName = withoutSeparators(profileOf(attacker).name);
  return [attacker.uid, attackerName, seatAt(server, postKey).uid, holderName, Math.floor(now * 1000), 0].join();
}

/** Gives the post to the challenger, and counts the victory for his next rank. */
function winPost({ server, attacker, postKey, now }: Challenge, teams: string[]): void {
  const { won } = officeOf(attacker);
  const post = postAt(postKey)!.id;
  won[post] = (won[post] ?? 0) + 1;
  takeSeat(server, postKey, attacker, teams, now);
}

/** Runs the fight of the challenger's team with this number, and saves the defenders' wounds. */
function fightTeam(challenge: Challenge, team: string, teamNumber: number) {
  const { server, attacker, postKey } = challenge;
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  const setup = prepareFight(challenge, team, teamNumber);
  const { star, data } = simulateBattle(setup);
  const fallenHeroes = setup.atkInfos
    .map(({ heroInfo }) => heroInfo.defId)
    .filter((hero) => !healthLeft(data.attArr, BattleConfig.UNIT_TYPE_HERO, hero));
  for (const defender of setup.defInfos) {
    const health = healthLeft(data.defArr, BattleConfig.UNIT_TYPE_HERO, defender.heroInfo.defId);
    seat.wounds[woundKey(holder, teamNumber, defender)] = health;
  }
  const isWon = star > 0;
  const reportId = keepBattle(server, setup);
  // Part of the report: "attacker's team,defending team,won,battle".
  const text = [playerTeamText(attacker, team), teamText(server, postKey, teamNumber), Number(isWon), reportId].join();
  return { isWon, reportId, text, fallenHeroes };
}

type Defender = BattleSetup['defInfos'][number];

/** Key of a defender in `Seat.wounds`. Without a `holder` the defender is a guard. `team`: number of his team. */
const woundKey = (holder: Player | null, teamNumber: number, { pos, heroInfo }: Defender): string | number =>
  holder ? heroInfo.heroUid! : guardKey(teamNumber, pos);

/** Sends the holder of a challenged post a mail about the challenge, whether he has kept or lost the post. */
function mailReport(
  { server, attacker, postKey }: Challenge,
  holder: Player,
  { isWon, reportId }: { isWon: boolean; reportId: number },
): void {
  const { name: city } = row('CITY', placeOf(postKey)[0])!;
  const newHolder = isWon ? attacker : holder;
  sendMail(server, holder, {
    kind: MailKind.REPORT,
    // `title` and `text` contain the values for the placeholders of the template.
    template: CHALLENGED_TEMPLATE,
    title: city,
    text: [profileOf(attacker).name, city, profileOf(newHolder).name].map(withoutSeparators).join(),
    sender: translate('Your captains'),
    report: reportId,
  });
}

/** Removes the characters that separate the fields of a report. */
const withoutSeparators = (name: string) => name.replace(/[,;|]/g, ' ');

/**
 * Sets up the fight of one of the challenger's teams against the team of the holder or the guards with the same number,
 * with all wounds and bonuses.
 */
function prepareFight({ server, attacker, postKey, now }: Challenge, team: string, teamNumber: number): BattleSetup {
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  const setup = holder
    ? duelOf(attacker, team, holder, seat.teams[teamNumber], SEAT_BATTLE, teamNumber)
    : siegeOf(attacker, team, guardTeam(postKey, teamNumber), SEAT_BATTLE, teamNumber);
  woundDefenders(setup, (defender) => seat.wounds[woundKey(holder, teamNumber, defender)] ?? FULL_HEALTH);
  const defenceBonus = defenceOf(server, postKey, now);
  for (const { heroInfo } of setup.defInfos) strengthen(heroInfo.props!, defenceBonus);
  addHomeBonus(setup, placeOf(postKey)[0]);
  return setup;
}

/** Strengthens the heroes of both sides who fight in a city of their own country. */
function addHomeBonus({ atkInfos, defInfos }: BattleSetup, city: number): void {
  const { cid: countryOfCity } = row('CITY', city)!;
  for (const { heroInfo } of [...atkInfos, ...defInfos]) {
    const isAtHome = row('HERO', heroInfo.defId)?.country === countryOfCity;
    if (isAtHome) strengthen(heroInfo.props!, HOME_BONUS);
  }
}

/**
 * Gives the defenders the wounds of earlier challenges. Those who have fallen do not fight. If the whole team has
 * fallen, all of them fight with little health.
 */
function woundDefenders(setup: BattleSetup, healthOf: (defender: Defender) => number): void {
  const standing = setup.defInfos.filter((defender) => healthOf(defender) > 0);
  for (const defender of setup.defInfos) woundHeroes(defender.heroInfo, healthOf(defender) || HEALTH_OF_FALLEN);
  if (standing.length) setup.defInfos = standing;
}

/** Raises attributes of a hero by a bonus text such as `HOME_BONUS`. */
function strengthen(props: Record<string, number>, bonus: string): void {
  for (const { key, share, flat } of readProps(bonus))
    props[key] = Math.round(props[key] * (1 + share / 10_000) + flat);
}

// End of terms, pay of officers, and favoured cities

/** Posts whose pay the officers of favoured cities can receive in addition. */
const FAVOUR_POSTS = [101, 102, 103];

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
    const holder = holderOf(server, seat);
    if (!holder) continue;
    if (now >= seat.since + postAt(key)!.time) leaveSeat(server, holder, now);
    else renewPay(server, key);
  }
});

/** Draws the favoured cities of a day, and for each one the post whose pay its officers receive in addition. */
function favoursFor(day: number): Record<number, number> {
  const random = seeded(day);
  const cities = [...table('CITY').values()].filter((city) => city.officerid).map(({ id }) => id);
  const favours: Record<number, number> = {};
  for (let i = numberSetting(Setting.FAVOURED_CITIES); i > 0; i--) {
    const [city] = cities.splice(Math.floor(random() * cities.length), 1);
    favours[city] = FAVOUR_POSTS[Math.floor(random() * FAVOUR_POSTS.length)];
  }
  return favours;
}

/** Begins a new day for the favoured cities, and changes the pay of their officers. */
function drawFavours(server: GameServer, day: number): void {
  const seats = seatsOf(server);
  const before = seats.favours;
  seats.day = day;
  seats.favours = favoursFor(day);
  const changedCities = new Set([...Object.keys(before), ...Object.keys(seats.favours)].map(Number));
  // The new pay applies from the start of the day, also if the server was stopped then.
  for (const postKey of Object.keys(seats.all))
    if (changedCities.has(placeOf(postKey)[0])) renewPay(server, postKey, startOfGameDay(day));
  for (const cityId of changedCities)
    server.pushToAll('ProtoCityPos_CityPosCommonReq', {
      type: OfficeAction.FAVOUR_CHANGED,
      cityId,
      grace: seats.favours[cityId] ?? 0,
    });
}

// Computer players hold posts too. The posts of watchmen are left to new players.

/** Number of computer players that are compared for each post when a world starts. */
const CANDIDATES_PER_POST = 15;
/** Share of the posts that computer players hold when a world starts. */
const SHARE_HELD_AT_START = 0.7;
/** When a world starts, its officers have served up to this share of their terms. */
const LONGEST_SHARE_SERVED = 0.6;
/** Number of challenges that all computer players together make in a day. */
const CHALLENGES_PER_DAY = 250;
/** Number of posts that a computer player compares before a challenge. */
const POSTS_COMPARED = 8;

const isForComputerPlayers = (key: string) => postType(postAt(key)!.id) !== WATCHMAN;
/** Posts that computer players of this level may hold. */
const seatsForLevel = memoize((level: number) =>
  everySeat().filter((key) => isForComputerPlayers(key) && row('CITY', placeOf(key)[0])!.openlv <= level),
);
/** Power of all teams of city guards that defend the post together. */
const guardPower = (postKey: string) =>
  postAt(postKey)!
    .npc.split(',')
    .reduce((sum, power) => sum + Number(power), 0);

/** Divides the best heroes among `count` teams, the strongest heroes first. */
function divideIntoTeams(best: ReturnType<typeof heroesByPower>, count: number): string[] {
  const heroesPerTeam = clamp(Math.floor(best.length / count), 1, MAX_TEAM_HEROES);
  return Array.from({ length: count }, (_, team) => {
    const members = best.slice(team * heroesPerTeam, (team + 1) * heroesPerTeam);
    return members.map(({ hero }) => hero.uid).join();
  });
}

/** Draws some computer players, and returns the one whose power is closest to that of the post's guards. */
function candidateFor(server: GameServer, post: Row<'CITYOFFICER'>, random: () => number): Player | undefined {
  const [powerOfFirstGuards] = post.npc.split(',').map(Number);
  const powerGap = (player: Player) => Math.abs(Math.log(attributesOf(player)[POWER] / powerOfFirstGuards));
  const drawn = Array.from({ length: CANDIDATES_PER_POST }, () =>
    computerPlayerAt(server, Math.floor(random() * server.lords)),
  );
  const candidates = drawn.filter((player) => !officeOf(player).seat && isOpen(player, MAP_OFFICER));
  return candidates.sort((a, b) => powerGap(a) - powerGap(b))[0];
}

/** When a world starts, gives most posts to computer players whose power fits the post. */
function* takeFirstPosts(server: GameServer): Steps {
  seatsOf(server).isSettled = true;
  const random = seeded(Math.floor(server.openedAt));
  for (const postKey of everySeat()) {
    yield;
    if (!isForComputerPlayers(postKey) || random() > SHARE_HELD_AT_START) continue;
    const post = postAt(postKey)!;
    const holder = candidateFor(server, post, random);
    // The terms have begun at different times, so that they do not all end at once.
    const since = server.now - random() * LONGEST_SHARE_SERVED * post.time;
    if (holder) takeSeat(server, postKey, holder, divideIntoTeams(heroesByPower(holder), teamsFor(post)), since);
  }
}

/** Lets a computer player without a post challenge for one, but not every day. */
addHabit(DAY, (challenger, { server, now, random }) => {
  const isHisTurn = random() * countComputerPlayers(server) <= CHALLENGES_PER_DAY;
  if (!isHisTurn || !isOpen(challenger, MAP_OFFICER) || isResting(now) || officeOf(challenger).seat) return;
  const posts = seatsForLevel(attributesOf(challenger)[LEVEL]);
  const candidates = Array.from({ length: POSTS_COMPARED }, () => posts[Math.floor(random() * posts.length)]);
  // Sorted only when needed, since this takes time.
  let sortedHeroes: ReturnType<typeof heroesByPower> | undefined;
  const bestHeroes = () => (sortedHeroes ??= heroesByPower(challenger));
  // Prefer the best post that the computer player can win.
  for (const postKey of candidates.sort((a, b) => guardPower(b) - guardPower(a))) {
    const teamCount = teamsFor(postAt(postKey)!);
    const holder = holderOf(server, seatAt(server, postKey));
    const luck = 0.7 + 0.6 * random();
    const powerOfBestHeroes = () =>
      bestHeroes()
        .slice(0, teamCount * MAX_TEAM_HEROES)
        .reduce((sum, { power }) => sum + power, 0);
    const isTooStrong = holder
      ? attributesOf(challenger)[POWER] * luck < attributesOf(holder)[POWER]
      : powerOfBestHeroes() * luck < guardPower(postKey);
    if (isTooStrong) continue;
    const teams = divideIntoTeams(bestHeroes(), teamCount);
    // A battle is simulated only if the holder is a player.
    if (holder && !isComputerPlayer(holder.uid)) fightForPost({ server, attacker: challenger, postKey, now }, teams);
    else takeSeat(server, postKey, challenger, teams, now);
    return;
  }
});
