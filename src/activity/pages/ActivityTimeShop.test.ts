/*
 * Runs the shop page against a mocked clock and a fake socket. A helper receives the activity at a
 * chosen time, displays the page, taps one buy button and returns the panels that this opened. The
 * timer events afterwards work on the state left by the last such call, so the order of the steps
 * matters.
 */
import { updateActivityBaseInfo } from '../receivedActivities';
import { expect, it, vi } from 'vitest';
import { DAY } from '../../core/day';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { partOf } from '../../core/testing/partOf';
import { catchRequests, connection } from '../../core/testing/sentRequests';
import type { UiList } from '../../engine/ui/UiList';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { decode, encode } from '../../proto/codec';
import { childAt, loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { ActivityParam } from '../ActivityParam';
import '../register';
import { ActivityTimeShop } from './ActivityTimeShop';

const MARKET = 60;
const BEGINS = 100 * DAY;
const ENDS = 103 * DAY;

it('sells nothing before it begins, and sends one heartbeat as soon as it has ended', async () => {
  await loadPanelCode();
  startPanels();
  ManageBasis.CharData = CharData;
  Object.assign(ManageBasis.classes, { BagData });
  catchRequests();
  const sendHeartbeat = vi.fn();
  ManageBasis.GameSocket = partOf({ ...connection, sendHeartbeat });
  vi.spyOn(FunctionManage.inst, 'IsOpenEx').mockReturnValue(true);
  const now = vi.spyOn(CharData, 'getCurServerTime');
  const page = new ActivityTimeShop();
  const opened = vi.spyOn(ManageBasis.PanelManage, 'showPanel');
  const buyAt = (time: number, status: number) => {
    now.mockReturnValue(time);
    // The message carries times 1000 times larger than the clock's values. Showing starts one
    // `DAY` before the sale, so `BEGINS - 60` lies after `showTime` but before `startTime`.
    const [startTime, endTime, showTime] = [BEGINS, ENDS, BEGINS - DAY].map((at) => 1000 * at);
    const info = { activityId: MARKET, planid: MARKET, status, startTime, endTime, showTime, selfInfo: {} };
    updateActivityBaseInfo(
      decode('ProtoActivity.ActivityBaseInfo', encode('ProtoActivity.ActivityBaseInfo', info)),
      true,
    );
    page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: MARKET }));
    // Drops the calls recorded so far, so the result holds only the panels that this tap opens.
    opened.mockClear();
    childAt(page.view.getChild('lst_shop') as UiList, 'offer_1/btn_buy').dispatch('click');
    return opened.mock.calls.map(([id]) => id);
  };
  expect(buyAt(BEGINS - 60, 0)).toEqual([PanelManageIdx.COMMON_PROMPT_TEXT]);
  expect(buyAt(ENDS - 60, 1)).toEqual([PanelManageIdx.COMMON_MESSAGEBOX]);
  const second = () => GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_1S);
  second();
  expect(sendHeartbeat).not.toHaveBeenCalled();
  // The tick at 60 before the end had to send nothing. At 0.5 past the end, two ticks together may
  // send only one heartbeat.
  now.mockReturnValue(ENDS + 0.5);
  second();
  second();
  expect(sendHeartbeat).toHaveBeenCalledTimes(1);
});
