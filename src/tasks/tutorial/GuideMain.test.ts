import { expect, it, onTestFinished, vi } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { SceneType } from '../../core/SceneType';
import { catchRequests } from '../../core/testing/sentRequests';
import { CharData } from '../../player/CharData';
import { loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import '../register';
import { GuideMain } from './GuideMain';

const OF_TASKS = 401;
const OF_CITY_WARS = { lv: 12, step: 1601 };

it('a level that came during a lesson brings its own one, also when the first is skipped', async () => {
  await loadPanelCode();
  startPanels();
  catchRequests();
  Object.assign(ManageBasis.SceneManage, { CurrSceneID: SceneType.WMAP });
  Object.assign(ManageBasis, { CharData, GameSocket: { isConnected: () => true }, WorldMap: { inst: null } });
  Object.assign(ManageBasis.classes, { WorldMapData: { getCityHeroIdx: () => 1 } });
  const { instance } = GuideMain;
  onTestFinished(() => instance.guideOver());
  const level = vi.spyOn(CharData, 'lv', 'get').mockReturnValue(OF_CITY_WARS.lv - 1);
  instance.RunGuide(OF_TASKS);
  level.mockReturnValue(OF_CITY_WARS.lv);
  GameEventManager.event(GameEventType.GUIDE_STEP_JUMP);
  expect(instance.m_curGuideId).toBe(OF_CITY_WARS.step);
});
