/*
 * Plays out the life of a post through the same requests that clients send: taking it from guards
 * or a player, earning, collecting, leaving, losing it and rising in rank. `world` gives each test
 * a fresh server with two players and an `ask` function, so no state passes between tests. Time
 * moves only when a test changes `server.now`; work that depends on the clock, such as the end of
 * a term, then needs a call of `passSecond`. Results are read from replies, the officer's record,
 * the seat and the bag. `./seatRequests` is imported only for its effect on loading.
 */
import { expect, it } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { DAY, HOUR } from '../../src/core/day';
import { HeroId, ItemId } from '../../src/core/testing/ids';
import { Text } from '../../src/core/texts';
import { attributesOf, GOLD, LEVEL, VIP_LEVEL } from '../player/attributes';
import { chatMessageOf } from '../social/chat';
import { Context } from '../core/Context';
import { gameDay, nextDay } from '../core/daily';
import { openStages } from '../campaign/campaign';
import { cityById } from './cities';
import { changeOwner } from './cityOwners';
import './seatRequests';
import { heroesOf, newHero } from '../heroes/heroes';
import { type Legion } from '../legion/legions';
import { foundLegion, leaveLegion } from '../legion/membership';
import { mailboxOf } from '../social/mailbox';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { countInBag, multiplyRewards } from '../player/rewards';
import { officeOf, seatAt, seatsOf } from './seats';
import { secondsServedBy } from './seatPay';
import { passSecond } from '../core/seconds';
import { table } from '../core/tables';
import { placeOrder, settleOrder } from '../shop/payments';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { worldOf } from '../testing/worldOf';
import { teamsOf } from '../heroes/teams';

/**
 * The uids show up in expected texts, because a new player is named after his: 7 is "Lord 7".
 */
const ANNA = 7;
const BORIS = 8;
/** Requests about posts. */
const ALL = 0;
const LOOK = 3;
const CHALLENGE = 4;
const REVIVE = 5;
const LEAVE = 8;
const RISE = 10;
const COLLECT = 11;
const BUY = 12;
const SEALS = ItemId.SEAL_OF_OFFICE;
/** Indexes of posts (offices in a city). A watchman defends his post with one team, a gatekeeper with two. */
const WATCHMAN = 2;
const GATEKEEPER = 0;
/** A day at 10:00, in server seconds. */
const MORNING = 1_800_000_000 - (1_800_000_000 % DAY) + 10 * HOUR;

/**
 * Both players start equal, with heroes of level 60 and 5 stars. Tests decide who wins by changing
 * heroes afterwards, with `makeStrong` or by hand.
 */
function world() {
  const players = [ANNA, BORIS].map((uid) => {
    const player = newPlayer(uid);
    Object.assign(attributesOf(player), { [LEVEL]: 60, [GOLD]: 1000, [VIP_LEVEL]: 5 });
    openStages(player, 5, 0);
    const heroes = heroesOf(player);
    // Only heroes that the new player lacks are added, so none exists twice.
    for (const id of [
      HeroId.GAVRO,
      HeroId.WEI_LAN,
      HeroId.BRANNOC,
      HeroId.RAGNHILD,
      HeroId.TSUKIKO,
      HeroId.RASHAD,
      HeroId.FARROKH,
    ])
      if (!Object.values(heroes).some((one) => one.id === id)) newHero(player, heroes, id);
    for (const hero of Object.values(heroes)) Object.assign(hero, { level: 60, star: 5 });
    // Deals the heroes alternately to the two officer teams: indexes 0, 2, 4 go to team 1 and 1,
    // 3, 5 to team 2. A team is a text of hero uids separated by commas, so the first hero must
    // not get a leading comma.
    Object.values(heroes).forEach(({ uid: hero }, i) => {
      const team = BattleType.COMBAT_TYPE_OFFICER_1 + (i % 2);
      teamsOf(player)[team] = teamsOf(player)[team] ? `${teamsOf(player)[team]},${hero}` : String(hero);
    });
    return player;
  });
  const server = worldOf(() => players, { now: MORNING });
  // The meaning of `text` depends on `type`. For a challenge it is "teams|expected holder", with
  // -1 for guards; for a revival it is a list of hero ids.
  const ask = (uid: number, type: number, index = 0, text = '') => {
    const context = new Context(
      server,
      players.find((one) => one.uid === uid)!,
    );
    const reply = answerOf('ProtoCityPos_CityPosCommonReq', { type, cityId: 1, index, teams: text }, context);
    // The result of a battle is not in the reply. It follows as a push with the same name, so
    // `outcome` is undefined if a request causes no such push.
    const outcome = context.pushesAfterReply.find(({ name }) => name === 'ProtoCityPos_CityPosCommonReq')?.body as
      | { batResult: string }
      | undefined;
    return { reply, outcome: outcome?.batResult };
  };
  return { server, anna: players[0], boris: players[1], ask };
}

