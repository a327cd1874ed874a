import { expect, it, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { decode, encode } from '../../proto/codec';
import { childAt, loadPanelCode, rowOf, startPanels } from '../../ui/framework/testing/panels';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityParam } from '../ActivityParam';
import { ActivityExchangeLimitedTime } from './ActivityExchangeLimitedTime';
import '../../player/testing/player';
import '../../ui/widgets/register';

const MARKET = 22;
const SILVER = 10002;

it('leads to the stock of what an offer asks for', async () => {
  await loadPanelCode();
  startPanels();
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  const jump = vi.spyOn(ManageBasis.PanelManage, 'Jump').mockReturnValue();
  const info = { activityId: MARKET, planid: MARKET, status: 1, endTime: -1, showTime: -1, selfInfo: {} };
  ActivityLogic.updateActivityBaseInfo(
    decode('ProtoActivity.ActivityBaseInfo', encode('ProtoActivity.ActivityBaseInfo', info)),
    true,
  );
  const page = new ActivityExchangeLimitedTime();
  page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: MARKET }));
  childAt(page.m_comBase, 'btn_from').dispatch('click');
  const silver = rowOf(childAt(page.m_comBase, 'com_tips'), 'lst_item', 1);
  const ways = childAt<UiList<UiComponent>>(silver, 'lst_tips').children as UiComponent[];
  childAt(
    ways.find((way) => childAt(way, 'text_tips').text === 'Warehouse')!,
    'btn_in',
  ).dispatch('click');
  expect(jump).toHaveBeenCalledWith('-1:20913', `resID:${SILVER}`);
});
