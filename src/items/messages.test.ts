/*
 * Runs the item, equipment and smithy logic without a screen, on small tables and with stubs for
 * the socket and the panel manager. A test brings in server data with `receiveItem`, `suits` or
 * `answer`, calls the logic, and compares the requests in `sent`, the panels in `opened` or the
 * stored data with what it expects. `answer` delivers a reply under the number of the latest
 * request, which the stubbed socket counts in `sequence`. Tables and stubs are set up once, while
 * recorded calls and game data are cleared before each test, so a test has to build its own bag
 * and suits.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { TemplateReader } from '../core/TemplateReader';
import { ItemId } from '../core/testing/ids';
import { startHeadless, type World } from '../engine/testing/headless';
import { decode, encode, type Init } from '../proto/codec';
import { Proto, type Reply, replyType, requestName, type RequestName } from '../proto/Proto';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import type { MessageBoxData } from '../ui/widgets/MessageBoxData';
import { BagData } from './BagData';
import { BagLogic } from './BagLogic';
import { EquipData } from './EquipData';
import { SmithyData } from './SmithyData';
import { SmithyLogic } from './SmithyLogic';
import { checkEquipForge } from './forgeHints';

const {
  LEGIONARY_SWORD_3,
  LEGIONARY_HELMET_3,
  LEGIONARY_BOOTS_3,
  DRAGON_GUARD_SWORD_3,
  DRAGON_GUARD_HELMET_3,
  LEGIONARY_SWORD_4,
  LEGIONARY_HELMET_4,
  LEGIONARY_SWORD_5,
  STEEL_INGOT_0,
  STEEL_INGOT_1,
  STEEL_INGOT_2,
  STEEL_INGOT_3,
  STEEL_INGOT_4,
  TANNED_HIDE_1,
  TANNED_HIDE_3,
  TANNED_HIDE_4,
} = ItemId;
const BAG = 340;
let world: World;
/**
 * Requests that reached the socket, oldest first. The name is cut at the underscore:
 * `ProtoItem_ItemExchangeItemReq` is recorded as `ItemExchangeItemReq`.
 */
let sent: [string, object][];
let opened: { panel: string; record: never }[];
/**
 * Number of the latest request. It is not reset between tests, so no two requests share a number.
 */
let sequence = 0;

/** Sword, helmet and boots of two sets (places 1, 2, 5), each in grades 3 to 5. */
const pieces = [1, 2].flatMap((set) =>
  [1, 2, 5].flatMap((place) =>
    [3, 4, 5].map((quality) => [Number(`4${quality}00${set}${place}`), 5, place, quality, '']),
  ),
);

