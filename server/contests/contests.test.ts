/*
 * Runs the temple contest and the matches of three teams against a fully started server under a
 * faked clock. `world` sets up that server, computer players and one player with a full roster.
 * Each test then sends client requests through `ask` and jumps ahead with `moveTo`, which also
 * runs whatever has come due. State builds up within a test, so its steps depend on their order,
 * while each test starts a server of its own.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { attributesOf, GOLD, LEVEL, POWER, VIP_LEVEL } from '../player/attributes';
import { Text } from '../../src/core/texts';
import { REFUSED } from '../../src/proto/errorNumbers';
import { Context } from '../core/Context';
import { framesOf, READY } from '../player/frames';
import { heroesOf, newHero } from '../heroes/heroes';
import { teamsOf } from '../heroes/teams';
import { runHabits } from '../lords/lords';
import { computerPlayersOf } from '../lords/computerPlayers';
import { mailboxOf } from '../social/mailbox';
import { startServer } from '../main';
import type { Player } from '../core/Player';
import { owedTo } from '../core/records';
import { seasonNumber } from '../core/weekly';
import { passSecond } from '../core/seconds';
import { row, table } from '../core/tables';
import { type Ask, answerOf } from '../testing/answerOf';
import { logInAs } from '../testing/logInAs';

/** A Monday morning, the day of the first temple. */
const MONDAY = Date.UTC(2030, 0, 7, 9);
const { COMBAT_TYPE_PANTHEON } = BattleType;

// `world` replaces `Date`, and without this a later test would start with the faked time.
afterEach(() => void vi.useRealTimers());

async function world(computerPlayers = 250) {
  // Only `Date` is faked. Real timers keep running, so awaiting the start of the server cannot
  // hang on a stopped timer.
  vi.useFakeTimers({ toFake: ['Date'], now: MONDAY });
  const server = await startServer({ lords: computerPlayers, begins: MONDAY / 1000 });
  onTestFinished(() => server.close());
  runHabits(server);
  passSecond(server);
  const player = logInAs(server, 'livia');
  attributesOf(player)[LEVEL] = 30;
  const own = heroesOf(player);
  const ownIds = new Set(Object.values(own).map(({ id }) => id));
  // Three teams of five need 15 different heroes, so the roster is filled up to 16. The size is
  // counted anew on each pass because `newHero` adds to `own`.
  for (const { id, isShow } of table('HERO').values())
    if (isShow && !ownIds.has(id) && Object.keys(own).length < 16) newHero(player, own, id);
  for (const hero of Object.values(own))
    Object.assign(hero, { level: 60, star: 8, rank: 12, skills: [20, 20, 20, 20] });
  /** Moves the clock and runs everything that is due by then. */
  const moveTo = (time: number) => {
    // The clock must move first, so that both calls see the new time. Each runs once per jump,
    // however long it is, so everything due in between has to be caught up in that one pass.
    vi.setSystemTime(time);
    runHabits(server);
    passSecond(server);
  };
  const ask: Ask = (name, request) => answerOf(name, request, new Context(server, player));
  const uids = Object.keys(own);
  /** Makes all computer players so weak that they lose. */
  const weaken = () => {
    // Changes the heroes only. The stored POWER attribute is not written here, and that is what
    // `weakerThan` compares.
    for (const computerPlayer of computerPlayersOf(server))
      for (const hero of Object.values(heroesOf(computerPlayer)))
        Object.assign(hero, { level: 1, star: 1, rank: 1, troop: 0 });
  };
  return { server, player, ask, moveTo, weaken, uids };
}

const hours = (count: number) => count * 3_600_000;
/**
 * Takes at most five uids and adds -1 for an empty sixth place: a list a to g gives
 * "a,b,c,d,e,-1".
 */
const team = (uids: string[]) => [...uids.slice(0, 5), -1].join(',');

