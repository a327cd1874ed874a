import { DAY, HOUR, midnight } from '../../src/core/day';
import { HeroState } from '../../src/citywar/HeroState';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { bookedHours, hasRoom, Side } from '../../src/worldmap/cityRules';
import { withHoliday } from '../activities/holiday';
import { attributesOf, POWER } from '../player/attributes';
import {
  beginWar,
  type City,
  cityById,
  cityRow,
  endWar,
  everyCity,
  isAtWar,
  isNormal,
  onCity,
  sendCity,
} from '../cities/cities';
import { inviteLegion } from '../social/chat';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { groupsOf } from '../troops/groups';
import { on } from '../core/handlers';
import { type Legion, legionByUid, legionOf, membershipOf, needLegion, onGreeting, sendToLegion } from './legions';
import { type Crusade, crusadesOf } from './crusadeRecords';
import { owedToLeavers, playersOf, sendShare, UNCLAIMED_MAIL } from './legionShares';
import { isComputerPlayer } from '../core/uids';
import { stillPlays } from '../player/visits';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting } from '../core/tables';
import { countClearedCities } from '../campaign/campaign';
import { joinWar, onDuel } from '../cities/cityBattles';
import { playerNameOf } from './legionList';
import { writeJournal } from './legionJournal';
import { translate } from '../core/translation';

// A crusade is the attack of a legion on a city at a fixed hour. An officer plans it, and members join it. At its hour,
// `updateCrusade` begins the battle, in which each member who has joined fights with his own heroes; groups from the
// legion's barracks can help. When the battle or its time is over, `endCrusade` stores the result. After a victory the
// city is free, and members can claim a reward until `endFreedom`.

/** A member's answer to the plan of a crusade. */
const JOINED = 1;
const IGNORED = 2;
/** Texts of the battle's log. */
const SLOGAN_LENGTH = 60;
/** Ids of the chat messages that invite members to a crusade (the legion's attack on a city at a fixed hour). */
const PLANNED_LINE = 67;
const CALLED_LINE = 71;
const KEPT_CRUSADES = 10;
/** Chance that a computer player joins a crusade of his legion. */
const CHANCE_TO_JOIN = 0.4;

/** Ids of the cities for whose first conquest the player has received the reward. */
export const firstsOf = (player: Player) => player.slice('crusades', () => ({ firsts: [] as number[] })).firsts;

/** The plan and the result of a crusade (attack on a city at a fixed hour), with the player's own answer. */
function crusadeInfo(server: GameServer, player: Player, crusade: Crusade) {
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
    playerName: playerNameOf(server, crusade.leader),
  };
}

const crusadeList = ({ server, player }: Context, legion: Legion) => ({
  crusadeCityInfos: crusadesOf(server, legion).all.map((crusade) => crusadeInfo(server, player, crusade)),
  firstCityIds: firstsOf(player),
});

onGreeting((context, legion) =>
  context.push('ProtoFactionCrusadeCity_CrusadeGetCityInfoReq', crusadeList(context, legion)),
);
on('ProtoFactionCrusadeCity_CrusadeGetCityInfoReq', (_request, context) => {
  const legion = legionByUid(context.server, membershipOf(context.player).legion);
  return legion ? crusadeList(context, legion) : {};
});

function sendCrusade(server: GameServer, legion: Legion, crusade: Crusade): void {
  sendToLegion(server, legion, (context) =>
    context.push('ProtoFactionCrusadeCity_CrusadeUpdateReq', {
      crusadeCityInfo: crusadeInfo(server, context.player, crusade),
    }),
  );
}

/** Invites the members to a crusade with a chat message. */
function callMembers(context: Context, legion: Legion, { city, start }: Crusade, messageId: number): void {
  inviteLegion(context, legion, messageId, [city, legion.uid, start], [cityRow(city).name]);
}

function needCrusade(context: Context, crusadeUid: bigint): [Legion, Crusade] {
  const legion = needLegion(context);
  const crusade = crusadesOf(context.server, legion).all.find(({ uid }) => uid === Number(crusadeUid));
  need(crusade);
  return [legion, crusade];
}

// Planning a crusade

