import type { Samples } from '../gallery';

export const samples: Samples = {
  'Battle/BattleUI': (view) => {
    view.getChild('text_title').text = 'River Fort 3/8';
    view.getChild('txt_time').text = '01:12';
    view.setPage('c_skipshow', 1);
    view.getChild('txt_skipinfo').text = 'Skipping needs VIP 3.';
    view.getChild('btn_speed').setPage('speed', 1);
    for (const name of ['head_rider', 'head_riderEnemy']) view.getChild(name).value = 64;
    const harm = view.getChild('com_involved_harm');
    harm.visible = true;
    harm.getChild('text_desc').text = '184200';
  },
  'Battle/com_name': (view) => {
    view.getChild('text_name').text = 'Leandros';
    view.getChild('text_skill').text = '3 s';
    view.setPage('c_name', 1);
    view.getChild('star').setPage('c_star', 3);
  },
  'Battle/Com_battlewords': (view) => void (view.getChild('text_word1').text = 'Burning'),
  'Battle/Com_SkillName': (view) => void (view.getChild('text_skillname').text = 'Phalanx Rush'),
  'Battle/Com_LxSkill': (view) => void (view.getChild('text_skillname').text = 'Ashes'),
  'Battle/Com_NextHero': (view) => void (view.getChild('n2').text = 'Dragon Charge'),
};
