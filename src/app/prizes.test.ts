/*
 * Plays the real client against a real server in one process and checks which windows a player
 * sees after winning or buying something, and what it costs him. The tests share one server and
 * one client; each logs in as a new player through `enter`, which prepares the server's data
 * before the client loads it. After that a test acts through windows, taps or requests, lets game
 * time run with `pass`, and compares the windows or the server's data with what it expects. Since
 * the client is shared, `closeAll` has to clear leftover windows before a new check can be relied
 * on.
 */
import { sendGetReward } from '../activity/claims';
import { sendActivityChangeHeroReq } from '../activity/gameRequests';
import { beforeAll, expect, it, vi } from 'vitest';
import { openStages } from '../../server/campaign/campaign';
import { startedByHand } from '../../server/core/byHand';
import { Context } from '../../server/core/Context';
import { dailyCountsOf } from '../../server/core/daily';
import type { GameServer } from '../../server/core/GameServer';
import { changePlayer } from '../../server/core/reach';
import { row } from '../../server/core/tables';
import { startServer } from '../../server/main';
import { heroById } from '../../server/heroes/heroes';
import { troopsOf } from '../../server/troops/troops';
import { equipmentOf } from '../../server/items/equipment';
import { attributesOf, changeAttribute, EXPERIENCE, FOOD, GOLD, LEVEL, SILVER } from '../../server/player/attributes';
import { give, countInBag } from '../../server/player/rewards';
import { drawCost } from '../../server/recruit/recruits';
import { placeOrder, settleOrder } from '../../server/shop/payments';
import { countDeed, Deed } from '../../server/tasks/deeds';
import { missionProgressOf } from '../../server/tasks/guideMissions';
import { startClient } from '../../tests/soak/client';
import { targetsIn } from '../../tests/soak/targetsIn';
import { ActivityLogic } from '../activity/ActivityLogic';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { HeroId, ItemId } from '../core/testing/ids';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { HeroData } from '../hero/heroes/HeroData';
import { SmithyLogic } from '../items/SmithyLogic';
import { PubLogic } from '../recruit/PubLogic';
import { PubShow } from '../recruit/PubShow';
import { PubTab } from '../recruit/PubTab';
import { TaskLogic } from '../tasks/TaskLogic';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { loadPanelCode } from '../ui/framework/testing/panels';
import { MessageBox } from '../ui/widgets/MessageBox';
import { heroFightId } from '../worldmap/rules';
import type { WMapCitySweeping } from '../worldmap/WMapCitySweeping';
import { logInAs } from '../../server/testing/logInAs';

/**
 * Milliseconds of game time that `pass` advances before it looks again for open requests and
 * loading scenes.
 */
const STEP = 33;
/** Milliseconds after which the game has closed any window that it closes by itself. */
const A_LOOK = 3000;
/**
 * Bounds `closeAll`, so that a window that keeps coming back fails the test instead of hanging it.
 */
const MOST_LOOKS = 50;
/**
 * Largest number of turns of the event loop in which one step waits for replies. Without this limit, a client that
 * sends requests without end would block the test.
 */
const MOST_TURNS = 100;
/**
 * Serves both as the active points that a player is given and as the box that he then claims, so
 * that he has just enough points for it.
 */
const A_BOX = 40;
/**
 * The tests set this and the next two as the player's mission chapter, so that one recruiting,
 * sweeping or forging action can complete a mission.
 */
const CHAPTER_OF_RECRUITS = 11;
const CHAPTER_OF_SWEEPS = 12;
const CHAPTER_OF_FORGING = 3;
const WHEEL = 32;
/** Windows whose names `closeAll` returns: windows that show a prize, and windows in which the player wins it. */
const LOOKED_AT = [
  P.PLAYER_UPLEVEL,
  P.FUNCTION_OPEN,
  P.COMMON_HERO_SHOW,
  P.COMMON_OBTAIN_DIALOG,
  P.COMMON_OBTAIN_SWAP,
  P.PUB_SHOW,
  P.PUB_DLG,
  P.SMITHY_DLG,
  P.TASK_DLG,
];

