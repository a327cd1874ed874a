import { GameDataConfig } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { PropertySLogic } from '../../player/PropertySLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { HeroData } from '../heroes/HeroData';
import { unionRow } from '../heroes/heroUnions';
import { showHero } from './linkedHeroes';
import type { HeroTeamUnionInfoParam } from './HeroTeamUnionInfoParam';

/** Labels of each entry: hero, union skill, stars, chance. */
const LABELS = { text_1: 106163, text_2: 106162, text_3: 106161, text_4: 106164 } as const;

type HeroItem = UiOf<'HeroTeam/com_hjshow.list_hj_item'>;

/** Lists the heroes of a team who use the same union (upgrade line), and the skill that it gives each of them. */
export class HeroTeamUnionInfo extends QF_Window<'HeroTeam/com_hjshow'> {
  private heroes: readonly number[] = [];

  constructor() {
    super('HeroTeam/com_hjshow');
    const list = this.view.getChild('list_hj');
    list.setVirtual();
    list.setRenderer(this, this.drawHero);
  }

  override onDisplay(record: HeroTeamUnionInfoParam): boolean {
    super.onDisplay(record);
    this.heroes = record.aryHeroID;
    this.view.getChild('list_hj').numItems = this.heroes.length;
    return true;
  }

  /** Shows a hero with the stars and the skill of his union, the upgrade line that he uses in battle. */
  private drawHero(index: number, item: HeroItem): void {
    for (const [label, text] of Object.entries(LABELS))
      item.getChild(label as keyof typeof LABELS).text = TemplateReader.getLanguageById(text);
    const hero = HeroData.getHeroById(this.heroes[index]);
    const activeUnion = hero?.heroUnion.find(({ type }) => type === hero.heroActUnion);
    if (!hero || !activeUnion) return;
    showHero(item.getChild('btn_hero'), hero);
    item.getChild('com_star').setPage('c_star', activeUnion.lv);
    showUnionSkill(item, unionRow(activeUnion)?.skill ?? 0, hero.id);
  }
}

/** Shows the skill, what it does and how often it takes effect. Unions without a skill leave this part empty. */
function showUnionSkill(item: HeroItem, id: number, heroId: number): void {
  const skill = TemplateReader.getTemplateById(TemplateReader.SKILL, id);
  const slot = item.getChild('com_skill');
  slot.setPage('c_state', true);
  slot.visible = !!skill;
  if (skill) ComSlot.setComSlot(slot.getChild('com_slot'), `${GameDataConfig.COST_TYPE_SKILL}:${id}:1`);
  item.getChild('text_skill_name').text = skill?.name ?? '';
  item.getChild('lbl_skill').title = skill ? HeroData.getSkillDesc(id, 1, heroId) : '';
  // For skills of unions, `judgeParam` is the chance that they take effect.
  item.getChild('text_rate').text = skill ? `${PropertySLogic.getPercentage(Number(skill.judgeParam))}%` : '';
}