beforeAll(() => {
  world = startHeadless();
  // The expectations below depend on these rows. The id of a piece holds its quality, set and
  // place: 440021 has quality 4, set 2, place 1. Material ids are 500010 or 500020 plus a quality
  // from 0 to 6. Items 1002 to 1004 differ in nothing but their id and `funid`, and set 2 is the
  // one that is not open.
  TemplateReader.useTables({
    Item: {
      key: ['id', 'type', 'funid', 'quality', 'data', 'price'],
      data: [
        ...pieces.map((row) => [...row, '-1']),
        [1001, 2, 0, 1, '', `3:${ItemId.SILVER}:50`],
        [1002, 3, 111, 1, '', '-1'],
        [1003, 3, 110, 1, '', '-1'],
        [1004, 3, 1, 1, '', '-1'],
        ...[10, 20].flatMap((base) =>
          [0, 1, 2, 3, 4, 5, 6].map((quality) => [500000 + base + quality, 17, 0, quality, '', '-1']),
        ),
      ],
    },
    EquipSuit: {
      key: ['sid', 'name', 'open', 'rulesids'],
      data: [
        [1, 'Legion', 1, '11,12'],
        [2, 'Dragon', 0, '21'],
      ],
    },
    EquipRule: {
      key: ['id', 'equipid', 'rules', 'weight'],
      data: [
        [11, '3:430011:1,3:440011:1,3:450011:1', '3:500010:2,3:500020:2', '3:10,4:10,5:10'],
        [12, '3:430012:1,3:440012:1,3:450012:1', '3:500010:9', '3:10,4:10,5:10'],
        [21, `3:${ItemId.DRAGON_GUARD_SWORD_5}:1`, `3:${ItemId.STEEL_INGOT_0}:1`, '5:10'],
      ],
    },
    EquipPosition: {
      key: ['id', 'prop1', 'prop2'],
      data: [
        [10001, 'atk_0_0', 'def_0_0'],
        [10002, 'atk_0_20', 'def_0_9'],
        [10003, 'atk_150_40', 'def_0_9'],
      ],
    },
    EquipRelation: {
      key: ['id', 'prop'],
      data: [
        [1001, ''],
        [1002, 'def_50_0'],
      ],
    },
    Property: {
      key: ['id', 'prop', 'name'],
      data: [
        [1, 'atk', 'Attack'],
        [2, 'def', 'Defence'],
      ],
    },
    Language: {
      key: ['id', 'name'],
      data: [
        [4001056, 'Also {s1}?'],
        [4001075, 'Another wears {s1}'],
        [4001076, 'All of {s1}'],
        [4001078, 'It is worn'],
        [110105, 'Used'],
        [110209, 'Exchanged'],
      ],
    },
    GameConfig: { key: ['id', 'data'], data: [[100405, '1']] },
  });
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  vi.spyOn(FunctionManage.inst, 'IsOpenAndPrompt').mockReturnValue(true);
  Object.assign(ManageBasis, {
    CharData: { lv: 40, silver: 0, time: 1, m_playerUid: 1, getResValue: () => 0 },
    SceneManage: { CurrSceneID: SceneType.HOME },
    GameSocket: {
      // `Requests` gets the number of the request here, so that `answer` can refer to it later.
      // `push` returns the new length, so the comparison makes the stub return `true`.
      sendMsg: (code: number, body: object) => {
        Requests._sent(code, ++sequence);
        return sent.push([requestName(code)!.split('_')[1], body]) > 0;
      },
    },
    PanelManage: {
      getPanelById: () => null,
      getPanelUIParam: () => ({}),
      showPanel: (id: number, record: never) => opened.push({ panel: PanelManageIdx[id], record }) > 0,
    },
  });
});

// Suit 1 is selected after the clearing, because the tests for wearing a piece expect their
// requests to name suit 1.
beforeEach(() => {
  sent = [];
  opened = [];
  Requests.clearData();
  BagData.clearData();
  EquipData.inst.clearData();
  SmithyData.inst.clearData();
  EquipData.inst.m_curSelectSuitId = 1;
});

/**
 * Delivers a reply as if it came from the server. An `errno` of 1 means success; with another
 * value, such as 700, the handler does not run. The default for `answered` is read at the time of
 * the call, so it names the latest request; passing `undefined` selects it as well.
 */
function answer<N extends RequestName>(
  name: N,
  handler: (reply: Reply<N>) => void,
  body: Init<Reply<N>>,
  errno = 1,
  answered = sequence,
): void {
  // Encoding and decoding the body gives the handler a message as the codec builds it, even if the
  // test wrote just a few fields or `{}`.
  const reply = decode(replyType(name), encode(replyType(name), body)) as Reply<N>;
  Requests._received(Proto.API[name], answered, errno, () => {
    if (errno === 1) handler(reply);
  });
}

/**
 * Hands an item update straight to its handler, without `Requests`, because no request precedes
 * it. `num` is the new total, not an addition: 2 hides followed by an update with 1 leave 1.
 * Equipment needs its own `equipUid`, and a `tab` other than 0 puts it in that suit instead of the
 * bag.
 */
const receiveItem = (itemId: number, num = 1, equipUid = 0, tab = 0) =>
  BagLogic.recvBagItemUpdate(
    decode(
      'ProtoItem.ItemUpdateResp',
      encode('ProtoItem.ItemUpdateResp', { itemInfo: [{ itemId, num, equipUid, tab }] }),
    ),
  );