let server: GameServer;
let client: Awaited<ReturnType<typeof startClient>>;
/**
 * Name of the player that the next login uses. `enter` changes it, and `getUidAndtoken` reads it
 * afresh on each call.
 */
let account = '';

beforeAll(async () => {
  server = await startServer();
  // The console is silenced, because logging would take longer than the test.
  for (const level of ['debug', 'info', 'log'] as const) vi.spyOn(console, level).mockReturnValue();
  client = await startClient(server, '');
  Object.assign(globalThis, { getUidAndtoken: () => `${account}||secret||0||0` });
  // Vitest runs a function returned from `beforeAll` after the last test. The client leaves first,
  // so that it isn't still connected when the server closes.
  return () => {
    client.leave();
    return server.close();
  };
});

/**
 * Without a scene manager the scene counts as `LOGIN`, so the first comparison is already true and
 * the next line never reads a property of a missing manager. Window packages that are still being
 * added count as loading too.
 */
const isLoading = () =>
  (ManageBasis.SceneManage?.CurrSceneID ?? SceneType.LOGIN) === SceneType.LOGIN ||
  ManageBasis.SceneManage.IsChangeScene ||
  ManageBasis.PanelManage.AddPackagePid.size > 0;

/**
 * Advances the game's time by `ms`. Game time passes faster than replies, files and code arrive, so each step waits for
 * them.
 */
async function pass(ms: number): Promise<void> {
  // Rounds up to whole steps: for 3000 ms it takes 91 steps of 33 ms, which is 3003 ms.
  for (let left = ms; left > 0; left -= STEP) {
    await client.wait(STEP);
    // `setImmediate` gives the event loop a turn, in which replies from the server can arrive
    // without game time passing.
    for (let turn = 0; Requests.isWaiting && turn < MOST_TURNS; turn++)
      await new Promise((resolve) => setImmediate(resolve));
    if (!isLoading()) continue;
    // Loading files and code needs real time, so a real timer is used here and not the game's.
    await new Promise((resolve) => setTimeout(resolve, 1));
    // A scene or window that was loading begins to run only now, so wait for the full time again.
    left = ms + STEP;
  }
}

/**
 * Closes all windows as the player would, the uppermost first. Returns the names of the closed windows in `LOOKED_AT`.
 */
async function closeAll(): Promise<string[]> {
  // Names in the order of closing. A window met several times in a row is listed once, but it is
  // listed again if another one from `LOOKED_AT` came between.
  const seen: string[] = [];
  for (let look = 0; look < MOST_LOOKS; look++) {
    // Waits before each look, because closing one window may let the next one open, and because
    // some windows close by themselves.
    await pass(A_LOOK);
    const { PanelManage } = ManageBasis;
    if (!PanelManage.IsNoMainUIShow()) return seen;
    // Takes the last visible panel of the list that doesn't belong to the main interface. There
    // has to be one, since `IsNoMainUIShow` has just said so.
    const top = PanelManage.getShowPanelArr().findLast(
      ({ panelID, visible }) => visible && PanelManage.getPanelData(panelID)?.parentID !== PanelManageLayer.MAINUI,
    )!;
    // While the recruiting animation plays, the window is left alone and looked at again after the
    // next wait. This uses up one of the looks.
    if (top instanceof PubShow && top.isPlaying()) continue;
    const name = P[top.panelID];
    if (LOOKED_AT.includes(top.panelID) && seen.at(-1) !== name) seen.push(name);
    // These windows are left through their own button or function, as closing them directly would
    // skip what the button does. The remaining ones are closed directly.
    if (top.panelID === P.PLAYER_UPLEVEL) top.view.findChild('btn_getReward')!.dispatch('click');
    else if (top.panelID === P.PUB_SHOW) top.view.findChild('btn_ok')!.dispatch('click');
    else if (top.panelID === P.COMMON_MESSAGEBOX) MessageBox.clearAllMessageBox();
    else top.closeInterfaceAndRestore();
  }
  // Reached only if windows still open after the last look. The additional entry makes a
  // comparison with the expected names fail and shows the reason in its output.
  return [...seen, 'and no end'];
}