/** Makes the player win every challenge. */
const makeStrong = (player: Player) => {
  for (const hero of Object.values(heroesOf(player))) Object.assign(hero, { level: 100, star: 10 });
};

it('gives the post to the winner of most fights, and pays him until he leaves', () => {
  const { anna, ask, server } = world();
  makeStrong(anna);
  const { reply, outcome } = ask(ANNA, CHALLENGE, GATEKEEPER, '2,1|-1');
  expect(reply).toMatchObject({ type: CHALLENGE });
  // The outcome has a head and then one part per fight, separated by semicolons. The third field
  // of a fight is 1 if the challenger has won it.
  const [head, ...fights] = outcome!.split(';');
  expect(head.split(',').slice(0, 3)).toEqual([String(ANNA), 'Lord 7', '0']);
  expect(fights.map((fight) => Number(fight.split(',')[2]))).toEqual([1, 1]);
  expect(ask(ANNA, LOOK, GATEKEEPER).reply.unit).toMatchObject({ playerUid: ANNA, fake: 0 });
  // 107 is the id of the post, by which `won` counts below, and the last number is the city.
  expect(chatMessageOf({ server, player: anna, now: server.now }, { text: 'Mine!' }).icon).toMatch(
    /^\d+:\d+:107:101:1$/,
  );
  // A refusal is a bare number where a successful request returns an object.
  expect(ask(ANNA, COLLECT).reply, 'no pay yet').toEqual(expect.any(Number));
  // Only full minutes count: 599 seconds are 9 minutes at 3 seals each, so 27 seals. The other 59
  // seconds must not be lost.
  server.now += 599;
  const before = countInBag(anna, SEALS);
  expect(ask(ANNA, COLLECT).reply.batResult).toContain(`3:${SEALS}:${3 * 9}`);
  expect(countInBag(anna, SEALS) - before).toBe(27);
  // The 59 seconds left over and these 121 make 180, which is 3 more minutes and the 9 seals
  // collected at the end.
  server.now += 121;
  expect(ask(ANNA, LEAVE).reply).toMatchObject({ cityId: 1, index: GATEKEEPER });
  expect(officeOf(anna)).toMatchObject({ seat: '', won: { 107: 1 } });
  expect(secondsServedBy(server, anna)).toBe(720);
  // Pay that was earned after the last collection can still be collected.
  expect(ask(ANNA, COLLECT).reply.batResult).toContain(`3:${SEALS}:9`);
});

