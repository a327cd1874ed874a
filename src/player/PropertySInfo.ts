import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { splitPlaces } from '../core/splitList';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import type { HeroDataClass } from '../hero/heroes/HeroDataClass';
import { HeroLogic } from '../hero/heroes/HeroLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { bonusSources } from './bonusSources';
import { PropertySLogic } from './PropertySLogic';
import type { PSInfoParam } from './PSInfoParam';

const NOT_LEARNED_TEXT = 702198;
/** Index of the interior skills, which improve the home city, in the result of `getHeroAllSkill`. */
const INTERIOR = 2;
/** Position of a skill's value. `lvparam` has the growth by position: "position:growth per level,…". */
const VALUE_POSITION = 2;
/** Pages of the controller `active`: heroes that the player does not own are grey. */
enum Owned {
  YES,
  NO,
}
/** Pages of the controller `c_skill`: a bonus that counts is green. */
enum Bonus {
  COUNTS = 0,
  MISSING = 2,
}
const { PROPERTY_VALUE_TYPE_PERCENTAGE: PER } = GameDataConfig;

interface BonusHero {
  id: number;
  isOwned: boolean;
  /** In ten-thousandths. For a hero that the player does not own: what the hero would give. */
  value: number;
  /** A skill that gives the bonus. */
  skill: number;
}

/** The bonus of a skill if the skill raises one of the attributes in `keys`, otherwise 0. */
function bonusOf(skill: number, keys: readonly string[]): number {
  const [kind, value] = (TemplateReader.getTemplateById(TemplateReader.SKILLS, skill)?.prop ?? '').split('_');
  return keys.includes(kind + PER) ? Number(value) || 0 : 0;
}

function bonusPerLevel(skill: number): number {
  const growth = splitPlaces(TemplateReader.getTemplateById(TemplateReader.SKILLS, skill)?.lvparam);
  const entry = growth.find((text) => Number(text.split(':')[0]) === VALUE_POSITION);
  return Number(entry?.split(':')[1]) || 0;
}

/**
 * Heroes whose interior skills raise an attribute in `keys`. The player's own heroes come first, then the highest
 * bonus.
 */
export function bonusHeroes(keys: readonly string[]): BonusHero[] {
  return TemplateReader.getTemplateArray(TemplateReader.HERO)
    .filter(({ id }) => HeroLogic.getIsShowHero(id))
    .flatMap(({ id }) => bonusHero(id, keys) ?? [])
    .sort((a, b) => Number(b.isOwned) - Number(a.isOwned) || b.value - a.value);
}

/** What a hero adds to the attributes in `keys`. Null if he has no interior skill for them. */
function bonusHero(id: number, keys: readonly string[]): BonusHero | null {
  const hero = HeroData.getHeroById(id);
  const interiorSkills = HeroData.getHeroAllSkill(id, hero?.potential ?? 0)[INTERIOR];
  const skills = interiorSkills.filter((skill) => bonusOf(skill, keys));
  if (!skills.length) return null;
  return hero
    ? { id, isOwned: true, value: presentBonus(hero, keys), skill: skills[0] }
    : { id, isOwned: false, value: bonusAtLevelOne(skills, keys), skill: skills[skills.length - 1] };
}

/** Whether one of the player's heroes has learned at least one interior skill that raises an attribute in `keys`. */
const hasLearnedBonus = (id: number, keys: readonly string[]): boolean =>
  HeroData.getHeroAffairsSkill(id).some(({ skillID, skillLevel }) => skillLevel > 0 && bonusOf(skillID, keys));

const presentBonus = ({ attributes }: HeroDataClass, keys: readonly string[]): number =>
  keys.reduce((sum, key) => sum + (attributes[key] || 0), 0);

/** What a hero would give if the player owned him and he had learned level 1 of each skill. */
const bonusAtLevelOne = (skills: readonly number[], keys: readonly string[]): number =>
  skills.reduce((sum, skill) => sum + bonusOf(skill, keys) + bonusPerLevel(skill), 0);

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

  /** Lists the sources of the bonus, then all heroes that add to it or could add to it. */
  protected override belongingsChanged(): void {
    this.heroes = bonusHeroes(this.keys);
    const fromOwnHeroes = this.heroes.reduce((sum, { isOwned, value }) => sum + (isOwned ? value : 0), 0);
    const [keyOfAll, keyOfOne] = this.bonus;
    const sources = bonusSources(keyOfAll, keyOfOne, fromOwnHeroes);
    const list = this.view.getChild('lis_default');
    list.itemRenderer = (index: number, item: UiOf<'Common/Win2_Heroadd.lis_default_item'>) => {
      const [name, percent] = sources[index];
      item.getChild('lbl_tech').text = TemplateReader.getLanguageById(name);
      item.getChild('text_number').text = `${percent}%`;
    };
    list.numItems = sources.length;
    this.view.getChild('list_hero').numItems = this.heroes.length;
  }

  /** Draws a hero with his bonus. A tap opens the hero's window, where the player can learn the skill. */
  private drawHero(index: number, item: UiOf<'Common/Win2_Heroadd.list_hero_item'>): void {
    const { id, isOwned, value, skill } = this.heroes[index];
    const hasLearned = isOwned && hasLearnedBonus(id, this.keys);
    ComSlot.setComSlot(item.getChild('btn_hero'), `${GameDataConfig.COST_TYPE_HERO}:${id}`).setOnClick(false);
    item.setPage('active', isOwned ? Owned.YES : Owned.NO);
    item.setPage('c_skill', hasLearned ? Bonus.COUNTS : Bonus.MISSING);
    const mustLearn = isOwned && !hasLearned;
    item.getChild('text_add').text = mustLearn
      ? TemplateReader.getLanguageById(NOT_LEARNED_TEXT)
      : `+${PropertySLogic.getPercentage(value)}%`;
    item.offAll(this);
    item.onClick(this, () => {
      // The upgrade window of a building may have opened this one.
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.BUILD_UPLEVEL_DLG);
      this.closeInterface();
      openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: id, skillSID: skill });
    });
  }
}
