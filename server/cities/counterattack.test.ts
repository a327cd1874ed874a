/*
 * Plays counterattack cycles in a test world with two players. The tests move the clock in two
 * ways: `pass` runs the work of each second, while assigning `server.now` jumps without running
 * the seconds between, so a jump needs a `pass` after it before the server reacts. Results are
 * read as clients see them, through requests and mail. The imports without names matter for their
 * effects alone, such as work registered to run every second.
 */
import { beforeEach, expect, it } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { CityState, NPC_LEGION, Side } from '../../src/worldmap/cityRules';
import { runOf } from '../activities/schedule';
import { attributesOf, GOLD, LEVEL, VIP_LEVEL } from '../player/attributes';
import { cityById, cityRow, everyCity, isNormal } from './cities';
import { cycleOf } from './counterattack';
import './counterattackRequests';
import './freedCities';
import { joinWar } from './troopMoves';
import './cityBattles';
import { resetAtLogin } from './cityResets';
import '../legion/crusades';
import '../legion/legion';
import './npcAttacks';
import './defenderRanking';
import { legionOf } from '../legion/legions';
import { mailboxOf } from '../social/mailbox';
import { passSecond } from '../core/seconds';
import { WorldSlices } from '../core/WorldSlices';
import { table } from '../core/tables';
import { testWorld } from '../testing/testWorld';

const ANNA = 1;
const BORIS = 2;
const SMALL = 1;
const OPENED = 20_000 * DAY;
let { players, server, context, ask } = testWorld([ANNA, BORIS]);

const state = () => ask(ANNA, 'ProtoCityWar_CityWarGetActInfoReq');
const pass = (seconds: number) => {
  for (const end = server.now + seconds; server.now < end;) {
    server.now += 1;
    passSecond(server);
  }
};
/**
 * Checks before each second, so it returns at once if the condition already holds. After an hour
 * of server time the test fails instead of looping forever.
 */
const passUntil = (happened: () => unknown) => {
  for (const end = server.now + HOUR; !happened();) {
    expect(server.now).toBeLessThan(end);
    pass(1);
  }
};
const prizeMails = () =>
  mailboxOf(players[0], server.now).mails.filter(({ title }) => title === 'The counterattack is over');

// The world starts on day 20, before the attack on day 24. The first second lets
// `resetCitiesWhenDue` store 0 resets in place of -1; without it, a jump to the fall of the cities
// would count as a reset from before the world began, and no city would fall.
beforeEach(() => {
  ({ players, server, context, ask } = testWorld([ANNA, BORIS], { now: OPENED + 20 * DAY, openedAt: OPENED }));
  pass(1);
});

const foundLegions = () =>
  players.forEach((player, i) => {
    Object.assign(attributesOf(player), { [LEVEL]: 20, [GOLD]: 1000, [VIP_LEVEL]: 2 });
    const name = ['Wolves', 'Bears'][i];
    const iconName = ['WLV', 'BRS'][i];
    ask(i + 1, 'ProtoFaction_FactionCreateReq', { name, iconName, iconStr: '1100:1:#ffffff' });
  });

it('attacks cities for a day, also after a restart, and pays each defender once for all rounds', () => {
  foundLegions();
  const { announced, rounds, lastRoundEnds } = cycleOf(server);
  expect(state().cityWarInfo).toMatchObject({ isStart: 0, isEnd: 1, endTime: 0, resetTimes: 0 });
  server.now = announced;
  pass(1);
  // `curRound` is at least 1, even while no round is near.
  expect(state().cityWarInfo).toMatchObject({ isStart: 0, isEnd: 0, curRound: 1 });
  server.now = rounds[0] - HOUR;
  pass(1);
  const goals = everyCity(server).filter(({ army }) => army?.strikesBack);
  expect(goals).toHaveLength(8);
  server.now = rounds[0];
  pass(1);
  const troop = { player: ANNA, group: 0, side: Side.DEFENCE, power: 1e12 };
  // Without guards, the defence is left to Anna's troop. Its group 0 means that it belongs to no
  // group, so `forgetWar` removes it after the war.
  goals[0].garrison = 0;
  joinWar(server, goals[0], legionOf(context(ANNA))!, troop);
  // `killNum` includes battles that are still going on, so the restart can come in the middle of
  // one.
  passUntil(() => state().actRet.killNum);
  // The server restarts with its saved state.
  server.world = new WorldSlices(JSON.parse(JSON.stringify(server.world.slices)));
  pass(900);
  const { actRet, cityWarInfo } = state();
  expect(cityWarInfo).toMatchObject({ isStart: 1, isEnd: 0 });
  expect(actRet).toMatchObject({ warAct: [{ name: 'Lord 1', totalGold: actRet.totalGold }] });
  const { rank } = ask(ANNA, 'ProtoCityWar_CityWarAtkNpcRankReq');
  expect(rank, 'the ranking stays until the next round').toMatchObject([
    { playerName: 'Lord 1', killNum: actRet.killNum },
  ]);
  expect(prizeMails()).toHaveLength(0);

  // Jumps over the remaining rounds, so only the first one is fought.
  server.now = lastRoundEnds;
  pass(20);
  // The result would be shown for another day, so `isEnd` is 1 here only because the defenders
  // have been paid.
  expect(state().cityWarInfo.isEnd).toBe(1);
  expect(prizeMails()).toMatchObject([{ rewards: `3:${GOLD}:${actRet.totalGold}` }]);
  pass(20);
  expect(prizeMails()).toHaveLength(1);
});

