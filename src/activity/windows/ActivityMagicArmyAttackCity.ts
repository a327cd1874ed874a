/*
 * Fills the window from the activity's definition row: `refresh` writes its name, description and
 * reward strip, and the jump button closes the window before opening the panel named in that row.
 */
import { openPanel } from '../../core/openPanel';
import type { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityWindow } from '../ActivityWindow';

/** Announces an army that attacks the cities, and shows the possible rewards. */
export class ActivityMagicArmyAttackCity extends ActivityWindow<'MonsterAtk/MonsterAtk'> {
  protected override readonly ignoresEarlyTaps = true;

  constructor() {
    super('MonsterAtk/MonsterAtk');
    this.view.getChild('com_head').getChild('lod_bg').url = ResConfig.getActivityOpenBg('act_monster_atk_bg');
    this.view.getChild('btn_jump').onClick(this, () => {
      // Read before the window closes, so the jump does not depend on what closing does to the
      // binding. Without an activity, the tap only closes the window.
      const { activity } = this.binding;
      this.closeInterface();
      if (activity) openPanel(activity.temActivityDefine.jump_panelid as PanelManageIdx);
    });
  }

  refresh({ temActivityDefine: define }: ActivityInfo): void {
    this.m_strTitle!.text = define.name;
    this.view.getChild('com_head').getChild('text_desc').text = define.desc;
    const { param2: possibleRewards } = define;
    fillRewards(this.view.getChild('lst_rewards_show'), possibleRewards);
  }
}