it.each([
  [
    'if the post has another holder than expected',
    (w: ReturnType<typeof world>) => w.ask(ANNA, CHALLENGE, WATCHMAN, `1|${BORIS}`),
    3112,
  ],
  ['with too few teams', (w) => w.ask(ANNA, CHALLENGE, GATEKEEPER, '1|-1'), expect.any(Number)],
  ['with one team twice', (w) => w.ask(ANNA, CHALLENGE, GATEKEEPER, '1,1|-1'), expect.any(Number)],
  [
    'with a fallen hero',
    (w) => {
      // `fallen` has hero ids, not uids. With all heroes in it, the case doesn't depend on who is
      // in team 1.
      officeOf(w.anna).fallen = Object.values(heroesOf(w.anna)).map(({ id }) => id);
      return w.ask(ANNA, CHALLENGE, WATCHMAN, '1|-1');
    },
    Text.TOO_MANY_FALLEN,
  ],
  [
    'at night',
    (w) => {
      // From 10:00, this leads to 4:30 on the next day.
      w.server.now += 18.5 * HOUR;
      return w.ask(ANNA, CHALLENGE, WATCHMAN, '1|-1');
    },
    Text.POSTS_REST,
  ],
  [
    'before his teams have recovered',
    (w) => {
      officeOf(w.anna).restsUntil = w.server.now + 301;
      return w.ask(ANNA, CHALLENGE, WATCHMAN, '1|-1');
    },
    Text.TEAMS_MUST_REST,
  ],
] satisfies [string, (w: ReturnType<typeof world>) => { reply: unknown }, unknown][])(
  'refuses a challenge %s',
  (_what, ask, refusal) => {
    const { reply } = ask(world());
    expect(reply).toEqual(refusal);
  },
);

it('takes the post from a player, who keeps his pay and gets a report; revivals restore fallen heroes', () => {
  const { anna, boris, ask, server } = world();
  makeStrong(anna);
  ask(ANNA, CHALLENGE, WATCHMAN, '1|-1');
  server.now += HOUR;
  // Weakens the defenders only after Anna has won the post, so that Boris can beat them.
  for (const hero of Object.values(heroesOf(anna))) Object.assign(hero, { level: 1, star: 1 });
  makeStrong(boris);
  ask(BORIS, CHALLENGE, WATCHMAN, `1|${ANNA}`);
  expect(seatAt(server, `1:${WATCHMAN}`).uid).toBe(BORIS);
  const mail = mailboxOf(anna, server.now).mails.find(({ report }) => report)!;
  expect(mail.text, 'challenger, post, winner').toMatch(/^Lord 8,[^,]+,Lord 8$/);
  const replay = answerOf(
    'ProtoCampaign_CampaignViewReportReq',
    { reportId: `${mail.report}` },
    new Context(server, anna),
  );
  expect(replay, 'the report shows the battle').toHaveProperty('atkInfos');
  // Losing the post moves the pay into `aside` without a request: 60 minutes at 2 seals each.
  expect(officeOf(anna)).toMatchObject({ seat: '', aside: expect.stringContaining(`3:${SEALS}:120`) });
  expect(officeOf(anna).reports).toHaveLength(2);

  server.now += HOUR;
  expect(ask(ANNA, CHALLENGE, WATCHMAN, `2|${BORIS}`).outcome).toContain(',0,');
  // The length of this array is still used after the revival, so the server has to put a new list
  // into the record; emptying this one in place would break the expectations below.
  const { fallen } = officeOf(anna);
  expect(fallen.length).toBeGreaterThan(0);
  const { playerInfo } = ask(ANNA, REVIVE, 0, fallen.join()).reply;
  // Each revived hero uses up one of 10 revivals. With 3 fallen heroes, 7 are left, and the
  // purchase below raises that to 10 for 20 gold.
  expect(playerInfo).toMatchObject({ deadHeros: '', recoverTimes: 10 - fallen.length });
  const gold = countInBag(anna, GOLD);
  ask(ANNA, BUY);
  expect(countInBag(anna, GOLD)).toBe(gold - 20);
  expect(ask(ANNA, ALL).reply.playerInfo).toMatchObject({ recoverTimes: 13 - fallen.length, buyTimes: 1 });
});

