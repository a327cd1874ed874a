/*
 * Drives the temple pages without a server or a real screen: replies are built by hand, passed to
 * the receiving functions, and the result is read from the state objects or from the opened views.
 * Two cases check bare logic; the others open a panel, click its children and move a simulated
 * world forward before they look. The logic classes, `TempleData` and the managers are shared by
 * the whole file, so a case first loads the state it needs and does not rely on what an earlier
 * one left. Cases that replace methods of these shared objects restore them at the end.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import type { World } from '../engine/testing/headless';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { BagData } from '../items/BagData';
import { decode } from '../proto/Proto';
import type { Page } from '../ui/framework/Page';
import { PanelManage } from '../ui/framework/PanelManage';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { childAt, loadPanelCode, pageOf, rowOf, startPanels, viewOf } from '../ui/framework/testing/panels';
import { DrumSpectrumDt } from './DrumSpectrumDt';
import { TempleArtifactLogic } from './TempleArtifactLogic';
import { TempleData } from './TempleData';
import '../player/testing/player';
import '../ui/widgets/register';
import './temple/register';

/**
 * Simulated time for the panels. `advance` moves it by milliseconds and `frame` by one frame, so
 * the cases never wait for a real timer.
 */
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  // Merges a stub into the class registry, so that other entries stay. A lookup of any building
  // finds nothing here.
  Object.assign(ManageBasis.classes, { BuildData: { getBuildInfoByBuildID: () => null } });
});

/**
 * Decoding zero bytes gives a reply with default values in its fields; the assigned ones then
 * replace them. `musicScoreInfos` has one "steps:voices" entry per score, separated by commas,
 * with one digit for each of the six voices.
 */
const answer = (type: number, musicScoreInfos: string) =>
  Object.assign(decode('ProtoPlayer.PlayerOperateZhanguMusicScoreResp', new Uint8Array()), {
    type,
    musicScoreInfos,
    sign: '1:0:0:0:0:0',
  });

/**
 * Works like `answer`: a case names the fields it cares about, and the others keep their decoded
 * defaults.
 */
const infoWith = (fields: object) => Object.assign(decode('ProtoWeapon.WeaponGetInfoResp', new Uint8Array()), fields);

it('reports what the latest reply has changed, and in which score', () => {
  const scores = new DrumSpectrumDt();
  // With ten steps per star, the first score is one step before its first star, the second one
  // step before its second star, and the third in the middle of a star.
  scores.init(answer(0, '9:111111,19:111111,13:000000,0:000000,0:000000,0:000000'));
  const kinds = [
    [1, '10:000000', 3],
    [2, '20:000000', 2],
    [3, '14:000000', 1],
    [1, '0:000000', 0],
  ] as const;
  // From 9 to 10 steps the first star is completed (3), from 19 to 20 the second star (2), and
  // from 13 to 14 no star (1). The last reply sets the first score back from 10 steps to 0, which
  // counts as no gain (0).
  for (const [type, info, kind] of kinds) {
    scores.update(answer(type, info));
    expect(scores.curState, info).toBe(kind);
    // `type` counts scores from 1, `changed` from 0. A reply of type 2 therefore reports index 1.
    expect(scores.changed).toBe(type - 1);
  }
  expect(scores.upPropArr).toEqual([]);
  // The score had no active voice before, so the two digits 1 are both new. `changeActs` gives
  // their positions, counted from 0 at the left.
  scores.update(answer(1, '0:010010'));
  expect(scores.dts[0].changeActs).toEqual([1, 4]);
  expect(scores.actPropArr).toHaveLength(2);
  expect(scores.getMinIdx()).toBe(0);
});

// The columns are oils in the bag, present level, offered levels and their price. With 9 oils only
// one level is affordable, so the offer falls back to five levels for 25. From level 28, only 29
// and 30 remain, which cost 24 + 25 = 49.
it('offers several levels at once if the bag can pay for them, otherwise five, but none above the highest', () => {
  // Levels up to 10 cost five oils each; after that, every level costs one oil more than the previous one.
  const offers = [
    [0, 1, 5, 25],
    [9, 1, 5, 25],
    [10, 1, 2, 10],
    [19, 1, 3, 15],
    [25, 1, 5, 25],
    [125, 28, 2, 49],
    [125, 29, 1, 25],
  ];
  // Without the third argument `getLv` returns the number of levels, with 1 their price. Both are
  // compared together, and a failure names the number of oils.
  for (const [count, level, steps, price] of offers)
    expect([TempleArtifactLogic.getLv(count, level), TempleArtifactLogic.getLv(count, level, 1)], `${count}`).toEqual([
      steps,
      price,
    ]);
});

