/*
 * Tests what clients get when they open rankings, look at other players or start duels. Each
 * request goes through the registered handlers as the first of three players, whose uids are 1 to
 * 3, so replies are checked in the form that clients receive. Tests set up a case by changing the
 * players' records directly and then ask. The players are new for each test, but all tests share
 * one server, so a test that moves its clock has to set it back.
 */
import { beforeEach, expect, it } from 'vitest';
import { DAY } from '../../src/core/day';
import { LAST_PLACE } from '../../src/pvp/arena/arenaRules';
import { HeroId } from '../../src/core/testing/ids';
import { attributesOf, EXPERIENCE, LEVEL } from '../player/attributes';
import { climberOf } from '../contests/climber';
import { Context } from '../core/Context';
import '../profile/otherPlayers';
import '../profile/otherHeroes';
import { handlerOf } from '../core/handlers';
import { heroById, heroesOf } from '../heroes/heroes';
import { troopUid } from '../troops/troops';
import type { Player } from '../core/Player';
import { passSecond } from '../core/seconds';
import { newPlayer } from '../testing/newPlayer';
import { worldOf } from '../testing/worldOf';
import { battleSkills } from '../heroes/heroSkills';
import { replyTo } from '../testing/answerOf';

let players: Player[];
/**
 * Takes a function, since `players` is still unassigned here and is replaced before each test.
 */
const server = worldOf(() => players);

beforeEach(() => {
  players = [1, 2, 3].map(newPlayer);
});

const ask = (name: Parameters<typeof handlerOf>[0], request: object) =>
  replyTo(name, request, new Context(server, players[0]));

interface Ranking {
  rank: { templateRank: { rank: number; playerUid: number; param: string; ch: number }[]; own?: { rank: number } };
}
const ranking = (rankType: number, count = 100) =>
  (ask('ProtoActivity_ActivityGetRankReq', { rankType, count }) as Ranking).rank;

it('ranks by level, then by experience, then by who reached them first', () => {
  Object.assign(attributesOf(players[1]), { [LEVEL]: 5 });
  Object.assign(attributesOf(players[2]), { [LEVEL]: 5, [EXPERIENCE]: 10 });
  expect(ranking(102).templateRank.map(({ param }) => param)).toEqual([
    'Lord 3:5',
    'Lord 2:5',
    expect.stringMatching(/^Lord 1:/),
  ]);
  // The count shortens only the list. The asking player's own entry is looked up separately, so he
  // still learns that he is third.
  expect(ranking(102, 1)).toMatchObject({ templateRank: [{ playerUid: 3 }], own: { rank: 3 } });
});

it("shows the arena ladder of the player's stage, also to a player without a place", () => {
  // The asking player is in stage 2, whose ladder is the second array: uid 3 holds the first place
  // and uid 2 the second. He is in no ladder himself.
  server.world.slice('arena', () => ({ stages: [[], [3, 2], [], []].map((places) => ({ places })), lords: 0 }));
  climberOf(players[0]).stage = 2;
  expect(ranking(701)).toMatchObject({
    templateRank: [
      { playerUid: 3, rank: 1 },
      { playerUid: 2, rank: 2 },
    ],
    own: { rank: LAST_PLACE + 2, addData: '0,2' },
  });
});

it('shows who has risen or fallen since the day began', () => {
  const arrows = () => ranking(102).templateRank.map(({ playerUid, ch }) => [playerUid, ch]);
  players.forEach((player, i) => Object.assign(attributesOf(player), { [LEVEL]: 9 - i }));
  // Passes a second on day 5 and on day 6, so that places are remembered with the order 1, 2, 3.
  // The loop leaves the clock at day 7.
  for (server.now = 5 * DAY; server.now <= 6 * DAY; server.now += DAY) passSecond(server);
  Object.assign(attributesOf(players[2]), { [LEVEL]: 20 });
  // In the second column, 1 means risen, 2 fallen and 0 unchanged. Player 3 jumps from third to
  // first, which pushes both others down.
  expect(arrows()).toEqual([
    [3, 1],
    [1, 2],
    [2, 2],
  ]);
  // The first second of day 7 remembers the new order, so nobody has moved since.
  passSecond(server);
  expect(arrows().map(([, arrow]) => arrow)).toEqual([0, 0, 0]);
  server.now = 0;
});

it('ranks heroes; legions and players without a cleared city do not appear', () => {
  heroById(players[1], HeroId.ALDRIC)!.star = 4;
  expect([ranking(302).templateRank[0], ranking(203).templateRank, ranking(401)]).toMatchObject([
    { playerUid: 2, param: 'Lord 2:Aldric:4', addData: '1002' },
    [],
    { templateRank: [], own: undefined },
  ]);
});

it('shows other players with their heroes and troops', () => {
  const hero = heroById(players[1], HeroId.ALDRIC)!;
  const partner = Object.values(heroesOf(players[1])).find((other) => other !== hero)!;
  Object.assign(hero, { star: 5, skills: [1, 1, 0, 0], exchanged: ['', `${partner.id}:0`] });
  expect(ask('ProtoPlayer_PlayerOtherPlayerInfoReq', { uid: 2n })).toMatchObject({
    name: 'Lord 2',
    rank: 1,
    fight: 1,
    mostHeros: expect.arrayContaining([expect.objectContaining({ defId: HeroId.ALDRIC, star: 5 })]),
  });
  expect(
    ask('ProtoHero_HeroGetOtherPlayerHeroInfoReq', { otherPlayerUid: 2n, heroUid: BigInt(hero.uid) }),
  ).toMatchObject({
    heroInfo: { defId: HeroId.ALDRIC },
    resonanceSkills: [0, battleSkills(players[1], hero)[2].id, 0, 0],
  });
  expect(
    ask('ProtoBarracks_BarracksGetOtherPlayerSoldierInfoReq', {
      otherPlayerUid: 2n,
      soldierUid: BigInt(troopUid(players[1], hero.troop)),
    }),
  ).toMatchObject({ soldierInfo: { soldierId: hero.troop } });
  expect(() => ask('ProtoPlayer_PlayerOtherPlayerInfoReq', { uid: 99n })).toThrow('refused');
});

it('two players can duel each other, but no player himself', () => {
  const duel = (params: string) =>
    ask('ProtoCampaign_CampaignBatValidReq', { type: 501, instId: 0, params }) as {
      atkInfos: unknown[];
      atkBaseArr: object[];
      defInfos: { heroInfo: { heroUid: string } }[];
    };
  const { atkInfos, atkBaseArr, defInfos } = duel('2');
  expect(atkBaseArr).toMatchObject([{ boomLv: 1, homeLv: 1 }]);
  // Dividing a hero's uid by 10,000 and rounding down gives the uid of his owner: 20,000 to 29,999
  // belong to player 2. So all five defenders are the opponent's.
  expect([atkInfos.length, defInfos.map(({ heroInfo }) => Math.floor(Number(heroInfo.heroUid) / 10_000))]).toEqual([
    5,
    [2, 2, 2, 2, 2],
  ]);
  expect(() => duel('1')).toThrow('refused');
});
