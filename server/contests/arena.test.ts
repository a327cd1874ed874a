/*
 * Tests the arena by starting a server for each test, logging players in, sending the requests
 * that a client would send, and comparing the replies with the stored state. `arenaWith` prepares
 * that server and returns `ask`, which sends one request as the main player. A request for the
 * arena's info stores the offered opponents, and an attack is refused unless its target is among
 * them, so tests ask for the info first or add a uid to `offered` by hand. Ladders, levels and
 * heroes are also changed directly to reach rare situations quickly.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { climbReward, LAST_PLACE, UNRANKED } from '../../src/pvp/arena/arenaRules';
import { climberOf } from './climber';
import { laddersOf, placeOf, leaveLadder, takePlace } from './ladder';
import { bestOfferedPlace } from './ladderOpponents';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { REFUSED } from '../../src/proto/errorNumbers';
import { Context } from '../core/Context';
import { heroesOf } from '../heroes/heroes';
import { runHabits } from '../lords/lords';
import { mailboxOf } from '../social/mailbox';
import { startServer } from '../main';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import { countInBag } from '../player/rewards';
import { passSecond } from '../core/seconds';
import { table } from '../core/tables';
import { answerOf } from '../testing/answerOf';
import { countPower } from '../heroes/heroPower';
import { logInAs } from '../testing/logInAs';

const START = Date.UTC(2030, 0, 1, 12);
const { COMBAT_TYPE_JJC: ATTACK } = BattleType;

// Runs after failed tests too, so a faked date cannot leak into the next test.
afterEach(() => void vi.useRealTimers());

async function arenaWith(computerPlayers: number) {
  // With just `Date` faked, real timers still fire, while the clock stands at `START` until a test
  // moves it.
  vi.useFakeTimers({ toFake: ['Date'], now: START });
  // `START` is in milliseconds, but the server counts in seconds.
  const server = await startServer({ lords: computerPlayers, begins: START / 1000 });
  onTestFinished(() => server.close());
  runHabits(server);
  passSecond(server);
  const player = logInAs(server, 'livia');
  attributesOf(player)[LEVEL] = 20;
  const ask = <N extends RequestName>(name: N, request?: Init<Request<N>>) => {
    // Each request gets its own context, which is returned as well because the result of a battle
    // is not in the reply: it is pushed after it.
    const context = new Context(server, player);
    return { reply: answerOf(name, request, context), context };
  };
  return { server, player, ask };
}

it('a victory over a better player brings his place, gold and spoils, and the battle can be replayed', async () => {
  const { server, player, ask } = await arenaWith(120);
  for (const hero of Object.values(heroesOf(player)))
    Object.assign(hero, { level: 60, star: 8, skills: [20, 20, 20, 20] });
  const { refreshUserList } = ask('ProtoCampaign_CampaignArenaInfoReq').reply as {
    refreshUserList: { playerUid: number; ranking: number }[];
  };
  expect(refreshUserList).toHaveLength(5);
  // Another player has just taken the place of the first offered opponent.
  const { ranking, playerUid } = refreshUserList[0];
  // The defender has to be a real player, because defeats and the chance for revenge are not
  // recorded for computer players.
  const other = logInAs(server, 'bert');
  takePlace(server, 1, other.uid, playerUid);
  // He was not in the offer that the server stored, so without this line the attack would be
  // refused before any battle.
  climberOf(player).offered.push(other.uid);
  const rival = { playerUid: other.uid, ranking };
  const gold = countInBag(player, GOLD);
  const { context } = ask('ProtoCampaign_CampaignBatValidReq', {
    type: ATTACK,
    instId: rival.ranking,
    params: String(rival.playerUid),
  });
  // The last two values are the attacker's places before and after. If the rival held place 40,
  // the text would end with `UNRANKED` and 40.
  expect(context.pushesAfterReply.at(-1)!.body).toMatchObject({ star: 3, params: `0:0:${UNRANKED}:${rival.ranking}` });
  expect(placeOf(server, 1, player.uid)).toBe(rival.ranking);
  expect(climberOf(other)).toMatchObject({ defeats: 1, beatenBy: player.uid });
  expect(countInBag(player, GOLD)).toBeGreaterThan(gold);
  const { warReportList } = ask('ProtoCampaign_CampaignWarReportReq', { battleType: ATTACK }).reply as {
    warReportList: { reportId: number }[];
  };
  // `winValid` is told from the side of the report's owner: a victorious attacker gets true twice,
  // his beaten defender false twice.
  expect(warReportList).toMatchObject([{ winValid: 'true', challengeValid: 'true' }]);
  expect(
    ask('ProtoCampaign_CampaignViewReportReq', { reportId: String(warReportList[0].reportId) }).reply,
  ).toMatchObject({
    type: ATTACK,
  });
  // When the first player leaves the ranking, everyone below gets a new best place.
  leaveLadder(server, 1, laddersOf(server)[0].places[0]);
  // For example, place 40 becomes 39, and this lower number also counts as his best place, though
  // he fought nobody for it.
  const { reply } = ask('ProtoCampaign_CampaignArenaInfoReq');
  expect(reply).toMatchObject({ ranking: ranking - 1, highestHhistory: ranking - 1 });
  // Refused: an attack on a player who was not offered, and a sweep (a victory without a battle) over a player with a
  // better place.
  expect(ask('ProtoCampaign_CampaignBatValidReq', { type: ATTACK, params: String(player.uid) }).reply).toBe(
    Text.HAS_CHANGED,
  );
  expect(ask('ProtoCampaign_CampaignArenaSweepReq', { ranking: 1 }).reply).toBe(Text.HAS_CHANGED);
});

it('a newcomer is offered an opponent with at least a tenth less power, and beats him', async () => {
  const { server, player, ask } = await arenaWith(120);
  attributesOf(player)[LEVEL] = 9;
  for (const hero of Object.values(heroesOf(player))) hero.level = 5;
  const { refreshUserList } = ask('ProtoCampaign_CampaignArenaInfoReq').reply as {
    refreshUserList: { playerUid: number; ranking: number; power: number }[];
  };
  // Without a start value, `reduce` throws on an empty list, so the test also fails if nobody is
  // offered.
  const weakest = refreshUserList.reduce((least, rival) => (rival.power < least.power ? rival : least));
  // With a power of 1100, for example, the weakest opponent must have less than 1000.
  expect(weakest.power).toBeLessThan(countPower(player) / 1.1);
  // `instId` can be left out, because the place shown to the player matters just for opponents who
  // have no place.
  ask('ProtoCampaign_CampaignBatValidReq', { type: ATTACK, params: String(weakest.playerUid) });
  expect(placeOf(server, 1, player.uid)).toBe(weakest.ranking);
});

it('computer players attack a player who is away; he gets reports, a chance for revenge and his daily rewards', async () => {
  const { server, player, ask } = await arenaWith(120);
  // The list starts at index 0 and places at 1, so index 9 is place 10.
  takePlace(server, 1, player.uid, laddersOf(server)[0].places[9]);
  expect(placeOf(server, 1, player.uid)).toBe(10);
  for (let day = 1; day <= 3; day++) {
    // The clock must move before the habits and the second run, or they would still belong to the
    // day before. `DAY` is in seconds, hence the factor.
    vi.setSystemTime(START + day * DAY * 1000);
    runHabits(server);
    passSecond(server);
  }
  const own = climberOf(player);
  expect(own.defeats).toBeGreaterThan(0);
  expect(own.beatenBy).toBeGreaterThan(0);
  // A higher number is a worse place. As 0 means no place, this also proves that he is still on
  // the ladder.
  expect(placeOf(server, 1, player.uid)).toBeGreaterThan(10);
  // The opponent who has beaten the player is offered for revenge only if his place is better and in reach.
  const { places } = laddersOf(server)[0];
  takePlace(server, 1, player.uid, places[places.length - 1]);
  const highest = bestOfferedPlace(placeOf(server, 1, player.uid), places.length);
  const isOffered = (at: number) => {
    // Naming the last victor by hand lets the test try any place. The request then makes a new
    // offer, which replaces the stored one.
    own.beatenBy = places[at - 1];
    const { refreshUserList } = ask('ProtoCampaign_CampaignArenaInfoReq').reply as {
      refreshUserList: { playerUid: number }[];
    };
    return refreshUserList.some(({ playerUid }) => playerUid === own.beatenBy);
  };
  expect([isOffered(highest), isOffered(1)]).toEqual([true, false]);
  // Puts the first player into the offer, so that the attack passes that check and is refused by
  // the later one, which compares the current places.
  own.offered.push(places[0]);
  const attack = { type: ATTACK, params: String(places[0]) };
  expect(
    ask('ProtoCampaign_CampaignBatValidReq', attack).reply,
    'the opponent has moved out of reach since he was offered',
  ).toBe(Text.HAS_CHANGED);
  const below = places[placeOf(server, 1, player.uid)];
  own.offered.push(below);
  const attackBelow = { type: ATTACK, params: String(below) };
  expect(
    ask('ProtoCampaign_CampaignBatValidReq', attackBelow).reply,
    'the opponent has a worse place than the player',
  ).toBe(Text.HAS_CHANGED);
  expect(mailboxOf(player, server.now).mails.filter(({ title }) => title === 'Arena')).toHaveLength(3);
  // No player holds two places.
  const all = laddersOf(server).flatMap(({ places }) => places);
  // A set drops duplicates, so the sizes differ if a uid occurs twice, be it in one stage or in
  // two.
  expect(new Set(all).size).toBe(all.length);
});

it('moving up a stage needs a place and a level; the player begins there without a place', async () => {
  const { server, player, ask } = await arenaWith(120);
  const moveUp = () => ask('ProtoCampaign_CampaignArenaUpgradeRankReq').reply;
  expect(moveUp()).toBe(REFUSED);
  // The best place now suffices, so the next refusal can come from level 19 alone.
  climberOf(player).best = 100;
  attributesOf(player)[LEVEL] = 19;
  expect(moveUp()).toBe(REFUSED);
  attributesOf(player)[LEVEL] = 20;
  takePlace(server, 1, player.uid, laddersOf(server)[0].places[9]);
  // Saves the changes made so far, so that the entry found below comes from moving up and not from
  // `takePlace`.
  server.save();
  const gold = countInBag(player, GOLD);
  expect(moveUp()).toEqual({ rank: 2, ranking: 0 });
  expect([...server.world.possibleChanges], 'the removal of his old place is saved').toContain('arena');
  const bands = [...table('ARENAREWARD').values()];
  // The gold is counted from his current place, 10, up to 1. His best place, 100, decides just
  // whether he may move up.
  expect(countInBag(player, GOLD) - gold, 'the gold that the window shows').toBe(climbReward(bands, 1, 10, 1));
  expect([climberOf(player).best, placeOf(server, 2, player.uid)]).toEqual([0, 0]);
  // The player still gets one daily reward, even if an old world still contains his place in the stage (league) that he
  // has left.
  takePlace(server, 1, player.uid, laddersOf(server)[0].places[0]);
  vi.setSystemTime(START + DAY * 1000);
  passSecond(server);
  expect(placeOf(server, 1, player.uid)).toBe(0);
  expect(mailboxOf(player, server.now).mails.filter(({ title }) => title === 'Arena')).toHaveLength(1);
});

it('on a full ladder computer players make room for beaten players and for players who had lost their place', async () => {
  const { server, player, ask } = await arenaWith(0);
  const [other, lost] = ['bert', 'cleo'].map((passport) => logInAs(server, passport));
  // Called for its effect: the ladders must be set up before the stored slice is read and changed
  // below.
  laddersOf(server);
  const { stages } = server.world.slice('arena', () => ({ stages: [{ places: [] as number[] }] }));
  // One player and `LAST_PLACE - 1` computer players fill the ladder exactly.
  stages[0].places = [other.uid, ...Array.from({ length: LAST_PLACE - 1 }, (_, i) => FIRST_COMPUTER_PLAYER + i)];
  takePlace(server, 1, player.uid, other.uid);
  // The beaten player drops from place 1 to the last one instead of off the ladder, so a computer
  // player had to go.
  expect([player, other].map(({ uid }) => placeOf(server, 1, uid))).toEqual([1, LAST_PLACE]);

  takePlace(server, 1, lost.uid, player.uid);
  // A best place above 0 marks a player who once had a place. With 0 he would count as a newcomer
  // and get nothing back.
  climberOf(player).best = 1;
  stages[0].places = stages[0].places.filter((uid) => uid !== player.uid);
  // Fills the ladder up again. The uids above end at `FIRST_COMPUTER_PLAYER + LAST_PLACE - 2`, so
  // this one is not a duplicate.
  stages[0].places.push(FIRST_COMPUTER_PLAYER + LAST_PLACE);
  expect(ask('ProtoCampaign_CampaignRankingInfoReq').reply).toMatchObject({ arenaRankUser: { ranking: LAST_PLACE } });
});

it('without computer players, the first players fight each other for the places of an empty ladder', async () => {
  const { server, player, ask } = await arenaWith(0);
  const offers = () =>
    (
      ask('ProtoCampaign_CampaignArenaInfoReq').reply as {
        refreshUserList: { playerUid: number; ranking: number }[];
      }
    ).refreshUserList;
  expect(offers()).toEqual([]);
  const friend = logInAs(server, 'bert');
  // Opponents without a place are offered just if the arena is open to them, so the friend gets
  // the same level as the player.
  attributesOf(friend)[LEVEL] = 20;
  for (const hero of Object.values(heroesOf(player))) Object.assign(hero, { level: 60, star: 8 });
  // The heroes were changed directly, so the power, by which opponents without a place are sought,
  // has to be counted again.
  for (const one of [player, friend]) countPower(one);
  expect(offers()).toMatchObject([{ playerUid: friend.uid, ranking: UNRANKED }]);
  const attack = { type: ATTACK, instId: UNRANKED, params: String(friend.uid) };
  // The first victory takes the player from no place to 1, and the second leaves him there. The
  // friend still has no place then, and can be attacked again because `instId` says that he was
  // shown without one.
  for (const before of [UNRANKED, 1])
    expect(ask('ProtoCampaign_CampaignBatValidReq', attack).context.pushesAfterReply.at(-1)!.body).toMatchObject({
      star: 3,
      params: `0:0:${before}:1`,
    });
});
