import { expect, it, onTestFinished, vi } from 'vitest';
import { PLACE_ROWS } from '../../src/activity/rowRules';
import { DAY, HOUR, MINUTE } from '../../src/core/day';
import { splitList } from '../../src/core/splitList';
import { FIRST_UID } from '../core/uids';
import { Period, periodAt } from '../../src/pve/challengeTasks/challengeRules';
import { LAST_PLACE, LAST_STAGE, STAGES } from '../../src/pvp/arena/arenaRules';
import { isRunning, runningActivities } from '../activities/schedule';
import { warHeroesSince } from '../cities/warHeroes';
import { climberOf } from '../contests/climber';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { gameDay } from '../core/daily';
import { passSecond } from '../core/seconds';
import { row, table } from '../core/tables';
import { OWN_REALM, REALMS } from '../field/realms';
import { addScore } from '../legion/legionContests';
import { type Legion } from '../legion/legions';
import { addMember, foundLegion } from '../legion/membership';
import { startServer } from '../main';
import { Work, countSeasonWork } from '../season/rivalry';
import type { Letter } from './mailbox';
import { PLACE_OF_SERVER_TEMPLATE } from './rankPrizes';

// Simulates eight weeks in which every place of every ranking is taken, and checks which prizes are mailed

/** Number of players: the length of the longest ranking. */
const PEOPLE = LAST_PLACE;
const LEGIONS = 21;
/** Length of the calendar of activities. */
const DAYS = 56;
/** Days with all players. The largest rankings have paid by then, so fewer players suffice afterwards. */
const CROWDED_DAYS = 15;
const EVENING = 20 * HOUR;
/** Times of day before and after the beginning of most contests. */
const MOMENTS = [14 * HOUR, EVENING].flatMap((start) => [start - 10 * MINUTE, start + 3 * MINUTE]);

/** Possible rewards for each place of a ranking, first place first. */
type Places = string[][];

/** Number of mails by title, place and reward. */
const letters = new Map<string, number>();
const keyOf = (title: string, place: number, reward: string) => [title, place, reward].join('|');
/** Titles of all prize mails. The value is true if the mail is about the place of a server, not of a player. */
const titles = new Map<string, boolean>();

vi.mock('./mails', async (original) => ({
  ...(await original<object>()),
  sendMail(_server: unknown, _player: unknown, { title, text, template, rewards = '' }: Letter) {
    const key = keyOf(title, Number(/\d+/.exec(text)?.[0]), rewards);
    titles.set(title, template === PLACE_OF_SERVER_TEMPLATE);
    letters.set(key, (letters.get(key) ?? 0) + 1);
  },
}));

/** Replaces the standings: every ranking contains the players in the same order. */
function standInOrder(server: GameServer, people: readonly Player[]): void {
  // The score in these rankings begins with the day, the week or the start of the event to which it belongs.
  const periods: Record<number, () => number | undefined> = {
    8301: () => warHeroesSince(server),
    505: () => periodAt(Period.WEEK, server.now),
    901: () => gameDay(server.now),
    902: () => gameDay(server.now),
  };
  const ranked = (uid: number, score = 1e15 - uid) => ({ uid, name: '', score: [score, 1], shown: { columns: [1] } });
  vi.spyOn(server.standings, 'top').mockImplementation((type, count) =>
    people.slice(0, count).map(({ uid }) => ranked(uid, periods[type]?.())),
  );
  vi.spyOn(server.standings, 'among').mockImplementation(
    (type, uids) => new Map(uids.map((uid) => [uid, ranked(uid, periods[type]?.())])),
  );
  // For each arena stage except the first, one player who has no place there.
  vi.spyOn(server.standings, 'within').mockImplementation(() => [2, 3, 4].map((stage) => ranked(FIRST_UID, stage)));
}

/** Gives all players points in the contests whose rankings are not part of `standings`. */
function takePlaces(server: GameServer, people: readonly Player[], legions: readonly Legion[]): void {
  const { world, now } = server;
  const kept = (name: string): any => (world.has(name) ? world.slice(name, () => ({})) : {});
  const each = <T>(value: (points: number) => T, all: readonly { uid: number }[] = people) =>
    Object.fromEntries(all.map(({ uid }, i) => [uid, value(all.length - i)]));
  const points = each((score) => score);
  kept('limitArena').points = points;
  Object.assign(kept('quiz'), { start: Math.floor(now / DAY) * DAY + EVENING, isOver: false, points });
  kept('worldBoss').damages = points;
  for (const one of [kept('godOfWar'), ...(kept('pantheon').temples ?? [])]) one.scores = points;
  for (const hunt of Object.values<any>(kept('legends'))) hunt.scores = each((score) => ({ score, ts: 0 }));
  for (const { army } of Object.values<any>(kept('cities').all ?? {})) if (army) army.defenders = points;
  kept('kingMissions').points = each((value) => ({ value, time: 0 }));
  kept('legionRace').data = { players: points, legions: {} };
  kept('prestige').data = each((total) => ({ total, members: {} }), legions);
  kept('bossHunts').data = each((hurt) => ({ boss: 0, life: 100, hurt, injuries: {} }), legions);
  kept('plots')[OWN_REALM] = { rows: {}, takers: { 1: FIRST_UID }, changed: 0 };
  countSeasonWork(server, FIRST_UID, Work.BATTLE);
  kept('rivalry').points = points;
  ['kingWar', 'secondWar'].forEach((name, map) => {
    const war = kept(name);
    const scoreOf = (legion: number, i: number) => {
      const { uid } = people[10 * map + i];
      return [
        uid,
        { uid, legion, holyGrailScore: 9 - i, battleScore: 0, collectScore: 0, hunterScore: 0, awarded: [] },
      ];
    };
    war.scores = Object.fromEntries((war.sides ?? []).map(({ legion }: any, i: number) => scoreOf(legion, i)));
  });
  for (const run of runningActivities({ server, now }))
    if (isRunning(run, now)) legions.forEach(({ uid }, i) => addScore(server, uid, run, LEGIONS - i));
}