/**
 * Builds one suit for `suits`. The last digit of an id is the place, so 430012 goes to place 2,
 * and of two pieces for one place the later one stays. Places 1 and 2 start at level 1, which the
 * test of upgrades counts from.
 */
const wear = (suitId: number, ...ids: number[]) => ({
  suitId,
  equips: Object.fromEntries(ids.map((itemId, i) => [itemId % 10, { itemId, equipUid: 900 + i, tab: suitId }])),
  partInfo: { 1: 1, 2: 1 },
});
const suits = (...quickEquip: object[]) =>
  answer('ProtoSmithy_SmithyGetQuickSaveEquipReq', BagLogic.recvEquipmentInfo, { quickEquip });

it('removes equipment that is missing in the whole bag, but keeps it if a reply contains only items', () => {
  receiveItem(LEGIONARY_SWORD_3, 1, 50);
  receiveItem(LEGIONARY_HELMET_3, 1, 51);
  // Asks for the whole bag, answers with the given items and returns how many pieces are left. The
  // calls build on each other, because the bag is not cleared between them.
  const received = (answered: number | undefined, ...itemInfoResp: object[]) => {
    BagLogic.sendBagInfo();
    answer('ProtoItem_ItemGetItemInfoReq', BagLogic.recvBagInfo, { itemInfoResp }, 1, answered);
    return BagData.inst.getEquipCount();
  };
  const item = { itemId: 1001, num: 1n };
  const piece = { itemId: ItemId.LEGIONARY_SWORD_3, num: 1n, equipUid: 50 };
  // Number 0 matches no request, so the reply may be a partial one. One that lists just item 1001
  // keeps both pieces, one that lists piece 50 removes piece 51, and an empty one changes nothing.
  expect(
    [received(0, item), received(0, item, piece), received(0)],
    'from a server that does not name the request of its reply',
  ).toEqual([2, 1, 1]);
  // `undefined` makes `answer` use the number of the request just sent. The reply then counts as
  // the whole bag, and the missing piece goes.
  expect(received(undefined, item), 'from a server that names the request of its reply').toBe(0);
});

it('sends one event for several quick changes, and another one when no more changes follow', () => {
  const events: string[] = [];
  const listener = {};
  GameEventManager.on(GameEventType.BAG_UPDATE, listener, () => events.push('change'));
  GameEventManager.on(GameEventType.BAG_UPDATE_FOR_BUILD, listener, () => events.push('quiet'));
  const eventsAfter = (ms: number) => (world.advance(ms, 10), events.join());
  receiveItem(1001);
  eventsAfter(100);
  receiveItem(1001, 2);
  // Counted from the first change, with the second one at 100 ms: nothing at 380 ms, one `change`
  // by 420 ms, no more at 640 ms, and `quiet` by 700 ms.
  expect([eventsAfter(280), eventsAfter(40), eventsAfter(220), eventsAfter(60)]).toEqual([
    '',
    'change',
    'change',
    'change,quiet',
  ]);
  receiveItem(1001, 3);
  eventsAfter(420);
  // This change comes 420 ms after the previous one, too late to share its `change` event, but
  // early enough that a single `quiet` follows both.
  receiveItem(1001, 4);
  expect(eventsAfter(300)).toBe('change,quiet,change');
  expect(eventsAfter(800)).toBe('change,quiet,change,change,quiet');
  GameEventManager.offAllCaller(listener);
});

