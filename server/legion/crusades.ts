import { DAY, HOUR, midnight } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { bookedHours, hasRoom } from '../../src/worldmap/cityRules';
import { cityById, cityRow, isNormal, type City } from '../cities/cities';
import { sendCity } from '../cities/cityRecords';
import { inviteLegion } from '../social/chat';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { on } from '../core/handlers';
import { type Legion, needLegion } from './legions';
import { type Crusade, crusadesOf, IGNORED, JOINED, needCrusade } from './crusadeRecords';
import { isComputerPlayer } from '../core/uids';
import { need } from '../core/Refusal';
import { numberSetting } from '../core/tables';
import { countClearedCities } from '../campaign/campaign';
import { sendCrusade } from './crusadeMessages';

// A crusade is the attack of a legion on a city at a fixed hour. An officer plans it, and members join it. At its hour
// each member who has joined fights with his own heroes (`crusadeBattles`). After a victory the city is free, and
// members can claim a reward (`freedRewards`).

// Planning

/** Chance that a computer player joins a crusade of his legion. */
const CHANCE_TO_JOIN = 0.4;
const KEPT_CRUSADES = 10;

/** An officer plans a crusade. The members receive it at once, and are called to join it. */
on('ProtoFactionCrusadeCity_CrusadeCreateReq', ({ cityId, startTime, slogan }, context) => {
  const { server } = context;
  const legion = needLegion(context, 'Crusade');
  const start = Number(startTime);
  const city = needGoal(context, legion, cityId, start);
  const crusades = crusadesOf(server, legion);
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

/** The city that a crusade shall attack at the time `start`. Refuses if the legion cannot plan that now. */
function needGoal({ server, player, now }: Context, legion: Legion, cityId: number, start: number): City {
  const city = cityById(server, cityId);
  // Normal cities are conquered in declared wars.
  need(city && !isNormal(cityId) && countClearedCities(player) >= cityRow(cityId).preCity);
  const { all: crusades } = crusadesOf(server, legion);
  const plannedToday = crusades.filter(({ created }) => gameDay(created) === gameDay(now));
  need(plannedToday.length < numberSetting(Setting.CRUSADES_A_DAY), Text.NO_CRUSADES_LEFT);
  need(legion.level >= cityRow(cityId).factionlv, Text.LEGION_LEVEL_TOO_LOW);

  const isFullHour = (start - midnight(start)) % HOUR === 0;
  need(isFullHour && now < start && start < now + 2 * DAY, Text.HOUR_IS_OVER);
  const seconds = numberSetting(Setting.CRUSADE_SECONDS);
  const isAlreadyPlanned = crusades.some((crusade) => crusade.city === cityId && crusade.start + seconds > now);
  // Other legions may have planned crusades against the same city. Two of them cannot overlap.
  const isTimeFree = hasRoom(bookedHours(city.crusades, seconds), start, seconds);
  need(!isAlreadyPlanned && isTimeFree, Text.CONDITIONS_NOT_MET);
  return city;
}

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

/** Ids of the chat messages that invite members to a crusade (the legion's attack on a city at a fixed hour). */
const PLANNED_LINE = 67;
const CALLED_LINE = 71;

/** Invites the members to a crusade with a chat message. */
function callMembers(context: Context, legion: Legion, { city, start }: Crusade, messageId: number): void {
  inviteLegion(context, legion, messageId, [city, legion.uid, start], [cityRow(city).name]);
}
