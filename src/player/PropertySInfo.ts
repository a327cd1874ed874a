import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { HeroLogic } from '../hero/heroes/HeroLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { bonusSources } from './bonusSources';
import { PropertySLogic } from './PropertySLogic';
import type { PSInfoParam } from './PSInfoParam';

const NOT_LEARNED_TEXT = 702198;
const INTERIOR = 2;
const LEARNED = 0;
const { PROPERTY_VALUE_TYPE_PERCENTAGE: PER } = GameDataConfig;

interface BonusHero {
  id: number;
  owned: boolean;
  value: number;
  /** The skill that is selected when the hero's window opens. */
  skill: number;
}

/** The bonus of a skill if the skill raises one of the attributes in `keys`, otherwise 0. */
function bonusOf(skill: number, keys: readonly string[]): number {
  const [kind, value] = (TemplateReader.getTemplateById(TemplateReader.SKILLS, skill)?.prop ?? '').split('_');
  return keys.includes(kind + PER) ? Number(value) || 0 : 0;
}

function bonusPerLevel(skill: number): number {
  const entry = (TemplateReader.getTemplateById(TemplateReader.SKILLS, skill)?.lvparam ?? '')
    .split(',')
    .find((one) => Number(one.split(':')[0]) === INTERIOR);
  return Number(entry?.split(':')[1]) || 0;
}

/**
 * Heroes whose interior skills raise an attribute in `keys`. The player's own heroes come first, then the highest
 * bonus.
 */
export function bonusHeroes(keys: readonly string[]): BonusHero[] {
  const found: BonusHero[] = [];
  for (const { id } of TemplateReader.getTemplateArray(TemplateReader.HERO)) {
    if (!HeroLogic.getIsShowHero(id)) continue;
    const hero = HeroData.getHeroById(id);
    const skills = HeroData.getHeroAllSkill(id, hero?.potential ?? 0)[INTERIOR].filter((skill) => bonusOf(skill, keys));
    if (!skills.length) continue;
    const value = hero
      ? keys.reduce((sum, key) => sum + (hero.attributes[key] || 0), 0)
      : skills.reduce((sum, skill) => sum + bonusOf(skill, keys) + bonusPerLevel(skill), 0);
    found.push({ id, owned: !!hero, value, skill: hero ? skills[0] : skills[skills.length - 1] });
  }
  return found.sort((a, b) => Number(b.owned) - Number(a.owned) || b.value - a.value);
}

/** The window that lists the sources of a bonus. */
export class PropertySInfo extends QF_Window<'Common/Win2_Heroadd'> {
  private bonus: readonly [type: string, object: string] = ['', ''];
  private heroes: BonusHero[] = [];

  constructor() {
    super('Common/Win2_Heroadd');
    this.view.getChild('list_hero').setRenderer(this, this.drawHero);
  }

  private get keys(): string[] {
    return this.bonus.filter(Boolean);
  }

  override onDisplay(record: PSInfoParam): boolean {
    super.onDisplay(record);
    const { type, object, strTitle } = record;
    this.setTitle({ strTitle });
    this.bonus = [type, object];
    this.belongingsChanged();
    return true;
  }

  protected override belongingsChanged(): void {
    this.heroes = bonusHeroes(this.keys);
    const heroes = this.heroes.reduce((sum, { owned, value }) => sum + (owned ? value : 0), 0);
    const sources = bonusSources(...this.bonus, heroes);
    const list = this.view.getChild('lis_default');
    list.itemRenderer = (index: number, item: UiOf<'Common/Win2_Heroadd.lis_default_item'>) => {
      item.getChild('lbl_tech').text = TemplateReader.getLanguageById(sources[index][0]);
      item.getChild('text_number').text = `${sources[index][1]}%`;
    };
    list.numItems = sources.length;
    this.view.getChild('list_hero').numItems = this.heroes.length;
  }

  private drawHero(index: number, item: UiOf<'Common/Win2_Heroadd.list_hero_item'>): void {
    const { id, owned, value, skill } = this.heroes[index];
    const learned =
      owned &&
      HeroData.getHeroAffairsSkill(id).some(({ skillID, skillLevel }) => skillLevel > 0 && bonusOf(skillID, this.keys));
    ComSlot.setComSlot(item.getChild('btn_hero'), `${GameDataConfig.COST_TYPE_HERO}:${id}`).setOnClick(false);
    item.setPage('active', owned ? 0 : 1);
    item.setPage('c_skill', learned ? LEARNED : INTERIOR);
    item.getChild('text_add').text =
      owned && !learned ? TemplateReader.getLanguageById(NOT_LEARNED_TEXT) : `+${PropertySLogic.getPercentage(value)}%`;
    item.offAll(this);
    item.onClick(this, () => {
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.BUILD_UPLEVEL_DLG);
      this.closeInterface();
      openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 0, selectID: id, skillSID: skill });
    });
  }
}
