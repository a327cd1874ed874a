import type { UiComponent } from '../../../src/engine/ui/UiComponent';
import type { UiList } from '../../../src/engine/ui/UiList';
import type { Samples } from '../gallery';

const texts = (component: UiComponent, values: Record<string, string>) => {
  for (const [name, value] of Object.entries(values)) component.getChild(name).text = value;
};

const help = [
  'When your war god power fills the bar, you can raise your war god level. Every level adds attack, defence and health.',
  'Daily:\n1. A first point.\n2. A second point that is a little longer than the line and therefore goes on below.',
  'The season ends on Sunday at 22:00.',
];

export const samples: Samples = {
  'Common/Com_Help'(component) {
    component.getChild('text_title').text = 'War god';
    const list = component.findChild('lst_title') as UiList;
    list.itemRenderer = (index, row) => {
      row.getChild('title').text = help[index % 3];
      row.height = row.getChild('title').height;
    };
    list.numItems = 8;
  },
  'Common/Com_Notice'(component) {
    component.getChild('lod_icon').icon = 'ui://Common/medallion';
    texts(component, {
      text_des1: 'The town hall has reached level 12.',
      text_notice: 'New: the second building queue is open.',
      text_des: '',
    });
    component.setPage('c_notice', 1);
  },
  'Common/com_achieve'(component) {
    component.getChild('lod_bg').icon = 'ui://Common/ribbon';
    component.getChild('lod_achieve').url = 'ui://Common/glow';
    texts(component, { text_detail: 'Conquer three cities' });
  },
  'Guide/GuideDialog'(component) {
    component.setPage('side', 1);
    texts(component, {
      text_HeroName: 'Wei Lan',
      text_talk:
        'The last king broke his seal into twenty-four pieces, one for each city, so that nobody could rule without asking them all. Here is ours.',
    });
  },
  'Common/com_bulletSc'(component) {
    component.text = 'Tsukiko: come and help, the boss is nearly down!';
    component.width = component.getChild('title').width + 74;
  },
  'Common/btn_share'(component) {
    component.setPage('c_Show', 1);
    component.setPage('c_resource', 1);
  },
  'Common/Com_power'(component) {
    texts(component, { text_power: '284,910', text_addpower: '+1,260' });
  },
  'Common/com_iconratelabel'(component) {
    component.getChild('lod_icon').icon = 'ui://Common/round';
    texts(component, { text_num: '+12,400', text_rate: 'x2' });
  },
};
