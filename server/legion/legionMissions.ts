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
import { MISSION_DONE, playersOf, sendShare } from './legionShares';
import { earnPrestige } from './prestige';
import { onPeriodEnd } from '../core/periods';
import { need } from '../core/Refusal';
import { multiplyRewards, together } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting, row, type Row, table } from '../core/tables';
import { sendLegionInfo } from './legion';
import { tellPrestige } from './legionPrestige';

// Each day names cities that legions should take, and some that each of them should hold.

const PUBLIC = 1;
const OWN = 2;
const A_DAY = 2;
/** Cities that a young legion can reach. */
const NEAR = 3;

interface Mission {
  /** Differs from day to day. */
  uid: number;
  id: number;
  cities: { id: number; taken: boolean }[];
}

const missionsOfKind = (kind: number) => [...table('FACTION_MISSION').values()].filter(({ type }) => type === kind);

/** The next ones of a kind, day by day in turn. */
function rowsOf(kind: number, day: number): Row<'FACTION_MISSION'>[] {
  const all = missionsOfKind(kind);
  return Array.from({ length: A_DAY }, (_, i) => all[(day * A_DAY + i) % all.length]);
}

function some(cities: readonly City[], count: number, random: () => number): number[] {
  const rest = [...cities];
  return Array.from(
    { length: Math.min(count, rest.length) },
    () => rest.splice(Math.floor(random() * rest.length), 1)[0].id,
  );
}

/** What the legion holds, and where its roads lead; for a new one the small cities. */
function around(server: GameServer, legion: Legion): City[] {
  const held = citiesOf(server, legion.uid);
  const next = held.flatMap(({ id }) =>
    splitList(cityRow(id).route).flatMap((to) => cityById(server, Number(to)) ?? []),
  );
  const near = [...new Set([...held, ...next])].filter(({ id }) => isNormal(id));
  return near.length ? near : everyCity(server).filter(({ id }) => cityRow(id).cityType === 1);
}

function planned(server: GameServer, legion: Legion, day: number): Mission[] {
  const random = seeded(day);
  const easy = everyCity(server).filter(({ id }) => cityRow(id).cityType <= NEAR);
  const forAll = rowsOf(PUBLIC, day).map(({ id, cities }) => ({ id, cities: some(easy, cities, random) }));
  const own = rowsOf(OWN, day).map(({ id, cities }) => ({ id, cities: some(around(server, legion), cities, random) }));
  return [...forAll, ...own].map(({ id, cities }, i) => ({
    uid: day * 10 + i,
    id,
    cities: cities.map((city) => ({ id: city, taken: false })),
  }));
}

const isDone = (server: GameServer, legion: Legion, { id }: Mission, city: Mission['cities'][number]) =>
  (row('FACTION_MISSION', id)!.type === PUBLIC && city.taken) || cityById(server, city.id)?.owner === legion.uid;

const missionsOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'missions', () => ({ day: 0, all: [] as Mission[] }));

function current(server: GameServer, legion: Legion): Mission[] {
  const own = missionsOf(server, legion);
  const day = gameDay(server.now);
  if (own.day < day) {
    Object.assign(own, { day, all: planned(server, legion, day) });
    tell(server, legion);
  }
  return own.all;
}

/** Missions for all legions that the king pays twice, by their day. */
const doubled = (server: GameServer) => server.world.slice('doubledMissions', () => ({}) as Record<string, number[]>);

const ratioOf = (server: GameServer, { uid, id }: Pick<Mission, 'uid' | 'id'>): number =>
  row('FACTION_MISSION', id)!.ratio * (doubled(server)[dayOf(uid)]?.includes(id) ? 2 : 1);

const dayOf = (uid: number) => Math.floor(uid / 10);

function settle(server: GameServer, legion: Legion, mission: Mission): void {
  const { name, reward, perfect, prestige } = row('FACTION_MISSION', mission.id)!;
  const ratio = ratioOf(server, mission);
  const done = mission.cities.filter((city) => isDone(server, legion, mission, city)).length;
  if (!done) return;
  const share = multiplyRewards(together([reward, done === mission.cities.length ? perfect : '']), ratio);
  for (const member of playersOf(legion)) sendShare(server, member, MISSION_DONE, name, share);
  earnPrestige(server, legion, prestige);
  tellPrestige(server, legion);
}

