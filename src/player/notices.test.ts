/*
 * Hands server notices to `PlayerLogic` and answers the message boxes that they open, then checks
 * which scene change follows. The panels run in the `world` from `startPanels`, while `scenes`
 * takes the place of the scene manager and records the calls. Both are set up once, so recorded
 * calls add up from test to test.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { TemplateReader } from '../core/TemplateReader';
import type { World } from '../engine/testing/headless';
import { PanelManage } from '../ui/framework/PanelManage';
import { startPanels } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import { PlayerLogic } from './PlayerLogic';
import { partOf } from '../core/testing/partOf';

let world: World;
const scenes = { CurrSceneID: SceneType.HOME, visible: true, changeScene: vi.fn(), ComeBackScene: vi.fn() };

beforeAll(() => {
  world = startPanels();
  ManageBasis.SceneManage = partOf(scenes);
});

/** Taps the button of the only message box and returns the button's caption. */
function confirm(): string {
  // Takes the first box in the map, so a box still open from an earlier notice would be tapped
  // instead of the new one.
  const [{ com }] = [...PanelManage.inst.getPanelById(PanelManageIdx.COMMON_MESSAGEBOX)!.BoxShowMap.values()];
  const button = com.getChild('butn_ok_ltx');
  const { title } = button;
  button.dispatch('click');
  world.advance(500);
  return title;
}

it('an urgent notice about play time logs the player out, others do not', () => {
  PlayerLogic.getAntiAddiction({ reason: 2, remaining: 0, message: 'Take a rest' });
  // The empty list shows that reason 2 changed no scene, so the single call expected below belongs
  // to reason 1.
  expect([confirm(), scenes.changeScene.mock.calls]).toEqual([TemplateReader.getLanguageById(105436), []]);
  PlayerLogic.getAntiAddiction({ reason: 1, remaining: 0, message: 'Enough for today' });
  expect([confirm(), scenes.changeScene.mock.calls]).toEqual([
    TemplateReader.getLanguageById(105435),
    [[SceneType.LOGIN, true]],
  ]);
});

it('leaves the field map when its maintenance begins', () => {
  scenes.CurrSceneID = SceneType.RMAP;
  PlayerLogic.recvReturnQinHuangTreasureStatus({ treasureStatus: 1 });
  confirm();
  expect(scenes.ComeBackScene).toHaveBeenCalledTimes(1);
});