// Prizes in the tables

function awards(type: number): Places {
  const rows = [...table('RANK_AWARD').values()].filter((one) => one.type === type);
  const last = Math.min(PEOPLE, Math.max(...rows.map(({ rankMax }) => rankMax)));
  return Array.from({ length: last }, (_, at) =>
    rows.filter(({ rankMin, rankMax }) => rankMin <= at + 1 && at < rankMax).map(({ reward }) => reward),
  );
}

function placesFrom(rows: ReadonlyMap<string, object>, first: number, column: string): Places {
  const places: Places = [];
  for (let id = first + 1; rows.has(String(id)); id++) places.push([(rows.get(String(id)) as any)[column]]);
  return places;
}

/** Rankings with a title in their tables, and their prizes. */
const named = (): (readonly [title: string, places: Places, type?: number])[] => [
  ...[...table('CROSSS_RANK').values()].map(({ title, rankaward: type }) => [title, awards(type), type] as const),
  ...[...table('PANTHEON').values()].map(({ name, rankType: type }) => [name, awards(type), type] as const),
  ...[...table('ACTIVITY_PLAN').values()].flatMap(({ name, define }) => {
    const [rows, prizes] = splitList(row('ACTIVITY_DEFINE', define)!.template).map((file) =>
      table(file as 'OpenRank_1'),
    );
    const [first] = rows?.values() ?? [];
    if (first && 'ranktype' in first)
      return [...rows.values()].map(
        (tab) => [tab.name, placesFrom(prizes, 2_000_000 + 1000 * tab.ranktype, 'rewards')] as const,
      );
    if (first && 'rewards_leader' in first)
      return ['rewards', 'rewards_leader'].map((column) => [name, placesFrom(rows, PLACE_ROWS, column)] as const);
    return [];
  }),
];

/**
 * End of the title in prize mails for the second battlefield of the throne war. Its first place is the fifth one in the
 * table of prizes.
 */
const SECOND_GROUP = ' of the Second Group';

/** The first place whose prize has been paid fewer than `times` times, 0 for none. */
function unpaid(title: string, places: Places, times = 1): number {
  const isPaid = (of: string, place: number, rewards: string[]) =>
    rewards.some((reward) => (letters.get(keyOf(of, place, reward)) ?? 0) >= times);
  // In a ranking of servers, players get only the prize for the place of their own server: one paid place is enough.
  if (titles.get(title))
    return places.length <= REALMS.length && places.some((rewards, at) => isPaid(title, at + 1, rewards)) ? 0 : 1;
  const isMissing = (rewards: string[], at: number) =>
    !isPaid(title, at + 1, rewards) && !isPaid(title + SECOND_GROUP, at - 3, rewards);
  return places.findIndex(isMissing) + 1;
}

it('every place for which a table contains a prize is paid within eight weeks', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const failed = vi.spyOn(server, 'report');
  const people = Array.from({ length: PEOPLE }, (_, i) => server.addComputerPlayer(FIRST_UID + i));
  const legions = people
    .slice(0, LEGIONS)
    .map((leader) => foundLegion(server, leader, { name: 'L', tag: 'L', flag: '' }));
  legions.forEach((legion, i) => addMember(server, legion, people[LEGIONS + i]));
  standInOrder(server, people);
  const places = people.slice(0, LAST_PLACE).map(({ uid }) => uid);
  const arena = server.world.slice('arena', () => ({
    lords: 0,
    stages: STAGES.map((): { places: number[] } => ({ places: [] })),
  }));
  const midnight = Math.floor(server.now / DAY) * DAY;
  for (let day = 0; day < DAYS; day++) {
    // The arena pays daily, and each player is in only one stage. So move all players one stage up each day, until each
    // stage has paid.
    arena.stages.forEach((stage, i) => (stage.places = i + 1 === day ? [...places] : []));
    if (day && day <= LAST_STAGE) for (const one of people) climberOf(one).stage = day;
    for (const moment of day < CROWDED_DAYS ? MOMENTS : MOMENTS.slice(2)) {
      server.clockOffset = midnight + day * DAY + moment - Date.now() / 1000;
      passSecond(server);
      takePlaces(server, day < CROWDED_DAYS ? people : people.slice(0, 100), legions);
    }
  }
  expect(failed).not.toHaveBeenCalled();

  const missing: string[] = [];
  const used = new Map<string, number>();
  for (const [title, promised] of named()) {
    const key = title + JSON.stringify(promised);
    used.set(key, (used.get(key) ?? 0) + 1);
    const place = unpaid(title, promised, used.get(key));
    if (place) missing.push(`${title}: place ${place}`);
  }
  const known = new Set(named().map(([, , type]) => type));
  for (const type of new Set([...table('RANK_AWARD').values()].map((one) => one.type))) {
    if (known.has(type)) continue;
    const promised = awards(type);
    const keyFor = (title: string) => title + JSON.stringify(promised);
    const title = [...titles.keys()].find((one) => !used.has(keyFor(one)) && !unpaid(one, promised));
    if (title) used.set(keyFor(title), 1);
    else missing.push(`prizes ${type}`);
  }
  expect(missing).toEqual([]);
});