onPeriodEnd(
  'legionMissions',
  // A second early: what Sunday's missions bring counts for the prestige of their week.
  ({ now }) => nextDay(now) - 1,
  (server) => {
    for (const legion of everyLegion(server))
      for (const mission of missionsOf(server, legion).all.splice(0)) settle(server, legion, mission);
  },
);

everySecond((server) => {
  const own = server.world.slice('legionMissions', () => ({ day: 0 }));
  if (own.day === gameDay(server.now)) return;
  own.day = gameDay(server.now);
  for (const legion of everyLegion(server)) current(server, legion);
});

function list(server: GameServer, legion: Legion) {
  const start = nextDay(server.now) - DAY;
  const end = nextDay(server.now);
  const all = current(server, legion);
  const running = all.map((mission) => {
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
  // One of each kind is announced, with what it pays.
  const coming = [PUBLIC, OWN].map((type) => {
    const [{ id, reward, perfect, ratio, prestige }] = rowsOf(type, gameDay(server.now) + 1);
    return { uid: 0, id, type, cityIds: [], reward: `${reward}|${perfect}`, ratio, refreshTime: end, prestige };
  });
  const thisRoundPrestige = all
    .filter((mission) => mission.cities.some((city) => isDone(server, legion, mission, city)))
    .reduce((sum, { id }) => sum + row('FACTION_MISSION', id)!.prestige, 0);
  return { factionMissions: [...running, ...coming], thisRoundPrestige };
}

function tell(server: GameServer, legion: Legion): void {
  sendToLegion(server, legion, (context) =>
    context.push('ProtoFaction_FactionGetFactionMissionReq', list(server, legion)),
  );
}

on('ProtoFaction_FactionGetFactionMissionReq', (_request, context) => {
  const legion = legionOf(context);
  return legion ? list(context.server, legion) : {};
});

/** The same by city. */
on('ProtoFaction_FactionDailyMissionReq', (_request, context) => {
  const { server } = context;
  const legion = legionOf(context);
  if (!legion) return {};
  const infos = current(server, legion).flatMap((mission) =>
    mission.cities.map((city) => ({
      cityId: city.id,
      reward: row('FACTION_MISSION', mission.id)!.reward,
      state: Number(isDone(server, legion, mission, city)),
    })),
  );
  return { resetTime: BigInt(nextDay(server.now)), infos };
});

// What the king may do for them

on('ProtoFaction_FactionGetPublicMissionReq', (_request, context) => {
  const { server } = context;
  // They are the same for all legions; whoever has none sees those of another.
  const legion = legionOf(context) ?? everyLegion(server)[0];
  if (!legion) return {};
  const { factionMissions } = list(server, legion);
  return {
    factionMissions: factionMissions
      .filter(({ type, uid }) => type === PUBLIC && uid)
      .map((mission) => ({ ...mission, refreshTime: nextDay(server.now) })),
  };
});

on('ProtoFaction_FactionDoubleRewardReq', ({ id }, context) => {
  const { server, player } = context;
  const kings = legionByUid(server, courtOf(server).legion);
  need(kings && leaderOf(kings) === player.uid && isOpen(player, FunctionManageIdx.PALACE_PRIVILEGE), Text.NOT_OPEN);
  const mission = current(server, kings).find((one) => one.id === id);
  need(mission && row('FACTION_MISSION', id)!.type === PUBLIC && ratioOf(server, mission) === 1);
  const today = gameDay(server.now);
  const days = doubled(server);
  const own = (days[today] ??= []);
  need(own.length < numberSetting(Setting.DOUBLED_MISSIONS), Text.NO_ATTEMPT_LEFT);
  own.push(id);
  for (const day of Object.keys(days)) if (Number(day) < today - 1) delete days[day];
  for (const legion of everyLegion(server)) tell(server, legion);
  sendLegionInfo(server, kings);
  return {};
});

onLegionInfo(({ server }) => ({ doubleRewardTimes: doubled(server)[gameDay(server.now)]?.length ?? 0 }));

onCity({
  changedHands(server, city, before) {
    for (const uid of [before, city.owner]) {
      const legion = legionByUid(server, uid);
      if (!legion) continue;
      const named = current(server, legion).flatMap(({ cities }) => cities.filter(({ id }) => id === city.id));
      for (const one of named) one.taken ||= uid === city.owner;
      if (named.length) tell(server, legion);
    }
  },
});
