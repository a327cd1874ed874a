import { UiPackage } from '../../../src/engine/ui/UiPackage';
import type { UiComponent } from '../../../src/engine/ui/UiComponent';
import type { Samples } from '../gallery';

const states: Record<string, number>[] = [
  {},
  { cNum: 1 },
  { is_show: 1, cNum: 1 },
  { equiped: 1 },
  { status: 1 },
  { status: 2 },
  { status: 3 },
  { c_herostate: 1 },
  { c_herostate: 2, c_own: 1 },
  { c_dead: 1, cNum: 1 },
  { c_active: 2, cNum: 1 },
  { c_choose: 1 },
  { c_free: 1 },
];

export const samples: Samples = {
  'Common/Com_Slot_Default'(first) {
    states.forEach((pages, i) => {
      const slot = i ? (UiPackage.createByUrl('ui://Common/Com_Slot_Default') as UiComponent) : first;
      if (i) first.parent!.addChild(slot);
      slot.getChild('lod_bg').icon = `ui://Common/slot_${(i % 6) + 1}`;
      if (!pages.is_show) slot.getChild('loader_content').url = 'ui://Common/i_crossed-swords_gold';
      slot.getChild('text_num').text = '12.34K';
      slot.getChild('text_name').text = 'Elixir';
      slot.setPage('nameShow', 1);
      for (const [name, page] of Object.entries(pages)) slot.setPage(name, page);
      if (i === 1) {
        const star = slot.addChild(UiPackage.createByUrl('ui://Common/Com_Star_Horizontal_0.6') as UiComponent);
        star.setXY(2, 76);
        star.setPage('c_star', 8);
      }
      if (i === 2) slot.getChild('lod_tab').icon = 'ui://Common/piece_4';
      queueMicrotask(() => slot.setXY(80 + (i % 5) * 140, 100 + Math.floor(i / 5) * 160));
    });
  },
  'Common/hero_card'(card) {
    card.getChild('lod_bg').icon = 'ui://Common/slot_5';
    card.getChild('com_icon').getChild('lod_icon').icon = 'ui://Common/i_crossed-swords_gold';
    card.getChild('text_lv').text = '40';
    card.getChild('text_name').text = 'Leandros';
    card.getChild('text_army').text = 'Heavy infantry';
    card.getChild('com_star').setPage('c_star', 4);
    card.setPage('status', 1);
    card.setPage('cArmy', 1);
  },
};
