import { beforeAll, expect, it } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { Callback } from '../../engine/Callback';
import type { World } from '../../engine/testing/headless';
import { PanelManage } from '../../ui/framework/PanelManage';
import { loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../register';

let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  Object.assign(ManageBasis, { DataStatistics: { OpenPanel: () => {}, ClosePanel: () => {} } });
});

it('the second tap of a fast finger skips nothing of what a hero says', () => {
  const heard: string[] = [];
  const say = (talk: string) => {
    const record = PanelManage.inst.getPanelUIParam(Idx.GUIDE_DIALOG_TALK)!;
    const nextCallback = Callback.of(null, () => {
      heard.push(talk);
      say(`${talk}!`);
    });
    Object.assign(record, { type: 0, side: 0, heroid: 0, talk, nextCallback });
    PanelManage.inst.showPanel(Idx.GUIDE_DIALOG_TALK, record, null, false, false);
  };
  const tap = () => viewOf(Idx.GUIDE_DIALOG_TALK).dispatch('click');
  for (const _ of ['first', 'later']) {
    say('Victory');
    tap();
    // A phone that has stood still takes both taps at once.
    world.advance(500, 500);
    tap();
    expect(heard).toEqual([]);
    for (const line of ['Victory', 'Victory!']) {
      world.advance(400);
      tap();
      tap();
      expect(heard.splice(0)).toEqual([line]);
    }
    PanelManage.inst.hidePanel(Idx.GUIDE_DIALOG_TALK);
  }
});
