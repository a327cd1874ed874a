/*
 * Takes `getIsAutoShowMicro` through one login by changing host page, scene and online time
 * between calls. Each check pairs the returned flag with the total of `showPanel` calls so far, so
 * the steps depend on their order.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { hostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { CharData } from '../../player/CharData';
import { activities } from '../heldActivities';
import { forgetMicro, getIsAutoShowMicro } from './autoShowMicro';
import { partOf } from '../../core/testing/partOf';

it('opens the gift for the desktop program once per login, if the host page asks for it and the player is not busy', () => {
  const scene = { CurrSceneID: SceneType.BATTLE, IsChangeScene: false };
  const showPanel = vi.fn();
  Object.assign(ManageBasis, { SceneManage: scene, PanelManage: { getPanelUIParam: () => ({}), showPanel } });
  const online = vi.spyOn(CharData, 'LoginDuration', 'get').mockReturnValue(61);
  activities.set(1, partOf({ panel: PanelManageIdx.ACTIVITY_WEIDUAN, temActivityDefine: {} }));
  onTestFinished(() => {
    for (const name of ['hasMicro', 'autoShowMicroGetAwardView']) delete hostPage[name];
  });
  const isWaiting = () => [getIsAutoShowMicro(), showPanel.mock.calls.length];

  expect(isWaiting()).toEqual([false, 0]);
  Object.assign(hostPage, { hasMicro: () => 'client.html', autoShowMicroGetAwardView: () => 60 });
  // 61 seconds exceed the delay of 60, so the battle scene alone causes the wait.
  expect(isWaiting()).toEqual([true, 0]);
  scene.CurrSceneID = SceneType.HOME;
  // At exactly 60 the `<=` comparison still waits.
  online.mockReturnValue(60);
  expect(isWaiting()).toEqual([true, 0]);
  online.mockReturnValue(61);
  // The first call opens the panel; the second stops at the counter, so the total stays 1.
  expect([isWaiting(), isWaiting()]).toEqual([
    [false, 1],
    [false, 1],
  ]);
  // Clears the counter as for a new login, so the panel opens again.
  forgetMicro();
  expect(isWaiting()).toEqual([false, 2]);
});