/**
 * Logs a new player in and returns his server context once the windows of the login are closed.
 * `prepare` runs after the level and the stages are set, so it can build on both, and before the
 * scene change, so the client receives the prepared data with its login.
 */
async function enter(name: string, level: number, prepare?: (context: Context) => void): Promise<Context> {
  account = name;
  const player = logInAs(server, name);
  const context = new Context(server, player);
  attributesOf(player)[LEVEL] = level;
  openStages(player, 3, 0);
  prepare?.(context);
  // Going back to the login scene makes the shared client log in again under the new name. The
  // manager may not exist yet at the first call.
  ManageBasis.SceneManage?.changeScene(SceneType.LOGIN, true);
  await closeAll();
  return context;
}

async function open(window: P): Promise<void> {
  openPanel(window);
  await pass(A_LOOK);
}

function toForge(context: Context): void {
  missionProgressOf(context.player).chapter = CHAPTER_OF_FORGING;
  give(context, `3:${ItemId.STEEL_INGOT_1}:3,3:${ItemId.TANNED_HIDE_1}:2`);
}

/**
 * Ends as soon as the request is sent. The caller has to let time pass before the prize window can
 * be expected.
 */
async function forge(): Promise<void> {
  await open(P.SMITHY_DLG);
  SmithyLogic.sendSmithyForgingEquipReq({ items: [500011, 500021], equipId: 11 });
}

