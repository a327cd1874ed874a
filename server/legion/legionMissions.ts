import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { seeded } from '../../src/core/seeded';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { citiesOf, type City, cityById, cityRow, everyCity, isNormal, onCity } from '../cities/cities';
import { courtOf } from '../court/court';
import { gameDay, nextDay } from '../core/daily';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import {
  everyLegion,
  leaderOf,
  type Legion,
  legionByUid,
  legionOf,
  ofLegion,
  onLegionInfo,
  sendToLegion,
} from './legions';
import { MISSION_MAIL, playersOf, sendShare } from './legionShares';
import { earnPrestige } from './prestige';
import { onPeriodEnd } from '../core/periods';
import { need } from '../core/Refusal';
import { multiplyRewards, mergeRewards } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting, row, type Row, table } from '../core/tables';
import { sendLegionInfo } from './legion';
import { sendPrestige } from './legionPrestige';

// Each day has two kinds of missions. Missions to take certain cities are the same for all legions. Missions to hold
// certain cities differ from legion to legion.

const FOR_ALL = 1;
const FOR_LEGION = 2;
const MISSIONS_A_DAY = 2;
/** Missions for all legions name only cities up to this `type`, because young legions cannot conquer larger cities. */
const HIGHEST_EASY_TYPE = 3;

interface Mission {
  /** The day times 10, plus the number of the mission on this day. */
  uid: number;
  id: number;
  cities: { id: number; taken: boolean }[];
}

const missionsOfKind = (kind: number) => [...table('FACTION_MISSION').values()].filter(({ type }) => type === kind);

/** The missions of a kind for one day. All missions take turns. */
function rowsOf(kind: number, day: number): Row<'FACTION_MISSION'>[] {
  const all = missionsOfKind(kind);
  return Array.from({ length: MISSIONS_A_DAY }, (_, i) => all[(day * MISSIONS_A_DAY + i) % all.length]);
}

function randomCities(cities: readonly City[], count: number, random: () => number): number[] {
  const remaining = [...cities];
  return Array.from(
    { length: Math.min(count, remaining.length) },
    () => remaining.splice(Math.floor(random() * remaining.length), 1)[0].id,
  );
}

/**
 * The cities that the legion holds, and those to which roads lead from there. A legion without cities gets the small
 * ones.
 */
function citiesAround(server: GameServer, legion: Legion): City[] {
  const heldCities = citiesOf(server, legion.uid);
  const next = heldCities.flatMap(({ id }) =>
    splitList(cityRow(id).route).flatMap((to) => cityById(server, Number(to)) ?? []),
  );
  const near = [...new Set([...heldCities, ...next])].filter(({ id }) => isNormal(id));
  return near.length ? near : everyCity(server).filter(({ id }) => cityRow(id).cityType === 1);
}

function missionsFor(server: GameServer, legion: Legion, day: number): Mission[] {
  const random = seeded(day);
  const easy = everyCity(server).filter(({ id }) => cityRow(id).cityType <= HIGHEST_EASY_TYPE);
  const forAll = rowsOf(FOR_ALL, day).map(({ id, cities }) => ({ id, cities: randomCities(easy, cities, random) }));
  const forLegion = rowsOf(FOR_LEGION, day).map(({ id, cities }) => ({
    id,
    cities: randomCities(citiesAround(server, legion), cities, random),
  }));
  return [...forAll, ...forLegion].map(({ id, cities }, i) => ({
    uid: day * 10 + i,
    id,
    cities: cities.map((city) => ({ id: city, taken: false })),
  }));
}

const isDone = (server: GameServer, legion: Legion, { id }: Mission, city: Mission['cities'][number]) =>
  (row('FACTION_MISSION', id)!.type === FOR_ALL && city.taken) || cityById(server, city.id)?.owner === legion.uid;

const missionsOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'missions', () => ({ day: 0, all: [] as Mission[] }));

function currentMissions(server: GameServer, legion: Legion): Mission[] {
  const stored = missionsOf(server, legion);
  const day = gameDay(server.now);
  if (stored.day < day) {
    Object.assign(stored, { day, all: missionsFor(server, legion, day) });
    sendMissions(server, legion);
  }
  return stored.all;
}

/** Missions for all legions whose reward the king has doubled, by day. */
const doubledMissions = (server: GameServer) =>
  server.world.slice('doubledMissions', () => ({}) as Record<string, number[]>);

const ratioOf = (server: GameServer, { uid, id }: Pick<Mission, 'uid' | 'id'>): number =>
  row('FACTION_MISSION', id)!.ratio * (doubledMissions(server)[dayOf(uid)]?.includes(id) ? 2 : 1);

const dayOf = (uid: number) => Math.floor(uid / 10);

function payMission(server: GameServer, legion: Legion, mission: Mission): void {
  const { name, reward, perfect, prestige } = row('FACTION_MISSION', mission.id)!;
  const ratio = ratioOf(server, mission);
  const done = mission.cities.filter((city) => isDone(server, legion, mission, city)).length;
  if (!done) return;
  const share = multiplyRewards(mergeRewards([reward, done === mission.cities.length ? perfect : '']), ratio);
  for (const member of playersOf(legion)) sendShare(server, member, MISSION_MAIL, name, share);
  earnPrestige(server, legion, prestige);
  sendPrestige(server, legion);
}

