/*
 * Drives the tower window with simulated taps and a simulated clock, and checks what it shows and
 * requests. Most replies are built by encoding and decoding a message, then handed straight to a
 * `TowerLogic` handler, which stores them in `TowerData` and raises the event that redraws the
 * window. Panels, spies and `TowerData.inst` are shared, and no step here resets them between
 * tests, so each test sets up the state it relies on.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import type { World } from '../../engine/testing/headless';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import type { UiObject } from '../../engine/ui/UiObject';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { VipData } from '../../shop/vip/VipData';
import { decode, encode, Proto } from '../../proto/Proto';
import '../../pvp/contestRegister';
import { opensPanel } from '../../ui/framework/panelRequests';
import { childAt, isShown, loadPanelCode, rowOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import './register';
import { TowerData } from './TowerData';
import { TowerLogic } from './TowerLogic';
import { partOf } from '../../core/testing/partOf';

Object.assign(ManageBasis.classes, { PlayerHeadFrameLogic });

let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  catchRequests();
  ManageBasis.GameSocket = partOf({ isConnected: () => true, canSend: () => true });
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
});

/**
 * Advances the clock before the tap so that pending drawing is finished, and after it so that the
 * result is on the screen.
 */
function tap(object: UiObject): void {
  world.advance(1000);
  world.tap(object);
  world.advance(1000);
}

// The tap must come within `MS_TO_NOTICE` of the arrival, so this test calls `world.tap` directly:
// the `tap` helper would first let 1000 ms pass.
it('the attack button refuses a target that arrived just before the tap', () => {
  vi.spyOn(TowerData, 'isStart', 'get').mockReturnValue(true);
  vi.spyOn(VipData, 'getSurplusValue').mockReturnValue(3);
  const fight = vi.spyOn(CampaginLogic, 'reqBattleInfo').mockReturnValue(false);
  const { lowestLayer } = TowerData.inst;
  const team = { playerUid: BigInt(CharData.playerUid), index: 1, first: 1001, heroStr: '1,2' };
  const name = 'ProtoCampaign.CampaignTowerForeverInfoResp';
  openPanel(P.TOWER_MAIN);
  TowerLogic.recvCampaignTowerForeverInfoResp(decode(name, encode(name, { ownTowerForeverObj: [team] })));
  // Draws the lowest layer with its former occupant. A position drawn for the first time counts as
  // unchanged for long, so without this step the newcomer would not count as just arrived.
  world.advance(1000);
  // The newcomer stands at position 1 of the lowest layer, which is where the reserve row's first
  // line leads.
  const comes = { playerUid: 99n, index: 1, first: 1002, heroStr: '3', layer: lowestLayer, position: 1 };
  const moved = 'ProtoCampaign.CampaignBattleTowerForeverResp';
  TowerLogic.recvCampaignBattleTowerForeverResp(decode(moved, encode(moved, { towerForeverObj: [comes] })));
  // Finds the row anew for each press, since the list may have redrawn it, and returns the total
  // number of fights requested so far.
  const press = () => {
    const rows = childAt<UiList>(viewOf(P.TOWER_MAIN), 'lst_tower').children as UiComponent[];
    const reserve = rows.find((row) => row.name === 'layer_reserve')!;
    world.tap(childAt(childAt(reserve, 'img_line1'), 'btn_battle'));
    return fight.mock.calls.length;
  };
  expect(press()).toBe(0);
  // `hasJustChanged` compares with a strict "less than", so a full 1000 ms after the arrival the
  // same tap goes through.
  world.advance(1000);
  expect(press()).toBe(1);
});

it('a tap on a team or its picture shows the team', () => {
  openPanel(P.TOWER_MAIN);
  world.advance(1000);
  const layers = childAt<UiList>(viewOf(P.TOWER_MAIN), 'lst_tower').children;
  // The picture lies inside the place that has the click handler, so the tap must reach that
  // handler without opening the item window as well.
  tap(childAt(rowOf(layers[1] as UiComponent, 'lst_team', 1), 'slot'));
  expect([isShown(P.COMMON_TEAM_VIEW), isShown(P.COMMON_ITEM_VIEWINFOPOPUP)]).toEqual([true, false]);
});

