import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/HeroData';
import { HeroLogic } from '../hero/HeroLogic';
import { EquipData } from '../items/EquipData';
import { LegionData } from '../legion/LegionData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { PropertySLogic } from './PropertySLogic';
import type { PSInfoParam } from './PSInfoParam';

const TECHNOLOGY = 709063;
const EQUIPMENT = 709065;
const HEROES = 709066;
const LEGION = 709064;
const LEGION_JOB = 709067;
const MINISTER = 601454;
const NOT_LEARNED = 702198;
const INTERIOR = 2;
const LEARNED = 0;
const { PROPERTY_VALUE_TYPE_PERCENTAGE: PER } = GameDataConfig;

interface Helper {
  id: number;
  owned: boolean;
  value: number;
  /** The skill that the hero's window opens at. */
  skill: number;
}

/** What a skill adds to one of these bonuses; 0 when it is about something else. */
function bonusOf(skill: number, keys: readonly string[]): number {
  const [kind, value] = String(TemplateReader.getTemplateById(TemplateReader.SKILLS, skill)?.prop ?? '').split('_');
  return keys.includes(kind + PER) ? Number(value) || 0 : 0;
}

function perLevel(skill: number): number {
  const entry = String(TemplateReader.getTemplateById(TemplateReader.SKILLS, skill)?.lvparam ?? '')
    .split(',')
    .find((one) => Number(one.split(':')[0]) === INTERIOR);
  return Number(entry?.split(':')[1]) || 0;
}

/** The heroes whose interior skills count: own ones first, then by what they add. */
export function helpers(keys: readonly string[]): Helper[] {
  const found: Helper[] = [];
  for (const { id } of TemplateReader.getTemplateArray(TemplateReader.HERO)) {
    if (!HeroLogic.getIsShowHero(id)) continue;
    const hero = HeroData.getHeroById(id);
    const skills = HeroData.getHeroAllSkill(id, hero?.potential ?? 0)[INTERIOR].filter((skill) => bonusOf(skill, keys));
    if (!skills.length) continue;
    const value = hero
      ? keys.reduce((sum, key) => sum + (hero.attributes[key] || 0), 0)
      : skills.reduce((sum, skill) => sum + bonusOf(skill, keys) + perLevel(skill), 0);
    found.push({ id, owned: !!hero, value, skill: hero ? skills[0] : skills[skills.length - 1] });
  }
  return found.sort((a, b) => Number(b.owned) - Number(a.owned) || b.value - a.value);
}

/** Where a bonus comes from. */
export class PropertySInfo extends QF_Window<'Common/Win2_Heroadd'> {
  private keys: string[] = [];
  private heroes: Helper[] = [];

  constructor() {
    super('Common/Win2_Heroadd');
    this.view.getChild('list_hero').setRenderer(this, this.drawHero);
  }

  override onDisplay(record: PSInfoParam): boolean {
    super.onDisplay(record);
    const { type, object, strTitle } = record;
    this.setTitle({ strTitle });
    this.keys = [type, object].filter(Boolean);
    this.heroes = helpers(this.keys);
    const sources = this.sources(type, object);
    const list = this.view.getChild('lis_default');
    list.itemRenderer = (index: number, item: UiOf<'Common/Win2_Heroadd/lis_default'>) => {
      item.getChild('lbl_tech').text = TemplateReader.getLanguageById(sources[index][0]);
      item.getChild('text_number').text = `${sources[index][1]}%`;
    };
    list.numItems = sources.length;
    this.view.getChild('list_hero').numItems = this.heroes.length;
    return true;
  }

  private sources(type: string, object: string): [text: TextId, percent: number][] {
    const { mapTech, mapFaction } = PropertySLogic.data;
    const sumOf = (maps: Record<string, Record<string, number>>) =>
      PropertySLogic.getPercentage(
        Object.values(maps).reduce((sum, map) => sum + this.keys.reduce((part, key) => part + (map[key] ?? 0), 0), 0),
      );
    const worn = this.keys.reduce(
      (sum, key) => sum + (EquipData.inst.getEquipProp(key.replaceAll(PER, ''))?.Per ?? 0),
      0,
    );
    const heroes = this.heroes.reduce((sum, { owned, value }) => sum + (owned ? value : 0), 0);
    const job = PropertySLogic.getLegionJobAttr(object);
    const minister = PropertySLogic.getMinisterAttr(type, object);
    const rows: [TextId, number][] = [
      [TECHNOLOGY, sumOf(mapTech)],
      [EQUIPMENT, Math.ceil(100 * worn)],
      [HEROES, PropertySLogic.getPercentage(heroes)],
      [LEGION, LegionData.isHaveLegion() ? sumOf(mapFaction) : 0],
    ];
    if (job > 0) rows.push([LEGION_JOB, PropertySLogic.getPercentage(job)]);
    if (minister > 0) rows.push([MINISTER, PropertySLogic.getPercentage(minister)]);
    return rows;
  }

  private drawHero(index: number, item: UiOf<'Common/Win2_Heroadd/list_hero'>): void {
    const { id, owned, value, skill } = this.heroes[index];
    const learned =
      owned &&
      HeroData.getHeroAffairsSkill(id).some(({ skillID, skillLevel }) => skillLevel > 0 && bonusOf(skillID, this.keys));
    ComSlot.setComSlot(item.getChild('btn_hero'), `${GameDataConfig.COST_TYPE_HERO}:${id}:1`).setOnClick(false);
    item.setPage('active', owned ? 0 : 1);
    item.setPage('c_skill', learned ? LEARNED : INTERIOR);
    item.getChild('text_add').text =
      owned && !learned ? TemplateReader.getLanguageById(NOT_LEARNED) : `+${PropertySLogic.getPercentage(value)}%`;
    item.offAll(this);
    item.onClick(this, () => {
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.BUILD_UPLEVEL_DLG);
      this.closeInterface();
      openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 0, selectID: id, skillSID: skill });
    });
  }
}