// Each row holds a title, the player's level, the preparation on the server, the action that wins
// the prize, and the windows expected from `closeAll` in the order in which they are closed.
it.each<[string, number, (context: Context) => void, (context: Context) => void | Promise<void>, string[]]>([
  [
    'the first payment, which brings a level that opens a function',
    9,
    () => {},
    (context) => {
      countDeed(context, Deed.PAID, 100);
      sendGetReward(ActivityLogic.inst.getDataByPanelID(P.ACTIVITY_PAY_FIRST)!.activityId, 2);
    },
    ['PLAYER_UPLEVEL', 'COMMON_OBTAIN_DIALOG', 'COMMON_HERO_SHOW', 'FUNCTION_OPEN'],
  ],
  [
    'a box of the daily tasks, which does the same',
    9,
    ({ player, now }) => {
      dailyCountsOf(player, now).activePoints = A_BOX;
      // One point below the experience in the row of the next level, so that the experience from
      // the box is enough to rise from level 9 to 10.
      attributesOf(player)[EXPERIENCE] = row('USERLV', 10)!.exp - 1;
    },
    async () => {
      await open(P.TASK_DLG);
      TaskLogic.sendActiveReward(A_BOX);
    },
    ['PLAYER_UPLEVEL', 'COMMON_OBTAIN_DIALOG', 'FUNCTION_OPEN'],
  ],
  [
    'three quick boxes, with a new level',
    13,
    ({ player, now }) => {
      dailyCountsOf(player, now).activePoints = 60;
      // Leaves 1200 points to the next level, to be filled by boxes that are claimed without
      // waiting for each other's replies.
      attributesOf(player)[EXPERIENCE] = row('USERLV', 14)!.exp - 1200;
    },
    async () => {
      await open(P.TASK_DLG);
      for (const box of [20, A_BOX, 60]) TaskLogic.sendActiveReward(box);
    },
    ['PLAYER_UPLEVEL', 'COMMON_OBTAIN_DIALOG', 'FUNCTION_OPEN'],
  ],
  [
    'ten heroes, who accomplish a mission',
    33,
    (context) => {
      missionProgressOf(context.player).chapter = CHAPTER_OF_RECRUITS;
      countDeed(context, Deed.HERO_RECRUITED, 140);
      // Gives just the price of ten draws, on top of whatever the new player already owns.
      give(context, drawCost(PubTab.Senior, 10));
    },
    async () => {
      await open(P.PUB_DLG);
      PubLogic.sendBuyMsg(PubTab.Senior, 1);
    },
    // The player can recruit another hero, so the tavern (`PUB_DLG`) opens. There he is asked to choose a hero that he
    // wishes for, so the tavern stays open.
    ['FUNCTION_OPEN', 'COMMON_HERO_SHOW', 'PUB_SHOW', 'COMMON_OBTAIN_DIALOG', 'PUB_DLG'],
  ],
  ['a forged piece, which does the same', 12, toForge, forge, ['COMMON_OBTAIN_DIALOG']],
  [
    'a sweep, which does the same',
    33,
    (context) => {
      missionProgressOf(context.player).chapter = CHAPTER_OF_SWEEPS;
      // With 95 sweeps counted beforehand, the ten of this test complete the mission.
      countDeed(context, Deed.SWEPT, 95);
      attributesOf(context.player)[FOOD] = 100_000;
      // The fallback is an empty object, so entry 1 has to exist by now. `enter` sees to that by
      // calling `openStages` before `prepare`.
      context.player.slice('campaign', () => ({}) as Record<string, { heroStars: number[] }>)[1].heroStars = [3];
    },
    () => {
      // Passed along to `openPanel`, because the sweep needs the window itself, which isn't there
      // yet when this line runs.
      const sweep = Callback.of(null, (window: WMapCitySweeping) => window.CitySweeping(10));
      openPanel(P.MAP_CITYSWEEPING, { fbid: heroFightId(1, 1) }, sweep);
    },
    ['COMMON_OBTAIN_SWAP'],
  ],
])('shows %s', async (name, level, prepare, win, expected) => {
  // `enter` has already closed the windows of the login, so the names collected below come from
  // the prize alone.
  const context = await enter(name, level, prepare);
  await win(context);
  expect(await closeAll()).toEqual(expected);
});

it('equipping an item that completes a mission keeps the bag open and the banner readable', async () => {
  await enter('a wearer', 12, toForge);
  await forge();
  await pass(A_LOOK);
  const { PanelManage } = ManageBasis;
  const isBannerShown = () => PanelManage.IsPanelShow(P.COMMON_ACHIEVE);
  // The prize window comes first and the mission's banner is held back, so the click below happens
  // before the banner has appeared.
  expect([PanelManage.IsPanelShow(P.COMMON_OBTAIN_DIALOG), isBannerShown()]).toEqual([true, false]);
  PanelManage.getPanelById(P.COMMON_OBTAIN_DIALOG)!.view.getChild('btn_equip').dispatch('click');
  // Collects the game times at which the banner appears and disappears. The array is also the
  // caller of both listeners, so `offAllCaller` can remove them together.
  const changes: number[] = [];
  const note = (panel: ComponentBasis) => void (panel.panelID === P.COMMON_ACHIEVE && changes.push(timer.now));
  GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, changes, note);
  GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, changes, note);
  await pass(2 * A_LOOK);
  GameEventManager.offAllCaller(changes);
  const [shown, gone] = changes;
  // The banner has to stay for about three seconds of game time. If it never appeared, the
  // difference is `NaN` and the comparison fails.
  expect([PanelManage.IsPanelShow(P.BAG_DLG), Math.round((gone - shown) / 1000)]).toEqual([true, 3]);
});

