import { beforeAll, expect, it, vi } from 'vitest';
import { DAY } from '../../core/day';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { startPanels, table } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityParam } from '../ActivityParam';
import { activities } from '../heldActivities';
import { ActivityPayDiscount } from './ActivityPayDiscount';

const PLAN = 65;
const NOW = 1_700_000_000;

beforeAll(() => {
  startPanels({ Language: table('id name', [108302, 'Offer'], [108304, '{s1}/{s2}']) });
  vi.spyOn(CharData, 'time', 'get').mockReturnValue(NOW);
});

it.each([
  ['no card', -DAY, WAITING, 'Offer'],
  ['a card with packs to claim', 3.5 * DAY, CLAIMABLE, '4/7'],
  ['a card whose packs of the day are taken', 3.5 * DAY, CLAIMED, '4/7'],
  ['two cards', 13.5 * DAY, CLAIMED, '14/14'],
])('says of %s how long it runs', (_name, left, status, text) => {
  const plan = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_PLAN, PLAN)!;
  const activity = Object.assign(new ActivityInfo(), {
    activityId: PLAN,
    status: 1,
    temActivityPlan: plan,
    temActivityDefine: TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, plan.define)!,
    mapItem: new Map([1, 2, 3, 4].map((id) => [id, { status }])),
    mapOtherInfo: { buyTime: NOW + left },
  });
  activities.set(PLAN, activity as never);
  const page = new ActivityPayDiscount();
  page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: PLAN }));
  expect(page.view.getChild('com_card').getChild('text_tip').text).toBe(text);
});