on('ProtoFactionCrusadeCity_CrusadeCreateReq', ({ cityId, startTime, slogan }, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context, 'Crusade');
  const crusades = crusadesOf(server, legion);
  const city = cityById(server, cityId);
  const start = Number(startTime);

  // Normal cities are conquered in declared wars.
  need(city && !isNormal(cityId) && countClearedCities(player) >= cityRow(cityId).preCity);
  const plannedToday = crusades.all.filter(({ created }) => gameDay(created) === gameDay(now));
  need(plannedToday.length < numberSetting(Setting.CRUSADES_A_DAY), Text.NO_CRUSADES_LEFT);
  need(legion.level >= cityRow(cityId).factionlv, Text.LEGION_LEVEL_TOO_LOW);
  const isFullHour = (start - midnight(start)) % HOUR === 0;
  need(isFullHour && now < start && start < now + 2 * DAY, Text.HOUR_IS_OVER);
  const length = numberSetting(Setting.CRUSADE_SECONDS);
  const isPlanned = crusades.all.some((crusade) => crusade.city === cityId && crusade.start + length > now);
  need(!isPlanned && hasRoom(bookedHours(city.crusades, length), start, length), Text.CONDITIONS_NOT_MET);

  const crusade = newCrusade(context, legion, {
    uid: legion.uid * 100_000 + crusades.next++,
    city: cityId,
    start,
    slogan,
  });

  crusades.all = [...crusades.all.slice(1 - KEPT_CRUSADES), crusade];
  city.crusades[start] = legion.uid;
  sendCity(server, city);
  sendCrusade(server, legion, crusade);
  callMembers(context, legion, crusade, PLANNED_LINE);
});

/**
 * A crusade (attack on a city at a fixed hour) that the player plans for his legion. He takes part in it, and so do
 * some of the legion's computer players.
 */
function newCrusade(
  { player, now }: Context,
  legion: Legion,
  { uid, city, start, slogan }: Pick<Crusade, 'uid' | 'city' | 'start' | 'slogan'>,
): Crusade {
  const time = Math.floor(now);
  const computerPlayers = Object.keys(legion.members).map(Number).filter(isComputerPlayer);
  const participants = [player.uid, ...computerPlayers.filter(() => Math.random() < CHANCE_TO_JOIN)];
  return {
    uid,
    city,
    start,
    created: time,
    slogan: [...slogan.trim()].slice(0, SLOGAN_LENGTH).join(''),
    leader: player.uid,
    job: legion.members[player.uid].job,
    answers: Object.fromEntries(participants.map((member) => [member, { status: JOINED, time }])),
    called: 0,
    ended: 0,
    won: false,
    log: [],
    results: {},
  };
}

/** A member joins a planned crusade or ignores it. */
on('ProtoFactionCrusadeCity_CrusadeResponseReq', ({ crusadeCityUid, status }, context) => {
  const [legion, crusade] = needCrusade(context, crusadeCityUid);
  need((status === JOINED || status === IGNORED) && !crusade.ended && context.now < crusade.start);
  crusade.answers[context.player.uid] = { status, time: Math.floor(context.now) };
  sendCrusade(context.server, legion, crusade);
});

/** Calls the members once more during the battle. */
on('ProtoFactionCrusadeCity_CrusadeCallReq', ({ crusadeCityUid }, context) => {
  const { now } = context;
  needLegion(context, 'Crusade');
  const [legion, crusade] = needCrusade(context, crusadeCityUid);
  need(!crusade.ended && now >= crusade.start && now >= crusade.called + numberSetting(Setting.CRUSADE_CALL_PAUSE));
  crusade.called = Math.floor(now);
  sendCrusade(context.server, legion, crusade);
  callMembers(context, legion, crusade, CALLED_LINE);
});

/** The members who take part in a crusade, the log of its battle and what each member has done there. */
on('ProtoFactionCrusadeCity_CrusadeGetDetailReq', ({ crusadeCityUid }, context) => {
  const { server, player } = context;
  const [, crusade] = needCrusade(context, crusadeCityUid);
  const fieldsOf = (uid: number | string) => ({
    crusadeCityUid: crusade.uid,
    cityId: crusade.city,
    playerUid: BigInt(uid),
    playerName: playerNameOf(server, Number(uid)),
  });
  return {
    crusadeCityInfos: crusadeInfo(server, player, crusade),
    responseCrusadeInfo: Object.entries(crusade.answers)
      .filter(([uid, { status }]) => status === JOINED && Number(uid) !== crusade.leader)
      .map(([uid, { time }]) => ({ ...fieldsOf(uid), responseTime: time })),
    crusadeCityBattleInfo: crusade.log.map((entry) => ({
      ...fieldsOf(entry.player),
      languageId: entry.text,
      armyName: entry.army,
      armyNum: entry.count,
      battleTime: entry.time,
    })),
    crusadeCityBattleResultInfo: Object.entries(crusade.results).map(([uid, { kills, revivals }]) => ({
      ...fieldsOf(uid),
      killArmyNum: kills,
      reviveTimes: revivals,
    })),
  };
});