describe('the reply to a used item', () => {
  const reply = (itemInfo: object[]) => answer('ProtoItem_ItemUseItemReq', BagLogic.recvUseItem, { itemInfo });
  const rewards = [
    { itemType: 0, itemId: 1001, num: 5, owned: 1 },
    { itemType: 3, itemId: ItemId.LEGIONARY_SWORD_3, num: 1, equipUid: 4, propStr: 'atk_1_0_0' },
  ];

  // The rewards are the same in each case and the reply does not say which item was used. The
  // panel therefore depends on the `funid` of the item that was sent before: 1, 111 or 110.
  it.each([
    ['shows the rewards', 1004, ['COMMON_OBTAIN_DIALOG']],
    ['shows that the item was used', 1002, ['COMMON_PROMPT_TEXT']],
    ['offers to go to the monster', 1003, ['COMMON_MESSAGEBOX']],
  ])('%s', (_name, itemID, panels) => {
    BagLogic.sendUseItem({ itemID, itemNum: 1 });
    reply(rewards);
    expect(opened.map(({ panel }) => panel)).toEqual(panels);
  });

  // The refused item 1003 would lead to the message box if it were still remembered. The expected
  // text `3:1001:5:1` is type, id, count and owned: type 0 from the server becomes 3, and the
  // piece of equipment goes to `aryEquip` instead.
  it('is not taken for the reply to an earlier item that was refused', () => {
    BagLogic.sendUseItem({ itemID: 1003, itemNum: 1 });
    answer('ProtoItem_ItemUseItemReq', BagLogic.recvUseItem, {}, 700);
    BagLogic.sendUseItemEx({ aryItems: [{ itemID: 1004, itemNum: 2 }] });
    reply(rewards);
    expect(opened).toMatchObject([
      { panel: 'COMMON_OBTAIN_DIALOG', record: { item: ['3:1001:5:1'], aryEquip: [{ equipUid: 4 }] } },
    ]);
  });
});

it('sends one exchange request, even if the player confirms several times', () => {
  for (const uid of [7, 7]) BagLogic.sendExchangeItem(uid);
  expect(sent).toEqual([['ItemExchangeItemReq', { exchangeItemUid: 7 }]]);
});

describe('wearing a piece', () => {
  // Suit 2 wears a piece of the second set in each of these tests, which is what leads to the
  // question about another suit.
  const lordWears = (...suit: number[]) => suits(wear(1, ...suit), wear(2, DRAGON_GUARD_SWORD_3));
  const item = (uid: number) => BagData.inst.getItemInfo(uid)!;
  const asked = () => opened.at(-1) as { record: MessageBoxData } | undefined;

  // Each case lists the bag as pairs of id and uid, the pieces worn in suit 1, the expected
  // question and the uids to send. In the second case, helmet 3 wins over helmet 2 because its
  // quality is 4 instead of 3. In the third, the worn helmet of quality 4 beats the one in the
  // bag, so there is nothing to ask.
  it.each([
    ['alone', [[LEGIONARY_SWORD_3, 1]], [], undefined, [1]],
    [
      'with others of its set',
      [
        [LEGIONARY_SWORD_3, 1],
        [LEGIONARY_HELMET_3, 2],
        [LEGIONARY_HELMET_4, 3],
        [LEGIONARY_BOOTS_3, 4],
      ],
      [],
      'Also Legion?',
      [1, 3, 4],
    ],
    [
      'but keeps worn pieces that are as good',
      [
        [LEGIONARY_SWORD_3, 1],
        [LEGIONARY_HELMET_3, 2],
      ],
      [LEGIONARY_HELMET_4],
      undefined,
      [1],
    ],
    ['of a set that another suit wears', [[DRAGON_GUARD_SWORD_3, 1]], [], 'Another wears Dragon', [1]],
  ])('puts on the piece %s', (_name, bag, worn, question, uids) => {
    lordWears(...(worn as number[]));
    for (const [id, uid] of bag) receiveItem(id, 1, uid);
    BagLogic.inst.wornEquip(item(1));
    expect(asked()?.record.content).toBe(question);
    // Without a question the request has already gone out, and this line does nothing. With one,
    // it is sent when the player confirms.
    asked()?.record.okHandler!.run();
    expect(sent).toEqual([['SmithyQuickSaveEquipReq', { suitId: 1, equipId: uids, operation: 1 }]]);
  });

  it.each([
    [true, [1, 2]],
    [false, [1]],
  ])('puts on the whole set if its checkbox is %s, while another suit wears the set, too', (tick, uids) => {
    lordWears();
    receiveItem(DRAGON_GUARD_SWORD_3, 1, 1);
    receiveItem(DRAGON_GUARD_HELMET_3, 1, 2);
    BagLogic.inst.wornEquip(item(1));
    expect(asked()!.record).toMatchObject({
      state: 0,
      content: 'Another wears Dragon',
      noLongerStr: 'All of Dragon',
      IsParameters: true,
    });
    // The box asks two things at once, so the handler receives the state of the checkbox. It
    // decides whether piece 2 goes along with piece 1.
    asked()!.record.okHandler!.runWith(tick);
    expect(sent).toMatchObject([['SmithyQuickSaveEquipReq', { equipId: uids }]]);
  });

  it('marks the better pieces for its place as seen, in the suit that the request was for', () => {
    lordWears(LEGIONARY_SWORD_3);
    receiveItem(LEGIONARY_SWORD_3, 1, 1);
    receiveItem(LEGIONARY_SWORD_5, 1, 2);
    expect(EquipData.inst.getRedSuit(1, 1)).toBe(true);
    BagLogic.inst.wornEquip(item(1));
    // The client must refuse to put on another piece now, because the reply for the first one has not arrived yet.
    receiveItem(LEGIONARY_HELMET_3, 1, 3);
    BagLogic.inst.wornEquip(item(3));
    asked()!.record.cancelHandler!.run();
    // With another suit selected before the reply arrives, the handler has to take the suit from
    // the request. The sword of quality 5 is still in the bag, so the red dot vanishes because the
    // sword was marked as seen.
    EquipData.inst.m_curSelectSuitId = 0;
    answer('ProtoSmithy_SmithyQuickSaveEquipReq', BagLogic.recvEquipUpdate, {});
    expect([EquipData.inst.getRedSuit(1, 1), EquipData.inst.lastEquip]).toEqual([false, []]);
  });

  it('dismantles only pieces that are in the bag', () => {
    receiveItem(LEGIONARY_SWORD_3, 1, 1, 1);
    receiveItem(LEGIONARY_HELMET_3, 1, 2);
    // Piece 1 is worn in suit 1 and piece 3 does not exist, so piece 2 is the one that is sent.
    for (const uid of [1, 2, 3]) BagLogic.sendDecomposeEquipmentReq(uid);
    expect([sent, opened.length]).toEqual([[['DecomposeEquipmentReq', { equipUid: 2 }]], 2]);
  });
});