it('the result of a fight has a button that requests the reports', () => {
  openPanel(P.GODOFWAR_SETTLEMENT, { type: 3, style: 4, aryChande: [] });
  tap(childAt(viewOf(P.GODOFWAR_SETTLEMENT), 'btn_report'));
  expect(sent.at(-1)?.[0]).toBe(Proto.API.ProtoCampaign_CampaignTowerForeverWarReportReq);
});

it("shows new heroes and power of the player's team at its position", () => {
  const team = { playerUid: BigInt(CharData.playerUid), index: 2, layer: 7, position: 3, heroStr: '1,2,3,-1,-1,-1' };
  const name = 'ProtoCampaign.CampaignTowerForeverInfoResp';
  TowerData.inst.init(decode(name, encode(name, { towerForeverObj: [team], ownTowerForeverObj: [team] })));
  // The strict comparison with the number 4 means that uids must be parsed from `heroStr` before
  // the lookup. Empty slots (-1) find no hero and add nothing.
  vi.spyOn(HeroData, 'getHeroByUid').mockImplementation((uid) => (uid === 4 ? partOf({ strength: 100 }) : undefined));
  CharData.m_DrumPower = 50;
  TowerData.inst.updateHeroInfo(2, '4,-1,-1,-1,-1,-1');
  // Power is 100 from the single hero plus 50 from `m_DrumPower`. Reading it by layer and position
  // shows that the tower's entry changed, not just the player's own list.
  expect(TowerData.inst.getEnemyInfo(7, 3)).toMatchObject({ heroStr: '4,-1,-1,-1,-1,-1', power: 150 });
});

it('updates the open ranking, also when a new season has emptied the tower', () => {
  const rank = (lords: string[], opens: boolean) => {
    const name = 'ProtoCampaign.CampaignTowerForeverRankResp';
    const towerForeverObj = lords.map((lord, i) => ({ name: lord, layer: 1, playerUid: BigInt(i + 1) }));
    // Set before the handler runs, because `onRanking` asks `mayOpenPanel` whether to open the
    // ranking or only update an open one.
    Requests.answered = opens ? opensPanel() : undefined;
    TowerLogic.recvCampaignTowerForeverRankResp(decode(name, encode(name, { towerForeverObj })));
    world.advance(500);
    return childAt(rowOf(viewOf(P.COMMON_RANKING), 'lst_content', 0), 'text_name').text;
  };
  ManageBasis.LegionLogic = partOf({ formatLegionFlagName: (name: string) => name });
  openPanel(P.TOWER_MAIN);
  // The calls run in order: the first opens the ranking, and the other two can only update that
  // open window.
  expect([rank(['Anna'], true), rank(['Boris'], false), rank([], false)]).toEqual(['Anna', 'Boris', '--']);
});

it('the selected team stays selected when the server sends the tower again', () => {
  vi.spyOn(CharData, 'lv', 'get').mockReturnValue(100);
  const name = 'ProtoCampaign.CampaignTowerForeverInfoResp';
  // Both teams need a `first` hero, because a tap on a team without one opens the window for
  // choosing heroes instead of selecting it.
  const ownTowerForeverObj = [1, 2].map((index) => ({ playerUid: BigInt(CharData.playerUid), index, first: 1001 }));
  const receiveTeams = () =>
    TowerLogic.recvCampaignTowerForeverInfoResp(decode(name, encode(name, { ownTowerForeverObj })));
  openPanel(P.TOWER_MAIN);
  receiveTeams();
  const teams = childAt<UiList>(viewOf(P.TOWER_MAIN), 'lst_team');
  tap(teams.children[1]);
  receiveTeams();
  // Index 1 is team 2. Falling back to the player's first team after the second reply would give
  // 0.
  expect(teams.selectedIndex).toBe(1);
});