it('pays the same for a term whether the server runs or is stopped for days', () => {
  const earned = (...times: number[]) => {
    const { anna, ask, server } = world();
    makeStrong(anna);
    // Fixes the additional pay of city 1 for the current game day, so that both runs start with
    // the same pay.
    Object.assign(seatsOf(server), { day: gameDay(MORNING), favours: { 1: 101 } });
    ask(ANNA, CHALLENGE, WATCHMAN, '1|-1');
    for (const time of times) {
      server.now = time;
      passSecond(server);
    }
    // A term counts as one day at most, even if the clock has jumped ten days ahead.
    expect(officeOf(anna)).toMatchObject({ seat: '', served: DAY });
    return officeOf(anna).aside;
  };
  // The first run stops at the change of the game day and at the end of the term; the second makes
  // a single jump past both.
  const whileRunning = earned(nextDay(MORNING), MORNING + DAY);
  expect(whileRunning).toContain(`3:${SEALS}:`);
  expect(earned(MORNING + 10 * DAY)).toBe(whileRunning);
});

it.each<[string, (server: GameServer, legion: Legion, holder: Player) => void]>([
  ['the city changes hands', (server) => changeOwner(server, cityById(server, 1)!, 0)],
  ['its holder leaves the legion of the city', leaveLegion],
])('credits earned pay at once when %s', (_what, happens) => {
  const { server, anna, ask } = world();
  makeStrong(anna);
  const legion = foundLegion(server, anna, { name: 'Wolves', tag: 'WLV', flag: '' });
  cityById(server, 1)!.owner = legion.uid;
  ask(ANNA, CHALLENGE, WATCHMAN, '1|-1');
  // The old pay is kept here because the event replaces it in the seat.
  const { pay } = seatAt(server, `1:${WATCHMAN}`);
  server.now += 600;
  happens(server, legion, anna);
  // 600 seconds are 10 minutes, credited at the pay from before the event. `paidFrom` then moves
  // to now, so these minutes can't be paid again at the new pay.
  expect(officeOf(anna).aside).toBe(multiplyRewards(pay, 10));
  expect(seatAt(server, `1:${WATCHMAN}`)).toMatchObject({ paidFrom: server.now, pay: expect.not.stringMatching(pay) });
});

it('ends a term, after which the player can reach the next rank', () => {
  const { anna, ask, server } = world();
  makeStrong(anna);
  ask(ANNA, CHALLENGE, WATCHMAN, '1|-1');
  expect(ask(ANNA, RISE).reply, 'too early').toEqual(expect.any(Number));
  server.now += DAY;
  passSecond(server);
  expect(officeOf(anna)).toMatchObject({ seat: '', served: DAY });
  expect(seatAt(server, `1:${WATCHMAN}`).uid).toBe(0);
  ask(ANNA, COLLECT);
  anna.slice('deeds', () => ({}) as Record<string, number>)[3] = 40;
  const attack = () => ask(ANNA, ALL) && heroesOf(anna);
  expect(attack()).toBeTruthy();
  // `index` has the new rank here, not a post.
  expect(ask(ANNA, RISE).reply).toEqual({ type: RISE, index: 102 });
});

it('delivers an ordered pack of a rank once, even after a promotion', () => {
  const { anna, server } = world();
  const context = new Context(server, anna);
  const [{ id, rechargeid }, next] = [...table('CITYOFFICERLEVEL').values()].filter((rank) => rank.id >= 201);
  officeOf(anna).rank = id;
  // Both orders are accepted because neither is settled yet, so the second delivery has to be
  // stopped when it is settled.
  const [first, second] = [1, 2].map(() => placeOrder(context, rechargeid, '').order.id);
  // With the promotion between order and settlement, the pack must follow from the order and not
  // from the player's current rank.
  officeOf(anna).rank = next.id;
  const before = countInBag(anna, SEALS);
  expect([settleOrder(server, first), settleOrder(server, second)]).toEqual([true, false]);
  // One pack has 1500 seals; a second delivery would make it 3000.
  expect(countInBag(anna, SEALS) - before).toBe(1500);
  expect(() => placeOrder(context, rechargeid, '')).toThrow(`refused with ${Text.BOUGHT}`);
});
