import { HOUR, midnight } from '../../src/core/day';
import { HeroState } from '../../src/citywar/HeroState';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { bookedHours, hasRoom, HIGHEST_GRADE, Side } from '../../src/worldmap/cityRules';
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
import { playerNameOf } from './legion';
import { writeJournal } from './legionLevel';
import { translate } from '../core/translation';

const JOINED = 1;
const IGNORED = 2;
/** Texts of the battle's log. */
const ARRIVED_TEXT = 601777;
const FALLEN_TEXT = 601779;
const SLOGAN_LENGTH = 60;
/** Ids of the chat messages that invite members to a crusade (the legion's attack on a city at a fixed hour). */
const PLANNED_LINE = 67;
const CALLED_LINE = 71;
const KEPT_CRUSADES = 10;
/** Chance that a computer player joins a crusade of his legion. */
const CHANCE_TO_JOIN = 0.4;

/** Ids of the cities for whose first conquest the player has received the reward. */
export const firstsOf = (player: Player) => player.slice('crusades', () => ({ firsts: [] as number[] })).firsts;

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
    playerName: playerNameOf(server, crusade.leader),
  };
}

const crusadeList = ({ server, player }: Context, legion: Legion) => ({
  crusadeCityInfos: crusadesOf(server, legion).all.map((crusade) => record(server, player, crusade)),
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
      crusadeCityInfo: record(server, context.player, crusade),
    }),
  );
}

function callMembers(context: Context, legion: Legion, { city, start }: Crusade, line: number): void {
  inviteLegion(context, legion, line, [city, legion.uid, start], [cityRow(city).name]);
}

function needCrusade(context: Context, uid: bigint): [Legion, Crusade] {
  const legion = needLegion(context);
  const crusade = crusadesOf(context.server, legion).all.find((one) => one.uid === Number(uid));
  need(crusade);
  return [legion, crusade];
}

// Planning a crusade: the legion's attack on a city at a fixed hour

on('ProtoFactionCrusadeCity_CrusadeCreateReq', ({ cityId, startTime, slogan }, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context, 'Crusade');
  const crusades = crusadesOf(server, legion);
  const city = cityById(server, cityId);
  const start = Number(startTime);
  need(city && cityRow(cityId).cityType > HIGHEST_GRADE && countClearedCities(player) >= cityRow(cityId).preCity);
  const today = crusades.all.filter(({ created }) => gameDay(created) === gameDay(now));
  need(today.length < numberSetting(Setting.CRUSADES_A_DAY), Text.NO_CRUSADES_LEFT);
  need(legion.level >= cityRow(cityId).factionlv, Text.LEGION_LEVEL_TOO_LOW);
  need(start > now && (start - midnight(start)) % HOUR === 0 && start < now + 2 * 24 * HOUR, Text.HOUR_IS_OVER);
  const length = numberSetting(Setting.CRUSADE_SECONDS);
  const isPlanned = crusades.all.some((one) => one.city === cityId && one.start + length > now);
  need(!isPlanned && hasRoom(bookedHours(city.crusades, length), start, length), Text.CONDITIONS_NOT_MET);
  const crusade: Crusade = {
    uid: legion.uid * 100_000 + crusades.next++,
    city: cityId,
    start,
    created: Math.floor(now),
    slogan: [...slogan.trim()].slice(0, SLOGAN_LENGTH).join(''),
    leader: player.uid,
    job: legion.members[player.uid].job,
    answers: { [player.uid]: { status: JOINED, time: Math.floor(now) } },
    called: 0,
    ended: 0,
    won: false,
    log: [],
    results: {},
  };
  // Computer players join no matter who has planned the crusade.
  for (const uid of Object.keys(legion.members).map(Number))
    if (isComputerPlayer(uid) && Math.random() < CHANCE_TO_JOIN)
      crusade.answers[uid] = { status: JOINED, time: Math.floor(now) };
  crusades.all = [...crusades.all.slice(1 - KEPT_CRUSADES), crusade];
  city.crusades[start] = legion.uid;
  sendCity(server, city);
  sendCrusade(server, legion, crusade);
  callMembers(context, legion, crusade, PLANNED_LINE);
});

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

