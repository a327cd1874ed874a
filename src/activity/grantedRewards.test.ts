/*
 * Checks how a reward is worked out when the server names only the row that was claimed. Each case
 * starts an activity on small made-up tables, may first send a request, and then compares the
 * result of `grantedReward` with the expected text. The order matters: the request has to go out
 * before the lookup, because its reward and count can take the place of the table's. Ids are
 * repeated across the tables on purpose, so that a lookup in the wrong one gives a different
 * reward.
 */
import { sendGetReward, sendExchangeReq } from './claims';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { connection } from '../core/testing/sentRequests';
import { ItemId } from '../core/testing/ids';
import { ActivityLogic } from './ActivityLogic';
import type { ActivityInfo } from './ActivityInfo';
import { grantedReward } from './grantedRewards';
import { activities } from './heldActivities';
import { runActivity } from './testing/runActivity';

/**
 * Type for the activities here that are told apart by their panel or template and not by their
 * type.
 */
const PLAIN = 900;
const FEEDBACK = 1;
const CALL = 2;
const FESTIVAL = 3;
const ORDER = 4;
const COIN = '20115';

beforeAll(() => {
  const { HERORECUIT } = ActivityDefineType;
  // Plan and define share one id, so the same constant serves as the plan that a case runs.
  const defines = [
    [FEEDBACK, PLAIN, ACTIVITY_TAB.ACTIVITY_RECHARGE_FEEDBACK, 'Packs', ''],
    [CALL, HERORECUIT, 1460, '', ''],
    [FESTIVAL, PLAIN, 0, 'Stalls', COIN],
    [ORDER, PLAIN, 0, 'Levels,Missions,Goods', ''],
  ];
  // No case expects `3:9:9`. It stands in rows whose id also occurs in the right table, and so
  // exposes a wrong lookup.
  TemplateReader.useTables({
    ActivityPlan: { key: ['id', 'define'], data: defines.map(([id]) => [id, id]) },
    ActivityDefine: { key: ['id', 'type', 'panelid', 'template', 'itemid'], data: defines },
    Packs: {
      key: ['id', 'c_tab', 'open', 'close', 'rewards1', 'rewards2', 'rewards3', 'rewards4'],
      data: [
        [1, 0, 0, -1, '3:1:1', '3:1:2', '3:1:3', '3:1:4'],
        [2, 1, 0, -1, '3:2:1', '3:2:2', '3:2:3', '3:2:4'],
      ],
    },
    Stalls: { key: ['id', 'rewards'], data: [[1, '3:{s1}:15'], [2, '3:{s1}:140|7,8'], [4001, '3:5:1']] }, // prettier-ignore
    Levels: { key: ['id', 'freerewards'], data: [[1, '3:9:9']] },
    Missions: { key: ['id', 'rewards'], data: [[1, '3:4:1']] },
    Goods: { key: ['id', 'item'], data: [[1, '3:9:9'], [13001, '3:4:2']] }, // prettier-ignore
    HeroRecruit: { key: ['id', 'rewards'], data: [[101, '3:{s1}:10']] },
    HeroRecruitShop: { key: ['id', 'rewards'], data: [[1, '3:{s1}:1,3:{s2}:1']] },
    FBHeroRecruit: { key: ['id', 'rewards'], data: [[1, '3:9:9']] },
    StarCard: { key: ['id', 'hero'], data: [[4001, '3:{s1}:5']] },
    Hero: { key: ['id', 'needSoul', 'army2'], data: [[1016, 70016, 101]] },
    Army: { key: ['id', 'needSoul'], data: [[101, 141101]] },
  });
  // A fixed server time keeps the cases independent of the moment at which they run.
  vi.spyOn(CharData, 'getCurServerTime').mockImplementation(() => 1000);
  // Code that reaches these objects through `ManageBasis` finds them here, with the test
  // connection in place of a real socket.
  Object.assign(ManageBasis, { CharData, ActivityLogic: ActivityLogic.inst, GameSocket: connection });
});

