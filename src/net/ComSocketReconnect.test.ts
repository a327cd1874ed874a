import { expect, it, vi } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { startPanels } from '../ui/framework/testing/panels';
import { ComSocketReconnect } from './ComSocketReconnect';

it('a mended line leads out of a battle, but leaves a victory that is shown', () => {
  startPanels();
  const ComeBackScene = vi.fn();
  ManageBasis.SceneManage = { CurrSceneID: SceneType.BATTLE, ComeBackScene } as never;
  ManageBasis.ResouMapLogic = { socketReconnect: () => {} } as never;
  Object.assign(ManageBasis.classes, { CampaginLogic: { leaveCutBattle: () => {} } });
  const window = new ComSocketReconnect();
  const shown = vi.spyOn(ManageBasis.PanelManage, 'IsPanelShow');
  shown.mockImplementation((id) => id === PanelManageIdx.BATTLE_WIN);
  window.ReconnectSuccess();
  expect(ComeBackScene).not.toHaveBeenCalled();
  shown.mockReturnValue(false);
  window.ReconnectSuccess();
  expect(ComeBackScene).toHaveBeenCalledOnce();
});