// The battle

everySecond((server) => {
  for (const city of everyCity(server))
    for (const [start, legionUid] of Object.entries(city.crusades))
      updateCrusade(server, city, Number(start), legionUid);
});

/**
 * Begins a crusade when its hour has come. Ends it when its time is over, or when the legion no longer exists: then
 * other legions can attack the city again.
 */
function updateCrusade(server: GameServer, city: City, start: number, legionUid: number): void {
  const { now } = server;
  const legion = legionByUid(server, legionUid);
  const crusade = legion && crusadesOf(server, legion).all.find((one) => one.start === start && one.city === city.id);
  const isTimeOver = now >= start + numberSetting(Setting.CRUSADE_SECONDS);
  if (legion && !isTimeOver) {
    const mustBegin = crusade && now >= start && !crusade.begun;
    if (mustBegin) beginCrusade(server, legion, crusade, city);
    return;
  }

  const isBeingFought = isAtWar(city) && city.attacker === legionUid;
  if (isBeingFought) endWar(server, city, false);
  // If there was no battle, for example because the server was stopped at that hour, the crusade has failed.
  if (legion && crusade && !crusade.ended) endCrusade(server, legion, crusade, city, false);
  delete city.crusades[start];
  if (city.freed?.legion === legionUid) endFreedom(server, city);
  sendCity(server, city);
}

/** Begins the battle of a crusade. Every member who has joined the crusade takes part, even if he is offline. */
function beginCrusade(server: GameServer, legion: Legion, crusade: Crusade, city: City): void {
  crusade.begun = true;
  const { defNum: fullGarrison } = cityRow(city.id);
  city.garrison = fullGarrison;
  beginWar(server, city, legion.uid);
  // Battles of crusades have a time limit of their own.
  city.until = Math.floor(server.now + numberSetting(Setting.CRUSADE_BATTLE_SECONDS));
  for (const uid of Object.keys(crusade.answers).map(Number)) {
    const player = server.playerByUid(uid);
    const hasJoined = crusade.answers[uid].status === JOINED;
    const isStillMember = !!legion.members[uid];
    if (!player || !hasJoined || !isStillMember) continue;
    // Members without a victory appear in the results too.
    resultOf(crusade, uid);
    logBattle(server, crusade, Text.ARMY_HAS_ARRIVED, uid);
    joinWar(server, city, legion, { player: uid, group: 0, side: Side.ATTACK, power: attributesOf(player)[POWER] });
  }
  sendCrusade(server, legion, crusade);
}

/** Counts each fight in a crusade's battle for the members. Guards of the city have no player. */
onDuel((server, city, loser, winner) => {
  const battle = isNormal(city.id) ? null : crusadeAgainst(server, city);
  if (!battle) return;
  const { crusade, legion } = battle;
  for (const { player } of [loser, winner]) {
    if (!player) continue;
    const result = resultOf(crusade, player);
    // Revivals of groups that have returned home stay counted.
    result.revivals = Math.max(result.revivals, revivalsOf(server, city, player));
  }
  if (winner.player) {
    resultOf(crusade, winner.player).kills++;
    logBattle(server, crusade, Text.CRUSADE_BEATEN, winner.player, loser.name);
  }
  if (loser.player) logBattle(server, crusade, Text.ARMY_HAS_FALLEN, loser.player);
  // Sent after each fight, because members may have the details of the battle open.
  sendCrusade(server, legion, crusade);
});

/** How often a player has revived his groups in this city. */
function revivalsOf(server: GameServer, city: City, uid: number): number {
  const player = server.playerByUid(uid);
  const groups = player ? Object.values(groupsOf(player).all) : [];
  return groups
    .filter(({ state, place }) => state === HeroState.CITY_WAR && place[0] === city.id)
    .reduce((sum, { place: [, revived] }) => sum + revived, 0);
}

/** The crusade whose battle for the city is in progress, and its legion. */
const crusadeAgainst = (server: GameServer, city: City) => {
  const legion = legionByUid(server, city.attacker);
  const crusade =
    legion && crusadesOf(server, legion).all.find((one) => one.city === city.id && one.begun && !one.ended);
  return legion && crusade ? { legion, crusade } : null;
};

