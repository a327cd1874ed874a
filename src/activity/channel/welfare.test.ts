/*
 * Runs the platform welfare window in a headless world and checks what remains on screen after a
 * claim. The test puts an activity straight into the shared `activities`, opens the window,
 * selects a title and then announces new progress through the game's event. The panel code has to
 * be loaded before the first test creates the window.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { hostPage } from '../../core/hostPage';
import type { World } from '../../engine/testing/headless';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { activities } from '../heldActivities';
import { ActivityPlantformFuli } from './ActivityPlantformFuli';
import { partOf } from '../../core/testing/partOf';

let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  hostPage.testchannel = 600;
});

afterAll(() => {
  delete hostPage.testchannel;
});

it('keeps the page open when the last gift of its title is claimed and the title disappears', () => {
  const activityId = 7;
  const phone = 21;
  // The activity holds this same map, so changing its entry below acts as new progress from the
  // server.
  const mapItem = new Map([[phone, { status: 1 }]]);
  const getTemplateName = () => 'PlatformWelfare';
  const activity = { activityId, isShow: true, mapItem, temActivityDefine: { id: 252 }, getTemplateName };
  activities.set(activityId, activity as never);
  const wnd = new ActivityPlantformFuli();
  wnd.onDisplay(partOf({ tab: activityId }));
  const list = wnd.view.getChild('list_Event');
  // Functions, not values, because the list is read again after the update.
  const titles = () => list.children.map((item) => (item as UiComponent).getChild('title').text);
  const chosen = () => titles()[list.selectedIndex];
  expect(chosen()).toBe('VIP level');
  list.selectedIndex = titles().indexOf('Phone');
  list.event('clickitem');
  // Taken before the update, so the last check concerns the page that was already open.
  const page = wnd.view.children.at(-1)!;
  mapItem.get(phone)!.status = 2;
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
  world.advance(100);
  // No title is selected any more, yet the page stays visible.
  expect([titles().includes('Phone'), chosen(), page.visible]).toEqual([false, undefined, true]);
});
