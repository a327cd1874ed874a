import { expect, it, vi } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import '../../player/testing/player';
import { decode } from '../../proto/Proto';
import { PanelManage } from '../../ui/framework/PanelManage';
import { childAt, rowOf, startPanels } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { LegionLogic } from '../LegionLogic';
import '../register';
import { LegionMissionDaily } from './LegionMissionDaily';

it('a mission to take a city tells the level that opens city wars, and leads nowhere before', () => {
  startPanels({}, { lv: 11 });
  const now = ManageBasis.CharData.time;
  const mission = {
    ...decode('ProtoFaction.MissionInfo', new Uint8Array()),
    uid: 1,
    type: 1,
    reward: '',
    cityIds: ['1_0'],
  };
  LegionLogic.recvGetFactionMission({
    factionMissions: [{ ...mission, settlementTime: now + 900, refreshTime: now + 900 }],
    thisRoundPrestige: 0,
  });
  const page = new LegionMissionDaily();
  page.onDisplay();
  const go = childAt(rowOf(rowOf(page.view, 'lst_item', 0), 'lis_task_item', 0), 'btn_jump');
  expect(go.text).toBe('From Lv. 12');
  const shows = vi.spyOn(PanelManage.inst, 'showPanel').mockReturnValue(true);
  go.dispatch('click');
  expect(shows.mock.calls).toMatchObject([
    [Idx.COMMON_ITEM_ACCESSPOPUP, { memo: 'Reach level 12 to unlock City wars.' }, null, false, false],
  ]);
});