on('ProtoFactionCrusadeCity_CrusadeGetDetailReq', ({ crusadeCityUid }, context) => {
  const { server, player } = context;
  const [, crusade] = needCrusade(context, crusadeCityUid);
  const of = (uid: number | string) => ({
    crusadeCityUid: crusade.uid,
    cityId: crusade.city,
    playerUid: BigInt(uid),
    playerName: playerNameOf(server, Number(uid)),
  });
  return {
    crusadeCityInfos: record(server, player, crusade),
    responseCrusadeInfo: Object.entries(crusade.answers)
      .filter(([uid, { status }]) => status === JOINED && Number(uid) !== crusade.leader)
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

// In the battle, each member who has joined fights with his own heroes. Groups from the legion's barracks can help.

const crusadeAgainst = (server: GameServer, city: City) => {
  const legion = legionByUid(server, city.attacker);
  const crusade =
    legion && crusadesOf(server, legion).all.find((one) => one.city === city.id && one.begun && !one.ended);
  return legion && crusade ? { legion, crusade } : null;
};

const resultOf = ({ results }: Crusade, player: number) => (results[player] ??= { kills: 0, revivals: 0 });

function logBattle(server: GameServer, crusade: Crusade, text: number, player: number, army = ''): void {
  const time = Math.floor(server.now);
  const last = crusade.log.at(-1);
  if (last?.text === text && last.player === player) {
    last.count++;
    last.time = time;
  } else crusade.log.push({ text, player, army, count: 1, time });
}

function beginCrusade(server: GameServer, legion: Legion, crusade: Crusade, city: City): void {
  crusade.begun = true;
  city.garrison = cityRow(city.id).defNum;
  beginWar(server, city, legion.uid);
  city.until = Math.floor(server.now + numberSetting(Setting.CRUSADE_BATTLE_SECONDS));
  for (const uid of Object.keys(crusade.answers).map(Number)) {
    const player = server.playerByUid(uid);
    if (!player || crusade.answers[uid].status !== JOINED || !legion.members[uid]) continue;
    resultOf(crusade, uid);
    logBattle(server, crusade, ARRIVED_TEXT, uid);
    joinWar(server, city, legion, { player: uid, group: 0, side: Side.ATTACK, power: attributesOf(player)[POWER] });
  }
  sendCrusade(server, legion, crusade);
}

/** How often a player has revived his groups in this city. */
function revivalsOf(server: GameServer, city: City, uid: number): number {
  const player = server.playerByUid(uid);
  const groups = player ? Object.values(groupsOf(player).all) : [];
  return groups
    .filter(({ state, place }) => state === HeroState.CITY_WAR && place[0] === city.id)
    .reduce((sum, { place: [, revived] }) => sum + revived, 0);
}

onDuel((server, city, loser, winner) => {
  const field = isNormal(city.id) ? null : crusadeAgainst(server, city);
  if (!field) return;
  const { crusade, legion } = field;
  for (const { player } of [loser, winner]) {
    if (!player) continue;
    const result = resultOf(crusade, player);
    result.revivals = Math.max(result.revivals, revivalsOf(server, city, player));
  }
  if (winner.player) {
    resultOf(crusade, winner.player).kills++;
    logBattle(server, crusade, Text.CRUSADE_BEATEN, winner.player, loser.name);
  }
  if (loser.player) logBattle(server, crusade, FALLEN_TEXT, loser.player);
  // Sent after each fight, because members may have the details of the battle open.
  sendCrusade(server, legion, crusade);
});

function endCrusade(server: GameServer, legion: Legion, crusade: Crusade, city: City, won: boolean): void {
  const [best] = Object.entries(crusade.results).sort(([, a], [, b]) => b.kills - a.kills);
  crusade.won = won;
  crusade.ended = Math.floor(server.now);
  if (won) city.freed = { legion: legion.uid, player: Number(best?.[0] ?? crusade.leader), rewarded: [] };
  sendCrusade(server, legion, crusade);
  const { name } = cityRow(city.id);
  writeJournal(
    server,
    legion,
    won ? translate('The crusade has freed {s1}.', name) : translate('The crusade against {s1} has failed.', name),
  );
}

onCity({
  ended(server, city, { attacker, taken }) {
    if (isNormal(city.id)) return;
    const field = crusadeAgainst(server, { ...city, attacker });
    // A freed city belongs to no legion.
    city.owner = 0;
    if (field) endCrusade(server, field.legion, field.crusade, city, taken);
  },
});

everySecond((server) => {
  const { now } = server;
  const seconds = numberSetting(Setting.CRUSADE_SECONDS);
  for (const city of everyCity(server))
    for (const [start, uid] of Object.entries(city.crusades)) {
      const legion = legionByUid(server, uid);
      const crusade =
        legion && crusadesOf(server, legion).all.find((one) => one.start === Number(start) && one.city === city.id);
      if (legion && now < Number(start) + seconds) {
        if (crusade && now >= crusade.start && !crusade.begun) beginCrusade(server, legion, crusade, city);
        continue;
      }
      // The time of the crusade is over: an unfinished battle ends, and the city is open to other legions again.
      if (isAtWar(city) && city.attacker === uid) endWar(server, city, false);
      if (legion && crusade && !crusade.ended) endCrusade(server, legion, crusade, city, false);
      delete city.crusades[start];
      if (city.freed?.legion === uid) endFreedom(server, city);
      sendCity(server, city);
    }
});

const titleOfReward = ({ id }: City) => translate('The freeing of {s1}', cityRow(id).name);

/**
 * Returns the player's reward for a freed city and notes that he has it; '' if he gets none. All members of the legion
 * that has freed the city get one. For normal cities the player who has freed it gets one even after he has left the
 * legion.
 */
function takeReward(context: Context, city: City): string {
  const { player } = context;
  const { freed } = city;
  const isHis = freed?.legion === legionOf(context)?.uid || (isNormal(city.id) && freed?.player === player.uid);
  if (!freed || !isHis || freed.rewarded.includes(player.uid)) return '';
  freed.rewarded.push(player.uid);
  const { award, rewards_first: forFirst } = cityRow(city.id);
  if (isNormal(city.id)) return forFirst;
  const firsts = firstsOf(player);
  const isFirst = !firsts.includes(city.id);
  if (isFirst) firsts.push(city.id);
  return withHoliday(context, [award, isFirst ? forFirst : ''].filter(Boolean).join());
}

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
 * Ends the freedom of a city, which can then be freed again. Players who have not claimed their reward receive it by
 * mail.
 */
export function endFreedom(server: GameServer, city: City): void {
  if (!city.freed) return;
  const { legion: uid, player: liberator } = city.freed;
  const members = playersOf(legionByUid(server, uid) ?? { members: {} });
  for (const one of [...members, liberator]) {
    // Players who have been away for a month get no mail. They keep their right to the reward for a first conquest.
    const player = stillPlays(server, one) ? server.playerByUid(one) : null;
    const reward = player && takeReward(new Context(server, player), city);
    if (reward) sendShare(server, one, UNCLAIMED_MAIL, titleOfReward(city), reward);
  }
  city.freed = null;
}
