import type { UiComponent } from '../../../src/engine/ui/UiComponent';
import type { UiList } from '../../../src/engine/ui/UiList';
import type { Samples } from '../gallery';

const COUNTRY = 'res/bg/LoginBG/bg.jpg';

function servers(list: UiList, count: number, played = false): void {
  list.itemRenderer = (index: number, row: UiComponent) => {
    row.findChild('text_name').text = ['Riverlands', 'Iron Vale', 'Amber Steppe', 'Falcon Pass', 'Twin Rivers'][
      index % 5
    ];
    row.setPage('c_server', index % 5);
    row.setPage('c_player', played ? 1 : 0);
    row.findChild('com_head').findChild('text_lv').text = '32';
  };
  list.numItems = count;
}

function main(page: number): (view: UiComponent) => void {
  return (view) => {
    view.findChild('lod_bg').url = COUNTRY;
    view.findChild('img_logo').url = 'res/bg/LoginBG/logo.png';
    view.findChild('text_server_name').text = 'Riverlands';
    view.findChild('text_version').text = 'Ver.1.0';
    view.setPage('c_type', page);
    view.setPage('c_load', 0);
  };
}

export const samples: Samples = {
  'NewLogin/LoginMain': main(Number(new URLSearchParams(location.search).get('page') ?? 1)),
  'NewLogin/ServerList'(view) {
    view.findChild('lod_bg').url = COUNTRY;
    const groups = view.findChild('lst_server1') as UiList;
    groups.itemRenderer = (index: number, tab: UiComponent) => {
      tab.findChild('text_up').text = tab.findChild('text_down').text = ['51-100 Servers', '1-50 Servers', 'test'][
        index
      ];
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
      void (tab.findChild('title').text = ['The gates are open', 'New season'][index]);
    list.numItems = 2;
    list.selectedIndex = 0;
    view.findChild('text_title').text = 'The gates are open';
    view.findChild('com_detail').findChild('title').text =
      'The first city waits for its lord. Build it up, recruit heroes and take the field.\n\nAll players receive a starting gift by mail.';
  },
};
