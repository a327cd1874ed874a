/*
 * Checks the developers' commands end to end: each test starts a server, logs in an account called
 * `dev` and sends requests by name, then reads the player's data and the pushed messages. One
 * `Context` is shared by the requests of a test, so its list of pushes grows from request to
 * request. Each test closes its server at the end.
 */
import { expect, it } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import type { RequestName } from '../../src/proto/Proto';
import { stageId } from '../../src/worldmap/rules';
import { ItemId } from '../../src/core/testing/ids';
import { REFUSED } from '../../src/proto/errorNumbers';
import { runningActivities } from '../activities/schedule';
import { attributesOf, LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import { isInBattle } from '../battle/battles';
import { countClearedCities } from '../campaign/campaign';
import { endlessTrialOf } from '../modes/endlessTrial';
import { startServer } from '../main';
import { countInBag } from '../player/rewards';
import { answerOf } from '../testing/answerOf';
import { logInAs } from '../testing/logInAs';

// The columns are the flag, the answers of the five commands, and the level, chronicles gained and
// cleared cities afterwards. A command that succeeds here returns nothing, hence `undefined`; a
// refused one must also leave the state of a new player, level 4, untouched.
it.each([
  [false, [REFUSED, REFUSED, REFUSED, REFUSED, REFUSED], [4, 0, 0]],
  [true, [undefined, undefined, undefined, undefined, undefined], [30, 7, 2]],
])('obeys developers only when it was started for them: %s', async (forDevelopers, answers, state) => {
  const server = await startServer({ forDevelopers });
  const player = logInAs(server, 'dev');
  const context = new Context(server, player);
  const ask = (name: string, request: object) => answerOf(name as RequestName, request, context);
  // The bag may already hold some, so only the difference is compared.
  const before = countInBag(player, ItemId.WAR_CHRONICLE);
  expect([
    ask('ProtoPlayer_PlayerGmChargeLvReq', { lv: 30 }),
    ask('ProtoItem_ItemGmAddItemReq', { itemId: ItemId.WAR_CHRONICLE, num: 7 }),
    ask('ProtoCampaign_CampaignOpenCityTestReq', { cityId: 3, index: 0 }),
    ask('ProtoManor_ManorSetBuildLvReq', { manorId: 1, level: 2 }),
    ask('ProtoCampaign_CampaignInstBattleReq', { instAtkId: 8185, instDefId: 8186 }),
  ]).toEqual(answers);
  expect([
    attributesOf(player)[LEVEL],
    countInBag(player, ItemId.WAR_CHRONICLE) - before,
    countClearedCities(player),
  ]).toEqual(state);
  // The battle does not come in the answer: it is pushed before it, so the pushes are counted.
  const battles = () =>
    context.pushesBeforeReply.filter(({ name }) => name === 'ProtoCampaign_CampaignBatValidReq').length;
  expect(battles()).toBe(forDevelopers ? 1 : 0);
  ask('ProtoCampaign_CampaignInstBattleReq', { instAtkId: 1, instDefId: 2 });
  // The count goes on from the first request. This second battle is given on both kinds of server,
  // so it makes 2 with the developers' battle and 1 without.
  expect(battles(), 'with the one that newcomers watch').toBe(forDevelopers ? 2 : 1);
  await server.close();
});

it('copies an account with all its data, and sets the progress of the copy', async () => {
  const server = await startServer({ forDevelopers: true });
  const player = logInAs(server, 'dev');
  const context = new Context(server, player);
  const ask = (name: string, request: object) => answerOf(name as RequestName, request, context);
  // Changes the level before copying, so that the copy can be told from a new account.
  ask('ProtoPlayer_PlayerGmChargeLvReq', { lv: 30 });
  // `906:12` sets stage 12 of the endless trial. Type 127 is refused because no activity plan has
  // it, while 1127 has one.
  expect([
    ask('ProtoPlayer_PlayerGmModifyFbLayerReq', { data: '906:12' }),
    ask('ProtoMission_MissionGMModifyGuideMissionReq', { gp: 3 }),
    ask('ProtoPlayer_PlayerModifyDataReq', { type: 127 }),
    ask('ProtoPlayer_PlayerModifyDataReq', { type: 1127 }),
  ]).toEqual([{}, {}, REFUSED, {}]);
  expect([endlessTrialOf(player).high, runningActivities(context).some(({ define }) => define.type === 1127)]).toEqual([
    12,
    true,
  ]);
  const treasure = 'ProtoFactionKingTreasure_FactionKingTreasure';
  // Requests carry seconds, the answer carries milliseconds: 1,800,000,000 becomes
  // 1,800,000,000,000.
  const time = { treasureOpenTime: 1_800_000_000n, treasureLimitTime: 1_800_003_600n };
  expect([
    ask(`${treasure}OpenFactionKingTreasureTestReq`, {}),
    ask(`${treasure}SetFactionKingTreasureTimeReq`, time),
    ask(`${treasure}GetFactionKingTreasureInfoReq`, {}),
  ]).toMatchObject([{}, {}, { treasureOpenTime: 1_800_000_000_000, treasureLimitTime: 1_800_003_600_000 }]);
  // The returned name works as a login. The copy has its own uid but the level and trial stage set
  // above.
  const { passport } = ask('ProtoPlayer_PlayerCloneReq', {}) as { passport: string };
  const copy = logInAs(server, passport);
  expect([copy.uid !== player.uid, attributesOf(copy)[LEVEL], endlessTrialOf(copy).high]).toEqual([true, 30, 12]);
  await server.close();
});

it('computes a tested battle ten times without beginning it', async () => {
  const server = await startServer({ forDevelopers: true });
  const player = logInAs(server, 'dev');
  const context = new Context(server, player);
  const value = JSON.stringify({ type: BattleType.COMBAT_TYPE_ZX, bfid: stageId(1, 1), params: '' });
  const { signMap } = answerOf('ProtoPlayer_PlayerGetComRwdSignReq', { key: 'testBat10', value }, context);
  // Ten different results show that each run drew its own random numbers.
  expect(new Set(Object.values(signMap)).size).toBe(10);
  expect(isInBattle(player, BattleType.COMBAT_TYPE_ZX)).toBe(false);
  await server.close();
});
