/*
 * Checks on three activity pages that an offer which sells out while the page is open keeps its
 * place, and goes to the end once the page is displayed again. Each case fills an activity with
 * offers, opens its page, and compares the order of the rows before the sale, after it, and after
 * a second opening.
 */
import { beforeAll, expect, it } from 'vitest';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import type { World } from '../engine/testing/headless';
import type { UiComponent } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { CampData } from '../hero/troops/CampData';
import { BagData } from '../items/BagData';
import '../player/testing/player';
import { childAt, loadPanelCode, startPanels } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import { ActivityParam } from './ActivityParam';
import { ActivityHolidayChange } from './festival/ActivityHolidayChange';
import { ActivityHolidayShop } from './festival/ActivityHolidayShop';
import { ActivityPointsShop } from './pages/ActivityPointsShop';
import { runActivity } from './testing/runActivity';

let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels({}, { isColorGoldSwitch: () => false });
  Object.assign(ManageBasis.classes, { BagData, CampData, HeroData });
});

it.each([
  ['points', 74, ActivityPointsShop, 'lst_exchange', [11, 12, 13]],
  ['coins', 43, ActivityHolidayChange, 'lst_change', [1, 2, 3, 4, 5]],
  ['gold', 44, ActivityHolidayShop, 'lst_shop', [41, 42, 43]],
])(
  'keeps an offer for %s in its place when it is sold out, until the page opens again',
  (_for, plan, Page, name, ids) => {
    const mapItem = new Map(ids.map((id) => [id, { status: 0, leftNum: 1, proc: '0', totalproc: '1' }]));
    runActivity(plan, { mapItem });
    const page = new Page();
    // The ids come from the digits in the names of the drawn rows, so the test sees the order in
    // the list and not that of the map.
    const rows = () => childAt<UiComponent>(page.m_comBase, name).children.map((row) => Number(row.name.match(/\d+/)));
    const open = () => page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: plan }));
    open();
    expect(rows()).toEqual(ids);
    // The status stays 0; only the remaining count makes the offer sold out.
    mapItem.get(ids[0])!.leftNum = 0;
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId: plan }]);
    world.advance(100);
    expect(rows()).toEqual(ids);
    open();
    // For points, 11, 12, 13 becomes 12, 13, 11.
    expect(rows()).toEqual([...ids.slice(1), ids[0]]);
  },
);