it('shows the attributes that an upgrade has added, and the levels of each place', () => {
  const lines = vi.spyOn(CommonLabelController, 'addController').mockImplementation(() => undefined);
  const onGains = vi.fn();
  GameEventManager.on(GameEventType.INTENSIFY_UPVALUE, onGains, onGains);
  const texts = () => lines.mock.lastCall![0].mapParam!.aryItem!.map(({ des }) => des);
  suits(wear(1, LEGIONARY_SWORD_3, LEGIONARY_HELMET_3));
  answer('ProtoSmithy_IntensifyOnePartReq', BagLogic.recvIntensifyOnePartResp, {
    suitId: 1,
    partId: 1,
    partLevel: 2,
    resonanceLevel: 0,
  });
  // Place 1 rises from level 1 to 2, which are rows 10002 and 10003: `atk_0_20` becomes
  // `atk_150_40`. The gain is 40 - 20 = 20 and 150 of 10000, or 1.50%.
  expect([texts(), onGains.mock.lastCall]).toEqual([['Attack +20+1.50%'], [[{ PosId: 1, Value: 1 }]]]);
  answer('ProtoSmithy_IntensifyAllPartReq', BagLogic.recvIntensifyAllPartResp, {
    quickEquip: { ...wear(1, LEGIONARY_SWORD_3, LEGIONARY_HELMET_3), partInfo: { 1: 2, 2: 2 }, resonaceLevel: 1 },
  });
  // Place 1 stays at level 2 and is left out of the event. Place 2 rises by one level, but its
  // attribute is `def_0_9` in both rows, so the 0.50% comes from the new resonance level alone
  // (`def_50_0`).
  expect([texts(), onGains.mock.lastCall]).toEqual([['Defence +0.50%'], [[{ PosId: 2, Value: 1 }]]]);
  expect(opened).toMatchObject([{ panel: 'BAG_RESONANCE_SUCCESS', record: { Rsonlv: 1, suitId: 1 } }]);
  expect([EquipData.inst.getCurSuitIntensify(1, 2), EquipData.inst.getCurSuitResonance(1)]).toEqual([2, 1]);
  GameEventManager.offAllCaller(onGains);
});

