/*
 * Checks that `ReconnectSuccess` leaves a battle through `ComeBackScene` only if
 * `leaveAfterReconnect` returns true, with stubs for the scene manager, the field map and the
 * campaign logic.
 */
import { expect, it, vi } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { SceneType } from '../core/SceneType';
import { startPanels } from '../ui/framework/testing/panels';
import { ComSocketReconnect } from './ComSocketReconnect';
import { partOf } from '../core/testing/partOf';

it('a restored connection ends a battle unless its result is expected or shown', () => {
  startPanels();
  const ComeBackScene = vi.fn();
  const leaveAfterReconnect = vi.fn(() => false);
  ManageBasis.SceneManage = partOf({ CurrSceneID: SceneType.BATTLE, ComeBackScene });
  // `ReconnectSuccess` calls this in every scene, also in a battle, so the stub must exist.
  ManageBasis.ResouMapLogic = partOf({ socketReconnect: () => {} });
  Object.assign(ManageBasis.classes, { CampaginLogic: { leaveAfterReconnect } });
  const window = new ComSocketReconnect();
  window.ReconnectSuccess();
  expect(ComeBackScene).not.toHaveBeenCalled();
  leaveAfterReconnect.mockReturnValue(true);
  window.ReconnectSuccess();
  expect(ComeBackScene).toHaveBeenCalledOnce();
});
