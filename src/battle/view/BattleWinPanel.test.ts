import { expect, it, vi } from 'vitest';
import { BattleType } from '../../core/BattleType';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { stage } from '../../engine/Stage';
import { CharData } from '../../player/CharData';
import '../../player/testing/player';
import { loadPanelCode, pageOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import { PanelManage } from '../../ui/framework/PanelManage';
import '../../ui/widgets/register';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { offerNextBattle } from '../nextBattles';
import '../register';

const { BATTLE_WIN, COMMON_MESSAGEBOX } = PanelManageIdx;
const SOON = 15_000;

const victory = (type: BattleType, params = '') =>
  ({
    playType: 1,
    type,
    next: 2,
    star: 3,
    instId: 1,
    fallskillhurt: 0,
    atkBaseNow: { playerUid: '0', heroNum: 1 },
    getUnitsByType: () => [],
    resultServer: { level: CharData.lv, dropStr: '', params },
  }) as never;

it.each([
  ['a better place', '1:2:9:5', false],
  ['the first place of his own', '1:2:0:5', false],
  ['the place that he had', '1:2:5:5', true],
])('a victory in the arena shows %s', async (_what, params, stays) => {
  await loadPanelCode();
  const world = startPanels();
  openPanel(BATTLE_WIN, { data: victory(BattleType.COMBAT_TYPE_JJC, params) });
  world.advance(50);
  const STAYS = 4;
  expect(pageOf(viewOf(BATTLE_WIN), 'c_reward') === STAYS).toBe(stays);
});

it('the next battle starts automatically, but not while the game is hidden or a message box is open', async () => {
  await loadPanelCode();
  const world = startPanels();
  Object.assign(ManageBasis.classes, { WorldMapData });
  const start = vi.fn();
  offerNextBattle(BattleType.COMBAT_TYPE_ZX, { possible: () => true, start });
  vi.spyOn(FunctionManage.inst, 'getOpenLV').mockReturnValue(1);
  vi.spyOn(CharData, 'armyFood', 'get').mockReturnValue(1e9);
  openPanel(BATTLE_WIN, { data: victory(BattleType.COMBAT_TYPE_ZX) });
  stage.setShown(false);
  world.advance(SOON);
  stage.setShown(true);
  openPanel(COMMON_MESSAGEBOX, { content: 'The pictures are slow.' });
  world.advance(SOON);
  expect(start).not.toHaveBeenCalled();
  PanelManage.inst.hidePanel(COMMON_MESSAGEBOX);
  world.advance(SOON);
  expect(start).toHaveBeenCalledOnce();
});