describe('the smithy', () => {
  const smithy = SmithyData.inst;

  it('chooses the best available materials', () => {
    receiveItem(STEEL_INGOT_3, 1);
    receiveItem(STEEL_INGOT_2, 3);
    receiveItem(TANNED_HIDE_1, 2);
    const needed = BagData.ItemTemplateDataToArray(`3:${ItemId.STEEL_INGOT_0}:2,3:${ItemId.TANNED_HIDE_0}:2`);
    // One ingot of quality 3 is too few for the 2 needed, so the three of quality 2 are taken. The
    // hides have quality 1, and `maxForgeQuality` is the higher of the two. A single material that
    // falls short makes the whole result null.
    expect(smithy.checkFullNeed(needed)).toMatchObject({
      aryResult: [{ itemID: '500012' }, { itemID: '500021' }],
      maxForgeQuality: 2,
    });
    receiveItem(TANNED_HIDE_1, 1);
    expect(smithy.checkFullNeed(needed)).toBeNull();
  });

  it('has a red dot when a better piece can be forged, for open sets only', () => {
    expect(smithy.isShowRedDot()).toBe(false);
    receiveItem(STEEL_INGOT_4, 2);
    receiveItem(TANNED_HIDE_4, 2);
    // Rule 12 needs 9 ingots and is left out. Rule 21 would have enough with one ingot, but its
    // set is not open.
    expect([smithy.isShowRedDot(), smithy.aryRedSuit(), smithy.aryRedEquip()]).toEqual([true, [1], [11]]);
    receiveItem(LEGIONARY_SWORD_4, 1, 1);
    smithy.upShowRedDot();
    expect(smithy.isShowRedDot()).toBe(false);
  });

  // Two materials of quality 4 promise more than the worn sword of quality 3. With one of quality
  // 3 the new piece might be no better, so there is no hint.
  it.each([
    ['certainly better', STEEL_INGOT_4, TANNED_HIDE_4, LEGIONARY_SWORD_3, { sid: 1, ruleId: 11, curQuality: 3 }],
    ['possibly not better', STEEL_INGOT_4, TANNED_HIDE_3, LEGIONARY_SWORD_3, false],
    ['for an empty place', STEEL_INGOT_1, TANNED_HIDE_1, 0, { sid: 1, ruleId: 11, curQuality: 0 }],
  ])('suggests a piece to forge: %s', (_name, first, second, worn, hint) => {
    receiveItem(first, 2);
    receiveItem(second, 2);
    // For the empty place, the plain item 1001 takes the uid instead of a sword, so the hint
    // reports quality 0.
    receiveItem(worn || 1001, 1, 1, 1);
    expect(checkEquipForge(BagData.inst.getItemInfo(1), 1)).toEqual(hint);
  });

  it('sends the id with quality 0 to merge all qualities', () => {
    SmithyLogic.sendSmithySynthesisReq(STEEL_INGOT_4, 1);
    // The first request is still unanswered, so `Requests` is cleared before the second. `sent`
    // belongs to the test and keeps both.
    Requests.clearData();
    SmithyLogic.sendSmithySynthesisReq(STEEL_INGOT_4, 3);
    expect(sent.map(([, body]) => body)).toEqual([
      { type: 1, superiorId: STEEL_INGOT_4 },
      { type: 3, superiorId: STEEL_INGOT_0 },
    ]);
  });
});

it('opens the page with the player’s equipment after a defeat', () => {
  EquipData.inst.jumpSetEquip();
  expect(opened).toEqual([{ panel: PanelManageIdx[BAG], record: { idx: 0, jumpStr: 'JumpSetEquip' } }]);
});
