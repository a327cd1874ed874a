import type { UiComponent } from '../../../src/engine/ui/UiComponent';
import type { UiList } from '../../../src/engine/ui/UiList';
import type { Samples } from '../gallery';

const PICTURE = 'ui://Common/i_crossed-swords_gold';

function texts(component: UiComponent, values: Record<string, string>): void {
  for (const [name, value] of Object.entries(values)) component.getChild(name).text = value;
}

function slot(component: UiComponent, quality: number, count = ''): void {
  component.getChild('lod_bg').icon = `ui://Common/slot_${quality}`;
  component.getChild('loader_content').url = PICTURE;
  component.getChild('text_num').text = count;
}

function heroes(list: { itemRenderer: unknown; numItems: number }): void {
  list.itemRenderer = (index: number, row: UiComponent) => {
    slot(row, 6 - (index % 5), String(40 - index * 3));
    row.setPage('cNum', 1);
  };
  list.numItems = 5;
}

export const samples: Samples = {
  'Common/Com_ItemTips'(tips) {
    texts(tips, { text_name: 'Seal of the Emperor', text_hasnum: 'Owned: 12', text_skillopen: 'Opens at 3 stars' });
    tips.getChild('text_notes').getChild('title').text =
      'Gives every hero of the first row more attack for three rounds. Found in the treasure hunt, in the shop of the legion and in the season rewards; nobody can trade it, and it is gone once it is used.';
    slot(tips.getChild('com_icon'), 5);
    tips.setPage('c_skill', 3);
  },
  'Common/Com_ContentPreview'(preview) {
    texts(preview, { text_title: 'Random reward from', text_name: 'Chest of the north' });
    const list = preview.getChild('lst_item');
    list.itemRenderer = (index: number, row: UiComponent) => slot(row, 6 - (index % 6), String(index * 125 + 5));
    list.numItems = 20;
  },
  'Common/Win2_TeamView'(view) {
    texts(view, { text_name: '[S12]Leandros of the hill', text_lv: 'Lv. 68' });
    view.getChild('Com_pt').getChild('text_power').text = '1,284,910';
    view.getChild('lst_team').itemRenderer = (index: number, row: UiComponent) => {
      row.getChild('lod_bg').icon = `ui://Common/slot_${6 - index}`;
      (row.getChild('com_icon') as UiComponent).getChild('lod_icon').icon = PICTURE;
      texts(row, { text_lv: '60', text_name: 'Tsukiko', text_army: 'Heavy infantry' });
      row.getChild('com_star').setPage('c_star', 5 - index);
      row.setPage('cArmy', 1);
    };
    view.getChild('lst_team').numItems = 5;
    view.setPage('showbtn', 5);
  },
  'Common/Com_embattle'(window) {
    const list = window.getChild('lst_team');
    list.itemRenderer = (index: number, row: UiComponent) => {
      texts(row, { title: `Team ${index + 1}`, text_integral: '284.9K' });
      heroes(row.getChild('lst_hero') as UiList);
      row.setPage('c_state', index ? 0 : 1);
    };
    list.numItems = 5;
    window.getChild('text_desc2').text = 'Revivals left: 2';
    window.setPage('c_state', 2);
  },
  'Item/ItemAccessPopup'(popup) {
    slot(popup.getChild('com_icon'), 4);
    popup.getChild('com_icon').setPage('cNum', 1);
    texts(popup, {
      text_name: 'Soul of Leandros',
      text_count: 'Owned: 12 / 40',
      text_notes: 'Opens at level 30: the second building queue',
    });
    popup.getChild('text_notes').color = '#626668';
    popup.setPage('c_note', 1);
    const list = popup.getChild('lst_Access');
    list.itemProvider = (index: number) => (index === 1 ? 'ui://Item/ItemAccess_group' : '');
    list.itemRenderer = (index: number, row: UiComponent) => {
      row.text = ['Legion shop', 'World map', 'Season shop', 'Arena shop', 'Trials'][index];
      row.setPage('status', index === 4 ? 1 : 0);
      const cities = row.findChild('list');
      if (!cities) return;
      cities.itemRenderer = (at: number, city: UiComponent) => {
        texts(city, { title: at ? 'Stone ford' : 'Twin towers', text_pro: 'Not cleared yet' });
        for (const name of ['title', 'text_go']) city.getChild(name).color = '#626668';
        city.setPage('c_Show', at);
      };
      cities.numItems = 2;
      cities.resizeToFit();
      row.height = cities.y + cities.height + 10;
    };
    list.numItems = 5;
  },
};
