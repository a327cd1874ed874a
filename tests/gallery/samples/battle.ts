import type { UiComponent } from '../../../src/engine/ui/UiComponent';
import type { UiProgressBar } from '../../../src/engine/ui/UiProgressBar';
import type { Samples } from '../gallery';

export const samples: Samples = {
  'Battle/BattleUI': (view) => {
    view.getChild('text_title').text = 'River Fort 3/8';
    view.getChild('txt_time').text = '01:12';
    view.setPage('c_skipshow', 1);
    view.getChild('txt_skipinfo').text = 'Skipping needs VIP 3.';
    view.getChild('btn_speed').setPage('speed', 1);
    for (const name of ['head_rider', 'head_riderEnemy'] as const) view.getChild(name).value = 64;
    const harm = view.getChild('com_involved_harm');
    harm.visible = true;
    harm.getChild('text_desc').text = '184200';
  },
  'Battle/CampaignOver': (view) => {
    for (const [name, page] of [
      ['c_reward', 1],
      ['c_star', 1],
      ['c_state', 1],
      ['c_involved', 1],
      ['c_exp', 1],
    ] as const)
      view.setPage(name, page);
    view.getChild('com_star').setPage('c_star', 3);
    view.getChild('bar_exp').value = 62;
    view.getChild('text_desc').text = '184.2K';
    const drops = view.getChild('lst_drop');
    drops.itemRenderer = (_: number, row: UiComponent) =>
      (row.getChild('text_name').text = 'Standard of the Long Spears');
    drops.numItems = 7;
  },
  'Battle/BattleFail': (view) => {
    const hints = view.getChild('list_faildata');
    hints.itemRenderer = (index: number, row: UiComponent) => {
      row.getChild('txt_name0').text = ['Hero Levels', 'Hero Skills', 'Troop Levels', 'Equipment'][index];
      row.getChild('lod_0').value = 20 + index * 26;
      row.getChild('lod_0').setPage('c_change', index);
      row.getChild('btn_0').setPage('c_color', index === 3 ? 1 : 0);
    };
    hints.numItems = 4;
  },
  'Battle/BattleDataStats': (view) => {
    const tabs = view.getChild('list_data');
    tabs.itemRenderer = (index: number, tab: UiComponent) =>
      (tab.getChild('title').text = ['Heroes', 'Troops', 'Others'][index]);
    tabs.numItems = 3;
    tabs.selectedIndex = 0;
    for (const side of ['lst_L', 'lst_R'] as const) {
      const list = view.getChild(side);
      list.itemRenderer = (index: number, row: UiComponent) => {
        row.setPage('c1_colorshow', index % 2);
        row.setPage('c_hid', index < 4 ? 1 : 0);
        row.setPage('c1_mvp', index ? 0 : 1);
        row.getChild('text_name').text = 'Leandros';
        row.getChild('text_lv').text = 'Lv. 24';
        for (const bar of [1, 2, 3]) {
          (row.getChild(`bar_${bar}`) as UiProgressBar).value = 60 / (index + bar);
          row.getChild(`text_${bar}`).text = String(184_200 - index * 31_000);
        }
      };
      list.numItems = 5;
    }
  },
  'Common/Pubheroshow': (view) => {
    view.setPage('c_hero', 2);
    view.getChild('text_name').text = view.getChild('text_name2').text = 'Leandros';
    view.getChild('text_country').text = 'Riverlands';
    view.getChild('com_star').setPage('c_star', 3);
    view.getChild('text_des').text = 'Captain of the river forts. Holds whatever he is told to hold.';
    view.getChild('text_skillname2').text = 'Phalanx Rush';
    view.getChild('text_skill').text =
      'Charges along a line and hurts every enemy on it; those hit are stunned for two seconds.';
  },
  'Battle/com_name': (view) => {
    view.getChild('text_name').text = 'Leandros';
    view.getChild('text_skill').text = '3 s';
    view.setPage('c_name', 1);
    view.getChild('star').setPage('c_star', 3);
  },
  'Battle/Com_battlewords': (view) => void (view.getChild('text_word1').text = 'Burning'),
  'Battle/Com_SkillName': (view) => void (view.getChild('text_skillname').text = 'Phalanx Rush'),
  'Battle/Com_LxSkill': (view) => {
    view.getChild('text_skillname').text = 'Ashes';
    view.setPage('c_country', 2);
  },
  'Battle/Com_NextHero': (view) => void (view.getChild('n2').text = 'Dragon Charge'),
};
