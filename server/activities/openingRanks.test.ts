/*
 * Runs a real server in memory and moves its clock by raising `clockOffset`, then lets
 * `passSecond` do the work that has become due. Plans are started through `startedByHand`, so the
 * runs do not depend on the calendar. Payments are checked from outside, by the mails that players
 * receive and by the places that `resultFor` reports.
 */
import { expect, it, onTestFinished } from 'vitest';
import { DAY } from '../../src/core/day';
import { PlanId } from '../../src/core/testing/ids';
import { startedByHand } from '../core/byHand';
import { attributesOf, LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import { countDeed, Deed } from '../tasks/deeds';
import { foundLegion } from '../legion/membership';
import { LEVEL_RANKING } from '../core/Standings';
import { FIRST_UID } from '../core/uids';
import { mailboxOf } from '../social/mailbox';
import { stillPlays, visitsOf } from '../player/visits';
import { startServer } from '../main';
import { runningActivities } from './schedule';
import { resultFor } from './activityMessages';
import { gameDay } from '../core/daily';
import { sendAtLogin } from '../core/handlers';
import { passSecond } from '../core/seconds';
import { logInAs } from '../testing/logInAs';

it('pays each ranking of a new server when it settles, and legions when their contest ends', async () => {
  const server = await startServer({ lords: 0 });
  onTestFinished(() => server.close());
  const player = logInAs(server, 'Anna');
  attributesOf(player)[LEVEL] = 30;
  const context = () => new Context(server, player);
  const mails = () => JSON.stringify(mailboxOf(player, server.now));
  // `nextSpan` prefers these times to the plan's own schedule, so both runs begin at the present
  // moment.
  Object.assign(startedByHand(server), {
    [PlanId.OPENING_RANKINGS]: server.now,
    [PlanId.BATTLEFIELD_RANKING]: server.now,
  });
  // No time has passed since the start, so the ranking by level has not settled and must not pay
  // yet.
  passSecond(server);
  expect(mails()).not.toContain('Highest level');
  foundLegion(server, player, { name: 'Wolves', tag: 'WLV', flag: '' });
  countDeed(context(), Deed.BATTLE_WON, 3);
  server.clockOffset += 2 * DAY;
  // The prizes are already paid, so a player who reaches a higher level now does not change the places.
  const newcomer = logInAs(server, 'Bert');
  attributesOf(newcomer)[LEVEL] = 60;
  server.standings.updatePlayer(newcomer);
  passSecond(server);
  passSecond(server);
  // One occurrence splits the text into two parts. The second `passSecond` above would add another
  // mail if `markAsPaid` did not stop it.
  expect(mails().split('Highest level')).toHaveLength(2);
  expect(mails()).not.toContain('Most cities');
  const run = runningActivities({ server, now: server.now }).find(({ plan }) => plan.id === PlanId.OPENING_RANKINGS)!;
  // Anna keeps rank 1 with level 30 against Bert's 60, because the result comes from the saved
  // final places.
  expect(resultFor(context(), run).templateRankMap).toMatchObject({
    [LEVEL_RANKING]: { own: { rank: 1 }, templateRank: [{ playerUid: player.uid }] },
  });
  // Now 12 days after the start.
  server.clockOffset += 10 * DAY;
  passSecond(server);
  expect(mails()).toContain('Greatest power');
  expect(mails().split('Battlefield Score')).toHaveLength(2);
});

it('the ranking of city wars is reset for each event, and players who left the game get no prize', async () => {
  const server = await startServer({ lords: 0 });
  onTestFinished(() => server.close());
  const pass = (days: number) => {
    server.clockOffset += days * DAY;
    for (let second = 0; second < 3; second++) passSecond(server);
  };
  const [gone, here] = [1, 2].map((i) => server.addComputerPlayer(FIRST_UID + i));
  for (const [player, kills] of [
    [gone, 500],
    [here, 300],
  ] as const) {
    // Each round starts the event anew, 40 days after the previous one. In the second round, the
    // 500 kills of the first must not count against the 300.
    startedByHand(server)[PlanId.CITY_WAR_RANKING] = server.now;
    pass(0);
    // Stands in for a login. Only the player of this round is marked, so `gone` has been away for
    // 40 days when the second event pays.
    visitsOf(player).lastDay = gameDay(server.now);
    countDeed(new Context(server, player), Deed.KILLED_IN_WARS, kills);
    pass(4);
    pass(36);
  }
  const prizes = [gone, here].map(
    (player) => mailboxOf(player, server.now).mails.filter(({ title }) => title === 'Heroes of the City Wars').length,
  );
  expect(prizes).toEqual([1, 1]);
  // Troops that a player has left in a city can still kill soldiers. Only a login shows that he still plays.
  for (const player of [gone, here]) countDeed(new Context(server, player), Deed.KILLED_IN_WARS, 1);
  // Both players were last seen 40 days ago, so this login alone makes the difference between
  // them.
  sendAtLogin(new Context(server, here));
  expect([gone, here].map(({ uid }) => stillPlays(server, uid))).toEqual([false, true]);
});
