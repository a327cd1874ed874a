/*
 * Opens the talk window, alone or above other things, and taps it while the tests move the time
 * themselves with `world.advance`. The window ignores taps until 300 ms after its text was drawn,
 * so a test must advance further than that before a tap that should count. The tests share the
 * panels that `beforeAll` starts, and check callbacks, shown panels and the direction of the
 * figures.
 */
import { Container } from 'pixi.js';
import { beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { stage } from '../../engine/Stage';
import { makeComponent } from '../../engine/testing/component';
import type { World } from '../../engine/testing/headless';
import { root } from '../../engine/ui/UiRoot';
import { CharData } from '../../player/CharData';
import { PanelManage } from '../../ui/framework/PanelManage';
import { SkeletonTemplet } from '../../ui/framework/SkeletonTemplet';
import { childAt, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../register';

let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  Object.assign(ManageBasis, { DataStatistics: { OpenPanel: () => {}, ClosePanel: () => {} } });
});

it('the second tap of a quick double tap does not skip the next text', () => {
  const finishedTexts: string[] = [];
  // Each accepted tap notes the finished text and opens the window again with one more "!".
  // `onTap` clears the callbacks before it runs them, so the callback set here during a tap is
  // kept.
  const showTalk = (talk: string) => {
    const record = PanelManage.inst.getPanelUIParam(Idx.GUIDE_DIALOG_TALK)!;
    const nextCallback = Callback.of(null, () => {
      finishedTexts.push(talk);
      showTalk(`${talk}!`);
    });
    Object.assign(record, { type: 0, side: 0, heroid: 0, talk, nextCallback });
    PanelManage.inst.showPanel(Idx.GUIDE_DIALOG_TALK, record, null, false, false);
  };
  const tap = () => viewOf(Idx.GUIDE_DIALOG_TALK).dispatch('click');
  // Covers both a newly opened window and one that was hidden and opened again, because
  // `shownSince` must start afresh each time.
  for (const _ of ['first', 'later']) {
    showTalk('Victory');
    // No frame has passed, so `shownSince` is still Infinity and the tap is ignored.
    tap();
    // A phone that was frozen for a moment handles both taps in one frame. The player has not read the text yet, so no
    // tap may end it.
    world.advance(500, 500);
    // `markShown` ran in the frame that has just passed, so 0 ms have gone by, which is below 300.
    tap();
    expect(finishedTexts).toEqual([]);
    for (const line of ['Victory', 'Victory!']) {
      // 400 ms is past the limit of 300, so the first tap counts. It draws the next text, which
      // resets `shownSince`, and the second tap is ignored.
      world.advance(400);
      tap();
      tap();
      expect(finishedTexts.splice(0)).toEqual([line]);
    }
    PanelManage.inst.hidePanel(Idx.GUIDE_DIALOG_TALK);
  }
});

it('the tap that continues also presses what lies below a tip, but not what lies below a speaking hero', () => {
  const below = makeComponent({ width: stage.width, height: stage.height });
  root.addChildAt(below, 0);
  onTestFinished(() => below.dispose());
  const pressed = vi.fn();
  below.onClick(null, pressed);
  const tapAt = (x: number, y: number) => {
    stage.input.pointerDown(1, x, y);
    stage.input.pointerUp(1, x, y);
    world.advance(1000);
  };
  const continued = vi.fn();
  const counts = () => [pressed, continued].map((spy) => spy.mock.calls.length);
  const openDialog = (type: 0 | 1) => {
    openPanel(Idx.GUIDE_DIALOG_TALK, { type, talk: 'Drill them', nextCallback: Callback.of(null, continued) });
    // Without this wait, the next tap would come too early to count.
    world.advance(1000);
  };
  openDialog(1);
  tapAt(5, 5);
  // The counts add up over the whole test: first the presses below, then the continued texts.
  expect(counts()).toEqual([1, 1]);
  openDialog(1);
  const words = childAt(viewOf(Idx.GUIDE_DIALOG_TALK), 'com_tips/text_talk').localToStage(20, 20);
  tapAt(words.x, words.y);
  // The tip's own words keep the tap from the component below, but the text still continues, and
  // only once.
  expect(counts()).toEqual([1, 2]);
  openDialog(0);
  tapAt(5, 5);
  // A speech makes the view opaque, so the number of presses stays at 1.
  expect(counts()).toEqual([1, 3]);
  PanelManage.inst.hidePanel(Idx.GUIDE_DIALOG_TALK);
});

it('a tap outside a window closes only the tip above it, not the window', () => {
  const isShown = () => [Idx.GUIDE_DIALOG_TALK, Idx.GUIDE_INPUT_NAME].map((id) => PanelManage.inst.IsPanelShow(id));
  // `closeInterface` of the name window does nothing while the player has no name.
  CharData.charName = 'Lena';
  PanelManage.inst.showPanel(Idx.GUIDE_INPUT_NAME);
  openPanel(Idx.GUIDE_DIALOG_TALK, { type: 1, talk: 'Apply to those you like', isNeedClosk: true });
  world.advance(1000);
  for (const left of [
    [false, true],
    [false, false],
  ]) {
    world.click(5, 5);
    expect(isShown()).toEqual(left);
    world.advance(1000);
  }
});

it('the two speakers face each other, whichever way their pictures look', () => {
  const figure = new Container() as Container & { play(): void };
  figure.play = () => {};
  const make = vi.spyOn(SkeletonTemplet.inst, 'createSkeleton').mockReturnValue(figure as never);
  const [{ id: heroid }] = TemplateReader.getTemplateArray(TemplateReader.HERO);
  // Read before the spy exists, so that the copies below differ from the real row only in
  // `faceTo`.
  const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroid)!;
  const rows = vi.spyOn(TemplateReader, 'getTemplateById');
  onTestFinished(() => [make, rows].forEach((spy) => spy.mockRestore()));
  const scaleOf = (side: 0 | 1, faceTo: number) => {
    rows.mockReturnValue({ ...hero, faceTo });
    openPanel(Idx.GUIDE_DIALOG_TALK, { type: 0, side, heroid, talk: 'Hail' });
    return Math.sign(childAt(viewOf(Idx.GUIDE_DIALOG_TALK), side ? 'lod_spine_pos2' : 'lod_spine_pos1').scaleX);
  };
  // With `faceTo` 0 the right figure is mirrored, with 1 the left one. The signs of the two sides
  // differ in both cases.
  expect([scaleOf(0, 0), scaleOf(1, 0), scaleOf(0, 1), scaleOf(1, 1)]).toEqual([1, -1, -1, 1]);
});
