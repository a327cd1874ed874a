import { DAY, HOUR, midnight } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { bookedHours, hasRoom } from '../../src/worldmap/cityRules';
import { cityById, cityRow, isNormal } from '../cities/cities';
import { sendCity } from '../cities/cityRecords';
import { inviteLegion } from '../social/chat';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { type Legion, legionByUid, membershipOf, needLegion } from './legions';
import { onGreeting, sendToLegion } from './legionMessages';
import { type Crusade, crusadesOf } from './crusadeRecords';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { numberSetting } from '../core/tables';
import { countClearedCities } from '../campaign/campaign';
import { playerNameOf } from './legionList';

// A crusade is the attack of a legion on a city at a fixed hour. An officer plans it, and members join it. At its hour
// each member who has joined fights with his own heroes (`crusadeBattles`). After a victory the city is free, and
// members can claim a reward (`freedRewards`).

/** A member's answer to the plan of a crusade. */
export const JOINED = 1;
const IGNORED = 2;

// Planning

/** Chance that a computer player joins a crusade of his legion. */
const CHANCE_TO_JOIN = 0.4;
const KEPT_CRUSADES = 10;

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

const SLOGAN_LENGTH = 60;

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

function needCrusade(context: Context, crusadeUid: bigint): [Legion, Crusade] {
  const legion = needLegion(context);
  const crusade = crusadesOf(context.server, legion).all.find(({ uid }) => uid === Number(crusadeUid));
  need(crusade);
  return [legion, crusade];
}

/** Ids of the chat messages that invite members to a crusade (the legion's attack on a city at a fixed hour). */
const PLANNED_LINE = 67;
const CALLED_LINE = 71;

/** Invites the members to a crusade with a chat message. */
function callMembers(context: Context, legion: Legion, { city, start }: Crusade, messageId: number): void {
  inviteLegion(context, legion, messageId, [city, legion.uid, start], [cityRow(city).name]);
}

// The crusades for clients

// Sent to members at each login, and when they join the legion.
onGreeting((context, legion) =>
  context.push('ProtoFactionCrusadeCity_CrusadeGetCityInfoReq', crusadeList(context, legion)),
);

on('ProtoFactionCrusadeCity_CrusadeGetCityInfoReq', (_request, context) => {
  const legion = legionByUid(context.server, membershipOf(context.player).legion);
  return legion ? crusadeList(context, legion) : {};
});

export function sendCrusade(server: GameServer, legion: Legion, crusade: Crusade): void {
  sendToLegion(server, legion, (context) =>
    context.push('ProtoFactionCrusadeCity_CrusadeUpdateReq', {
      crusadeCityInfo: crusadeInfo(server, context.player, crusade),
    }),
  );
}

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

export const crusadeList = ({ server, player }: Context, legion: Legion) => ({
  crusadeCityInfos: crusadesOf(server, legion).all.map((crusade) => crusadeInfo(server, player, crusade)),
  firstCityIds: firstsOf(player),
});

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

/** Ids of the cities for whose first conquest the player has received the reward. */
export const firstsOf = (player: Player) => player.slice('crusades', () => ({ firsts: [] as number[] })).firsts;
