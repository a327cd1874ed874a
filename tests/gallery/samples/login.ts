import type { UiComponent } from '../../../src/engine/ui/UiComponent';
import type { UiList } from '../../../src/engine/ui/UiList';
import type { Samples } from '../gallery';

const COUNTRY = 'res/bg/LoginBG/bg.jpg';

function servers(list: UiList, count: number, played = false): void {
  list.itemRenderer = (index: number, row: UiComponent) => {
    row.getChild('text_name').text = ['Riverlands', 'Iron Vale', 'Amber Steppe', 'Falcon Pass', 'Twin Rivers'][
      index % 5
    ];
    row.setPage('c_server', index % 5);
    row.setPage('c_player', played ? 1 : 0);
    row.getChild('com_head').findChild('text_lv')!.text = '32';
  };
  list.numItems = count;
}

function main(page: number): (view: UiComponent) => void {
  return (view) => {
    view.getChild('lod_bg').icon = COUNTRY;
    view.getChild('img_logo').url = 'res/bg/LoginBG/logo.webp';
    view.getChild('text_server_name').text = 'Riverlands';
    view.getChild('text_version').text = 'Ver.1.0';
    view.setPage('c_type', page);
    view.setPage('c_load', 0);
  };
}

export const samples: Samples = {
  'NewLogin/LoginMain': main(Number(new URLSearchParams(location.search).get('page') ?? 1)),
  'NewLogin/ServerList'(view) {
    view.getChild('lod_bg').icon = COUNTRY;
    const groups = view.findChild('lst_server1') as UiList;
    groups.itemRenderer = (index: number, tab: UiComponent) => {
      tab.getChild('text_up').text = tab.getChild('text_down').text = ['51-100 Servers', '1-50 Servers', 'test'][index];
    };
    groups.numItems = 3;
    groups.selectedIndex = 0;
    view.setPage('c_state', 2);
    servers(view.findChild('lst_palyer') as UiList, 3, true);
    servers(view.findChild('lst_server3') as UiList, 14);
  },
  'NewLogin/Notice'(view) {
    const list = view.findChild('lst_title') as UiList;
    list.itemRenderer = (index: number, tab: UiComponent) =>
      void (tab.getChild('title').text = ['The gates are open', 'New season'][index]);
    list.numItems = 2;
    list.selectedIndex = 0;
    view.getChild('text_title').text = 'The gates are open';
    view.getChild('com_detail').getChild('title').text =
      'The first city waits for its lord. Build it up, recruit heroes and take the field.\n\nAll players receive a starting gift by mail.';
  },
};