it('a temple has battles until the evening, then rewards and worship, and is reset in the next season', async () => {
  const { server, player, ask, moveTo, weaken, uids } = await world();
  moveTo(MONDAY + hours(8));
  expect(ask('ProtoTemple_TempleGetTempleSeasonInfoReq')).toMatchObject({ templeId: 1 });
  // A refused request answers with a plain number instead of an object. Here the player has not
  // saved a team yet.
  expect(ask('ProtoTemple_TempleMatchBattleTeamReq')).toBeTypeOf('number');
  ask('ProtoTemple_TempleEmbattleReq', { heroUidStr: `${uids[0]},-1,-1,-1,-1,-1` });
  const found = ask('ProtoTemple_TempleMatchBattleTeamReq');
  const rival = server.playerByUid(found.playerUid)!;
  // There are 250 computer players, so a count above 200 means that fewer than 50, the rival
  // included, are as strong as he is or stronger.
  const weakerThan = (other: Player) =>
    computerPlayersOf(server).filter(
      (computerPlayer) => attributesOf(computerPlayer)[POWER] < attributesOf(other)[POWER],
    ).length;
  expect(weakerThan(rival), 'a weak saved team does not bring a weak opponent').toBeGreaterThan(200);
  ask('ProtoTemple_TempleEmbattleReq', { heroUidStr: team(uids) });
  // Changes the rival's team after he was found. The battle must still use the team that the
  // player was shown, which the report further down confirms.
  teamsOf(rival)[COMBAT_TYPE_PANTHEON] = Object.keys(heroesOf(rival)).slice(0, 1).join();
  // Requesting an opponent again does not bring an easier one.
  expect(ask('ProtoTemple_TempleMatchBattleTeamReq')).toMatchObject({ playerUid: found.playerUid });
  weaken();
  const { winValid, addScore } = ask('ProtoTemple_TempleBattleReq');
  expect([winValid, addScore > 0]).toEqual([1, true]);
  // The battle has used up the opponent, so a second one needs a new search first.
  expect(ask('ProtoTemple_TempleBattleReq')).toBe(Text.IS_OVER);
  // The loop below changes the hero objects in place, so a deep copy is needed to restore them
  // afterwards.
  const equipped = structuredClone(heroesOf(player));
  for (const hero of Object.values(heroesOf(player))) Object.assign(hero, { level: 1, star: 1, rank: 1 });
  const next = ask('ProtoTemple_TempleMatchBattleTeamReq');
  expect(
    weakerThan(server.playerByUid(next.playerUid)!),
    'taking off equipment does not bring a weak opponent',
  ).toBeGreaterThan(200);
  Object.assign(heroesOf(player), equipped);
  const { warReportList } = ask('ProtoCampaign_CampaignWarReportReq', {
    battleType: COMBAT_TYPE_PANTHEON,
    templeId: 1,
  });
  // An array in `toMatchObject` must also match in length, so this proves that there is exactly
  // one report.
  expect(warReportList).toMatchObject([{ winValid: 'true' }]);
  const { defInfos } = ask('ProtoCampaign_CampaignViewReportReq', {
    reportId: String(warReportList[0].reportId),
  });
  expect(
    defInfos.map(({ heroInfo }) => heroInfo.defId),
    "the opponent's team as the player has seen it",
  ).toEqual(found.info.map(({ heroId }) => heroId));
  // It is 17:00 and the temple still has battles. Worship is accepted only after it has closed,
  // and then once.
  expect(ask('ProtoTemple_TempleWorshipReq', { templeId: 1 })).toBe(REFUSED);

  // The slice must exist by now. Throwing in its initializer makes the test fail instead of
  // silently working on an empty state.
  const { temples } = server.world.slice<{ temples: { scores: Record<string, number> }[] }>('pantheon', () => {
    throw new Error('no temples');
  });
  // Puts the player in first place, so that he is the winner when the temple closes.
  temples[0].scores[player.uid] = 9999;
  const push = vi.fn();
  // Replaces the list of connections with a single fake one, so that the messages sent during the
  // next `moveTo` can be checked.
  vi.spyOn(server, 'everyone', 'get').mockReturnValue([{ player, push }] as never);
  moveTo(MONDAY + hours(14));
  // The winner gets a portrait frame, which he can activate at once. His permanent frame stays.
  expect(framesOf(player, server.now).held).toMatchObject({ 1: { endTime: 0 }, 6: { state: READY } });
  expect(push).toHaveBeenCalledWith('ProtoPlayer_PlayerTitleInfoReq', expect.anything());
  expect(ask('ProtoTemple_TempleMatchBattleTeamReq')).toBeTypeOf('number');
  expect(mailboxOf(player, server.now).mails.at(-1)).toMatchObject({ title: 'Temple of Dawn' });
  expect(ask('ProtoTemple_TempleWorshipReq', { templeId: 1 })).toMatchObject({ rewardStr: expect.any(String) });
  expect(ask('ProtoTemple_TempleWorshipReq', { templeId: 1 })).toBe(REFUSED);

  // The next temple admits only some heroes.
  moveTo(MONDAY + DAY * 1000);
  expect(ask('ProtoTemple_TempleEmbattleReq', { heroUidStr: team(uids) })).toBe(Text.AGAINST_RULES);
  const enters = (uid: string) =>
    (ask('ProtoTemple_TempleEmbattleReq', { heroUidStr: `${uid},-1,-1,-1,-1,-1` }) as unknown) !== Text.AGAINST_RULES;
  // `some` stops at the first hero who is admitted, which leaves him as the saved team for the
  // search below.
  expect(uids.some(enters)).toBe(true);
  moveTo(MONDAY + DAY * 1000 + hours(3));
  const { info } = ask('ProtoTemple_TempleMatchBattleTeamReq');
  const realms = info.map(({ heroId }) => row('HERO', heroId)?.country);
  expect(new Set(realms), "the temple's rule also holds for the opponent").toEqual(new Set([1]));
  // This general request stores a team without the temple's own check, so the battle has to check
  // the rule again.
  ask('ProtoCampaign_CampaignBatsetupReq', { type: COMBAT_TYPE_PANTHEON, heroStr: team(uids) });
  expect(ask('ProtoTemple_TempleBattleReq'), 'a team that was changed after the opponent was found').toBe(
    Text.AGAINST_RULES,
  );
  moveTo(MONDAY + 7 * DAY * 1000);
  const { infos } = ask('ProtoTemple_TempleGetTempleRankInfoReq');
  expect(infos.some(({ playerUid }) => playerUid === player.uid)).toBe(false);
});