it('shows new heroes one after the other, and none of them as already owned', async () => {
  const { player } = await enter('a lucky one', 12);
  const { PanelManage } = ManageBasis;
  changePlayer(server, player, (context) => give(context, '4:1005:1,4:1007:1,4:1007:1'));
  const seen: unknown[] = [];
  // Three heroes are given, and the fourth look checks that no further window follows.
  for (let look = 0; look < 4; look++) {
    await pass(A_LOOK);
    const card = PanelManage.IsPanelShow(P.COMMON_HERO_SHOW) && PanelManage.getPanelById(P.COMMON_HERO_SHOW)!;
    seen.push(card && [card.panelData.heroID, card.view.getController('c_hero').selectedIndex === 0]);
    if (card) card.closeInterface();
  }
  // The first 1007 is shown as new although a second one came in the same grant. Only the second
  // counts as a duplicate.
  expect(seen).toEqual([[1005, true], [1007, true], [1007, false], false]);
});

it('a double tap on the free turn of the wheel costs nothing, and the prize is shown', async () => {
  const { player } = await enter('a fast finger', 33);
  const gold = countInBag(player, GOLD);
  openPanel(P.ACTIVITY_RECRUIT);
  await pass(A_LOOK);
  const button = ManageBasis.PanelManage.getPanelById(P.ACTIVITY_RECRUIT)!.view.getChild('btn_once');
  // The position is worked out once, so later taps hit the same spot even when the prize window
  // lies over the button.
  const { x, y } = button.localToStage(button.width / 2, button.height / 2);
  const seen: boolean[] = [];
  for (let tap = 0; tap < 5; tap++) {
    await client.tap({ x, y }, () => 0, true);
    // Five steps of 33 ms, short enough that the second tap comes before the prize of the first is
    // shown. The window is expected by the third check, after about 495 ms.
    await pass(165);
    seen.push(ManageBasis.PanelManage.IsPanelShow(P.COMMON_OBTAIN_DIALOG));
  }
  expect([seen, countInBag(player, GOLD) - gold]).toEqual([[false, false, true, true, true], 0]);
});

/**
 * Taps the `nth` target, counted from 0, whose path ends with `name`, and then waits for the
 * result. Several targets can share an ending, so a longer path narrows the choice.
 */
async function tap(window: P, name: string, nth = 0): Promise<void> {
  const found = targetsIn(ManageBasis.PanelManage.getPanelById(window)!).filter(({ path }) => path.endsWith(name));
  await client.tap(found[nth], () => 0);
  await pass(A_LOOK);
}

it.each([
  ['his slot', 0],
  ['the page of a city', 1],
])(
  'a sweep for training material, begun from %s, continues where it stopped, then trains the hero',
  async (place, stage) => {
    const { player } = await enter(`a trainer at ${place}`, 33, (context) => {
      openStages(context.player, 9, 0);
      // Entry 8 exists only because the stages up to chapter 9 were opened in the line before.
      context.player.slice('campaign', () => ({}) as Record<string, { heroStars: number[] }>)[8].heroStars = [3, 3];
      Object.assign(heroById(context.player, HeroId.LEANDROS)!, { level: 60, rank: 6 });
      Object.assign(attributesOf(context.player), { [FOOD]: 12_000, [SILVER]: 100_000 });
      // Gives 30 pieces of the training item 60103 (type:id:count).
      give(context, `3:${ItemId.WALL_MANUAL}:30`);
    });
    // Loads the code of all panels now. Otherwise notices of the first login could open later and cover the window.
    await loadPanelCode();
    await closeAll();
    openPanel(P.HERO_DROP_ITEM, { heroData: HeroData.getHeroById(1001), lackIdx: 2 });
    await pass(A_LOOK);
    // `stage` both picks the button, the first or the second `btn_go`, and tells below whether the
    // sweep must still be started from the city's page.
    await tap(P.HERO_DROP_ITEM, 'btn_go', stage);
    if (stage) {
      await tap(P.MAP_HEROFIGHTING, 'btn_ltx', 1);
      await tap(P.MAP_CITYSWEEPING, 'butn_Sweeping10');
    }
    // Closes the result of one round and waits for the window to come back with the next, where
    // the hero can be trained.
    const next = async () => {
      ManageBasis.PanelManage.getPanelById(P.COMMON_OBTAIN_SWAP)!.closeInterface();
      await pass(A_LOOK);
      await tap(P.COMMON_OBTAIN_SWAP, 'btn_train');
    };
    // The sweep starts with 12,000 food. The further 100,000 arrive only now, so the rounds below
    // show that it continues after a stop.
    changePlayer(server, player, (context) => changeAttribute(context, FOOD, 100_000));
    await next();
    await next();
    // The window was opened with `lackIdx: 2`, and of the four slots only the second is expected
    // to be trained.
    expect(heroById(player, HeroId.LEANDROS)!.trained).toEqual([0, 1, 0, 0]);
  },
);