const resultOf = ({ results }: Crusade, player: number) => (results[player] ??= { kills: 0, revivals: 0 });

/** Adds an entry to the log of the battle. If the same has just happened to the player, his last entry counts it. */
function logBattle(server: GameServer, crusade: Crusade, textId: number, player: number, defeatedArmy = ''): void {
  const time = Math.floor(server.now);
  const last = crusade.log.at(-1);
  if (last?.text === textId && last.player === player) {
    last.count++;
    last.time = time;
  } else crusade.log.push({ text: textId, player, army: defeatedArmy, count: 1, time });
}

onCity({
  ended(server, city, { attacker, taken }) {
    if (isNormal(city.id)) return;
    const battle = crusadeAgainst(server, { ...city, attacker });
    // A freed city belongs to no legion.
    city.owner = 0;
    if (battle) endCrusade(server, battle.legion, battle.crusade, city, taken);
  },
});

/**
 * Stores the result of a crusade. After a victory the city is free, and the members can claim a reward. The member who
 * has defeated the most groups counts as its liberator.
 */
function endCrusade(server: GameServer, legion: Legion, crusade: Crusade, city: City, won: boolean): void {
  const [bestResult] = Object.entries(crusade.results).sort(([, a], [, b]) => b.kills - a.kills);
  const liberator = Number(bestResult?.[0] ?? crusade.leader);
  crusade.won = won;
  crusade.ended = Math.floor(server.now);
  if (won) city.freed = { legion: legion.uid, player: liberator, rewarded: [] };
  sendCrusade(server, legion, crusade);
  const { name } = cityRow(city.id);
  writeJournal(
    server,
    legion,
    won ? translate('The crusade has freed {s1}.', name) : translate('The crusade against {s1} has failed.', name),
  );
}

// The reward for a freed city

const titleOfReward = ({ id }: City) => translate('The freeing of {s1}', cityRow(id).name);

/**
 * Returns the player's reward for a freed city and notes that he has it; '' if he gets none. All members of the legion
 * that has freed the city get one. For normal cities the player who has freed it gets one even after he has left the
 * legion.
 */
function takeReward(context: Context, { id, freed }: City): string {
  const { player } = context;
  if (!freed || freed.rewarded.includes(player.uid)) return '';
  const isOfLegion = freed.legion === legionOf(context)?.uid;
  const isLiberator = isNormal(id) && freed.player === player.uid;
  if (!isOfLegion && !isLiberator) return '';
  freed.rewarded.push(player.uid);

  const { award: usualReward, rewards_first: firstReward } = cityRow(id);
  // Normal cities have only one reward, which is in this column.
  if (isNormal(id)) return firstReward;
  // Larger cities give more when the player frees them for the first time.
  const conqueredBefore = firstsOf(player);
  const isFirst = !conqueredBefore.includes(id);
  if (isFirst) conqueredBefore.push(id);
  return withHoliday(context, [usualReward, isFirst ? firstReward : ''].filter(Boolean).join());
}

/** Claims the reward for a city that the player's legion has freed. */
on('ProtoFaction_FactionGetCityResetAwardReq', ({ cityId }, context) => {
  const city = cityById(context.server, cityId);
  const reward = city && takeReward(context, city);
  need(reward);
  give(context, reward);
  const legion = legionOf(context);
  if (legion && !isNormal(cityId))
    context.pushAfter('ProtoFactionCrusadeCity_CrusadeGetCityInfoReq', crusadeList(context, legion));
  return { cityId };
});

owedToLeavers((context, legion) =>
  Object.fromEntries(
    everyCity(context.server)
      .filter(({ freed }) => freed?.legion === legion.uid)
      .map((city) => [titleOfReward(city), [takeReward(context, city)].filter(Boolean)]),
  ),
);

/**
 * Forgets who has freed a city, so that it can be freed again. Players who have not claimed their reward for it receive
 * it by mail.
 */
export function endFreedom(server: GameServer, city: City): void {
  if (!city.freed) return;
  const { legion: legionUid, player: liberator } = city.freed;
  const members = playersOf(legionByUid(server, legionUid) ?? { members: {} });
  // The liberator may have left the legion.
  for (const uid of new Set([...members, liberator])) {
    // Players who have been away for a month get no mail.
    const player = stillPlays(server, uid) ? server.playerByUid(uid) : null;
    const reward = player && takeReward(new Context(server, player), city);
    if (reward) sendShare(server, uid, UNCLAIMED_MAIL, titleOfReward(city), reward);
  }
  city.freed = null;
}