// Several cases run the same plan, so an activity left over from one could affect the next.
beforeEach(() => activities.clear());

/**
 * The choice is stored under row 2, so it only has an effect in cases that claim this row.
 */
const chosenReward = (text: string) => ({ tempRewards: new Map([[2, text]]) });
/**
 * Returns a function because the activity, whose id the request needs, is only created when the
 * case runs.
 */
const buy =
  (...asked: [award: number, reward: string, paid?: string, count?: number]) =>
  ({ activityId }: ActivityInfo) =>
    sendGetReward(activityId, ...asked);
/**
 * The ids start at 11 so that they differ from the places: row 6 must find the sixth pack, id 16.
 */
const packs = [11, 12, 13, 14, 15, 16].map((id) => ({ id, rewards: `3:3:${id}` }));

// Columns: name, plan, claimed row, expected reward, extra fields of the activity, and a request
// sent beforehand. A row in `Packs` holds four rewards, so pack 6 is the second reward of the
// second row. Requested awards can contain more than the row: 1005 and 13 both belong to row 1,
// and five trades of `3:5:2` give `3:5:10`. An award of 2005 belongs to another row, so there the
// table's 15 coins count.
it.each<[string, number, number, string, object?, ((activity: ActivityInfo) => void)?]>([
  ['a chosen pack', FEEDBACK, 3, '3:1:3'],
  ['a chosen pack of the second kind', FEEDBACK, 6, '3:2:2'],
  ["an operator's pack, by its place", FEEDBACK, 6, '3:3:16', { isGM: true, aryGMReward: packs }],
  ['coins of a festival', FESTIVAL, 1, `3:${COIN}:15`],
  ['the item that the operators feature', FESTIVAL, 1, `3:${ItemId.SOUL_OF_BRANNOC}:15`, { aryGMReplace: ['70008'] }],
  ['a pack with what was chosen from its boxes', FESTIVAL, 2, `3:${COIN}:140,3:7:1,3:8:1`, chosenReward('3:7:1,3:8:1')],
  [
    'the same, if the server sends the whole reward',
    FESTIVAL,
    2,
    '3:6:1,3:7:1,3:8:1',
    chosenReward('3:6:1,3:7:1,3:8:1'),
  ],
  ['a row with the same id as a star card', FESTIVAL, 4001, '3:5:1'],
  ['a mission with the same id as a level', ORDER, 1, '3:4:1'],
  ["a day's offer", ORDER, 13001, '3:4:2'],
  ['a step of the hero recruitment', CALL, 101, `3:${ItemId.SOUL_OF_MASATO}:10`, { aryGMReplace: ['1016'] }],
  ['an offer in the shop of the hero recruitment', CALL, 1, '3:70016:1,3:141016:1', { aryGMReplace: ['1016'] }],
  ['a star card', CALL, 4001, `3:${ItemId.SOUL_OF_MASATO}:5`, { aryGMReplace: ['1016'] }],
  ['five trades at once', FESTIVAL, 1, '3:5:10', {}, buy(1005, '3:5:2', '', 5)],
  ['one of several offers', FESTIVAL, 1, '3:5:40', {}, buy(13, '3:5:40')],
  ['a row other than the one requested last', FESTIVAL, 1, `3:${COIN}:15`, {}, buy(2005, '3:5:2', '', 5)],
  ['five exchanges', FESTIVAL, 4001, '3:5:5', {}, ({ activityId }) => sendExchangeReq(activityId, 4001, 5)],
])('finds the reward of a claim when the server sends only the row: %s', (_what, plan, row, reward, more, ask) => {
  const activity = runActivity(plan, more);
  // Cases without a request rely on the tables and the activity's own fields alone.
  ask?.(activity);
  expect(grantedReward(activity, row)).toBe(reward);
});