onPeriodEnd(
  'legionMissions',
  // One second early, so that Sunday's missions count for the prestige of the old week.
  ({ now }) => nextDay(now) - 1,
  (server) => {
    for (const legion of everyLegion(server))
      for (const mission of missionsOf(server, legion).all.splice(0)) payMission(server, legion, mission);
  },
);

everySecond((server) => {
  const lastRun = server.world.slice('legionMissions', () => ({ day: 0 }));
  if (lastRun.day === gameDay(server.now)) return;
  lastRun.day = gameDay(server.now);
  for (const legion of everyLegion(server)) currentMissions(server, legion);
});

function missionList(server: GameServer, legion: Legion) {
  const start = nextDay(server.now) - DAY;
  const end = nextDay(server.now);
  const missions = currentMissions(server, legion);
  const running = missions.map((mission) => {
    const { type, name: missionName, reward, perfect, prestige } = row('FACTION_MISSION', mission.id)!;
    return {
      uid: mission.uid,
      id: mission.id,
      type,
      cityIds: mission.cities.map((city) => `${city.id}_${Number(isDone(server, legion, mission, city))}`),
      reward: `${reward}|${perfect}`,
      ratio: ratioOf(server, mission),
      refreshTime: start,
      prestige,
      settlementTime: end,
      missionName,
    };
  });
  // Clients announce one mission of each kind for tomorrow, with its reward.
  const coming = [FOR_ALL, FOR_LEGION].map((type) => {
    const [{ id, reward, perfect, ratio, prestige }] = rowsOf(type, gameDay(server.now) + 1);
    return { uid: 0, id, type, cityIds: [], reward: `${reward}|${perfect}`, ratio, refreshTime: end, prestige };
  });
  const thisRoundPrestige = missions
    .filter((mission) => mission.cities.some((city) => isDone(server, legion, mission, city)))
    .reduce((sum, { id }) => sum + row('FACTION_MISSION', id)!.prestige, 0);
  return { factionMissions: [...running, ...coming], thisRoundPrestige };
}

function sendMissions(server: GameServer, legion: Legion): void {
  sendToLegion(server, legion, (context) =>
    context.push('ProtoFaction_FactionGetFactionMissionReq', missionList(server, legion)),
  );
}

on('ProtoFaction_FactionGetFactionMissionReq', (_request, context) => {
  const legion = legionOf(context);
  return legion ? missionList(context.server, legion) : {};
});

/** The legion's missions of today, listed by city. */
on('ProtoFaction_FactionDailyMissionReq', (_request, context) => {
  const { server } = context;
  const legion = legionOf(context);
  if (!legion) return {};
  const infos = currentMissions(server, legion).flatMap((mission) =>
    mission.cities.map((city) => ({
      cityId: city.id,
      reward: row('FACTION_MISSION', mission.id)!.reward,
      state: Number(isDone(server, legion, mission, city)),
    })),
  );
  return { resetTime: BigInt(nextDay(server.now)), infos };
});

// The king can double a mission's reward

on('ProtoFaction_FactionGetPublicMissionReq', (_request, context) => {
  const { server } = context;
  // These missions are the same for all legions: a player without a legion sees those of another one.
  const legion = legionOf(context) ?? everyLegion(server)[0];
  if (!legion) return {};
  const { factionMissions } = missionList(server, legion);
  return {
    factionMissions: factionMissions
      .filter(({ type, uid }) => type === FOR_ALL && uid)
      .map((mission) => ({ ...mission, refreshTime: nextDay(server.now) })),
  };
});

on('ProtoFaction_FactionDoubleRewardReq', ({ id }, context) => {
  const { server, player } = context;
  const kings = legionByUid(server, courtOf(server).legion);
  need(kings && leaderOf(kings) === player.uid && isOpen(player, FunctionManageIdx.PALACE_PRIVILEGE), Text.NOT_OPEN);
  const mission = currentMissions(server, kings).find((one) => one.id === id);
  need(mission && row('FACTION_MISSION', id)!.type === FOR_ALL && ratioOf(server, mission) === 1);
  const today = gameDay(server.now);
  const days = doubledMissions(server);
  const doubledToday = (days[today] ??= []);
  need(doubledToday.length < numberSetting(Setting.DOUBLED_MISSIONS), Text.NO_ATTEMPT_LEFT);
  doubledToday.push(id);
  for (const day of Object.keys(days)) if (Number(day) < today - 1) delete days[day];
  for (const legion of everyLegion(server)) sendMissions(server, legion);
  sendLegionInfo(server, kings);
  return {};
});

onLegionInfo(({ server }) => ({ doubleRewardTimes: doubledMissions(server)[gameDay(server.now)]?.length ?? 0 }));

onCity({
  changedHands(server, city, before) {
    for (const uid of [before, city.owner]) {
      const legion = legionByUid(server, uid);
      if (!legion) continue;
      const named = currentMissions(server, legion).flatMap(({ cities }) => cities.filter(({ id }) => id === city.id));
      for (const one of named) one.taken ||= uid === city.owner;
      if (named.length) sendMissions(server, legion);
    }
  },
});