it('selects the stones of the lowest level for melting and moves them to the top of the list', () => {
  // Stones 1 to 30 have level 2, and 31 and 32 have level 1. The cheapest materials thus arrive
  // last, and the list has to be sorted to show them first.
  const stones = Array.from({ length: 32 }, (_, i) => ({
    stoneUid: BigInt(i + 1),
    stoneLv: i < 30 ? 2 : 1,
    stoneExp: 0,
    funid: 1,
  }));
  // Stone 1 sits in site 101, so it is the target and not a loose stone.
  const info = { weaponInfos: [{ weaponId: 101, stoneUid: 1n }], stoneInfos: stones };
  TempleArtifactLogic.WeaponInfoInit(infoWith(info));
  openPanel(PanelManageIdx.TEMPLE_ARTIFACT_DETAIL, { id: 100, idx: 1 });
  const view = viewOf(PanelManageIdx.TEMPLE_ARTIFACT_DETAIL);
  childAt<UiList>(view, 'lst_type').rowAt(2).dispatch('click');
  childAt(view, 'btn_getStone').dispatch('click');
  world.advance(50);
  const [box] = PanelManage.inst.getPanelById(PanelManageIdx.COMMON_MESSAGEBOX)!.BoxShowMap.values();
  // The materials are chosen in the handler of this button, so nothing is selected until the
  // question is confirmed.
  box.com.getChild('butn_ok_ltx').dispatch('click');
  const first = [0, 1, 2].map((i) => rowOf(view, 'lst_stone', i));
  // Stone 2 has the same level as the target and would be allowed too. It stays unselected because
  // stones 31 and 32 already give the experience for the next level.
  expect(first.map((slot) => [slot.name, pageOf(slot, 'c_choose')])).toEqual([
    ['stone_31', 1],
    ['stone_32', 1],
    ['stone_2', 0],
  ]);
});

it('adds new stones to the open list and keeps the selection', () => {
  const { TEMPLE_ARTIFACT_DETAIL } = PanelManageIdx;
  const stones = (count: number) =>
    Array.from({ length: count }, (_, i) => ({ stoneUid: BigInt(i + 1), stoneLv: 1, stoneExp: 0, funid: 1 }));
  const info = (count: number) =>
    infoWith({ weaponInfos: [{ weaponId: 101, stoneUid: 1n }], stoneInfos: stones(count) });
  TempleArtifactLogic.recvInfo(info(1));
  openPanel(TEMPLE_ARTIFACT_DETAIL, { id: 100, idx: 1 });
  const view = viewOf(TEMPLE_ARTIFACT_DETAIL);
  const chosen = () => [0, 1].map((i) => pageOf(rowOf(view, 'lst_stone', i), 'c_choose'));
  childAt<UiList>(view, 'lst_type').rowAt(2).dispatch('click');
  // The one stone is set into the artifact, so no loose stone is left that could be melted.
  expect(childAt(view, 'btn_getStone').enabled).toBe(false);
  TempleArtifactLogic.recvStones({ stoneInfos: stones(3) });
  expect(childAt(view, 'btn_getStone').enabled).toBe(true);
  // Row 1 is stone 3, as the loose stones begin with stone 2.
  rowOf(view, 'lst_stone', 1).dispatch('click');
  expect(chosen()).toEqual([0, 1]);
  // An update chooses the target again, which empties the materials. They are then restored by
  // uid, provided that the target is still the same stone.
  TempleArtifactLogic.recvStones({ stoneInfos: stones(4) });
  expect(chosen()).toEqual([0, 1]);
  TempleArtifactLogic.recvInfo(info(4));
  expect(chosen(), 'after reconnecting').toEqual([0, 1]);
});