it('unused bought attempts are refunded when a temple closes, even if the server is stopped until the next day', async () => {
  const { player, ask, moveTo } = await world();
  moveTo(MONDAY + hours(8));
  Object.assign(attributesOf(player), { [GOLD]: 1000, [VIP_LEVEL]: 10 });
  ask('ProtoCampaign_CampaignTogetherBuyPurchaseReq', { id: COMBAT_TYPE_PANTHEON, num: 2 });
  const paid = 1000 - attributesOf(player)[GOLD];
  expect(paid).toBeGreaterThan(0);
  // Jumps from 17:00 straight to 09:00 on the next day. Nothing runs at closing time, just as if
  // the server had been stopped.
  moveTo(MONDAY + DAY * 1000);
  expect(Object.values(owedTo({ player }))).toEqual([[`3:${GOLD}:${paid}`]]);
});

it('a match of three teams brings points, missions and the rewards of the season', async () => {
  const { server, player, ask, moveTo, weaken, uids } = await world();
  moveTo(MONDAY + hours(12));
  const heroStr = [0, 5, 10].map((from) => team(uids.slice(from))).join(':');
  // Puts the seventh hero in the first place too. He already stands in the second team, and no
  // hero may fight in two.
  expect(ask('ProtoClash_ClashEmbattleReq', { heroStr: heroStr.replace(uids[0], uids[6]) })).toBeTypeOf('number');
  // The extra -1 in front gives the first team seven places instead of six.
  const longer = heroStr.replace(team(uids), `-1,${team(uids)}`);
  expect(ask('ProtoClash_ClashEmbattleReq', { heroStr: longer }), 'a place that does not exist').toBeTypeOf('number');
  ask('ProtoClash_ClashEmbattleReq', { heroStr });
  weaken();
  const match = ask('ProtoClash_ClashMatchPlayerReq');
  expect(match).toMatchObject({ showAnimation: true, infos: [{}, {}, {}] });
  const rival = server.playerByUid(match.playerUid)!;
  const others = Object.keys(heroesOf(rival)).reverse();
  // Reverses the rival's heroes after the match was found. The battle must use the teams kept in
  // `theirs`, so the reports below still have to equal `match.infos`.
  rival.slice('godOfWar', () => ({ teams: '' })).teams = [0, 5, 10].map((from) => team(others.slice(from))).join(':');
  const swapped = heroStr.split(':').reverse().join(':');
  const { winValid, addScore } = ask('ProtoClash_ClashBattleReq', {
    heroStr: swapped,
  });
  expect([winValid, addScore > 0]).toEqual([[1, 1, 1], true]);
  // The order in which the player sent his teams was for this match only. His saved order is unchanged.
  expect(ask('ProtoClash_ClashGetBaseInfoReq')).toMatchObject({
    embattle: heroStr,
    challengeTimes: 1,
    winTimes: 1,
    score: 1000 + addScore,
  });
  expect(ask('ProtoClash_ClashGetRewardReq', { id: 1 })).toMatchObject({ map: { 1: '1' } });
  // Mission 1 is already in the list of claimed ones. Mission 2 was never claimed, so it is
  // refused for another reason than that.
  for (const id of [1, 2]) expect(ask('ProtoClash_ClashGetRewardReq', { id }), `mission ${id}`).toBe(REFUSED);
  expect(ask('ProtoClash_ClashGetClashReportInfoReq')).toMatchObject({
    reportList: [
      {
        integral: addScore,
        reports: match.infos.map(({ info }) => ({ defHeroInfo: info.map(({ heroId }) => ({ heroId })) })),
      },
    ],
  });

  // Computer players attack the player while he is away. His next base info shows the change of his score.
  moveTo(MONDAY + 2 * DAY * 1000);
  const { reportList } = ask('ProtoClash_ClashGetClashReportInfoReq');
  expect(reportList.at(-1)).toMatchObject({ isAtk: 0 });
  // Every change of the score has a report, so the start score of 1000 plus all of them must give
  // the current score.
  const score = reportList.reduce((sum, { integral }) => sum + integral, 1000);
  // `integralChange` carries the score that the player saw last, which his battle stored as
  // `shownScore`, and not the difference.
  expect(ask('ProtoClash_ClashGetBaseInfoReq')).toMatchObject({ score, integralChange: 1000 + addScore });

  const season = seasonNumber(server);
  // The season ends four hours before the time of day at which the test began, so at 05:00 on the
  // next Monday. The two jumps stop a minute before and a minute after it.
  const seasonEnds = MONDAY + 7 * DAY * 1000 - hours(4);
  moveTo(seasonEnds - 60_000);
  moveTo(seasonEnds + 60_000);
  expect(ask('ProtoClash_ClashGetBaseInfoReq')).toMatchObject({ season: season + 1, score: 1000, challengeTimes: 0 });
  // The end of the season clears the scores but keeps computer players as `fighters`, so an
  // opponent with the start score can be found at once.
  expect(ask('ProtoClash_ClashMatchPlayerReq'), 'before any player has fought').toMatchObject({ score: 1000 });
  expect(mailboxOf(player, server.now).mails.map(({ title }) => title)).toContain('God of War');
});

