import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { skillName } from '../../core/names';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { StarBurst } from '../../ui/widgets/StarBurst';
import { showSkill } from '../palace/powers';
import { TempleLogic } from '../TempleLogic';
import { drawSkill, showNewStar } from './lines';
import type { HorseStarUpgradeData } from './records';

const MS_BEFORE_STAR = 1000;
const PERCENT = 2;

enum SkillChange {
  NOTHING,
  NEW_SKILL,
  HIGHER_SKILL,
}

/** Shows what a god beast gains with its new star. */
export class HorseStarUpgrade extends QF_Window<'Temple/com_beastStar'> {
  private props: NonNullable<ReturnType<typeof TempleLogic.getHorsePropArr>> = [];
  private readonly burst = new StarBurst('ani_star_new', 2);

  constructor() {
    super('Temple/com_beastStar', { mode: 'full', autoCenter: false });
    const { view } = this;
    for (const [name, at] of [
      ['lst_propL', 2],
      ['lst_propR', 3],
    ] as const)
      view.getChild(name).setRenderer(this, (i: number, row: UiOf<'Temple/star_gain'>) => {
        const [key, kind] = this.props[i];
        row.getChild('title').text = HeroData.getLgIDbyNameText(key);
        row.getChild('text_num').text = `+${this.props[i][at]}${kind === PERCENT ? '%' : ''}`;
      });
    view.getChild('btn_close').onClick(this, this.closeInterface);
  }

  override onDisplay(record: HorseStarUpgradeData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const { star, horseid } = record;
    view.getTransition('ani_up').play();
    view.getChild('ani_flash').setPlaySettings(0, -1, 1, -1);
    view.getChild('ani_flash').playing = true;
    const stars = view.getChild('com_star');
    stars.setPage('c_star', star - 1);
    timer.once(MS_BEFORE_STAR, this, () => showNewStar(stars, star, this.burst));
    this.props = TempleLogic.getHorsePropArr(horseid, star - 1) ?? [];
    for (const name of ['lst_propL', 'lst_propR'] as const) view.getChild(name).numItems = this.props.length;
    this.showSkill(horseid, star);
    return true;
  }

  private showSkill(beast: number, star: number): void {
    const { view } = this;
    const skills = ComFunConfig.getHorseExtraskill(beast) ?? [];
    const gained = skills.length === 1 ? skills[0] : ComFunConfig.getSkillByStar(star, skills);
    view.setPage('c_up', SkillChange.NOTHING);
    if (!gained || gained.star !== star) return;
    const fill = (index: 0 | 1 | 2, skill: number, level: number) => {
      const button = view.getChild(`btn_skill${index}`);
      drawSkill(button.getChild('comSlot'), skill, level);
      button.offAll(this);
      button.onClick(this, () => showSkill(`${ComSlot.SKILL}:${skill}:${level + 1}`));
      view.getChild(`text_skill_Name${index}`).text = skillName(skill);
      view.getChild(`com_skill_des${index}`).title = HeroData.getSkillCommonDesc(skill, level + 1, 0);
    };
    const grows = !!TemplateReader.getTemplateById(TemplateReader.SKILL, gained.skId)?.lvparam;
    if (gained.addtype) {
      fill(0, gained.addtype, star);
      fill(1, gained.skId, star);
    } else if (grows && ComFunConfig.getSkillByStar(star - 1, skills)?.skId === gained.skId) {
      fill(0, gained.skId, star - 1);
      fill(1, gained.skId, star);
    } else {
      view.setPage('c_up', SkillChange.NEW_SKILL);
      fill(2, gained.skId, star);
      return;
    }
    view.setPage('c_up', SkillChange.HIGHER_SKILL);
  }

  override onHide(): void {
    super.onHide();
    timer.clearAll(this);
    this.burst.hide();
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP);
    GameEventManager.event(GameEventType.EVENT_SHOW_ACHIEVE);
  }

  override closeInterface(): void {
    super.closeInterface();
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
  }
}
