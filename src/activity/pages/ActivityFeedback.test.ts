/*
 * Checks which pack number a claim sends after several taps, and which amount the head text names
 * on each tab. `openPage` stores the activity, displays a new page and returns its view, so each
 * test starts on the normal tab with no pack chosen. Requests are collected in `sent`, where the
 * first test reads them.
 */
import { updateActivityBaseInfo } from '../receivedActivities';
import { beforeAll, expect, it } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { BagData } from '../../items/BagData';
import { decode, encode } from '../../proto/codec';
import { childAt, isShown, loadPanelCode, rowOf, startPanels } from '../../ui/framework/testing/panels';
import { ActivityParam } from '../ActivityParam';
import { ActivityFeedback } from './ActivityFeedback';
import '../../player/testing/player';
import '../../ui/widgets/register';

const THANKS = 73;
const ACTIVITY = 5;

beforeAll(async () => {
  await loadPanelCode();
  startPanels({}, { vipLv: 5, isColorGoldSwitch: () => false, isTV: () => false });
  Object.assign(ManageBasis.classes, { BagData });
  catchRequests();
});

function openPage(): UiComponent {
  const info = {
    activityId: ACTIVITY,
    planid: THANKS,
    status: 1,
    endTime: -1,
    showTime: -1,
    selfInfo: { tempStr: { value: '100' } },
  };
  updateActivityBaseInfo(
    decode('ProtoActivity.ActivityBaseInfo', encode('ProtoActivity.ActivityBaseInfo', info)),
    true,
  );
  const page = new ActivityFeedback();
  page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: ACTIVITY }));
  return page.m_comBase;
}

it('claims the pack with the item that was tapped last, and also opens the details of that item', () => {
  const view = openPage();
  rowOf(view, 'lst_rewards', 2).dispatch('click');
  const slots = childAt<UiList<UiComponent>>(rowOf(view, 'lst_rewards', 1), 'lst_rewards');
  // This slot lies in row 1, while row 2 was tapped before. The tap must select the slot's row as
  // well as open the item's details.
  slots.rowAt(0)!.dispatch('click');
  childAt(view, 'btn_add').dispatch('click');
  expect(isShown(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP)).toBe(true);
  // Row 1 is sent as 1 + 1 = 2, while a selection left on row 2 would send 3. The whole list is
  // compared, so the taps on the row and the slot must not send anything.
  expect(sent.map(([, body]) => body)).toEqual([{ activityId: ACTIVITY, awardId: 2 }]);
});

it('shows the required payment for each kind of pack', () => {
  const view = openPage();
  const words = () => childAt(view, 'com_head/text_tips').text;
  // The space after the number keeps a longer amount such as ¥1000 from matching.
  expect(words()).toContain('¥100 ');
  // Tab 1 holds the great packs. `refresh` goes back to the normal tab when they are not
  // available, so this step depends on the VIP level set in `beforeAll`.
  rowOf(view, 'lst_tab', 1).dispatch('click');
  expect(words()).toContain('¥500 ');
});
