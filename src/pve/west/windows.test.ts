/*
 * Opens two windows of the western campaign in a headless world and checks what they show. Both
 * tests share the one world that is started before them.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { catchRequests } from '../../core/testing/sentRequests';
import type { World } from '../../engine/testing/headless';
import type { UiList } from '../../engine/ui/UiList';
import { childAt, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../register';
import { InstanceZSXYLogic } from './InstanceZSXYLogic';

let world: World;
beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  catchRequests();
});

it('the second and third buff keep their places when a stage has no first one', () => {
  const stage = TemplateReader.getTemplateArray(TemplateReader.FB_WEST).find(({ buff }) => buff)!;
  // Opens the buff window with the given offer and returns the descriptions in places 2 and 3.
  const offer = (buff: string) => {
    vi.spyOn(InstanceZSXYLogic.data, 'getBuffCanBuyTimes').mockReturnValue([{ ...stage, buff }]);
    openPanel(P.INSTANCE_ZSXY_BUFF);
    return [2, 3].map((place) => childAt(viewOf(P.INSTANCE_ZSXY_BUFF), `com_item${place}/text_describe`).text);
  };
  const all = offer(stage.buff);
  // Removes only the leading digits. The separator after them stays, so the first place is empty
  // and the others do not move up.
  expect(offer(stage.buff.replace(/^\d+/, ''))).toEqual(all);
});

it('after a star reward is claimed, the list scrolls to the next one', () => {
  openPanel(P.INSTANCE_ZSXY_MALL);
  world.advance(100);
  const list = childAt<UiList>(viewOf(P.INSTANCE_ZSXY_MALL), 'lst_mission');
  list.scrollToView(list.numItems - 1);
  // Proves that the list has really left the top; otherwise the last check would pass without any
  // scrolling.
  expect(list.scrollPane!.posY).toBeGreaterThan(0);
  // The event alone stands for the claim. The position is checked right after it, without
  // advancing the world.
  GameEventManager.event(GameEventType.INSTANCE_ZSXY_STARREWARD_UPDATE);
  expect(list.scrollPane!.posY).toBe(0);
});