it('adds stones of a partial update to the others, and lists all stones once a site is selected', () => {
  const { TEMPLE_ARTIFACT_DETAIL } = PanelManageIdx;
  const stone = (uid: number) => ({ stoneUid: BigInt(uid), stoneLv: 1, stoneExp: 0, funid: 1 });
  const stones = Array.from({ length: 210 }, (_, i) => stone(i + 1));
  TempleArtifactLogic.recvInfo(infoWith({ weaponInfos: [{ weaponId: 102, stoneUid: 1n }], stoneInfos: stones }));
  TempleArtifactLogic.recvStones({ stoneInfos: [stone(211)] });
  // If the partial update replaced the whole list, stone 1 would be gone and its site would appear
  // empty.
  expect(TempleArtifactLogic.stoneAt(102)).toBeDefined();
  openPanel(TEMPLE_ARTIFACT_DETAIL, { id: 100, idx: 1 });
  const view = viewOf(TEMPLE_ARTIFACT_DETAIL);
  const list = childAt<UiList>(view, 'lst_stone');
  childAt<UiList>(view, 'lst_type').rowAt(2).dispatch('click');
  // Of 211 stones, 210 are loose. Before a site is tapped, the list stops at 200.
  expect(list.numItems).toBe(200);
  childAt(view, 'btn_item2').dispatch('click');
  expect(list.numItems).toBe(210);
});

it('scrolls through all attributes of the next star, even while the player refines', () => {
  const artifact = { id: 100, rank: 5, propMap: {} };
  const info = infoWith({ powerInfo: [artifact] });
  TempleArtifactLogic.recvInfo(info);
  openPanel(PanelManageIdx.TEMPLE_ARTIFACT_DETAIL, { id: 100, idx: 1 });
  const view = viewOf(PanelManageIdx.TEMPLE_ARTIFACT_DETAIL);
  childAt<UiList>(view, 'lst_type').rowAt(3).dispatch('click');
  // Collects the distinct texts seen, one sample per second. If a redraw started the scrolling
  // from the beginning, the set would hold fewer than the two texts expected.
  const texts = new Set<string>();
  for (let i = 0; i < 5; i++) {
    // For each refining, the server first sends the new state of the artifacts and then the reply.
    TempleArtifactLogic.recvInfo(info);
    TempleArtifactLogic.recvQuenching({ weaponId: 100, rank: 5, propMap: { atk: i } });
    world.advance(1000);
    texts.add(childAt(view, 'txt_Scroll').text);
  }
  expect(texts.size).toBe(2);
});

it('shows the total gain when several levels are raised at once', () => {
  const { TEMPLE_INFO } = PanelManageIdx;
  // Lets the click pass whether or not the function is unlocked for the player.
  const open = vi.spyOn(FunctionManage.inst, 'IsOpenAndPrompt').mockReturnValue(true);
  // Catches the floating texts instead of showing them, so that their content can be read below.
  const floats = vi.spyOn(CommonLabelController, 'addController').mockImplementation(() => {});
  TempleArtifactLogic.recvInfo(infoWith({ lv: 1 }));
  openPanel(TEMPLE_INFO, { idx: 0 });
  childAt<Page>(viewOf(TEMPLE_INFO), 'TempleArtifact').view.getChild('btn_addFive').dispatch('click');
  TempleArtifactLogic.recvLevel(infoWith({ lv: 4 }));
  const { aryItem } = floats.mock.calls[0][0].mapParam as { aryItem: { des: string }[] };
  // The gains cover the three levels from 1 to 4 in one message, not one message per level.
  expect(aryItem.map(({ des }) => des)).toEqual(['Attack +18', 'Defence +12', 'Health +180']);
  PanelManage.inst.hidePanel(TEMPLE_INFO);
  for (const mock of [open, floats]) mock.mockRestore();
});