it('a paid star card gives the souls of its hero, even if another hero is featured by then', async () => {
  // Set before `enter`, so that the server has it when the client logs in.
  startedByHand(server)[WHEEL] = 0;
  const { player } = await enter('a patron', 5, (context) => give(context, `4:${HeroId.RASHAD}:1`));
  const { activityId } = ActivityLogic.inst.getDataByPanelID(P.ACTIVITY_HERO_RECRUIT)!;
  settleOrder(server, placeOrder(new Context(server, player), 5202, `${activityId}_4002`).order.id);
  // The order matters: the card is paid while the first hero is featured, and only then is the
  // featured hero changed.
  sendActivityChangeHeroReq();
  await open(P.ACTIVITY_RECRUIT_GIFT);
  // Closes notices of the login, which may have covered the window.
  await closeAll();
  await open(P.ACTIVITY_RECRUIT_GIFT);
  const { PanelManage } = ManageBasis;
  await tap(P.ACTIVITY_RECRUIT_GIFT, 'card_0/lst_itemcost/Com_Slot_Default');
  const tip = PanelManage.getPanelById(P.COMMON_ITEM_VIEWINFOPOPUP)!;
  const promised = tip.panelData.str;
  tip.closeInterface();
  await tap(P.ACTIVITY_RECRUIT_GIFT, 'card_0/btn_cost');
  const { item: shown } = PanelManage.getPanelById(P.COMMON_OBTAIN_DIALOG)!.panelData;
  // The tip names the item with a count of 0, so only its id can be compared with the prize. The
  // 15 pieces are checked in the prize window and in the bag.
  expect([promised, shown, countInBag(player, 70011)]).toEqual(['3:70011:0', ['3:70011:15', '3:10001:60'], 15]);
});

