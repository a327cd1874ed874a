/*
 * Checks when gains reach the label: at once in the city or in a finishing window, otherwise later
 * and merged. Each case sets scene and window with `look`, calls `showGains`, and reads the
 * recorded label calls through `shownLines`.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { startPanels } from '../../ui/framework/testing/panels';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { forgetGains, showGains } from './floatTexts';
import { partOf } from '../../core/testing/partOf';

const world = startPanels();
const addLabel = vi.spyOn(CommonLabelController, 'addController').mockReturnValue();
/**
 * Gives one string per label with its texts joined, so a single 'Food +1, Silver +2' proves one
 * shared call instead of two.
 */
const shownLines = () =>
  addLabel.mock.calls.map(([{ mapParam }]) => mapParam!.aryItem!.map(({ des }) => des).join(', '));

/** What the player sees: a scene and an open window. */
function look(scene: SceneType, window?: PanelManageIdx): void {
  ManageBasis.SceneManage = partOf({ CurrSceneID: scene, IsChangeScene: false });
  vi.spyOn(ManageBasis.PanelManage, 'IsPanelShow').mockImplementation((id) => id === window);
  vi.spyOn(ManageBasis.PanelManage, 'IsNoMainUIShow').mockReturnValue(!!window);
}

// Waiting gains live in a module variable of `floatTexts` and the spy is shared, so both would
// carry over into the next case.
beforeEach(() => {
  forgetGains();
  addLabel.mockClear();
});

it.each([
  ['during a battle', SceneType.BATTLE, undefined],
  ['behind the tavern', SceneType.HOME, PanelManageIdx.PUB_DLG],
])('gains of buildings that are finished %s appear together afterwards', (_, scene, window) => {
  look(scene, window);
  showGains(['Food +1'], { x: 0, y: 0 });
  world.advance(5300);
  showGains(['Silver +2'], { x: 0, y: 0 });
  world.advance(5000);
  expect(shownLines()).toEqual([]);
  look(SceneType.WMAP);
  world.advance(5000);
  expect(shownLines()).toEqual(['Food +1, Silver +2']);
});

it.each([
  ['in the city', undefined],
  ['in the window that speeds buildings up', PanelManageIdx.BUILD_UPLEVEL_CD_WND],
])('a player %s sees them at once', (_, window) => {
  // No time is advanced in this test, so the label must appear synchronously.
  look(SceneType.HOME, window);
  showGains(['Food +1'], { x: 0, y: 0 });
  expect(shownLines()).toEqual(['Food +1']);
});