it('updates the red dots of an open page when new items arrive', () => {
  const { TEMPLE_INFO, TEMPLE_DRUMSPECTRUM } = PanelManageIdx;
  const scores = (TempleData.drumSpectrumDt = new DrumSpectrumDt());
  // `sign` stands after the spread and so replaces the one from `answer`: here the first two
  // entries are 1.
  scores.init({ ...answer(0, Array.from({ length: 6 }, () => '0:000000').join()), sign: '1:1:0:0:0:0' });
  const mount = { Act: [11, 12], Sel: 11, Idx: 1, Exp: 0, SkillAry: [1], mountStar: {} };
  // Both stubs below read this variable at the time of the call, so one assignment fills or
  // empties the player's whole stock.
  let held = 0;
  Object.assign(ManageBasis.CharData, { lv: 90, mount, m_mountSkillAry: [1], getResValue: () => held });
  const { inst } = FunctionManage;
  const open = [vi.spyOn(inst, 'IsOpen'), vi.spyOn(inst, 'IsOpenAndPrompt')].map((one) => one.mockReturnValue(true));
  const bag = vi.spyOn(BagData.inst, 'getItemNum').mockImplementation(() => held);
  const cases = [
    [TEMPLE_INFO, { idx: 1 }, 'TempleGodBeastPart', ['btn_Right', 'btn_upStar']],
    [TEMPLE_INFO, { idx: 2 }, 'TempleDrumPart', ['btn_drumspectrum2', 'btn_drumspectrum3']],
    [TEMPLE_DRUMSPECTRUM, { tab: 1 }, '', ['btn_add_r', 'btn_cost1']],
  ] as const;
  for (const [panel, record, page, places] of cases) {
    held = 0;
    openPanel(panel, record);
    // An empty page name means that the buttons lie directly in the panel and not in a page inside
    // it.
    const view = page ? childAt<Page>(viewOf(panel), page).view : viewOf(panel);
    const dots = () => places.map((place) => childAt(view, place).isRedPointShown);
    expect(dots(), page).toEqual([false, false]);
    held = 5000;
    // The panel is not opened again: the event and one frame must be enough to bring the dots up
    // to date.
    GameEventManager.event(GameEventType.BAG_UPDATE);
    world.frame();
    expect(dots(), page).toEqual([true, true]);
    PanelManage.inst.hidePanel(panel);
  }
  // A beast that can now be activated moves to the top of the list, and the selected beast stays selected.
  const { TEMPLE_GODBEASTLLLUSTRATION } = PanelManageIdx;
  held = 0;
  openPanel(TEMPLE_GODBEASTLLLUSTRATION, { tab: 12 });
  const beasts = viewOf(TEMPLE_GODBEASTLLLUSTRATION);
  // The name in the first row, and the name of the selected beast.
  const names = () => [childAt(rowOf(beasts, 'lst_item', 0), 'text_horseName').text, childAt(beasts, 'text_Name').text];
  expect(names()).toEqual(['Azure Dragon', 'Stone Tortoise']);
  held = 5000;
  GameEventManager.event(GameEventType.BAG_UPDATE);
  world.frame();
  expect(names()).toEqual(['Ember Phoenix', 'Stone Tortoise']);
  // Riding another beast must not change the order of the list.
  held = 0;
  openPanel(TEMPLE_GODBEASTLLLUSTRATION, { tab: 12 });
  // Changes the object that was handed to `CharData`, so the page finds the new value there when
  // the event arrives.
  mount.Sel = 12;
  GameEventManager.event(GameEventType.PLAYER_ATTR_UPDATE);
  world.frame();
  expect(names()).toEqual(['Azure Dragon', 'Stone Tortoise']);
  for (const mock of [bag, ...open]) mock.mockRestore();
});

it('plays the flash of a new star at its position', () => {
  const { TEMPLE_HORSE_STAR_UP, TEMPLE_SPECTRUMLAYER } = PanelManageIdx;
  const scores = (TempleData.drumSpectrumDt = new DrumSpectrumDt());
  // Twenty steps make two stars, which is why the second case looks at `lod_s2`.
  scores.init(answer(0, '20:000000,0:000000'));
  const cases = [
    [TEMPLE_HORSE_STAR_UP, { star: 3, horseid: 11 }, 'com_star', 'lod_s3', 1100],
    [TEMPLE_SPECTRUMLAYER, { tab: 1, param: '0' }, 'com_skill2/star', 'lod_s2', 2100],
  ] as const;
  for (const [panel, record, path, place, after] of cases) {
    openPanel(panel, record);
    world.advance(after);
    const stars = childAt<UiComponent>(viewOf(panel), path);
    const star = childAt(stars, place);
    // The flash is added on top of the stars, so it is the last child of their container.
    const flash = stars.children.at(-1)!;
    expect([flash.visible, flash.x, flash.y], place).toEqual([true, star.x + star.width / 2, star.y + star.height / 2]);
    // Makes sure that the stars are really laid out side by side. If they all lay at the same
    // place, a flash at the wrong star would pass the check above.
    expect(star.x, place).toBeGreaterThan(childAt(stars, 'lod_s1').x);
    PanelManage.inst.hidePanel(panel);
  }
});