it('a button for several actions takes the price that it shows, also if only some can be paid', async () => {
  const { player } = await enter('a payer', 60, (context) => {
    attributesOf(context.player)[SILVER] = 100_000;
    give(context, '3:410011:1,3:410022:1,3:20024:100,3:20651:4,3:20622:4,3:141001:20,3:10028:4');
    // Puts all pieces into suit 1, the suit that the first window below is opened for.
    for (const piece of Object.values(equipmentOf(context.player).pieces)) piece.suit = 1;
    const grown = { level: 50, star: 6, job: [101, 101012], skills: [6, 1, 11, 1] };
    Object.assign(heroById(context.player, HeroId.LEANDROS)!, grown);
    for (const troop of Object.values(troopsOf(context.player))) troop.star = 6;
    context.player.slice('campaign', () => ({}) as Record<string, { heroStars: number[] }>)[1].heroStars = [3, 3, 3];
  });
  await loadPanelCode();
  // Starts from a cleared screen and taps the buttons in `first` one after the other, to bring the
  // window into the state that `press` needs.
  const show = async (window: P, record: object, ...first: string[]) => {
    await closeAll();
    openPanel(window, record);
    await pass(A_LOOK);
    for (const button of first) await tap(window, button);
  };
  /** Presses a button. Returns the prices shown before, and how many of each item were spent. */
  const press = async (window: P, button: string, price: string, ...items: number[]) => {
    const read: number[] = [];
    targetsIn(ManageBasis.PanelManage.getPanelById(window)!, '', ({ text }, path) => {
      // `price` is part of a regular expression matched against the end of the path. The dot in
      // `com_costMore.` stands for one more character, so it can find several prices at once.
      if (new RegExp(`/${price}$`).test(path))
        read.push(
          Number(
            text
              .replace(/\[[^\]]*\]/g, '')
              .split('/')
              .at(-1),
          ),
        );
    });
    // Prices and counts are both read before the tap, since the action changes them.
    const before = items.map((item) => countInBag(player, item));
    await tap(window, button);
    // Some actions run in several steps, so the test waits until the last step is done.
    await pass(A_LOOK);
    return [read, items.map((item, i) => before[i] - countInBag(player, item))];
  };
  // Expected result when the shown prices equal the amounts spent: `both(7000, 3)` gives `[[7000,
  // 3], [7000, 3]]`.
  const both = (...amounts: number[]) => [amounts, amounts];
  await show(P.BAG_INTENSIFY, { suitId: 1 });
  expect(await press(P.BAG_INTENSIFY, 'btn_upmore', 'list_costMore/.*text_cost', SILVER)).toEqual(both(4500));
  expect(await press(P.BAG_INTENSIFY, 'btn_upall', 'com_costAll', SILVER)).toEqual(both(2100));
  await show(P.HERO_CAMP_UI, { type: 0, selectID: 1001, tab: 2 });
  // The two presses take 58 + 38 = 96 pieces, so the 100 given at the start cover both.
  expect(await press(P.HERO_CAMP_UI, 'btn_UpLevel10', 'com_costMore', 20024)).toEqual(both(58));
  expect(await press(P.HERO_CAMP_UI, 'btn_UpLevelAll', 'com_costAll', 20024)).toEqual(both(38));
  await show(P.HERO_CAMP_UI, { type: 0, selectID: 1001, tab: 6 });
  expect(await press(P.HERO_CAMP_UI, 'btn_UpTalent_ltx2', 'com_costMore.', SILVER, 141001)).toEqual(both(10_000, 18));
  await show(P.HERO_CAMP_UI, { type: 0, selectID: 1001, tab: 7 });
  expect(await press(P.HERO_CAMP_UI, 'btn_Up_one', 'com_costMore.', SILVER, 20651)).toEqual(both(7000, 3));
  // `btn_item1` opens a second window, and the press below happens in that one.
  await show(P.HERO_CAMP_UI, { type: 1, tab: 4 }, 'btn_item1');
  expect(await press(P.CAMP_SUPSKILL_SITE, 'btn_ltx2', 'com_costMore.', SILVER, 20622)).toEqual(both(34_000, 4));
  // The first tap uses the free visits, so that the second tap has a price.
  await show(P.MAP_HEROFIGHTING, { cityId: 1 }, 'baifang10_ltx');
  expect(await press(P.MAP_HEROFIGHTING, 'baifang10_ltx', 'com_costMore', 10028)).toEqual(both(4));
  // Emptied first, so that the player has exactly 1700 food. The first sweep takes 1000 and leaves
  // 700, from which the second takes 500.
  attributesOf(player)[FOOD] = 0;
  changePlayer(server, player, (context) => changeAttribute(context, FOOD, 1700));
  await show(P.MAP_CITYSWEEPING, { fbid: heroFightId(1, 1), neddItemID: 60101, neddItemNum: 3 });
  expect(await press(P.MAP_CITYSWEEPING, 'butn_Sweeping10', 'text_swCost3', FOOD)).toEqual(both(1000));
  await show(P.MAP_CITYSWEEPING, { fbid: heroFightId(1, 1) });
  expect(await press(P.MAP_CITYSWEEPING, 'butn_Sweeping10', 'text_swCost2', FOOD)).toEqual(both(500));
});
