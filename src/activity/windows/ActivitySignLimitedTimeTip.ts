import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { HeroData } from '../../hero/heroes/HeroData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ActivityInfo } from '../ActivityInfo';
import { getData } from '../heldActivities';
import { rowStates } from '../rowStates';
import { isMilestone } from './ActivitySignLimitedTime';

/** Id of the hero whom the player gets on one of the days. */
function heroAmongRewards(activity: ActivityInfo): number | undefined {
  const days = rowStates(activity).filter((day) => !isMilestone(day));
  const rewards = days.map(({ row }) => String(row.rewards).split(':').map(Number));
  return rewards.find(([type]) => type === GameDataConfig.COST_TYPE_HERO)?.[1];
}

/**
 * Presents the hero whom the player gets for signing in. Opens when he closes `ActivitySignLimitedTime` on the first
 * day.
 */
export class ActivitySignLimitedTimeTip extends QF_Window<'Welfare/SignTime_Today'> {
  constructor() {
    super('Welfare/SignTime_Today');
    this.view.getChild('btn_yes').onClick(this, this.closeInterfaceAndRestore);
  }

  /** Shows the hero whom the player gets for signing in, with his first battle skill. Without a hero, does not open. */
  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    const activity = getData(record.tab);
    const heroId = activity && heroAmongRewards(activity);
    const hero = heroId && TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    if (!hero) return false;
    const { view } = this;
    ComFunConfig.createHeroSpineAni(view.getChild('com_figure').getChild('lod_hero'), null, heroId);
    // The picture of the hero's grade.
    ComFunConfig.getzZICON(view.getChild('lod_lv'), hero.potential);
    view.getChild('text_name').text = hero.name;
    const [, battleSkills = []] = HeroData.getHeroAllSkill(heroId, hero.potential);
    const [skill] = battleSkills;
    const level = SysGameConfig.PLAYER_MAX_LV;
    if (skill) ComSlot.setComSlot(view.getChild('com_skill'), `${ComSlot.SKILL}:${skill}:${level}`);
    view.getChild('text_skill_tips').text = skill ? HeroData.getSkillDesc(skill, level, heroId) : '';
    return true;
  }
}