it('pays the defenders even if the server is stopped until the next counterattack', () => {
  foundLegions();
  const { rounds, nextCycleBegins } = cycleOf(server);
  server.now = rounds[0] - HOUR;
  pass(1);
  server.now = rounds[0];
  pass(1);
  const goal = everyCity(server).find(({ army }) => army?.strikesBack)!;
  goal.garrison = 0;
  joinWar(server, goal, legionOf(context(ANNA))!, { player: ANNA, group: 0, side: Side.DEFENCE, power: 1e12 });
  passUntil(() => state().actRet.killNum);
  // Read before the jump, because afterwards `state` reports the next cycle.
  const { totalGold } = state().actRet;
  server.now = nextCycleBegins + DAY;
  pass(30);
  expect(
    mailboxOf(players[0], nextCycleBegins).mails.filter(({ title }) => title === 'The counterattack is over'),
  ).toMatchObject([{ rewards: `3:${GOLD}:${totalGold}` }]);
  expect(state().actRet.killNum, 'the new counterattack begins without kills').toBe(0);
});

it('gives all cities to the NPC legion in the end, and rewards a liberator and his legion once', () => {
  // Stores 0 as the number of resets Boris knows. If his record were first made after the fall, it
  // would start at 1 and show nothing.
  resetAtLogin(server, players[1]);
  server.now = cycleOf(server).citiesFall;
  pass(1);
  const lost = everyCity(server).filter(({ owner }) => owner === NPC_LEGION);
  expect(lost).toHaveLength(everyCity(server).filter(({ id }) => isNormal(id)).length);
  expect(state().cityWarInfo).toMatchObject({ isEnd: 1, resetTimes: 1 });
  expect([0, 1].map(() => resetAtLogin(server, players[1]).showReset)).toEqual([true, false]);

  const city = cityById(server, SMALL)!;
  server.now = Math.ceil(server.now / DAY) * DAY + 13 * HOUR;
  foundLegions();
  const claim = (uid: number) => ask(uid, 'ProtoFaction_FactionGetCityResetAwardReq', { cityId: SMALL });
  expect(typeof claim(ANNA)).toBe('number');
  joinWar(server, city, legionOf(context(ANNA))!, { player: ANNA, group: 0, side: Side.ATTACK, power: 1e12 });
  passUntil(() => city.state === CityState.PROTECTED);
  expect(city.freed).toMatchObject({ player: ANNA, legion: legionOf(context(ANNA))!.uid, name: 'Lord 1' });
  // The claims run in this order. A number means refusal: Boris gets nothing, and Anna is paid
  // only the first time.
  expect([typeof claim(BORIS), claim(ANNA), typeof claim(ANNA)]).toEqual(['number', { cityId: SMALL }, 'number']);
  expect(cityRow(SMALL).rewards_first).toContain(`3:${GOLD}:`);
});

// Day 20 gives the first cycle. Day 90 gives the second: (90 - 24) / 56 rounds down to 1, so it
// starts on day 24 + 56 = 80.
it.each([20, 90])('appears in the calendar on its day, seen from day %i', (day) => {
  server.now = OPENED + day * DAY;
  const { announced, lastRoundEnds } = cycleOf(server);
  server.now = announced;
  const plan = [...table('ACTIVITY_PLAN').values()].find(({ name }) => name === 'The Counterattack')!;
  const { start, end } = runOf({ server, now: server.now }, plan)!;
  expect(start).toBe(announced);
  expect(end).toBeGreaterThan(lastRoundEnds);
});