it('without computer players, two friends are matched with each other', async () => {
  const { server, player, ask, uids } = await world(0);
  ask('ProtoTemple_TempleEmbattleReq', { heroUidStr: team(uids) });
  const heroStr = [0, 5, 10].map((from) => team(uids.slice(from))).join(':');
  ask('ProtoClash_ClashEmbattleReq', { heroStr });
  const found = () =>
    (['ProtoTemple_TempleMatchBattleTeamReq', 'ProtoClash_ClashMatchPlayerReq'] as const).map(
      (name) => ask(name).playerUid,
    );
  // With nobody to find, the answer is a number, and its `playerUid` is undefined.
  expect(found(), 'no other player exists yet').toEqual([undefined, undefined]);
  const friend = logInAs(server, 'bert');
  attributesOf(friend)[LEVEL] = 30;
  Object.assign(heroesOf(friend), structuredClone(heroesOf(player)));
  // The friend has the same heroes but has never saved a team, so both contests must be able to
  // set one up for him.
  expect(found()).toEqual([friend.uid, friend.uid]);
  for (const hero of Object.values(heroesOf(friend))) Object.assign(hero, { level: 1, star: 1, rank: 1 });
  // Each battle uses up the opponent, so every round searches again and must get the same friend.
  const gains = [1, 2, 3].map(() => {
    found();
    return ask('ProtoTemple_TempleBattleReq').addScore;
  });
  expect(Math.min(...gains), 'every victory over the only opponent brings points').toBeGreaterThan(0);
  attributesOf(player)[LEVEL] = 4;
  // The level is checked before the mission, hence NOT_OPEN and not the general refusal.
  expect(ask('ProtoClash_ClashGetRewardReq', { id: 1 })).toBe(Text.NOT_OPEN);
});
