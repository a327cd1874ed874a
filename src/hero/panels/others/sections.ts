import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiList } from '../../../engine/ui/UiList';
import { Page } from '../../../ui/framework/Page';
import { HeroData } from '../../heroes/HeroData';
import { fitTo } from '../detail/fitTo';
import { type AttributeLine, attributeLines, showAttributes } from '../shared/attributeLines';

// Sections of a window about another player's hero or troops. Each section is a page that lists what strengthens the
// unit. `show` draws a section, and returns false if there is nothing to show. `DetailList` puts the sections into the
// window.

/** What the details describe. Tactics have the same values in the column `type`. */
export enum UnitKind {
  HERO = 1,
  TROOPS,
}

/** A section that only lists bonuses. */
export class HeroDetailAddProp extends Page<'Hero3/com_info_list'> {
  constructor() {
    super('Hero3/com_info_list');
  }

  show(texts: readonly unknown[]): boolean {
    const lines = attributeLines(texts);
    showLastList(this, this.view.getChild('list_text'), lines);
    return lines.length > 0;
  }
}

/** The skills of a legion and their bonuses. */
export class HeroDetailLegion extends Page<'Hero3/com_teach'> {
  constructor() {
    super('Hero3/com_teach');
  }

  /** Lists what each skill of another player's legion gives him. `levels` has the levels by the id of the skill. */
  show(levels: Readonly<Record<number, number>>): boolean {
    const lines = Object.entries(levels).flatMap(([id, level]) => {
      const [bonus] = attributeLines([TemplateReader.getLegionLevelById(id, level)?.prop]);
      const skill = TemplateReader.getTemplateById(TemplateReader.FACTION_SKILL, id);
      // Skills that only help in battles have no attribute. Their level is shown instead.
      const value = bonus?.value ?? TemplateReader.getLanguageById(Text.LEVEL_WORD) + String(level);
      return skill ? [{ title: skill.name, value }] : [];
    });
    showLastList(this, this.view.getChild('list_text2'), lines);
    return lines.length > 0;
  }
}

/** The attributes that the game feature "teaching" raises, in the order in which they are listed. */
const PropertySortMap = ['atk', 'def', 'maxhp', 'crit', 'critdmg', 'decrit', 'hit', 'dodge', 'spd', 'atkspd'];

/**
 * Attributes such as critical damage are always percentages. If the server has sent a fixed value for one of them, adds
 * this value to the share.
 */
function asShare(entry: string): string {
  const [name, share, flat, kind] = entry.split('_');
  return HeroData.newPropByPercent[name] ? [name, Number(share) + Number(flat), 0, kind].join('_') : entry;
}

/** Section with the attributes that another player has gained by the game feature "teaching". */
export class HeroDetailTeach extends Page<'Hero3/com_teach'> {
  constructor() {
    super('Hero3/com_teach');
  }

  /**
   * Lists the attributes in the order of `PropertySortMap`, then all others. `text` has the form "name_share_value,…".
   */
  show(text: string): boolean {
    // Attributes such as critical damage are always shown as percentages.
    const attributes = splitList(text).map(asShare);
    const nameOf = (attribute: string) => attribute.split('_')[0];
    const sorted = PropertySortMap.map((name) => attributes.filter((attribute) => nameOf(attribute) === name));
    const others = attributes.filter((attribute) => !PropertySortMap.includes(nameOf(attribute)));
    const lines = [...sorted, others].flatMap((group) => attributeLines(group));
    showLastList(this, this.view.getChild('list_text2'), lines);
    return lines.length > 0;
  }
}

/** Height of the note that a section shows if it has no lines. */
const NOTE_HEIGHT = 36;

/** Shows attributes in the last list of a section, or a note if there are none. */
export function showLastList(page: Page, list: UiList, lines: readonly AttributeLine[]): void {
  const isEmpty = lines.length === 0;
  page.m_comBase.setPage('c_info', isEmpty);
  showAttributes(list, lines);
  if (isEmpty) list.height = NOTE_HEIGHT;
  else list.resizeToFit();
  fitTo(page, list);
}

/** Formats a sum in the way tables write an attribute: "name_share_value_type", with the share in ten-thousandths. */
export const attributeText = ({
  name,
  Per,
  base,
  type = '',
}: {
  name: string;
  Per: number;
  base: number;
  type?: string;
}) => `${name}_${Math.round(Per * 1e4)}_${base}_${type}`;
