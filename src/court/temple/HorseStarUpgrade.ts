import { ComFunConfig, type HorseSkill } from '../../core/ComFunConfig';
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
import { showBeast } from '../../ui/widgets/showBeast';
import { StarBurst } from '../../ui/widgets/StarBurst';
import { showSkill } from '../palace/powers';
import { TempleLogic } from '../TempleLogic';
import { beastRow } from './beasts';
import { drawSkill, showNewStar } from './lines';
import type { HorseStarUpgradeData } from './records';

const MS_BEFORE_STAR = 1000;
/** Kind of an attribute in `getHorsePropArr`. */
const PERCENT = 2;

/** Places for skills in the window, by the last digit of their children's names. */
enum SkillSlot {
  BEFORE,
  AFTER,
  NEW,
}

/** Pages of the controller `c_up`. */
enum SkillChange {
  NOTHING,
  NEW_SKILL,
  HIGHER_SKILL,
}

/**
 * The skill that a gained skill improves, with the star at which to describe it: an earlier skill that is replaced, or
 * the same skill if it grows with each star. Undefined if the gained skill is new.
 */
function improvedBy({ skId, star, addtype: replacedSkill }: HorseSkill, skills: readonly HorseSkill[]) {
  if (replacedSkill) return { skId: replacedSkill, star };
  const growsWithStars = !!TemplateReader.getTemplateById(TemplateReader.SKILL, skId)?.lvparam;
  const hadSkill = ComFunConfig.getSkillByStar(star - 1, skills)?.skId === skId;
  return growsWithStars && hadSkill ? { skId, star: star - 1 } : undefined;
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

  /** Plays the new star, and shows the attributes before and after it and the skill that it brings. */
  override onDisplay(record: HorseStarUpgradeData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const { star, horseid } = record;
    const beast = beastRow(horseid);
    // The two columns contain the scale and the offset of the picture in this window.
    if (beast) showBeast(view.getChild('lod_beast'), beast, beast.tem_sc_xy2, beast.tem_dev_xy2);
    view.getTransition('ani_up').play();
    view.getChild('ani_flash').playOnce();
    const stars = view.getChild('com_star');
    stars.setPage('c_star', star - 1);
    timer.once(MS_BEFORE_STAR, this, () => showNewStar(stars, star, this.burst));
    this.props = TempleLogic.getHorsePropArr(horseid, star - 1) ?? [];
    for (const name of ['lst_propL', 'lst_propR'] as const) view.getChild(name).numItems = this.props.length;
    this.showSkill(horseid, star);
    return true;
  }

  /** Shows the skill that the star brings: alone if it is new, otherwise beside the skill that it improves. */
  private showSkill(beast: number, star: number): void {
    const { view } = this;
    const skills = ComFunConfig.getHorseExtraskill(beast) ?? [];
    const gainedSkill = skills.findLast((skill) => skill.star === star);
    view.setPage('c_up', SkillChange.NOTHING);
    if (!gainedSkill) return;
    const improvedSkill = improvedBy(gainedSkill, skills);
    if (!improvedSkill) {
      view.setPage('c_up', SkillChange.NEW_SKILL);
      this.describeSkill(SkillSlot.NEW, gainedSkill.skId, star);
      return;
    }
    this.describeSkill(SkillSlot.BEFORE, improvedSkill.skId, improvedSkill.star);
    this.describeSkill(SkillSlot.AFTER, gainedSkill.skId, star);
    view.setPage('c_up', SkillChange.HIGHER_SKILL);
  }

  /** Shows a skill as it is at `star`. A tap on it opens its details. */
  private describeSkill(slot: SkillSlot, skill: number, star: number): void {
    const { view } = this;
    // Stars begin at 0, the levels of skills at 1.
    const level = star + 1;
    const button = view.getChild(`btn_skill${slot}`);
    drawSkill(button.getChild('comSlot'), skill, star);
    button.offAll(this);
    button.onClick(this, () => showSkill(`${ComSlot.SKILL}:${skill}:${level}`));
    view.getChild(`text_skill_Name${slot}`).text = skillName(skill);
    view.getChild(`com_skill_des${slot}`).title = HeroData.getSkillCommonDesc(skill, level);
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
